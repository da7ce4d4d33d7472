#include "Runtime/App/Score.h"

#include <algorithm>
#include <cmath>

#include "Engine/Format.h"

namespace vantorel {

double Score::VantorelOf(double dollars) { return dollars < 1e6 ? 0 : std::max(0.0, 2 * std::log10(dollars) - 12); }

std::string Score::Money(double v) {
    if (v >= 1e10) return Format("${0:F1}B", v / 1e9);
    if (v >= 1e9) return Format("${0:F2}B", v / 1e9);
    if (v >= 1e8) return Format("${0:F0}M", v / 1e6);
    if (v >= 1e6) return Format("${0:F1}M", v / 1e6);
    if (v >= 1e3) return Format("${0:F0}K", v / 1e3);
    return Format("${0:F0}", v);
}

// The small addend keeps a float such as 2.3, stored as 2.2999999, at 230.
int Score::Hundredths(float score) { return static_cast<int>(std::floor(score * 100.0 + 0.001)); }
std::string Score::VantText(float score) { return ToText(Hundredths(score) / 100.0, "0.00"); }
std::string Score::TargetText(float target) { return ToText(target, "0.0#"); }
bool Score::Reached(float score, float target) { return Hundredths(score) >= std::nearbyint(target * 100.0); }

std::string Score::Clock(float seconds) {
    int whole = static_cast<int>(std::floor(seconds));
    return Format("{0}:{1:00}", whole / 60, whole % 60);
}

}  // namespace vantorel
