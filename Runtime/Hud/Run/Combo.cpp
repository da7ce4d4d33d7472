#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void ComboView::Build() {
    rect = &Rect::Make("combo", *hud.runRoot).Place(TC, TC, {0, -8}, {240, 54});
    rect->alpha = 0;
    rect->takesTaps = false;
    hud.Shade(*rect, 0);
    auto line = [&](const char* name, float y, float h) -> Rect& {
        return Rect::Make(name, *rect).Place(TC, TC, {0, y}, {240, h});
    };
    tKick = &hud.Typed(line("kick", 0, 12), 9.5f, Ink, L::T("Aftershock"), Align::Top, 14);
    tTimes = &hud.Typed(line("mult", -10, 30), 27, Ink, "×1", Align::Top);
    if (hud.matTypeGlow) tTimes->material = hud.matTypeGlow;
    tChain = &hud.Typed(line("chain", -40, 12), 9.5f, Money, L::F("{0:0} chain", 0), Align::Top, 8);
}

void ComboView::Update(float udt) {
    const GState& G = sim.G;
    const bool bossShows = hud.boss.rect->alpha > 0.01f, duelShows = hud.duel.top->alpha > 0.01f;
    const bool lapsed = G.combo < 6;
    const bool above = !hud.Portrait() && !bossShows && !duelShows;  // a banner, right above it
    const float beside = hud.banner.forCombo ? 0 : above ? 0.3f : 1;
    const float wanted = lapsed ? 0 : hud.banner.rect->alpha > 0.05f ? beside : 1;
    const float step = 4 * udt;
    rect->alpha += std::clamp(wanted - rect->alpha, -step, step);

    // A lapsed combo fades as it stood.
    if (int tenths = M3::RoundEven(G.mult * 10); !lapsed && tenths != was) {
        if (was >= 0 && G.mult > 1) bump = 1;
        was = tenths;
        tTimes->text = "×" + ToText(static_cast<float>(tenths) / 10, "0.#");
    }
    if (int chain = static_cast<int>(G.combo); !lapsed && chain != chainWas) {
        chainWas = chain;
        tChain->text = L::F("{0:0} chain", chain);
    }
    bump = std::max(0.0f, bump - udt / 0.7f);
    tTimes->rect.position = {5 * bump * bump * std::sin(38 * (1 - bump)), -10};
    tTimes->rect.scale = Vec2(1 + 0.16f * bump * bump);
    if (was != laid || bossShows != bossLaid || duelShows != duelLaid) LayTop();
}

// The band between score and alarm belongs to a boss or a duel; the combo then stands below the score, as it always
// does upright.
void ComboView::LayTop() {
    const bool portrait = hud.Portrait();
    const float left = hud.GapL(), right = hud.GapR(), middle = hud.safeUnits.x / 2;
    const float band = portrait ? 330 : std::min(right - left, 380.0f), x = portrait ? 0 : (left + right) / 2 - middle;
    hud.boss.rect->position = portrait ? Vec2(0, -146) : Vec2(x, -10);
    hud.boss.rect->size = {band, 40};
    hud.boss.tName->rect.size.x = band;
    bossLaid = hud.boss.rect->alpha > 0.01f;
    duelLaid = hud.duel.top->alpha > 0.01f;
    hud.duel.top->position = portrait ? Vec2(0, -146) : Vec2(x, -6);
    hud.duel.top->size = {band, 84};

    const Vec2 before = rect->position;
    const float width = std::max({tKick->PreferredWidth(), tTimes->PreferredWidth(), tChain->PreferredWidth()});
    rect->size.x = width + 12;
    const float half = rect->size.x / 2;
    if (portrait || bossLaid || duelLaid)
        rect->position = {12 + half - middle, -84};
    else
        rect->position = {std::clamp(middle, left + half, std::max(left + half, right - half)) - middle, -8};
    if (rect->position.y != before.y) rect->alpha = 0;
    laid = was;
}

}  // namespace vantorel
