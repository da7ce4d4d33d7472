// Where the player stands after a duel, and what a promotion brings.
#include <algorithm>
#include <vector>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/SkinDef.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// The league's row ----------------------------------------------------------------------------------------------------

void DuelEndView::BuildLeagueRow() {
    leagueRow = &Box(*inner, "league", 20);
    Rect& name = Rect::Make("l", *leagueRow).Place(TL, TL, {0, 0}, {116, 18});
    tLeague = &DuelView::Shrinking(Txt(name, hud.fXBold, 13, Ink, "", Align::Left), 8);
    strip = LeagueStrip::Build(*leagueRow, {120, -6}, 92, 7, true);
    tPoints = &DuelView::Shrinking(Txt(Rect::Make("n", *leagueRow), hud.fTextB, 12, Money, "", Align::Left), 8);
    tPoints->material = hud.matTextB;
}

// The change, and what is still missing for the next league.
static std::string PointsLine(const Duel::Outcome& o) {
    const int league = Duel::League(), next = league + 1, rp = Duel::RP();
    auto name = [](int of) { return L::T(Duel::LeagueAt(of).name); };
    const std::string sign = o.rp > 0 ? "+" : "";
    if (o.held) return L::F("{0} RP · {1} now · {2} is safe this season", o.rp, rp, name(league));
    if (o.stopped > 0)
        return L::F("{0}{1} RP · {2} now · {3} needs Power {4}", sign, o.rp, rp, name(o.stopped),
                    Duel::Need(o.stopped));
    if (next >= LeagueStrip::LEAGUES) return L::F("{0}{1} RP · {2} now · the top league", sign, o.rp, rp);
    const int more = Duel::LeagueRP(next) - rp;
    if (Duel::PowerFor(next)) return L::F("{0}{1} RP · {2} now · {3:0} more for {4}", sign, o.rp, rp, more, name(next));
    return L::F("{0}{1} RP · {2} now · {3:0} more for {4}, and Power {5}", sign, o.rp, rp, more, name(next),
                Duel::Need(next));
}

void DuelEndView::ShowLeagueRow() {
    const Duel::Outcome& o = Duel::LastOutcome;
    leagueRow->active = o.rival && !o.own;
    if (!leagueRow->active) return;
    const int league = Duel::League();
    const bool again = kind == Kind::Again;
    leagueTo = LeagueStrip::Fraction(Duel::RP(), league);
    leagueFrom = again ? leagueTo : o.promoted ? 0 : LeagueStrip::Fraction(Duel::RP() - o.rp, league);
    leagueT = again ? -1 : 0;
    leagueColor = o.rp < 0 ? Alarm : Breath;
    LeagueStrip::Set(strip, league, leagueFrom, leagueColor);
    tLeague->text = Duel::LeagueName(league);
    tPoints->text = PointsLine(o);
    tPoints->color = o.rp < 0 ? Alarm : Money;
}

// Rests for a moment, then fills.
void DuelEndView::UpdateLeagueRow(float udt) {
    if (leagueT < 0 || !leagueRow->active) return;
    leagueT += udt;
    LeagueStrip::Set(strip, Duel::League(), M3::Lerp(leagueFrom, leagueTo, M3::SmoothStep(0.7f, 1.6f, leagueT)),
                     leagueColor);
    if (leagueT > 1.7f) leagueT = -1;
}

// What follows on the result ------------------------------------------------------------------------------------------

void DuelEndView::ArmMoments() {
    const Duel::Outcome& o = Duel::LastOutcome;
    momentT = 0;
    promotion = o.promoted ? o.league : 0;
    promotionSlot = o.slotOpened;
    firstReach = o.promoted && o.first.any;
    if (o.streakChest) hud.reveal.Show(o.streakContents, L::T("Win streak bonus"));
}

void DuelEndView::UpdateMoments(float udt) {
    if (momentT < 0) return;
    momentT += udt;
    const bool busy = hud.reveal.IsOpen() || (promoCard && promoCard->active);
    if (momentT < 1 || busy) return;
    if (int league = std::exchange(promotion, 0); league > 0) return ShowPromotion(league);
    if (std::exchange(firstReach, false)) {
        const Duel::FirstReach& first = Duel::LastOutcome.first;
        return hud.reveal.Show(first.crate, L::F("First time in {0}", Duel::LeagueName(first.league)));
    }
    momentT = -1;
    if (Duel::LastOutcome.chest) hud.reminder.AskForCrate();
}

// The promotion -------------------------------------------------------------------------------------------------------

static std::string SeasonLine(int league) {
    const auto i = static_cast<size_t>(std::clamp(league, 0, 5)), j = static_cast<size_t>(std::clamp(league - 1, 0, 5));
    const int gems = Season::REWARD_GEMS[i], coins = Season::REWARD_COINS[i];
    const bool better = Season::REWARD_CHEST[i] != Season::REWARD_CHEST[j] || gems > Season::REWARD_GEMS[j] ||
                        coins > Season::REWARD_COINS[j];
    if (!better) return {};
    const std::string crate = L::T(Chests::NAMES[static_cast<size_t>(Season::REWARD_CHEST[i])]);
    if (gems > 0 && coins > 0) return L::F("At the season's end: a {0}, {1} gems, {2:N0} coins", crate, gems, coins);
    if (gems > 0) return L::F("At the season's end: a {0}, {1} gems", crate, gems);
    if (coins > 0) return L::F("At the season's end: a {0}, {1:N0} coins", crate, coins);
    return L::F("At the season's end: a {0}", crate);
}

static std::vector<std::string> PromotionLines(int lg, int slotOpened, const SkinDef* way,
                                               const Duel::FirstReach& first) {
    std::vector<std::string> lines;
    if (way)
        lines.push_back(L::F("<color=#7df0ff>Earned: {0}, {1}'s kaiju. Wear it from the Kaiju card</color>",
                             L::T(way->name), Duel::LeagueName(way->league)));
    if (first.any)
        lines.push_back(L::F("<color=#7df0ff>First time here: a {0} ({1:N0} coins, {2} parts) and {3} gems</color>",
                             L::T(Chests::NAMES[static_cast<size_t>(std::max(0, first.crate.kind))]),
                             first.crate.coins + first.coins, first.crate.parts, first.gems));
    lines.push_back(L::F("A win pays {0:N0} coins (was {1:N0})", Duel::Pay(lg), Duel::Pay(lg - 1)));
    if (Duel::Cap(lg - 1) < Duel::Cap(lg))
        lines.push_back(
            L::F("Your upgrades count up to level {0} in duels (was {1})", Duel::Cap(lg), Duel::Cap(lg - 1)));
    if (slotOpened > 0) lines.push_back(L::F("Add-on slot {0} is open: wear another add-on", slotOpened));
    if (std::string season = SeasonLine(lg); !season.empty()) lines.push_back(season);
    lines.push_back(L::T("It's yours till the season ends, win or lose"));
    if (lg + 1 < LeagueStrip::LEAGUES && Duel::Need(lg + 1) > 0)
        lines.push_back(L::F("Next, {0}: {1:N0} RP and Power {2} (yours: {3})", Duel::LeagueName(lg + 1),
                             Duel::LeagueRP(lg + 1), Duel::Need(lg + 1), Duel::MyPower(lg + 1)));
    return lines;
}

void DuelEndView::BuildPromotion() {
    Rect& panel = hud.cards.Modal("promotion", 0.88f, {450, 316});
    promoCard = panel.Parent();
    Icon(panel, Ic::Podium, 58, Breath, TL, {54, -62}, false);
    auto text = [&](const char* name, Vec2 pos, Vec2 size, const FontRef& font, float em) -> Label& {
        return DuelView::Shrinking(Txt(Rect::Make(name, panel).Place(TL, TL, pos, size), font, em, Ink), 0.6f * em);
    };
    Label& kick = text("kick", {104, -18}, {320, 13}, hud.fType, 9.5f);
    kick.text = L::T("Promoted");
    kick.color = Breath;
    kick.upper = true;
    tPromoName = &text("name", {103, -32}, {330, 36}, hud.fBlack, 30);
    promoStrip = LeagueStrip::Build(panel, {105, -72}, 236, 6, true);
    tPromoLines = &text("lines", {104, -88}, {326, 164}, hud.fTextB, 12.5f);
    tPromoLines->wrap = true;
    tPromoLines->lineSpacing = 10;
    CardGreat(hud, panel, L::T("Great"), 120, [this] { promoCard->active = false; });
    Button& leagues = hud.Btn(panel, L::T("All leagues"), BR, {-152, 18}, {128, 42}, hud.fXBold, 15, 6,
                              [this] { DuelWays::Press(hud, DuelPress::Leagues); });
    Plain(leagues, Ink);
}

void DuelEndView::ShowPromotion(int league) {
    if (!promoCard) BuildPromotion();
    const Duel::Outcome& o = Duel::LastOutcome;
    tPromoName->text = Duel::LeagueName(league);
    LeagueStrip::Set(promoStrip, league, 0);
    tPromoLines->text.clear();
    for (const std::string& line : PromotionLines(league, promotionSlot, o.earnedWay, o.first))
        tPromoLines->text += (tPromoLines->text.empty() ? "" : "\n") + line;
    promoCard->SetLast();
    promoCard->active = true;
    sim.sound.Sfx("unlock", 0.9f);
    sim.kaiju.Roar(0.8f, 1.05f);
    Haptics::Impact(0.7f);
}

}  // namespace vantorel
