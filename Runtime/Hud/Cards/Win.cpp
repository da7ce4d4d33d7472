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

void WinView::Build() {
    card = &hud.Card("win", inner);
    card->active = false;
    Rect& c = *inner;
    Fit(Row(c, hud.fType, 10, Violet, L::T("Portal reached · city beaten"), 10, true), 0.7f);
    Rect& city = Rect::Make("row", Box(c, "city", 52));
    city.Stretch();
    tCity = &Txt(city, hud.fBlack, 56, Ink, "", Align::BottomLeft, 0.5f);
    tCity->autoSize = true;
    tCity->smallest = 24;
    Rect& stars = Box(c, "stars", 32);
    for (int i = 0; i < 3; ++i) {
        Rect& s = Rect::Make("s", stars).Place(BL, MID, {15 + 36 * static_cast<float>(i), 16}, {30, 30});
        star[i] = &Img(s, starOff, StarDim);
    }
    Rect& count = Rect::Make("t", stars).Place(BL, BL, {120, 5}, {260, 22});
    tStars = &Fit(Txt(count, hud.fXBold, 17, Glint, "", Align::BottomLeft, 4, true), 0.6f);
    Rect& lines = Box(c, "goals", 51);
    for (int i = 0; i < 3; ++i) goals[i] = GoalLine::Row(hud, lines, i, 420, 11);
    Rect& final = Box(c, "final", 32);
    tScore =
        &Txt(Rect::Make("m", final).Place(BL, BL, {0, 0}, {160, 32}), hud.fXBold, 30, Ink, "M 0.0", Align::BottomLeft);
    tMoney =
        &Txt(Rect::Make("d", final).Place(BL, BL, {120, 2}, {200, 26}), hud.fXBold, 24, Money, "$0", Align::BottomLeft);
    tStats = &Fit(Row(c, hud.fText, 11, InkDim, ""), 0.6f);
    tNote = &Row(c, hud.fXBold, 17, Violet, "", 4, true, true);
    Rect& row = Box(c, "btns", 46);
    buttons.push_back(hud.RowBtn(row, L::T("Continue"), true, [this] { Continue(); }));
    hud.BtnIcon(*buttons.back().node->button, Ic::Play, 16, OnBreath, 14);
    buttons.push_back(hud.RowBtn(row, L::Tc("again", "Replay"), false, [this] {
        if (sim.G.state == GS::Won && !Ads::Showing() && hud.frozen.stage == 0) sim.StartGame(false);
    }));
    hud.BtnIcon(*buttons.back().node->button, Ic::Again, 17, Ink, 13);
    hud.saveNote.AddBelow(c);
}

void WinView::Ended() {
    Ads::PlayEnded(false, true);
    if (sim.G.state == GS::Won) Show();
}

void WinView::FillGoals(int stars, int before) {
    const CityDef& def = City::Cities()[std::clamp(Level::CityIndex, 0, static_cast<int>(City::Cities().size()) - 1)];
    const std::string texts[] = {def.boss != BossKind::None
                                     ? L::F("Beat the {0}, reach the portal", Bosses::BossName(def.boss))
                                     : L::T("Reach the portal"),
                                 def.challenge.Text(), def.bar.Text()};
    for (int i = 0; i < 3; ++i) {
        const bool now = stars >> i & 1, old = before >> i & 1;
        goals[i].text->text = texts[i];
        goals[i].text->color = now ? Ink : InkDim;
        goals[i].star->sprite = now || old ? starOn : starOff;
        goals[i].star->color = now ? Glint : old ? StarOld : StarDim;
    }
}

void WinView::Show() {
    const int city = Level::CityIndex, stars = sim.portal.VictoryStars, before = sim.portal.VictoryPrevStars;
    tCity->text = Progress::Name(city);
    newStars = stars & ~before;
    const int fresh = Progress::Count(newStars);
    tStars->text = fresh == 0   ? L::F("{0} of 3 stars", Progress::Count(stars | before))
                   : fresh == 1 ? L::T("New star")
                                : L::F("{0} new stars", fresh);
    GoalLine::ShowStars(star, before);
    FillGoals(stars, before);

    const GState& G = sim.G;
    tScore->text = "M " + Score::VantText(Score::VantOf(G.damage));
    tMoney->text = Score::Money(G.damage);
    tMoney->rect.position = {tScore->PreferredWidth() + 14, 2};
    tStats->text = L::F(
        "<color=#eef4f7><b>{0}</b></color> leveled   <color=#eef4f7><b>{1}</b></color> units   "
        "<color=#eef4f7><b>{2}</b></color>   best <color=#eef4f7><b>M {3}</b></color>",
        G.leveled, G.kills, Score::Clock(sim.goals.EscapeAt >= 0 ? sim.goals.EscapeAt : G.t),
        Score::VantText(Progress::Best(city)));
    if (sim.goals.CoinsThisRun > 0)
        tStats->text += "   " + L::F("<color=#9cf3ff><b>+{0:N0}</b> coins</color>", sim.goals.CoinsThisRun);
    ShowNext();
    EndView::CountRun();

    shownAt = hud.uiNow;
    card->alpha = 0;
    card->active = true;
    hud.runRoot->active = false;
    hud.touch.ReleasePointers();
    hud.FitCard(*inner, buttons);
    hud.moments.PreviewOffer(*card);
}

// What the win opened, and where Continue leads.
void WinView::ShowNext() {
    const int after = Level::CityIndex + 1;
    std::string note, line;
    next = -1;
    if (!Progress::IsEndless(Level::CityIndex) && after < static_cast<int>(City::Cities().size())) {
        const Progress::Lock lock = Progress::PickLock(after);
        if (lock == Progress::Lock::Open) next = after;
        if (lock == Progress::Lock::Stars) {
            const RegionDef& region = City::Regions()[Progress::RegionOf(after)];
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
    tNote->text = note;
    tNote->rect.active = !note.empty();
}

// The card fades in, and new stars pop in one after the other.
void WinView::UpdateStars() {
    card->alpha = std::min(1.0f, card->alpha + 2 * hud.showDt);
    int k = 0;
    for (int i = 0; i < 3; ++i) {
        if (!(newStars >> i & 1)) continue;
        const float t = hud.uiNow - shownAt - 0.55f - 0.32f * static_cast<float>(k++);
        const bool on = t >= 0;
        if (on && star[i]->sprite != starOn) Haptics::Impact(0.35f);
        star[i]->sprite = on ? starOn : starOff;
        star[i]->color = on ? Glint : StarDim;
        star[i]->rect.scale = Vec2(on ? 1 + 0.9f * std::exp(-10 * t) : 1);
    }
}

void WinView::Continue() {
    if (sim.G.state != GS::Won || hud.frozen.stage != 0 || Ads::Showing()) return;
    const int city = Level::CityIndex;
    MapShow::Celebrate = Celebration{.pick = city,
                                     .from = Progress::Count(sim.portal.VictoryPrevStars),
                                     .to = Progress::Count(Progress::StarMask(city)),
                                     .newMask = sim.portal.VictoryStars & ~sim.portal.VictoryPrevStars,
                                     .opened = sim.portal.VictoryOpened,
                                     .next = next,
                                     .skin = sim.portal.VictorySkin};
    hud.choice.retryPick = -1;
    hud.frozen.BeginDissolve();
}

}  // namespace vantorel
