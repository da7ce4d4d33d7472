// Splashes, and the kaiju at the water.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/CityRender/SkyAndSea.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

void Fx::Splash(const Vec3& p, float r, float k, bool sound) {
    int n = M3::RoundEven(8 * k + 10);
    for (int i = 0; i < n; i++) {
        float angle = R::Range(0, 6.283f);
        float d = R::Range(0.1f, 0.5f);
        float vx = R::Range(3, 9);
        float vy = R::Range(7, 15);
        float vz = R::Range(3, 9);
        float size = R::Range(2, 4);
        float life = R::Range(0.8f, 1.4f);
        float c = std::cos(angle), s = std::sin(angle);
        dust->Spawn({p.x + c * r * d, 0, p.z + s * r * d}, {c * vx * k, vy * k, s * vz * k},
                    std::max(1.0f, 0.8f * k) * size, life, C::spray,
                    {.grow = 3, .alpha = 0.7f, .drag = 0.5f, .gravity = -26});
    }
    if (sound) sim.sound.Sfx("splash", std::min(1.3f, 0.6f + 0.3f * k), p);
}

float Fx::KaijuGround() {
    if (!W::Wet) return W::GroundY(sim.M.pos.x, sim.M.pos.z);
    // It may stand with one foot on each side of a canal.
    Vec3 left = sim.kaiju.ToWorld(-4.4f, 0, 0), right = sim.kaiju.ToWorld(4.4f, 0, 0);
    return std::max(W::GroundY(left.x, left.z), W::GroundY(right.x, right.z));
}

bool Fx::KaijuWet() { return W::Wet ? KaijuGround() < -0.5f : sim.M.pos.z > W::WaterZ(); }

void Fx::UpdateWater(float rdt) {
    if (!skyAndSea || !sim.camera) return;
    skyAndSea->wader = sim.M.pos;
    const Node* kaiju = sim.kaiju.monster.Get();
    skyAndSea->waderSize = kaiju && kaiju->Active() ? sim.M.S : 0;  // no foam around one that is hidden
    skyAndSea->UpdateWater(sim.camera->GetNode().Position(), rdt);
}

void Fx::UpdateClouds() {
    if (skyAndSea && sim.camera) skyAndSea->UpdateClouds(sim.camera->GetNode().Position());
}

}  // namespace vantorel
