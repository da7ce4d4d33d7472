// What the game runs on.
#pragma once

namespace vantorel {

struct Platform {
    static constexpr const char* Name = "Linux";
    static const char* Version();  // the game's, as "1.2.0"

    // Chooses budgets and pool sizes, and with them the number of draws of R: the same everywhere, so that a duel
    // plays alike on every device.
    static constexpr bool IsMobile = true;

    // The interface shows a touch stick instead of keys. Changes no draw.
    static bool TouchUI() { return HasTouch(); }
    static bool HasTouch();  // a touchscreen is present

    // The back action at the top level: the game never quits by itself.
    static void ToBackground();
};

}  // namespace vantorel
