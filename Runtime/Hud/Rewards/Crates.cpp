// Crates: the tray on the hub, a card for the one that unlocks, and what was in it.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::BuildChestTray(Rect&) {}
void Hud::UpdateChestTray() {}
void Hud::RefreshChestSheet() {}
void Hud::ShowReveal(const ChestContents&, const std::string&) {}

}  // namespace vantorel
