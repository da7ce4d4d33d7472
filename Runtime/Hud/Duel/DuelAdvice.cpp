#include "Runtime/Hud/Duel/DuelAdvice.h"

#include <algorithm>
#include <optional>

#include "Runtime/App/L.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Upgrades.h"

namespace vantorel {

static std::string NameOf(Stat stat) { return L::T(Upgrades::NAMES[static_cast<size_t>(stat)]); }

static std::string UpgradeText(Stat stat) {
    return L::F("{0} {1}: {2:N0} coins", NameOf(stat), Upgrades::Level(stat) + 1, Upgrades::NextCost(stat));
}

// The cheapest level that counts for the power which the next league asks.
static std::optional<Stat> ForThePower(int league) {
    std::optional<Stat> best;
    for (int i = 0; i < Kit::TRACKS; ++i) {
        const Stat stat{i};
        const int cost = Upgrades::NextCost(stat);
        if (Upgrades::Level(stat) >= Duel::Cap(league) || cost <= 0) continue;
        if (!best || cost < Upgrades::NextCost(*best)) best = stat;
    }
    return best;
}

// Where a clearly stronger rival is furthest ahead, of what the player can pay.
static std::optional<Stat> AgainstThem(const DuelRec* rival, std::string& why) {
    const int league = Duel::League(), cap = Duel::Cap(league);
    if (!rival || 1.1f * static_cast<float>(Duel::MyPower(league)) >= static_cast<float>(Duel::PowerIn(rival, league)))
        return {};
    std::optional<Stat> best;
    int most = 0;
    for (int i = 0; i < Kit::TRACKS; ++i) {
        const Stat stat{i};
        const int level = Upgrades::Level(stat), theirs = std::min(rival->kit[stat], cap);
        const int cost = Upgrades::NextCost(stat);
        if (theirs - level <= most || cost <= 0 || cost > Coins::Balance()) continue;
        best = stat;
        most = theirs - level;
        why = L::F("Their {0} {1}, yours {2}.", NameOf(stat), theirs, level);
    }
    return best;
}

static std::string TipText(const Duel::Outcome& o, const DuelEndView::LiveEnd& end) {
    if (end.fell) return L::T("The military brought you down. Keep moving, and smash the tanks before they settle.");
    // The first add-on that this very duel brought couldn't be fired in it.
    if (end.abilityUses == 0 && AddOns::AnyUnlocked() && !o.gift)
        return L::T("Fire your add-ons: they recharge, so every press is free damage.");
    return L::T("See how they won: where they scored and what they fired.");
}

DuelAdvice DuelAdvice::After(const Duel::Outcome& o, const DuelEndView::LiveEnd& end) {
    constexpr int WIN = 40;  // rank points of a good one
    const bool lost = o.rival && !o.own && !o.won && !o.draw;
    const int gate = Duel::ShortFor();
    const bool stopped = gate > 0 && (o.stopped > 0 || Duel::WinFromHere(WIN) < WIN);
    DuelAdvice advice;
    const std::optional<Stat> stat = stopped ? ForThePower(gate)
                                     : lost  ? AgainstThem(Duel::Rival.get(), advice.tip)
                                             : std::nullopt;
    if (stat) advice.upgrade = UpgradeText(*stat);
    if (!lost) return advice;
    if (!stat && !stopped) advice.tip = TipText(o, end);
    if (Duel::FirstWinToday()) advice.tip = L::Sentences({advice.tip, L::T("Your first win today pays double coins.")});
    return advice;
}

}  // namespace vantorel
