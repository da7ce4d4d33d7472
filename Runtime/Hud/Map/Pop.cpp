// The card about the chosen town or daily city.
#include <algorithm>
#include <bit>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using K = HudKit;

constexpr float POP_W = 236;
constexpr float WIDE = POP_W - 28;  // of its texts
constexpr float ROW = 44;           // from one row of buttons to the next
constexpr float GAP = 8;            // between two of them

void MapScreen::AddPopButton(const char* label, bool primary, Action action) {
    Button& b = hud.Btn(*popBtnRow, L::T(label), BL, {0, 0}, {90, 36}, primary ? hud.fBlack : hud.fXBold,
                        primary ? 20 : 15, 8, std::move(action));
    LabelOf(b)->color = Ink;
    if (primary) Primary(b);
    popBtns.push_back({&b.rect, LabelOf(b)});
}

void MapScreen::BuildPopButtons() {
    popBtnRow = &Rect::Make("btns", *pop).Place(BL, BL, {14, 12}, {WIDE, 36});
    AddPopButton(L::N("Play"), true, [this] { Go(); });
    AddPopButton(L::N("Goals"), false, [this] {
        popGoalsOn = !popGoalsOn;
        RefreshPop();
    });
    AddPopButton(L::N("Leaderboard"), false, [this] { Leaderboards::ShowDaily(Progress::RegionOf(selected)); });
    popBtns[0].node->button->disabled = {1, 1, 1, 0.3f};
    popPlayIcon = &hud.BtnIcon(*popBtns[0].node->button, Ic::Play, 14, OnBreath, 12);
    hud.BtnIcon(*popBtns[2].node->button, Ic::Podium, 15, Ink, 10);
}

// Places a text below the last one.
static void PutBelow(Label& text, float& y) {
    const float height = text.Preferred(WIDE).y;
    text.rect.Place(K::TL, K::TL, {14, y}, {WIDE, height});
    y -= height + 8;
}

static std::string DailyText(int region) {
    std::string text = L::T("The same city for everyone today.\nYour best run counts.") + "\n";
    const float best = Daily::Best(region);
    text += best > 0
                ? L::F("<color=#eef4f7>Best today M {0}</color> · {1} left", Score::VantText(best), Daily::LeftText())
                : L::F("Not played yet · {0} left", Daily::LeftText());
    if (const auto standing = Leaderboards::DailyLine(region)) text += "\n<color=#eef4f7>" + *standing + "</color>";
    return text;
}

void MapScreen::FillGoals(int pick) const {
    const CityDef& def = City::Cities()[pick];
    const float best = Progress::Best(pick);
    tPopBest->text = best > 0                    ? L::F("Best M {0}", Score::VantText(best))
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
        popGoal[i].text->text = texts[i];
        popGoal[i].text->color = won ? Ink : i == first ? Breath : InkDim;
        popGoal[i].star->sprite = won ? starOn : starOff;
        popGoal[i].star->color = won ? Glint : StarDim;
    }
}

void MapScreen::FillButtons(bool open, bool daily) const {
    auto [play, goals, board] = std::tie(popBtns[0], popBtns[1], popBtns[2]);
    play.label->text = !open ? L::T("Locked") : selected == hud.choice.retryPick ? L::T("Try again") : L::T("Play");
    play.node->button->interactable = open;
    play.label->color = open ? OnBreath : InkDim;
    popPlayIcon->sprite = icons[static_cast<int>(open ? Ic::Play : Ic::Lock)];
    popPlayIcon->color = play.label->color;
    goals.label->text = popGoalsOn ? L::T("Hide goals") : L::T("Goals");
    goals.node->active = !daily;
    board.node->active = daily && Leaderboards::Available();
}

// From the left, a little smaller where that saves a row, and in as many rows as they need. Answers how far the last
// one lies above the first.
float MapScreen::LayButtons() const {
    float all = -GAP;
    for (const RowButton& b : popBtns) {
        if (!b.node->active) continue;
        b.node->size.x = std::ceil(b.label->PreferredWidth()) + 30 + IconExtra(*b.node);
        all += b.node->size.x + GAP;
    }
    const float scale = all > WIDE && all < 1.25f * WIDE ? WIDE / all : 1;
    popBtnRow->scale = Vec2(scale);
    Vec2 at(0);
    for (const RowButton& b : popBtns) {
        if (!b.node->active) continue;
        if (at.x > 0 && at.x + b.node->size.x > WIDE / scale + 0.1f) at = {0, at.y + ROW};
        b.node->position = at;
        at.x += b.node->size.x + GAP;
    }
    return at.y;
}

void MapScreen::PlacePop() const {
    const float middle = std::max(0.0f, (area->Size().x - POP_W) / 2);
    pop->position = hud.Portrait() ? Vec2(middle, pop->size.y + 82) : Vec2(6, pop->size.y + 22);
}

void MapScreen::BuildPop() {
    pop = &Rect::Make("card", *area).Place(BL, TL, {6, 0}, {POP_W, 131});
    Rect& card = *pop;
    card.active = false;
    Img(card, plate, White, true, true);
    Fill(card);
    card.Child("fill")->graphic->color = Fade(VeilC, 0.97f);

    auto text = [&](const char* name, Vec2 at, float height, const FontRef& font, float em, const Color& c,
                    float spacing = 0, bool upper = false, bool wrap = false) {
        return &TxtAt(card, name, TL, at, {WIDE, height}, font, em, c, "", spacing, upper, wrap);
    };
    tPopRegion = text("region", {14, -12}, 12, hud.fType, 9, Kick, 8, true);
    tPopName = text("name", {13, -25}, 26, hud.fXBold, 23, Ink, 3, true);
    tPopLock = text("lock", {14, -76}, 30, hud.fXBold, 12.5f, Violet, 2, true, true);
    tPopInfo = text("info", {14, -56}, 40, hud.fText, 10.5f, InkDim, 0, false, true);
    tPopInfo->lineSpacing = 6;

    popStars = &Rect::Make("stars", card).Place(TL, TL, {14, -56}, {60, 15});
    for (int i = 0; i < 3; ++i) {
        Rect& star = Rect::Make("s", *popStars);
        star.Place(TL, TL, {18 * static_cast<float>(i), 0}, {15, 15});
        popStar[i] = &Img(star, starOff, StarDim);
    }
    popGoalBox = &Rect::Make("goals", card).Place(TL, TL, {14, -80}, {WIDE, 66});
    tPopBest = &TxtAt(*popGoalBox, "best", TL, {0, 0}, {WIDE, 13}, hud.fText, 10.5f, InkFaint);
    Rect& rows = Rect::Make("rows", *popGoalBox).Place(TL, TL, {0, -16}, {WIDE, 51});
    for (int i = 0; i < 3; ++i) popGoal[i] = GoalLine::Row(hud, rows, i, WIDE, 10);
    BuildPopButtons();
}

void MapScreen::RefreshPop() {
    const int pick = selected, region = Progress::RegionOf(pick);
    const bool daily = Progress::IsEndless(pick), open = Progress::IsUnlocked(pick);
    if (daily) popGoalsOn = false;
    UpdatePageArrows();
    pop->active = popOpen && !hud.mapShow.on;
    if (!pop->active) return;
    pop->SetLast();

    const std::string place =
        daily ? L::F("Daily #{0}", Daily::Number(Daily::Today())) : SlotName(Progress::Slot(pick));
    tPopRegion->text = L::T(City::Regions()[region].name) + " · " + place;
    tPopName->text = Progress::Name(pick);
    tPopName->color = open ? Ink : InkDim;
    popStars->active = !daily;
    GoalLine::ShowStars(popStar, Progress::StarMask(pick));

    float y = daily ? -54 : -77;
    tPopLock->rect.active = !open;
    if (!open) {
        tPopLock->text = Progress::LockText(pick);
        PutBelow(*tPopLock, y);
    }
    tPopInfo->rect.active = daily;
    if (daily) {
        tPopInfo->text = DailyText(region);
        PutBelow(*tPopInfo, y);
        Leaderboards::RefreshDaily(region);
    }
    popGoalBox->active = popGoalsOn;
    if (popGoalsOn) {
        FillGoals(pick);
        popGoalBox->position.y = y;
        y -= 70;
    }
    FillButtons(open, daily);
    pop->size.y = 36 - y + 18 + LayButtons();
    PlacePop();
}

}  // namespace vantorel
