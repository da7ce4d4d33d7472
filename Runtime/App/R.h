// The one source of chance for generation and simulation: same seed, same draws, same city. The value of every draw
// and the number and order of draws are part of the game's behaviour, since recorded duels are replayed through them.
// Two draws never stand in one expression unless &&, ||, ?: or a braced list orders them.
// What only looks random and changes nothing uses the engine's cosmetic generator instead.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <utility>

namespace vantorel {

struct R {
    using Words = std::pair<uint64_t, uint64_t>;

    static void Seed(int seed);

    static float Value();                   // in [0, 1)
    static float Range(float a, float b) {  // in [a, b), or (b, a] when a > b
        float d = b - a;
        float p = d * Value();
        return p + a;
    }
    static int Int(int n) {  // in [0, n)
        int i = static_cast<int>(Value() * static_cast<float>(n));
        return i < n - 1 ? i : n - 1;
    }
    static bool Chance(float p) { return Value() < p; }
    static float Sign() { return Value() < 0.5f ? -1.0f : 1.0f; }

    // One element of a table or list that isn't empty.
    template <class List>
    static auto& Pick(List& list) {
        return list[Int(static_cast<int>(std::size(list)))];
    }
    template <class T>
    static T Pick(std::initializer_list<T> list) {
        return list.begin()[Int(static_cast<int>(list.size()))];
    }

    // Who must not disturb the main sequence saves the state, draws, and writes it back.
    static Words State() { return {s0, s1}; }
    static void State(const Words& words) { s0 = words.first, s1 = words.second; }

    // The next word of the SplitMix64 sequence at z; independent of the state.
    static uint64_t SplitMix(uint64_t& z) { return Mix(z += 0x9E3779B97F4A7C15); }

    // Called with every value drawn, after the state has moved on.
    inline static std::function<void(float)> Trace;

    inline static uint64_t s0 = 0x9E3779B97F4A7C15, s1 = 0xBF58476D1CE4E5B9;

private:
    static uint64_t Mix(uint64_t v) {
        v = (v ^ (v >> 30)) * 0xBF58476D1CE4E5B9;
        v = (v ^ (v >> 27)) * 0x94D049BB133111EB;
        return v ^ (v >> 31);
    }
};

// xorshift128+; the value is the top 24 bits, so it is exact and never 1.
inline float R::Value() {
    uint64_t x = s0, y = s1;
    s0 = y;
    x ^= x << 23;
    s1 = x ^ y ^ (x >> 17) ^ (y >> 26);
    float v = static_cast<float>((s1 + y) >> 40) * 0x1p-24f;
    if (Trace) Trace(v);
    return v;
}

inline void R::Seed(int seed) {
    uint64_t z = static_cast<uint64_t>(static_cast<uint32_t>(seed)) * 0x9E3779B97F4A7C15 + 0x632BE59BD9B4E019;
    s0 = SplitMix(z);
    s1 = SplitMix(z);
    if (s0 == 0 && s1 == 0) s1 = 1;
}

}  // namespace vantorel
