#pragma once

namespace vantorel {

class Sim;

// Buildings between the camera and the kaiju open, so that the player always sees what it does.
void CutAway(Sim& sim, float dt);
void OpenBuildings(const Sim& sim, bool open);

}  // namespace vantorel
