/*
 * Keeps the player's add-ons in Store: a level for each kind, where 0 means not owned, and what is
 * worn in the two slots. Parts and coins pay for levels, gems for the arm rocket's first; a newly
 * owned add-on is put on if an open slot is empty. Level and Worn check what they read from Store,
 * and Current packs their answers into a Loadout. Changes of level or wear end in Saved, which
 * stores them and moves the Changed counter.
 */
#include "Runtime/Meta/AddOns.h"

#include <algorithm>

#include "Engine/Format.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

// This array and the two after it go by the number of the AddOn, so their order must stay that of
// the enum.
const std::array<const char*, AddOns::KINDS> AddOns::NAMES = {
    L::N("Spine rockets"), L::N("Shock roar"), L::N("Quake stomp"), L::N("Regrowth"), L::N("Arm rocket")};
const std::array<const char*, AddOns::KINDS> AddOns::SHORT = {L::N("Rockets"), L::N("Roar"), L::N("Quake"),
                                                              L::N("Regrowth"), L::N("Arm rocket")};
const std::array<const char*, AddOns::KINDS> AddOns::WHAT = {
    L::N("Fire a volley of rockets at the tallest building ahead."),
    L::N("Roar: drops nearby helicopters and stalls tanks."),
    L::N("Pound the ground: a shockwave that topples the towers around you."),
    L::N("Heal over three seconds."),
    L::N("One heavy rocket a run at the tallest building ahead: it brings the tower down."),
};

// Made from SHORT, so rewording a label there also changes what telemetry and the parts' spending
// reason say.
std::string AddOns::LowerName(AddOn a) { return Lowered(SHORT[static_cast<int>(a)]); }

// The number of the kind is part of the key: renumbering AddOn would hand stored levels to other
// add-ons.
static std::string LevelKey(AddOn a) { return "vantorel.addon." + ToText(static_cast<int>(a)); }
static std::string SlotKey(int slot) { return "vantorel.addon.slot" + ToText(slot); }
static std::string WearKey(int slot) { return "vantorel.addon.wear" + ToText(slot); }
static bool IsSlot(int slot) { return slot >= 0 && slot < Loadout::SLOTS; }

static void Saved() {
    Store::Save();
    AddOns::Changed++;
}

// The clamp also guards the price tables, which NextCost indexes by level.
int AddOns::Level(AddOn a) { return std::clamp(Store::Int(LevelKey(a)), 0, MAX); }

bool AddOns::AnyUnlocked() { return AnyEarned() || Unlocked(AddOn::ArmRocket); }

bool AddOns::AnyEarned() {
    return Unlocked(AddOn::Rockets) || Unlocked(AddOn::Roar) || Unlocked(AddOn::Quake) || Unlocked(AddOn::Regrowth);
}

AddOns::Cost AddOns::NextCost(AddOn a) {
    int level = Level(a);
    if (level >= MAX || (Premium(a) && level == 0)) return {0, 0};
    // Indexed by the level held now: at level 3, entry 3 is the price of level 4.
    return {Eco::ADDON_PARTS[level], Eco::ADDON_COINS[level]};
}

bool AddOns::CanLevel(AddOn a) {
    Cost cost = NextCost(a);
    return cost.parts > 0 && Parts::Count() >= cost.parts && Coins::Balance() >= cost.coins;
}

// Puts a new add-on on where there is room for it.
static void WearInFreeSlot(AddOn a) {
    // Stops at the first open, empty slot. The level must be stored beforehand, since Wear refuses
    // an add-on that isn't unlocked.
    for (int slot = 0; slot < Loadout::SLOTS; slot++)
        if (AddOns::SlotOpen(slot) && AddOns::Worn(slot) < 0) return AddOns::Wear(slot, a);
}

bool AddOns::LevelUp(AddOn a) {
    if (!CanLevel(a)) return false;
    // Read before the level goes up, or it would be the price of the step after.
    Cost cost = NextCost(a);
    // Coins go first because a refusal here ends the purchase with no parts taken; CanLevel has
    // already counted the parts.
    if (cost.coins > 0 && !Coins::Spend(cost.coins, "addon")) return false;
    Parts::Spend(cost.parts, "addon_" + LowerName(a));
    int before = Level(a);
    Store::SetInt(LevelKey(a), before + 1);
    if (before == 0) WearInFreeSlot(a);
    Saved();
    Telemetry::Event(before == 0 ? "addon_unlocked" : "addon_upgraded",
                     {{"addon", LowerName(a)}, {"level", before + 1}, {"coins", cost.coins}, {"parts", cost.parts}});
    Quests::Note(QKind::Upgrade, 1);
    return true;
}

int AddOns::PriceGems(AddOn a) { return Premium(a) ? Eco::ARM_ROCKET_GEMS : 0; }

bool AddOns::BuyWithGems(AddOn a) {
    // Gems::Spend stands last, so an add-on that isn't sold for gems or is already owned costs
    // nothing.
    if (!Premium(a) || Unlocked(a) || !Gems::Spend(PriceGems(a), "arm rocket")) return false;
    // With both slots closed the first is opened, or the rocket could not be worn.
    if (!SlotOpen(0) && !SlotOpen(1)) Store::SetInt(SlotKey(0), 1);
    Store::SetInt(LevelKey(a), 1);
    WearInFreeSlot(a);
    Saved();
    Telemetry::Event("addon_granted", {{"addon", LowerName(a)}, {"source", "gems"}});
    return true;
}

bool AddOns::GiveFirst() {
    if (AnyEarned()) return false;
    Store::SetInt(SlotKey(0), 1);
    // Nothing is earned yet, so the rockets are at level 0 and these are the parts LevelUp asks
    // for.
    Parts::Add(Eco::ADDON_PARTS[0], "gift");
    if (!LevelUp(AddOn::Rockets)) return false;
    Telemetry::Event("addon_gift", {{"addon", LowerName(AddOn::Rockets)}});
    return true;
}

bool AddOns::SlotOpenAt(int slot, int league) {
    if (!IsSlot(slot)) return false;
    return Store::Int(SlotKey(slot)) == 1 || league >= Eco::SLOT_LEAGUE[slot] ||
           Progress::WonCount() >= Eco::SLOT_LEVELS[slot];
}

bool AddOns::SlotOpen(int slot) {
    if (!SlotOpenAt(slot, Duel::League())) return false;
    // Asking can write to Store, but once a slot is marked open it isn't written again.
    if (Store::Int(SlotKey(slot)) != 1) {
        Store::SetInt(SlotKey(slot), 1);
        Store::Save();
    }
    return true;
}

std::string AddOns::SlotLock(int slot) {
    int s = std::clamp(slot, 0, Loadout::SLOTS - 1);
    return L::F("Opens at {0} League or {1} levels won", L::T(Duel::LeagueAt(Eco::SLOT_LEAGUE[s]).name),
                Eco::SLOT_LEVELS[s]);
}

int AddOns::Worn(int slot) {
    if (!SlotOpen(slot)) return -1;
    // Nothing stored and a number outside the kinds both read as empty.
    int kind = Store::Int(WearKey(slot), -1);
    return kind >= 0 && kind < KINDS ? kind : -1;
}

void AddOns::Wear(int slot, AddOn a) {
    if (!SlotOpen(slot) || !Unlocked(a)) return;
    // This holds for two slots only: 1 - 0 is 1 and 1 - 1 is 0. An add-on worn in the other slot
    // moves over instead of being worn twice.
    int other = 1 - slot;
    if (Worn(other) == static_cast<int>(a)) Store::SetInt(WearKey(other), -1);
    Store::SetInt(WearKey(slot), static_cast<int>(a));
    Saved();
    Telemetry::Event("addon_worn", {{"addon", LowerName(a)}, {"slot", slot + 1}, {"level", Level(a)}});
}

void AddOns::TakeOff(int slot) {
    if (!IsSlot(slot)) return;
    Store::SetInt(WearKey(slot), -1);
    Saved();
}

Loadout AddOns::Current() {
    Loadout loadout;
    auto fill = [](int slot, uint8_t& kind, uint8_t& level) {
        int worn = Worn(slot);
        if (worn < 0 || !Unlocked(AddOn(worn))) return;
        // Kept one higher, so kind 0 becomes 1; an empty slot leaves the fields as Loadout set
        // them.
        kind = static_cast<uint8_t>(worn + 1);
        level = static_cast<uint8_t>(Level(AddOn(worn)));
    };
    fill(0, loadout.k0, loadout.l0);
    fill(1, loadout.k1, loadout.l1);
    return loadout;
}

}  // namespace vantorel
