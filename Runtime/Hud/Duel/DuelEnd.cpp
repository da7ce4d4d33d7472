#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelAdvice.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/NextGoal.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// Building ------------------------------------------------------------------------------------------------------------

// A row that shrinks where a name or a language needs more room.
static Label& FittedRow(Rect& column, const FontRef& font, float size, const Color& c, float smallest,
                        const TextMaterialRef& material = nullptr) {
    Label& t = DuelView::Shrinking(HudKit::Row(column, font, size, c, ""), smallest);
    if (material) t.material = material;
    return t;
}

void DuelEndView::BuildGoal() {
    goal = &Box(*inner, "goal", 22);
    const Vec2 left(0, 0.5f);
    goalIcon = Icon(*goal, Ic::Rocket, 18, Breath, left, {9, 0}, false);
    for (int i = 0; i < 5; ++i) {
        goalPips[i] = &Rect::Make("pip", *goal);
        Img(goalPips[i]->Place(left, left, {25 + 11 * static_cast<float>(i), 0}, {8, 8}), white, Breath);
    }
    goalBar = &Rect::Make("bar", *goal).Place(left, left, {25, 0}, {64, 5});
    Img(*goalBar, white, Fade(Ink, 0.18f));
    goalFill = &Rect::Make("fill", *goalBar).Place(left, left, {0, 0}, {0, 5});
    Img(*goalFill, white, Breath);
    Rect& t = Rect::Make("t", *goal);
    t.Stretch({25, 0, 0, 0});
    tGoal = &DuelView::Shrinking(Txt(t, hud.fXBold, 13, Breath, "", Align::Left), 8);
    tGoal->material = hud.matCallout;
}

void DuelEndView::BuildButtons() {
    auto press = [this](DuelPress which) { return [this, which] { DuelWays::Press(hud, which); }; };
    auto row = [&](const char* name, float height) -> Rect& { return Box(*inner, name, height); };
    auto button = [&](Rect& in, const std::string& label, float size, const FontRef& font, DuelPress which) {
        Button& b = hud.Btn(in, label, TL, {0, 0}, {100, in.preferredHeight}, font, size, 4, press(which));
        LabelOf(b)->color = Ink;
        return RowButton{&b.rect, LabelOf(b)};
    };
    doubleRow = &row("double", 34);
    doubleButton = button(*doubleRow, "", 11.5f, hud.fTextB, DuelPress::Double);
    doubleButton.label->color = Breath;
    doubleButton.label->upper = false;
    hud.BtnIcon(*doubleButton.node->button, Ic::Ad, 15, Breath, 10);

    Rect& first = row("buttons", 46);
    buttons = {hud.RowBtn(first, L::T("Next duel"), true, press(DuelPress::First)),
               button(first, L::T("Watch rival"), 16, hud.fXBold, DuelPress::Watch),
               button(first, L::T("Home"), 16, hud.fXBold, DuelPress::Home)};
    Label* none = nullptr;
    hud.Badge(*buttons[2].node, none);
    row2 = &row("buttons2", 36);
    buttons2 = {button(*row2, L::T("Rematch"), 15, hud.fXBold, DuelPress::Rematch),
                button(*row2, "", 13, hud.fXBold, DuelPress::Upgrade)};
    hud.BtnIcon(*buttons2[1].node->button, Ic::Kaiju, 15, Ink, 11);
}

void DuelEndView::Build() {
    card = &hud.Card("duel end", inner);
    card->active = false;
    shade = &Rect::Make("shade", *card);
    shade->Stretch();
    shade->SetFirst();
    Img(*shade, hud.veilH, Fade(White, 0.6f));
    Rect& c = *inner;
    c.column->spacing = 7;
    tKick = &FittedRow(c, hud.fType, 10.5f, Alarm, 6, hud.matType);
    tKick->spacing = L::CJK() ? 0 : 10;
    tKick->upper = true;
    Rect& head = Rect::Make("h", Box(c, "head", 66));
    head.pivot = BL;
    head.Stretch();
    tHead =
        &DuelView::Shrinking(Txt(head, hud.fBlack, L::Lang == "en" ? 64 : 57, Ink, "", Align::BottomLeft, 1, true), 30);
    tug = DuelView::TugBar(Box(c, "tug", 16), 3, 10);
    tYou = &FittedRow(c, hud.fXBold, 22, Money, 12, hud.matCallout);
    tRival = &FittedRow(c, hud.fXBold, 18, InkDim, 10, hud.matCallout);
    BuildLeagueRow();
    tEconomy = &FittedRow(c, hud.fTextB, 12, Money, 8, hud.matTextB);
    BuildGoal();
    tTip = &Row(c, hud.fTextB, 12, InkDim, "", 0, false, true);
    tTip->material = hud.matTextB;
    BuildButtons();
    hud.saveNote.AddBelow(c);
}

// Waiting for the kaiju's rage ----------------------------------------------------------------------------------------

void DuelEndView::Hold() {
    held = true;
    hurry = false;
    heldAt = hud.uiNow;
    hud.duel.edgePulse->color.a = 0;
    hud.runRoot->active = false;
    hud.touch.ReleasePointers();
}

void DuelEndView::UpdateHeld() {
    if (!held) return;
    const float t = hud.uiNow - heldAt;
    const bool pressed = t > 0.6f && (hurry || TouchView::AnyPress());
    hurry = false;
    if (t < 7 && sim.kaiju.RageHoldsCard() && !pressed) return;
    held = false;
    Telemetry::Event("duel_rage", {{"variant", sim.kaiju.RageName()},
                                   {"skipped", pressed ? 1 : 0},
                                   {"seconds", static_cast<float>(M3::RoundEven(t * 10)) / 10},
                                   {"replay", sim.duel.Replaying() ? 1 : 0}});
    Ended();
}

void DuelEndView::Ended() {
    if (sim.duel.Replaying()) return Show(Kind::Replay);
    Ads::PlayEnded(true, !Duel::Rival || Duel::LastOutcome.won);
    Show(Duel::Rival ? Kind::Result : Kind::Solo);
}

// What the card says --------------------------------------------------------------------------------------------------

static std::string ScoreLine(const std::string& name, double dollars) {
    return name + "   M " + Score::VantText(Score::VantOf(dollars)) + "   " + Score::Money(dollars);
}

void DuelEndView::ShowReplayEnd() {
    const RunRef &run = sim.duel.duelPlay, &mine = Duel::LastRun;
    tKick->text = L::F("Replay · {0}", DuelView::RivalName(run.get(), run == Duel::LastRunAtStart));
    tHead->text = run->died ? L::T("Brought down") : L::T("Time's up");
    tHead->color = Ink;
    tYou->text = ScoreLine(DuelView::RivalShort(run.get(), run == Duel::LastRunAtStart), run->score);
    tRival->text = mine && mine != run ? ScoreLine(L::T("You"), mine->score) : "";
    for (Label* t : {tEconomy, tGoal, tTip, doubleButton.label}) t->text.clear();
    leagueRow->active = false;
    buttons[0].label->text = L::T("Back");
    for (Rect* r : {buttons[1].node, buttons[2].node, row2}) r->active = false;
}

void DuelEndView::ShowWord(const Duel::Outcome& o, bool fell) {
    const bool lost = o.rival && !o.won && !o.draw;
    tHead->text = o.draw    ? L::T("Draw")
                  : o.won   ? L::T("You win")
                  : o.rival ? L::T("You lose")
                  : fell    ? L::T("Brought down")
                            : L::T("Done");
    tHead->color = lost ? Alarm : Ink;
    tKick->text = fell ? L::T("The military prevailed") : L::T("Time's up");
    if (o.coins >= 1)
        tKick->text += "   " + (o.firstWin ? L::F("+{0:N0} coins (first win today: double)", o.coins)
                                           : L::F("+{0:N0} coins", o.coins));
}

// Crate, streak and the pass.
static std::string Economy(const Duel::Outcome& o) {
    std::string line;
    auto add = [&](const std::string& part) { line += (line.empty() ? "" : " · ") + part; };
    auto crate = [](int kind) { return L::T(Chests::NAMES[kind]); };
    if (o.chest)
        add(L::F("{0} won", crate(static_cast<int>(*o.chest))));
    else if (o.chestsFull)
        add(L::T("No crate: your slots are full"));
    if (o.streakChest)
        add(L::F("{0} wins in a row: a bonus {1}", Eco::WIN_STREAK, crate(o.streakContents.kind)));
    else if (o.streak > 0 && o.won && NextGoal::AfterDuel(o.gift).kind != AimKind::Streak)
        add(L::F("{0} in a row", o.streak));
    if (o.xp > 0) add(L::F("+{0} pass XP", o.xp));
    return line;
}

static HudKit::Ic GoalIcon(const Aim& g) {
    using Ic = HudKit::Ic;
    switch (g.kind) {
        case AimKind::Gift:
        case AimKind::AddOnReady:
        case AimKind::AddOnStep:
            return HudKit::AddOnIcon(g.addOn);
        case AimKind::CratesFull:
        case AimKind::Streak:
            return Ic::Chest;
        default:
            return Ic::Podium;
    }
}

void DuelEndView::ShowGoal(const Duel::Outcome& o) {
    const Aim g = NextGoal::AfterDuel(o.gift);
    tGoal->text = g.text;
    if (!g.Any()) return;
    goalIcon.Set(GoalIcon(g));
    const int pips = g.Pips() ? g.need : 0;
    for (int i = 0; i < 5; ++i) {
        goalPips[i]->active = i < pips;
        goalPips[i]->graphic->color = i < g.have ? Breath : Fade(Ink, 0.2f);
    }
    const bool bar = g.need > 0 && pips == 0;
    goalBar->active = bar;
    goalFill->size.x = 64 * g.Fraction();
    const float at = bar ? 97 : pips > 0 ? 31 + 11 * static_cast<float>(pips) : 25;
    tGoal->rect.SetInsets({at, 0, 0, 0});
}

// A narrow loss is raced again once; one's own run and a photo finish, always. What was missing is the difference of
// the two scores as the card shows them, which may be none.
static std::string RematchText(const Duel::Outcome& o, double you) {
    const DuelRec* rival = Duel::Rival.get();
    if (!rival) return {};
    const int gap = Score::Hundredths(Score::VantOf(rival->score)) - Score::Hundredths(Score::VantOf(you));
    const bool lost = !o.won && !o.draw && !o.own;
    const bool narrow = lost && gap <= 10 && Duel::KeyOf(rival) != DuelEndView::rematched;
    if (narrow && gap > 0) return L::F("Rematch · {0:0.00} short", gap / 100.0);
    if (narrow || o.draw) return L::T("Rematch · a photo finish");
    return o.own ? L::T("Rematch") : "";
}

void DuelEndView::ShowActions(const Duel::Outcome& o, const LiveEnd& end) {
    const RunRef& rival = Duel::Rival;
    const bool lost = o.rival && !o.own && !o.won && !o.draw;
    waiting = false;
    buttons[0].label->text = o.gift ? L::T("See your rockets") : L::T("Next duel");
    buttons[1].node->active = o.rival;
    buttons[1].node->interactable = true;
    buttons[1].label->text = lost ? L::T("See how they won") : L::T("Watch rival");
    buttons[2].node->active = true;
    buttons[2].node->Child("badge")->active = Store::Int(HubScreen::VISITED) != 1;
    if (lost && rival->trackOnly) OnlineDuels::PrefetchReplay(rival);

    const DuelAdvice advice = DuelAdvice::After(o, end);
    tTip->text = advice.tip;
    buttons2[0].label->text = RematchText(o, end.you);
    buttons2[1].label->text = advice.upgrade;
    for (const RowButton& b : buttons2) b.node->active = !b.label->text.empty();
    row2->active = buttons2[0].node->active || buttons2[1].node->active;

    doubled = end.doubled;
    const bool offer = o.coins >= 1 && (end.doubled || Ads::RewardedReadyFor("duel_double"));
    doubleButton.node->interactable = !end.doubled;
    doubleButton.label->text = !offer        ? ""
                               : end.doubled ? L::F("Doubled: +{0:N0} coins", 2 * o.coins)
                                             : L::F("Watch an ad: double the {0:N0} coins", o.coins);
}

void DuelEndView::ShowResult(const LiveEnd& end) {
    const Duel::Outcome& o = Duel::LastOutcome;
    ShowWord(o, end.fell);
    tYou->text = ScoreLine(L::T("You"), end.you);
    const DuelRec* rival = Duel::Rival.get();
    tRival->text = rival ? ScoreLine(DuelView::RivalName(rival, DuelView::RivalIsOwn()), rival->score) : "";
    tEconomy->text = Economy(o);
    ShowLeagueRow();
    ShowGoal(o);
    ShowActions(o, end);
}

void DuelEndView::Show(Kind which) {
    kind = which;
    if (which == Kind::Result || which == Kind::Solo) {
        liveEnd.reset();
        doubled = false;
        ArmMoments();
    }
    const LiveEnd end = DuelWays::EndNow(hud);
    if (which == Kind::Replay)
        ShowReplayEnd();
    else
        ShowResult(end);

    const bool slams = which == Kind::Result;
    tug.node->Parent()->active = slams || which == Kind::Again;
    tugTo = Duel::Rival ? DuelView::TugAt(end.you, Duel::Rival->score) : 0.5f;
    tugFrom = slams ? hud.duel.tugPos : tugTo;
    DuelView::SetTug(tug, tugFrom);
    slam = slams ? 0 : -1;
    slammed = false;
    tHead->color.a = slams ? 0 : 1;
    tHead->rect.scale = Vec2(1);

    hud.duel.edgePulse->color.a = 0;
    hud.runRoot->active = false;
    card->active = true;
    hud.touch.ReleasePointers();
    Lay();
}

// Rows that a low screen has no room for go, the least important first.
void DuelEndView::Lay() {
    const bool portrait = hud.Portrait();
    shade->active = !portrait;     // there long lines reach out over the city
    constexpr float BESIDE = 238;  // the league's strip
    const bool below = portrait || tPoints->PreferredWidth() > inner->size.x - BESIDE;
    leagueRow->preferredHeight = below ? 38 : 20;
    const Vec2 points = below ? Vec2(0, -19) : Vec2(BESIDE, 0);
    tPoints->rect.Place(TL, TL, points, {inner->size.x - points.x, 18});
    Ground(*tPoints);
    for (Label* t : {tYou, tRival, tEconomy, tTip}) t->rect.active = !t->text.empty();
    doubleRow->active = !doubleButton.label->text.empty();
    goal->active = !tGoal->text.empty();
    LayRow(std::span(&doubleButton, 1));
    LayRow(buttons);
    LayRow(buttons2);
    const float room = hud.safeUnits.y - 30;
    for (Rect* row : {&tTip->rect, doubleRow, goal}) {
        inner->LayOut();
        if (inner->size.y <= room) break;
        row->active = false;
    }
    FitHeight(*inner, room);
}

// The slam ------------------------------------------------------------------------------------------------------------

// The bar runs on to the final scores, a little too far and back; then the word drops.
void DuelEndView::Slam() {
    constexpr float RUN = 0.45f, DROP = 0.16f;
    const float x = std::clamp(slam / RUN, 0.0f, 1.0f) - 1;
    const float eased = 1 + 2.70158f * x * x * x + 1.70158f * x * x;
    DuelView::SetTug(tug, std::clamp(M3::Lerp(tugFrom, tugTo, eased), 0.02f, 0.98f));
    if (slam >= RUN && !std::exchange(slammed, true)) {
        const Duel::Outcome& o = Duel::LastOutcome;
        sim.sound.Sfx(o.won ? "unlock" : o.draw ? "whoosh" : "stomphit", 0.8f);
    }
    const float drop = std::clamp((slam - RUN) / DROP, 0.0f, 1.0f);
    tHead->color.a = drop;
    tHead->rect.scale = Vec2(1.4f - 0.4f * drop * drop);
    if (slam > RUN + DROP) slam = -1;
}

void DuelEndView::Update(float udt) {
    if (!card->active) return;
    UpdateMoments(udt);
    UpdateLeagueRow(udt);
    if (slam < 0) return;
    slam += udt;
    Slam();
}

}  // namespace vantorel
