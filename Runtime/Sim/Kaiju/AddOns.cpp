// The two slots for add-ons: when they may fire, how long they rest, and what the buttons show.
#include "Runtime/Meta/AddOns.h"

#include <algorithm>
#include <cctype>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

namespace {

constexpr const char* TipKey = "vantorel.tip.ability";
constexpr int ARM_SHOTS = 1;
constexpr float ARM_ARMING = 6;  // seconds
constexpr int ARM_AUTO_FLOORS = 8;
constexpr float ARM_AUTO_LATE = 35;

bool Down(const Sim& sim) { return sim.dropT >= 0 && sim.dropT < 1.3f; }

// The first use comes half a rest into the run.
void Rest(Sim& sim) {
    KaijuGear& gear = *sim.gear;
    for (int slot = 0; slot < Loadout::SLOTS; slot++) {
        const int kind = sim.loadout.Kind(slot);
        gear.abilityCdMax[slot] = kind < 0 ? 0 : Sim::Cooldown(AddOn(kind), std::max(sim.loadout.Level(slot), 1));
        gear.abilityCd[slot] = gear.abilityCdMax[slot] / 2;
    }
    sim.armReplayed = false;
    sim.armShots = sim.loadout.Has(AddOn::ArmRocket) ? ARM_SHOTS : 0;
    gear.arm.armBack = 0;
}

void AbilityTip(Sim& sim, float dt) {
    float& left = sim.gear->abilityTipT;
    if (left < 0 || sim.G.state != GS::Play || (left -= dt) > 0) return;
    left = -1;
    const int kind = sim.loadout.Kind(0) >= 0 ? sim.loadout.Kind(0) : sim.loadout.Kind(1);
    if (kind < 0) return;
    Store::SetInt(TipKey, 1);
    Store::Save();
    const char* how =
        Platform::TouchUI() ? L::N("Tap its button to fire it") : L::N("Press 1 or 2 to fire your add-ons");
    sim.Banner(L::T(AddOns::NAMES[kind]), L::T(how));
    std::string name = AddOns::SHORT[kind];
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    Telemetry::Event("tip_shown", {{"tip", "ability"}, {"addon", name}});
}

}  // namespace

AddOnState::AddOnState() : gear(std::make_shared<KaijuGear>()) {}

void Sim::ArmAddOns() {
    Rest(*this);
    const bool tip = !duelPlay && Store::Int(TipKey) == 0 && (loadout.Kind(0) >= 0 || loadout.Kind(1) >= 0);
    gear->abilityTipT = tip ? 4 : -1;
}

void Sim::ResetAddOns() {
    Rest(*this);
    AbilityUses = replayAddOn = 0;
    regrowT = 0;
    for (Rocket& rocket : gear->rockets)
        if (rocket.mesh) rocket.mesh->Destroy();
    gear->rockets.clear();
    ClearTrails(*this);
    gear->spine.tubeBack.fill(0);
    gear->spine.gearKick = gear->arm.armKick = 0;
    gear->arm.armAimT = -1;
}

void Sim::UpdateAddOns(float dt) {
    UpdateGear(*this, dt);
    UpdateArmGear(*this, dt);
    UpdateRockets(*this, dt);
    if (G.state != GS::Play || !M.alive) {
        regrowT = 0;
        return;
    }
    if (regrowT > 0) {
        const float step = std::min(dt, regrowT);
        regrowT -= dt;
        if (!duelPlay) Heal(step * regrowRate);
        RegrowGlow(*this);
    }
    if (duelPlay) return ReplayAddOns();
    if (!Down(*this))
        for (float& cd : gear->abilityCd) cd = std::max(0.0f, cd - dt);
    AbilityTip(*this, dt);
}

const Loadout& Sim::Shown() const { return duelPlay ? duelPlay->addons : loadout; }
int Sim::AbilityKind(int slot) const { return Shown().Kind(slot); }

bool Sim::AbilitySpent(int slot) const {
    if (slot < 0 || slot >= Loadout::SLOTS || G.state == GS::Title) return false;
    return AbilityKind(slot) == static_cast<int>(AddOn::ArmRocket) && (duelPlay ? armReplayed : armShots <= 0);
}

float Sim::AbilityCharge(int slot) const {
    if (AbilitySpent(slot)) return 0;
    const float whole = gear->abilityCdMax[slot];
    return whole > 0 ? 1 - std::clamp(gear->abilityCd[slot] / whole, 0.0f, 1.0f) : 1;
}

bool Sim::AbilityReady(int slot) const {
    if (slot < 0 || slot >= Loadout::SLOTS || duelPlay || G.state != GS::Play || !M.alive) return false;
    if (Down(*this) || BossCut()) return false;
    const int kind = loadout.Kind(slot);
    return kind >= 0 && gear->abilityCd[slot] <= 0 && (AddOn(kind) != AddOn::ArmRocket || armShots > 0);
}

bool Sim::UseAbility(int slot) {
    if (!AbilityReady(slot)) return false;
    const AddOn kind = AddOn(loadout.Kind(slot));
    const int lv = loadout.Level(slot);
    switch (kind) {
        case AddOn::Rockets:
            FireVolley(*this, lv);
            break;
        case AddOn::Roar:
            ShockRoar(*this, lv);
            break;
        case AddOn::Quake:
            QuakePound(*this, lv);
            break;
        case AddOn::Regrowth:
            Regrow(*this, lv);
            break;
        case AddOn::ArmRocket:
            FireArmShot(*this, lv);
            armShots--;
            break;
    }
    gear->abilityCd[slot] = gear->abilityCdMax[slot] = Cooldown(kind, lv);
    AbilityUses++;
    return true;
}

float Sim::Cooldown(AddOn a, int lv) {
    switch (a) {
        case AddOn::Rockets:
            return RocketReload(lv);
        case AddOn::Roar:
            return RoarCooldown(lv);
        case AddOn::Quake:
            return QuakeCooldown(lv);
        case AddOn::ArmRocket:
            return ARM_ARMING;
        default:
            return RegrowCooldown(lv);
    }
}

void Sim::AutoAbilities() {
    auto away = [&](float x, float z) { return M3::Hypot(x - M.pos.x, z - M.pos.z); };
    auto wanted = [&](AddOn kind, int lv) {
        switch (kind) {
            case AddOn::Rockets:
                return true;
            case AddOn::Roar:
                return std::ranges::any_of(units, [&](const auto& u) {
                    return u->alive && IsRotor(u->type) && away(u->pos.x, u->pos.z) < 0.8f * RoarReach(*this, lv);
                });
            case AddOn::Quake:
                return std::ranges::count_if(city.buildings, [&](const Building* b) {
                           return !b->collapsed && !b->leveled && !b->via && !b->mound && b->levels >= 2 &&
                                  away(b->x, b->z) < 1.4f * QuakeReach(*this, lv);
                       }) > 1;
            case AddOn::ArmRocket: {
                float height = 0;
                return (TallestAhead(*this, height) && height >= ARM_AUTO_FLOORS * 6) || G.t > ARM_AUTO_LATE;
            }
            default:
                return M.hp < 55;
        }
    };
    for (int slot = 0; slot < Loadout::SLOTS; slot++)
        if (AbilityReady(slot) && wanted(AddOn(loadout.Kind(slot)), loadout.Level(slot))) UseAbility(slot);
}

}  // namespace vantorel
