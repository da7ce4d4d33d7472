// Keeps one rewarded ad loaded, and shows it. A load that failed is tried again when somebody asks for the ad, at
// growing intervals.
#pragma once

#include <functional>

namespace vantorel {

struct MediationAds {
    static bool Configured();
    static void Start();  // once in a process
    static bool Started();

    static bool RewardedReady();
    static void ShowRewarded(std::function<void(bool earned)> done);

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
