// What a league brings that a duel has just led to.
#pragma once

#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class PromotionCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void Show(int league, int slotOpened);  // the slot for add-ons that it opened, or 0

private:
    void Build();

    LeagueStrip::Strip strip;
    Label *tName = nullptr, *tLines = nullptr;
};

}  // namespace vantorel
