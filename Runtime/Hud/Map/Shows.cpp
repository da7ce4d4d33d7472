// What the map shows after a victory, and when the first rival comes.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::BeginShow(const Celebration&) {}
void Hud::UpdateShow() {}
void Hud::EndShow() {}

bool Hud::DuelUnlockPending() { return false; }
void Hud::BeginRivalShow() {}
void Hud::UpdateRivalShow() {}
void Hud::RivalShakeCam() {}
void Hud::EndRivalShow(bool) {}
void Hud::RivalBack() {}

void Hud::UpdateFx() {}
float Hud::Punch(float, float) { return 1; }

}  // namespace vantorel
