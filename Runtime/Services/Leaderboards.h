// The public boards of the daily cities, one for each region: the player's runs go there, and the player's place among
// today's comes back. Scores are counted in hundredths.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "Engine/Event.h"

namespace vantorel {

struct Leaderboards {
    struct Standing {
        int day = 0;
        std::int64_t rank = 0;   // 0: none yet
        std::int64_t total = 0;  // players, roughly
        std::int64_t score = 0, top = 0;
    };
    inline static Event<> Changed{"boards"};  // a standing, or whether the player is signed in

    static void SignIn();  // once in a process, without bothering the player
    static bool Available();

    static void SubmitDaily(int region, int day, float score);
    static void RefreshDaily(int region);  // as often as one likes
    static void ShowDaily(int region);     // lets the player sign in first

    static std::optional<Standing> Today(int region);         // the last one known, of today or before
    static std::optional<std::string> DailyLine(int region);  // today's, in words

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
