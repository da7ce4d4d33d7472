// Frames of the last scene that stay on the screen until the next one is ready.
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::BeginDissolve() { Level::LoadCity(winNext >= 0 ? winNext : Level::CityIndex, false, false); }

void Hud::UpdateDissolve() {}
TextureRef Hud::GrabGameFrame() { return {}; }
void Hud::ShowFrame(const TextureRef&) {}
void Hud::ShowCarry(bool) {}

}  // namespace vantorel
