// The lobby of a duel: the player against the rival, before both drop in.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Meta/Loadout.h"

namespace vantorel {

struct DuelRec;

class LobbyScreen : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Lay() const;  // into the window
    void Open();
    void Hide();
    void Refresh();
    void Pick(int which);  // chooses an add-on for that slot; -1 ends the choice
    void Go();             // into the duel
    void Home();

    // Stat by stat, ten levels each; those above the league's cap are pale.
    struct Side {
        Color color;
        Label* head = nullptr;
        std::array<std::array<ImageGraphic*, Kit::MAX>, Kit::TRACKS> pips{};
        std::array<Label*, Kit::TRACKS> levels{};
    };
    struct Slot {
        Rect* node = nullptr;
        Label* text = nullptr;
        IconPair icon{};
    };
    std::array<Slot, Loadout::SLOTS> slots, rivalSlots;
    Rect *rivalColumn = nullptr, *losePlate = nullptr;
    Label* tNoAddOns = nullptr;  // instead of the slots, while there is no add-on
    Label *tWin = nullptr, *tLose = nullptr;
    Button* go = nullptr;

    int slot = -1;  // whose add-on is being chosen
    Rect* pickList = nullptr;

private:
    void BuildKits(Rect& kits);
    void BuildSlots(Rect& kits);
    Label& AddStake(Rect& plate, const std::string& kicker, const Color& c, float w);
    void ShowSlots(int cap) const;
    void ShowTheirSlots(const Loadout& theirs, int cap) const;
    void ShowStakes(const DuelRec* rival, bool own, int league) const;

    Rect* card = nullptr;
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    Side you, rival;
    Label *tKick = nullptr, *tVs = nullptr, *tSub = nullptr, *tCap = nullptr, *tStreak = nullptr, *tSwing = nullptr;
    Rect* winPlate = nullptr;

    // Picker.cpp
    void BuildPick();
    void AddPick(AddOn a, int slot, float y);
    void Wear(std::optional<AddOn> a);

    Rect *picker = nullptr, *pickPanel = nullptr;
    Label* tPickKick = nullptr;
};

}  // namespace vantorel
