#include "Runtime/Services/Telemetry.h"

#include <cmath>

#include "Runtime/City/City.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

double Hundredths(float value) { return std::nearbyint(static_cast<double>(value) * 100) / 100; }
std::int64_t Whole(double value) { return static_cast<std::int64_t>(std::nearbyint(value)); }

}  // namespace

void Telemetry::Event(const std::string& name, const Params& params) {
    if (Watch) Watch(name, params);
}

void Telemetry::Run::Begin(int attempt, bool replay, float dial) {
    *this = {.attempt = attempt, .replay = replay, .dial = dial};
}

void Telemetry::Run::Frame(float seconds) {
    frames++;
    realT += seconds;
}

std::int64_t Telemetry::Run::Fps() const { return realT > 1 ? Whole(frames / static_cast<double>(realT)) : 0; }

void Telemetry::LevelStart(const CityDef& d, int pick, const std::string& skin, const Run& run) {
    Event("level_start", {{"level_name", d.key},
                          {"region", City::Regions()[d.region].key},
                          {"slot", std::int64_t{Progress::Slot(pick)}},
                          {"daily", std::int64_t{d.day >= 0}},
                          {"skin", skin},
                          {"dial", Hundredths(run.dial)},
                          {"attempt", std::int64_t{run.attempt}},
                          {"replay", std::int64_t{run.replay}}});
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
}

}  // namespace vantorel
