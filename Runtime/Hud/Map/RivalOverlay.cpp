// What is written over the map while a rival comes: an alarm, its name, the title, and the choice.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Skins.h"

namespace vantorel {

namespace {

using K = HudKit;
using RS = RivalShow;

TextMaterialRef Dark(const FontRef& font) { return K::Underlay(font, {0, 0, 0, 0.85f}, 0.8f, -0.5f); }

Rect& Group(RS::Overlay& ui, const char* name) {
    Rect& group = Rect::Make(name, *ui.rsSafe);
    group.takesTaps = false;
    return group;
}

Label& Big(const Hud& hud, Rect& on, float size, const Color& c, std::string s, float spacing) {
    Rect& r = Rect::Make("t", on);
    r.Stretch();
    Label& t = K::Txt(r, hud.fBlack, size, c, std::move(s), Align::Center, spacing, true);
    t.material = hud.matShadow;
    return K::Fit(t, 0.5f);
}

void BuildScreen(Hud& hud, RS::Overlay& ui) {
    ui.rsRoot = &Rect::Make("rival show", *hud.map->mapCard);
    ui.rsRoot->Stretch();
    Rect& veil = Rect::Make("veil", *ui.rsRoot);
    veil.Stretch();
    ui.rsVeil = &K::Img(veil, K::white, {0.12f, 0, 0.01f, 0}, false, true);
    veil.MakeButton([&hud] { RivalTap(hud); }).tints = false;
    Rect& edge = Rect::Make("edge", *ui.rsRoot);
    edge.Stretch();
    ui.rsEdge = &K::Img(edge, K::EdgeSprite(), {0.86f, 0.03f, 0.12f, 0});
    auto bar = [&](const char* name, float side) {
        Rect& r = Rect::Make(name, *ui.rsRoot).Place({0, side}, {0.5f, side}, {0, 0}, {0, 0});
        r.anchorMax.x = 1;
        K::Img(r, K::white, {0, 0, 0});
        return &r;
    };
    ui.rsTop = bar("bar top", 1);
    ui.rsBot = bar("bar bottom", 0);
    ui.rsSafe = &Rect::Make("safe", *ui.rsRoot);
}

void BuildTitles(const Hud& hud, RS::Overlay& ui) {
    ui.alarm = &Group(ui, "alarm").Place(K::TC, K::TC, {0, -6}, {0, 30});
    ui.alarm->anchorMin.x = 0;
    ui.alarm->anchorMax.x = 1;
    Rect& t = Rect::Make("t", *ui.alarm);
    t.Stretch();
    K::Fit(K::Txt(t, hud.fType, 12.5f, K::Alarm, L::T("Warning · rival kaiju inbound"), Align::Center, 14, true), 0.6f);

    ui.title = &Group(ui, "title");
    ui.tRsTitle = &Big(hud, *ui.title, 78, K::Ink, L::T("Rampage duels"), 3);
    ui.stamp = &Group(ui, "stamp");
    K::Img(*ui.stamp, K::plate, K::Fade(K::Breath, 0.16f), true);
    ui.stamp->degrees = -5;
    Big(hud, *ui.stamp, 32, K::Breath, L::T("Unlocked"), 12);
}

void BuildRivalCard(const Hud& hud, RS::Overlay& ui) {
    ui.rival = &Group(ui, "rival card");
    Rect& card = *ui.rival;
    K::TxtAt(card, "kicker", K::TL, {0, 0}, {520, 14}, hud.fType, 12, K::Ink, L::T("A rival wants your cities"), 12,
             true)
        .material = Dark(hud.fType);
    ui.tRsName = &K::TxtAt(card, "name", K::TL, {-2, -17}, {520, 66}, hud.fBlack, 60, K::Ink, "", 2, true);
    ui.tRsName->material = hud.matShadow;
    ui.rsRule = &Rect::Make("rule", card).Place(K::TL, K::TL, {0, -86}, {200, 2});
    K::Img(*ui.rsRule, K::white, K::Alarm);
    ui.tRsSub = &K::TxtAt(card, "sub", K::TL, {0, -96}, {520, 16}, hud.fTextB, 12.5f, K::Ink, "", 1);
    ui.tRsSub->material = Dark(hud.fTextB);
    ui.tRsSub->tags = false;  // it names a player
}

void BuildChoice(Hud& hud, RS::Overlay& ui) {
    ui.choice = &Rect::Make("choice", *ui.rsSafe);
    Rect& card = *ui.choice;
    K::Img(card, K::plate, K::White, true, true);
    K::Fill(card);
    card.Child("fill")->graphic->color = K::Fade(K::VeilC, 0.95f);
    K::TxtAt(card, "kicker", K::TL, {16, -13}, {250, 12}, hud.fType, 9.5f, K::Breath, L::T("Your first duel"), 8, true);
    K::Fit(K::TxtAt(card, "line", K::TL, {16, -30}, {256, 16}, hud.fTextB, 12.5f, K::Ink,
                    L::T("Out-destroy it in a 60-second rampage.")),
           0.7f);
    ui.tRsReward = &K::TxtAt(card, "reward", K::TL, {16, -49}, {256, 14}, hud.fTextB, 11, K::Money);
    K::Fit(*ui.tRsReward, 0.7f);

    ui.rsGift = &Rect::Make("giftrow", card).Place(K::TL, K::TL, {16, -66}, {256, 14});
    K::Icon(*ui.rsGift, K::Ic::Rocket, 14, K::Breath, {0, 0.5f}, {7, 0}, false);
    K::Fit(K::TxtAt(*ui.rsGift, "t", K::TL, {18, 0}, {238, 14}, hud.fTextB, 11, K::Breath,
                    L::T("Your third duel unlocks Spine rockets")),
           0.7f);

    K::Primary(
        hud.Btn(card, L::T("Duel now"), K::BL, {14, 12}, {160, 42}, hud.fBlack, 21, 6, [&hud] { RivalDuel(hud); }));
    hud.Btn(card, L::T("Later"), K::BR, {-14, 12}, {84, 30}, hud.fXBold, 12, 6, [&hud] { RivalLater(hud); });
}

std::string RivalLine(const DuelRec* rival) {
    if (!rival) return L::T("Bot kaiju");
    const std::string name = rival->synthetic ? L::T("Bot kaiju") : rival->name.empty() ? L::T("Kaiju") : rival->name;
    return L::F("{0} · {1} · Power {2}", name, Duel::LeagueName(Duel::LeagueOfRun(rival)), rival->Power());
}

std::string RewardLine(const DuelRec* rival) {
    const int rp = Duel::WinFromHere(Duel::Underdog(rival) + 30);
    const int coins = Duel::Pay(Duel::League()) * (Duel::FirstWinToday() ? 2 : 1);
    if (!Chests::CanTakeMore()) return L::F("Win: +{0} RP · {1:N0} coins", rp, coins);
    return L::F("Win: +{0} RP · {1:N0} coins · {2}", rp, coins,
                L::T(Chests::NAMES[static_cast<int>(Chests::NextWin())]));
}

// 0 to 1 in so many seconds.
float In(float t, float from, float seconds) { return M3::SmoothStep(from, from + seconds, t); }

void AnimateScreen(const Hud& hud, RS& s, float up) {
    const float bar = 0.1f * s.ui.rsRoot->Size().y * Ease::OutC(M3::Clamp01(s.t / 0.35f)) * up;
    s.ui.rsTop->size.y = s.ui.rsBot->size.y = bar;
    const float since = hud.uiNow - s.rsFlashT, flash = since < 0.6f ? std::exp(-6 * since) : 0;
    s.ui.rsVeil->color.a = up * (0.22f * flash + 0.4532486f * In(s.t, 0, 0.5f));
    const float glow = s.t < RS::RS_SLAM ? 0.32f + 0.12f * std::sin(7 * s.t) : 0.2f;
    s.ui.rsEdge->color.a = up * std::min(1.0f, 0.35f * flash + glow * In(s.t, 0, 0.4f));
    if (s.t > 0.15f && s.t < RS::RS_SLAM)
        s.ui.alarm->alpha = up * (std::fmod(s.t - 0.15f, 0.6f) < 0.4f ? 1 : 0.28f);
    else
        s.ui.alarm->alpha = Ease::Toward(s.ui.alarm->alpha, 0, 4 * hud.uiDt);
}

void AnimateTitles(RS& s, float up) {
    const float t = s.t;
    s.ui.rival->alpha = up * In(t, RS::RS_ROAR, 0.3f);
    s.ui.tRsName->rect.scale = Vec2(1.1f - 0.1f * Ease::OutC(M3::Clamp01((t - RS::RS_ROAR) / 0.6f)));
    s.ui.rsRule->size.x = 200 * Ease::OutC(M3::Clamp01(2 * (t - 2.5f)));
    s.ui.tRsSub->rect.alpha = In(t, 2.8f, 0.4f);
    s.ui.title->alpha = up * In(t, RS::RS_SLAM, 0.06f);
    s.ui.title->scale = Vec2(Hud::Punch(t - RS::RS_SLAM, 1.9f));
    s.ui.stamp->alpha = up * In(t, RS::RS_STAMP, 0.05f);
    s.ui.stamp->scale = Vec2(Hud::Punch(t - RS::RS_STAMP, 2.3f));
    s.ui.choice->alpha = up * In(t, RS::RS_CARD, 0.3f);
    s.ui.choice->takesTaps = s.card && s.leaveT < 0;
    s.ui.choice->position = {s.ui.rsChoiceX, 52 - 26 * (1 - Ease::OutC(M3::Clamp01((t - RS::RS_CARD) / 0.35f)))};
}

}  // namespace

void BuildRivalShow(Hud& hud) {
    hud.rivalShow = std::make_shared<RivalShow>();
    RS::Overlay& ui = hud.rivalShow->ui;
    BuildScreen(hud, ui);
    BuildTitles(hud, ui);
    BuildRivalCard(hud, ui);
    BuildChoice(hud, ui);
}

void RivalLayout(RS::Overlay& ui, bool portrait) {
    ui.rsPortrait = portrait;
    ui.tRsTitle->size = portrait ? 34 : 66;
    ui.tRsName->size = portrait ? 46 : 60;
    const Vec2 high(0.5f, portrait ? 0.72f : 0.75f);
    ui.title->Place(high, K::MID, {0, 0}, portrait ? Vec2(380, 56) : Vec2(760, 84));
    ui.stamp->Place(high, K::MID, {0, portrait ? -48 : -56}, portrait ? Vec2(190, 38) : Vec2(236, 44));
    ui.rival->Place(K::BL, K::BL, portrait ? Vec2(20, 214) : Vec2(34, 52), portrait ? Vec2(350, 106) : Vec2(520, 116));
    ui.rsChoiceX = portrait ? 0 : -30;
    const Vec2 corner = portrait ? K::BC : K::BR;
    ui.choice->Place(corner, corner, {ui.rsChoiceX, 52}, {portrait ? 330.0f : 286.0f, 142});
}

void FillRivalTexts(Hud& hud) {
    const RS& s = *hud.rivalShow;
    const MapKaiju& figure = *hud.map->map3d->rival;
    s.ui.tRsName->text = figure.skin ? L::T(figure.skin->name) : L::T("Kaiju");
    s.ui.tRsSub->text = RivalLine(s.rival.get());
    s.ui.tRsReward->text = RewardLine(s.rival.get());
    s.ui.rsGift->active = !AddOns::AnyEarned() && Duel::Played() < 3;
}

void AnimateRivalOverlay(Hud& hud) {
    RS& s = *hud.rivalShow;
    MapScreen& m = *hud.map;
    const float left = s.leaveT >= 0 ? In(s.t, s.leaveT, 0.5f) : 0;
    m.pinsRT->alpha = m.mapSafe->alpha = std::max(left, 1 - In(s.t, 0, 0.3f));

    const Rect& area = *m.mapSafe;
    s.ui.rsSafe->anchorMin = area.anchorMin;
    s.ui.rsSafe->anchorMax = area.anchorMax;
    s.ui.rsSafe->position = area.position;
    s.ui.rsSafe->size = area.size;
    s.ui.rsSafe->scale = area.scale;
    if (s.ui.rsPortrait != hud.Portrait()) RivalLayout(s.ui, hud.Portrait());
    AnimateScreen(hud, s, 1 - left);
    AnimateTitles(s, 1 - left);
}

}  // namespace vantorel
