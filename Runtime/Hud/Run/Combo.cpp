#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void ComboView::BuildComboHud() {
    comboRect = &Rect::Make("combo", *hud.hud).Place(TC, TC, {0, -8}, {240, 54});
    comboRect->alpha = 0;
    comboRect->takesTaps = false;
    hud.Shade(*comboRect, 0);
    auto line = [&](const char* name, float y, float h) -> Rect& {
        return Rect::Make(name, *comboRect).Place(TC, TC, {0, y}, {240, h});
    };
    tComboKick = &hud.Typed(line("kick", 0, 12), 9.5f, Ink, L::T("Aftershock"), Align::Top, 14);
    tCombo = &hud.Typed(line("mult", -10, 30), 27, Ink, "×1", Align::Top);
    if (hud.matTypeGlow) tCombo->material = hud.matTypeGlow;
    tChain = &hud.Typed(line("chain", -40, 12), 9.5f, Money, L::F("{0:0} chain", 0), Align::Top, 8);
}

void ComboView::UpdateComboHud(float udt) {
    const GState& G = sim.G;
    const bool bossShows = hud.boss.bossBar->alpha > 0.01f, duelShows = hud.duel.duelTop->alpha > 0.01f;
    const bool lapsed = G.combo < 6;
    const bool above = !hud.Portrait() && !bossShows && !duelShows;  // a banner, right above it
    const float beside = hud.banner.forCombo ? 0 : above ? 0.3f : 1;
    const float wanted = lapsed ? 0 : hud.banner.bannerRect->alpha > 0.05f ? beside : 1;
    const float step = 4 * udt;
    comboRect->alpha += std::clamp(wanted - comboRect->alpha, -step, step);

    // A lapsed combo fades as it stood.
    if (int tenths = M3::RoundEven(G.mult * 10); !lapsed && tenths != comboWas) {
        if (comboWas >= 0 && G.mult > 1) comboBump = 1;
        comboWas = tenths;
        tCombo->text = "×" + ToText(static_cast<float>(tenths) / 10, "0.#");
    }
    if (int chain = static_cast<int>(G.combo); !lapsed && chain != chainWas) {
        chainWas = chain;
        tChain->text = L::F("{0:0} chain", chain);
    }
    comboBump = std::max(0.0f, comboBump - udt / 0.7f);
    tCombo->rect.position = {5 * comboBump * comboBump * std::sin(38 * (1 - comboBump)), -10};
    tCombo->rect.scale = Vec2(1 + 0.16f * comboBump * comboBump);
    if (comboWas != comboLaid || bossShows != bossLaid || duelShows != duelLaid) LayoutTop();
}

// The band between score and alarm belongs to a boss or a duel; the combo then stands below the score, as it always
// does upright.
void ComboView::LayoutTop() {
    const bool portrait = hud.Portrait();
    const float left = hud.GapL(), right = hud.GapR(), middle = hud.safeUnits.x / 2;
    const float band = portrait ? 330 : std::min(right - left, 380.0f), x = portrait ? 0 : (left + right) / 2 - middle;
    hud.boss.bossBar->position = portrait ? Vec2(0, -146) : Vec2(x, -10);
    hud.boss.bossBar->size = {band, 40};
    hud.boss.tBossName->rect.size.x = band;
    bossLaid = hud.boss.bossBar->alpha > 0.01f;
    duelLaid = hud.duel.duelTop->alpha > 0.01f;
    hud.duel.duelTop->position = portrait ? Vec2(0, -146) : Vec2(x, -6);
    hud.duel.duelTop->size = {band, 84};

    const Vec2 before = comboRect->position;
    const float width = std::max({tComboKick->PreferredWidth(), tCombo->PreferredWidth(), tChain->PreferredWidth()});
    comboRect->size.x = width + 12;
    const float half = comboRect->size.x / 2;
    if (portrait || bossLaid || duelLaid)
        comboRect->position = {12 + half - middle, -84};
    else
        comboRect->position = {std::clamp(middle, left + half, std::max(left + half, right - half)) - middle, -8};
    if (comboRect->position.y != before.y) comboRect->alpha = 0;
    comboLaid = comboWas;
}

}  // namespace vantorel
