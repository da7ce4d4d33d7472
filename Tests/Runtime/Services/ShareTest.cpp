#include "Runtime/Services/Share.h"

#include <gmock/gmock.h>

#include <thread>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Store.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Telemetry.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

namespace {

// The desktop's program that opens things writes down what it was given.
class Sharing : public testing::Test {
protected:
    Sharing() {
        Clock::SetReal(100);
        Clock::SetUtc(DateTime::Of(2026, 11, 3, 18, 5, 9));
        Files::UseHome(home.path / "a home");
        const std::filesystem::path open = home.path / "bin" / "xdg-open";
        Files::Write(open, "#!/bin/sh\necho \"$@\" >>\"" + opened.string() + "\"\n");
        std::filesystem::permissions(open, std::filesystem::perms::owner_all);
        setenv("PATH", (open.parent_path().string() + ":" + path).c_str(), 1);
        Telemetry::Watch = [this](const std::string& name, const Telemetry::Params& params) {
            if (name == "share_result")
                result = std::get<std::string>(params[2].second) + " " + std::get<std::string>(params[3].second);
        };
    }
    ~Sharing() override {
        Telemetry::Watch = nullptr;
        setenv("PATH", path.c_str(), 1);
        Files::UseHome({});
        Clock::Release();
        Store::Close();
    }
    void SendCard(const std::string& content) {
        const std::filesystem::path card = Share::Dir() / "card.jpg";
        Files::Write(card, content);
        Share::Send(card, "text", "title", "daily_card", "metro");
    }
    // What was opened, once it was `times` times; they run beside the game.
    std::string Opened(int times) const {
        std::string text;
        for (int i = 0; i < 500 && std::ranges::count(text, '\n') < times; i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            text = Files::ReadText(opened).value_or("");
        }
        return text;
    }
    static void Pass(double seconds) {
        Clock::Advance(seconds);
        Share::Tick();
    }

    const std::string path = std::getenv("PATH");
    const test::TempFolder home;
    const std::filesystem::path opened = home.path / "opened";
    std::string result;
};

}  // namespace

TEST_F(Sharing, EachPictureStaysInThePlayersFolder) {
    Files::Write(Files::Share() / "Vantorel.mp4.new", "half of one, left by a killed game");
    SendCard("first");
    SendCard("second");
    const std::vector<std::filesystem::path> files = Files::In(Files::Share());
    ASSERT_EQ(files.size(), 2u);
    EXPECT_EQ(files[1].filename(), "Vantorel 2026-11-03 18.05.09.jpg");
    EXPECT_EQ(Files::ReadText(files[1]), "first");
    EXPECT_EQ(Files::ReadText(files[0]), "second");
    const std::string folder = "file://" + (home.path / "a%20home" / "share").string() + "\n";
    EXPECT_EQ(Opened(2), folder + folder);

    Share::Focus(false);
    Share::Focus(false);
    Pass(500);
    Share::Focus(true);
    Pass(0.2);
    EXPECT_TRUE(Share::Waiting());
    Pass(0.1);
    EXPECT_EQ(result, "dismissed none");
    EXPECT_FALSE(Share::Waiting());
}

TEST_F(Sharing, NothingOpensWithoutAFile) {
    Share::Send(Share::Dir() / "none.jpg", "text", "title", "daily_card", "metro");
    EXPECT_FALSE(Share::Waiting());
    EXPECT_TRUE(Files::In(Files::Share()).empty());
    SendCard("card");
    Pass(20);
    EXPECT_TRUE(Share::Waiting());
    Pass(0.1);  // no window came up
    EXPECT_FALSE(Share::Waiting());
    EXPECT_EQ(Opened(1).find('\n'), Opened(1).size() - 1);
    EXPECT_EQ(result, "");
}

TEST_F(Sharing, TellsWhichAppTookIt) {
    for (const auto& [app, target] : {std::pair("com.Facebook.orca/.Share", "messenger"),
                                      {"org.thoughtcrime.securesms/.Share", "signal"},
                                      {"com.tencent.mm/ui", "wechat"},
                                      {"My.App/Share", "My.App"},
                                      {"", "none"}})
        EXPECT_EQ(Share::Target(app), target);
    EXPECT_EQ(Share::Target(std::string(300, 'q')).size(), 100u);

    const auto answer = std::exchange(Share::Answer, [] { return "com.whatsapp/.Share"; });
    SendCard("card");
    Share::Focus(false);
    Share::Focus(true);
    Pass(0.3);
    EXPECT_EQ(result, "picked whatsapp");
    EXPECT_TRUE(Review::Pending());
    Review::ResetStatics();
    Share::Answer = answer;
}

TEST_F(Sharing, TextsNameAStoreOnlyWhereThereIsOne) {
    EXPECT_EQ(Share::FreeOn(), "");
    EXPECT_EQ(Share::ClipText(), "Vantorel");
    EXPECT_EQ(Share::DailyText(3, "Metro", 9.87f, {}),
              "Daily #4 · Metro: M 9.87. Same city for everyone today. Can you beat it?");
    ServiceKeys::Store = "https://store/?id=v";
    EXPECT_EQ(Share::DailyText(3, "Metro", 9.87f, "#3 of 40 today"),
              "Daily #4 · Metro: M 9.87, #3 of 40 today. Same city for everyone today. Can you beat it? "
              "https://store/?id=v&referrer=utm_source%3Dshare%26utm_medium%3Ddaily_card");
    ServiceKeys::Store = "";
}
