#include "Runtime/Meta/Quests.h"

#include <algorithm>
#include <array>
#include <limits>

#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

namespace {

// clang-format off
constexpr Quests::Def POOL[] = {
    //kind              name       need coins xp parts
    {QKind::WinDuel,    "winduel",    1, 100, 120, 0, L::N("Win a duel"), true},
    {QKind::WinDuels,   "winduels",   2, 170, 180, 5, L::N("Win 2 duels"), true},
    {QKind::PlayDuels,  "playduels",  3, 100, 120, 0, L::N("Play 3 duels"), true},
    {QKind::Flatten,    "flatten",   50, 100, 120, 0, L::N("Flatten 50 buildings")},
    {QKind::Helis,      "helis",     10, 130, 150, 0, L::N("Down 10 helicopters")},
    {QKind::Tanks,      "tanks",      8, 130, 150, 0, L::N("Destroy 8 tanks")},
    {QKind::BigDuel,    "bigduel",    1, 130, 150, 5, L::N("Reach size V in a duel"), true},
    {QKind::Daily,      "daily",      1, 100, 120, 0, L::N("Play the daily city"), false, true},
    {QKind::WinLevel,   "winlevel",   1, 100, 120, 0, L::N("Win a campaign level")},
    {QKind::Stars3,     "stars3",     1, 170, 180, 5, L::N("Win a level with 3 stars")},
    {QKind::Breath,     "breath",     5, 100, 120, 0, L::N("Breathe fire 5 times")},
    {QKind::Stomps,     "stomps",     3, 130, 150, 0, L::N("Land 3 super stomps")},
    {QKind::Upgrade,    "upgrade",    1, 100, 120, 0, L::N("Buy an upgrade")},
};
// clang-format on
static_assert(std::size(POOL) == static_cast<int>(QKind::COUNT), "a row for each QKind");
static_assert(std::ranges::adjacent_find(POOL, std::ranges::greater_equal(), &Quests::Def::kind) == std::end(POOL),
              "the rows in the order of QKind");

using Three = std::array<int, Quests::COUNT>;

constexpr const char* DAY = "vantorel.q.day";
constexpr const char* SALT = "vantorel.q.salt";
constexpr const char* KINDS = "vantorel.q.kinds";
constexpr const char* HAVE = "vantorel.q.have";
constexpr const char* CLAIMED = "vantorel.q.claimed";

Three Read(const char* key) {
    Three list = {};
    std::string text = Store::Text(key);
    std::string_view rest = text;
    for (int& value : list) {
        size_t comma = rest.find(',');
        value = ParseInt(rest.substr(0, comma)).value_or(0);
        if (comma == rest.npos) break;
        rest.remove_prefix(comma + 1);
    }
    return list;
}

void Write(const char* key, const Three& list) {
    Store::SetText(key, Format("{0},{1},{2}", list[0], list[1], list[2]));
}

// The generator of the daily draw: a subtractive one that lags by 55 numbers. All values wrap like 32-bit integers.
class Draw {
public:
    explicit Draw(int32_t seed) {
        uint32_t start = seed == std::numeric_limits<int32_t>::min() ? MOST : static_cast<uint32_t>(std::abs(seed));
        uint32_t last = 161803398u - start, value = 1;
        table[55] = last;
        for (int i = 1; i < 55; i++) {
            int at = 21 * i % 55;
            table[at] = value;
            value = Wrapped(last - value);
            last = table[at];
        }
        for (int round = 0; round < 4; round++)
            for (int i = 1; i < 56; i++) table[i] = Wrapped(table[i] - table[1 + (i + 30) % 55]);
    }

    int Next(int count) {
        p = p % 55 + 1;
        q = q % 55 + 1;
        uint32_t r = table[p] - table[q];
        if (r == MOST) r--;
        table[p] = r = Wrapped(r);
        return static_cast<int>(static_cast<int32_t>(r) * (1.0 / MOST) * count);
    }

private:
    static constexpr uint32_t MOST = std::numeric_limits<int32_t>::max();
    std::array<uint32_t, 56> table = {};
    int p = 0, q = 21;

    static uint32_t Wrapped(uint32_t value) { return static_cast<int32_t>(value) < 0 ? value + MOST : value; }
};

bool IsWin(QKind kind) { return kind == QKind::WinDuel || kind == QKind::WinDuels; }

std::vector<QKind> DrawKinds(int day) {
    Draw draw(static_cast<int32_t>(static_cast<uint32_t>(Store::Int(SALT)) ^ static_cast<uint32_t>(day) * 7919u));
    bool duels = Duel::Open();
    bool daily = Progress::IsUnlocked(Progress::EndlessOf(0));
    std::vector<QKind> kinds;
    for (int tries = 0; tries < 200 && kinds.size() < Quests::COUNT; tries++) {
        const Quests::Def& def = POOL[draw.Next(std::size(POOL))];
        bool open = (duels || !def.duel) && (daily || !def.daily);
        bool taken = std::any_of(kinds.begin(), kinds.end(),
                                 [&](QKind kind) { return kind == def.kind || (IsWin(kind) && IsWin(def.kind)); });
        if (open && !taken) kinds.push_back(def.kind);
    }
    kinds.resize(Quests::COUNT, QKind::Flatten);
    return kinds;
}

}  // namespace

const Quests::Def& Quests::DefOf(QKind kind) { return POOL[static_cast<int>(kind)]; }

void Quests::Refresh() {
    int today = Daily::Today();
    if (Store::Int(DAY, std::numeric_limits<int>::min()) == today && Store::Has(KINDS)) return;
    if (!Store::Has(SALT)) Store::SetInt(SALT, Cosmetic::Int(1, std::numeric_limits<int>::max()));
    std::vector<QKind> kinds = DrawKinds(today);
    Store::SetInt(DAY, today);
    Write(KINDS, {static_cast<int>(kinds[0]), static_cast<int>(kinds[1]), static_cast<int>(kinds[2])});
    Write(HAVE, {});
    Write(CLAIMED, {});
    Store::Save();
    Changed++;
}

QKind Quests::Kind(int i) {
    Refresh();
    return QKind(std::clamp(Read(KINDS)[std::clamp(i, 0, COUNT - 1)], 0, static_cast<int>(QKind::COUNT) - 1));
}

int Quests::Have(int i) {
    Refresh();
    return Read(HAVE)[std::clamp(i, 0, COUNT - 1)];
}

bool Quests::Claimed(int i) {
    Refresh();
    return Read(CLAIMED)[std::clamp(i, 0, COUNT - 1)] == 1;
}

bool Quests::Done(int i) { return Have(i) >= DefOf(Kind(i)).need; }

int Quests::Unclaimed() {
    int count = 0;
    for (int i = 0; i < COUNT; i++) count += Done(i) && !Claimed(i);
    return count;
}

void Quests::Note(QKind kind, int n) {
    if (n <= 0) return;
    Refresh();
    Three have = Read(HAVE);
    int need = DefOf(kind).need;
    bool changed = false;
    for (int i = 0; i < COUNT; i++) {
        if (Kind(i) != kind || have[i] >= need) continue;
        have[i] = n < need - have[i] ? have[i] + n : need;
        changed = true;
        if (have[i] == need) Telemetry::Event("quest_done", {{"quest", DefOf(kind).name}});
    }
    if (!changed) return;
    Write(HAVE, have);
    Store::Save();
    Changed++;
}

bool Quests::Claim(int i) {
    if (i < 0 || i >= COUNT || !Done(i) || Claimed(i)) return false;
    Three claimed = Read(CLAIMED);
    claimed[i] = 1;
    Write(CLAIMED, claimed);
    Store::Save();
    Changed++;

    const Def& def = DefOf(Kind(i));
    int coins = CoinsOf(def), xp = XpOf(def);
    Coins::Add(coins, "quest");
    Parts::Add(def.parts, "quest");
    Season::AddXP(xp, "quest");
    Telemetry::Event("quest_claimed", {{"quest", def.name}, {"coins", coins}, {"xp", xp}, {"parts", def.parts}});
    return true;
}

int Quests::CoinsOf(const Def& def) { return Eco::Coins(def.coins, Duel::League()); }
int Quests::XpOf(const Def& def) { return Season::Premium() ? def.xp * Eco::PAID_QUEST_XP : def.xp; }
std::string Quests::Text(int i) { return L::T(DefOf(Kind(i)).text); }

std::string Quests::Reward(int i) {
    const Def& def = DefOf(Kind(i));
    std::string words = L::F("{0:N0} coins · {1} pass XP", CoinsOf(def), XpOf(def));
    if (Season::Premium()) words += " (2×)";
    if (def.parts > 0) words += " · " + L::F("{0} parts", def.parts);
    return words;
}

}  // namespace vantorel
