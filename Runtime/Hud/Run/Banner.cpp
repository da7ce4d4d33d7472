#include <algorithm>
#include <cmath>

#include "Engine/Unicode.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void BannerView::BuildBanner() {
    bannerRect = &Rect::Make("banner", *hud.hud).Place(BL, TC, {0, 0}, {760, 48});
    bannerRect->alpha = 0;
    bannerRect->takesTaps = false;
    Rect& shade = Rect::Make("shade", *bannerRect);
    shade.Stretch({-120, -120, -30, -35});
    Img(shade, softDisc, Fade(GlassC, 0.4f));
    auto line = [&](const char* name, float y, Vec2 size) -> Rect& {
        return Rect::Make(name, *bannerRect).Place(TC, TC, {0, y}, size);
    };
    tB1 = &hud.Typed(line("l1", 0, {760, 14}), BANNER_KICK, Ink, "", Align::Top, 12);
    bannerRule = &line("rule", -16, {44, 1.6f});
    Img(*bannerRule, white, Red);
    tB2 = &hud.Typed(line("l2", -22, {760, 40}), BANNER_SIZE, Ink, "", Align::Top, 1);
}

void BannerView::Banner(const std::string& l1, const std::string& l2) {
    tB1->text = l1;
    tB1->color = Ink;
    bannerFull = l2;
    bannerLetters.clear();
    for (size_t at = 0; at < l2.size(); Unicode::Next(l2, at)) bannerLetters.push_back(at);
    bannerLetters.push_back(l2.size());
    bannerT = 0;
    FitBanner();
    bannerRect->position = bannerTo;
    bannerRect->alpha = 0;  // this frame would show all of it, where another banner was in sight
    if (forCombo) hud.combo.comboRect->alpha = 0;
}

// At the blank that is next to its middle.
static void BreakInTwo(std::string& line) {
    const size_t half = line.size() / 2, before = line.rfind(' ', half), after = line.find(' ', half);
    const size_t at = before != std::string::npos && half - before < after - half ? before : after;
    if (at != std::string::npos) line[at] = '\n';
}

// Below what stands at the top, and above the kaiju's head. There is no such place below a duel's clock, nor upright
// below a boss's bar: there it hangs below the alarm, or upright beside it.
void BannerView::FitBanner() {
    const bool duel = sim.duel.InDuel(), upright = hud.Portrait();
    const Vec2 safe = hud.safeUnits;
    constexpr float HEAD = 22;  // the first line and its rule
    auto fit = [&](float room, float height) {
        auto line = [&](Label& label, float size) {
            label.size = size;
            const Vec2 full = glm::max(label.Preferred(0), Vec2(1));
            label.size *= std::min({1.0f, room / full.x, (height - HEAD) / full.y});
        };
        std::ranges::replace(bannerFull, '\n', ' ');
        tB2->text = bannerFull + "_";
        line(*tB1, BANNER_KICK);
        line(*tB2, BANNER_SIZE);
        if (tB2->size < 0.7f * BANNER_SIZE) {
            BreakInTwo(bannerFull);
            tB2->text = bannerFull + "_";
            line(*tB2, BANNER_SIZE);
        }
        bannerRect->size = {std::max(tB1->PreferredWidth(), tB2->PreferredWidth()), HEAD + tB2->Preferred(0).y};
        return tB1->size >= 8 && tB2->size >= 11;
    };
    forCombo = upright && (duel || sim.bosses.BossFight()) && fit(hud.GapR() - 12, 60);
    const bool aside = duel && !upright;
    if (!forCombo) fit(aside ? safe.x / 2 - 90 : safe.x - 36, 80);
    bannerShown = -1;

    const float half = bannerRect->size.x / 2;
    if (forCombo)
        bannerTo = {12 + half, safe.y - 84};
    else if (aside)
        bannerTo = {safe.x - 14 - half, safe.y - 68};
    else
        bannerTo = {safe.x / 2, safe.y - (!upright ? 66 : duel ? 240 : 196)};
}

// Typed letter by letter. What is still to come is there already, unseen, so the line doesn't move.
void BannerView::UpdateBanner(float dt) {
    const bool begins = bannerT == 0;
    bannerT += dt;
    const float u = bannerT / BANNER_LIFE, leaving = std::max(0.0f, (u - 0.8f) / 0.2f);
    bannerRect->alpha = u >= 1 ? 0 : std::min(u / 0.06f, 1 - leaving);
    if (u >= 1) return;
    const Vec2 low = hud.safeMin * hud.canvas.Size() + bannerTo - Vec2(bannerRect->size.x / 2, bannerRect->size.y);
    // Whoever reads it follows no text across the picture: from then on it gives way to plates alone.
    const RoomView::Who who = bannerT < 0.3f ? RoomView::Who::Banner : RoomView::Who::Sight;
    bannerTo += hud.room.Way({low, low + bannerRect->size}, who, bannerRect, 6);
    bannerAt += (bannerTo - bannerAt) * (begins ? 1 : 1 - std::exp(-30 * dt));
    bannerRect->position = bannerAt + Vec2(0, 8 * leaving);
    bannerRule->size.x = 44 * Ease::OutC(std::min(1.0f, bannerT / 0.3f));

    const int letters = static_cast<int>(bannerLetters.size()) - 1;
    const float typing = bannerT - 0.12f, since = typing - BANNER_TYPE * static_cast<float>(letters);
    const int typed = std::clamp(static_cast<int>(std::floor(typing / BANNER_TYPE)), 0, letters);
    const bool caret = typed < letters || (since < 0.9f && std::fmod(since, 0.3f) < 0.17f);
    if (int shown = 2 * typed + caret; shown == bannerShown)
        return;
    else
        bannerShown = shown;
    const size_t end = bannerLetters[typed];
    const bool breaks = end < bannerFull.size() && bannerFull[end] == '\n';  // which no caret may replace
    tB2->text = bannerFull.substr(0, end);
    tB2->text += breaks ? "<alpha=#00>" : caret ? "_<alpha=#00>" : "<alpha=#00>_";
    if (typed < letters) tB2->text += bannerFull.substr(breaks ? end : bannerLetters[typed + 1]);
}

void BannerView::Tip(const std::string& key) {
    if (key != "breath") return;
    Banner(L::T("Tip"), hud.touch.gauges ? L::T("Hold F or right-click to shoot down helicopters")
                                         : L::T("Hold the breath button to shoot down helicopters"));
    tB1->color = Breath;
}

void BannerView::ChallengeBanner(const std::string& text) {
    Banner(L::T("Challenge complete"), text);
    tB1->color = Glint;
}

}  // namespace vantorel
