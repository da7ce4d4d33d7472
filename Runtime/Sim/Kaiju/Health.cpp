// The kaiju as a target: the spheres of its body, hurt, healing and death.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

Vec3 Sim::ToWorld(float x, float y, float z) const {
    const float s = std::sin(M.heading), c = std::cos(M.heading);
    return {M.pos.x + M.S * (c * x + s * z), M.S * y + M.y, M.pos.z + M.S * (c * z - s * x)};
}

void Sim::UpdateMonsterSpheres() {
    for (std::size_t i = 0; i < MS.size(); i++) MW[i] = ToWorld(MS[i].x, MS[i].y, MS[i].z);
}

bool Sim::MonsterHit(const Vec3& p, float pad) const {
    for (std::size_t i = 0; i < MS.size(); i++) {
        const Vec3 d = p - MW[i];
        const float reach = MS[i].w * M.S + pad;
        if (glm::dot(d, d) < reach * reach) return true;
    }
    return false;
}

void Sim::Hurt(float) {}

void Sim::Hurt(float d, const Vec3& from) {
    hurtFrom = from;
    Hurt(d);
    hurtFrom.reset();
}

void Sim::Heal(float) {}
void Sim::Flinch(float) {}
void Sim::Die() {}

}  // namespace vantorel
