#include "Runtime/Services/AdsConfig.h"

#include <algorithm>
#include <limits>

#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Split.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Services/Trouble.h"

namespace vantorel {

void AdsConfig::Set(AdsConfig wanted) {
    wanted.grace = std::clamp(wanted.grace, 0.0f, 600.0f);
    wanted.gap = std::clamp(wanted.gap, 30.0f, 900.0f);
    wanted.afterRewarded = std::clamp(wanted.afterRewarded, 0.0f, 900.0f);
    wanted.firstAfter = std::clamp(wanted.firstAfter, 0, 20);
    wanted.levelEvery = std::clamp(wanted.levelEvery, 1, 20);
    wanted.duelEvery = std::clamp(wanted.duelEvery, 1, 20);
    wanted.variant = Trimmed(wanted.variant);
    if (wanted.variant.empty()) wanted.variant = "default";
    Now = std::move(wanted);
}

RemoteService::Values AdsConfig::Defaults() {
    const AdsConfig usual;
    return {{"ads_grace", double{usual.grace}},
            {"ads_gap", double{usual.gap}},
            {"ads_after_rewarded", double{usual.afterRewarded}},
            {"ads_first_after", std::int64_t{usual.firstAfter}},
            {"ads_level_every", std::int64_t{usual.levelEvery}},
            {"ads_duel_every", std::int64_t{usual.duelEvery}},
            {"ads_duel_wins_only", usual.duelWinsOnly},
            {"ads_variant", usual.variant}};
}

std::string AdsConfig::Summary() {
    return Format(
        "{0}: first after {1}, every {2} level(s), every {3} duel(s){4}, gap {5:0} s, grace {6:0} s, "
        "after rewarded {7:0} s",
        Now.variant, Now.firstAfter, Now.levelEvery, Now.duelEvery, Now.duelWinsOnly ? " at a win" : "", Now.gap,
        Now.grace, Now.afterRewarded);
}

static void Read(const RemoteService& remote) {
    auto count = [&](const char* key) {
        using Int = std::numeric_limits<int>;
        return static_cast<int>(std::clamp<std::int64_t>(remote.Long(key), Int::min(), Int::max()));
    };
    AdsConfig::Set({.grace = static_cast<float>(remote.Double("ads_grace")),
                    .gap = static_cast<float>(remote.Double("ads_gap")),
                    .afterRewarded = static_cast<float>(remote.Double("ads_after_rewarded")),
                    .firstAfter = count("ads_first_after"),
                    .levelEvery = count("ads_level_every"),
                    .duelEvery = count("ads_duel_every"),
                    .duelWinsOnly = remote.Bool("ads_duel_wins_only"),
                    .variant = remote.Text("ads_variant")});
    Telemetry::AdsVariant(AdsConfig::Now.variant);
    Log::Info("[ads] pacing " + AdsConfig::Summary());
}

static Task<void> Get() {
    const std::function<Task<std::string>()> fetch = [] { return RemoteService::I.Fetch(AdsConfig::Defaults()); };
    const std::string trouble = co_await Trouble(fetch);
    if (!trouble.empty()) Log::Error("[ads] remote config: " + trouble + ": the cached or default values stand");
    try {
        Read(RemoteService::I);
    } catch (const std::exception& e) {
        Log::Error(std::string("[ads] remote config values: ") + e.what());
    }
}

void AdsConfig::Fetch() {
    if (RemoteService::I.Fetch) Get().Drop();
}

}  // namespace vantorel
