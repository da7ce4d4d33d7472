#include "Runtime/Sim/Sound/Synth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>
#include <utility>

#include "Engine/Cosmetic.h"
#include "Runtime/App/R.h"

namespace vantorel {

static constexpr float NOTHING = 0.0001f;
static constexpr int FILTER_STEP = 32;  // samples between two settings of a filter

namespace {

// From one value to another by the same factor every sample.
class Glide {
public:
    Glide(double from, double to, double samples)
        : value(from), factor(std::pow(std::max(to, 1.0 * NOTHING) / std::max(from, 1.0 * NOTHING), 1 / samples)) {}
    float Next() { return static_cast<float>(std::exchange(value, value * factor)); }

private:
    double value, factor;
};

// Up to the peak within the attack, then down to nothing at the end.
class Envelope {
public:
    Envelope(float seconds, float volume, float attack)
        : peak(std::max(volume, 0.0002f)),
          up(NOTHING, peak, attack * Synth::SR),
          down(peak, NOTHING, std::max(seconds - attack, NOTHING) * Synth::SR),
          rising(static_cast<int>(std::ceil(attack * Synth::SR))) {}
    float Next() { return rising-- > 0 ? up.Next() : down.Next(); }

private:
    float peak;
    Glide up, down;
    int rising;
};

}  // namespace

// Hiss with a darker rumble under it, the same in every run.
const Synth::Buffer& Synth::Noise() {
    static const Buffer noise = [] {
        Buffer table(2 * SR);
        std::minstd_rand chance(7);
        float dark = 0;
        for (float& sample : table) {
            const float white = 2 * static_cast<float>(chance() >> 7) * 0x1p-24f - 1;
            dark = (dark + 0.02f * white) / 1.02f;
            sample = 0.45f * white + 3.2f * dark;
        }
        return table;
    }();
    return noise;
}

void Synth::Biquad::Set(Pass type, float frequency, float q) {
    const float w = 2 * std::numbers::pi_v<float> * std::clamp(frequency, 10.0f, 10800.0f) / SR;
    const float alpha = std::sin(w) / (2 * std::max(q, NOTHING)), c = std::cos(w), a0 = 1 + alpha;
    if (type == Pass::Low) {
        b1 = (1 - c) / a0;
        b0 = b2 = b1 / 2;
    } else if (type == Pass::High) {
        b1 = -(1 + c) / a0;
        b0 = b2 = -b1 / 2;
    } else {
        b0 = alpha / a0;
        b1 = 0;
        b2 = -b0;
    }
    a1 = -2 * c / a0;
    a2 = (1 - alpha) / a0;
}

float Synth::Biquad::Run(float x) {
    const float y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = std::exchange(x1, x);
    y2 = std::exchange(y1, y);
    return y;
}

float Synth::Osc(Wave wave, float phase) {
    const float p = phase - std::floor(phase);
    switch (wave) {
        case Wave::Square:
            return p < 0.5f ? 1 : -1;
        case Wave::Sawtooth:
            return 2 * p - 1;
        case Wave::Triangle:
            return 1 - 4 * std::abs(p - 0.5f);
        case Wave::Sine:
            break;
    }
    return std::sin(2 * std::numbers::pi_v<float> * p);
}

void Synth::Nz(Buffer& to, float duration, Pass type, float f0, float f1, float volume, float q, float delay) {
    const Buffer& noise = Noise();
    int at = Cosmetic::Int(0, 36000);
    const int first = Count(delay), count = std::min(Count(duration), static_cast<int>(to.size()) - first);
    Glide cutoff(f0, std::max(f1, 20.0f), static_cast<double>(Count(duration)) / FILTER_STEP);
    Envelope level(duration, volume, 0.012f);
    Biquad filter;
    for (int i = 0; i < count; i++) {
        if (i % FILTER_STEP == 0) filter.Set(type, cutoff.Next(), q);
        to[first + i] += filter.Run(noise[at]) * level.Next();
        if (++at == 2 * SR) at = 0;
    }
}

void Synth::Tn(Buffer& to, float duration, Wave wave, float f0, float f1, float volume, float delay, float attack) {
    const int first = Count(delay), count = std::min(Count(duration), static_cast<int>(to.size()) - first);
    Glide frequency(f0, std::max(f1, 10.0f), Count(duration));
    Envelope level(duration, volume, attack);
    float phase = 0;
    for (int i = 0; i < count; i++) {
        phase += frequency.Next() / SR;
        to[first + i] += 0.8f * Osc(wave, phase) * level.Next();
    }
}

void Synth::Roar(Buffer& to, float volume) {
    // Three throats, a little out of tune. Each climbs for half a second and then sinks.
    struct Voice {
        float base;
        Glide sinking;
        float phase = 0;
    };
    auto voice = [](float hertz, float cents) {
        const float base = hertz * std::exp2(cents / 1200);
        return Voice{base, Glide(1.18f * base, 0.72f * base, 2.1 * SR)};
    };
    std::array voices = {voice(96, 0), voice(143, 9), voice(71, -6)};

    constexpr int RISE = SR / 2, OPEN = 10800, LOUD = 7200, FADE = 40800;  // samples until each phase is over
    const float peak = volume / 2;
    Glide closing(1900, 0.2 * 1900, 2.15 * SR / FILTER_STEP), up(NOTHING, peak, LOUD), down(peak, NOTHING, 0.9 * SR);
    Biquad throat;
    const int count = std::min(Count(2.6f), static_cast<int>(to.size()));
    for (int i = 0; i < count; i++) {
        float x = 0;
        for (Voice& v : voices) {
            v.phase += (i < RISE ? v.base * (1 + 0.18f * static_cast<float>(i) / RISE) : v.sinking.Next()) / SR;
            x += 0.5f * Osc(Wave::Sawtooth, v.phase);
        }
        if (i % FILTER_STEP == 0)
            throat.Set(Pass::Low, i < OPEN ? 300 + 1600 * static_cast<float>(i) / OPEN : closing.Next(), 3);
        const float level = i < LOUD ? up.Next() : i < FADE ? peak : down.Next();
        const float tremolo = 1 + 0.35f * Osc(Wave::Sine, 23 * static_cast<float>(i) / SR);
        to[i] += tremolo * throat.Run(x) * level;
    }
    Nz(to, 2.6f, Pass::Band, 900, 500, volume * 0.3f, 0.9f);
}

void Synth::Groan(Buffer& to, float volume) {
    const float detune = std::exp2(12 / 1200.0f);
    Glide low(78 * detune, 40 * detune, 1.7 * SR), high(117 * detune, 57 * detune, 1.7 * SR);
    Envelope level(1.7f, volume * 0.32f, 0.25f);
    Biquad filter;
    filter.Set(Pass::Low, 420, 6);
    float lowPhase = 0, highPhase = 0;
    const int count = std::min(Count(1.7f), static_cast<int>(to.size()));
    for (int i = 0; i < count; i++) {
        lowPhase += low.Next() / SR;
        highPhase += high.Next() / SR;
        const float x = (Osc(Wave::Sawtooth, lowPhase) + Osc(Wave::Sawtooth, highPhase)) / 2;
        to[i] += filter.Run(x) * level.Next();
    }
    for (int creak = 0; creak < 4; creak++) {
        const float f0 = R::Range(900, 1800);
        const float f1 = R::Range(500, 900);
        const float at = R::Range(0, 1.36f);
        Nz(to, 0.12f, Pass::Band, f0, f1, volume * 0.18f, 8, at);
    }
    Nz(to, 1.7f, Pass::Low, 300, 60, volume * 0.4f, 0.7f);
}

Synth::Buffer Synth::Hiss(Pass type, float frequency, float q) {
    Biquad filter;
    filter.Set(type, frequency, q);
    Buffer hiss = Noise();
    for (float sample : Noise()) filter.Run(sample);  // as if it had always been sounding
    for (float& sample : hiss) sample = filter.Run(sample);
    return hiss;
}

SoundClipRef Synth::Clip(std::string name, Buffer samples) {
    float peak = 1;
    for (float sample : samples) peak = std::max(peak, std::abs(sample));
    for (float& sample : samples) sample /= peak;
    auto clip = std::make_shared<SoundClip>();
    clip->name = std::move(name);
    clip->rate = SR;
    clip->samples = std::move(samples);
    return clip;
}

}  // namespace vantorel
