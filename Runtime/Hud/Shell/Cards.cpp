// What the cards of the menu stand on, and how they keep to any window.
#include <algorithm>
#include <ranges>

#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"

namespace vantorel {

// In the middle of the safe area, and as large as that is, or as much larger and scaled down as it needs room.
static void FitPart(const ShellView& shell, const ShellView::SafePart& part) {
    const Vec2 room = shell.safeUnits;
    const float scale = std::min({1.0f, room.x / part.least.x, room.y / part.least.y});
    Rect& area = *part.area;
    area.anchorMin = area.anchorMax = (shell.safeMin + shell.safeMax) / 2.0f;
    area.size = room / scale;
    area.scale = Vec2(scale);
}

void FitPanel(const ShellView& shell, Rect& panel) {
    const Vec2 room = shell.safeUnits - Vec2(12, 6);
    panel.anchorMin = panel.anchorMax = (shell.safeMin + shell.safeMax) / 2.0f;
    panel.scale = Vec2(std::min({1.0f, room.x / panel.size.x, room.y / panel.size.y}));
}

void StageShade::Take(HudKit& kit, const Rect& card) {
    static constexpr std::array<HudKit::Stop, 3> TALL = {{{0, 0.92f}, {0.78f, 0.78f}, {1, 0}}};
    image = card.Child("shade")->Get<ImageGraphic>();
    std::erase(kit.veils, image);
    wide = kit.veilH;
    tall = HudKit::Veil(HudKit::VeilC, true, TALL);
}

void StageShade::Lay(const ShellView& shell, float upright) const {
    const bool stands = shell.lastWidth < shell.lastHeight;
    image->sprite = stands ? tall : wide;
    image->rect.Stretch();
    image->rect.anchorMax.y = stands ? shell.safeMin.y + 1.25f * upright : 1;
}

void Hud::FitCards() {
    for (const SafePart& part : safeParts)
        if (part.area) FitPart(*this, part);
    for (const RectRef& panel : panels)
        if (panel) FitPanel(*this, *panel);
}

Rect& Hud::Screen(const char* name, bool takesTaps, Vec2 least) {
    Rect& card = Veiled(name, takesTaps);
    safeParts.push_back({RectRef(card.Child("safe")), least});
    FitPart(*this, safeParts.back());
    return card;
}

Rect& Hud::Modal(const char* name, float veil, Vec2 size) {
    Rect& card = Rect::Make(name, *root);
    card.Stretch();
    Rect& dark = Rect::Make("veil", card);
    dark.Stretch();
    Img(dark, white, Fade(VeilC, veil), false, true);
    Rect& panel = Rect::Make("panel", card).Place(MID, MID, {0, 0}, size);
    Img(panel, plate, White, true);
    Rect& fill = Rect::Make("fill", panel);
    fill.Stretch({3, 3, 3, 3});
    Img(fill, white, Fade(VeilC, 0.85f));
    panels.push_back(RectRef(&panel));
    FitPanel(*this, panel);
    return panel;
}

Rect* TopCard(const Hud& hud) {
    for (const auto& card : std::views::reverse(hud.root->Children()))
        if (card->active && card->Child("panel")) return card.get();
    return nullptr;
}

// The first button in the colour of what should be pressed. One that spends gems has another.
static Button* MainButton(const Rect& rect) {
    if (!rect.active) return nullptr;
    const auto* look = rect.Get<ImageGraphic>();
    if (rect.button && rect.button->Enabled() && look && look->sprite == HudKit::solid && look->color == Hud::Breath)
        return rect.button.get();
    for (const auto& child : rect.Children())
        if (Button* found = MainButton(*child)) return found;
    return nullptr;
}

bool PressMain(const Rect& card) {
    const Button* main = MainButton(card);
    if (!main) return false;
    const auto press = main->onClick;  // which may rebuild the card
    press();
    return true;
}

bool PressCard(Hud& hud) {
    const Rect* card = TopCard(hud);
    return card && (PressMain(*card) || hud.BackCard());
}

bool FirstClick(Hud& hud) {
    constexpr float SAME = 0.4f;  // seconds
    if (hud.uiNow - hud.boughtAt < SAME) return false;
    hud.boughtAt = hud.uiNow;
    return true;
}

}  // namespace vantorel
