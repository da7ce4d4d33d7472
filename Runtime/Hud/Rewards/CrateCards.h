// The tray of crates on the hub, the card of one that isn't ready, and what was in one.
#pragma once

#include <array>
#include <cstdint>

#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Meta/Chests.h"

namespace vantorel {

class Hud;

struct CrateCards {
    static constexpr std::array<Color, 3> COLORS = {HudKit::H("#c9d6dc"), HudKit::H("#7df0ff"), HudKit::H("#ffcf5a")};

    struct Tile {
        Rect* rt = nullptr;
        ImageGraphic *plate = nullptr, *icon = nullptr;
        Label *kind = nullptr, *time = nullptr;
    };
    std::array<Tile, Chests::SLOTS> tiles{};
    Rect* waitBadge = nullptr;  // a fifth crate waits for a place
    int shown = -1;             // Chests::Changed
    int64_t secondShown = -1;   // of the calendar
    int ready = 0;              // crates that can be opened

    // The card follows its place in the tray: whatever lies there is shown.
    int slot = -1;
    ImageGraphic* sheetIcon = nullptr;
    Label *sheetName = nullptr, *sheetTime = nullptr, *sheetOdds = nullptr;
    Button* sheetAd = nullptr;

    ImageGraphic* revealIcon = nullptr;
    Label *revealKick = nullptr, *revealName = nullptr, *revealCoins = nullptr, *revealParts = nullptr;
    Rect* revealPartsRow = nullptr;
};

void ChestTap(Hud& hud, int slot);
void ShowChestSheet(Hud& hud, int slot);

}  // namespace vantorel
