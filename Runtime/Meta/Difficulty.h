// One dial that scales the damage taken in the last two cities of each region: down after losses, up after easy wins.
#pragma once

namespace vantorel {

struct CityDef;

struct Difficulty {
    static constexpr float MIN = 0.6f;
    static constexpr float MAX = 1.3f;
    static constexpr const char* KEY = "vantorel.dial";

    static float Dial();
    static void SetDial(float value);

    static float Scale(const CityDef& city);
    static void Lost(const CityDef& city, float progress);  // progress: how far the run got toward the goal, 0 to 1
    static void Revived(const CityDef& city);               // takes back what the loss took off
    static void Won(const CityDef& city, float health, bool revived);
};

}  // namespace vantorel
