#include "Runtime/App/Platform.h"

namespace vantorel {

// Both wait for the engine's input and window.
bool Platform::HasTouch() { return false; }
void Platform::ToBackground() {}

}  // namespace vantorel
