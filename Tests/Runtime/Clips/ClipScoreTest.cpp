#include "Runtime/Clips/ClipScore.h"

#include <gtest/gtest.h>

#include <vector>

namespace vantorel {

namespace {

struct Event {
    double at;  // seconds
    float score;
};

// Plays a run and collects every window that was kept.
std::vector<ClipScore::Window> Play(const std::vector<Event>& events, double seconds) {
    ClipScore score;
    std::vector<ClipScore::Window> kept;
    size_t next = 0;
    for (int frame = 0; frame < seconds * 60; ++frame) {
        const double now = frame / 60.0;
        float sum = 0;
        for (; next < events.size() && events[next].at <= now; ++next) sum += events[next].score;
        const auto us = static_cast<int64_t>(now * 1e6);
        score.Add(sum, us);
        if (auto window = score.Take(us, false)) kept.push_back(*window);
    }
    if (auto window = score.Take(static_cast<int64_t>(seconds * 1e6), true)) kept.push_back(*window);
    return kept;
}

}  // namespace

TEST(ClipScore, TheBestTenSecondsShowThePeakAndWhatFollowsIt) {
    const auto kept = Play({{2, 3}, {18, 20}, {18.5, 30}, {19, 10}, {26, 4}}, 30);
    ASSERT_FALSE(kept.empty());
    const ClipScore::Window& best = kept.back();
    EXPECT_EQ(best.to - best.from, 10'000'000);
    EXPECT_LT(best.from, 17'000'000);
    EXPECT_GT(best.to, 20'400'000) << "the dust settles";
}

TEST(ClipScore, OnlyBetterWindowsCount) {
    EXPECT_TRUE(Play({{1, 50}, {8, 50}}, 10.9).empty()) << "too short to judge";
    EXPECT_EQ(Play({{8, 50}, {40, 50}}, 60).size(), 1u) << "as good isn't better";
    EXPECT_EQ(Play({{8, 50}, {40, 53}}, 60).size(), 2u);
    EXPECT_EQ(Play({{8, 50}, {8.8, 60}}, 60).size(), 1u) << "the better one follows before the first has settled";
}

}  // namespace vantorel
