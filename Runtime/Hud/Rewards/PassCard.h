// The season pass.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/MenuCard.h"
#include "Runtime/Meta/Eco.h"

namespace vantorel {

class PassCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    static constexpr float PITCH = 96;  // units from one tier of the strip to the next

    struct Track {
        ImageGraphic* plate = nullptr;
        Label* text = nullptr;
        Button* claim = nullptr;
    };
    struct Tier {
        Label* number = nullptr;
        Track free, paid;
        Rect* lock = nullptr;
    };

    void Open();
    void Update();

    std::array<Tier, Eco::PASS_TIERS> tiers{};  // the first one at 0
    Rect* strip = nullptr;
    Button *buy = nullptr, *all = nullptr;

private:
    Tier& TierAt(int tier);
    Track BuildTrack(Rect& column, int tier, bool paid);
    Tier BuildTier(Rect& strip, int tier);
    void BuildStrip(Rect& panel);
    void Build();
    void Lay();
    void Refresh();
    void ScrollToNext();
    void Claim(int tier, bool paid);
    void ClaimAll();
    void Buy();

    Scroller* scroller = nullptr;
    Label *kick = nullptr, *title = nullptr, *xp = nullptr;
    Rect* fill = nullptr;
    int shown = -1;     // Season::Changed
    bool tall = false;  // the buttons have a row of their own
};

}  // namespace vantorel
