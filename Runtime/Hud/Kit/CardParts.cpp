#include "Runtime/Hud/Kit/CardParts.h"

#include <utility>

#include "Runtime/App/L.h"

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

}  // namespace vantorel
