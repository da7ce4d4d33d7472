// Everything that the hub reads of progress and economy when it is shown, in one go. Budget: 0.1 ms.

#include <benchmark/benchmark.h>

#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Meta/Upgrades.h"

using namespace vantorel;

static void ReadHub(benchmark::State& state) {
    for (int pick = 0; pick < 20; pick++) Progress::Win(pick, 7);
    Duel::SetRP(500);
    for (int i = 0; i < 5; i++) Chests::FromWin(3);
    for (auto _ : state) {
        int sum = Coins::Balance() + Gems::Balance() + Parts::Count() + Progress::Frontier() + Progress::WonCount();
        sum += Duel::League() + Duel::MatchLeague() + Duel::WinStreak() + Duel::FirstWinToday() + Duel::BestEver();
        sum += Upgrades::Current().Power() + AddOns::Current().Power() + CityStreak::Days() + Calendar::CanClaim();
        for (int i = 0; i < Chests::SLOTS; i++)
            sum += Chests::Ready(i) + Chests::Get(i).kind + (Chests::SecondsLeft(i) > 0);
        sum += Chests::CanTakeMore() + static_cast<int>(Chests::NextWin());
        for (int i = 0; i < Quests::COUNT; i++) sum += Quests::Done(i) + Quests::Claimed(i);
        sum += Season::Tier() + Season::ToClaim() + Season::Premium() + Skins::IndexOf(&Skins::Worn());
        for (int region = 0; region < 6; region++)
            sum += Progress::IsUnlocked(Progress::EndlessOf(region)) + (Daily::Best(region) > 0);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(ReadHub)->Unit(benchmark::kMicrosecond);
