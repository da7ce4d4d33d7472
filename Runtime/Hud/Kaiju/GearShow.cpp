// The frame around the launcher's show.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::UpdateGearShowUi() {}

}  // namespace vantorel
