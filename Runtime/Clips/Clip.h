// The best moment of a run, as a film that can be shown and sent. While a run is played the game's picture and sound
// are recorded all the time; what happens is scored, and the best ten seconds are kept until the next run begins.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>

#include "Engine/Texture.h"

namespace vantorel {

class Sim;

struct Clip {
    static constexpr int W = 720, H = 1280;  // upright; the game is a square in its middle
    static constexpr float CLIP_SECONDS = 10;

    // --- For the shell
    static void Prewarm();            // on the title screen, so that the first run begins smoothly
    static void Tick(Sim& sim);       // every frame in which the city is seen, after drawing
    inline static bool Films = true;  // false: nothing is recorded. Without a graphics card a filmed frame is slow
    static void CatchUp();            // waits for the encoder, for scripts that run faster than it

    // --- For the interface
    static bool Wanted();  // this machine can make clips
    static bool Ready();   // there is something to export from this run
    static bool Busy();    // an export is running
    // Writes the best moment, or where there is none the last seconds, and answers with the file in a later frame, or
    // at once with an empty path when that can't be. False when it doesn't begin.
    using Done = std::function<void(const std::filesystem::path& file)>;
    static bool Export(float seconds, Done done, bool best);
    // Makes what is drawn over every frame: sRGB numbers multiplied by their coverage, which is the alpha.
    inline static std::function<TextureRef(int w, int h, bool vertical)> Overlay;

    static int Frames();     // filmed since the recorder was set up
    static int64_t NowUs();  // the clock of everything here, in microseconds
};

}  // namespace vantorel
