#include "Runtime/Hud/Kit/CardParts.h"

#include <algorithm>
#include <utility>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Shell/ShellView.h"

namespace vantorel {

using K = HudKit;

Label& CardKick(const HudKit& kit, Rect& panel, float x, std::string text) {
    const float width = panel.size.x - x - 22;
    Label& kick =
        K::TxtAt(panel, "kick", K::TL, {x, -18}, {width, 12}, kit.fType, 9.5f, K::Breath, std::move(text), 8, true);
    return K::Fit(kick, 0.7f);
}

Label& CardTitle(const HudKit& kit, Rect& panel, float x, float width, std::string text, float size) {
    Label& title = K::TxtAt(panel, "title", K::TL, {x - 1, -32}, {width, size + 2}, kit.fBlack, size, K::Ink,
                            std::move(text), 0.5f);
    return K::Fit(title, 0.6f);
}

Button& CardClose(const HudKit& kit, Rect& panel, Vec2 pos, Vec2 size, HudKit::Action close) {
    Button& button = kit.Btn(panel, L::T("Close"), K::BR, pos, size, kit.fXBold, 14, 6, std::move(close));
    K::Plain(button, K::Ink);
    return button;
}

Button& CardGreat(const HudKit& kit, Rect& panel, const std::string& label, float width, HudKit::Action close) {
    Button& button = kit.Btn(panel, label, K::BR, {-22, 18}, {width, 42}, kit.fBlack, 18, 6, std::move(close));
    K::Primary(button);
    return button;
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

// The first button in the colour of what should be pressed. One that spends gems has another.
static Button* MainButton(const Rect& rect) {
    if (!rect.active) return nullptr;
    const auto* look = rect.Get<ImageGraphic>();
    if (rect.button && rect.button->Enabled() && look && look->sprite == K::solid && look->color == K::Breath)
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

float Punch(float u, float from) {
    if (u <= 0) return from;
    if (u < 0.2f) return from + (0.95f - from) * Ease::InQ(u / 0.2f);
    return 0.95f + 0.05f * Ease::OutC(M3::Clamp01(4 * (u - 0.2f)));
}

}  // namespace vantorel
