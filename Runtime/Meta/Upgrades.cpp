#include "Runtime/Meta/Upgrades.h"

#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

const std::array<const char*, Kit::TRACKS> Upgrades::NAMES = {L::N("Speed"), L::N("Power"), L::N("Size"), L::N("Armor"),
                                                              L::N("Breath")};

static const char* LowerName(Stat t) {
    static constexpr std::array<const char*, Kit::TRACKS> names = {"speed", "power", "size", "armor", "breath"};
    return names[static_cast<int>(t)];
}

static std::string KeyOf(Stat t) { return std::string("vantorel.up.") + LowerName(t); }

int Upgrades::Level(Stat t) { return std::clamp(Store::Int(KeyOf(t)), 0, Kit::MAX); }

Kit Upgrades::Current() {
    auto level = [](Stat t) { return static_cast<uint8_t>(Level(t)); };
    return {level(Stat::Speed), level(Stat::Power), level(Stat::Size), level(Stat::Armor), level(Stat::Breath)};
}

int Upgrades::NextCost(Stat t) {
    int level = Level(t);
    return level < Kit::MAX ? COST[level] : 0;
}

bool Upgrades::CanAd(Stat t) { return Level(t) < Kit::MAX && NextCost(t) < AD_UNDER; }

static bool Raise(Stat t, int cost, const char* by) {
    int level = Upgrades::Level(t) + 1;
    Store::SetInt(KeyOf(t), level);
    Store::Save();
    Upgrades::Changed++;
    bool perk = level == Kit::PERK1 || level == Kit::PERK2;
    Telemetry::Event("upgrade_bought", {{"track", LowerName(t)},
                                        {"level", level},
                                        {"cost", cost},
                                        {"by", by},
                                        {"perk", perk ? Perks::EnglishName(t, level) : ""},
                                        {"over_cap", level > Duel::Cap(Duel::League()) ? 1 : 0}});
    Quests::Note(QKind::Upgrade, 1);
    return true;
}

bool Upgrades::Buy(Stat t) {
    int cost = NextCost(t);
    return cost > 0 && Coins::Spend(cost, "upgrade") && Raise(t, cost, "coins");
}

bool Upgrades::GrantByAd(Stat t) { return CanAd(t) && Raise(t, 0, "ad"); }

namespace {

struct PerkDef {
    const char* name;
    const char* what;
};

constexpr PerkDef PERKS[Kit::TRACKS][2] = {
    {{L::N("Quake steps"), L::N("every footfall knocks cars and rubble aside")},
     {L::N("Quick turns"), L::N("turns 35% faster")}},
    {{L::N("Car crusher"), L::N("cars and buses blow up when hit")},
     {L::N("Shockwave smash"), L::N("every smash sends out a shockwave")}},
    {{L::N("Growth spurt"), L::N("3% bigger at once")}, {L::N("Colossal"), L::N("3% bigger again")}},
    {{L::N("Deflector plates"), L::N("15% of shots bounce off")},
     {L::N("Fortress hide"), L::N("30% of shots bounce off")}},
    {{L::N("Wide beam"), L::N("the beam is 30% wider")},
     {L::N("White-hot"), L::N("the beam is white-hot and sets fires")}},
};

const PerkDef& PerkAt(Stat t, int at) { return PERKS[static_cast<int>(t)][at > 9 ? 1 : 0]; }

}  // namespace

const char* Perks::EnglishName(Stat t, int at) { return PerkAt(t, at).name; }
std::string Perks::Name(Stat t, int at) { return L::T(PerkAt(t, at).name); }
std::string Perks::What(Stat t, int at) { return L::T(PerkAt(t, at).what); }
int Perks::Next(int level) { return level < Kit::PERK1 ? Kit::PERK1 : level < Kit::PERK2 ? Kit::PERK2 : 0; }

}  // namespace vantorel
