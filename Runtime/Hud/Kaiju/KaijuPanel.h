// The panel of the player's kaiju, which stands beside it: upgrades, add-ons and looks, a tab for each.
#pragma once

#include <array>
#include <vector>

#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Upgrades.h"

namespace vantorel {

class Hud;

struct KaijuPanel {
    enum class Tab { Upgrades = 0, AddOns = 1, Look = 2 };
    Tab tab = Tab::Upgrades;

    Rect* card = nullptr;
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    Vec2 laidFor{0};  // window

    std::array<Button*, 3> tabs{};
    std::array<Rect*, 3> pages{};  // of the tabs
    Rect* coinBox = nullptr;
    Label* tCoins = nullptr;
    Button* back = nullptr;  // the look has its own
    int coinsShown = -1;     // Coins::Changed

    // --- Upgrades
    struct UpRow {
        Label *name = nullptr, *effect = nullptr;
        std::array<ImageGraphic*, Kit::MAX> pips{};
        Button *buy = nullptr, *ad = nullptr;
    };
    std::array<UpRow, Kit::TRACKS> upRows;
    Label *tName = nullptr, *tPower = nullptr, *tCap = nullptr;
    Label* toast = nullptr;  // what the last level brought
    float toastT = 0;        // seconds that it still shows
    int upShown = -1;        // Upgrades::Changed

    // --- Add-ons
    struct Slot {
        ImageGraphic* plate = nullptr;
        Label* text = nullptr;
    };
    struct AoRow {
        ImageGraphic* icon = nullptr;
        Rect* bar = nullptr;  // how many of the parts are there
        Label *name = nullptr, *effect = nullptr, *parts = nullptr;
        Button* level = nullptr;
        std::array<Button*, Loadout::SLOTS> wear{};
    };
    std::array<Slot, Loadout::SLOTS> slots;
    std::array<AoRow, AddOns::KINDS> aoRows;
    Label* tParts = nullptr;
    int aoShown = -1, aoPartsShown = -1, aoCoinsShown = -1, aoGemsShown = -1;
    // A purchase for gems needs a second tap within four seconds.
    static constexpr float AskFor = 4;
    int asked = -1;
    float askedAt = 0;

    // --- Looks
    int skin = 0;  // of Skins::All
    Label *tSkinCount = nullptr, *tSkinName = nullptr, *tSkinTier = nullptr, *tSkinNotes = nullptr,
          *tSkinSmash = nullptr;
    std::vector<HudKit::RowButton> skinBtns;  // wear, back
};

void SetKaijuTab(Hud& hud, KaijuPanel::Tab tab);

void BuildUpgradesTab(Hud& hud);
void BuildAddOnsTab(Hud& hud);
void BuildLookTab(Hud& hud);
void RefreshUpgrades(Hud& hud);
void RefreshAddOns(Hud& hud);
void RefreshSkin(Hud& hud);
void LayLook(Hud& hud);  // into its room

}  // namespace vantorel
