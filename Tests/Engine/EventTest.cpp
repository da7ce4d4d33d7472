#include "Engine/Event.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace vantorel;

TEST(Event, SubscriptionsEndWithTheirHolder) {
    auto event = std::make_unique<Event<int>>();
    int sum = 0;
    *event += [&](int n) { sum += n; };
    Subscription kept = event->Subscribe([&](int n) { sum += 10 * n; });
    (*event)(1);
    EXPECT_EQ(sum, 11);

    kept = event->Subscribe([&](int n) { sum += 100 * n; });  // takes the old one's place
    EXPECT_EQ(event->Count(), 2u);
    (*event)(1);
    EXPECT_EQ(sum, 112);
    kept.Reset();
    EXPECT_EQ(event->Count(), 1u);

    kept = event->Subscribe([](int) {});
    event.reset();  // before its subscription
}

TEST(Event, MayChangeWhileItIsRaised) {
    Event<> event("test");
    std::string text;
    Subscription second;
    event += [&] {
        text += "a";
        second.Reset();
        event += [&] { text += "c"; };
        throw std::runtime_error("on purpose");
    };
    second = event.Subscribe([&] { text += "b"; });
    event += [&] { text += "d"; };

    testing::internal::CaptureStderr();
    event();
    EXPECT_EQ(text, "ad");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "[test] exception: on purpose\n");
    EXPECT_EQ(event.Count(), 3u);
}
