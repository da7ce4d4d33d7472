// Runs the real program without a screen: the test gives every frame its time, plays the player's hands and looks at
// the pictures. Frames go as fast as the machine allows.
//
//     GameDriver game;                      // the game itself, as ./play starts it
//     game.Until([] { return Sim::I && Sim::I->G.state == GS::Title; });
//     game.Tap({640, 360});
//     game.Seconds(2);
//     game.SavePicture("title.png");
//
//     GameDriver soak({.graphics = false});  // the same game without any renderer
#pragma once

#include <filesystem>
#include <functional>
#include <initializer_list>
#include <vector>

#include "Engine/DateTime.h"
#include "Engine/Image.h"
#include "Engine/Input.h"
#include "Engine/Math.h"

namespace vantorel {
class Rect;
class Sim;
}  // namespace vantorel

namespace vantorel::test {

class GameDriver {
public:
    struct Options {
        int width = 1280, height = 720;
        bool graphics = true;
        std::function<void()> scene;  // builds another scene than the game's
        bool trueClock = false;       // real time is the machine's, so budgets of milliseconds run out as in play
        bool bot = false;             // a bot plays every level, as Autopilot::How says
        bool films = false;           // runs are filmed for their best moment, which takes as long as drawing them
        DateTime utc = DateTime::Of(2026, 11, 25, 16);
        TimeSpan zone;  // that local time is ahead
    };

    GameDriver();
    explicit GameDriver(Options options);
    ~GameDriver();
    GameDriver(const GameDriver&) = delete;
    GameDriver& operator=(const GameDriver&) = delete;

    // Time. Real seconds and the calendar go along with the frames.
    static constexpr float Step = 1.0f / 60;
    void Frame(float seconds = Step);
    void Frames(int count, float seconds = Step);
    void Seconds(float seconds) { Frames(static_cast<int>(seconds / Step + 0.5f)); }
    // The same, but only the last frame is drawn: many times faster.
    void Skip(float seconds);
    // False when the condition didn't come true in that time.
    bool Until(const std::function<bool()>& condition, float seconds = 60);
    // Enters a city of the campaign that is open, up to the first frame of play.
    Sim& Play(int city);

    // Ears. From here on the sound of each frame is mixed, for whoever listens, and written to a WAV file if one is
    // named. Without this sounds stand still, and none ever ends.
    void Record(const std::filesystem::path& file = {});
    void StopRecord();  // the driver's end does it, too

    // Hands. Each of these takes the frames that it needs, and waits while the interface takes no clicks.
    void Tap(Vec2 position);
    void Drag(Vec2 from, Vec2 to, int frames = 10);
    void Press(KeyCode key, int frames = 1);
    // The mouse, in the middle of what is seen there. False: hidden, or something else lies above it.
    bool Click(const Rect& node);

    // Eyes.
    void Resize(int width, int height);  // from the next frame on
    Image Picture() const;               // of the last frame
    void SavePicture(const std::filesystem::path& file) const;

private:
    bool hears = false;
    double unheard = 0;  // samples by which the frames are ahead of the sound
    std::vector<float> heard;
    std::filesystem::path soundFile;
};

}  // namespace vantorel::test
