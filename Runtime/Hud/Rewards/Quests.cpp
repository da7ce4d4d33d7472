// Today's three quests.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::ShowQuests(bool) {}
void Hud::UpdateQuests() {}

}  // namespace vantorel
