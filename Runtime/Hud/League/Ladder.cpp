// The six leagues, and what each brings.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::ShowLadder(bool) {}
bool Hud::LadderOpen() const { return ladderCard && ladderCard->active; }
void Hud::MaybeFirstReach() {}
void Hud::MaybeLadder() {}

}  // namespace vantorel
