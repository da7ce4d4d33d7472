#include "Runtime/Sim/Fx/Haptics.h"

#include <algorithm>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Store.h"

namespace vantorel {
namespace {

enum Style { Gentle, Medium, Heavy };

constexpr const char* KEY = "vantorel.haptics";
std::optional<bool> on;  // none until the stored choice is read
double last = 0;
Style lastStyle = Gentle;

// Hands the pulse to the device that vibrates. The machines we run on have none, which is said once.
void Vibrate(Style, float) {
    static bool tried = false;
    if (tried) return;
    tried = true;
    Log::Info("[haptics] none: nothing here vibrates");
}

}  // namespace

bool Haptics::On() {
    if (!on) on = Store::Int(KEY, 1) == 1;
    return *on;
}

void Haptics::Set(bool value) {
    on = value;
    Store::SetInt(KEY, value ? 1 : 0);
}

void Haptics::Impact(float strength) {
    if (!(strength >= 0.04f) || !On()) return;
    Style style = strength > 0.55f ? Heavy : strength > 0.22f ? Medium : Gentle;
    double now = Clock::Real();
    if (now - last < (style > lastStyle ? 0.03 : 0.075)) return;
    last = now;
    lastStyle = style;
    Vibrate(style, std::min(1.0f, strength + 0.45f));
}

}  // namespace vantorel
