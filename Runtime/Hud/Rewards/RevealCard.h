// What was in a crate.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

struct ChestContents;

class RevealCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void Show(const ChestContents& contents, const std::string& kicker);

    Label *kick = nullptr, *name = nullptr, *coins = nullptr, *parts = nullptr;

private:
    void Build();

    ImageGraphic* icon = nullptr;
    Rect* partsRow = nullptr;
};

}  // namespace vantorel
