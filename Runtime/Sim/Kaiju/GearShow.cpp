// The show on the title screen: the spine launcher falls onto the kaiju's back, loads and fires.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

bool Sim::GearShowPending() { return false; }
bool Sim::BeginGearShow(GearShowKind, int) { return false; }
void Sim::EndGearShow() {}
float Sim::GsDropAt() const { return 0; }
float Sim::GsLandAt() const { return 0; }
float Sim::GsLoadAt(int) const { return 0; }
float Sim::GsLoadEnd() const { return 0; }
float Sim::GsArmAt() const { return 0; }
float Sim::GsRoarAt() const { return 0; }
float Sim::GsSalvoAt() const { return 0; }
float Sim::GsEndAt() const { return 0; }
bool Sim::GearShowCam(Vec3&, Vec3&) const { return false; }

}  // namespace vantorel
