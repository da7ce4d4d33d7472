// Tells whose saved progress was damaged that the game begins anew, and where the files are.
#pragma once

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class LossCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void MaybeOpen();
    void Open();

private:
    void Build();
};

}  // namespace vantorel
