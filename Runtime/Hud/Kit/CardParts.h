// What most of the menu's modal cards carry.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct ShellView;

inline constexpr Color LitPlate{0.62f, 1, 1};  // tints a plate on which something can be taken

// The small line at the top of a card, `x` from its left side, and the large one below it.
Label& CardKick(const HudKit& kit, Rect& panel, float x, std::string text = {});
Label& CardTitle(const HudKit& kit, Rect& panel, float x, float width, std::string text = {}, float size = 28);
// At the lower right: one that only closes, and one that is the thing to press.
Button& CardClose(const HudKit& kit, Rect& panel, Vec2 pos, Vec2 size, HudKit::Action close);
Button& CardGreat(const HudKit& kit, Rect& panel, const std::string& label, float width, HudKit::Action close);

// The dark behind a screen with the kaiju beside it: at the left or, in an upright window, below the kaiju.
struct StageShade {
    ImageGraphic* image = nullptr;
    SpriteRef wide, tall;

    void Take(HudKit& kit, const Rect& card);               // that of a card made by MenuCards::Full
    void Lay(const ShellView& shell, float upright) const;  // the part of the safe area that the screen then takes
};

// Presses what a card wants pressed: its first button in that colour. False where it has none.
bool PressMain(const Rect& card);

// The scale of what slams in, `u` seconds ago: it falls onto its place in a fifth of a second, a little too far, and
// settles.
float Punch(float u, float from);

}  // namespace vantorel
