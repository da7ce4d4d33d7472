// What happens in the game, reported to whoever counts it (AnalyticsService). Nothing goes out before the player's
// consent is known: until then the first events wait.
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
    // Only 64-bit integers and doubles are counted as numbers; an int or a float arrives as text.
    using Value = std::variant<std::string, int, std::int64_t, float, double>;
    using Params = std::vector<std::pair<std::string, Value>>;
    static constexpr int EARLY_MAX = 200;  // events that wait

    // Asks once in a process whether anybody counts, then calls `then`, whatever the answer; later calls go straight
    // on.
    static void Init(std::function<void()> then);
    // Lets what waits go out, or holds it back, as Consent says. Once open, it stays open.
    static void ApplyConsent();

    static void Event(const std::string& name, const Params& params);
    static void UserProperty(const std::string& name, const std::string& value);
    // For crash reports.
    static void Key(const std::string& key, const std::string& value);
    static void Log(const std::string& line);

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

    // The clip of a run's best moment: its tile shows, and the player opens it. `outcome`: "won" or "lost".
    static void BestMomentShown(const std::string& outcome, const CityDef& d);
    static void BestMoment(const std::string& outcome, const CityDef& d);
    // `what`: "clip" or "daily_card"; the region by its key.
    static void Share(const std::string& what, const std::string& region);
    static void ShareResult(const std::string& what, const std::string& region, const std::string& result,
                            const std::string& target);

    static void ReviewAsk(int ask, int wins, int minutes);
    static void GamesSignIn(bool signedIn);
    static void AdImpression(const std::string& network, const std::string& format, const std::string& unit,
                             double revenue);
    static void AdsVariant(const std::string& variant);

    // Sees every event as it is raised.
    static inline std::function<void(const std::string& name, const Params& params)> Watch;

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
