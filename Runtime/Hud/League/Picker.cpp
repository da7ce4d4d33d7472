// Which add-on a wear slot carries into the duel, chosen over the lobby.
#include <algorithm>
#include <optional>
#include <string>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static void BuildLobbyPick(Hud& hud) {
    LobbyScreen& s = *hud.lobby;
    s.lobPick = &Rect::Make("pick", *s.sheet);
    s.lobPick->Stretch();
    Rect& veil = Rect::Make("veil", *s.lobPick);
    veil.Stretch({-900, -900, -900, -900});  // also beside the sheet
    K::Img(veil, K::white, K::Fade(K::VeilC, 0.4f), false, true);
    veil.MakeButton([&hud] { hud.LobbyPick(-1); }).tints = false;

    s.lobPickPanel = &Rect::Make("panel", *s.lobPick).Place(K::TR, K::TR, {-24, -52}, {380, 200});
    Rect& panel = *s.lobPickPanel;
    K::Img(panel, K::plate, K::White, true, true);
    Rect& fill = Rect::Make("fill", panel);
    fill.Stretch({3, 3, 3, 3});
    K::Img(fill, K::white, K::Fade(K::VeilC, 0.86f));
    s.tLobPickKick =
        &K::Fit(K::TxtAt(panel, "kick", K::TL, {14, -14}, {260, 12}, hud.fType, 9.5f, K::Breath, "", 8, true), 0.7f);
    Button& close =
        hud.Btn(panel, L::T("Close"), K::TR, {-10, -8}, {70, 26}, hud.fXBold, 12, 4, [&hud] { hud.LobbyPick(-1); });
    K::LabelOf(close)->color = K::Ink;
    s.lobPickList = &Rect::Make("list", panel).Place(K::TL, K::TL, {14, -40}, {352, 10});
    K::Fit(K::TxtAt(panel, "foot", K::BL, {14, 9}, {352, 11}, hud.fText, 8.5f, K::InkFaint,
                    L::T("Unlock and level add-ons from Kaiju on the hub")),
           0.7f);
}

// Without an add-on the slot is emptied. One that is worn in the other slot changes places with this one's.
static void LobbyWear(Hud& hud, std::optional<AddOn> a) {
    const int s = hud.lobPickSlot;
    if (s < 0 || !hud.lobbyOpen) return;
    const int before = AddOns::Worn(s), other = 1 - s;
    if (!a) {
        AddOns::TakeOff(s);
    } else if (static_cast<int>(*a) != before) {
        const bool swap = before >= 0 && AddOns::Worn(other) == static_cast<int>(*a);
        AddOns::Wear(s, *a);
        if (swap && AddOns::SlotOpen(other)) AddOns::Wear(other, static_cast<AddOn>(before));
    }
    Telemetry::Event("lobby_addon", {{"slot", s + 1}, {"addon", a ? AddOns::LowerName(*a) : "none"}});
    hud.sim.sound.Sfx("route", 0.4f);
    hud.LobbyPick(-1);
    hud.RefreshLobby();
}

// One that can be worn: its name and level, what it does here, and what a tap would do.
static void PickRow(Hud& hud, AddOn a, int slot, float y) {
    const int kind = static_cast<int>(a), level = AddOns::Level(a), cap = Duel::Cap(Duel::League());
    const bool here = AddOns::Worn(slot) == kind, there = AddOns::Worn(1 - slot) == kind;
    const Color first = here ? K::OnBreath : K::Ink, second = here ? K::OnBreath : K::InkDim;
    Button& b = hud.Btn(*hud.lobby->lobPickList, "", K::TL, {0, y}, {352, 40}, hud.fXBold, 13, 0,
                        [&hud, a] { LobbyWear(hud, a); });
    if (here) K::Primary(b);
    K::Icon(b.rect, K::AddOnIcon(a), 20, first, {0, 0.5f}, {20, 0}, false);
    const std::string counts =
        level > cap ? L::F("level {0} <size=85%>({1} here)</size>", level, cap) : L::F("level {0}", level);
    K::TxtAt(b.rect, "n", K::TL, {40, -6}, {240, 16}, hud.fXBold, 13, first,
             L::T(AddOns::NAMES[kind]) + " <size=80%><color=" + (here ? "#10272b" : "#a9bbc5") + ">· " + counts +
                 "</color></size>");
    DuelView::Shrinking(K::TxtAt(b.rect, "e", K::TL, {40, -23}, {232, 12}, hud.fText, 8.5f, second,
                                 Hud::AddOnEffect(a, std::min(level, cap))),
                        6.5f);
    const std::string tag = here                                  ? L::T("Worn")
                            : there && AddOns::SlotOpen(1 - slot) ? L::F("In slot {0}: swap", 2 - slot)
                                                                  : L::T("Wear");
    Label& t = K::TxtAt(b.rect, "tag", K::TR, {-12, -14}, {76, 12}, hud.fType, 8.5f, here ? K::OnBreath : K::Breath,
                        tag, 4, true);
    DuelView::Shrinking(t, 5.5f);
}

void Hud::LobbyPick(int slot) {
    LobbyScreen& s = *lobby;
    if (slot < 0 || !lobbyOpen || !AddOns::SlotOpen(slot)) {
        if (s.lobPick) s.lobPick->active = false;
        lobPickSlot = -1;
        return;
    }
    if (!s.lobPick) BuildLobbyPick(*this);
    lobPickSlot = slot;
    s.lobPick->active = true;
    s.lobPick->SetLast();
    s.tLobPickKick->text = L::F("Slot {0} · this duel's add-on", slot + 1);
    while (!s.lobPickList->Children().empty()) s.lobPickList->Children().back()->Destroy();

    float y = 0;
    for (int i = 0; i < AddOns::KINDS; ++i) {
        const auto a = static_cast<AddOn>(i);
        if (!AddOns::Unlocked(a)) continue;
        PickRow(*this, a, slot, y);
        y -= 44;
    }
    if (AddOns::Worn(slot) >= 0) {
        Button& none = Btn(*s.lobPickList, L::T("Leave this slot empty"), TL, {0, y}, {352, 28}, fTextB, 10, 0,
                           [this] { LobbyWear(*this, {}); });
        LabelOf(none)->upper = false;
        y -= 32;
    }
    s.lobPickPanel->size.y = 78 - y;
}

}  // namespace vantorel
