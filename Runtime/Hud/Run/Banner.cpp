#include <algorithm>
#include <cmath>

#include "Engine/Unicode.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void BannerView::BuildBanner() {
    bannerRT = &Rect::Make("banner", *hud.hud).Place({0.5f, 0.74f}, MID, {0, 0}, {760, 70});
    bannerRT->alpha = 0;
    bannerRT->takesTaps = false;
    Img(Rect::Make("shade", *bannerRT).Place(MID, MID, {0, 2}, {620, 120}), softDisc, Fade(GlassC, 0.4f));
    auto line = [&](const char* name, float y, Vec2 size) -> Rect& {
        return Rect::Make(name, *bannerRT).Place(TC, TC, {0, y}, size);
    };
    tB1 = &hud.Typed(line("l1", 0, {760, 14}), BannerKick, Ink, "", Align::Top, 12);
    bannerRule = &line("rule", -16, {44, 1.6f});
    Img(*bannerRule, white, Red);
    tB2 = &hud.Typed(line("l2", -22, {760, 40}), BannerSize, Ink, "", Align::Top, 1);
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
}

void BannerView::FitBanner() {
    const float room = hud.safeUnits.x - 36;
    tB1->size = BannerKick;
    tB1->size = BannerKick * std::min(1.0f, room / std::max(tB1->PreferredWidth(), 1.0f));
    tB2->size = BannerSize;
    tB2->text = bannerFull + "_";
    tB2->size = std::max(13.0f, BannerSize * std::min(1.0f, room / tB2->PreferredWidth()));
    bannerRT->size.x = std::max(tB1->PreferredWidth(), tB2->PreferredWidth());
    bannerShown = -1;
    bannerBaseY = hud.Portrait() ? std::min(-40.0f, 0.26f * hud.safeUnits.y - 243) : 0;  // below the combo
}

// Typed letter by letter. What is still to come is there already, unseen, so the line doesn't move.
void BannerView::UpdateBanner(float dt) {
    bannerT += dt;
    const float u = bannerT / BANNER_LIFE, leaving = std::max(0.0f, (u - 0.8f) / 0.2f);
    bannerRT->alpha = u >= 1 ? 0 : std::min(u / 0.06f, 1 - leaving);
    if (u >= 1) return;
    bannerRT->position = {0, bannerBaseY + 8 * leaving};
    bannerRule->size.x = 44 * Ease::OutC(std::min(1.0f, bannerT / 0.3f));

    const int letters = static_cast<int>(bannerLetters.size()) - 1;
    const float typing = bannerT - 0.12f, since = typing - BannerType * static_cast<float>(letters);
    const int typed = std::clamp(static_cast<int>(std::floor(typing / BannerType)), 0, letters);
    const bool caret = typed < letters || (since < 0.9f && std::fmod(since, 0.3f) < 0.17f);
    if (int shown = 2 * typed + caret; shown == bannerShown)
        return;
    else
        bannerShown = shown;
    tB2->text = bannerFull.substr(0, bannerLetters[typed]);
    tB2->text += caret ? "_<alpha=#00>" : "<alpha=#00>_";
    if (typed < letters) tB2->text += bannerFull.substr(bannerLetters[typed + 1]);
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
