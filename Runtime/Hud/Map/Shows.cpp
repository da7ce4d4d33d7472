// What the map shows after a victory, and when the first rival comes.
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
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

// Falls onto its place in a fifth of a second, a little too far, and settles.
float Hud::Punch(float u, float from) {
    if (u <= 0) return from;
    if (u < 0.2f) return from + (0.95f - from) * Ease::InQ(u / 0.2f);
    return 0.95f + 0.05f * Ease::OutC(M3::Clamp01(4 * (u - 0.2f)));
}

}  // namespace vantorel
