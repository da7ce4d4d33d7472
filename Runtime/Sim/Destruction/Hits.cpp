// What every attack does to the world around it.
#include "Runtime/Sim/Sim.h"

namespace vantorel {

std::vector<Chunk*>& Sim::NearStanding(const Vec3& p, float r, float pad, std::vector<Chunk*>& out) {
    out.clear();
    auto near = [&](Chunk* c) {
        if (glm::distance(c->pos, p) < r + pad * c->r) out.push_back(c);
        return false;
    };
    QueryHash(p, r + city.MaxR, near);
    for (Chunk* c : dynList)
        if (!c->counted && InPlace(c)) near(c);
    return out;
}

int Sim::HitSphere(const Vec3&, float, const Vec3&, int, float, float, float, bool) { return 0; }

void Sim::Explode(const Vec3&, float, float, const ExplodeOpts&) {}

void Sim::Shockwave(const Vec3&, float, float, int, float) {}

}  // namespace vantorel
