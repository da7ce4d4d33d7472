// The panel of the player's kaiju, which stands beside it: upgrades, add-ons and looks, a tab for each.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Upgrades.h"

namespace vantorel {

struct SkinDef;

class KaijuPanel : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void BuildTabs();
    void Open();
    void Hide();
    void Close();  // and back to where the player came from
    void Update();
    void KeepOwnSkin();
    void Step(int d);  // through the looks
    void WearSkin();
    static std::string EffectOf(AddOn a, int level);

    enum class Tab { Upgrades = 0, AddOns = 1, Look = 2 };
    Rect* card = nullptr;
    std::array<Button*, 3> tabs{};
    std::array<Rect*, 3> pages{};  // of the tabs
    Label* tCoins = nullptr;

    struct UpRow {
        Label *name = nullptr, *effect = nullptr;
        std::array<ImageGraphic*, Kit::MAX> pips{};
        Button *buy = nullptr, *ad = nullptr;
    };
    std::array<UpRow, Kit::TRACKS> upRows;
    Label* toast = nullptr;  // what the last level brought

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
    std::array<AoRow, AddOns::KINDS> aoRows;

    Label* tSkinNotes = nullptr;
    std::vector<RowButton> skinBtns;  // wear, back

private:
    // Panel.cpp
    Button& AddTab(Rect& strip, const std::string& text, float x, float width, Tab tab);
    void SetTab(Tab tab);
    void Lay();
    void RefreshCoins();

    Tab tab = Tab::Upgrades;
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    Vec2 laidFor{0};  // window
    Rect* coinBox = nullptr;
    Button* back = nullptr;  // the look has its own
    int coinsShown = -1;     // Coins::Changed

    // Upgrades.cpp
    void BuildStat(Rect& page, int i);
    void BuildUpgradesTab();
    void RefreshUpgrades();
    void UpdateUpgrades();
    void Buy(Stat stat);
    void Earn(Stat stat);
    void Bought(Stat stat, int before);

    Label *tName = nullptr, *tPower = nullptr, *tCap = nullptr;
    float toastT = 0;  // seconds that the toast still shows
    int upShown = -1;  // Upgrades::Changed

    // AddOns.cpp
    struct WornRockets;
    void BuildSlot(Rect& page, int n);
    void BuildAddOn(Rect& page, int i);
    void BuildAddOnsTab();
    std::string LevelText(AddOn a, int level, const AddOns::Cost& cost) const;
    void RefreshAddOn(const AoRow& row, AddOn a) const;
    void RefreshAddOns();
    void UpdateAddOns();
    void WearAddOn(AddOn a, int slot);
    void LevelUp(AddOn a);
    void BuyWithGems(AddOn a);
    void Cheer();
    void ShowLauncher(const WornRockets& before, bool levelled);

    std::array<Slot, Loadout::SLOTS> slots;
    Label* tParts = nullptr;
    int aoShown = -1, aoPartsShown = -1, aoCoinsShown = -1, aoGemsShown = -1;
    // A purchase for gems needs a second tap within four seconds.
    static constexpr float ASK_FOR = 4;
    int asked = -1;
    float askedAt = 0;

    // Looks.cpp
    void BuildLookTab();
    void LayLook();
    void RefreshSkin();
    void OpenPassOf(const SkinDef& skin);
    const SkinDef& Chosen() const;

    int skin = 0;  // of Skins::All
    Label *tSkinCount = nullptr, *tSkinName = nullptr, *tSkinTier = nullptr, *tSkinSmash = nullptr;
};

}  // namespace vantorel
