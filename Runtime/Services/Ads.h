// Ads that the player asks for, in return for a reward, and a record of how often that was. None is ever shown unasked.
#pragma once

#include <string>

#include "Engine/Task.h"

namespace vantorel {

struct Ads {
    static void Start();  // once consent allows it

    // Whether the reward of a placement can be had now: "revive" always, the others where an ad is ready.
    static bool RewardedReadyFor(const std::string& placement);
    // Answers true once the reward is earned. The card that asked may be gone by then: wait with a token of its life,
    // and read again what is to be paid.
    static Task<bool> Rewarded(std::string placement);
    static bool RewardedAvailable() { return true; }  // the free one is
    static bool Showing();

    static void PlayEnded(bool duel, bool won);
    static void Seen();  // the game goes: stamps the record

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
