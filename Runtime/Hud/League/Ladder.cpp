#include <string>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static constexpr int TITAN = LeagueStrip::LEAGUES - 1;

// Building ------------------------------------------------------------------------------------------------------------

LadderScreen::Row LadderScreen::BuildRow(Rect& safe, int league) {
    const auto n = static_cast<float>(league);
    Rect& row = Rect::Make("league " + std::to_string(league), safe);
    row.Place(TL, TL, {14, -74 - (ROW_H + ROW_GAP) * (TITAN - n)}, {ROW_W, ROW_H});
    Row r{.plate = &Img(row, plate, White, true, true)};
    row.MakeButton([this, league] { Preview(league, true); });

    const bool top = league == TITAN;
    r.icon = Icon(row, top ? Ic::Crown : Ic::Skyline, 2.4f * n + 14, Breath, {0, 0.5f}, {22, 0}, false).icon;
    r.name = &Fit(TxtAt(row, "name", TL, {42, -4}, {110, 22}, hud.fBlack, top ? 21 : 18, Ink,
                        L::T(Duel::LEAGUES[league].name), 0.5f),
                  0.7f);
    r.need = &Fit(TxtAt(row, "need", TL, {43, -26}, {116, 12}, hud.fText, 9, InkDim), 0.7f);
    r.pay = &DuelView::Shrinking(TxtAt(row, "pay", TL, {160, -6}, {254, 13}, hud.fTextB, 9.5f, Ink), 7);
    r.kaiju = &DuelView::Shrinking(TxtAt(row, "kaiju", TL, {160, -23}, {254, 13}, hud.fText, 9.5f, Money), 7);
    r.check = Icon(row, Ic::Check, 11, Breath, TL, {33, -31}, false).icon->rect.Parent();
    r.barFill = &Bar(row, "bar", BL, {42, 2}, {370, 3});
    r.bar = r.barFill->Parent();
    return r;
}

void LadderScreen::Build() {
    card = &hud.cards.Full("ladder", true, {450, 390});
    card->active = false;
    hud.cards.OnBack(*card, [this] { Close(); });
    shade.Take(hud, *card);
    Rect& safe = *(sheet = &Rect::Make("sheet", *card->Child("safe")));
    Fit(TxtAt(safe, "kick", TL, {16, -11}, {300, 12}, hud.fType, 9, Breath, L::T("Rampage leagues"), 10, true), 0.7f);
    Below(Fit(TxtAt(safe, "title", TL, {14, -21}, {330, 34}, hud.fBlack, 31, Ink, L::T("The climb to Titan"), 0.5f),
              0.6f));
    tSub = &Fit(TxtAt(safe, "sub", TL, {16, -57}, {420, 14}, hud.fText, 10, InkDim), 0.7f);
    Button& back = hud.Btn(safe, L::T("Back"), TL, {352, -14}, {84, 32}, hud.fXBold, 14, 6, [this] { Close(); });
    LabelOf(back)->color = Ink;
    hud.BtnIcon(back, Ic::Back, 13, Ink, 10);
    for (int n = 0; n < LeagueStrip::LEAGUES; ++n) rows[n] = BuildRow(safe, n);
    tPreview =
        &DuelView::Shrinking(TxtAt(safe, "preview", BR, {-24, 18}, {340, 16}, hud.fXBold, 13, Ink, "", 2, true), 8);
    if (hud.matCallout) tPreview->material = hud.matCallout;
    tSub->material = hud.matText;
    Lay();
}

void LadderScreen::Lay() const {
    if (!card) return;
    const bool tall = hud.Portrait();
    const float part = 364 / card->Child("safe")->size.y;
    sheet->Stretch();
    if (tall) sheet->anchorMax.y = part;
    shade.Lay(hud, part);
    if (tall)
        tPreview->rect.Place(TC, BC, {0, 8}, {420, 16});
    else
        tPreview->rect.Place(BR, BR, {-24, 18}, {340, 16});
    tPreview->align = tall ? Align::Bottom : Align::BottomRight;
    Ground(*tPreview);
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

void LadderScreen::Refresh() const {
    const int current = Duel::League(), best = Duel::BestEver();
    tSub->text =
        L::F("Win duels for points. A league you reach is yours till the season ends: {0}.", Season::LeftText());
    Ground(*tSub);
    Ground(*tPreview);
    for (int n = 0; n < LeagueStrip::LEAGUES; ++n) {
        const Row& row = rows[n];
        const SkinDef* way = Skins::LeagueWayFor(n, Season::Id());
        row.need->text = NeedText(n, current);
        row.pay->text =
            L::F("{0} coins a win · season's end: {1}", Duel::Pay(n),
                 Duel::CrateWords(Season::REWARD_CHEST[n], Season::REWARD_COINS[n], Season::REWARD_GEMS[n]));
        row.kaiju->text = KaijuText(n, way);
        row.kaiju->color = n > 0 && (best < n || way) ? Breath : InkFaint;
        const bool far = n > current && n != TITAN;
        row.name->color = far ? InkDim : Ink;
        row.icon->color = far ? InkFaint : Breath;
        row.check->active = n < current;
        row.bar->active = n == current && n != TITAN;
        row.barFill->size.x = 370 * LeagueStrip::Fraction(Duel::RP(), current);
        row.plate->color = {n == preview ? 0.62f : n == current ? 0.8f : 1, 1, 1};
    }
}

// The kaiju behind the card -------------------------------------------------------------------------------------------

void LadderScreen::Preview(int league, bool roar) {
    preview = sim.kaiju.MarkPreview = league;
    const SkinDef* way = Skins::LeagueWayFor(league, Season::Id());
    sim.kaiju.SetSkin(way ? way : &Skins::Worn());
    if (roar) {
        sim.kaiju.Roar(0.8f, 1.2f);
        sim.sound.Sfx("roar", 0.5f);
        Haptics::Impact(0.4f);
    }
    tPreview->text = way ? L::F("{0} · {1}'s kaiju · earned, never sold", L::T(way->name), Duel::LeagueName(league))
                         : MarkLine(league);
    Refresh();
}

static void NoteSeen() {
    if (Store::Int(LadderScreen::K_SEEN, 0) != 1) {
        Store::SetInt(LadderScreen::K_SEEN, 1);
        Store::Save();
    }
    Telemetry::Event("ladder_open", {{"league", Duel::League()}, {"rp", Duel::RP()}});
}

void LadderScreen::Open() {
    if (hud.At(Menu::Ladder) || sim.G.state != GS::Title || sim.warmFrames > 0 || sim.duel.InDuel()) return;
    if (!card) Build();
    card->active = true;
    card->SetLast();
    hud.Go(Menu::Ladder);
    sim.kaiju.SkinView(true);
    NoteSeen();
    Preview(TITAN, false);
}

void LadderScreen::Hide() {
    card->active = false;
    sim.kaiju.MarkPreview = -1;
}

void LadderScreen::Close() {
    if (!hud.At(Menu::Ladder)) return;
    hud.Go(Menu::None);
    sim.kaiju.SetSkin(&Skins::Worn());
    if (!Hud::HomeIsMap) hud.hub.Open();  // the kaiju keeps its pose
    sim.kaiju.SkinView(hud.At(Menu::Hub));
}

// On the hub ----------------------------------------------------------------------------------------------------------

// By itself only once, after the first duel.
void LadderScreen::MaybeOpen() {
    if (!hud.At(Menu::Hub) || hud.hub.PopUp() || hud.hub.Covered()) return;
    if (Duel::Open() && Duel::Played() > 0 && Store::Int(K_SEEN, 0) != 1) Open();
}

void LadderScreen::MaybeFirstReach() {
    if (!hud.At(Menu::Hub) || hud.hub.PopUp() || hud.hub.Covered() || Duel::League() <= Duel::BestEver()) return;
    const Duel::FirstReach first = Duel::GrantFirstReach(Duel::League());
    if (first.any)
        hud.reveal.Show(first.crate, L::F("First time in {0} · +{1} gems", Duel::LeagueName(first.league), first.gems));
}

}  // namespace vantorel
