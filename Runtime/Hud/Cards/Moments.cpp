// The best moment of a run and pictures to share aren't there yet.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::PreviewOffer(Rect&) {}
void Hud::PreviewTick() {}
bool Hud::ReplayOpen() const { return false; }
void Hud::CloseReplay() {}
void Hud::CardWatch() {}
void Hud::LateCard() {}
void Hud::ShareTap() {}

}  // namespace vantorel
