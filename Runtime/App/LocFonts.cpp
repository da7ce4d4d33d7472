#include "Runtime/App/LocFonts.h"

namespace vantorel {

// Both wait for the engine's fonts.
void LocFonts::Apply(std::string_view) {}
Routine LocFonts::Preload(std::string) { co_return; }

}  // namespace vantorel
