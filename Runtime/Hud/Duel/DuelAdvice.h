// What a duel's result advises: the upgrade that would help most, or a tip for the next one.
#pragma once

#include <string>

#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelEndView.h"

namespace vantorel {

struct DuelAdvice {
    std::string upgrade;  // "Armor 4: 1,800 coins"
    std::string tip;

    static DuelAdvice After(const Duel::Outcome& o, const DuelEndView::LiveEnd& end);
};

}  // namespace vantorel
