#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// What the run is after: its line, its flag, and how far the score has come.
struct MeterView::Aim {
    enum Kind { Duel, Replay, Best, BestToday, NewBest, Endless, Open, Opening, Fight, BossAt, PortalAt } kind;
    float number = 0;
    float m = 1;
};

namespace {

using Aim = MeterView::Aim;

constexpr float RATE = 36;          // samples a second
constexpr float START = 4;          // the score at which the trace leaves the left edge
constexpr float CELEBRATED = 4.3f;  // a best score below this one isn't spoken of

Aim AimOf(const Sim& sim, float score) {
    const CityDef& def = sim.city.def;
    const float target = sim.portal.PortalTarget();
    if (def.duel) return {sim.duel.Replaying() ? Aim::Replay : Aim::Duel};
    if (target <= 0) {
        const bool daily = def.day >= 0;
        const float best = daily ? Daily::Best(def.region) : sim.G.best;
        if (best > CELEBRATED && score < best)
            return {daily ? Aim::BestToday : Aim::Best, best, M3::Clamp01((score - START) / (best - START))};
        return {best > CELEBRATED ? Aim::NewBest : Aim::Endless};
    }
    if (sim.portal.PortalOpen) return {Aim::Open};
    if (sim.bosses.boss) return {sim.bosses.boss->dead ? Aim::Opening : Aim::Fight};
    const float m = M3::Clamp01((score - START) / (target - START));
    return {def.boss != BossKind::None ? Aim::BossAt : Aim::PortalAt, target, m};
}

std::string TextOf(const Aim& aim) {
    const char* violet = HudPalette::VioletHex;
    switch (aim.kind) {
        case Aim::Duel:
            return L::T("Most destruction wins");
        case Aim::Replay:
            return L::T("Replay");
        case Aim::Best:
            return L::F("Best {0}", Score::VantText(aim.number));
        case Aim::BestToday:
            return L::F("Best today {0}", Score::VantText(aim.number));
        case Aim::NewBest:
            return L::T("<color=#9cf3ff>New best</color>");
        case Aim::Endless:
            return L::T("Vantorel");
        case Aim::Open:
            return L::F("<color={0}>Portal open</color>", violet);
        case Aim::Opening:
            return L::F("<color={0}>Portal opening</color>", violet);
        case Aim::Fight:
            return L::T("<color=#ff5040>Boss fight</color>");
        case Aim::BossAt:
            return L::F("Boss at <color=#ff5040>{0}</color>", Score::TargetText(aim.number));
        case Aim::PortalAt:
            return L::F("Portal at <color={0}>{1}</color>", violet, Score::TargetText(aim.number));
    }
    return {};
}

}  // namespace

// Building ------------------------------------------------------------------------------------------------------------

void MeterView::Build() {
    auto child = [](Rect& parent, const char* name, Vec2 anchor, Vec2 pos, Vec2 size) -> Rect& {
        return Rect::Make(name, parent).Place(anchor, anchor, pos, size);
    };
    rect = &child(*hud.runRoot, "meter", TL, {12, -8}, {WIDTH, 68});
    hud.Shade(*rect);
    tVant = &hud.Typed(child(*rect, "vant", TL, {-1, 3}, {150, 30}), 25, Ink, "M 0.00");
    tGoal = &Fit(hud.Typed(child(*rect, "goal", TR, {-17, -9}, {124, 13}), 10, Ink, "", Align::TopRight), 0.6f);

    Rect& strip = child(*rect, "strip", TL, {0, -28}, {WIDTH, 23});
    Inked<Ruler>(strip, "rule", {0, 0}, {WIDTH, RULE_H}, Fade(Ink, 0.8f), [](Ruler& r) {
        r.ticks = 24;
        r.major = 4;
        r.minorH = 2.5f;
        r.majorH = 5.5f;
    });
    gold = &Img(child(strip, "gold", BL, {0, 1}, {WIDTH, 2.2f}), white, Glint);
    gold->kind = ImageGraphic::Kind::FromLeft;
    gold->fill = 0;
    auto line = [&](const char* name, const Color& c, float thickness, float feather) {
        InkLine& made = child(strip, name, BL, {0, RULE_H}, {WIDTH, HEIGHT}).Show<InkLine>(c);
        made.thickness = thickness;
        made.feather = feather;
        for (int i = 0; i < SAMPLES; ++i) made.pts.push_back({static_cast<float>(i) * WIDTH / (SAMPLES - 1), 0});
        return &made;
    };
    traceShadow = line("trace shadow", {0, 0, 0, 0.5f}, 3.4f, 1.2f);
    trace = line("trace", Ink, 1.5f, 0.75f);
    pen = &Rect::Make("pen", strip).Place(BL, MID, {0, 0}, {7, 7});
    Img(*pen, circle, {0, 0, 0, 0.55f});
    Img(Rect::Make("dot", *pen).Place(MID, MID, {0, 0}, {4.6f, 4.6f}), circle, Red);

    flag = &child(strip, "flag", BR, {0, 0}, {16, 39});
    Img(child(*flag, "pole shadow", BR, {0.9f, 0}, {3.4f, 25}), white, {0, 0, 0, 0.45f});
    flagPole = &Img(child(*flag, "pole", BR, {0, 0}, {1.6f, 25}), white, Violet);
    flagIcon = Icon(*flag, Ic::Portal, 15, Violet, TR, {-7.5f, -6});

    tDmg = &hud.Typed(child(*rect, "dmg", TL, {0, -53.5f}, {110, 14}), 12, Money, "$0");
    goalChip = &child(*rect, "challenge", TL, {70, -54}, {160, 14});
    goalStar = &Img(child(*goalChip, "star", TL, {0, -1}, {11, 11}), starOff, Ink);
    tGoalChip = &Fit(hud.Typed(child(*goalChip, "t", TL, {15, -0.5f}, {150, 13}), 10.5f, Ink), 0.6f);
}

// The trace -----------------------------------------------------------------------------------------------------------

void MeterView::Reset() {
    ys = {};
    last = 0;
    sampleClock = 0;
    rolling = false;
}

float MeterView::Sample(float swing) {
    const float n = noise += 0.83f;
    const float y = std::sin(12.9898f * n) * 43758.547f, r = y - std::floor(y);
    return std::clamp(swing * (0.45f * std::sin(3.1f * n) + 0.3f * std::sin(7.9f * n + 1.3f) + 0.9f * (r - 0.5f)),
                      -1.0f, 1.0f);
}

// Grows to the right as the score nears its goal, and runs on like paper once that is reached.
void MeterView::Trace(float m, float swing, float udt) {
    constexpr int LAST = SAMPLES - 1;
    const int count = m >= 1 ? LAST : std::clamp(M3::RoundEven(LAST * m), 0, LAST);
    auto writeUpTo = [&](int end) {
        while (last < end) ys[++last] = Sample(swing);
    };
    if (m >= 1) {
        if (!rolling) writeUpTo(LAST);
    } else if (rolling || count < last) {
        Reset();
    }
    rolling = m >= 1;

    const float clock = std::min(udt, 0.1f) + sampleClock;
    const int steps = static_cast<int>(RATE * clock);
    sampleClock = clock - static_cast<float>(steps) / RATE;
    for (int i = 0; i < steps; ++i) {
        if (rolling)
            std::shift_left(ys.begin() + 1, ys.end(), 1);
        else
            writeUpTo(count);
        ys[count] = Sample(swing);
    }
    writeUpTo(count);

    const int drawn = count + 1;
    const float middle = HEIGHT / 2;
    if (steps > 0 || drawn != trace->count) {
        for (InkLine* line : {trace, traceShadow}) {
            for (int i = 0; i < drawn; ++i) line->pts[i].y = middle * (1 + ys[i]);
            line->count = drawn;
            line->Rebuild();
        }
    }
    pen->position = trace->pts[count] + Vec2(0, RULE_H);
}

// Every frame ---------------------------------------------------------------------------------------------------------

void MeterView::ShowScore(float score, float udt) {
    const GState& G = sim.G;
    if (int hundredths = Score::Hundredths(score); hundredths != magShown) {
        if (magShown >= 0 && hundredths - magShown >= 3) magJolt = 1;
        magShown = hundredths;
        tVant->text = "M " + Score::VantText(score);
        const float room = WIDTH - 17 - 1.1f * tVant->PreferredWidth() - 4;
        tGoal->rect.size.x = std::min(124.0f, room);
    }
    magJolt = std::max(0.0f, magJolt - 5 * udt);
    const float t = static_cast<float>(std::fmod(Clock::Real(), 1000)), shake = G.trauma * G.trauma;
    tVant->rect.position = {-1 + 1.6f * shake * std::sin(83 * t), 3 + 0.96f * shake * std::sin(67 * t + 1)};
    tVant->rect.scale = Vec2(1 + 0.1f * magJolt);
    if (G.damage != dmgShown) {
        dmgShown = G.damage;
        tDmg->text = Score::Money(G.damage);
        goalChip->position.x = std::ceil(tDmg->PreferredWidth()) + 12;
    }
}

void MeterView::ShowAim(const Aim& aim) {
    const int key = aim.kind * 100000 + Score::Hundredths(aim.number);
    if (key != goalShown) {
        goalShown = key;
        tGoal->text = TextOf(aim);
        const bool best = aim.kind == Aim::Best || aim.kind == Aim::BestToday;
        const bool boss = aim.kind == Aim::Fight || aim.kind == Aim::BossAt;
        flag->active = best || boss || aim.kind == Aim::PortalAt || aim.kind == Aim::Open || aim.kind == Aim::Opening;
        flagIcon.Set(best ? Ic::Podium : boss ? Ic::Skull : Ic::Portal);
        flagPole->color = flagIcon.icon->color = best ? Glint : boss ? Alarm : Violet;
        tGoal->rect.position = {flag->active ? -17 : 0, -9};
    }
    const bool reached = aim.m >= 1 && sim.portal.PortalTarget() > 0;
    const float wave = reached ? std::sin(5 * static_cast<float>(Clock::Real())) : 0;
    flagIcon.icon->color.a = reached ? 0.75f + 0.25f * wave : 1;
    flagIcon.icon->rect.Parent()->scale = Vec2(1 + 0.12f * wave);
}

void MeterView::ShowChallenge() {
    const Sim& sim = hud.sim;
    const Goal& goal = sim.city.def.challenge;
    goalChip->active = !sim.city.def.endless && goal.kind != GoalKind::None;
    if (!goalChip->active) return;
    const int need = static_cast<int>(goal.n);
    const int have = goal.kind == GoalKind::Leveled ? std::min(sim.G.leveled, need)
                     : goal.kind == GoalKind::Kills ? std::min(sim.G.kills, need)
                                                    : 0;
    const int key = sim.goals.ChallengeDone ? -2 : have;
    if (key == chipShown) return;
    chipShown = key;
    if (sim.goals.ChallengeDone)
        tGoalChip->text = L::T("Done");
    else if (goal.kind == GoalKind::Leveled)
        tGoalChip->text = L::F("{0}/{1:0} leveled", have, need);
    else if (goal.kind == GoalKind::Kills)
        tGoalChip->text = L::F("{0}/{1:0} units", have, need);
    else
        tGoalChip->text = L::T(goal.label);
    goalStar->sprite = sim.goals.ChallengeDone ? starOn : starOff;
    goalStar->color = tGoalChip->color = sim.goals.ChallengeDone ? Glint : Ink;
}

void MeterView::Update(float udt) {
    const GState& G = sim.G;
    const float score = Score::VantOf(G.damage);
    const Aim aim = AimOf(sim, score);
    ShowScore(score, udt);
    ShowAim(aim);
    ShowChallenge();

    // Beyond the portal the city may ask for a higher score.
    const Goal& bar = sim.city.def.bar;
    const float target = sim.portal.PortalTarget();
    const bool beyond = target > 0 && sim.portal.PortalOpen && bar.kind == GoalKind::Vantorel && bar.n > target;
    gold->fill = beyond ? M3::Clamp01((score - target) / (bar.n - target)) : 0;

    Trace(aim.m, M3::Clamp01(1.3f * G.trauma * G.trauma + 0.045f + (sim.M.breath ? 0.1f : 0)), udt);
}

}  // namespace vantorel
