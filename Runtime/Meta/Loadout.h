// The two worn add-ons with their levels, as they go into a run, its recording and the league lists.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vantorel {

enum class AddOn { Rockets = 0, Roar = 1, Quake = 2, Regrowth = 3, ArmRocket = 4 };

// A slot's kind is the add-on + 1, 0 being an empty slot at level 0; a filled one has level 1 to 10.
struct Loadout {
    uint8_t k0 = 0, l0 = 0;
    uint8_t k1 = 0, l1 = 0;

    static constexpr int SLOTS = 2;
    static const Loadout None;

    static Loadout Parse(std::string_view text);

    int Kind(int slot) const { return (slot == 0 ? k0 : k1) - 1; }  // −1: empty
    int Level(int slot) const { return slot == 0 ? l0 : l1; }
    int Of(AddOn a) const;  // its level, 0 where it isn't worn
    bool Has(AddOn a) const { return Of(a) > 0; }
    int Power() const { return l0 + l1; }
    Loadout Capped(int cap) const;
    std::string ToString() const;  // "0:3,-1:0"

    bool operator==(const Loadout&) const = default;
};

inline constexpr Loadout Loadout::None = {};

}  // namespace vantorel
