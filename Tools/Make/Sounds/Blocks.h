// What all sounds are made of: noise through filters, struck and falling tones, stones, glass, throats, and the street
// that answers. Lengths and moments are seconds, pitches Hz; level 1 is full scale.
//
//     Samples boom = Silence(1.5f);
//     Add(boom, Thump({.seconds = 1, .from = 170, .to = 44}));
//     Add(boom, Noise(dice, {0.02f, Pass::High, 700, 0.7f, Fall(2.4f, 0.02f)}));
//     Finish(boom, {.drive = 3, .place = Place::Street, .echo = 0.2f});
#pragma once

#include <array>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

namespace vantorel::foley {

using Samples = std::vector<float>;

constexpr float TAU = 6.2831853f;

// Frames a second of what is being made: loops have half as many as single sounds.
inline int Rate = 48000;

inline size_t Frames(float seconds) { return static_cast<size_t>(seconds * static_cast<float>(Rate)); }
inline float Seconds(size_t frames) { return static_cast<float>(frames) / static_cast<float>(Rate); }
inline Samples Silence(float seconds) { return Samples(Frames(seconds)); }

// Chance that depends on a sound's name and take alone, so that a new sound leaves all others as they are.
class Dice {
public:
    Dice(std::string_view name, int take);
    float Value();                             // in [0, 1)
    float Swing() { return 2 * Value() - 1; }  // in [-1, 1)
    float Range(float a, float b) { return a + (b - a) * Value(); }
    float Bell();  // around 0, within ±3, mostly within ±1

private:
    uint64_t state = 1469598103934665603u;
};

// A value over time; a plain number is one that doesn't change.
class Curve {
public:
    Curve(float constant) : at([constant](float) { return constant; }) {}
    template <std::invocable<float> Function>
    requires(!std::same_as<Function, Curve>) Curve(Function function) : at(std::move(function)) {}
    float operator()(float t) const { return at(t); }

private:
    std::function<float(float)> at;
};

float Smooth(float from, float to, float x);  // 0 up to `from`, 1 from `to` on, softly between
inline float Mix(float a, float b, float t) { return a + (b - a) * t; }
inline float Decibel(float db) { return std::pow(10.0f, db / 20); }
// The richest of plain tones; a phase of 1 is one turn.
inline float Saw(float phase) { return 2 * (phase - std::floor(phase)) - 1; }
// Sinks by 60 dB in `seconds`, after it has risen.
Curve Fall(float level, float seconds, float rise = 0);
// From one value toward another; after `seconds` a third of the way is left.
Curve Glide(float from, float to, float seconds);
// Swells between two moments and goes again between two others.
Curve Swell(float begin, float full, float sinks, float gone, float level = 1);

// Two poles that stay stable while the frequency glides.
class Filter {
public:
    Filter(float frequency = 1000, float q = 0.7f) { Set(frequency, q); }
    void Set(float frequency, float q);
    float Low(float x) { return Run(x), low; }
    float Band(float x) { return Run(x), band * damping; }  // as loud in the middle as what comes in
    float High(float x) { return Run(x), high; }

private:
    void Run(float x) {
        high = scale * (x - (tangent + damping) * first - second);
        band = tangent * high + first;
        first = tangent * high + band;
        low = tangent * band + second;
        second = tangent * band + low;
    }
    float tangent, damping, scale, low = 0, band = 0, high = 0, first = 0, second = 0;
};
enum class Pass { Low, Band, High };

// Noise as the wind makes it: each octave as loud as the next.
class Pink {
public:
    float Next(float white);

private:
    std::array<float, 3> slow{};
};

void Add(Samples& track, const Samples& sound, float at = 0, float level = 1);
// As Add, but what runs over the end of a loop goes on at its beginning.
void AddAround(Samples& loop, const Samples& sound, float at, float level = 1);

struct NoiseShape {
    float seconds;
    Pass pass;
    Curve frequency;
    float q;
    Curve level;
};
Samples Noise(Dice& dice, const NoiseShape& shape);

// Torn air: the level trembles at random, some dozens of times a second.
void Tremble(Samples& track, Dice& dice, float amount, float pace = 35);

// A heavy thing lands: a tone that falls at once.
struct ThumpShape {
    float seconds, from, to;
    float glide = 0.03f, fall = 0.5f, rise = 0.002f;
};
Samples Thump(const ThumpShape& shape);

// One of the tones in which a struck body rings.
struct Ring {
    float frequency, fall, level;
    float phase = 0;
    float soft = 0;  // how long it takes to come to full strength
};
void Strike(Samples& track, float at, const Ring& ring);

// A church bell: the hum an octave below its note, the minor third that makes it a bell, and the tones above.
void Bell(Samples& track, Dice& dice, float at, float note, float level, float damping);

enum class Matter { Stone, Metal, Glass };
// One piece hits the ground. Size 0 is a splinter, 1 a block.
struct Piece {
    float at, size, level;
    Matter matter = Matter::Stone;
};
void Knock(Samples& track, Dice& dice, const Piece& piece);

// Many pieces, small ones much more often than big ones.
struct Hail {
    float from, to;
    Curve rate;  // pieces a second
    float biggest, level;
    Matter matter = Matter::Stone;
};
void Shower(Samples& track, Dice& dice, const Hail& hail);

// A mass in motion: bands of noise that each swell and sink by themselves, which is what tells rubble from wind.
struct Bulk {
    float seconds;
    Curve top;     // above this frequency it is dark
    float tilt;    // dB an octave
    float lively;  // dB
    Curve level;
    float bottom = 45;
};
Samples Mass(Dice& dice, const Bulk& bulk);

// A throat: pulses that never come quite regularly, breath that they chop, and the mouth's resonances.
struct Throat {
    float seconds;
    Curve breath;  // 0 to 1; strong breath breaks the voice
    Curve jaw;     // 0 closed, 1 wide open
    Curve pitch;
    float size = 1;    // below 1: a bigger beast
    float hoarse = 1;  // how much air sounds beside the voice
    std::array<float, 5> closed{200, 500, 1150, 2300, 3400}, open{400, 870, 1480, 2450, 3600};
};
Samples Voice(Dice& dice, const Throat& throat);

enum class Place { Alley, Street, City };

// The last steps of every sound, each left out at 0.
struct Finishing {
    float drive = 0;  // bends the peaks, which makes it dense
    Place place = Place::Street;
    float echo = 0;
    float seconds = 0;  // the length that it ends with, echo included
    float push = 0;     // dB against the ceiling
    float fade = 0.1f;
};
void Finish(Samples& track, const Finishing& finishing);

void Normalize(Samples& track, float peak = 1);
void Drive(Samples& track, float amount);
void Echo(Samples& track, Place place, float level);
// What a place answers, in two different ears. The loop's end runs over into its beginning.
std::array<Samples, 2> EchoAround(const Samples& loop, Place place);
// Holds the peaks below full scale after making everything louder by `push` dB.
void Limit(Samples& track, float push);
void Cut(Samples& track, Pass pass, float frequency);

}  // namespace vantorel::foley
