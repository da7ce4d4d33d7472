// What is written over the map while a rival comes: an alarm, its name, the title, and the choice.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Skins.h"

namespace vantorel {

using K = HudKit;

static TextMaterialRef Dark(const FontRef& font) { return K::Underlay(font, {0, 0, 0, 0.85f}, 0.8f, -0.5f); }

Rect& RivalShow::Group(const char* name) {
    Rect& group = Rect::Make(name, *ui.safe);
    group.takesTaps = false;
    return group;
}

Label& RivalShow::Big(Rect& on, float size, const Color& c, std::string s, float spacing) const {
    Rect& r = Rect::Make("t", on);
    r.Stretch();
    Label& t = Txt(r, hud.fBlack, size, c, std::move(s), Align::Center, spacing, true);
    t.material = hud.matShadow;
    return Fit(t, 0.5f);
}

void RivalShow::BuildScreen() {
    ui.root = &Rect::Make("rival show", *hud.map.card);
    ui.root->Stretch();
    Rect& veil = Rect::Make("veil", *ui.root);
    veil.Stretch();
    ui.veil = &Img(veil, white, {0.12f, 0, 0.01f, 0}, false, true);
    veil.MakeButton([this] { Tap(); }).tints = false;
    Rect& edge = Rect::Make("edge", *ui.root);
    edge.Stretch();
    ui.edge = &Img(edge, EdgeSprite(), {0.86f, 0.03f, 0.12f, 0});
    auto bar = [&](const char* name, float side) {
        Rect& r = Rect::Make(name, *ui.root).Place({0, side}, {0.5f, side}, {0, 0}, {0, 0});
        r.anchorMax.x = 1;
        Img(r, white, {0, 0, 0});
        return &r;
    };
    ui.top = bar("bar top", 1);
    ui.bottom = bar("bar bottom", 0);
    ui.safe = &Rect::Make("safe", *ui.root);
}

void RivalShow::BuildTitles() {
    ui.alarm = &Group("alarm").Place(TC, TC, {0, -6}, {0, 30});
    ui.alarm->anchorMin.x = 0;
    ui.alarm->anchorMax.x = 1;
    Rect& t = Rect::Make("t", *ui.alarm);
    t.Stretch();
    Fit(Txt(t, hud.fType, 12.5f, Alarm, L::T("Warning · rival kaiju inbound"), Align::Center, 14, true), 0.6f);

    ui.title = &Group("title");
    ui.tTitle = &Big(*ui.title, 78, Ink, L::T("Rampage duels"), 3);
    ui.stamp = &Group("stamp");
    Img(*ui.stamp, plate, Fade(Breath, 0.16f), true);
    ui.stamp->degrees = -5;
    Big(*ui.stamp, 32, Breath, L::T("Unlocked"), 12);
}

void RivalShow::BuildRivalCard() {
    ui.rival = &Group("rival card");
    Rect& card = *ui.rival;
    TxtAt(card, "kicker", TL, {0, 0}, {520, 14}, hud.fType, 12, Ink, L::T("A rival wants your cities"), 12, true)
        .material = Dark(hud.fType);
    ui.tName = &TxtAt(card, "name", TL, {-2, -17}, {520, 66}, hud.fBlack, 60, Ink, "", 2, true);
    ui.tName->material = hud.matShadow;
    ui.rule = &Rect::Make("rule", card).Place(TL, TL, {0, -86}, {200, 2});
    Img(*ui.rule, white, Alarm);
    ui.tSub = &TxtAt(card, "sub", TL, {0, -96}, {520, 16}, hud.fTextB, 12.5f, Ink, "", 1);
    ui.tSub->material = Dark(hud.fTextB);
    ui.tSub->tags = false;  // it names a player
}

void RivalShow::BuildChoice() {
    ui.choice = &Rect::Make("choice", *ui.safe);
    Rect& card = *ui.choice;
    Img(card, plate, White, true, true);
    Fill(card);
    card.Child("fill")->graphic->color = Fade(VeilC, 0.95f);
    TxtAt(card, "kicker", TL, {16, -13}, {250, 12}, hud.fType, 9.5f, Breath, L::T("Your first duel"), 8, true);
    Fit(TxtAt(card, "line", TL, {16, -30}, {256, 16}, hud.fTextB, 12.5f, Ink,
              L::T("Out-destroy it in a 60-second rampage.")),
        0.7f);
    ui.tReward = &TxtAt(card, "reward", TL, {16, -49}, {256, 14}, hud.fTextB, 11, Money);
    Fit(*ui.tReward, 0.7f);

    ui.gift = &Rect::Make("giftrow", card).Place(TL, TL, {16, -66}, {256, 14});
    Icon(*ui.gift, Ic::Rocket, 14, Breath, {0, 0.5f}, {7, 0}, false);
    Fit(TxtAt(*ui.gift, "t", TL, {18, 0}, {238, 14}, hud.fTextB, 11, Breath,
              L::T("Your third duel unlocks Spine rockets")),
        0.7f);

    Primary(hud.Btn(card, L::T("Duel now"), BL, {14, 12}, {160, 42}, hud.fBlack, 21, 6, [this] { Accept(); }));
    hud.Btn(card, L::T("Later"), BR, {-14, 12}, {84, 30}, hud.fXBold, 12, 6, [this] { Later(); });
}

static std::string RivalLine(const DuelRec* rival) {
    if (!rival) return L::T("Bot kaiju");
    const std::string name = rival->synthetic ? L::T("Bot kaiju") : rival->name.empty() ? L::T("Kaiju") : rival->name;
    return L::F("{0} · {1} · Power {2}", name, Duel::LeagueName(Duel::LeagueOfRun(rival)), rival->Power());
}

static std::string RewardLine(const DuelRec* rival) {
    const int rp = Duel::WinFromHere(Duel::Underdog(rival) + 30);
    const int coins = Duel::Pay(Duel::League()) * (Duel::FirstWinToday() ? 2 : 1);
    if (!Chests::CanTakeMore()) return L::F("Win: +{0} RP · {1:N0} coins", rp, coins);
    return L::F("Win: +{0} RP · {1:N0} coins · {2}", rp, coins,
                L::T(Chests::NAMES[static_cast<int>(Chests::NextWin())]));
}

// 0 to 1 in so many seconds.
static float In(float t, float from, float seconds) { return M3::SmoothStep(from, from + seconds, t); }

void RivalShow::AnimateScreen(float up) {
    const float bar = 0.1f * ui.root->Size().y * Ease::OutC(M3::Clamp01(t / 0.35f)) * up;
    ui.top->size.y = ui.bottom->size.y = bar;
    const float since = hud.uiNow - flashT, flash = since < 0.6f ? std::exp(-6 * since) : 0;
    ui.veil->color.a = up * (0.22f * flash + 0.4532486f * In(t, 0, 0.5f));
    const float glow = t < SLAM ? 0.32f + 0.12f * std::sin(7 * t) : 0.2f;
    ui.edge->color.a = up * std::min(1.0f, 0.35f * flash + glow * In(t, 0, 0.4f));
    if (t > 0.15f && t < SLAM)
        ui.alarm->alpha = up * (std::fmod(t - 0.15f, 0.6f) < 0.4f ? 1 : 0.28f);
    else
        ui.alarm->alpha = Ease::Toward(ui.alarm->alpha, 0, 4 * hud.uiDt);
}

void RivalShow::AnimateTitles(float up) {
    ui.rival->alpha = up * In(t, ROAR, 0.3f);
    ui.tName->rect.scale = Vec2(1.1f - 0.1f * Ease::OutC(M3::Clamp01((t - ROAR) / 0.6f)));
    ui.rule->size.x = 200 * Ease::OutC(M3::Clamp01(2 * (t - 2.5f)));
    ui.tSub->rect.alpha = In(t, 2.8f, 0.4f);
    ui.title->alpha = up * In(t, SLAM, 0.06f);
    ui.title->scale = Vec2(Punch(t - SLAM, 1.9f));
    ui.stamp->alpha = up * In(t, STAMP, 0.05f);
    ui.stamp->scale = Vec2(Punch(t - STAMP, 2.3f));
    ui.choice->alpha = up * In(t, CARD, 0.3f);
    ui.choice->takesTaps = card && leaveT < 0;
    ui.choice->position = {ui.choiceX, 52 - 26 * (1 - Ease::OutC(M3::Clamp01((t - CARD) / 0.35f)))};
}

void RivalShow::Build() {
    BuildScreen();
    BuildTitles();
    BuildRivalCard();
    BuildChoice();
}

void RivalShow::Lay(bool portrait) {
    ui.portrait = portrait;
    ui.tTitle->size = portrait ? 34 : 66;
    ui.tName->size = portrait ? 46 : 60;
    const Vec2 high(0.5f, portrait ? 0.72f : 0.75f);
    ui.title->Place(high, MID, {0, 0}, portrait ? Vec2(380, 56) : Vec2(760, 84));
    ui.stamp->Place(high, MID, {0, portrait ? -48 : -56}, portrait ? Vec2(190, 38) : Vec2(236, 44));
    ui.rival->Place(BL, BL, portrait ? Vec2(20, 214) : Vec2(34, 52), portrait ? Vec2(350, 106) : Vec2(520, 116));
    ui.choiceX = portrait ? 0 : -30;
    const Vec2 corner = portrait ? BC : BR;
    ui.choice->Place(corner, corner, {ui.choiceX, 52}, {portrait ? 330.0f : 286.0f, 142});
}

void RivalShow::FillTexts() {
    const MapKaiju& figure = *hud.map.world->rival;
    ui.tName->text = figure.skin ? L::T(figure.skin->name) : L::T("Kaiju");
    ui.tSub->text = RivalLine(rival.get());
    ui.tReward->text = RewardLine(rival.get());
    ui.gift->active = !AddOns::AnyEarned() && Duel::Played() < 3;
}

void RivalShow::Animate() {
    MapScreen& m = hud.map;
    const float left = leaveT >= 0 ? In(t, leaveT, 0.5f) : 0;
    m.pins.layer->alpha = m.safe->alpha = std::max(left, 1 - In(t, 0, 0.3f));

    const Rect& area = *m.safe;
    ui.safe->anchorMin = area.anchorMin;
    ui.safe->anchorMax = area.anchorMax;
    ui.safe->position = area.position;
    ui.safe->size = area.size;
    ui.safe->scale = area.scale;
    if (ui.portrait != hud.Portrait()) Lay(hud.Portrait());
    AnimateScreen(1 - left);
    AnimateTitles(1 - left);
}

}  // namespace vantorel
