// Bites out of chunks that stand.
#include "Runtime/Sim/Destruction/Vox.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitVox() {}

float Sim::Carve(Chunk*, const Vec3&, float, const CarveOpts&) { return -1; }

int Sim::OpenSides(const Chunk* c) const {
    const Building* b = c->bld;
    const Chunk* around[] = {b->At(c->ix - 1, c->iz, c->lvl), b->At(c->ix + 1, c->iz, c->lvl),
                             b->At(c->ix, c->iz - 1, c->lvl), b->At(c->ix, c->iz + 1, c->lvl),
                             b->At(c->ix, c->iz, c->lvl + 1)};
    int open = 0;
    for (int i = 0; i < 5; i++)
        if (!InPlace(around[i])) open |= 1 << i;
    return open;
}

float Sim::BoxGap(const Chunk* c, const Vec3& p, float sq) {
    Vec3 d = glm::max(glm::abs(p - c->pos) - Vec3(c->hx, c->hy, c->hz), 0.0f);
    d.y /= sq;
    return glm::length(d);
}

int Sim::CellOf(const std::vector<float>& cuts, float t) {
    const int last = static_cast<int>(cuts.size()) - 2;
    for (int i = 0; i < last; i++)
        if (t < cuts[i + 1]) return i;
    return last;
}

bool Sim::VoxSolid(const Chunk*, const Vec3&) { return true; }

float Sim::VoxRunTop(const Chunk* c, const Vec3&) { return c->pos.y + c->hy; }

void Sim::FlushVox() {}

void Sim::WriteParts(Chunk*, const Vec3&, const Quat&) {}

void Sim::FreeParts(Chunk*) {}

void Sim::ResetVox() {}

}  // namespace vantorel
