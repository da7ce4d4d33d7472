// From the simulated kaiju to its body: joints, place, and its contact with the city.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

void Sim::SyncMonster() {
    PlaceKaiju();
    UpdateMonsterSpheres();
}
void Sim::ResetMotion() {}

}  // namespace vantorel
