// The player's kaiju: upgrades, add-ons and skins.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::BuildSkins() {}
void Hud::BuildUpgrades() {}
void Hud::ShowSkins(bool, bool) {}
void Hud::SkinStep(int) {}
void Hud::SkinWear() {}
void Hud::RefreshSkins(bool) {}
void Hud::UpdateUpgrades() {}
void Hud::UpdateAddOnsTab() {}
std::string Hud::AddOnEffect(AddOn, int) { return {}; }

}  // namespace vantorel
