#include "Tests/Support/Services.h"

#include <stdexcept>

#include "Engine/Format.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/AdsConfig.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel::test {

void Services::None() {
    AdService::I = {};
    AnalyticsService::I = {};
    BoardService::I = {};
    ConsentService::I = {};
    NoticeService::I = {};
    RemoteService::I = {};
    Review::Sheet = nullptr;
    ServiceKeys::AdApp = ServiceKeys::RewardedUnit = ServiceKeys::Store = "";
    AdsConfig::Now = {};
    Ads::ResetStatics();
    Consent::ResetStatics();
    Leaderboards::ResetStatics();
    Notify::ResetStatics();
    Review::ResetStatics();
    Telemetry::ResetStatics();
}

Services::Services() {
    None();
    AnalyticsService::I = {
        .app = "test",
        .Check = [] { return Task<std::string>::Ready(""); },
        .SetConsent =
            [this](bool analytics, bool ads) {
                consent.push_back(Format("{0} {1}", analytics ? "analytics" : "-", ads ? "ads" : "-"));
            },
        .Collect = [] {},
        .Event = [this](const std::string& name, const AnalyticsService::Params& p) { events.emplace_back(name, p); },
        .UserProperty = [this](const std::string& name, const std::string& value) { properties[name] = value; },
        .Key = [](const std::string&, const std::string&) {},
        .Line = [](const std::string&) {},
    };
    ConsentService::I = {
        .Gather =
            [this] {
                gathered++;
                return answer.Answer();
            },
        .Status = [this] { return status; },
        .Purposes = [this] { return purposes; },
        .CanRequestAds = [this] { return adsAllowed; },
        .PrivacyOptionsRequired = [this] { return choices; },
        .ShowPrivacyOptions = [] { return Task<std::string>::Ready(""); },
    };
    auto value = [this](const std::string& key) { return remote.at(key); };
    RemoteService::I = {
        .Fetch =
            [this](RemoteService::Values defaults) {
                remote.merge(defaults);
                return Task<std::string>::Ready("");
            },
        .Double = [value](const std::string& key) { return std::get<double>(value(key)); },
        .Long = [value](const std::string& key) { return std::get<std::int64_t>(value(key)); },
        .Bool = [value](const std::string& key) { return std::get<bool>(value(key)); },
        .Text = [value](const std::string& key) { return std::get<std::string>(value(key)); },
    };
    ServiceKeys::AdApp = "app";
    ServiceKeys::RewardedUnit = "unit";
    AdService::I = {
        .Start = [](const std::string&) { return Task<std::string>::Ready(""); },
        .OnImpression = [](const auto&) {},
        .MakeRewarded =
            [this](const std::string&, AdService::Reports reports) {
                ad = std::move(reports);
                return AdService::Ad{.Load = [this] { adLoads++; },
                                     .Show =
                                         [this] {
                                             adShows++;
                                             adReady = false;
                                             if (adBreaks) throw std::runtime_error("no screen for it");
                                         },
                                     .Ready = [this] { return adReady; }};
            },
    };
    NoticeService::I = {
        .Start = [](const auto&, const auto&, const auto&) {},
        .AskPermission = [] { return "granted"; },
        .Schedule = [this](const NoticeService::Note& note) { notes.push_back(note); },
        .CancelAll = [this] { notes.clear(); },
        .LastOpened = [this] { return opened; },
    };
    BoardService::I = {
        .name = "test",
        .SignIn = [](bool) { return Task<std::string>::Ready(""); },
        .Submit =
            [this](const std::string&, std::int64_t score, const std::string& tag) {
                submitted.push_back(Format("{0} of day {1}", score, tag));
                return Task<bool>::Ready(true);
            },
        .Load =
            [this](const std::string&, bool fromTop) {
                pages++;
                return Task<BoardService::Page>::Ready(fromTop ? BoardService::Page{.scores = top} : page);
            },
        .Show = [](const std::string&) { return Task<void>::Ready({}); },
    };
    Review::Sheet = [this] { reviews++; };
}

Services::~Services() { None(); }

int Services::Sent(const std::string& event) const { return Count(events, event); }

AnalyticsService::Value Services::Last(const std::string& event, const std::string& param) const {
    return test::Last(events, event, param);
}

}  // namespace vantorel::test
