// The card about the chosen town or daily city.
#include <algorithm>
#include <bit>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

using K = HudKit;

constexpr float WIDE = MapScreen::PopW - 28;  // of its texts
constexpr float ROW = 44;                     // from one row of buttons to the next
constexpr float GAP = 8;                      // between two of them

void AddButton(Hud& hud, const char* label, bool primary, K::Action action) {
    Button& b = hud.Btn(*hud.map->popBtnRow, L::T(label), K::BL, {0, 0}, {90, 36}, primary ? hud.fBlack : hud.fXBold,
                        primary ? 20 : 15, 8, std::move(action));
    K::LabelOf(b)->color = K::Ink;
    if (primary) K::Primary(b);
    hud.map->popBtns.push_back({&b.rect, K::LabelOf(b)});
}

void BuildButtons(Hud& hud) {
    MapScreen& m = *hud.map;
    m.popBtnRow = &Rect::Make("btns", *m.pop).Place(K::BL, K::BL, {14, 12}, {WIDE, 36});
    AddButton(hud, L::N("Play"), true, [&hud] { hud.MapGo(); });
    AddButton(hud, L::N("Goals"), false, [&hud] {
        hud.map->popGoalsOn = !hud.map->popGoalsOn;
        RefreshPop(hud);
    });
    AddButton(hud, L::N("Leaderboard"), false, [&m] { Leaderboards::ShowDaily(Progress::RegionOf(m.mapSel)); });
    m.popBtns[0].node->button->disabled = {1, 1, 1, 0.3f};
    m.popPlayIcon = &hud.BtnIcon(*m.popBtns[0].node->button, K::Ic::Play, 14, K::OnBreath, 12);
    hud.BtnIcon(*m.popBtns[2].node->button, K::Ic::Podium, 15, K::Ink, 10);
}

// Places a text below the last one.
void Below(Label& text, float& y) {
    const float height = text.Preferred(WIDE).y;
    text.rect.Place(K::TL, K::TL, {14, y}, {WIDE, height});
    y -= height + 8;
}

std::string DailyText(int region) {
    std::string text = L::T("The same city for everyone today.\nYour best run counts.") + "\n";
    const float best = Daily::Best(region);
    text += best > 0
                ? L::F("<color=#eef4f7>Best today M {0}</color> · {1} left", Score::VantText(best), Daily::LeftText())
                : L::F("Not played yet · {0} left", Daily::LeftText());
    if (const auto standing = Leaderboards::DailyLine(region)) text += "\n<color=#eef4f7>" + *standing + "</color>";
    return text;
}

void FillGoals(const Hud& hud, int pick) {
    const MapScreen& m = *hud.map;
    const CityDef& def = City::Cities()[pick];
    const float best = Progress::Best(pick);
    m.tPopBest->text = best > 0                    ? L::F("Best M {0}", Score::VantText(best))
                       : Progress::Tries(pick) > 0 ? L::T("Not beaten yet")
                                                   : L::T("Not played yet");

    const std::string target = Score::TargetText(def.target);
    const std::string texts[] = {def.boss == BossKind::None
                                     ? L::F("Reach the portal (M {0})", target)
                                     : L::F("Beat the {0} (M {1}), escape", Bosses::BossName(def.boss), target),
                                 def.challenge.Text(), def.bar.Text()};
    const int mask = Progress::StarMask(pick), first = std::countr_one(static_cast<unsigned>(mask));
    for (int i = 0; i < 3; ++i) {
        const bool won = mask >> i & 1;
        m.popGoal[i].text->text = texts[i];
        m.popGoal[i].text->color = won ? K::Ink : i == first ? K::Breath : K::InkDim;
        m.popGoal[i].star->sprite = won ? K::starOn : K::starOff;
        m.popGoal[i].star->color = won ? K::Glint : K::StarDim;
    }
}

void FillButtons(const Hud& hud, bool open, bool daily) {
    const MapScreen& m = *hud.map;
    auto [play, goals, board] = std::tie(m.popBtns[0], m.popBtns[1], m.popBtns[2]);
    play.label->text = !open ? L::T("Locked") : m.mapSel == hud.retryPick ? L::T("Try again") : L::T("Play");
    play.node->button->interactable = open;
    play.label->color = open ? K::OnBreath : K::InkDim;
    m.popPlayIcon->sprite = K::icons[static_cast<int>(open ? K::Ic::Play : K::Ic::Lock)];
    m.popPlayIcon->color = play.label->color;
    goals.label->text = m.popGoalsOn ? L::T("Hide goals") : L::T("Goals");
    goals.node->active = !daily;
    board.node->active = daily && Leaderboards::Available();
}

// From the left, a little smaller where that saves a row, and in as many rows as they need. Answers how far the last
// one lies above the first.
float LayButtons(const MapScreen& m) {
    float all = -GAP;
    for (const K::RowButton& b : m.popBtns) {
        if (!b.node->active) continue;
        b.node->size.x = std::ceil(b.label->PreferredWidth()) + 30 + K::IconExtra(*b.node);
        all += b.node->size.x + GAP;
    }
    const float scale = all > WIDE && all < 1.25f * WIDE ? WIDE / all : 1;
    m.popBtnRow->scale = Vec2(scale);
    Vec2 at(0);
    for (const K::RowButton& b : m.popBtns) {
        if (!b.node->active) continue;
        if (at.x > 0 && at.x + b.node->size.x > WIDE / scale + 0.1f) at = {0, at.y + ROW};
        b.node->position = at;
        at.x += b.node->size.x + GAP;
    }
    return at.y;
}

void PlacePop(const Hud& hud) {
    const MapScreen& m = *hud.map;
    const float middle = std::max(0.0f, (m.mapArea->Size().x - MapScreen::PopW) / 2);
    m.pop->position = hud.Portrait() ? Vec2(middle, m.pop->size.y + 82) : Vec2(6, m.pop->size.y + 22);
}

}  // namespace

void BuildPop(Hud& hud) {
    MapScreen& m = *hud.map;
    m.pop = &Rect::Make("card", *m.mapArea).Place(K::BL, K::TL, {6, 0}, {MapScreen::PopW, 131});
    Rect& card = *m.pop;
    card.active = false;
    K::Img(card, K::plate, K::White, true, true);
    K::Fill(card);
    card.Child("fill")->graphic->color = K::Fade(K::VeilC, 0.97f);

    auto text = [&](const char* name, Vec2 at, float height, const FontRef& font, float em, const Color& c,
                    float spacing = 0, bool upper = false, bool wrap = false) {
        return &K::TxtAt(card, name, K::TL, at, {WIDE, height}, font, em, c, "", spacing, upper, wrap);
    };
    m.tPopRegion = text("region", {14, -12}, 12, hud.fType, 9, K::Kick, 8, true);
    m.tPopName = text("name", {13, -25}, 26, hud.fXBold, 23, K::Ink, 3, true);
    m.tPopLock = text("lock", {14, -76}, 30, hud.fXBold, 12.5f, K::Violet, 2, true, true);
    m.tPopInfo = text("info", {14, -56}, 40, hud.fText, 10.5f, K::InkDim, 0, false, true);
    m.tPopInfo->lineSpacing = 6;

    m.popStars = &Rect::Make("stars", card).Place(K::TL, K::TL, {14, -56}, {60, 15});
    for (int i = 0; i < 3; ++i) {
        Rect& star = Rect::Make("s", *m.popStars);
        star.Place(K::TL, K::TL, {18 * static_cast<float>(i), 0}, {15, 15});
        m.popStar[i] = &K::Img(star, K::starOff, K::StarDim);
    }
    m.popGoalBox = &Rect::Make("goals", card).Place(K::TL, K::TL, {14, -80}, {WIDE, 66});
    m.tPopBest = &K::TxtAt(*m.popGoalBox, "best", K::TL, {0, 0}, {WIDE, 13}, hud.fText, 10.5f, K::InkFaint);
    Rect& rows = Rect::Make("rows", *m.popGoalBox).Place(K::TL, K::TL, {0, -16}, {WIDE, 51});
    for (int i = 0; i < 3; ++i) m.popGoal[i] = hud.GoalRow(rows, i, WIDE, 10);
    BuildButtons(hud);
}

void RefreshPop(Hud& hud) {
    MapScreen& m = *hud.map;
    const int pick = m.mapSel, region = Progress::RegionOf(pick);
    const bool daily = Progress::IsEndless(pick), open = Progress::IsUnlocked(pick);
    if (daily) m.popGoalsOn = false;
    UpdatePageArrows(hud);
    m.pop->active = m.popOpen && !hud.showOn;
    if (!m.pop->active) return;
    m.pop->SetLast();

    const std::string place =
        daily ? L::F("Daily #{0}", Daily::Number(Daily::Today())) : Hud::SlotName(Progress::Slot(pick));
    m.tPopRegion->text = L::T(City::Regions()[region].name) + " · " + place;
    m.tPopName->text = Progress::Name(pick);
    m.tPopName->color = open ? K::Ink : K::InkDim;
    m.popStars->active = !daily;
    Hud::ShowStars(m.popStar, Progress::StarMask(pick));

    float y = daily ? -54 : -77;
    m.tPopLock->rect.active = !open;
    if (!open) {
        m.tPopLock->text = Progress::LockText(pick);
        Below(*m.tPopLock, y);
    }
    m.tPopInfo->rect.active = daily;
    if (daily) {
        m.tPopInfo->text = DailyText(region);
        Below(*m.tPopInfo, y);
        Leaderboards::RefreshDaily(region);
    }
    m.popGoalBox->active = m.popGoalsOn;
    if (m.popGoalsOn) {
        FillGoals(hud, pick);
        m.popGoalBox->position.y = y;
        y -= 70;
    }
    FillButtons(hud, open, daily);
    m.pop->size.y = 36 - y + 18 + LayButtons(m);
    PlacePop(hud);
}

}  // namespace vantorel
