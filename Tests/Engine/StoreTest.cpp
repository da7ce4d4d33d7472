#include "Engine/Store.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "Engine/Files.h"
#include "Engine/Task.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

class StoreTest : public testing::Test {
protected:
    ~StoreTest() override { Store::Close(); }
    void SaveTwice() {  // so that there is a copy of the last
        Store::Open(file);
        for (int i = 1; i <= 2; i++) {
            Store::SetInt("n", i);
            Store::Save();
            Store::Flush();
        }
        Store::Close();
    }
    test::TempFolder folder;
    const std::filesystem::path file = folder.path / "home" / "progress";
};

TEST_F(StoreTest, KeepsTypedValues) {
    Store::Open(file);
    EXPECT_EQ(Store::Int("vantorel.coins", -1), -1);
    Store::SetInt("vantorel.coins", 0);
    Store::SetFloat("hour", 5.1f);
    Store::SetText("a\tkey", "two\nlines\\, ünd \t tab");
    Store::SetText("gone", "x");
    Store::Delete("gone");
    Store::Save();
    Store::Open(file);
    EXPECT_EQ(Store::Int("vantorel.coins", -1), 0);
    EXPECT_EQ(Store::Float("hour"), 5.1f);
    EXPECT_EQ(Store::Text("a\tkey"), "two\nlines\\, ünd \t tab");
    EXPECT_FALSE(Store::Has("gone"));
    EXPECT_EQ(Store::Text("hour", "another type"), "another type");

    struct stat about;
    ASSERT_EQ(stat(file.c_str(), &about), 0);
    EXPECT_EQ(about.st_mode & 0777, 0600u);
    ASSERT_EQ(stat(file.parent_path().c_str(), &about), 0);
    EXPECT_EQ(about.st_mode & 0777, 0700u);
}

TEST_F(StoreTest, OnlySavedValuesAreWrittenAndOncePerFrame) {
    Store::Open(file);
    for (int i = 0; i < 30; i++) {
        Store::SetInt("n", i);
        Store::Save();
    }
    EXPECT_FALSE(std::filesystem::exists(file));
    Store::SetInt("n", 30);  // the values of the end of the frame count
    Tasks::Step();
    Store::SetInt("n", 31);  // never saved
    Store::Flush();
    EXPECT_NE(Files::ReadText(file)->find("int\tn\t30\n"), std::string::npos);
}

TEST_F(StoreTest, DamagedFileGivesWayToTheLastGoodCopy) {
    SaveTwice();
    std::string text = *Files::ReadText(file);
    text[text.find("2")] = '7';
    Files::Write(file, text);
    Store::Open(file);
    EXPECT_EQ(Store::Int("n"), 1);
    EXPECT_EQ(Files::ReadText(file.string() + ".damaged"), text);
    // Killed before the next save, the copy still counts.
    Store::Open(file);
    EXPECT_EQ(Store::Int("n"), 1);
    EXPECT_FALSE(Store::Lost());
    Store::Close();
    Files::Write(file.string() + ".last", text);
    EXPECT_TRUE(Store::Open(file));
    EXPECT_TRUE(Store::Lost()) << "both copies are damaged";
}

TEST_F(StoreTest, AFullDiskLeavesFileAndCopy) {
    SaveTwice();
    const std::filesystem::path inTheWay = file.string() + ".new/folder";
    std::filesystem::create_directories(inTheWay);
    Store::Open(file);
    Store::SetInt("n", 3);
    Store::Save();
    Store::Flush();
    EXPECT_TRUE(Store::Fault());
    EXPECT_NE(Files::ReadText(file)->find("int\tn\t2\n"), std::string::npos);
    EXPECT_NE(Files::ReadText(file.string() + ".last")->find("int\tn\t1\n"), std::string::npos);
    std::filesystem::remove_all(inTheWay.parent_path());
}

TEST_F(StoreTest, AFileThatCannotBeReadIsLeftAlone) {
    SaveTwice();
    std::filesystem::path away = folder.path / "away";
    std::filesystem::rename(file, away);
    std::filesystem::create_symlink(file, file);  // a loop: opening it fails
    EXPECT_FALSE(Store::Open(file));
    Store::SetInt("n", 3);
    Store::Save();
    Store::Close();
    ASSERT_TRUE(std::filesystem::is_symlink(file)) << "neither set aside nor replaced";
    std::filesystem::rename(away, file);
    EXPECT_TRUE(Store::Open(file));
    EXPECT_EQ(Store::Int("n"), 2);
}

TEST_F(StoreTest, TellsWhyNothingIsSavedUntilItIsAgain) {
    Store::Open(file);
    const std::filesystem::path inTheWay = file.string() + ".new/folder";
    std::filesystem::create_directories(inTheWay);
    Store::SetInt("n", 1);
    Store::Save();
    Store::Flush();
    EXPECT_EQ(Store::Fault(), std::errc::is_a_directory);
    std::filesystem::remove_all(inTheWay.parent_path());
    for (int i = 0; i < 1000 && Store::Fault(); i++) usleep(10'000);
    EXPECT_FALSE(Store::Fault());
    EXPECT_NE(Files::ReadText(file)->find("int\tn\t1\n"), std::string::npos);

    std::filesystem::create_directories(inTheWay);
    Store::SetInt("n", 2);
    Store::Save();
    Store::Flush();
    std::filesystem::remove_all(inTheWay.parent_path());
    Store::Close();  // before the next try was due
    EXPECT_NE(Files::ReadText(file)->find("int\tn\t2\n"), std::string::npos);
}

TEST_F(StoreTest, ASecondGameCannotOverwriteTheFirst) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    pid_t first = fork();
    if (first == 0) {
        Store::Open(file);
        Store::SetInt("n", 1);
        Store::Save();
        Store::Flush();
        if (write(ready[1], "!", 1) == 1) pause();
        _exit(1);
    }
    char signal;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    EXPECT_FALSE(Store::Open(file));
    EXPECT_EQ(Store::Int("n"), 1);
    Store::SetInt("n", 2);
    Store::Save();
    Store::Close();
    kill(first, SIGKILL);
    waitpid(first, nullptr, 0);
    EXPECT_TRUE(Store::Open(file));
    EXPECT_EQ(Store::Int("n"), 1);
}

// The first game is closed while the second one looks on, and takes a while to write what is left.
TEST_F(StoreTest, ANewGameWaitsForOneThatIsEnding) {
    int ready[2], leave[2];
    ASSERT_EQ(pipe(ready) + pipe(leave), 0);
    const pid_t first = fork();
    if (first == 0) {
        char signal;
        Store::Open(file);
        if (write(ready[1], "!", 1) != 1 || read(leave[0], &signal, 1) != 1) _exit(1);
        Store::Ending();
        usleep(50'000);
        Store::SetInt("n", 1);
        Store::Save();
        Store::Close();
        _exit(0);
    }
    char signal;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    int playing = 0, ending = 0;
    EXPECT_TRUE(Store::Open(file, [&](bool isEnding) {
        if (++(isEnding ? ending : playing) == 1 && !isEnding) EXPECT_EQ(write(leave[1], "!", 1), 1);
        usleep(1000);
        return playing + ending < 10'000;
    }));
    EXPECT_GT(playing, 0);
    EXPECT_GT(ending, 0);
    EXPECT_EQ(Store::Int("n"), 1);
    waitpid(first, nullptr, 0);
}

// A child counts up and reports every number whose save is complete; it is killed at any moment.
TEST_F(StoreTest, KillingTheGameLosesNoCompletedSave) {
    std::mt19937 random(1);
    int reported = 0;
    for (int round = 0; round < 60; round++) {
        int report[2];
        ASSERT_EQ(pipe(report), 0);
        pid_t child = fork();
        if (child == 0) {
            Store::Open(file);
            for (int n = Store::Int("n") + 1;; n++) {
                Store::SetInt("n", n);
                Store::SetText("padding", std::string(n * 97'777 % 2'000'000, 'x'));
                Store::Save();
                Tasks::Step();
                Store::Flush();
                if (write(report[1], &n, sizeof n) != sizeof n) _exit(1);
            }
        }
        close(report[1]);
        ASSERT_EQ(read(report[0], &reported, sizeof reported), ssize_t(sizeof reported));
        usleep(random() % 10000);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        for (int n; read(report[0], &n, sizeof n) == sizeof n;) reported = n;
        close(report[0]);
        Store::Open(file);
        ASSERT_GE(Store::Int("n"), reported);
        ASSERT_LE(Store::Int("n"), reported + 1);
        ASSERT_FALSE(std::filesystem::exists(file.string() + ".damaged"));
        reported = Store::Int("n");
        Store::Close();
    }
}
