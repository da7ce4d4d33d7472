// Who keeps the public boards of the daily cities. A PC has nobody for it: the record is empty, and no board is shown.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Task.h"

namespace vantorel {

struct BoardService {
    std::string name;
    std::function<Task<std::string>(bool byHand)> SignIn;  // answers why not, or nothing

    std::function<Task<bool>(std::string board, std::int64_t score, std::string tag)> Submit;

    // One row of today's scores of all players: the player's own, or the best.
    struct Page {
        std::string trouble;  // nothing: the rest holds
        std::int64_t players = 0;
        std::int64_t rank = 0, score = 0;  // the player's; 0: none
        std::vector<std::int64_t> scores;
    };
    std::function<Task<Page>(std::string board, bool fromTop)> Load;
    std::function<Task<void>(std::string board)> Show;  // the service's own screen, until it is closed

    static BoardService I;
};

inline BoardService BoardService::I;

}  // namespace vantorel
