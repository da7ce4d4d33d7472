#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

static int CappedPower(const Kit& kit, const Loadout& addons, int league) {
    int cap = Duel::Cap(league);
    return kit.Capped(cap).Power() + addons.Capped(cap).Power();
}

int Duel::PowerIn(const DuelRec* run, int league) { return run ? CappedPower(run->kit, run->addons, league) : 0; }
int Duel::MyPower(int league) { return CappedPower(Upgrades::Current(), AddOns::Current(), league); }

int Duel::ShortFor() {
    int next = League() + 1;
    return next > 5 || PowerFor(next) ? 0 : next;
}

Duel::Gate Duel::Gated(int from, int to) {
    Gate gate = {to, 0};
    // One league after the other, so that the points end below the lowest one that refuses.
    for (int league = LeagueOfRP(to); league > LeagueOfRP(from) && !PowerFor(league); league = LeagueOfRP(gate.rp))
        gate = {LeagueRP(league) - 1, league};
    return gate;
}

int Duel::WinFromHere(int delta) { return Gated(RP(), RP() + delta).rp - RP(); }
int Duel::LossFromHere(int delta) { return std::max(delta, Floor() - RP()); }

int Duel::Underdog(const DuelRec* rival) {
    if (!rival) return 0;
    return std::clamp(M3::RoundEven((0.5f - DuelMatch::ChanceAgainst(rival)) * 20), 0, 10);
}

Duel::FirstReach Duel::GrantFirstReach(int league) {
    FirstReach reach = {.league = league};
    int best = BestEver();
    for (int l = best + 1; l <= std::min(league, 5); l++) {
        const LeagueDef& def = LeagueAt(l);
        ChestContents crate = Chests::Grant(def.firstChest, l, "league_first");
        reach.crate = {crate.kind, reach.crate.coins + crate.coins, reach.crate.parts + crate.parts};
        Gems::Add(def.firstGems, "league_first");
        Coins::Add(def.firstCoins, "league_first");
        reach.gems += def.firstGems;
        reach.coins += def.firstCoins;
        reach.any = true;
        Telemetry::Event("league_first", {{"league", l},
                                          {"gems", def.firstGems},
                                          {"coins", def.firstCoins},
                                          {"crate", Chests::LowerName(crate.kind)}});
    }
    if (best < league) {
        Store::SetInt("vantorel.duel.best", league);
        Store::Save();
    }
    return reach;
}

std::string Duel::FirstReachWords(int league) {
    const LeagueDef& def = LeagueAt(league);
    return CrateWords(def.firstChest, def.firstCoins, def.firstGems);
}

std::string Duel::CrateWords(ChestKind kind, int coins, int gems) {
    std::string name = L::T(Chests::NAMES[static_cast<int>(kind)]);
    if (coins > 0 && gems > 0) return L::F("{0}, {1:N0} coins, {2} gems", name, coins, gems);
    if (coins > 0) return L::F("{0}, {1:N0} coins", name, coins);
    return gems > 0 ? L::F("{0}, {1} gems", name, gems) : name;
}

}  // namespace vantorel
