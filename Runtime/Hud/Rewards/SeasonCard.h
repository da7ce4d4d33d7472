// Says how the last season ended.
#pragma once

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class SeasonCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void MaybeOpen();

    Label *head = nullptr, *sub = nullptr, *reward = nullptr;

private:
    void Build();
};

}  // namespace vantorel
