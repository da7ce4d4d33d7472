// What the made sounds are put together from: bursts of filtered noise and tones that glide, added into a buffer.
#pragma once

#include <string>
#include <vector>

#include "Engine/Sound.h"

namespace vantorel {

struct Synth {
    static constexpr int SR = 24000;  // samples a second, one ear
    using Buffer = std::vector<float>;

    static int Count(float seconds) { return static_cast<int>(seconds * static_cast<float>(SR)); }

    enum class Pass { Low, High, Band };
    // The equaliser cookbook's filter of second order.
    class Biquad {
    public:
        void Set(Pass type, float frequency, float q);
        float Run(float x);

    private:
        float b0 = 0, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
        float x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    };

    enum class Wave { Sine, Square, Sawtooth, Triangle };
    static float Osc(Wave wave, float phase);  // phase in cycles

    // Frequencies glide from f0 to f1, both generators fade away until `duration` seconds have passed.
    static void Nz(Buffer& to, float duration, Pass type, float f0, float f1, float volume, float q, float delay = 0);
    static void Tn(Buffer& to, float duration, Wave wave, float f0, float f1, float volume, float delay = 0,
                   float attack = 0.01f);
    static void Roar(Buffer& to, float volume);   // the kaiju's throat
    static void Groan(Buffer& to, float volume);  // a building that is about to fall

    // Two seconds of filtered noise whose ends meet.
    static Buffer Hiss(Pass type, float frequency, float q);

    // Scaled down to a peak of 1 where it is louder.
    static SoundClipRef Clip(std::string name, Buffer samples);

private:
    static const Buffer& Noise();
};

}  // namespace vantorel
