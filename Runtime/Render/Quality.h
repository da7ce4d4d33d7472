// Two tiers of quality, and the controller that keeps the frame rate: it looks at half a second at a time, steps down
// when frames are missed although the game's own work is light, and up again after a run of clean stretches. It gives
// up the tier first and the resolution second, and takes them back the other way round.
#pragma once

namespace vantorel {

enum class QTier { Low = 0, High = 1 };

struct Quality {
    static void Init();                      // at every start of the scene
    static void Set(QTier tier, bool save);  // the player's choice
    static void Update(float dt);            // every frame, with its real time
    static void SetTitle(bool on);           // the title screen is shown: shadows reach further
    static void SetMap(bool on);             // the world map is shown
    static void Reapply();
    static void Hold(QTier tier, float scale);  // for tools: no adapting from here on

    static const char* TierName() { return Tier == QTier::High ? "High" : "Low"; }
    static float ShadowDist();
    static float BloomMul() { return Chosen == QTier::High ? 1 : 0.75f; }

    inline static QTier Tier = QTier::High;                        // in force
    inline static QTier Chosen = QTier::High;                      // by the player
    inline static float Scale = 1, MaxScale = 1, MinScale = 0.5f;  // of the picture's size
    inline static bool Adaptive = true;
    inline static int StepsDown = 0, StepsUp = 0;

    // Written by those who know.
    inline static float WorkMs = 0;  // what a frame costs the game itself, without drawing
    inline static int Thermal = 0;   // the device's heat, 0 to 3; above 1 nothing steps up

    // Averages of the last half second.
    inline static float GpuMs = 0, CpuMs = 0, FrameMs = 0;

    static void ResetStatics();  // once per process, before anything is loaded
};

}  // namespace vantorel
