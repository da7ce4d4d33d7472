// The daily reward: seven days, one claim a day.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::BuildCalendar() {}
void Hud::ShowCalendar(bool) {}
void Hud::MaybeCalendar() {}

}  // namespace vantorel
