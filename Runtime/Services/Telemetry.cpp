#include "Runtime/Services/Telemetry.h"

#include <cmath>
#include <map>

#include "Engine/App.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Services/AdsConfig.h"
#include "Runtime/Services/AnalyticsService.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Trouble.h"

namespace vantorel {

// --- The gate -------------------------------------------------------------------------------------------------------

namespace {

enum class State {
    Idle,    // not asked yet
    Absent,  // nobody counts
    Asked,   // no answer yet
    Ready,   // somebody counts, but not without the player's consent
    Open,
};

struct Gate {
    State state = State::Idle;
    std::vector<std::pair<std::string, Telemetry::Params>> early;
    std::map<std::string, std::string> earlyProps;
} gate;

AnalyticsService::Value Counted(const Telemetry::Value& value) {
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return *whole;
    if (const auto* real = std::get_if<double>(&value)) return *real;
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* number = std::get_if<int>(&value)) return ToText(*number);
    return ToText(std::get<float>(value));
}

void Send(const std::string& name, const Telemetry::Params& params) {
    AnalyticsService::Params counted;
    for (const auto& [key, value] : params) counted.emplace_back(key, Counted(value));
    try {
        AnalyticsService::I.Event(name, counted);
    } catch (const std::exception& e) {
        Log::Error("[telemetry] " + name + ": " + e.what());
    }
}

Task<void> Ask(std::function<void()> then) {
    const std::string trouble = co_await Trouble(AnalyticsService::I.Check);
    if (trouble.empty()) {
        gate.state = State::Ready;
        Log::Info("[telemetry] analytics is ready: " + AnalyticsService::I.app);
        AdsConfig::Fetch();
        Telemetry::ApplyConsent();
    } else {
        gate = {.state = State::Absent};
        Log::Error("[telemetry] analytics is unavailable: " + trouble);
    }
    then();
}

const char* Granted(bool granted) { return granted ? "granted" : "denied"; }

void Open() {
    gate.state = State::Open;
    AnalyticsService::I.Collect();
    for (const auto& [name, params] : std::exchange(gate.early, {})) Send(name, params);
    for (const auto& [name, value] : std::exchange(gate.earlyProps, {})) AnalyticsService::I.UserProperty(name, value);
}

}  // namespace

void Telemetry::Init(std::function<void()> then) {
    if (gate.state != State::Idle) return then();
    gate.state = AnalyticsService::I.Check && !App::Development ? State::Asked : State::Absent;
    if (gate.state == State::Absent) return then();
    Ask(std::move(then)).Drop();
}

void Telemetry::ApplyConsent() {
    const bool open = gate.state == State::Open;
    if (gate.state != State::Ready && !open) return;
    switch (Consent::Status()) {
        case Consent::State::Required:
            if (open)
                AnalyticsService::I.SetConsent(false, false);
            else
                vantorel::Log::Info("[telemetry] analytics waits for the player's answer");
            return;
        case Consent::State::Unknown:
            if (!open) vantorel::Log::Info("[telemetry] analytics waits for the consent answer");
            return;
        case Consent::State::NotRequired:
        case Consent::State::Obtained:
            break;
    }
    const bool analytics = Consent::AnalyticsAllowed(), ads = Consent::AdSignalsAllowed();
    AnalyticsService::I.SetConsent(analytics, ads);
    vantorel::Log::Info(Format("[telemetry] analytics storage {0}, ad signals {1}{2}", Granted(analytics), Granted(ads),
                               open ? "" : Format("; open, {0} waiting", gate.early.size())));
    if (!open) Open();
}

void Telemetry::Event(const std::string& name, const Params& params) {
    if (Watch) Watch(name, params);
    if (gate.state == State::Open)
        Send(name, params);
    else if (gate.state >= State::Asked && gate.early.size() < EARLY_MAX)
        gate.early.emplace_back(name, params);
}

void Telemetry::UserProperty(const std::string& name, const std::string& value) {
    if (gate.state == State::Open)
        AnalyticsService::I.UserProperty(name, value);
    else if (gate.state >= State::Asked)
        gate.earlyProps[name] = value;
}

void Telemetry::Key(const std::string& key, const std::string& value) {
    if (gate.state >= State::Ready) AnalyticsService::I.Key(key, value);
}

void Telemetry::Log(const std::string& line) {
    if (gate.state >= State::Ready) AnalyticsService::I.Line(line);
}

void Telemetry::ResetStatics() { gate = {}; }

// --- A run ----------------------------------------------------------------------------------------------------------

namespace {

double Hundredths(float value) { return std::nearbyint(static_cast<double>(value) * 100) / 100; }
std::int64_t Whole(double value) { return static_cast<std::int64_t>(std::nearbyint(value)); }

// The player's choice, and whether the machine could keep to it.
std::string Graphics() {
    const bool stepped = Quality::Tier != Quality::Chosen || Quality::Scale < Quality::MaxScale - 0.01f;
    return std::string(Quality::Chosen == QTier::Low ? "low" : "high") + (stepped ? "_stepped" : "");
}

}  // namespace

void Telemetry::Run::Begin(int attempt, bool replay, float dial) {
    *this = {.attempt = attempt, .replay = replay, .dial = dial};
}

void Telemetry::Run::Frame(float seconds) {
    frames++;
    realT += seconds;
}

std::int64_t Telemetry::Run::Fps() const { return realT > 1 ? Whole(frames / static_cast<double>(realT)) : 0; }

void Telemetry::LevelStart(const CityDef& d, int pick, const std::string& skin, const Run& run) {
    const std::string region = City::Regions()[d.region].key;
    Event("level_start", {{"level_name", d.key},
                          {"region", region},
                          {"slot", std::int64_t{Progress::Slot(pick)}},
                          {"daily", std::int64_t{d.day >= 0}},
                          {"skin", skin},
                          {"dial", Hundredths(run.dial)},
                          {"attempt", std::int64_t{run.attempt}},
                          {"replay", std::int64_t{run.replay}}});
    UserProperty("skin", skin);
    Key("level", d.key);
    Key("region", region);
    Log("level_start " + d.key);
}

void Telemetry::LevelEnd(const CityDef& d, const Run& run, const std::string& outcome, float score, int stars,
                         float seconds, int kills, bool revived, float health, float progress, bool reviveOffered) {
    Params params = {{"level_name", d.key},
                     {"region", City::Regions()[d.region].key},
                     {"daily", std::int64_t{d.day >= 0}},
                     {"success", std::int64_t{outcome == "won"}},
                     {"outcome", outcome},
                     {"vantorel", Hundredths(score)},
                     {"stars", std::int64_t{stars}},
                     {"seconds", static_cast<std::int64_t>(seconds)},
                     {"kills", std::int64_t{kills}},
                     {"revived", std::int64_t{revived}},
                     {"dial", Hundredths(run.dial)},
                     {"attempt", std::int64_t{run.attempt}},
                     {"replay", std::int64_t{run.replay}},
                     {"fps", run.Fps()}};
    if (health >= 0) params.emplace_back("health", Whole(health * 100));
    if (progress >= 0) params.emplace_back("progress", Hundredths(progress));
    if (outcome == "lost") params.emplace_back("revive_offered", std::int64_t{reviveOffered});
    if (d.day >= 0) params.emplace_back("day", std::int64_t{d.day});
    Event("level_end", params);
    UserProperty("graphics", Graphics());
    Log(Format("level_end {0} {1} M {2:0.00}", d.key, outcome, score));
}

// --- Clips, shares, services ----------------------------------------------------------------------------------------

static Telemetry::Params Moment(const std::string& outcome, const CityDef& d) {
    return {{"outcome", outcome}, {"level_name", d.key}, {"region", City::Regions()[d.region].key}};
}

void Telemetry::BestMomentShown(const std::string& outcome, const CityDef& d) {
    Event("best_moment_shown", Moment(outcome, d));
}

void Telemetry::BestMoment(const std::string& outcome, const CityDef& d) { Event("best_moment", Moment(outcome, d)); }

void Telemetry::Share(const std::string& what, const std::string& region) {
    Event("share", {{"what", what}, {"region", region}});
}

void Telemetry::ShareResult(const std::string& what, const std::string& region, const std::string& result,
                            const std::string& target) {
    Event("share_result", {{"what", what}, {"region", region}, {"result", result}, {"target", target}});
}

void Telemetry::ReviewAsk(int ask, int wins, int minutes) {
    Event("review_ask", {{"ask", std::int64_t{ask}}, {"wins", std::int64_t{wins}}, {"minutes", std::int64_t{minutes}}});
}

void Telemetry::GamesSignIn(bool signedIn) { UserProperty("games_signin", signedIn ? "signed_in" : "not_signed_in"); }

void Telemetry::AdImpression(const std::string& network, const std::string& format, const std::string& unit,
                             double revenue) {
    Event("ad_impression", {{"ad_platform", ServiceKeys::AdPlatform},
                            {"ad_source", network},
                            {"ad_format", format},
                            {"ad_unit_name", unit},
                            {"currency", "USD"},
                            {"value", revenue}});
}

void Telemetry::AdsVariant(const std::string& variant) {
    UserProperty("ads_variant", variant.empty() ? "default" : variant);
}

}  // namespace vantorel
