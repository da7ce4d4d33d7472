// The two slots for add-ons: when they may fire, and how long they rest.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

AddOnState::AddOnState() : gear(std::make_shared<KaijuGear>()) {}

void Sim::ArmAddOns() {}
void Sim::ResetAddOns() {}
void Sim::UpdateAddOns(float) {}

const Loadout& Sim::Shown() const { return loadout; }
int Sim::AbilityKind(int slot) const { return Shown().Kind(slot); }
int Sim::AbilityLevel(int slot) const { return Shown().Level(slot); }
float Sim::AbilityCharge(int) const { return 1; }
bool Sim::AbilitySpent(int) const { return false; }
bool Sim::AbilityReady(int) const { return false; }
bool Sim::UseAbility(int) { return false; }
void Sim::AutoAbilities() {}

float Sim::Cooldown(AddOn a, int lv) {
    switch (a) {
        case AddOn::Rockets:
            return RocketReload(lv);
        case AddOn::Roar:
            return RoarCooldown(lv);
        case AddOn::Quake:
            return QuakeCooldown(lv);
        case AddOn::ArmRocket:
            return 6;
        default:
            return RegrowCooldown(lv);
    }
}

}  // namespace vantorel
