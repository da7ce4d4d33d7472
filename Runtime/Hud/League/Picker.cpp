// Which add-on a wear slot carries into the duel, chosen over the lobby.
#include <algorithm>
#include <optional>
#include <string>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

void LobbyScreen::BuildPick() {
    picker = &Rect::Make("pick", *sheet);
    picker->Stretch();
    Rect& veil = Rect::Make("veil", *picker);
    veil.Stretch({-900, -900, -900, -900});  // also beside the sheet
    Img(veil, white, Fade(VeilC, 0.4f), false, true);
    veil.MakeButton([this] { Pick(-1); }).tints = false;

    pickPanel = &Rect::Make("panel", *picker).Place(TR, TR, {-24, -52}, {380, 200});
    Rect& panel = *pickPanel;
    Img(panel, plate, White, true, true);
    Rect& fill = Rect::Make("fill", panel);
    fill.Stretch({3, 3, 3, 3});
    Img(fill, white, Fade(VeilC, 0.86f));
    tPickKick = &Fit(TxtAt(panel, "kick", TL, {14, -14}, {260, 12}, hud.fType, 9.5f, Breath, "", 8, true), 0.7f);
    Button& close = hud.Btn(panel, L::T("Close"), TR, {-10, -8}, {70, 26}, hud.fXBold, 12, 4, [this] { Pick(-1); });
    LabelOf(close)->color = Ink;
    pickList = &Rect::Make("list", panel).Place(TL, TL, {14, -40}, {352, 10});
    Fit(TxtAt(panel, "foot", BL, {14, 9}, {352, 11}, hud.fText, 8.5f, InkFaint,
              L::T("Unlock and level add-ons from Kaiju on the hub")),
        0.7f);
}

// Without an add-on the slot is emptied. One that is worn in the other slot changes places with this one's.
void LobbyScreen::Wear(std::optional<AddOn> a) {
    const int s = slot;
    if (s < 0 || !hud.At(Menu::Lobby)) return;
    const int before = AddOns::Worn(s), other = 1 - s;
    if (!a) {
        AddOns::TakeOff(s);
    } else if (static_cast<int>(*a) != before) {
        const bool swap = before >= 0 && AddOns::Worn(other) == static_cast<int>(*a);
        AddOns::Wear(s, *a);
        if (swap && AddOns::SlotOpen(other)) AddOns::Wear(other, static_cast<AddOn>(before));
    }
    Telemetry::Event("lobby_addon", {{"slot", s + 1}, {"addon", a ? AddOns::LowerName(*a) : "none"}});
    sim.sound.Sfx("route", 0.4f);
    Pick(-1);
    Refresh();
}

// One that can be worn: its name and level, what it does here, and what a tap would do.
void LobbyScreen::AddPick(AddOn a, int slot, float y) {
    const int kind = static_cast<int>(a), level = AddOns::Level(a), cap = Duel::Cap(Duel::League());
    const bool here = AddOns::Worn(slot) == kind, there = AddOns::Worn(1 - slot) == kind;
    const Color first = here ? OnBreath : Ink, second = here ? OnBreath : InkDim;
    Button& b = hud.Btn(*pickList, "", TL, {0, y}, {352, 40}, hud.fXBold, 13, 0, [this, a] { Wear(a); });
    if (here) Primary(b);
    Icon(b.rect, AddOnIcon(a), 20, first, {0, 0.5f}, {20, 0}, false);
    const std::string counts =
        level > cap ? L::F("level {0} <size=85%>({1} here)</size>", level, cap) : L::F("level {0}", level);
    TxtAt(b.rect, "n", TL, {40, -6}, {240, 16}, hud.fXBold, 13, first,
          L::T(AddOns::NAMES[kind]) + " <size=80%><color=" + (here ? "#10272b" : "#a9bbc5") + ">· " + counts +
              "</color></size>");
    DuelView::Shrinking(TxtAt(b.rect, "e", TL, {40, -23}, {232, 12}, hud.fText, 8.5f, second,
                              KaijuPanel::EffectOf(a, std::min(level, cap))),
                        6.5f);
    const std::string tag = here                                  ? L::T("Worn")
                            : there && AddOns::SlotOpen(1 - slot) ? L::F("In slot {0}: swap", 2 - slot)
                                                                  : L::T("Wear");
    Label& t = TxtAt(b.rect, "tag", TR, {-12, -14}, {76, 12}, hud.fType, 8.5f, here ? OnBreath : Breath, tag, 4, true);
    DuelView::Shrinking(t, 5.5f);
}

void LobbyScreen::Pick(int which) {
    if (which < 0 || !hud.At(Menu::Lobby) || !AddOns::SlotOpen(which)) {
        if (picker) picker->active = false;
        slot = -1;
        return;
    }
    if (!picker) BuildPick();
    slot = which;
    picker->active = true;
    picker->SetLast();
    tPickKick->text = L::F("Slot {0} · this duel's add-on", slot + 1);
    while (!pickList->Children().empty()) pickList->Children().back()->Destroy();

    float y = 0;
    for (int i = 0; i < AddOns::KINDS; ++i) {
        const auto a = static_cast<AddOn>(i);
        if (!AddOns::Unlocked(a)) continue;
        AddPick(a, slot, y);
        y -= 44;
    }
    if (AddOns::Worn(slot) >= 0) {
        Button& none = hud.Btn(*pickList, L::T("Leave this slot empty"), TL, {0, y}, {352, 28}, hud.fTextB, 10, 0,
                               [this] { Wear({}); });
        LabelOf(none)->upper = false;
        y -= 32;
    }
    pickPanel->size.y = 78 - y;
}

}  // namespace vantorel
