// Pacing of advertisements. There are none yet.
#pragma once

namespace vantorel {

struct Ads {
    static bool Showing() { return false; }
    static bool RewardedAvailable() { return true; }
    static void Seen() {}  // stamps the pacing with the wall clock
};

}  // namespace vantorel
