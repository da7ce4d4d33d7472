// The two slots for add-ons: when they may fire, how long they rest, and what the buttons show.
#include "Runtime/Meta/AddOns.h"

#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"

namespace vantorel {

namespace {

constexpr const char* TIP_KEY = "vantorel.tip.ability";
constexpr int ARM_SHOTS = 1;
constexpr float ARM_ARMING = 6;  // seconds
constexpr int ARM_AUTO_FLOORS = 8;
constexpr float ARM_AUTO_LATE = 35;

bool Down(const Sim& sim) { return sim.portal.dropT >= 0 && sim.portal.dropT < 1.3f; }

// The first use comes half a rest into the run.
void Rest(Sim& sim) {
    GearWork& gear = *sim.gear.work;
    for (int slot = 0; slot < Loadout::SLOTS; slot++) {
        const int kind = sim.gear.loadout.Kind(slot);
        gear.abilityCdMax[slot] = kind < 0 ? 0 : Gear::Cooldown(AddOn(kind), std::max(sim.gear.loadout.Level(slot), 1));
        gear.abilityCd[slot] = gear.abilityCdMax[slot] / 2;
    }
    sim.gear.armReplayed = false;
    sim.gear.armShots = sim.gear.loadout.Has(AddOn::ArmRocket) ? ARM_SHOTS : 0;
    gear.arm.armBack = 0;
}

void AbilityTip(Sim& sim, float dt) {
    float& left = sim.gear.work->abilityTipT;
    if (left < 0 || sim.G.state != GS::Play || (left -= dt) > 0) return;
    left = -1;
    const int kind = sim.gear.loadout.Kind(0) >= 0 ? sim.gear.loadout.Kind(0) : sim.gear.loadout.Kind(1);
    if (kind < 0) return;
    Store::SetInt(TIP_KEY, 1);
    Store::Save();
    const char* how =
        Platform::TouchUI() ? L::N("Tap its button to fire it") : L::N("Press 1 or 2 to fire your add-ons");
    sim.Banner(L::T(AddOns::NAMES[kind]), L::T(how));
    Telemetry::Event("tip_shown", {{"tip", "ability"}, {"addon", AddOns::LowerName(static_cast<AddOn>(kind))}});
}

}  // namespace

GearState::GearState() : work(std::make_shared<GearWork>()) {}

void Gear::ArmAddOns() {
    Rest(sim);
    const bool tip = !sim.duel.duelPlay && Store::Int(TIP_KEY) == 0 && (loadout.Kind(0) >= 0 || loadout.Kind(1) >= 0);
    work->abilityTipT = tip ? 4 : -1;
}

void Gear::ResetAddOns() {
    Rest(sim);
    AbilityUses = replayAddOn = 0;
    regrowT = 0;
    for (Rocket& rocket : work->rockets)
        if (rocket.mesh) rocket.mesh->Destroy();
    work->rockets.clear();
    ClearTrails();
    work->spine.tubeBack.fill(0);
    work->spine.gearKick = work->arm.armKick = 0;
    work->arm.armAimT = -1;
}

void Gear::UpdateAddOns(float dt) {
    UpdateGear(dt);
    UpdateArmGear(dt);
    UpdateRockets(dt);
    if (sim.G.state != GS::Play || !sim.M.alive) {
        regrowT = 0;
        return;
    }
    if (regrowT > 0) {
        const float step = std::min(dt, regrowT);
        regrowT -= dt;
        if (!sim.duel.duelPlay) sim.kaiju.Heal(step * regrowRate);
        RegrowGlow();
    }
    if (sim.duel.duelPlay) return sim.duel.ReplayAddOns();
    if (!Down(sim))
        for (float& cd : work->abilityCd) cd = std::max(0.0f, cd - dt);
    AbilityTip(sim, dt);
}

const Loadout& Gear::Shown() const { return sim.duel.duelPlay ? sim.duel.duelPlay->addons : loadout; }
int Gear::AbilityKind(int slot) const { return Shown().Kind(slot); }

bool Gear::AbilitySpent(int slot) const {
    if (slot < 0 || slot >= Loadout::SLOTS || sim.G.state == GS::Title) return false;
    return AbilityKind(slot) == static_cast<int>(AddOn::ArmRocket) && (sim.duel.duelPlay ? armReplayed : armShots <= 0);
}

float Gear::AbilityCharge(int slot) const {
    if (AbilitySpent(slot)) return 0;
    const float whole = work->abilityCdMax[slot];
    return whole > 0 ? 1 - std::clamp(work->abilityCd[slot] / whole, 0.0f, 1.0f) : 1;
}

bool Gear::AbilityReady(int slot) const {
    if (slot < 0 || slot >= Loadout::SLOTS || sim.duel.duelPlay || sim.G.state != GS::Play || !sim.M.alive)
        return false;
    if (Down(sim) || sim.bosses.BossCut()) return false;
    const int kind = loadout.Kind(slot);
    return kind >= 0 && work->abilityCd[slot] <= 0 && (AddOn(kind) != AddOn::ArmRocket || armShots > 0);
}

bool Gear::UseAbility(int slot) {
    if (!AbilityReady(slot)) return false;
    const AddOn kind = AddOn(loadout.Kind(slot));
    const int lv = loadout.Level(slot);
    switch (kind) {
        case AddOn::Rockets:
            FireVolley(lv);
            break;
        case AddOn::Roar:
            ShockRoar(lv);
            break;
        case AddOn::Quake:
            QuakePound(lv);
            break;
        case AddOn::Regrowth:
            Regrow(lv);
            break;
        case AddOn::ArmRocket:
            FireArmShot(lv);
            armShots--;
            break;
    }
    work->abilityCd[slot] = work->abilityCdMax[slot] = Cooldown(kind, lv);
    AbilityUses++;
    return true;
}

float Gear::Cooldown(AddOn a, int lv) {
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

void Gear::AutoAbilities() {
    auto away = [&](float x, float z) { return M3::Hypot(x - sim.M.pos.x, z - sim.M.pos.z); };
    auto wanted = [&](AddOn kind, int lv) {
        switch (kind) {
            case AddOn::Rockets:
                return true;
            case AddOn::Roar:
                return std::ranges::any_of(sim.army.units, [&](const auto& u) {
                    return u->alive && Army::IsRotor(u->type) && away(u->pos.x, u->pos.z) < 0.8f * RoarReach(lv);
                });
            case AddOn::Quake:
                return std::ranges::count_if(sim.city.buildings, [&](const Building* b) {
                           return !b->collapsed && !b->leveled && !b->via && !b->mound && b->levels >= 2 &&
                                  away(b->x, b->z) < 1.4f * QuakeReach(lv);
                       }) > 1;
            case AddOn::ArmRocket: {
                float height = 0;
                return (TallestAhead(height) && height >= ARM_AUTO_FLOORS * 6) || sim.G.t > ARM_AUTO_LATE;
            }
            default:
                return sim.M.hp < 55;
        }
    };
    for (int slot = 0; slot < Loadout::SLOTS; slot++)
        if (AbilityReady(slot) && wanted(AddOn(loadout.Kind(slot)), loadout.Level(slot))) UseAbility(slot);
}

}  // namespace vantorel
