#include "Tests/Support/Player.h"

#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel::test {

Player::Player() : now(DayStart(10)) {
    Store::Close();
    Daily::Clock = [this] { return now; };
    Telemetry::Watch = [this](const std::string& name, const Telemetry::Params& params) {
        events.emplace_back(name, params);
    };
}

Player::~Player() {
    Telemetry::Watch = {};
    Daily::Clock = Clock::Utc;
    Store::Close();
}

DateTime Player::DayStart(int day) { return Daily::Epoch().AddDays(day); }

void Player::WinCities(int count) {
    for (int pick = 0; pick < count; pick++) Progress::Win(pick, 7);
}

int Player::Sent(const std::string& event) const { return Count(events, event); }

Telemetry::Value Player::Last(const std::string& event, const std::string& param) const {
    return test::Last(events, event, param);
}

}  // namespace vantorel::test
