// The public boards of the daily cities. Nobody keeps them yet.
#pragma once

namespace vantorel {

struct Leaderboards {
    static void SubmitDaily(int /*region*/, int /*day*/, float /*score*/) {}
};

}  // namespace vantorel
