// What the hub has to say: whether reminders are wanted, and who beat the player's runs.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::ShowNotifyAsk(const std::string&, const std::string&) {}
void Hud::MaybeNotifyAsk() {}
bool Hud::NotifyAskForCrate() { return false; }
void Hud::MaybeBeats() {}
std::optional<Hud::CrateWait> Hud::CrateOpening() { return {}; }

}  // namespace vantorel
