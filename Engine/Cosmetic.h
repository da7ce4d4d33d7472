// Chance for what changes nothing in the game: idle motion, noise offsets, salts. Starts differently in every process;
// can be seeded where a replay shall look the same.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

struct Cosmetic {
    static void Seed(int seed);
    static float Value();                  // in [0, 1)
    static float Range(float a, float b);  // in [a, b)
    static int Int(int min, int max);      // from min to max − 1
    static Vec3 InBall();                  // a point in the unit ball
};

}  // namespace vantorel
