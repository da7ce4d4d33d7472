#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/SkinDef.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void WinView::BuildWin() {
    winCard = &hud.Card("win", winInner);
    winCard->active = false;
    Rect& c = *winInner;
    Fit(Row(c, hud.fType, 10, Violet, L::T("Portal reached · city beaten"), 10, true), 0.7f);
    Rect& city = Rect::Make("row", Box(c, "city", 52));
    city.Stretch();
    tWinCity = &Txt(city, hud.fBlack, 56, Ink, "", Align::BottomLeft, 0.5f);
    tWinCity->autoSize = true;
    tWinCity->smallest = 24;
    Rect& stars = Box(c, "stars", 32);
    for (int i = 0; i < 3; ++i) {
        Rect& s = Rect::Make("s", stars).Place(BL, MID, {15 + 36 * static_cast<float>(i), 16}, {30, 30});
        winStar[i] = &Img(s, starOff, StarDim);
    }
    Rect& count = Rect::Make("t", stars).Place(BL, BL, {120, 5}, {260, 22});
    tWinStars = &Fit(Txt(count, hud.fXBold, 17, Glint, "", Align::BottomLeft, 4, true), 0.6f);
    Rect& goals = Box(c, "goals", 51);
    for (int i = 0; i < 3; ++i) winGoals[i] = GoalLine::Row(hud, goals, i, 420, 11);
    Rect& final = Box(c, "final", 32);
    tWinM =
        &Txt(Rect::Make("m", final).Place(BL, BL, {0, 0}, {160, 32}), hud.fXBold, 30, Ink, "M 0.0", Align::BottomLeft);
    tWinD =
        &Txt(Rect::Make("d", final).Place(BL, BL, {120, 2}, {200, 26}), hud.fXBold, 24, Money, "$0", Align::BottomLeft);
    tWinStats = &Fit(Row(c, hud.fText, 11, InkDim, ""), 0.6f);
    tWinNote = &Row(c, hud.fXBold, 17, Violet, "", 4, true, true);
    Rect& row = Box(c, "btns", 46);
    winBtns.push_back(hud.RowBtn(row, L::T("Continue"), true, [this] { WinContinue(); }));
    hud.BtnIcon(*winBtns.back().node->button, Ic::Play, 16, OnBreath, 14);
    winBtns.push_back(hud.RowBtn(row, L::Tc("again", "Replay"), false, [this] {
        if (sim.G.state == GS::Won && !Ads::Showing() && hud.frozen.stage == 0) sim.StartGame(false);
    }));
    hud.BtnIcon(*winBtns.back().node->button, Ic::Again, 17, Ink, 13);
}

void WinView::WinEnded() {
    Ads::PlayEnded(false, true);
    if (sim.G.state == GS::Won) ShowWin();
}

void WinView::FillGoals(int stars, int before) {
    const CityDef& def = City::Cities()[std::clamp(Level::CityIndex, 0, static_cast<int>(City::Cities().size()) - 1)];
    const std::string texts[] = {def.boss != BossKind::None
                                     ? L::F("Beat the {0}, reach the portal", Bosses::BossName(def.boss))
                                     : L::T("Reach the portal"),
                                 def.challenge.Text(), def.bar.Text()};
    for (int i = 0; i < 3; ++i) {
        const bool now = stars >> i & 1, old = before >> i & 1;
        winGoals[i].text->text = texts[i];
        winGoals[i].text->color = now ? Ink : InkDim;
        winGoals[i].star->sprite = now || old ? starOn : starOff;
        winGoals[i].star->color = now ? Glint : old ? StarOld : StarDim;
    }
}

void WinView::ShowWin() {
    const int city = Level::CityIndex, stars = sim.portal.VictoryStars, before = sim.portal.VictoryPrevStars;
    tWinCity->text = Progress::Name(city);
    winNew = stars & ~before;
    const int fresh = Progress::Count(winNew);
    tWinStars->text = fresh == 0   ? L::F("{0} of 3 stars", Progress::Count(stars | before))
                      : fresh == 1 ? L::T("New star")
                                   : L::F("{0} new stars", fresh);
    GoalLine::ShowStars(winStar, before);
    FillGoals(stars, before);

    const GState& G = sim.G;
    tWinM->text = "M " + Score::VantText(Score::VantOf(G.damage));
    tWinD->text = Score::Money(G.damage);
    tWinD->rect.position = {tWinM->PreferredWidth() + 14, 2};
    tWinStats->text = L::F(
        "<color=#eef4f7><b>{0}</b></color> leveled   <color=#eef4f7><b>{1}</b></color> units   "
        "<color=#eef4f7><b>{2}</b></color>   best <color=#eef4f7><b>M {3}</b></color>",
        G.leveled, G.kills, Score::Clock(sim.goals.EscapeAt >= 0 ? sim.goals.EscapeAt : G.t),
        Score::VantText(Progress::Best(city)));
    if (sim.goals.CoinsThisRun > 0)
        tWinStats->text += "   " + L::F("<color=#9cf3ff><b>+{0:N0}</b> coins</color>", sim.goals.CoinsThisRun);
    ShowWinNext();
    EndView::CountRun();

    winShownAt = hud.uiNow;
    winCard->alpha = 0;
    winCard->active = true;
    hud.hud->active = false;
    hud.touch.ReleasePointers();
    hud.FitCard(*winInner, winBtns);
    hud.moments.PreviewOffer(*winCard);
}

// What the win opened, and where Continue leads.
void WinView::ShowWinNext() {
    const int next = Level::CityIndex + 1;
    std::string note, line;
    winNext = -1;
    if (!Progress::IsEndless(Level::CityIndex) && next < static_cast<int>(City::Cities().size())) {
        const Progress::Lock lock = Progress::PickLock(next);
        if (lock == Progress::Lock::Open) winNext = next;
        if (lock == Progress::Lock::Stars) {
            const RegionDef& region = City::Regions()[Progress::RegionOf(next)];
            line = L::F("{0} opens at {1} stars ({2} so far)", L::T(region.name), region.stars, Progress::Stars());
        }
    }
    if (sim.portal.VictoryOpened >= 0)
        note = OpenedText(sim.portal.VictoryOpened) + (line.empty() ? "" : "\n" + line);
    else if (line.empty() && sim.portal.VictoryBest)
        note = L::T("New best for this city");
    if (sim.portal.VictorySkin)
        note += (note.empty() ? "" : "\n") +
                L::F("New skin: {0}. Wear it from Kaiju on the map", L::T(sim.portal.VictorySkin->name));
    tWinNote->text = note;
    tWinNote->rect.active = !note.empty();
}

// The card fades in, and new stars pop in one after the other.
void WinView::UpdateWinStars() {
    winCard->alpha = std::min(1.0f, winCard->alpha + 2 * hud.showDt);
    int k = 0;
    for (int i = 0; i < 3; ++i) {
        if (!(winNew >> i & 1)) continue;
        const float t = hud.uiNow - winShownAt - 0.55f - 0.32f * static_cast<float>(k++);
        const bool on = t >= 0;
        if (on && winStar[i]->sprite != starOn) Haptics::Impact(0.35f);
        winStar[i]->sprite = on ? starOn : starOff;
        winStar[i]->color = on ? Glint : StarDim;
        winStar[i]->rect.scale = Vec2(on ? 1 + 0.9f * std::exp(-10 * t) : 1);
    }
}

void WinView::WinContinue() {
    if (sim.G.state != GS::Won || hud.frozen.stage != 0 || Ads::Showing()) return;
    const int city = Level::CityIndex;
    MapShow::Celebrate = Celebration{.pick = city,
                                     .from = Progress::Count(sim.portal.VictoryPrevStars),
                                     .to = Progress::Count(Progress::StarMask(city)),
                                     .newMask = sim.portal.VictoryStars & ~sim.portal.VictoryPrevStars,
                                     .opened = sim.portal.VictoryOpened,
                                     .next = winNext,
                                     .skin = sim.portal.VictorySkin};
    hud.choice.retryPick = -1;
    hud.frozen.BeginDissolve();
}

}  // namespace vantorel
