#include "Runtime/Meta/Daily.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"

namespace vantorel {

static constexpr int NEVER = std::numeric_limits<int>::min();

std::function<DateTime()> Daily::Clock = vantorel::Clock::Utc;

DateTime Daily::Epoch() {
    static const DateTime epoch = DateTime::Of(2026, 10, 1, 7);
    return epoch;
}

int Daily::DayOf(DateTime utc) { return static_cast<int>(std::floor((utc - Epoch()).TotalDays())); }

TimeSpan Daily::Left() { return Epoch().AddDays(Today() + 1) - Now(); }

std::string Daily::LeftText() {
    TimeSpan left = Left();
    int hours = static_cast<int>(left.TotalHours());
    int minutes = left.MinutePart();
    if (hours > 0) return L::F("{0}h {1}m", hours, minutes);
    return minutes > 0 ? L::F("{0}m", minutes) : L::T("under a minute");
}

static uint32_t Mix(uint32_t x) {
    x ^= x >> 16;
    x *= 0x7FEB352D;
    x ^= x >> 15;
    x *= 0x846CA68B;
    return x ^ x >> 16;
}
static uint32_t Pair(uint32_t a, uint32_t b) { return Mix(a * 0x9E3779B1 ^ b * 0x85EBCA77); }

int Daily::Seed(int day, int region) {
    return static_cast<int>(Pair(Mix(static_cast<uint32_t>(day) * 0x9E3779B1 ^ 0x8FA2222B), region) & 0x7FFFFFFF);
}

float Daily::Hour(int day, int region) {
    uint32_t slot = Pair(Mix(static_cast<uint32_t>(day) * 0x9E3779B1 ^ 0xE31DC6D5), region) % 5;
    return City::Cities()[City::Regions()[region].first + slot].hour;
}

CityDef Daily::Def(int day, int region) {
    region = std::clamp(region, 0, static_cast<int>(City::Regions().size()) - 1);
    CityDef city = City::Endless(Seed(day, region), region);
    city.name = L::N("Daily rampage");
    city.blurb = L::N("Today's city, the same for everyone. Your best run counts.");
    city.day = day;
    city.hour = Hour(day, region);
    return city;
}

static std::string BestKey(int region, const char* what) {
    return "vantorel.daily." + City::Regions()[region].key + what;
}

// A day later than today was stored by a clock that ran ahead, and counts as none.
static int StoredDay(const std::string& key) {
    int day = Store::Int(key, NEVER);
    return day <= Daily::Today() ? day : NEVER;
}

float Daily::Best(int region) {
    return Store::Int(BestKey(region, ".day"), NEVER) == Today() ? Store::Float(BestKey(region, ".best")) : 0;
}

// A day played for the first time goes on the streak if the day before was played too.
static void NoteDay(int day) {
    int last = StoredDay(Daily::K_LAST);
    if (last >= day) return;
    bool next = last != NEVER && last == day - 1;
    Store::SetInt(Daily::K_STREAK, next ? Store::Int(Daily::K_STREAK) + 1 : 1);
    Store::SetInt(Daily::K_LAST, day);
}

bool Daily::Record(int region, int day, float m) {
    NoteDay(day);
    int stored = StoredDay(BestKey(region, ".day"));
    bool best = day > stored || (day == stored && m > Store::Float(BestKey(region, ".best")));
    if (best) {
        Store::SetInt(BestKey(region, ".day"), day);
        Store::SetFloat(BestKey(region, ".best"), m);
    }
    Store::Save();
    return best;
}

void Daily::Forget(int region) {
    Store::Delete(BestKey(region, ".day"));
    Store::Delete(BestKey(region, ".best"));
    Store::Save();
}

int Daily::Streak() {
    int last = Store::Int(K_LAST, NEVER);
    int today = Today();
    return last == today || last == today - 1 ? Store::Int(K_STREAK) : 0;
}

}  // namespace vantorel
