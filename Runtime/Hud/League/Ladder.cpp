#include <string>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr int TITAN = LeagueStrip::LEAGUES - 1;

static void LadderPreview(Hud& hud, int league, bool roar);

// Building ------------------------------------------------------------------------------------------------------------

static LadderScreen::LRow BuildRow(Hud& hud, Rect& safe, int league) {
    using S = LadderScreen;
    const auto n = static_cast<float>(league);
    Rect& row = Rect::Make("league " + std::to_string(league), safe);
    row.Place(K::TL, K::TL, {14, -74 - (S::LROW_H + S::LROW_GAP) * (TITAN - n)}, {S::LROW_W, S::LROW_H});
    S::LRow r{.plate = &K::Img(row, K::plate, K::White, true, true)};
    row.MakeButton([&hud, league] { LadderPreview(hud, league, true); });

    const bool top = league == TITAN;
    r.icon =
        K::Icon(row, top ? K::Ic::Crown : K::Ic::Skyline, 2.4f * n + 14, K::Breath, {0, 0.5f}, {22, 0}, false).icon;
    r.name = &K::Fit(K::TxtAt(row, "name", K::TL, {42, -4}, {110, 22}, hud.fBlack, top ? 21 : 18, K::Ink,
                              L::T(Duel::LEAGUES[league].name), 0.5f),
                     0.7f);
    r.need = &K::Fit(K::TxtAt(row, "need", K::TL, {43, -26}, {116, 12}, hud.fText, 9, K::InkDim), 0.7f);
    r.pay = &DuelView::Shrinking(K::TxtAt(row, "pay", K::TL, {160, -6}, {254, 13}, hud.fTextB, 9.5f, K::Ink), 7);
    r.kaiju = &DuelView::Shrinking(K::TxtAt(row, "kaiju", K::TL, {160, -23}, {254, 13}, hud.fText, 9.5f, K::Money), 7);
    r.check = K::Icon(row, K::Ic::Check, 11, K::Breath, K::TL, {33, -31}, false).icon->rect.Parent();
    r.barFill = &K::Bar(row, "bar", K::BL, {42, 2}, {370, 3});
    r.bar = r.barFill->Parent();
    return r;
}

static void BuildLadder(Hud& hud) {
    hud.ladder = std::make_shared<LadderScreen>();
    LadderScreen& s = *hud.ladder;
    hud.ladderCard = &hud.Screen("ladder", true, {450, 390});
    hud.ladderCard->active = false;
    s.shade.Take(hud, *hud.ladderCard);
    Rect& safe = *(s.sheet = &Rect::Make("sheet", *hud.ladderCard->Child("safe")));
    K::Fit(
        K::TxtAt(safe, "kick", K::TL, {16, -11}, {300, 12}, hud.fType, 9, K::Breath, L::T("Rampage leagues"), 10, true),
        0.7f);
    K::Below(K::Fit(
        K::TxtAt(safe, "title", K::TL, {14, -21}, {330, 34}, hud.fBlack, 31, K::Ink, L::T("The climb to Titan"), 0.5f),
        0.6f));
    s.tLadSub = &K::Fit(K::TxtAt(safe, "sub", K::TL, {16, -57}, {420, 14}, hud.fText, 10, K::InkDim), 0.7f);
    Button& back =
        hud.Btn(safe, L::T("Back"), K::TL, {352, -14}, {84, 32}, hud.fXBold, 14, 6, [&hud] { hud.ShowLadder(false); });
    K::LabelOf(back)->color = K::Ink;
    hud.BtnIcon(back, K::Ic::Back, 13, K::Ink, 10);
    for (int n = 0; n < LeagueStrip::LEAGUES; ++n) s.lRows[n] = BuildRow(hud, safe, n);
    s.tLadPreview = &DuelView::Shrinking(
        K::TxtAt(safe, "preview", K::BR, {-24, 18}, {340, 16}, hud.fXBold, 13, K::Ink, "", 2, true), 8);
    if (hud.matCallout) s.tLadPreview->material = hud.matCallout;
    s.tLadSub->material = hud.matText;
    LayLadder(hud);
}

void LayLadder(const Hud& hud) {
    if (!hud.ladder) return;
    const LadderScreen& s = *hud.ladder;
    const bool tall = hud.Portrait();
    const float part = 364 / hud.ladderCard->Child("safe")->size.y;
    s.sheet->Stretch();
    if (tall) s.sheet->anchorMax.y = part;
    s.shade.Lay(hud, part);
    if (tall)
        s.tLadPreview->rect.Place(K::TC, K::BC, {0, 8}, {420, 16});
    else
        s.tLadPreview->rect.Place(K::BR, K::BR, {-24, 18}, {340, 16});
    s.tLadPreview->align = tall ? Align::Bottom : Align::BottomRight;
    K::Ground(*s.tLadPreview);
}

// Texts ---------------------------------------------------------------------------------------------------------------

// What a league without a skin of its own does to the player's kaiju.
static std::string MarkLine(int league) {
    return L::F(league <= 1   ? L::N("{0}: your kaiju as it is")
                : league == 2 ? L::N("{0}: its crystals hold a charge")
                : league == 3 ? L::N("{0}: embers rise off it; its outline glows")
                : league == 4 ? L::N("{0}: it burns: flames along its spine")
                              : L::N("{0}: a blaze: molten crystals, burning eyes"),
                Duel::LeagueName(league));
}

static std::string NeedText(int league, int current) {
    if (league == current) return L::F("<color=#7df0ff>You: {0:N0} RP</color>", Duel::RP());
    if (league == 0) return L::T("Where every kaiju starts");
    const int rp = Duel::LeagueRP(league), need = Duel::Need(league);
    return need > 0 ? L::F("{0:N0} RP · Power {1}", rp, need) : L::F("{0:N0} RP", rp);
}

static std::string KaijuText(int league, const SkinDef* way) {
    const bool first = Duel::BestEver() < league;
    std::string text = league == 0 ? L::T("Your kaiju as it is")
                       : first     ? L::F("First time: {0}", Duel::FirstReachWords(league))
                                   : L::T("First-time reward: had");
    if (!way) return text;
    const std::string name = L::T(way->name);
    return text + (Skins::HasLeagueWay(way) ? " · " + L::F("{0}: yours", name) : " + " + name);
}

static void RefreshLadder(const LadderScreen& s) {
    const int current = Duel::League(), best = Duel::BestEver();
    s.tLadSub->text =
        L::F("Win duels for points. A league you reach is yours till the season ends: {0}.", Season::LeftText());
    K::Ground(*s.tLadSub);
    K::Ground(*s.tLadPreview);
    for (int n = 0; n < LeagueStrip::LEAGUES; ++n) {
        const LadderScreen::LRow& row = s.lRows[n];
        const SkinDef* way = Skins::LeagueWayFor(n, Season::Id());
        row.need->text = NeedText(n, current);
        row.pay->text =
            L::F("{0} coins a win · season's end: {1}", Duel::Pay(n),
                 Duel::CrateWords(Season::REWARD_CHEST[n], Season::REWARD_COINS[n], Season::REWARD_GEMS[n]));
        row.kaiju->text = KaijuText(n, way);
        row.kaiju->color = n > 0 && (best < n || way) ? K::Breath : K::InkFaint;
        const bool far = n > current && n != TITAN;
        row.name->color = far ? K::InkDim : K::Ink;
        row.icon->color = far ? K::InkFaint : K::Breath;
        row.check->active = n < current;
        row.bar->active = n == current && n != TITAN;
        row.barFill->size.x = 370 * LeagueStrip::LeagueFrac(Duel::RP(), current);
        row.plate->color = {n == s.ladPreview ? 0.62f : n == current ? 0.8f : 1, 1, 1};
    }
}

// The kaiju behind the card -------------------------------------------------------------------------------------------

static void LadderPreview(Hud& hud, int league, bool roar) {
    LadderScreen& s = *hud.ladder;
    s.ladPreview = hud.sim.kaiju.MarkPreview = league;
    const SkinDef* way = Skins::LeagueWayFor(league, Season::Id());
    hud.sim.kaiju.SetSkin(way ? way : &Skins::Worn());
    if (roar) {
        hud.sim.kaiju.Roar(0.8f, 1.2f);
        hud.sim.sound.Sfx("roar", 0.5f);
        Haptics::Impact(0.4f);
    }
    s.tLadPreview->text =
        way ? L::F("{0} · {1}'s kaiju · earned, never sold", L::T(way->name), Duel::LeagueName(league))
            : MarkLine(league);
    RefreshLadder(s);
}

static void NoteSeen() {
    if (Store::Int(LadderScreen::K_LADDER_SEEN, 0) != 1) {
        Store::SetInt(LadderScreen::K_LADDER_SEEN, 1);
        Store::Save();
    }
    Telemetry::Event("ladder_open", {{"league", Duel::League()}, {"rp", Duel::RP()}});
}

void Hud::ShowLadder(bool on) {
    if (on && (sim.G.state != GS::Title || sim.warmFrames > 0 || sim.duel.InDuel())) return;
    if (on && !ladderCard) BuildLadder(*this);
    if (!ladderCard || ladderCard->active == on) return;
    ladderCard->active = on;
    if (on) {
        ladderCard->SetLast();
        if (hubOpen) ShowHub(false);
        sim.kaiju.SkinView(true);
        NoteSeen();
        LadderPreview(*this, TITAN, false);
    } else {
        sim.kaiju.MarkPreview = -1;
        sim.kaiju.SetSkin(&Skins::Worn());
        if (!HomeIsMap) ShowHub(true);  // the kaiju keeps its pose
        sim.kaiju.SkinView(hubOpen);
    }
}

bool Hud::LadderOpen() const { return ladderCard && ladderCard->active; }

// On the hub ----------------------------------------------------------------------------------------------------------

// By itself only once, after the first duel.
void Hud::MaybeLadder() {
    if (!hubOpen || LadderOpen() || HubPopUp() || HubCovered()) return;
    if (Duel::Open() && Duel::Played() > 0 && Store::Int(LadderScreen::K_LADDER_SEEN, 0) != 1) ShowLadder(true);
}

void Hud::MaybeFirstReach() {
    if (!hubOpen || LadderOpen() || HubPopUp() || HubCovered() || Duel::League() <= Duel::BestEver()) return;
    const Duel::FirstReach first = Duel::GrantFirstReach(Duel::League());
    if (first.any)
        ShowReveal(first.crate, L::F("First time in {0} · +{1} gems", Duel::LeagueName(first.league), first.gems));
}

}  // namespace vantorel
