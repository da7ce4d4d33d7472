#include "Runtime/Sim/Sound/MasterBus.h"

#include <algorithm>
#include <cmath>

namespace vantorel {

static constexpr float MAKEUP = 1.2659017f;
static constexpr float ROUNDED = 0.7943f, HIGHEST = 0.98f;  // -2 dB, and where the rounding ends

static float DbToLin(float db) { return std::pow(10.0f, db / 20); }

MasterBus::MasterBus(int rate)
    : aCoef(std::exp(-1 / (static_cast<float>(rate) * ATTACK))),
      rCoef(std::exp(-1 / (static_cast<float>(rate) * RELEASE))) {}

float MasterBus::Curve(float level) {
    if (level <= T) return level;
    if (level < T + K) return level + (1 / RATIO - 1) * (level - T) * (level - T) / (2 * K);
    return (level - (T + K)) / RATIO + T + K * (1 + 1 / RATIO) / 2;
}

float MasterBus::Ceiling(float sample) {
    const float size = std::abs(sample), room = HIGHEST - ROUNDED;
    return size <= ROUNDED ? sample : std::copysign(ROUNDED + room * std::tanh((size - ROUNDED) / room), sample);
}

void MasterBus::operator()(std::span<float> samples, int channels) {
    for (size_t i = 0; i + channels <= samples.size(); i += channels) {
        const std::span<float> frame = samples.subspan(i, channels);
        float peak = 0;
        for (float sample : frame) peak = std::max(peak, std::abs(sample));
        const float level = peak > 0.000001f ? 20 * std::log10(peak) : -120;
        const float slow = level > env ? aCoef : rCoef;
        env = env * slow + level * (1 - slow);
        const float gain = MAKEUP * DbToLin(Curve(env) - env);
        for (float& sample : frame) sample = Ceiling(sample * gain);
    }
}

}  // namespace vantorel
