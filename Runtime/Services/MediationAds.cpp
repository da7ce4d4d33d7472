#include "Runtime/Services/MediationAds.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Guard.h"
#include "Engine/Log.h"
#include "Runtime/Services/AdService.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Services/Trouble.h"

namespace vantorel {

namespace {

constexpr double LATE = 1;  // seconds that a reward may come after the closing

struct {
    bool started = false;
    std::optional<AdService::Ad> ad;
    bool loading = false, earned = false;
    int fails = 0;                   // loads in a row
    double retryAt = 0;              // on Clock::Real
    std::function<void(bool)> done;  // whoever waits for the ad on the screen
} now;

void Load() {
    if (std::exchange(now.loading, true)) return;
    now.ad->Load();
}

void LoadFailed(const std::string& code, const std::string& message) {
    now.loading = false;
    now.fails++;
    const int delay = 1 << std::min(now.fails, 6);
    now.retryAt = Clock::Real() + delay;
    if (now.fails <= 3)
        Log::Error(Format("[ads] rewarded didn't load ({0}: {1}), again in {2} s", code, message, delay));
}

Task<void> End(bool closed) {
    const std::function<void(bool)> done = std::exchange(now.done, nullptr);
    if (!done) co_return;
    const double until = Clock::Real() + LATE;
    while (closed && !now.earned && Clock::Real() < until) co_await Tasks::NextFrame();
    done(std::exchange(now.earned, false));
}

void Over(bool closed) {
    End(closed).Drop();
    Load();
}

Task<void> Begin() {
    AdService::I.OnImpression([](const AdService::Impression& seen) {
        Telemetry::AdImpression(seen.network, seen.format, seen.unit, seen.revenue);
    });
    const std::function<Task<std::string>()> start = [] { return AdService::I.Start(ServiceKeys::AdApp); };
    const std::string trouble = co_await Trouble(start);
    if (!trouble.empty()) {
        Log::Error("[ads] mediation didn't start: " + trouble);
        co_return;
    }
    Log::Info("[ads] mediation started");
    AdService::Reports reports;
    reports.loaded = [] {
        now.loading = false;
        now.fails = 0;
    };
    reports.loadFailed = LoadFailed;
    reports.rewarded = [] { now.earned = true; };
    reports.showFailed = [] { Over(false); };
    reports.closed = [] { Over(true); };
    now.ad = AdService::I.MakeRewarded(ServiceKeys::RewardedUnit, std::move(reports));
    Load();
}

}  // namespace

bool MediationAds::Configured() {
    return AdService::I.Start && !ServiceKeys::AdApp.empty() && !ServiceKeys::RewardedUnit.empty();
}

void MediationAds::Start() {
    if (!std::exchange(now.started, true)) Begin().Drop();
}

bool MediationAds::Started() { return now.started; }

bool MediationAds::RewardedReady() {
    if (!now.ad) return false;
    if (now.ad->Ready()) return true;
    if (Clock::Real() >= now.retryAt) Load();
    return false;
}

void MediationAds::ShowRewarded(std::function<void(bool earned)> done) {
    now.done = std::move(done);
    now.earned = false;
    if (!Guarded("ads", now.ad->Show)) Over(false);
}

void MediationAds::ResetStatics() { now = {}; }

}  // namespace vantorel
