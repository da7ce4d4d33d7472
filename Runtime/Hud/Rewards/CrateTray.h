// The tray of crates on the hub.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Meta/Chests.h"

namespace vantorel {

class CrateTray : public HudPart {
public:
    using HudPart::HudPart;

    static constexpr std::array COLORS = {H("#c9d6dc"), H("#7df0ff"), H("#ffcf5a")};  // by kind
    static_assert(COLORS.size() == Eco::CHEST_KINDS);

    // The crate that is being unlocked.
    struct Wait {
        std::string name, left;
        int minutes = 0;
    };

    struct Tile {
        Rect* rect = nullptr;
        ImageGraphic *plate = nullptr, *icon = nullptr;
        Label *kind = nullptr, *time = nullptr;
    };

    void Build(Rect& tray);
    void Update();
    void Tap(int slot);
    static std::optional<Wait> Opening();
    void MaybeLeftPrize();

    std::array<Tile, Chests::SLOTS> tiles{};
    Rect* waitBadge = nullptr;  // a fifth crate waits for a place

private:
    int shown = -1;            // Chests::Changed
    int64_t secondShown = -1;  // of the calendar
    int ready = 0;             // crates that can be opened
};

}  // namespace vantorel
