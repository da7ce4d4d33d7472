#include <algorithm>
#include <limits>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

// clang-format off
constexpr std::array<Duel::LeagueDef, 6> Duel::LEAGUES = {{
    //                     rp  m     cap need hurt  pay loss  first reached
    {L::N("Village"),     0, 0,     2,  0, 1.8f,  75, -20, ChestKind::Supply, 0,    0},
    {L::N("Town"),      100, 8.4f,  4,  0, 2.0f,  95, -20, ChestKind::Field, 10,    0},
    {L::N("City"),      250, 9.1f,  6, 15, 2.3f, 115, -25, ChestKind::Field, 10,    0},
    {L::N("Capital"),   450, 9.3f,  8, 30, 2.3f, 135, -30, ChestKind::Titan, 15,    0},
    {L::N("Megacity"),  700, 9.5f, 10, 48, 2.3f, 155, -30, ChestKind::Titan, 25, 2000},
    {L::N("Titan"),    1000, 9.7f, 10, 60, 2.3f, 175, -30, ChestKind::Titan, 40, 5000},
}};
// clang-format on

const Duel::LeagueDef& Duel::LeagueAt(int league) { return LEAGUES[std::clamp(league, 0, 5)]; }

template <class T>
static int HighestBelow(T Duel::LeagueDef::*threshold, T value) {
    int league = 5;
    while (league > 0 && Duel::LEAGUES[league].*threshold > value) league--;
    return league;
}

int Duel::LeagueOfRP(int rp) { return HighestBelow(&LeagueDef::rp, rp); }
int Duel::LeagueOfVant(float m) { return HighestBelow(&LeagueDef::m, m); }
std::string Duel::LeagueName(int league) { return L::F("{0} League", L::T(LeagueAt(league).name)); }

int Duel::RP() { return Store::Int("vantorel.duel.rp"); }

void Duel::SetRP(int value) {
    Store::SetInt("vantorel.duel.rp", std::max(0, value));
    Store::Save();
}

int Duel::League() { return LeagueOfRP(RP()); }

int Duel::MatchPoints() {
    int rp = RP();
    return std::min(rp, Store::Int("vantorel.duel.mp", rp));
}

void Duel::SetMatchPoints(int value) {
    Store::SetInt("vantorel.duel.mp", std::clamp(value, 0, std::max(0, RP())));
    Store::Save();
}

bool Duel::Open() { return Progress::Beaten(OPEN_AFTER); }
int Duel::Played() { return std::max(0, Store::Int("vantorel.duel.played")); }
int Duel::WinStreak() { return Store::Int("vantorel.duel.streak"); }
int Duel::BestEver() { return std::clamp(Store::Int("vantorel.duel.best"), 0, 5); }

bool Duel::FirstWinToday() {
    return Store::Int("vantorel.duel.firstwin", std::numeric_limits<int>::min()) != Daily::Today();
}

float Duel::EarlyBite() {
    static constexpr std::array<float, 5> BITE = {0.25f, 0.25f, 0.25f, 0.5f, 0.75f};
    int played = Played();
    return played < 5 ? BITE[played] : 1;
}

void Duel::SeasonReset() {
    int threshold = LeagueRP(1);
    int match = MatchPoints();  // before the rank points, which cap them, go down
    auto halved = [&](int points) { return points > threshold ? threshold + (points - threshold) / 2 : points; };
    if (RP() > threshold) SetRP(halved(RP()));
    SetMatchPoints(halved(match));
}

}  // namespace vantorel
