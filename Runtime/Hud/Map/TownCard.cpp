#include "Runtime/Hud/Map/TownCard.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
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

constexpr float WIDTH = 236;
constexpr float WIDE = WIDTH - 28;  // of its texts
constexpr float ROW = 44;           // from one row of buttons to the next
constexpr float GAP = 8;            // between two of them

void TownCard::AddButton(const char* label, bool primary, Action action) {
    Button& b = hud.Btn(*buttonRow, L::T(label), BL, {0, 0}, {90, 36}, primary ? hud.fBlack : hud.fXBold,
                        primary ? 20 : 15, 8, std::move(action));
    LabelOf(b)->color = Ink;
    if (primary) Primary(b);
    buttons.push_back({&b.rect, LabelOf(b)});
}

void TownCard::BuildButtons() {
    buttonRow = &Rect::Make("btns", *card).Place(BL, BL, {14, 12}, {WIDE, 36});
    AddButton(L::N("Play"), true, [this] { hud.map.Go(); });
    AddButton(L::N("Goals"), false, [this] {
        goalsOn = !goalsOn;
        Refresh();
    });
    AddButton(L::N("Leaderboard"), false, [this] { Leaderboards::ShowDaily(Progress::RegionOf(hud.map.selected)); });
    buttons[0].node->button->disabled = {1, 1, 1, 0.3f};
    playIcon = &hud.BtnIcon(*buttons[0].node->button, Ic::Play, 14, OnBreath, 12);
    hud.BtnIcon(*buttons[2].node->button, Ic::Podium, 15, Ink, 10);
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

void TownCard::FillGoals(int pick) const {
    const CityDef& def = City::Cities()[pick];
    const float best = Progress::Best(pick);
    tBest->text = best > 0                    ? L::F("Best M {0}", Score::VantText(best))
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
        goals[i].text->text = texts[i];
        goals[i].text->color = won ? Ink : i == first ? Breath : InkDim;
        goals[i].star->sprite = won ? starOn : starOff;
        goals[i].star->color = won ? Glint : StarDim;
    }
}

void TownCard::FillButtons(bool open, bool daily) const {
    auto [play, goals, board] = std::tie(buttons[0], buttons[1], buttons[2]);
    play.label->text = !open                                      ? L::T("Locked")
                       : hud.map.selected == hud.choice.retryPick ? L::T("Try again")
                                                                  : L::T("Play");
    play.node->button->interactable = open;
    play.label->color = open ? OnBreath : InkDim;
    playIcon->sprite = icons[static_cast<int>(open ? Ic::Play : Ic::Lock)];
    playIcon->color = play.label->color;
    goals.label->text = goalsOn ? L::T("Hide goals") : L::T("Goals");
    goals.node->active = !daily;
    board.node->active = daily && Leaderboards::Available();
}

// From the left, a little smaller where that saves a row, and in as many rows as they need. Answers how far the last
// one lies above the first.
float TownCard::LayButtons() const {
    float all = -GAP;
    for (const RowButton& b : buttons) {
        if (!b.node->active) continue;
        b.node->size.x = std::ceil(b.label->PreferredWidth()) + 30 + IconExtra(*b.node);
        all += b.node->size.x + GAP;
    }
    const float scale = all > WIDE && all < 1.25f * WIDE ? WIDE / all : 1;
    buttonRow->scale = Vec2(scale);
    Vec2 at(0);
    for (const RowButton& b : buttons) {
        if (!b.node->active) continue;
        if (at.x > 0 && at.x + b.node->size.x > WIDE / scale + 0.1f) at = {0, at.y + ROW};
        b.node->position = at;
        at.x += b.node->size.x + GAP;
    }
    return at.y;
}

void TownCard::Place() const {
    const float middle = std::max(0.0f, (card->Parent()->Size().x - WIDTH) / 2);
    card->position = hud.Portrait() ? Vec2(middle, card->size.y + 82) : Vec2(6, card->size.y + 22);
}

void TownCard::Build(Rect& area) {
    Rect& panel = Rect::Make("card", area).Place(BL, TL, {6, 0}, {WIDTH, 131});
    card = &panel;
    panel.active = false;
    Img(panel, plate, White, true, true);
    Fill(panel);
    panel.Child("fill")->graphic->color = Fade(VeilC, 0.97f);

    auto text = [&](const char* name, Vec2 at, float height, const FontRef& font, float em, const Color& c,
                    float spacing = 0, bool upper = false, bool wrap = false) {
        return &TxtAt(panel, name, TL, at, {WIDE, height}, font, em, c, "", spacing, upper, wrap);
    };
    tRegion = text("region", {14, -12}, 12, hud.fType, 9, Kick, 8, true);
    tName = text("name", {13, -25}, 26, hud.fXBold, 23, Ink, 3, true);
    tLock = text("lock", {14, -76}, 30, hud.fXBold, 12.5f, Violet, 2, true, true);
    tInfo = text("info", {14, -56}, 40, hud.fText, 10.5f, InkDim, 0, false, true);
    tInfo->lineSpacing = 6;

    starRow = &Rect::Make("stars", panel).Place(TL, TL, {14, -56}, {60, 15});
    for (int i = 0; i < 3; ++i) {
        Rect& star = Rect::Make("s", *starRow);
        star.Place(TL, TL, {18 * static_cast<float>(i), 0}, {15, 15});
        stars[i] = &Img(star, starOff, StarDim);
    }
    goalBox = &Rect::Make("goals", panel).Place(TL, TL, {14, -80}, {WIDE, 66});
    tBest = &TxtAt(*goalBox, "best", TL, {0, 0}, {WIDE, 13}, hud.fText, 10.5f, InkFaint);
    Rect& rows = Rect::Make("rows", *goalBox).Place(TL, TL, {0, -16}, {WIDE, 51});
    for (int i = 0; i < 3; ++i) goals[i] = GoalLine::Row(hud, rows, i, WIDE, 10);
    BuildButtons();
}

void TownCard::Open() {
    on = true;
    openedAt = hud.uiNow;
}

void TownCard::Update() {
    if (!on) return;
    const float in = Ease::OutC(M3::Clamp01((hud.uiNow - openedAt) / 0.35f));
    card->alpha = in;
    card->scale = Vec2(0.96f + 0.04f * in);
}

void TownCard::Refresh() {
    const int pick = hud.map.selected, region = Progress::RegionOf(pick);
    const bool daily = Progress::IsEndless(pick), open = Progress::IsUnlocked(pick);
    if (daily) goalsOn = false;
    hud.map.ShowWaysOut();
    card->active = on && !hud.mapShow.on;
    if (!card->active) return;
    card->SetLast();

    const std::string place =
        daily ? L::F("Daily #{0}", Daily::Number(Daily::Today())) : SlotName(Progress::Slot(pick));
    tRegion->text = L::T(City::Regions()[region].name) + " · " + place;
    tName->text = Progress::Name(pick);
    tName->color = open ? Ink : InkDim;
    starRow->active = !daily;
    GoalLine::ShowStars(stars, Progress::StarMask(pick));

    float y = daily ? -54 : -77;
    tLock->rect.active = !open;
    if (!open) {
        tLock->text = Progress::LockText(pick);
        PutBelow(*tLock, y);
    }
    tInfo->rect.active = daily;
    if (daily) {
        tInfo->text = DailyText(region);
        PutBelow(*tInfo, y);
        Leaderboards::RefreshDaily(region);
    }
    goalBox->active = goalsOn;
    if (goalsOn) {
        FillGoals(pick);
        goalBox->position.y = y;
        y -= 70;
    }
    FillButtons(open, daily);
    card->size.y = 36 - y + 18 + LayButtons();
    Place();
}

}  // namespace vantorel
