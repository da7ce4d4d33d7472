// Two players and the backend, from the first start to the news that one beat the other. Then the same with every fault
// at every step.

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <ctime>
#include <filesystem>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Online/RunCheck.h"
#include "Tests/Support/Backend.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/Player.h"
#include "Tests/Support/Tasks.h"

using namespace vantorel;
using test::Backend;
using test::WebServer;

class Online : public test::Player {
protected:
    Online() {
        Clock::SetReal(0);
        Clock::SetUtc(now);
    }
    ~Online() override {
        OnlineDuels::Stop();
        Clock::Release();
    }

    void Wait(double seconds) {
        Clock::Advance(seconds);
        SetCalendar(now + TimeSpan::Seconds(seconds));
    }
    void SetCalendar(DateTime utc) {
        GoTo(utc);
        Clock::SetUtc(now);
        backendTime = now.ticks;
    }

    // Each player has a store of their own; the other's rests in a file.
    void Become(const std::string& player) {
        OnlineDuels::Stop();
        Store::Flush();
        Store::Close();
        Store::Open(home.path / player);
    }

    void StartOnline() {
        OnlineDuels::Start(backend.Config());
        Settle();
    }

    // Lets the frame loop run until nothing is under way any more.
    void Settle() {
        do {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            Tasks::Step();
        } while (backend.UnderWay() > 0 || Tasks::AtWork > 0);
    }

    // A run as the game records it, with a score that the player's form allows.
    static RunRef Played(float adjusted) {
        auto run = std::make_shared<DuelRec>();
        run->seed = Duel::DistrictFor(3);
        run->skin = "titan";
        run->platform = "Linux";
        run->end = 60;
        run->score = static_cast<float>(std::pow(10, (adjusted + DuelMatch::Offset(run->seed) + 12) / 2));
        for (int i = 0; i <= 600; i++) {
            float t = 0.1f * i;
            DuelRec::Key key = {.tr = t, .gt = t, .damage = run->score * t / 60};
            key.hp = 100;
            key.moveY = 1;
            key.pos = {Cosmetic::Range(-200, 0), 0, Cosmetic::Range(-40, 40)};
            key.alive = true;
            run->keys.push_back(key);
        }
        run->keys.back().damage = run->score;
        return run;
    }

    // Both players' part, in order; steps that a fault spoilt are simply missing.
    void Converse() {
        Become("Ann");
        StartOnline();
        OnlineDuels::DuelEnded(Played(7.2f), nullptr, 0, false);
        Settle();

        Wait(3600);
        Become("Bob");
        StartOnline();
        OnlineDuels::Prefetch(0, 0);
        Settle();
        if (std::shared_ptr<Rival> rival = OnlineDuels::Ready) {
            OnlineDuels::WhenReplay(rival->rec, [this](RunRef full) { replay = full; });
            Settle();
            OnlineDuels::DuelEnded(Played(7.4f), rival->rec, 0, true);
            Settle();
        }

        Wait(3600);
        Become("Ann");
        StartOnline();
        inbox = OnlineDuels::Inbox;
        OnlineDuels::InboxSeen();
        OnlineDuels::CheckInbox();
        Settle();
        // What was seen doesn't come back.
        for (const Beat& beat : OnlineDuels::Inbox)
            for (const Beat& seen : inbox) EXPECT_NE(beat.id, seen.id);
    }

    int RunsOf(const std::string& player) const {
        int count = 0;
        for (const auto& [path, fields] : backend.Documents())
            count += path.starts_with("runs/") && Fs::Str(&fields, "name") == player;
        return count;
    }

    test::TempFolder home;
    std::atomic<int64_t> backendTime{now.ticks};  // it answers on threads of its own
    Backend backend{[this] { return DateTime{backendTime}; }};
    RunRef replay;
    std::vector<Beat> inbox;
};

TEST_F(Online, TwoPlayersMeet) {
    Converse();
    EXPECT_EQ(backend.SignUps(), 2);
    std::string ann = Names::Current();
    EXPECT_EQ(RunsOf(ann), 1);
    ASSERT_TRUE(replay);
    EXPECT_EQ(replay->name, ann);
    EXPECT_EQ(replay->keys.size(), 601u);
    ASSERT_EQ(inbox.size(), 1u);
    Become("Bob");
    EXPECT_EQ(inbox[0].name, Names::Current());
    EXPECT_TRUE(RunMeta::ValidId(inbox[0].by));
    EXPECT_EQ(inbox[0].Line(), Names::Current() + " beat your run in the Alps");
    EXPECT_EQ(RunsOf(Names::Current()), 1);
    StartOnline();
    OnlineDuels::Prefetch(0, 0);
    Settle();
    EXPECT_FALSE(OnlineDuels::Ready) << "he has raced Ann, and nobody races himself";
}

TEST_F(Online, UploadsArePaced) {
    Become("Ann");
    StartOnline();
    int uploads = 0;
    for (int duel = 0; duel < 30; duel++) {
        for (int seconds : {10, 50}) {  // the second run comes too soon
            OnlineDuels::DuelEnded(Played(7), nullptr, duel % 5, false);
            Settle();
            Wait(seconds);
        }
        uploads = RunsOf(Names::Current());
        EXPECT_LE(uploads, std::min(duel + 1, 20));
    }
    EXPECT_GE(uploads, 5);  // at least the first of each league
}

TEST_F(Online, ARunThatIsNotWhatItSaysIsReportedAndNeverOfferedAgain) {
    Converse();
    for (auto [path, fields] : backend.Documents()) {
        if (!path.starts_with("runs/")) continue;
        std::get<Json::Object>(fields)["power"] = Json::Parse("{\"integerValue\":\"99\"}");
        backend.Put(path, fields);
    }
    Become("Cleo");
    StartOnline();
    OnlineDuels::Prefetch(0, 0);
    Settle();
    EXPECT_FALSE(OnlineDuels::Ready);
    int reports = 0;
    for (const auto& [path, fields] : backend.Documents()) reports += path.starts_with("reports/");
    EXPECT_EQ(reports, 2);
    Wait(61);
    int before = backend.Requests();
    OnlineDuels::Prefetch(0, 0);
    Settle();
    EXPECT_EQ(backend.Requests(), before);  // nobody left to look at, and the list is known
}

// No step of the frame loop takes nearly as long as reading one of the lists would. The time is this thread's own,
// however busy the machine is.
TEST_F(Online, LongListsDoNotStopThePicture) {
    const auto cost = [](auto work) {
        const auto spent = [] {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
        };
        const double from = spent();
        work();
        return spent() - from;
    };
    Become("Ann");
    for (int i = 0; i < DuelMatch::REACH_LOSSES; i++) DuelMatch::Note(7, 'L');
    double reading = 0;
    for (int league : {0, 1}) {
        std::string rows;
        for (int i = 0; rows.size() < 1'600'000; i++)
            rows +=
                Format("{0}ABCDEFGHIJ{1:000000000}\t1234abcd\t7.1\t5\t{1}\t1\t1\t\tIron Fang\tmoss\t9\t1\n", league, i);
        const std::string fields = FsFields().Str("rows", rows).Text();
        reading = cost([&] { RunList::Read(Json::Parse("{\"fields\":" + fields + "}")); });
        backend.Put("lists/" + DuelsClient::ListName(league), Json::Parse(fields));
    }
    StartOnline();
    const int before = backend.Requests();
    double longest = 0;
    OnlineDuels::Prefetch(1, 5);
    while (backend.UnderWay() > 0 || Tasks::AtWork > 0) {
        longest = std::max(longest, cost(Tasks::Step));
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_EQ(backend.Requests() - before, 2 + DuelsClient::TRIES);
    EXPECT_LT(longest, reading / 2);
}

TEST_F(Online, ACalendarThatIsPutRightProlongsNoPause) {
    const DateTime right = now;
    SetCalendar(now + TimeSpan::Days(1));
    Become("Ann");
    backend.SetFault(
        [](int number) { return number == 0 ? std::optional(WebServer::Reply{.status = 500}) : std::nullopt; });
    StartOnline();
    OnlineDuels::Prefetch(0, 0);
    Settle();
    EXPECT_EQ(backend.SignUps(), 0);
    SetCalendar(right);
    Wait(OnlineDuels::RETRY);
    OnlineDuels::Prefetch(0, 0);
    Settle();
    EXPECT_EQ(backend.SignUps(), 1);
}

TEST_F(Online, EveryFaultAtEveryStepIsSurvived) {
    Converse();
    int steps = backend.Requests();
    ASSERT_GT(steps, 10);
    struct Case {
        const char* name;
        WebServer::Reply reply;
    };
    const Case faults[] = {
        {"401", {.status = 401, .body = "{}"}}, {"404", {.status = 404, .body = "{}"}},
        {"429", {.status = 429, .body = "{}"}}, {"500", {.status = 500, .body = "<html>"}},
        {"hang up", {.hangUp = true}},          {"cut", {.body = std::string(1000, '{'), .cut = true}},
        {"endless", {.delay = 3600}},           {"broken", {.body = "{\"idToken\":[1,\"fields\":"}},
    };
    for (const Case& c : faults) {
        for (int step = 0; step < steps; step++) {
            SCOPED_TRACE(std::string(c.name) + " at " + std::to_string(step));
            Store::Close();
            for (const std::filesystem::path& file : Files::In(home.path)) std::filesystem::remove(file);
            inbox.clear();
            int from = backend.Requests(), accounts = backend.SignUps();
            backend.SetFault(
                [&, from, step](int number) { return number == from + step ? std::optional(c.reply) : std::nullopt; });
            Converse();
            EXPECT_LE(backend.Requests() - from, steps + 6);  // no storm
            // A new account only where the answer to a sign-up was lost.
            EXPECT_LE(backend.SignUps() - accounts, 3);

            // The next duel is uploaded once the client has waited.
            Wait(86400);
            Become("Ann");
            StartOnline();
            int before = RunsOf(Names::Current());
            OnlineDuels::DuelEnded(Played(7.3f), nullptr, 1, false);
            Settle();
            EXPECT_EQ(RunsOf(Names::Current()), before + 1);
        }
    }
}
