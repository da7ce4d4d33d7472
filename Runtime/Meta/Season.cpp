#include "Runtime/Meta/Season.h"

#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

static constexpr int UNSET = std::numeric_limits<int>::min();
static constexpr int FIRST_PASS_DAYS = 30;
static constexpr int FIRST_PASS_STRETCH = 10;  // days by which it is drawn out to end with a month

static constexpr const char* ID = "vantorel.season.id";
static constexpr const char* PEAK = "vantorel.season.peak";
static constexpr const char* PASSED = "vantorel.season.passed";  // the month that was settled last
static constexpr const char* PASS = "vantorel.season.pass";
static constexpr const char* PASS_END = "vantorel.season.passend";
static constexpr const char* PASS_FIRST = "vantorel.season.passfirst";
static constexpr const char* PASS_XP = "vantorel.season.xp";
static constexpr const char* PREMIUM = "vantorel.season.premium";
static constexpr const char* CLAIMED[] = {"vantorel.season.free", "vantorel.season.paid"};

static void Saved() {
    Store::Save();
    Season::Changed++;
}

static DateTime StartOf(int id) { return DateTime::Of(id / 12, id % 12 + 1, 1); }

// --- The season ---------------------------------------------------------------------------------------------------

int Season::Id() { return IdOf(Daily::Now()); }
DateTime Season::Ends() { return StartOf(Id() + 1); }
TimeSpan Season::Left() { return Ends() - Daily::Now(); }

std::string Season::Name(int id) {
    static constexpr const char* MONTHS[] = {L::N("January {0}"), L::N("February {0}"), L::N("March {0}"),
                                             L::N("April {0}"),   L::N("May {0}"),      L::N("June {0}"),
                                             L::N("July {0}"),    L::N("August {0}"),   L::N("September {0}"),
                                             L::N("October {0}"), L::N("November {0}"), L::N("December {0}")};
    return L::F(MONTHS[(id % 12 + 12) % 12], id / 12);
}

std::string Season::TextOf(TimeSpan left) {
    if (left.TotalDays() >= 2) return L::F("{0} days left", static_cast<int>(left.TotalDays()));
    if (left.TotalHours() >= 2) return L::F("{0} h left", static_cast<int>(left.TotalHours()));
    return L::F("{0} min left", std::max(1, static_cast<int>(left.TotalMinutes())));
}

int Season::Peak() { return Store::Int(PEAK, -1); }

void Season::NoteLeague(int league) {
    Check();
    if (league <= Peak()) return;
    Store::SetInt(PEAK, league);
    Saved();
}

static void BeginSeason(int id) {
    Store::SetInt(ID, id);
    Store::SetInt(PEAK, -1);
    Saved();
}

static void SettlePeak(Season::Settled& settled) {
    int league = std::min(settled.peak, 5);
    settled.chest = true;
    settled.contents = Chests::Grant(Season::REWARD_CHEST[league], league, "season");
    settled.coins = Season::REWARD_COINS[league];
    settled.gems = Season::REWARD_GEMS[league];
    Coins::Add(settled.coins, "season");
    Gems::Add(settled.gems, "season");
}

// The clock shows an earlier month than the season's. Mostly it runs behind for a while, and the season goes on. But if
// the month hasn't passed yet, the clock had run ahead before, and the month's season begins now.
static bool HadRunAhead(int id, int stored) {
    constexpr int FAR = 6;  // months; where even more lie between, what seems to have passed was ahead itself
    const int passed = Store::Int(PASSED, stored - 1);
    if (id < passed - FAR) Store::SetInt(PASSED, id);
    return id > passed;
}

static void CheckPass(int storedSeason);

bool Season::Check() {
    if (Daily::Today() < 0) return false;  // the game is younger: the clock has lost the date
    int id = Id(), stored = Store::Int(ID, UNSET);
    CheckPass(stored);
    if (stored == id) return false;
    if (stored == UNSET || stored > id) {
        if (stored == UNSET || HadRunAhead(id, stored)) BeginSeason(id);
        return false;
    }
    Settled settled = {.season = stored, .peak = Peak(), .rpBefore = Duel::RP()};
    if (settled.peak >= 0) SettlePeak(settled);
    Duel::SeasonReset();
    settled.rpAfter = Duel::RP();
    Telemetry::Event("season_reward", {{"season", settled.season},
                                       {"peak", settled.peak},
                                       {"rp_before", settled.rpBefore},
                                       {"rp_after", settled.rpAfter}});
    Store::SetInt(PASSED, stored);
    BeginSeason(id);
    Last = settled;
    return true;
}

// --- The pass -----------------------------------------------------------------------------------------------------

int Season::PassId() { return Store::Int(PASS, Id()); }
bool Season::PassFirst() { return Store::Int(PASS_FIRST) == 1; }
bool Season::Premium() { return Store::Int(PREMIUM) == 1; }
TimeSpan Season::PassLeft() { return PassEnds() - Daily::Now(); }

DateTime Season::PassEnds() {
    std::optional<int64_t> end = ParseLong(Store::Text(PASS_END));
    return end && *end > 0 ? DateTime{*end} : Ends();
}

static DateTime FirstPassEnd(DateTime start) {
    DateTime end = Daily::Epoch().AddDays(Daily::DayOf(start) + FIRST_PASS_DAYS + 1);
    DateTime month = StartOf(Season::IdOf(end) + 1);
    return month - end < TimeSpan::Days(FIRST_PASS_STRETCH) ? month : end;
}

static void BeginPass(bool first, bool premium = false) {
    DateTime end = first ? FirstPassEnd(Daily::Now()) : Season::Ends();
    Store::SetInt(PASS, Season::Id());
    Store::SetText(PASS_END, ToText(end.ticks));
    Store::SetInt(PASS_FIRST, first);
    Store::SetInt(PASS_XP, 0);
    Store::SetInt(PREMIUM, premium);
    for (const char* key : CLAIMED) Store::Delete(key);
    Saved();
}

// Not where the clock shows a time before the pass began.
static bool PassRuns() { return Season::PassId() <= Season::Id() && Daily::Now() < Season::PassEnds(); }

// Every month's pass is kept: where only the clock had gone astray, it is taken up as it was left.
static std::string Kept(int month) { return "." + ToText(month); }

static void CopyPass(const std::string& from, const std::string& to) {
    for (const char* key : {PASS, PASS_FIRST, PASS_XP, PREMIUM}) Store::SetInt(key + to, Store::Int(key + from));
    for (const char* key : {PASS_END, CLAIMED[0], CLAIMED[1]}) Store::SetText(key + to, Store::Text(key + from));
}

static void ChangePass() {
    const bool over = Daily::Now() >= Season::PassEnds(), bought = Season::Premium() && !over;
    if (over)
        Telemetry::Event("pass_end", {{"season", Season::PassId()},
                                      {"first", Season::PassFirst() ? 1 : 0},
                                      {"tier", Season::Tier()},
                                      {"premium", Season::Premium() ? 1 : 0}});
    CopyPass("", Kept(Season::PassId()));
    for (int month = Season::Id(); month > Season::Id() - 3; month--) {  // the first pass may reach into a third one
        if (!Store::Has(PASS_END + Kept(month))) continue;
        CopyPass(Kept(month), "");
        if (PassRuns()) return Saved();
    }
    BeginPass(false, bought);  // nobody pays twice because of his clock
}

static void CheckPass(int storedSeason) {
    if (Store::Has(PASS_END)) {
        if (!PassRuns()) ChangePass();
    } else if (storedSeason == UNSET) {
        BeginPass(true);
    } else {
        // A player from before passes had an end of their own.
        Store::SetInt(PASS, storedSeason);
        Store::SetText(PASS_END, ToText(StartOf(storedSeason + 1).ticks));
        Store::SetInt(PASS_FIRST, 0);
        Saved();
    }
}

int Season::XP() { return std::max(0, Store::Int(PASS_XP)); }
int Season::Tier() { return std::min(XP() / Eco::PASS_XP, Eco::PASS_TIERS); }

float Season::TierProgress() {
    return Tier() == Eco::PASS_TIERS ? 1 : static_cast<float>(XP() % Eco::PASS_XP) / Eco::PASS_XP;
}

void Season::AddXP(int n, const std::string& source) {
    if (n <= 0) return;
    Check();
    int before = Tier();
    Store::SetInt(PASS_XP, static_cast<int>(std::min<int64_t>(std::numeric_limits<int>::max(), int64_t{XP()} + n)));
    Saved();
    Telemetry::Event("pass_xp", {{"source", source}, {"amount", n}});
    if (Tier() > before) Telemetry::Event("pass_tier", {{"tier", Tier()}, {"premium", Premium() ? 1 : 0}});
}

bool Season::Buy() {
    Check();
    if (Premium() || !Gems::Spend(Eco::PASS_GEMS, "pass")) return false;
    Store::SetInt(PREMIUM, 1);
    Saved();
    Telemetry::Event("pass_bought", {{"season", PassId()}, {"tier", Tier()}, {"first", PassFirst() ? 1 : 0}});
    return true;
}

// --- Rewards ------------------------------------------------------------------------------------------------------

static constexpr int SUPPLY = 0, FIELD = 1, TITAN = 2;

static constexpr std::array<Season::Reward, Eco::PASS_TIERS> FREE = {{
    {.coins = 300},     // 1
    {.parts = 8},       // 2
    {.coins = 300},     // 3
    {.parts = 8},       // 4
    {.chest = SUPPLY},  // 5
    {.parts = 8},       // 6
    {.coins = 300},     // 7
    {.parts = 8},       // 8
    {.coins = 300},     // 9
    {.chest = FIELD},   // 10
    {.coins = 300},     // 11
    {.parts = 8},       // 12
    {.coins = 300},     // 13
    {.parts = 8},       // 14
    {.chest = SUPPLY},  // 15
    {.parts = 8},       // 16
    {.coins = 300},     // 17
    {.parts = 8},       // 18
    {.coins = 300},     // 19
    {.chest = FIELD},   // 20
    {.coins = 300},     // 21
    {.parts = 8},       // 22
    {.coins = 300},     // 23
    {.parts = 8},       // 24
    {.chest = SUPPLY},  // 25
    {.parts = 8},       // 26
    {.coins = 300},     // 27
    {.parts = 8},       // 28
    {.coins = 300},     // 29
    {.chest = TITAN},   // 30
}};

static constexpr std::array<Season::Reward, Eco::PASS_TIERS> PAID = {{
    {.coins = 800, .colourway = 0},                // 1
    {.parts = 40},                                 // 2
    {.gems = 30},                                  // 3
    {.parts = 40},                                 // 4
    {.chest = FIELD},                              // 5
    {.gems = 30},                                  // 6
    {.coins = 800},                                // 7
    {.parts = 40},                                 // 8
    {.gems = 30},                                  // 9
    {.chest = TITAN},                              // 10
    {.coins = 800},                                // 11
    {.gems = 30},                                  // 12
    {.coins = 800},                                // 13
    {.parts = 40},                                 // 14
    {.chest = FIELD},                              // 15
    {.parts = 40},                                 // 16
    {.coins = 800},                                // 17
    {.gems = 30},                                  // 18
    {.coins = 800},                                // 19
    {.chest = TITAN},                              // 20
    {.gems = 30},                                  // 21
    {.parts = 40},                                 // 22
    {.coins = 800},                                // 23
    {.gems = 30},                                  // 24
    {.chest = FIELD},                              // 25
    {.parts = 40},                                 // 26
    {.gems = 30},                                  // 27
    {.parts = 40},                                 // 28
    {.coins = 800},                                // 29
    {.gems = 60, .chest = TITAN, .colourway = 1},  // 30
}};

static const Season::Reward& RewardAt(const std::array<Season::Reward, Eco::PASS_TIERS>& track, int tier) {
    return track[std::clamp(tier, 1, Eco::PASS_TIERS) - 1];
}

Season::Reward Season::Free(int tier) { return RewardAt(FREE, tier); }

Season::Reward Season::Paid(int tier) {
    Reward reward = RewardAt(PAID, tier);
    // A season without skins of its own pays gems for them.
    if (reward.colourway >= 0 && !Skins::SeasonalSkin(PassId(), reward.colourway)) {
        reward.gems += reward.colourway == 0 ? 50 : 100;
        reward.colourway = -1;
    }
    return reward;
}

int Season::CoinsOf(const Reward& reward) { return Eco::Coins(reward.coins, Duel::League()); }

static uint64_t ClaimedTiers(bool paid) {
    return static_cast<uint64_t>(ParseLong(Store::Text(CLAIMED[paid])).value_or(0));
}

bool Season::Claimed(int tier, bool paid) { return tier >= 0 && tier < 64 && (ClaimedTiers(paid) >> tier & 1); }

bool Season::CanClaim(int tier, bool paid) {
    return tier >= 1 && Tier() >= tier && !Claimed(tier, paid) && (!paid || Premium());
}

int Season::ToClaim() {
    int count = 0;
    for (int tier = 1; tier <= Tier(); tier++) count += CanClaim(tier, false) + CanClaim(tier, true);
    return count;
}

std::optional<ChestContents> Season::Claim(int tier, bool paid) {
    Check();
    if (!CanClaim(tier, paid)) return std::nullopt;
    Store::SetText(CLAIMED[paid], ToText(static_cast<int64_t>(ClaimedTiers(paid) | uint64_t{1} << tier)));
    Saved();

    Reward reward = paid ? Paid(tier) : Free(tier);
    ChestContents contents;
    Coins::Add(CoinsOf(reward), "pass");
    Parts::Add(reward.parts, "pass");
    Gems::Add(reward.gems, "pass");
    if (reward.chest >= 0) contents = Chests::Grant(ChestKind(reward.chest), Duel::League(), "pass");
    if (reward.colourway >= 0) Skins::GrantSeasonal(PassId(), reward.colourway);
    Telemetry::Event("pass_claim", {{"tier", tier}, {"paid", paid ? 1 : 0}, {"reward", WordsEn(reward)}});
    return contents;
}

// The words of a reward's parts, joined. `text` translates or doesn't; `wrap` may keep a part on one line.
template <class Text, class Fill, class Wrap>
static std::string Join(const Season::Reward& reward, Text text, Fill fill, Wrap wrap) {
    std::vector<std::string> words;
    if (reward.colourway >= 0) {
        const SkinDef* skin = Skins::SeasonalSkin(Season::PassId(), reward.colourway);
        words.push_back(fill(L::N("{0} colourway"), text(skin ? skin->name.c_str() : L::N("Season"))));
    }
    if (reward.chest >= 0) words.push_back(text(Chests::NAMES[reward.chest]));
    if (reward.coins > 0) words.push_back(fill(L::N("{0:N0} coins"), Season::CoinsOf(reward)));
    if (reward.parts > 0) words.push_back(fill(L::N("{0} parts"), reward.parts));
    if (reward.gems > 0) words.push_back(fill(L::N("{0} gems"), reward.gems));
    std::string joined;
    for (const std::string& word : words) joined += (joined.empty() ? "" : " + ") + wrap(word);
    return joined;
}

std::string Season::Words(const Reward& reward) {
    return Join(
        reward, [](const char* en) { return L::T(en); },
        [](const char* en, const auto& value) { return L::F(en, value); },
        [](const std::string& word) { return L::CJK() ? "<nobr>" + word + "</nobr>" : word; });
}

std::string Season::WordsEn(const Reward& reward) {
    return Join(
        reward, [](const char* en) { return std::string(en); },
        [](const char* en, const auto& value) { return Format(en, value); },
        [](const std::string& word) { return word; });
}

}  // namespace vantorel
