// What a frame of a run is worth to somebody who watches: noise, buildings that fall, kills, a shaken camera, the
// escape; little of it while the kaiju can't be seen.
#pragma once

#include <string_view>

namespace vantorel {

class Sim;

class Spectacle {
public:
    void Restart(const Sim& sim);  // what was counted until now never scores
    void Sound(std::string_view name, float vol);
    float Frame(const Sim& sim, float seconds);

    // How much of the kaiju the clip shows, 0.1 to 1.
    static float Visibility(const Sim& sim);

private:
    float soundAcc = 0;
    int lastLeveled = 0, lastKills = 0;
};

}  // namespace vantorel
