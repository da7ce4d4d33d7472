// How much shakes and flies, by the player's choice.
#pragma once

#include <array>

namespace vantorel {

struct Juice {
    static constexpr std::array<float, 5> LEVELS = {0.5f, 0.75f, 1, 1.25f, 1.5f};

    static float K() { return LEVELS[Level]; }  // scales shakes, jolts and sparks
    // How often a thing that only looks good is made: 0, 1 or 2 times. Never draws from R.
    static int Copies();

    static void Load();  // the stored choice, once per process
    static void Set(int level);
    static void Reset();

    inline static int Level = 2;  // within LEVELS

private:
    inline static bool loaded = false;
};

}  // namespace vantorel
