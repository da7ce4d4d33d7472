// The lobby of a duel: the player against the rival, before both drop in.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Meta/Loadout.h"

namespace vantorel {

class Hud;

struct LobbyScreen {
    Rect* lobbyCard = nullptr;
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    Label *tLobKick = nullptr, *tLobVs = nullptr, *tLobSub = nullptr;

    // Stat by stat, ten levels each; those above the league's cap are pale.
    struct Side {
        Color color;
        Label* head = nullptr;
        std::array<std::array<ImageGraphic*, Kit::MAX>, Kit::TRACKS> pips{};
        std::array<Label*, Kit::TRACKS> levels{};
    };
    Side you, rival;
    Rect* lobRivCol = nullptr;

    struct Slot {
        Rect* node = nullptr;
        Label* text = nullptr;
        HudKit::IconPair icon{};
    };
    std::array<Slot, Loadout::SLOTS> lobSlot, lobRivSlot;
    Label* tLobYouAo = nullptr;  // instead of the slots, while there is no add-on

    Label *tLobCap = nullptr, *tLobStreak = nullptr, *tLobWin = nullptr, *tLobLose = nullptr, *tLobSwing = nullptr;
    Rect *lobWin = nullptr, *lobLose = nullptr;
    Button* go = nullptr;

    Rect *lobPick = nullptr, *lobPickPanel = nullptr, *lobPickList = nullptr;
    Label* tLobPickKick = nullptr;

    static void LobbyGo(Hud& hud);
};

void LayLobby(const Hud& hud);  // into the window

}  // namespace vantorel
