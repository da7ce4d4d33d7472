#include "Runtime/Meta/Eco.h"

#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"

namespace vantorel {

int Eco::Coins(int coins, int league) {
    float scaled = LEAGUE_FACTOR[std::clamp(league, 0, 5)] * static_cast<float>(coins) / 10;
    return 10 * static_cast<int>(M3::RoundEven(scaled));
}

int Eco::AdSkipMinutes(int kind) { return AD_SKIP_MINUTES[std::clamp(kind, 0, CHEST_KINDS - 1)]; }

std::string Eco::AdSkipWords(int kind) {
    int minutes = AdSkipMinutes(kind);
    if (minutes % 60 != 0) return L::F("{0:0.#} hours", static_cast<float>(minutes) / 60);
    return minutes == 60 ? L::T("an hour") : L::F("{0} hours", minutes / 60);
}

}  // namespace vantorel
