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
    deGoal = &Box(*duelEndInner, "goal", 22);
    const Vec2 left(0, 0.5f);
    deGoalIc = Icon(*deGoal, Ic::Rocket, 18, Breath, left, {9, 0}, false);
    for (int i = 0; i < 5; ++i) {
        deGoalPips[i] = &Rect::Make("pip", *deGoal);
        Img(deGoalPips[i]->Place(left, left, {25 + 11 * static_cast<float>(i), 0}, {8, 8}), white, Breath);
    }
    deGoalBar = &Rect::Make("bar", *deGoal).Place(left, left, {25, 0}, {64, 5});
    Img(*deGoalBar, white, Fade(Ink, 0.18f));
    deGoalFill = &Rect::Make("fill", *deGoalBar).Place(left, left, {0, 0}, {0, 5});
    Img(*deGoalFill, white, Breath);
    Rect& t = Rect::Make("t", *deGoal);
    t.Stretch({25, 0, 0, 0});
    tDeGoal = &DuelView::Shrinking(Txt(t, hud.fXBold, 13, Breath, "", Align::Left), 8);
    tDeGoal->material = hud.matCallout;
}

void DuelEndView::BuildButtons() {
    auto press = [this](DuelPress which) { return [this, which] { DuelWays::Press(hud, which); }; };
    auto row = [&](const char* name, float height) -> Rect& { return Box(*duelEndInner, name, height); };
    auto button = [&](Rect& in, const std::string& label, float size, const FontRef& font, DuelPress which) {
        Button& b = hud.Btn(in, label, TL, {0, 0}, {100, in.preferredHeight}, font, size, 4, press(which));
        LabelOf(b)->color = Ink;
        return RowButton{&b.rect, LabelOf(b)};
    };
    deDouble = &row("double", 34);
    bDeDouble = button(*deDouble, "", 11.5f, hud.fTextB, DuelPress::Double);
    bDeDouble.label->color = Breath;
    bDeDouble.label->upper = false;
    hud.BtnIcon(*bDeDouble.node->button, Ic::Ad, 15, Breath, 10);

    Rect& first = row("buttons", 46);
    deBtns = {hud.RowBtn(first, L::T("Next duel"), true, press(DuelPress::First)),
              button(first, L::T("Watch rival"), 16, hud.fXBold, DuelPress::Watch),
              button(first, L::T("Home"), 16, hud.fXBold, DuelPress::Home)};
    Label* none = nullptr;
    hud.Badge(*deBtns[2].node, none);
    deRow2 = &row("buttons2", 36);
    deBtns2 = {button(*deRow2, L::T("Rematch"), 15, hud.fXBold, DuelPress::Rematch),
               button(*deRow2, "", 13, hud.fXBold, DuelPress::Upgrade)};
    hud.BtnIcon(*deBtns2[1].node->button, Ic::Kaiju, 15, Ink, 11);
}

void DuelEndView::BuildDuelEnd() {
    duelEnd = &hud.Card("duel end", duelEndInner);
    duelEnd->active = false;
    deShade = &Rect::Make("shade", *duelEnd);
    deShade->Stretch();
    deShade->SetFirst();
    Img(*deShade, hud.veilH, Fade(White, 0.6f));
    Rect& c = *duelEndInner;
    c.column->spacing = 7;
    tDeKick = &FittedRow(c, hud.fType, 10.5f, Alarm, 6, hud.matType);
    tDeKick->spacing = L::CJK() ? 0 : 10;
    tDeKick->upper = true;
    Rect& head = Rect::Make("h", Box(c, "head", 66));
    head.pivot = BL;
    head.Stretch();
    tDeHead =
        &DuelView::Shrinking(Txt(head, hud.fBlack, L::Lang == "en" ? 64 : 57, Ink, "", Align::BottomLeft, 1, true), 30);
    deTug = DuelView::TugBar(Box(c, "tug", 16), 3, 10);
    tDeYou = &FittedRow(c, hud.fXBold, 22, Money, 12, hud.matCallout);
    tDeRiv = &FittedRow(c, hud.fXBold, 18, InkDim, 10, hud.matCallout);
    BuildLeagueRow();
    tDeEco = &FittedRow(c, hud.fTextB, 12, Money, 8, hud.matTextB);
    BuildGoal();
    tDeTip = &Row(c, hud.fTextB, 12, InkDim, "", 0, false, true);
    tDeTip->material = hud.matTextB;
    BuildButtons();
}

// Waiting for the kaiju's rage ----------------------------------------------------------------------------------------

void DuelEndView::HoldDuelEnd() {
    deHeld = true;
    deHurry = false;
    deHeldAt = hud.uiNow;
    hud.duel.edgePulse->color.a = 0;
    hud.hud->active = false;
    hud.touch.ReleasePointers();
}

void DuelEndView::UpdateHeldDuelEnd() {
    if (!deHeld) return;
    const float t = hud.uiNow - deHeldAt;
    const bool pressed = t > 0.6f && (deHurry || TouchView::AnyPress());
    deHurry = false;
    if (t < 7 && sim.kaiju.RageHoldsCard() && !pressed) return;
    deHeld = false;
    Telemetry::Event("duel_rage", {{"variant", sim.kaiju.RageName()},
                                   {"skipped", pressed ? 1 : 0},
                                   {"seconds", static_cast<float>(M3::RoundEven(t * 10)) / 10},
                                   {"replay", sim.duel.Replaying() ? 1 : 0}});
    DuelEnded();
}

void DuelEndView::DuelEnded() {
    if (sim.duel.Replaying()) return ShowDuelEnd(DuelCard::Replay);
    Ads::PlayEnded(true, !Duel::Rival || Duel::LastOutcome.won);
    ShowDuelEnd(Duel::Rival ? DuelCard::Result : DuelCard::Solo);
}

// What the card says --------------------------------------------------------------------------------------------------

static std::string ScoreLine(const std::string& name, double dollars) {
    return name + "   M " + Score::VantText(Score::VantOf(dollars)) + "   " + Score::Money(dollars);
}

void DuelEndView::ShowReplayEnd() {
    const RunRef &run = sim.duel.duelPlay, &mine = Duel::LastRun;
    tDeKick->text = L::F("Replay · {0}", DuelView::RivalName(run.get(), run == Duel::LastRunAtStart));
    tDeHead->text = run->died ? L::T("Brought down") : L::T("Time's up");
    tDeHead->color = Ink;
    tDeYou->text = ScoreLine(DuelView::RivalShort(run.get(), run == Duel::LastRunAtStart), run->score);
    tDeRiv->text = mine && mine != run ? ScoreLine(L::T("You"), mine->score) : "";
    for (Label* t : {tDeEco, tDeGoal, tDeTip, bDeDouble.label}) t->text.clear();
    deLeague->active = false;
    deBtns[0].label->text = L::T("Back");
    for (Rect* r : {deBtns[1].node, deBtns[2].node, deRow2}) r->active = false;
}

void DuelEndView::ShowWord(const Duel::Outcome& o, bool fell) {
    const bool lost = o.rival && !o.won && !o.draw;
    tDeHead->text = o.draw    ? L::T("Draw")
                    : o.won   ? L::T("You win")
                    : o.rival ? L::T("You lose")
                    : fell    ? L::T("Brought down")
                              : L::T("Done");
    tDeHead->color = lost ? Alarm : Ink;
    tDeKick->text = fell ? L::T("The military prevailed") : L::T("Time's up");
    if (o.coins >= 1)
        tDeKick->text += "   " + (o.firstWin ? L::F("+{0:N0} coins (first win today: double)", o.coins)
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

void DuelEndView::ShowDuelGoal(const Duel::Outcome& o) {
    const Aim g = NextGoal::AfterDuel(o.gift);
    tDeGoal->text = g.text;
    if (!g.Any()) return;
    deGoalIc.Set(GoalIcon(g));
    const int pips = g.Pips() ? g.need : 0;
    for (int i = 0; i < 5; ++i) {
        deGoalPips[i]->active = i < pips;
        deGoalPips[i]->graphic->color = i < g.have ? Breath : Fade(Ink, 0.2f);
    }
    const bool bar = g.need > 0 && pips == 0;
    deGoalBar->active = bar;
    deGoalFill->size.x = 64 * g.Fraction();
    const float at = bar ? 97 : pips > 0 ? 31 + 11 * static_cast<float>(pips) : 25;
    tDeGoal->rect.SetInsets({at, 0, 0, 0});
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
    deWaiting = false;
    deBtns[0].label->text = o.gift ? L::T("See your rockets") : L::T("Next duel");
    deBtns[1].node->active = o.rival;
    deBtns[1].node->interactable = true;
    deBtns[1].label->text = lost ? L::T("See how they won") : L::T("Watch rival");
    deBtns[2].node->active = true;
    deBtns[2].node->Child("badge")->active = Store::Int(HubScreen::VISITED) != 1;
    if (lost && rival->trackOnly) OnlineDuels::PrefetchReplay(rival);

    const DuelAdvice advice = DuelAdvice::After(o, end);
    tDeTip->text = advice.tip;
    deBtns2[0].label->text = RematchText(o, end.you);
    deBtns2[1].label->text = advice.upgrade;
    for (const RowButton& b : deBtns2) b.node->active = !b.label->text.empty();
    deRow2->active = deBtns2[0].node->active || deBtns2[1].node->active;

    deDoubled = end.doubled;
    const bool offer = o.coins >= 1 && (end.doubled || Ads::RewardedReadyFor("duel_double"));
    bDeDouble.node->interactable = !end.doubled;
    bDeDouble.label->text = !offer        ? ""
                            : end.doubled ? L::F("Doubled: +{0:N0} coins", 2 * o.coins)
                                          : L::F("Watch an ad: double the {0:N0} coins", o.coins);
}

void DuelEndView::ShowResult(const LiveEnd& end) {
    const Duel::Outcome& o = Duel::LastOutcome;
    ShowWord(o, end.fell);
    tDeYou->text = ScoreLine(L::T("You"), end.you);
    const DuelRec* rival = Duel::Rival.get();
    tDeRiv->text = rival ? ScoreLine(DuelView::RivalName(rival, DuelView::RivalIsOwn()), rival->score) : "";
    tDeEco->text = Economy(o);
    ShowLeagueRow();
    ShowDuelGoal(o);
    ShowActions(o, end);
}

void DuelEndView::ShowDuelEnd(DuelCard card) {
    duelCard = card;
    if (card == DuelCard::Result || card == DuelCard::Solo) {
        liveEnd.reset();
        deDoubled = false;
        ArmDuelMoments();
    }
    const LiveEnd end = DuelWays::EndNow(hud);
    if (card == DuelCard::Replay)
        ShowReplayEnd();
    else
        ShowResult(end);

    const bool slams = card == DuelCard::Result;
    deTug.node->Parent()->active = slams || card == DuelCard::Again;
    deTugTo = Duel::Rival ? DuelView::TugAt(end.you, Duel::Rival->score) : 0.5f;
    deTugFrom = slams ? hud.duel.tugPos : deTugTo;
    DuelView::SetTug(deTug, deTugFrom);
    deSlam = slams ? 0 : -1;
    deSlammed = false;
    tDeHead->color.a = slams ? 0 : 1;
    tDeHead->rect.scale = Vec2(1);

    hud.duel.edgePulse->color.a = 0;
    hud.hud->active = false;
    duelEnd->active = true;
    duelEndInner->takesTaps = false;
    deOpenAt = hud.uiNow + DE_DEAF;
    hud.touch.ReleasePointers();
    FitDuelEnd();
}

// Rows that a low screen has no room for go, the least important first.
void DuelEndView::FitDuelEnd() {
    const bool portrait = hud.Portrait();
    deShade->active = !portrait;   // there long lines reach out over the city
    constexpr float BESIDE = 238;  // the league's strip
    const bool below = portrait || tDeLeagueN->PreferredWidth() > duelEndInner->size.x - BESIDE;
    deLeague->preferredHeight = below ? 38 : 20;
    const Vec2 points = below ? Vec2(0, -19) : Vec2(BESIDE, 0);
    tDeLeagueN->rect.Place(TL, TL, points, {duelEndInner->size.x - points.x, 18});
    Ground(*tDeLeagueN);
    for (Label* t : {tDeYou, tDeRiv, tDeEco, tDeTip}) t->rect.active = !t->text.empty();
    deDouble->active = !bDeDouble.label->text.empty();
    deGoal->active = !tDeGoal->text.empty();
    LayRow(std::span(&bDeDouble, 1));
    LayRow(deBtns);
    LayRow(deBtns2);
    const float room = hud.safeUnits.y - 30;
    for (Rect* row : {&tDeTip->rect, deDouble, deGoal}) {
        duelEndInner->LayOut();
        if (duelEndInner->size.y <= room) break;
        row->active = false;
    }
    FitHeight(*duelEndInner, room);
}

// The slam ------------------------------------------------------------------------------------------------------------

// The bar runs on to the final scores, a little too far and back; then the word drops.
void DuelEndView::Slam() {
    constexpr float RUN = 0.45f, DROP = 0.16f;
    const float x = std::clamp(deSlam / RUN, 0.0f, 1.0f) - 1;
    const float eased = 1 + 2.70158f * x * x * x + 1.70158f * x * x;
    DuelView::SetTug(deTug, std::clamp(M3::Lerp(deTugFrom, deTugTo, eased), 0.02f, 0.98f));
    if (deSlam >= RUN && !std::exchange(deSlammed, true)) {
        const Duel::Outcome& o = Duel::LastOutcome;
        sim.sound.Sfx(o.won ? "unlock" : o.draw ? "whoosh" : "stomphit", 0.8f);
    }
    const float drop = std::clamp((deSlam - RUN) / DROP, 0.0f, 1.0f);
    tDeHead->color.a = drop;
    tDeHead->rect.scale = Vec2(1.4f - 0.4f * drop * drop);
    if (deSlam > RUN + DROP) deSlam = -1;
}

void DuelEndView::UpdateDuelEndAnim(float udt) {
    if (!duelEnd->active) return;
    duelEndInner->takesTaps = hud.uiNow >= deOpenAt;
    UpdateDuelMoments(udt);
    UpdateLeagueRow(udt);
    if (deSlam < 0) return;
    deSlam += udt;
    Slam();
}

}  // namespace vantorel
