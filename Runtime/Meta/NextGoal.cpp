#include "Runtime/Meta/NextGoal.h"

#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"

namespace vantorel {

static std::string NameOf(AddOn a) { return L::T(AddOns::NAMES[static_cast<int>(a)]); }

float Aim::Fraction() const {
    return need <= 0 ? 0 : std::clamp(static_cast<float>(have) / static_cast<float>(need), 0.0f, 1.0f);
}

bool NextGoal::Worn(AddOn a) {
    return AddOns::Worn(0) == static_cast<int>(a) || AddOns::Worn(1) == static_cast<int>(a);
}

static Aim ReadyAddOn() {
    for (bool worn : {true, false}) {
        for (int i = 0; i < AddOns::KINDS; i++) {
            AddOn a = AddOn(i);
            if (NextGoal::Worn(a) != worn || !AddOns::CanLevel(a)) continue;
            std::string text = AddOns::Unlocked(a) ? L::F("{0} level {1} is ready: level it on the Kaiju card",
                                                          NameOf(a), AddOns::Level(a) + 1)
                                                   : L::F("{0} is ready to unlock on the Kaiju card", NameOf(a));
            return {AimKind::AddOnReady, a, 0, 0, text};
        }
    }
    return {};
}

Aim NextGoal::AfterDuel(bool gift) {
    if (gift)
        return {AimKind::Gift, AddOn::Rockets, 3, 3,
                L::T("Spine rockets unlocked: worn and ready, tap its button next duel")};
    int played = Duel::Played();
    if (!AddOns::AnyEarned() && played <= 2)
        return {
            AimKind::Gift, AddOn::Rockets, played, 3,
            played == 2 ? L::T("Spine rockets: your next duel") : L::F("Spine rockets: {0} more duels", 3 - played)};
    if (Aim ready = ReadyAddOn(); ready.Any()) return ready;
    if (Aim gate = PowerGate(); gate.Any()) return gate;
    if (!Chests::CanTakeMore())
        return {AimKind::CratesFull, AddOn::Rockets, 0, 0,
                L::T("Crate slots full: open one on the hub, so wins bring crates again")};
    if (int streak = Duel::WinStreak(); streak == 1 || streak == 2)
        return {
            AimKind::Streak, AddOn::Rockets, streak, Eco::WIN_STREAK,
            L::P(Eco::WIN_STREAK - streak, "{0} more win in a row: a bonus {1}", "{0} more wins in a row: a bonus {1}",
                 L::T(Chests::NAMES[static_cast<int>(Eco::WIN_STREAK_CHEST)]))};
    Aim league = League(), step = AddOnStep();
    return step.Any() && (!league.Any() || step.Fraction() > league.Fraction()) ? step : league;
}

Aim NextGoal::PowerGate() {
    constexpr int WORTH = 40;  // a few wins ahead the gate doesn't matter yet
    int league = Duel::ShortFor();
    if (league <= 0 || Duel::WinFromHere(WORTH) >= WORTH) return {};
    int have = Duel::MyPower(league), need = Duel::Need(league);
    return {AimKind::League, AddOn::Rockets, have, need,
            L::F("{0} needs Power {1}: yours is {2}. Upgrade on the Kaiju card", Duel::LeagueName(league), need, have)};
}

Aim NextGoal::League() {
    int league = Duel::League();
    if (league >= 5) return {};
    int from = Duel::LeagueRP(league), to = Duel::LeagueRP(league + 1), rp = Duel::RP();
    return {AimKind::League, AddOn::Rockets, std::max(0, rp - from), to - from,
            L::F("{0} League: {1}/{2} RP", L::T(Duel::LeagueAt(league + 1).name), rp, to)};
}

Aim NextGoal::AddOnStep() {
    Aim best;
    float bestScore = -1;
    int parts = Parts::Count(), coins = Coins::Balance();
    for (int i = 0; i < AddOns::KINDS; i++) {
        AddOn a = AddOn(i);
        AddOns::Cost cost = AddOns::NextCost(a);
        if (cost.parts <= 0) continue;
        Aim aim = {.kind = AimKind::AddOnStep, .addOn = a};
        int level = AddOns::Level(a);
        if (cost.coins == 0 || parts < cost.parts) {
            aim.have = std::min(parts, cost.parts);
            aim.need = cost.parts;
            aim.text = level > 0 ? L::F("{0} level {1}: {2}/{3} parts", NameOf(a), level + 1, parts, cost.parts)
                                 : L::F("{0}: {1}/{2} parts to unlock", NameOf(a), parts, cost.parts);
        } else {
            aim.have = std::min(coins, cost.coins);
            aim.need = cost.coins;
            aim.text =
                L::F("{0} level {1}: parts in hand, {2:N0}/{3:N0} coins", NameOf(a), level + 1, coins, cost.coins);
        }
        float score = aim.Fraction() + (Worn(a) ? 0.001f : 0);
        if (score <= bestScore) continue;
        bestScore = score;
        best = aim;
    }
    return best;
}

}  // namespace vantorel
