// Tells who beat the player's runs while he was away.
#pragma once

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class BeatenCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void MaybeOpen();

    Label* runs = nullptr;

private:
    void Build();
};

}  // namespace vantorel
