#include "Runtime/Hud/Shell/MenuCards.h"

#include <algorithm>
#include <utility>

#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"

namespace vantorel {

Rect& MenuCards::Full(const char* name, bool takesTaps, Vec2 least) {
    Rect& card = hud.Veiled(name, takesTaps);
    Keep(*card.Child("safe"), least);
    Fit(parts.back());
    return card;
}

Rect& MenuCards::Modal(const char* name, float veil, Vec2 size, Action back) {
    Rect& card = Rect::Make(name, *hud.root);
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
    Fit(panel);
    OnBack(
        card, back ? std::move(back) : [&card] { card.active = false; });
    return panel;
}

void MenuCards::OnBack(Rect& card, Action back) { closables.push_back({&card, std::move(back)}); }

// Any window ----------------------------------------------------------------------------------------------------------

void MenuCards::Keep(Rect& part, Vec2 least) { parts.push_back({RectRef(&part), least}); }

// In the middle of the safe area, and as large as that is, or as much larger and scaled down as it needs room.
void MenuCards::Fit(const Part& part) const {
    const Vec2 room = hud.safeUnits;
    const float scale = std::min({1.0f, room.x / part.least.x, room.y / part.least.y});
    Rect& area = *part.area;
    area.anchorMin = area.anchorMax = (hud.safeMin + hud.safeMax) / 2.0f;
    area.size = room / scale;
    area.scale = Vec2(scale);
}

void MenuCards::Fit(Rect& panel) const {
    const Vec2 room = hud.safeUnits - Vec2(12, 6);
    panel.anchorMin = panel.anchorMax = (hud.safeMin + hud.safeMax) / 2.0f;
    panel.scale = Vec2(std::min({1.0f, room.x / panel.size.x, room.y / panel.size.y}));
}

void MenuCards::FitAll() const {
    for (const Part& part : parts)
        if (part.area) Fit(part);
    for (const RectRef& panel : panels)
        if (panel) Fit(*panel);
}

// In front ------------------------------------------------------------------------------------------------------------

Rect* MenuCards::Top() const {
    Rect* top = nullptr;
    for (const auto& card : hud.root->Children())
        if (card->active && card->Child("panel")) top = card.get();
    return top;
}

bool MenuCards::Press() {
    const Rect* card = Top();
    return card && (PressMain(*card) || Back());
}

bool MenuCards::Back() {
    const Closable* top = nullptr;
    for (const Closable& one : closables)
        if (one.card->active && (!top || one.card->SiblingIndex() > top->card->SiblingIndex())) top = &one;
    if (top) top->back();
    return top != nullptr;
}

}  // namespace vantorel
