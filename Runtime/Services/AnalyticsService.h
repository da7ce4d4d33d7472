// Who counts what players do and collects crash reports. A PC has nobody for it: the record is empty, and nothing about
// the player is kept.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "Engine/Task.h"

namespace vantorel {

struct AnalyticsService {
    using Value = std::variant<std::string, std::int64_t, double>;
    using Params = std::vector<std::pair<std::string, Value>>;

    std::string app;                           // the name that it counts under
    std::function<Task<std::string>()> Check;  // answers why it can't run; nothing: it can

    // Events are handed over after a refusal, too. Whoever fills this in must store none while `analytics` is false,
    // and nothing for advertisers while `ads` is.
    std::function<void(bool analytics, bool ads)> SetConsent;
    std::function<void()> Collect;  // from now on; never called before an answer of the player's
    std::function<void(const std::string& name, const Params& params)> Event;
    std::function<void(const std::string& name, const std::string& value)> UserProperty;

    // Crash reports. An exception that nobody catches doesn't count as a crash.
    std::function<void(const std::string& key, const std::string& value)> Key;
    std::function<void(const std::string& line)> Line;

    static AnalyticsService I;
};

inline AnalyticsService AnalyticsService::I;

}  // namespace vantorel
