// What gems buy.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::ShowGemShop(bool, int, const std::string&) {}
void Hud::UpdateGemShop() {}

}  // namespace vantorel
