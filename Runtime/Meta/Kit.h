// The five stat levels of a run and what they do to the kaiju.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vantorel {

enum class Stat { Speed = 0, Power = 1, Size = 2, Armor = 3, Breath = 4 };

struct Kit {
    uint8_t speed = 0, power = 0, size = 0, armor = 0, breath = 0;  // levels 0 to 10

    static constexpr int TRACKS = 5;
    static constexpr int MAX = 10;
    static constexpr int PERK1 = 5;
    static constexpr int PERK2 = 10;

    // What one level would add if all ten added the same.
    static constexpr float SPEED = 0.016f;
    static constexpr float REACH = 0.012f;
    static constexpr float FORCE = 0.024f;
    static constexpr float SIZE = 0.008f;
    static constexpr float ARMOR = 0.02f;
    static constexpr float BREATH_TIME = 0.032f;
    static constexpr float BEAM = 0.016f;

    static const Kit Stock;  // nothing upgraded

    static Kit Parse(std::string_view text);
    static float Share(int level);  // how much of the full effect a level gives: early levels give more

    int operator[](Stat t) const;
    int Power() const { return speed + power + size + armor + breath; }
    Kit Capped(int cap) const;
    bool Perk(Stat t, int at) const { return (*this)[t] >= at; }
    std::string ToString() const;  // "3,0,10,1,0"

    float SpeedK() const { return 1 + 10 * SPEED * Share(speed); }
    float ReachK() const { return 1 + 10 * REACH * Share(power); }
    float ForceK() const { return 1 + 10 * FORCE * Share(power); }
    float SizeK() const;
    float HurtK() const { return 1 - 10 * ARMOR * Share(armor); }
    float BreathTimeK() const { return 1 + 10 * BREATH_TIME * Share(breath); }
    float BeamK() const { return 1 + 10 * BEAM * Share(breath); }

    bool operator==(const Kit&) const = default;
};

inline constexpr Kit Kit::Stock = {};

}  // namespace vantorel
