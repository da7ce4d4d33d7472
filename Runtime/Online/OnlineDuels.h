// The online service of duels, as the rest of the game sees it. Without its settings it is off, and everything here
// does nothing. What it holds survives a change of scene; screens compare Changed to know when to look again.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Online/DuelsClient.h"

namespace vantorel {

struct OnlineDuels {
    static constexpr const char* K_SEEN = "vantorel.online.seen";
    static constexpr double RETRY = 60;  // seconds after a search that found nobody

    static inline int Changed = 0;
    static inline std::shared_ptr<Rival> Ready;  // found for the question last asked
    static inline std::vector<Beat> Inbox;       // not seen yet, the newest first

    static void Start();  // with the settings of this computer
    static void Start(OnlineConfig config);
    static void Stop();
    static bool On();

    // Called as often as one likes: asks for a rival where none is ready for this league and power.
    static void Prefetch(int league, int power);

    static void DuelEnded(const RunRef& run, const RunRef& rival, int league, bool won);

    // A rival is first known by its track. The whole run, or none as long as it isn't here:
    static RunRef Watchable(const RunRef& run);
    static void PrefetchReplay(const RunRef& run);
    static void WhenReplay(const RunRef& run, std::function<void(RunRef)> done);  // none: it can't be had

    static void CheckInbox();
    static void InboxSeen();

private:
    static std::shared_ptr<Rival> RivalOf(const RunRef& run);
    static Task<void> Launch();
    static Task<void> Fetch(int league, int power);
    static Task<void> ReadInbox();
    static Task<void> Ended(std::shared_ptr<DuelsClient> client, RunRef run, std::shared_ptr<Rival> raced, int league,
                            bool won);
};

}  // namespace vantorel
