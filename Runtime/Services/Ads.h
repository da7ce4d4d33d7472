// Pacing of advertisements. There are none yet.
#pragma once

#include <functional>
#include <string_view>

namespace vantorel {

struct Ads {
    static bool Showing() { return false; }
    static bool RewardedAvailable() { return true; }
    static void Seen() {}  // stamps the pacing with the wall clock
    static void PlayEnded(bool, bool) {}  // a duel, or a run; won, or lost

    // Asks for a reward. To come back to life is free.
    static void Rewarded(std::string_view placement, const std::function<void(bool granted)>& done) {
        done(placement == "revive");
    }
    static bool RewardedReadyFor(std::string_view) { return false; }
};

}  // namespace vantorel
