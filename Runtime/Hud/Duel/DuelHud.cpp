#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Format.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// Building ------------------------------------------------------------------------------------------------------------

// Across the band, that far from its upper edge.
static Rect& Line(Rect& parent, const char* name, float y, float height) {
    Rect& r = Rect::Make(name, parent);
    r.anchorMin = {0, 1};
    r.anchorMax = {1, 1};
    r.SetInsets({0, 0, y, -y - height});
    return r;
}

void DuelView::BuildScoreRow() {
    scoreRow = &Line(*top, "score", 48, 14);
    Rect& name = Rect::Make("lab", *scoreRow).Place(TL, TL, {0, 0}, {60, 14});
    tScoreL = &Shrinking(hud.Typed(name, 9.5f, Breath, "", Align::TopLeft, 8), 6);
    Rect& track = Line(*scoreRow, "track", 3, 8);
    track.SetInsets({64, 70, 3, -11});
    Img(track, white, Fade(GlassC, DarkA(0.5f)));
    Rect& fill = Rect::Make("fill", track);
    fill.Stretch({1, 1, 1, 1});
    scoreFill = &Img(fill, white, Breath);
    scoreFill->kind = ImageGraphic::Kind::FromLeft;
    Rect& value = Rect::Make("v", *scoreRow).Place(TR, TR, {0, 0}, {66, 14});
    tScoreV = &Txt(value, hud.fXBold, 12, Breath, "$0", Align::TopRight);
    tScoreV->material = hud.matCallout;
}

void DuelView::BuildReplayButtons() {
    replayButtons = &Rect::Make("duel side", *hud.runRoot).Place(BR, BR, {-14, 14}, {84, 96});
    replayButtons->active = false;
    Button& skip = hud.Btn(*replayButtons, L::T("Skip"), TR, {0, 0}, {84, 40}, hud.fXBold, 14, 8,
                           [this] { sim.duel.SkipReplay(); });
    Button& fast = hud.Btn(*replayButtons, "2×", TR, {0, -50}, {84, 40}, hud.fXBold, 14, 4,
                           [] { Duel::ReplaySpeed = Duel::ReplaySpeed > 1.5f ? 1 : 2; });
    tFast = LabelOf(fast);
    tFast->color = LabelOf(skip)->color = Ink;
}

void DuelView::Build() {
    top = &Rect::Make("duel", *hud.runRoot).Place(TC, TC, {0, -8}, {420, 84});
    top->active = sim.duel.InDuel();
    top->alpha = 0;
    top->takesTaps = false;
    hud.Shade(*top, 12);
    tKick = &Shrinking(hud.Typed(Line(*top, "kick", 0, 13), 10, Ink, "", Align::Top, 10), 6);
    Rect& clock = Rect::Make("clock", *top).Place(TC, MID, {0, -28}, {200, 32});
    tClock = &Txt(clock, hud.fBlack, 30, Ink, "", Align::Center, 1);
    tClock->material = hud.matShadow;
    BuildScoreRow();

    tug = TugBar(*top, 48, 12);
    auto sum = [&](const char* name, Vec2 corner, const Color& c, Align align) {
        Rect& r = Rect::Make(name, *top).Place(corner, corner, {0, -63}, {130, 15});
        Label& t = Shrinking(Txt(r, hud.fXBold, 11.5f, c, "", align), 7);
        t.material = hud.matCallout;
        return &t;
    };
    tTugYou = sum("youv", TL, Breath, Align::TopLeft);
    tTugRiv = sum("rivv", TR, RivalC, Align::TopRight);

    news.Build(*top);

    Rect& edge = Rect::Make("edge pulse", *hud.root);
    edge.Stretch();
    edge.SetFirst();
    edgePulse = &Img(edge, EdgeSprite(), {1, 0.2f, 0.14f, 0}, true);
    BuildReplayButtons();
}

// Every frame ---------------------------------------------------------------------------------------------------------

// The rival's whole name where the band has room for it.
void DuelView::ShowKick() {
    const float band = top->size.x;
    if (std::exchange(kickBand, band) == band) return;
    const DuelRec* run = sim.duel.Replaying() ? sim.duel.duelPlay.get() : Duel::Rival.get();
    const bool own = run && run == Duel::LastRunAtStart.get();
    auto write = [&](const std::string& name) {
        tKick->text = sim.duel.Replaying() ? L::F("Replay · {0}", name)
                      : run                ? L::F("Rampage duel · vs {0}", name)
                                           : L::T("Rampage duel");
    };
    write(RivalName(run, own));
    if (tKick->PreferredWidth() > band) write(RivalShort(run, own));
}

void DuelView::ShowTug(double you, double rival) {
    const float k = std::clamp(1 - std::exp(-6 * hud.uiDt), 0.0f, 1.0f);
    tugPos += (TugAt(you, rival) - tugPos) * k;
    SetTug(tug, tugPos);
    const bool down = news.RivalDown(), ahead = you >= rival;
    const Color theirs = down ? Color(0.55f, 0.58f, 0.62f) : RivalC;
    tug.you->color = Fade(Breath, ahead ? 1 : 0.5f);
    tug.rival->color = Fade(theirs, ahead && !down ? 0.5f : 1);
    tTugYou->text = L::T("You") + "  " + Score::Money(you);
    tTugRiv->text = Score::Money(rival) + "  " + (down ? L::T("KO") : RivalIsOwn() ? L::T("Last run") : L::T("Rival"));
    tTugRiv->color = down ? InkDim : theirs;
}

void DuelView::ShowScoreRow(const char* name, const Color& c, double score, double full) {
    tScoreL->text = L::T(name);
    tScoreV->text = Score::Money(score);
    scoreFill->fill = static_cast<float>(std::min(1.0, score / full));
    tScoreL->color = tScoreV->color = scoreFill->color = c;
}

// The clock beats, and the rim of the picture glows with every second.
void DuelView::FinalTen(float left) {
    const bool final = left > 0 && left <= 10 && sim.G.state == GS::Play;
    if (left > 10.5f) finalAt = -1;
    if (final && finalAt < 0) {
        finalAt = hud.uiNow;
        sim.sound.Sfx("countdown", 0.85f);
        news.Say(L::T("10 seconds left!"), Alarm, 2.4f, 4);
        Haptics::Impact(0.5f);
    }
    const int second = static_cast<int>(std::ceil(left));
    const bool last = second <= 3;
    if (final && lastTick >= 1 && second != lastTick) {
        sim.sound.Sfx("tick", last ? 1 : 0.75f);
        if (second <= 5) Haptics::Impact(last ? 0.35f : 0.2f);
    }
    lastTick = second;

    const float k = std::clamp(1 - left / 10, 0.0f, 1.0f), beat = left - std::floor(left);
    const float flash = std::clamp(1 - (hud.uiNow - finalAt) / 0.8f, 0.0f, 1.0f);
    const float glow = std::max((last ? 0.26f : 0.16f) * beat * beat + 0.12f * (1 + k), 0.5f * flash);
    edgePulse->color = {1, 0.3f - 0.18f * k, 0.08f, final ? glow : 0};
    tClock->rect.scale = Vec2(final ? 1.2f + 0.25f * beat * beat * beat : 1);
    tKick->color.a = final ? 0.15f : 1;
}

// What a watched run is compared with: the player's own in the same city.
static RunRef RunBeside(const Sim& sim) {
    const RunRef& mine = Duel::LastRun;
    const bool fits =
        mine && mine != sim.duel.duelPlay && mine->seed == sim.duel.duelPlay->seed && Duel::SameRules(mine.get());
    return fits ? mine : nullptr;
}

void DuelView::Update() {
    if (!sim.duel.InDuel()) return;
    top->alpha = std::min(1.0f, top->alpha + hud.uiDt / 0.3f);
    const bool replaying = sim.duel.Replaying();
    replayButtons->active = replaying;
    if (replaying) tFast->text = Duel::ReplaySpeed > 1.5f ? "1×" : "2×";
    ShowKick();

    const float left = std::max(0.0f, Duel::LENGTH - sim.G.t);
    if (const float seconds = std::ceil(left); std::exchange(clockShown, seconds) != seconds)
        tClock->text = Score::Clock(seconds);
    tClock->color = left <= 10 && !replaying ? Alarm : Ink;

    const RunRef beside = replaying ? RunBeside(sim) : Duel::Rival;
    const double score = sim.G.damage, other = beside ? beside->ScoreAt(sim.G.t) : 0;
    const double you = replaying ? other : score, rival = replaying ? score : other;
    news.Tell(beside ? (replaying ? sim.duel.duelPlay.get() : beside.get()) : nullptr, you, rival);
    tug.node->active = tTugYou->rect.active = tTugRiv->rect.active = beside != nullptr;
    scoreRow->active = !beside;
    if (beside)
        ShowTug(you, rival);
    else if (replaying)
        ShowScoreRow(L::N("Score"), RivalC, score, std::max(1e8f, sim.duel.duelPlay->score));
    else
        ShowScoreRow(L::N("You"), Breath, score, std::max(1e8, score));

    if (replaying)
        news.BestMomentPace();
    else
        FinalTen(left);
}

}  // namespace vantorel
