// A player at a given moment: an empty store in memory, a clock that stands still, and the events that were sent.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "Engine/DateTime.h"
#include "Runtime/Services/Telemetry.h"
#include "Tests/Support/Events.h"

namespace vantorel::test {

class Player : public ::testing::Test {
protected:
    Player();
    ~Player() override;

    static DateTime DayStart(int day);  // 07:00 UTC of a game day
    void GoTo(DateTime utc) { now = utc; }
    void Pass(TimeSpan span) { now = now + span; }

    static void WinCities(int count);  // of the campaign, from the first one on, with all stars

    int Sent(const std::string& event) const;
    // A parameter of the last event of that name; fails the test where there is none.
    Telemetry::Value Last(const std::string& event, const std::string& param) const;

    DateTime now;
    Events<Telemetry::Value> events;
};

}  // namespace vantorel::test
