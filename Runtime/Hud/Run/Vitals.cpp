#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void VitalsView::Build() {
    const Vec2 left(0, 0.5f);
    rect = &Rect::Make("vitals", *hud.runRoot).Place(BC, BC, {0, 8}, {216, 34});
    hud.Shade(*rect, 16);
    sizeBadge = &Rect::Make("size", *rect).Place(left, MID, {17, 0}, {34, 34});
    Img(*sizeBadge, circle, Fade(GlassC, DarkA(0.42f)));
    auto turn = [&](const char* name, const Color& c) {
        Rect& r = Rect::Make(name, *sizeBadge);
        r.Stretch();
        return &Img(r, ringFat, c);
    };
    turn("track", Fade(Ink, LightA(0.4f)));
    fXp = turn("fill", Violet);
    fXp->kind = ImageGraphic::Kind::Radial;
    tSize =
        &hud.Typed(Rect::Make("n", *sizeBadge).Place(MID, MID, {0, -0.5f}, {34, 16}), 12.5f, Ink, "I", Align::Center);

    Icon(*rect, Ic::Heart, 13, H("#e6f6f2"), left, {47, 0});
    Rect& track = Rect::Make("track", *rect).Place(left, left, {58, 0}, {128, 8});
    Img(track, white, Fade(GlassC, DarkA(0.5f)));
    Img(Rect::Make("idle", track).Place(MID, MID, {0, 0}, {126, 6}), white, TrackIdle);
    Rect& fill = Rect::Make("fill", track);
    fill.Stretch({1, 1, 1, 1});
    static const SpriteRef health = Grad(H("#93c4b9"), H("#e6f6f2"));
    fHp = &Img(fill, health, White);
    fHp->kind = ImageGraphic::Kind::FromLeft;
    for (float quarter : {0.25f, 0.5f, 0.75f})
        Img(Rect::Make("notch", track).Place({quarter, 0.5f}, MID, {0, 0}, {1, 8}), white, Fade(GlassC, 0.55f));
    tHp = &hud.Typed(Rect::Make("hp", *rect).Place(left, left, {191, 0}, {30, 14}), 11, Ink, "100", Align::Left);
}

void VitalsView::Update(float udt) {
    const MState& M = sim.M;
    fHp->fill = Tw(twHp, std::clamp(M.hp / 100, 0.0f, 1.0f), udt);
    if (int hp = static_cast<int>(std::ceil(std::max(M.hp, 0.0f))); hp != hpShown) {
        hpShown = hp;
        tHp->text = std::to_string(hp);
    }
    const bool low = M.hp < 30;
    const float wave = M3::SmoothStep(0, 1, 1 - std::abs(std::fmod(hud.uiNow, 1.2f) / 0.6f - 1));
    fHp->color = low ? Color(1, 0.45f, 0.4f, 0.55f + 0.45f * wave) : White;
    tHp->color = low ? Red : Ink;

    const bool top = M.tier >= sim.gear.TopTier();
    float grown = 1;
    if (!top) {
        const float from = Sim::SIZES_AT[M.tier], to = Sim::SIZES_AT[M.tier + 1];
        grown = std::clamp((sim.G.xp - from) / (to - from), 0.0f, 1.0f);
    }
    fXp->fill = Tw(twXp, grown, udt);
    const float flash = !top && grown >= 1 ? 0.5f + 0.5f * std::sin(9 * hud.uiNow) : 0;
    fXp->color = top ? Glint : Color(glm::mix(Vec4(Violet), Vec4(White), flash));
    if (M.tier != sizeWas) {
        if (sizeWas >= 0 && M.tier > sizeWas) sizePop = 1;
        sizeWas = M.tier;
        tSize->text = Sim::ROMAN[M.tier];
    }
    sizePop = std::max(0.0f, sizePop - 2.2f * udt);
    sizeBadge->scale = Vec2(1 + 0.45f * sizePop * sizePop);
}

}  // namespace vantorel
