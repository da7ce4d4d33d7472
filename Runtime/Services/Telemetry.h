// What happens in the game, reported to whoever counts it. Nobody does yet: events end here.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace vantorel {

struct Telemetry {
    using Value = std::variant<std::string, int, float, double, bool>;
    using Params = std::vector<std::pair<std::string, Value>>;

    static void Event(const std::string& name, const Params& params);

    // What is counted in the course of one run.
    struct Run {
        void Frame(float) {}  // seconds
    };

    // Sees every event as it is sent.
    static inline std::function<void(const std::string& name, const Params& params)> Watch;
};

}  // namespace vantorel
