// The last step of the mix. Loud moments are brought down, everything is made a little louder, and what would still go
// over full scale is rounded off below it.
//
//     Sound::SetFilter(MasterBus(Sound::Rate()));
#pragma once

#include <span>

namespace vantorel {

class MasterBus {
public:
    static constexpr float T = -16;  // dB; below it nothing is changed
    static constexpr float K = 30;   // dB from there until the full ratio is reached
    static constexpr float RATIO = 5;
    static constexpr float ATTACK = 0.003f, RELEASE = 0.25f;  // seconds

    explicit MasterBus(int rate);
    void operator()(std::span<float> samples, int channels);

    static float Curve(float level);     // dB in, dB out
    static float Ceiling(float sample);  // below 1, however loud it is

private:
    float env = -120;  // the smoothed level, dB
    float aCoef, rCoef;
};

}  // namespace vantorel
