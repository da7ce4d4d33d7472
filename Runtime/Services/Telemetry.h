// What happens in the game, reported to whoever counts it. Nobody does yet: events end here.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace vantorel {

struct CityDef;

struct Telemetry {
    using Value = std::variant<std::string, int, std::int64_t, float, double, bool>;
    using Params = std::vector<std::pair<std::string, Value>>;

    static void Event(const std::string& name, const Params& params);

    // What is counted in the course of one run.
    struct Run {
        int attempt = 0;
        bool replay = false;  // the city was won before
        float dial = 1;       // difficulty
        int frames = 0;
        float realT = 0;

        void Begin(int attempt, bool replay, float dial);
        void Frame(float seconds);
        std::int64_t Fps() const;
    };

    // A run outside duels begins and ends. `outcome`: "won", "lost", "quit" or "restart"; health and progress count up
    // to 1 and are left out below 0.
    static void LevelStart(const CityDef& d, int pick, const std::string& skin, const Run& run);
    static void LevelEnd(const CityDef& d, const Run& run, const std::string& outcome, float score, int stars,
                         float seconds, int kills, bool revived, float health, float progress, bool reviveOffered);

    // Sees every event as it is sent.
    static inline std::function<void(const std::string& name, const Params& params)> Watch;
};

}  // namespace vantorel
