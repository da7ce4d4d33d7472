#include <gtest/gtest.h>

#include <array>
#include <fstream>
#include <set>
#include <string>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Task.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Online/RunCheck.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

class Library : public ::testing::Test {
protected:
    Library() {
        Clock::SetUtc(DateTime::Of(2026, 12, 24, 18, 30, 5));
        Duel::LastRun.reset();
        Duel::LastPath.clear();
    }
    ~Library() override { Clock::Release(); }
    static RunRef Run(int seed) {
        auto run = std::make_shared<DuelRec>();
        run->seed = seed;
        return run;
    }
    static void Finish() {
        Duel::FinishSaves();
        // The answer comes with a later step of the frame loop.
        for (int i = 0; i < 100; i++) {
            Tasks::Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    test::GameHome home;
};

TEST_F(Library, ARunIsWrittenBesideTheGame) {
    RunRef run = Run(12);
    std::filesystem::path path = Duel::Save(run);
    EXPECT_EQ(path.filename(), "run-261224-183005-12.vdr");
    EXPECT_EQ(Duel::LastRun, run);
    Duel::Save(Run(112));
    Finish();
    EXPECT_EQ(Duel::Own(12), std::vector{path});
    EXPECT_EQ(Duel::Own(-1).size(), 2u);
    EXPECT_EQ(Duel::Load(path)->seed, 12);
    EXPECT_EQ(Duel::Load(home.path / "none.vdr"), nullptr);
}

TEST_F(Library, AFailedSaveTakesItsWordBackAndLeavesNothing) {
    RunRef before = Run(1);
    Duel::Save(before);
    Finish();
    std::filesystem::path path = Duel::LastPath;
    std::filesystem::remove_all(Duel::Dir());
    std::ofstream(Duel::Dir()) << "in the way";
    Duel::Save(Run(2));
    Finish();
    EXPECT_EQ(Duel::LastRun, before);
    EXPECT_EQ(Duel::LastPath, path);
    EXPECT_TRUE(std::exchange(Duel::LastUnsaved, false));
}

TEST_F(Library, ShippedRunsAreEnoughForEachLeague) {
    std::vector<RunRef> runs = Duel::Bundled();
    std::array<int, 6> rivals{};
    std::set<std::string> keys;
    float weakest = 99, strongest = 0;
    for (const RunRef& run : runs) {
        EXPECT_TRUE(Duel::SameRules(run.get()));
        EXPECT_TRUE(run->synthetic);
        if (Duel::LeagueOfRun(run.get()) >= 2)
            EXPECT_TRUE(RunCheck::KnownHurt(run->hurt)) << run->bundled << ": no duel against it could be shared";
        EXPECT_TRUE(keys.insert(Duel::KeyOf(run.get())).second) << run->bundled << " is taken for another";
        rivals[static_cast<std::size_t>(Duel::LeagueOfRun(run.get()))]++;
        RunRef full = Duel::Full(run);
        ASSERT_GT(full->keys.size(), 500u) << run->bundled;
        EXPECT_EQ(Duel::KeyOf(full.get()), Duel::KeyOf(run.get()));
        EXPECT_NEAR(full->keys.back().damage / run->score, 1, 1e-4f);
        weakest = std::min(weakest, Duel::AdjVant(run.get()));
        strongest = std::max(strongest, Duel::AdjVant(run.get()));
    }
    for (int count : rivals) EXPECT_GE(count, 25);
    EXPECT_LT(weakest, 6.8f);  // for beginners, and for the highest league
    EXPECT_GT(strongest, 9.7f);
    EXPECT_EQ(Duel::BundledMinAdj(), weakest);
}

TEST_F(Library, IndexLinesAreReadWhereTheyAreWhole) {
    DuelRec run;
    run.name = "tab\there";
    run.score = 0.1f;
    run.kit = {1, 2, 3, 4, 5};
    std::string line = run.IndexLine("file");
    std::shared_ptr<DuelRec> read = DuelRec::FromIndexLine(line + "\tmore\r");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->bundled, "file");
    EXPECT_EQ(read->name, "tab here");
    EXPECT_EQ(read->score, 0.1f);
    EXPECT_EQ(read->kit, run.kit);
    EXPECT_FALSE(DuelRec::FromIndexLine(line.substr(0, line.rfind('\t'))));
    EXPECT_FALSE(DuelRec::FromIndexLine("x" + line.replace(line.find('\t') + 1, 1, "x")));
}
