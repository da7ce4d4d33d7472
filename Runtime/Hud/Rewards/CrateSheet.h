// The card of a crate that isn't ready.
#pragma once

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class CrateSheet : public MenuCard {
public:
    using MenuCard::MenuCard;

    void Open(int which);
    void Update();

    Label *name = nullptr, *time = nullptr, *odds = nullptr;
    Button* ad = nullptr;

private:
    void SkipByAd();
    void OpenCrate();
    void Build();

    // It follows its place in the tray: whatever lies there is shown.
    int slot = -1;
    ImageGraphic* icon = nullptr;
};

}  // namespace vantorel
