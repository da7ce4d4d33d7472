#include "Runtime/App/Platform.h"

#include "Engine/App.h"
#include "Engine/Input.h"

namespace vantorel {

const char* Platform::Version() { return VANTOREL_VERSION; }
bool Platform::HasTouch() { return Input::HasTouchscreen; }
void Platform::ToBackground() { App::ToBackground(); }

}  // namespace vantorel
