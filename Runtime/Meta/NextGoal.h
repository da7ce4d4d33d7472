// After a duel: the one thing that is most worth doing or working for next.
#pragma once

#include <string>

#include "Runtime/Meta/Loadout.h"

namespace vantorel {

enum class AimKind { None = 0, Gift = 1, AddOnReady = 2, CratesFull = 3, Streak = 4, League = 5, AddOnStep = 6 };

struct Aim {
    AimKind kind = AimKind::None;
    AddOn addOn = AddOn::Rockets;
    int have = 0;
    int need = 0;
    std::string text;  // translated

    bool Any() const { return kind != AimKind::None; }
    float Fraction() const;
    bool Pips() const { return need >= 1 && need <= 5; }  // shown as points, not as a bar
};

struct NextGoal {
    static Aim AfterDuel(bool gift);  // gift: the first add-on was just given

    static bool Worn(AddOn a);
    static Aim PowerGate();
    static Aim League();
    static Aim AddOnStep();
};

}  // namespace vantorel
