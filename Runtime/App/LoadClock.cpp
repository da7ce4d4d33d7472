#include "Runtime/App/LoadClock.h"

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Scene.h"

namespace vantorel {

bool LoadClock::Say() { return App::Development; }

void LoadClock::Begin(std::string_view phase) {
    what = phase;
    t0 = last = Clock::Real();
    if (Say()) Log::Info(Format("[load] {0} begin", what));
}

void LoadClock::Mark(std::string_view step) {
    if (On()) Stepped();
    if (!On() || !Say()) return;
    double now = Clock::Real();
    Log::Info(Format("[load] {0} {1} +{2:0} ms ({3:0})", what, step, (now - t0) * 1000, (now - last) * 1000));
    last = now;
}

void LoadClock::End(std::string_view step) {
    Mark(step);
    t0 = -1;
}

void LoadClock::Part(std::string_view name, const std::function<void()>& action) {
    double start = Clock::Real();
    action();
    if (On()) Stepped();
    parts += Format("{0} {1}, ", name, static_cast<int64_t>((Clock::Real() - start) * 1000));
}

void LoadClock::PartsSay(std::string_view label) {
    if (!parts.empty() && Say()) Log::Info(Format("[load] {0} {1}: {2}", what, label, parts));
    parts.clear();
}

void LoadClock::Hook() {
    t0 = last = Clock::Real();
    what = "launch";
    Scene::Unloaded += [] { Mark("old scene unloaded"); };
    Scene::Loaded += [] { Mark("scene loaded"); };
}

}  // namespace vantorel
