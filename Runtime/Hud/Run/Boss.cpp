#include <algorithm>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

static constexpr float BARS = 0.11f;  // of the screen's height, each

void BossView::Build() {
    rect = &Rect::Make("boss", *hud.runRoot).Place(TC, TC, {0, -14}, {380, 40});
    rect->alpha = 0;
    rect->takesTaps = false;
    hud.Shade(*rect, 8);
    Rect& name = Rect::Make("name", *rect).Place(TC, TC, {0, 0}, {380, 15});
    tName = &hud.Typed(name, 11, Alarm, "", Align::Top, 10);
    tName->autoSize = true;
    tName->smallest = 7;
    Rect& track = Rect::Make("track", *rect);
    track.anchorMin = {0, 1};
    track.anchorMax = {1, 1};
    track.SetInsets({0, 0, 18, -27});
    Img(track, white, Fade(BtnIdle, DarkA(0.5f)));
    auto bar = [&](const char* part, const SpriteRef& sprite, const Color& c) {
        Rect& r = Rect::Make(part, track);
        r.Stretch({1, 1, 1, 1});
        ImageGraphic& image = Img(r, sprite, c);
        image.kind = ImageGraphic::Kind::FromLeft;
        return &image;
    };
    trail = bar("trail", white, {0.95f, 0.97f, 1, 0.85f});
    static const SpriteRef health = Grad(H("#c41f2e"), H("#ff5040"));
    fill = bar("fill", health, White);
}

// The fill drops at once; the pale trail behind it shows what the blow took.
void BossView::Update() {
    const auto& boss = sim.bosses.boss;
    const float wanted = boss && !boss->dead && sim.G.state == GS::Play ? 1 : 0, step = hud.uiDt / 0.35f;
    rect->alpha += std::clamp(wanted - rect->alpha, -step, step);
    if (!boss) return;
    if (named != boss->name) {
        named = boss->name;
        tName->text = L::T(boss->name);
    }
    const float left = std::clamp(boss->hp / std::max(boss->maxHp, 1.0f), 0.0f, 1.0f);
    fill->fill = left;
    trail->fill = std::max(left, trail->fill - 0.3f * hud.uiDt);
    fill->color = boss->flash > 0.5f ? Color(1.4f, 1.3f, 1.2f) : White;
}

// The entrance -------------------------------------------------------------------------------------------------------

void BossView::BuildCard() {
    auto bar = [&](const char* name, float y) {
        Rect& r = Rect::Make(name, *hud.root);
        r.anchorMin = {0, y};
        r.anchorMax = {1, y};
        r.pivot = {0.5f, y};
        r.position = r.size = Vec2(0);
        Img(r, white, {0, 0, 0});
        return &r;
    };
    lbTop = bar("letterbox top", 1);
    lbBot = bar("letterbox bottom", 0);
    card = &Rect::Make("boss card", *hud.safe).Place(BL, BL, {34, 58}, {560, 120});
    card->takesTaps = false;
    Img(Rect::Make("shade", *card).Place(TL, MID, {170, -55}, {980, 330}), softDisc, Fade(VeilC, DarkA(0.6f)));
    auto line = [&](const char* name, Vec2 pos, Vec2 size) -> Rect& {
        return Rect::Make(name, *card).Place(TL, TL, pos, size);
    };
    tCardKick = &hud.Typed(line("kicker", {0, 0}, {560, 14}), 11, Alarm, "", Align::TopLeft, 12);
    tCardName = &Txt(line("name", {-2, -17}, {560, 66}), hud.fBlack, 60, Ink, "", Align::TopLeft, 2, true);
    tCardName->rect.pivot = {0, 1};
    tCardName->material = hud.matShadow;
    rule = &line("rule", {0, -88}, {200, 2});
    Img(*rule, white, Alarm);
    tCardSub = &Txt(line("sub", {0, -98}, {560, 18}), hud.fTextB, 12.5f, Ink, "", Align::TopLeft, 1);
    tCardSub->material = hud.matTextB;
}

void BossView::Lay() {
    if (!card) return;
    hud.FitWidth(*tCardName, 60);
    card->position.y = BARS * hud.canvas.Size().y + 15;
}

void BossView::UpdateCut() {
    const float a = sim.bosses.bossCutT;
    const bool runs = a >= 0 && sim.G.state == GS::Play && sim.bosses.boss;
    const bool shows = runs && !sim.Paused;
    if (runs && !card) BuildCard();
    if (card) card->active = lbTop->active = lbBot->active = shows;
    if (!runs) {
        cardFilled = false;
        cutAlpha = 1;
        return;
    }
    if (!cardFilled) {
        cardFilled = true;
        tCardKick->text = L::T(sim.bosses.boss->title);
        tCardName->text = L::T(sim.bosses.boss->name);
        tCardSub->text = L::T("Bring it down and the way out opens");
        Lay();
        lbTop->SetLast();
        lbBot->SetLast();
    }
    const float leave = Ease::InOutS(std::clamp((a - Bosses::BOSS_CUT) / Bosses::BOSS_BACK, 0.0f, 1.0f));
    const float height = (1 - leave) * Ease::OutC(std::clamp(a / 0.3f, 0.0f, 1.0f)) * BARS * hud.canvas.Size().y;
    lbTop->size.y = lbBot->size.y = height;
    card->alpha = M3::SmoothStep(0.3f, 0.65f, a) * (1 - M3::SmoothStep(Bosses::BOSS_CUT - 0.45f, Bosses::BOSS_CUT, a));
    tCardName->rect.scale = Vec2(1.08f - 0.08f * Ease::OutC(std::clamp((a - 0.3f) / 0.6f, 0.0f, 1.0f)));
    rule->size.x = 200 * Ease::OutC(std::clamp(2 * (a - 0.45f), 0.0f, 1.0f));
    tCardSub->rect.alpha = M3::SmoothStep(0.8f, 1.2f, a);
    cutAlpha = 1 - (1 - leave) * std::clamp(a / 0.05f, 0.0f, 1.0f);
}

}  // namespace vantorel
