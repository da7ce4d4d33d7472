#include "Runtime/Services/Ads.h"

#include <optional>

#include "Engine/Clock.h"
#include "Engine/Sound.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/MediationAds.h"
#include "Runtime/Services/StoredReal.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

// --- The record -----------------------------------------------------------------------------------------------------

namespace {

constexpr const char* K_LAST = "vantorel.ads.last";
constexpr const char* K_REWARDED = "vantorel.ads.rewarded";
constexpr const char* K_LEVELS = "vantorel.ads.levels";
constexpr const char* K_DUELS = "vantorel.ads.duels";
constexpr const char* K_PLAYS = "vantorel.ads.plays";
constexpr const char* K_FIRST_TOWN = "vantorel.ads.firsttown";
constexpr const char* K_SEEN = "vantorel.ads.seen";
constexpr double NEVER = -1e9;

struct Pacing {
    int levels = 0, duels = 0, plays = 0;                   // ended; plays are both
    std::optional<int> firstTown;                           // plays when the first city was won
    double lastInterstitial = NEVER, lastRewarded = NEVER;  // in seconds since 1970
};
std::optional<Pacing> pacing;  // none until the store was read

Pacing& Record() {
    if (pacing) return *pacing;
    Pacing& p = pacing.emplace();
    p.lastInterstitial = StoredReal::Get(K_LAST, NEVER);
    p.lastRewarded = StoredReal::Get(K_REWARDED, NEVER);
    // Older versions counted wins and defeats.
    p.levels = Store::Has(K_LEVELS) ? Store::Int(K_LEVELS)
                                    : Store::Int("vantorel.ads.wins") + Store::Int("vantorel.ads.defeats");
    p.duels = Store::Int(K_DUELS);
    p.plays = Store::Int(K_PLAYS);
    if (Store::Has(K_FIRST_TOWN))
        p.firstTown = Store::Int(K_FIRST_TOWN);
    else if (Store::Has(K_LAST) && Progress::WonCount() > 0)
        p.firstTown = p.plays - 1000;  // long ago
    // The clock was set back.
    const double now = Clock::Utc().ToUnix();
    for (double* last : {&p.lastInterstitial, &p.lastRewarded})
        if (*last > now) *last = now - 90;
    return p;
}

void Save() {
    const Pacing& p = Record();
    StoredReal::Set(K_LAST, p.lastInterstitial);
    StoredReal::Set(K_REWARDED, p.lastRewarded);
    Store::SetInt(K_LEVELS, p.levels);
    Store::SetInt(K_DUELS, p.duels);
    Store::SetInt(K_PLAYS, p.plays);
    if (p.firstTown) Store::SetInt(K_FIRST_TOWN, *p.firstTown);
    StoredReal::Set(K_SEEN, Clock::Utc().ToUnix());
    Store::Save();
}

}  // namespace

void Ads::PlayEnded(bool duel, bool /*won*/) {
    Pacing& p = Record();
    p.plays++;
    if (!p.firstTown && Progress::WonCount() > 0) p.firstTown = p.plays;
    (duel ? p.duels : p.levels)++;
    Save();
}

void Ads::Seen() { Save(); }

// --- Rewards --------------------------------------------------------------------------------------------------------

static bool showing = false;

static bool Free(const std::string& placement) { return placement == "revive"; }

void Ads::Start() {
    if (!MediationAds::Started() && MediationAds::Configured() && Consent::CanRequestAds()) MediationAds::Start();
}

bool Ads::Showing() { return showing; }

bool Ads::RewardedReadyFor(const std::string& placement) { return Free(placement) || MediationAds::RewardedReady(); }

Task<bool> Ads::Rewarded(std::string placement) {
    auto report = [&placement](const char* result) {
        Telemetry::Event("ad_reward", {{"placement", placement}, {"result", result}});
    };
    if (Free(placement)) {
        report("free");
        co_return true;
    }
    if (showing || !MediationAds::RewardedReady()) {
        report("not_ready");
        co_return false;
    }
    showing = true;
    Sound::SetPaused(true);
    TaskSource<bool> over;
    MediationAds::ShowRewarded([over](bool earned) { over.Complete(earned); });
    const bool earned = co_await over.Answer();
    showing = false;
    Sound::SetPaused(false);
    Record().lastRewarded = Clock::Utc().ToUnix();
    Save();
    report(earned ? "rewarded" : "closed");
    co_return earned;
}

void Ads::ResetStatics() {
    pacing.reset();
    showing = false;
    MediationAds::ResetStatics();
}

}  // namespace vantorel
