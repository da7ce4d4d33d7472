// Counts play time until it is fair to ask for a review. Nobody asks yet.
#pragma once

namespace vantorel {

struct Review {
    static void Played(double) {}  // seconds
    static void Won(bool /*revived*/) {}
    static void Keep() {}  // stores what was counted
};

}  // namespace vantorel
