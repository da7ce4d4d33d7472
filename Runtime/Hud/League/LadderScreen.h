// The six leagues, one above the other, and the kaiju of each.
#pragma once

#include <array>

#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class LadderScreen : public HudPart {
public:
    using HudPart::HudPart;

    static constexpr const char* K_SEEN = "vantorel.ladder.seen";

    void Open();
    void Hide();
    void Close();      // and back to where the player came from
    void Lay() const;  // into the window
    // On the hub: opens it once, after the first duel; and gives what a league brings when it is first reached.
    void MaybeOpen();
    void MaybeFirstReach();

    struct Row {
        ImageGraphic *plate = nullptr, *icon = nullptr;
        Rect *check = nullptr, *bar = nullptr, *barFill = nullptr;
        Label *name = nullptr, *need = nullptr, *pay = nullptr, *kaiju = nullptr;
    };
    std::array<Row, LeagueStrip::LEAGUES> rows{};

private:
    static constexpr float ROW_H = 42, ROW_GAP = 4, ROW_W = 420;
    Row BuildRow(Rect& safe, int league);
    void Build();
    void Refresh() const;
    void Preview(int league, bool roar);

    Rect* card = nullptr;   // none until it was shown
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    Label *tSub = nullptr, *tPreview = nullptr;
    int preview = -1;  // league whose kaiju is shown
};

}  // namespace vantorel
