// Every heavy blow of a boss is announced on the ground: a red circle or lane fills up until it falls.
#pragma once

#include <functional>
#include <memory>

#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct Tele {
    using Fire = std::function<void(const Tele&)>;

    Vec3 a{0}, b{0};  // on the plane y = 0: the middle of a circle; start and end of a lane
    float r = 0;      // of the circle; half the width of a lane
    float t = 0, dur = 0;
    float dmg = 0;  // to a kaiju that stands there at the end; 0 only warns
    bool line = false;
    Fire fire;  // at the end. Its boss may be dead or another by then
    NodeRef outer, fill;
    MaterialRef mo, mf;
};
using TeleRef = std::shared_ptr<Tele>;

TeleRef TeleCircle(Sim& sim, const Vec3& c, float r, float dur, float dmg, Tele::Fire fire = {});
TeleRef TeleLine(Sim& sim, const Vec3& a, const Vec3& b, float r, float dur, float dmg, Tele::Fire fire = {});
// Whether it reaches somebody who stands at p and is `pad` wide.
bool TeleHits(const Tele& q, const Vec3& p, float pad);

void UpdateTeles(Sim& sim, float dt);
void ClearTeles(Sim& sim);  // without any effect

}  // namespace vantorel
