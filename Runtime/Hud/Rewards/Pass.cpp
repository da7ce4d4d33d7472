// The season pass, and what a season's end brought.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::ShowPass(bool) {}
void Hud::UpdatePass() {}
void Hud::MaybeSeasonCard() {}

}  // namespace vantorel
