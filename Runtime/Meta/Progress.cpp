#include "Runtime/Meta/Progress.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Daily.h"

namespace vantorel {

static int Campaign() { return static_cast<int>(City::Cities().size()); }
static int RegionCount() { return static_cast<int>(City::Regions().size()); }
static bool InList(int pick) { return pick >= 0 && pick < Progress::Picks(); }
static bool IsCity(int pick) { return pick >= 0 && pick < Campaign(); }
static const RegionDef& RegionAt(int region) { return City::Regions()[std::clamp(region, 0, RegionCount() - 1)]; }

static std::string WonKey(const std::string& key) { return "vantorel.won." + key; }
static std::string StarsKey(const std::string& key) { return "vantorel.stars." + key; }

// The first three cities ever made keep the keys under which their bests were stored then.
static std::string BestKey(const std::string& key) {
    if (key == "harbour") return "vantorel.best";
    if (key == "brick") return "vantorel.best.1";
    if (key == "glass") return "vantorel.best.2";
    return "vantorel.best." + key;
}

// --- Picks --------------------------------------------------------------------------------------------------------

int Progress::Picks() { return Campaign() + RegionCount(); }
bool Progress::IsEndless(int pick) { return pick >= Campaign(); }
int Progress::EndlessOf(int region) { return Campaign() + region; }

int Progress::RegionOf(int pick) {
    if (IsEndless(pick)) return std::min(pick - Campaign(), RegionCount() - 1);
    int region = RegionCount() - 1;
    while (region > 0 && RegionAt(region).first > pick) region--;
    return region;
}

int Progress::Slot(int pick) { return IsEndless(pick) ? ENDLESS : pick - RegionAt(RegionOf(pick)).first; }

std::string Progress::Key(int pick) {
    if (IsEndless(pick)) return "endless." + RegionAt(RegionOf(pick)).key;
    return City::Cities()[std::max(0, pick)].key;
}

std::string Progress::Name(int pick) {
    return IsEndless(pick) ? L::T("Daily rampage") : L::T(City::Cities()[std::max(0, pick)].name);
}

int Progress::FromKey(const std::string& key) {
    for (int pick = 0; pick < Picks(); pick++)
        if (Key(pick) == key) return pick;
    return -1;
}

int Progress::FromArg(const std::string& text) {
    std::optional<int> number = ParseInt(text);
    return number ? std::clamp(*number, 0, Picks() - 1) : FromKey(text);
}

// --- Results ------------------------------------------------------------------------------------------------------

static std::string TriesKey(int pick) { return "vantorel.tries." + Progress::Key(pick); }

int Progress::Tries(int pick) { return InList(pick) ? Store::Int(TriesKey(pick)) : 0; }

int Progress::Attempt(int pick, int day) {
    if (!InList(pick)) return 0;
    std::string key = TriesKey(pick);
    if (day >= 0 && day != Store::Int(key + ".day", -1)) {
        Store::SetInt(key + ".day", day);
        Store::SetInt(key, 0);
    }
    int count = Store::Int(key) + 1;
    Store::SetInt(key, count);
    Store::Save();
    return count;
}

float Progress::Best(int pick) {
    if (!InList(pick)) return 0;
    return IsEndless(pick) ? Daily::Best(RegionOf(pick)) : Store::Float(BestKey(Key(pick)));
}

bool Progress::Record(int pick, float m) {
    if (!InList(pick)) return false;
    if (IsEndless(pick)) return Daily::Record(RegionOf(pick), Daily::Today(), m);
    if (m <= Best(pick)) return false;
    Store::SetFloat(BestKey(Key(pick)), m);
    return true;
}

int Progress::Win(int pick, int stars) {
    if (!IsCity(pick)) return -1;
    std::vector<bool> open(Picks());
    for (int i = 0; i < Picks(); i++) open[i] = IsUnlocked(i);

    Store::SetInt(StarsKey(Key(pick)), StarMask(pick) | (stars & 6) | 1);
    Store::SetInt(WonKey(Key(pick)), 1);
    Store::Save();

    auto opened = [&](int i) { return i < Picks() && !open[i] && IsUnlocked(i); };
    if (opened(pick + 1)) return pick + 1;
    for (int i = 0; i < Picks(); i++)
        if (opened(i)) return i;
    return -1;
}

void Progress::ResetPick(int pick) {
    if (!InList(pick)) return;
    if (IsEndless(pick)) return Daily::Forget(RegionOf(pick));
    std::string key = Key(pick);
    for (const std::string& stored : {WonKey(key), StarsKey(key), BestKey(key)}) Store::Delete(stored);
    Store::Save();
}

bool Progress::Beaten(int pick) { return IsCity(pick) && Store::Int(WonKey(Key(pick))) == 1; }
int Progress::StarMask(int pick) { return IsCity(pick) ? Store::Int(StarsKey(Key(pick))) & 7 : 0; }
int Progress::Count(int mask) { return std::popcount(static_cast<unsigned>(mask & 7)); }

int Progress::Stars() {
    int stars = 0;
    for (int region = 0; region < RegionCount(); region++) stars += RegionStars(region);
    return stars;
}

int Progress::RegionStars(int region) {
    int stars = 0, first = RegionAt(region).first;
    for (int pick = first; pick <= first + CAPITAL; pick++) stars += Count(StarMask(pick));
    return stars;
}

int Progress::WonCount() {
    int won = 0;
    for (int pick = 0; pick < Campaign(); pick++) won += Beaten(pick);
    return won;
}

bool Progress::Entered(int region) {
    int first = RegionAt(region).first;
    for (int pick = first; pick <= first + CAPITAL; pick++)
        if (Beaten(pick)) return true;
    return false;
}

// --- Locks --------------------------------------------------------------------------------------------------------

bool Progress::DailyOpen(int region) { return region == 0 ? Entered(0) : Beaten(RegionAt(region).Capital()); }
int Progress::DailyOpensAfter(int region) { return region == 0 ? RegionAt(0).first : RegionAt(region).Capital(); }

Progress::Lock Progress::RegionLock(int region) {
    if (Entered(region)) return Lock::Open;
    if (region > 0 && !Beaten(RegionAt(region - 1).Capital())) return Lock::Previous;
    return Stars() < RegionAt(region).stars ? Lock::Stars : Lock::Open;
}

Progress::Lock Progress::PickLock(int pick) {
    if (!InList(pick)) return Lock::City;
    Lock region = RegionLock(RegionOf(pick));
    if (region != Lock::Open) return region;
    bool open = IsEndless(pick) ? DailyOpen(RegionOf(pick)) : Slot(pick) == 0 || Beaten(pick - 1) || Beaten(pick);
    return open ? Lock::Open : Lock::City;
}

std::string Progress::LockText(int pick) {
    int region = RegionOf(pick);
    switch (PickLock(pick)) {
        case Lock::City:
            return L::F("Beat {0} to open", Name(IsEndless(pick) ? DailyOpensAfter(region) : pick - 1));
        case Lock::Stars:
            return L::F("Collect {0} stars to open ({1} so far)", RegionAt(region).stars, Stars());
        case Lock::Previous:
            return L::F("Beat {0} to open", Name(RegionAt(region - 1).Capital()));
        case Lock::Open:
            break;
    }
    return {};
}

int Progress::Frontier() {
    int pick = Campaign() - 1;
    while (pick >= 0 && (!IsUnlocked(pick) || Beaten(pick))) pick--;
    return pick;
}

// --- Older layouts ------------------------------------------------------------------------------------------------

// The cities in the order of each layout, by which the last pick, and at first wins too, were stored.
static const std::vector<const char*>& OldCities(int layout) {
    static const std::vector<const char*> lists[] = {
        {"harbour", "brick", "glass"},
        {"harbour", "brick", "glass", "bay", "desert", "alpine", "neon"},
        {"harbour", "brick", "glass", "pierhill", "cableheights", "bay", "oasis", "souk", "desert", "pinehollow",
         "glacierpass", "alpine", "lanternrow", "circuityard", "neon"},
        {"millbrook",    "harbour",     "brick",      "railyards",   "glass",   "coveend", "pierhill",
         "cableheights", "dockside",    "bay",        "palmwell",    "oasis",   "souk",    "depot",
         "desert",       "larchmoor",   "pinehollow", "glacierpass", "sawmill", "alpine",  "paddyfield",
         "lanternrow",   "circuityard", "freight",    "neon"},
    };
    return lists[std::clamp(layout, 1, 4) - 1];
}

// What an old endless pick, counted from the end of the city list, is today.
static int OldEndless(int layout, int index) {
    static constexpr const char* REGIONS[] = {"metro", "bay", "desert", "alpine", "neon"};
    if (layout < 3) return Progress::EndlessOf(0);
    int pick = Progress::FromKey(std::string("endless.") + REGIONS[std::clamp(index, 0, 4)]);
    return pick >= 0 ? pick : Progress::EndlessOf(0);
}

static void MigrateCity(int layout) {
    if (!Store::Has("vantorel.city")) return;
    const std::vector<const char*>& cities = OldCities(layout);
    int old = Store::Int("vantorel.city"), count = static_cast<int>(cities.size());
    int pick = old >= count ? OldEndless(layout, old - count) : old >= 0 ? Progress::FromKey(cities[old]) : 0;
    Store::SetInt("vantorel.city", std::max(0, pick));
}

// The first two layouts kept wins by the city's place in the list.
static void MigrateWins(int layout) {
    const std::vector<const char*>& cities = OldCities(layout);
    for (size_t i = 0; i < cities.size(); i++) {
        std::string old = "vantorel.won." + ToText(i);
        if (Store::Int(old) == 1) {
            Store::SetInt(WonKey(cities[i]), 1);
            Store::SetInt(StarsKey(cities[i]), Store::Int(StarsKey(cities[i])) | 1);
        }
        Store::Delete(old);
    }
    if (layout == 1 && Store::Has("vantorel.best.3")) {
        Store::SetFloat("vantorel.best.endless", Store::Float("vantorel.best.3"));
        Store::Delete("vantorel.best.3");
    }
    Store::Delete("vantorel.unlocked");
    Store::Delete("vantorel.endlessOpen");
}

void Progress::Migrate() {
    int layout = Store::Int("vantorel.layout", 1);
    if (layout >= LAYOUT) return;
    // Anything below 3 that isn't 1 was written by the second layout.
    if (layout < 3 && layout != 1) layout = 2;
    if (layout < 3) MigrateWins(layout);
    MigrateCity(layout);
    Store::SetInt("vantorel.layout", LAYOUT);
    Store::Save();
}

}  // namespace vantorel
