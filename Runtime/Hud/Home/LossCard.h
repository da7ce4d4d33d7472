// Tells whose saved progress was damaged that the game begins anew, and where the files are.
#pragma once

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class LossCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void MaybeOpen();
    void Open();

    inline static bool told = false;  // in this process

private:
    void Build();
};

}  // namespace vantorel
