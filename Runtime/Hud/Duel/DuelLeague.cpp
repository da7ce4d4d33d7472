// Where the player stands after a duel, and what follows on its result.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/PromotionCard.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Sim/Sim.h"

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
    const bool busy = hud.reveal.IsOpen() || hud.promotion.IsOpen();
    if (momentT < 1 || busy) return;
    if (int league = std::exchange(promotion, 0); league > 0) return hud.promotion.Show(league, promotionSlot);
    if (std::exchange(firstReach, false)) {
        const Duel::FirstReach& first = Duel::LastOutcome.first;
        return hud.reveal.Show(first.crate, L::F("First time in {0}", Duel::LeagueName(first.league)));
    }
    momentT = -1;
    if (Duel::LastOutcome.chest) hud.reminder.AskForCrate();
}

}  // namespace vantorel
