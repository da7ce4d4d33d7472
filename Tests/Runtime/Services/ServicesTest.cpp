// Consent, statistics, ads, reviews, notices and boards, with everybody there whom a phone has.
#include "Tests/Support/Services.h"

#include <gmock/gmock.h>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Sound.h"
#include "Engine/Store.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/AdsConfig.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Services/Tracking.h"

using namespace vantorel;
using testing::ElementsAre;

namespace {

class ServicesTest : public testing::Test {
protected:
    ServicesTest() {
        Store::Close();
        Clock::SetReal(100);
        Clock::SetUtc(DateTime::Of(2026, 11, 3, 12));
    }
    ~ServicesTest() override {
        Clock::Release();
        Store::Close();
    }
    void Start() {
        Telemetry::Init([] { Consent::Gather(); });
    }
    // The player's answer to the form.
    void Consents(const std::string& purposes = "1111") {
        phone.status = "obtained";
        phone.purposes = purposes;
        phone.adsAllowed = true;
        phone.answer.Complete("");
    }
    static void Pass(double seconds) {
        Clock::Advance(seconds);
        Tasks::Step();
    }
    // The answer of an ad: 1 rewarded, 0 not, −1 none yet.
    static int Got(const Task<bool>& ad) { return ad.Done() ? ad.Result() : -1; }

    test::Services phone;
};

}  // namespace

TEST_F(ServicesTest, StatisticsWaitForTheAnswerAndArriveInOrder) {
    Telemetry::Event("before the start", {});
    Start();
    for (int i = 0; i < 250; i++)
        Telemetry::Event("e", {{"n", i}, {"whole", std::int64_t{i}}, {"real", 0.5}, {"f", 0.25f}});
    Telemetry::UserProperty("skin", "classic");
    Telemetry::UserProperty("skin", "titan");
    EXPECT_TRUE(phone.events.empty());
    EXPECT_TRUE(phone.properties.empty());

    Consents();
    ASSERT_EQ(phone.events.size(), 200u);
    for (std::int64_t i = 0; i < 200; i++)
        ASSERT_EQ(phone.events[i].second,
                  (AnalyticsService::Params{{"n", std::to_string(i)}, {"whole", i}, {"real", 0.5}, {"f", "0.25"}}));
    EXPECT_EQ(phone.properties["skin"], "titan");
    EXPECT_THAT(phone.consent, ElementsAre("analytics -"));
    Telemetry::Event("later", {});
    EXPECT_EQ(phone.events.back().first, "later");
}

TEST_F(ServicesTest, ARefusalIsPassedOn) {
    Start();
    Consents("0111");
    phone.status = "required";  // asked anew, from the settings
    Consent::ShowPrivacyOptions();
    phone.status = "not_required";
    Consent::ShowPrivacyOptions();
    EXPECT_THAT(phone.consent, ElementsAre("- -", "- -", "analytics ads"));
}

TEST_F(ServicesTest, ConsentIsAskedForAgainAMinuteAfterAFailure) {
    Start();
    Pass(10);
    phone.answer.Complete("no net");
    phone.answer = {};
    Pass(49);
    Consent::Retry();
    EXPECT_EQ(phone.gathered, 1);
    Pass(1);
    Consent::Retry();
    Consent::Retry();
    EXPECT_EQ(phone.gathered, 2);
    phone.choices = true;
    Consents();
    EXPECT_TRUE(Consent::PrivacyChoices);
    Pass(1000);
    Consent::Retry();
    EXPECT_EQ(phone.gathered, 2);
}

TEST_F(ServicesTest, TheSystemsOwnQuestionComesBeforeTheFirstAd) {
    TaskSource<Tracking::State> player;
    const auto read = std::exchange(Tracking::Read, [] { return Tracking::State::NotDetermined; });
    const auto prompt = std::exchange(Tracking::Prompt, [player] { return player.Answer(); });
    Start();
    Consents();
    Consent::ShowPrivacyOptions();  // while the question is open
    EXPECT_EQ(phone.adLoads, 0);
    player.Complete(Tracking::State::Denied);
    EXPECT_EQ(phone.adLoads, 1);
    Tracking::Read = read;
    Tracking::Prompt = prompt;
}

TEST_F(ServicesTest, ValuesFromAfarStayInTheirBounds) {
    phone.remote = {{"ads_gap", 10.0},
                    {"ads_grace", 5000.0},
                    {"ads_first_after", std::int64_t{-3}},
                    {"ads_level_every", std::int64_t{1} << 40},
                    {"ads_duel_every", std::int64_t{0}},
                    {"ads_variant", std::string("  calm ")}};
    Start();
    EXPECT_EQ(AdsConfig::Summary(),
              "calm: first after 0, every 20 level(s), every 1 duel(s) at a win, gap 30 s, grace 600 s, "
              "after rewarded 90 s");
    Consents();
    EXPECT_EQ(phone.properties["ads_variant"], "calm");
}

TEST_F(ServicesTest, AnAdPaysOnceItWasWatched) {
    EXPECT_EQ(Got(Ads::Rewarded("revive")), 1);  // free
    EXPECT_EQ(Got(Ads::Rewarded("duel_double")), 0);
    Start();
    Consents();
    phone.adReady = true;

    Task<bool> watched = Ads::Rewarded("duel_double");
    EXPECT_TRUE(Ads::Showing());
    EXPECT_TRUE(Sound::Paused());
    EXPECT_EQ(Got(Ads::Rewarded("upgrade")), 0);  // one at a time
    phone.ad.closed();
    Pass(0.4);
    EXPECT_EQ(Got(watched), -1);
    phone.ad.rewarded();  // a little late
    Pass(0.1);
    EXPECT_EQ(Got(watched), 1);
    EXPECT_FALSE(Ads::Showing());
    EXPECT_FALSE(Sound::Paused());
    EXPECT_EQ(phone.Last("ad_reward", "result"), AnalyticsService::Value("rewarded"));

    phone.adReady = true;
    Task<bool> closed = Ads::Rewarded("duel_double");
    phone.ad.closed();
    Pass(0.9);
    EXPECT_EQ(Got(closed), -1);
    Pass(0.1);
    EXPECT_EQ(Got(closed), 0);
    EXPECT_EQ(phone.Last("ad_reward", "result"), AnalyticsService::Value("closed"));

    phone.adReady = phone.adBreaks = true;
    EXPECT_EQ(Got(Ads::Rewarded("duel_double")), 0);
    EXPECT_FALSE(Ads::Showing());
    EXPECT_FALSE(Sound::Paused());
}

TEST_F(ServicesTest, AnAdThatDoesNotLoadIsTriedAgainAtGrowingIntervals) {
    Start();
    Consents();
    for (int delay : {2, 4, 8, 16, 32, 64, 64}) {
        const int loads = phone.adLoads;
        phone.ad.loadFailed("509", "nothing to show");
        Pass(delay - 0.5);
        EXPECT_FALSE(Ads::RewardedReadyFor("upgrade"));
        EXPECT_EQ(phone.adLoads, loads) << delay;
        Pass(0.5);
        EXPECT_FALSE(Ads::RewardedReadyFor("upgrade"));
        EXPECT_FALSE(Ads::RewardedReadyFor("upgrade"));
        EXPECT_EQ(phone.adLoads, loads + 1) << delay;
    }
}

TEST_F(ServicesTest, TheRecordOfAdsGoesOnFromOlderOnes) {
    const double now = Clock::Utc().ToUnix();
    Store::SetInt("vantorel.ads.wins", 3);
    Store::SetInt("vantorel.ads.defeats", 2);
    Store::SetText("vantorel.ads.rewarded", ToText(now + 5000));  // the clock was set back
    Ads::PlayEnded(false, false);
    Ads::PlayEnded(true, false);
    EXPECT_EQ(Store::Int("vantorel.ads.levels"), 6);
    EXPECT_EQ(Store::Int("vantorel.ads.duels"), 1);
    EXPECT_EQ(ParseDouble(Store::Text("vantorel.ads.rewarded")), now - 90);
    EXPECT_FALSE(Store::Has("vantorel.ads.firsttown"));
    Progress::Win(0, 1);
    Ads::PlayEnded(false, true);
    EXPECT_EQ(Store::Int("vantorel.ads.firsttown"), 3);
}

TEST_F(ServicesTest, AsksForAReviewAfterAGoodMoment) {
    auto win = [](int times) {
        for (int i = 0; i < times; i++) Review::Won(false);
    };
    win(3);
    Review::Played(479);
    EXPECT_FALSE(Review::Ask());  // too early, and the moment is gone
    Review::Played(1);
    EXPECT_FALSE(Review::Ask());
    win(1);
    Review::Lost();
    EXPECT_FALSE(Review::Ask());
    Review::Shared();
    Review::Won(true);
    EXPECT_FALSE(Review::Ask());
    win(1);
    EXPECT_TRUE(Review::Ask());
    EXPECT_FALSE(Review::Ask());

    for (const auto& [days, asked] :
         {std::pair(6.9, false), {0.1, true}, {-30.0, false}, {37.0, true}, {900.0, false}}) {
        Clock::SetUtc(Clock::Utc().AddDays(days));
        Review::Shared();
        EXPECT_EQ(Review::Ask(), asked) << days;
    }
    EXPECT_EQ(phone.reviews, 3);
}

TEST_F(ServicesTest, NoticesComeInTheEveningOneADayAtMost) {
    auto plan = [](DateTime now, std::optional<DateTime> crate) {
        std::string text;
        for (const Notify::Note& n : Notify::Plan(now, crate, "Supply crate"))
            text += n.local.Text("d.HH:mm ") + n.kind + " ";
        return text;
    };
    auto at = [](int day, int hour, int minute = 0) { return DateTime::Of(2026, 11, day, hour, minute); };
    EXPECT_EQ(plan(at(3, 23, 55), {}), "4.19:00 calendar 6.18:30 away3 10.18:30 away7 ");
    EXPECT_EQ(plan(at(3, 21, 30), at(3, 23)), "4.18:00 chest 6.18:30 away3 10.18:30 away7 ");
    EXPECT_EQ(plan(at(3, 12), at(3, 14)), "3.18:00 chest 4.19:00 calendar 6.18:30 away3 10.18:30 away7 ");
    EXPECT_EQ(plan(at(3, 18, 30), at(3, 18, 35)), "4.19:00 calendar 6.18:30 away3 10.18:30 away7 ");  // at once
    EXPECT_EQ(plan(at(3, 12), at(3, 19, 59)), "3.19:59 chest 4.19:00 calendar 6.18:30 away3 10.18:30 away7 ");
}

TEST_F(ServicesTest, NoticesAreThereOnlyWhileTheGameIsGone) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    Clock::SetUtc(DateTime::Of(2026, 10, 24, 16), TimeSpan::Hours(2));  // the clocks change in the night
    Store::SetInt("vantorel.chest.fast", 1);
    Start();
    Consents();
    Chests::Put(ChestKind::Field, 0, "duel");  // five hours
    Notify::Schedule();
    EXPECT_TRUE(phone.notes.empty());  // not asked yet
    EXPECT_TRUE(Notify::ShouldAsk());
    Notify::Asked(true);
    EXPECT_FALSE(Notify::ShouldAsk());
    Notify::Schedule();
    ASSERT_EQ(phone.notes.size(), 3u);
    EXPECT_EQ(phone.notes[0].title, "Your Field crate is ready");
    EXPECT_EQ(phone.notes[0].local, DateTime::Of(2026, 10, 25, 18));
    EXPECT_EQ(phone.Sent("notif_scheduled"), 3);

    phone.opened = {.id = "7", .kind = "chest"};
    Notify::Resumed();
    Notify::Resumed();
    EXPECT_TRUE(phone.notes.empty());
    EXPECT_EQ(phone.Sent("notif_opened"), 1);
    unsetenv("TZ");
}

TEST_F(ServicesTest, ADailyRunGetsItsPlaceOnTheBoard) {
    Leaderboards::SubmitDaily(2, Daily::Today(), 9);  // not signed in
    Leaderboards::SignIn();
    Leaderboards::SubmitDaily(2, Daily::Today() - 1, 9);
    EXPECT_TRUE(phone.submitted.empty());
    phone.page = {.players = 40, .rank = 3, .score = 999};
    Leaderboards::SubmitDaily(2, Daily::Today(), 9.999f);
    EXPECT_THAT(phone.submitted, ElementsAre(Format("999 of day {0}", Daily::Today())));
    EXPECT_EQ(Leaderboards::DailyLine(2), "#3 of 40 today · top 8%");

    const int pages = phone.pages;
    Pass(59);
    Leaderboards::RefreshDaily(2);
    EXPECT_EQ(phone.pages, pages);
    Leaderboards::ShowDaily(2);  // what the player saw there counts
    EXPECT_EQ(phone.pages, pages + 2);
    Clock::SetUtc(Clock::Utc().AddDays(1));
    EXPECT_EQ(Leaderboards::DailyLine(2), std::nullopt);
    Leaderboards::RefreshDaily(2);
    EXPECT_EQ(phone.pages, pages + 4);

    // A score that comes in while the board loads is on it.
    const auto load = BoardService::I.Load;
    TaskSource<BoardService::Page> slow;
    BoardService::I.Load = [&](const std::string&, bool) { return slow.Answer(); };
    Pass(60);
    Leaderboards::RefreshDaily(2);
    BoardService::I.Load = load;
    Leaderboards::SubmitDaily(2, Daily::Today(), 9);
    slow.Complete({.players = 39});
    EXPECT_EQ(Leaderboards::DailyLine(2), "#3 of 40 today · top 8%");

    struct {
        std::int64_t rank, players, top;
        const char* line;
    } cases[] = {{1, 400, 0, "#1 of 400 today · top 1%"},
                 {5, 12, 0, "#5 of 12 today"},
                 {0, 12, 987, "12 played today · top M 9.87"},
                 {0, 0, 0, "No one's on today's board yet"}};
    for (const auto& c : cases) {
        phone.page = {.players = c.players, .rank = c.rank};
        phone.top = {c.top};
        Pass(60);
        Leaderboards::RefreshDaily(2);
        EXPECT_EQ(Leaderboards::DailyLine(2), c.line);
    }
}
