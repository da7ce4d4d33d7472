#include "Runtime/Sim/Wreck/Carving.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/PartInst.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr int GRIDS = 512;        // made beforehand: a long rampage wounds so many walls
constexpr std::size_t HOLES = 8;  // bites that a chunk remembers

Vec3 Half(const Chunk& c) { return {c.hx, c.hy, c.hz}; }

// A place as fractions of a chunk that stands upright, as carved ones do.
Vec3 Fraction(const Chunk& c, const Vec3& p) { return (p - c.pos) / (2.0f * Half(c)) + 0.5f; }

void DrawNoise(BiteNoise& noise, const Vec3& p, float radius) {
    noise.seed = R::Int(9973);
    for (int k = 0; k < 4; k++) {
        bool fine = k == 3;
        float x = R::Value(), y = R::Value(), z = R::Value(), f = R::Value(), phase = R::Value(), a = R::Value();
        noise.lobes[k] = {.direction = {2 * x - 1, 1.4f * y - 0.7f, 2 * z - 1},
                          .frequency = fine ? 4 * f + 7 : 2.5f * f + 2,
                          .phase = 6.28f * phase,
                          .amplitude = fine ? 0.08f * a + 0.12f : 0.1f * a + 0.07f};
    }
    noise.p = p;
    noise.radius = radius;
    noise.frame = Clock::Frame;
}

// Whether a cell can be seen from outside, or from where cells are marked as removed.
bool ExposedCell(const Vox& v, int x, int y, int z, const VoxMask& removed, int open) {
    auto gone = [&](int i, int j, int k) {
        int cell = v.VI(i, j, k);
        return !v.occ[cell] || removed[cell];
    };
    return (x == 0 ? (open & 1) != 0 : gone(x - 1, y, z)) || (x == v.nx - 1 ? (open & 2) != 0 : gone(x + 1, y, z)) ||
           (z == 0 ? (open & 4) != 0 : gone(x, y, z - 1)) || (z == v.nz - 1 ? (open & 8) != 0 : gone(x, y, z + 1)) ||
           (y == v.ny - 1 ? (open & 16) != 0 : gone(x, y + 1, z)) || (y > 0 && gone(x, y - 1, z));
}

// Marks in `tmp` the cells that a bite takes, and answers how many. `squash`: its height by its width.
int Bite(CarveState& state, const Chunk& c, const Vec3& p, float radius, float squash, int open) {
    Vox& v = *c.vox;
    std::ranges::fill(v.tmp, 0);
    state.rim.clear();
    const float reach = 2.2f * radius;
    const Vec3 half = Half(c), corner = c.pos - half, span(reach, reach * squash, reach);
    const Vec3 low = (p - span - corner) / (2.0f * half), high = (p + span - corner) / (2.0f * half);
    const int x0 = Wreck::CellOf(v.cx, low.x), x1 = Wreck::CellOf(v.cx, high.x), y0 = Wreck::CellOf(v.cy, low.y),
              y1 = Wreck::CellOf(v.cy, high.y), z0 = Wreck::CellOf(v.cz, low.z), z1 = Wreck::CellOf(v.cz, high.z);
    // Against a neighbour that stands a wall of one cell stays, but not against columns of the same chunk.
    const int sides = open | c.seams;
    int removed = 0;
    for (int y = y0; y <= y1; y++)
        for (int z = z0; z <= z1; z++)
            for (int x = x0; x <= x1; x++) {
                int cell = v.VI(x, y, z);
                if (!v.occ[cell] || (x == 0 && !(sides & 1)) || (x == v.nx - 1 && !(sides & 2)) ||
                    (z == 0 && !(sides & 4)) || (z == v.nz - 1 && !(sides & 8)))
                    continue;
                Vec3 away =
                    corner + Vec3(v.cx[x] + v.cx[x + 1], v.cy[y] + v.cy[y + 1], v.cz[z] + v.cz[z + 1]) * half - p;
                away.y /= squash;
                float distance = glm::length(away);
                if (distance == 0) distance = 0.001f;
                if (distance > reach) continue;
                float edge = 0.86f;
                for (const BiteNoise::Lobe& lobe : state.noise.lobes)
                    edge += lobe.amplitude *
                            std::cos(lobe.phase + lobe.frequency * glm::dot(lobe.direction, away) / distance);
                edge += (M3::Hash01(static_cast<float>(cell + state.noise.seed)) - 0.5f) * 0.3f;
                edge *= radius;
                if (distance < edge) {
                    v.tmp[cell] = 1;
                    removed++;
                } else if (distance < 1.4f * edge) {
                    state.rim.push_back({x, y, z, 0.7f * (1 - (distance / edge - 1) / 0.4f)});
                }
            }
    if (removed == 0) return 0;
    for (const CarveState::Rim& r : state.rim)
        if (R::Value() < r.chance && ExposedCell(v, r.x, r.y, r.z, v.tmp, open)) {
            v.tmp[v.VI(r.x, r.y, r.z)] = 1;
            removed++;
        }
    return removed;
}

void MarkDirty(Sim& sim, Chunk& c) {
    if (std::ranges::find(sim.wreck.voxDirty, &c) == sim.wreck.voxDirty.end()) sim.wreck.voxDirty.push_back(&c);
}

void AddHole(Chunk& c, const Vec3& p, float radius) {
    std::vector<Vec4>& holes = c.vox->holes;
    const Vec4 hole(p - (c.pos - Half(c)), radius);
    if (std::ranges::find(holes, hole) != holes.end()) return;
    if (holes.size() == HOLES) holes.erase(holes.begin());
    holes.push_back(hole);
}

// The ragged rim of a bite goes on in the walls around it, also where they keep all of their cells.
void MarkAround(Sim& sim, const Chunk& c, const Vec3& p, float radius) {
    const float reach = 1.6f * std::abs(radius) + 0.7f;
    const auto cells = [&](float half) { return static_cast<int>(reach / (2 * half)) + 1; };
    const int nx = cells(c.hx), ny = cells(c.hy), nz = cells(c.hz);
    for (int y = -ny; y <= ny; y++)
        for (int z = -nz; z <= nz; z++)
            for (int x = -nx; x <= nx; x++) {
                Chunk* o = c.bld->At(c.ix + x, c.iz + z, c.lvl + y);
                if (!o || o == &c || o->state != CState::Home || !Wreck::InPlace(o) || Wreck::BoxGap(o, p, 1) > reach ||
                    sim.wreck.OpenSides(o) == 0 || (!o->vox && !Voxelize(sim, *o)))
                    continue;
                AddHole(*o, p, radius);
                MarkDirty(sim, *o);
            }
}

float CarveCells(Sim& sim, Chunk& c, const Vec3& p, float radius, const CarveOpts& o) {
    if (Wreck::BoxGap(&c, p, o.sq) > radius * 1.7320508f) return 0;
    // One that lies loose in its place is put back first.
    if (c.state == CState::Dyn && !c.counted && !c.bld->collapsed && Wreck::InPlace(&c) && c.body) {
        Vec3 v = c.body->rb->Velocity();
        if (c.anchored || glm::dot(v, v) < 1) sim.wreck.Freeze(&c);
    }
    if (c.state != CState::Home) return -1;
    const int open = sim.wreck.OpenSides(&c);
    if (open == 0 && !GroupOpen(sim, c)) return 0;

    CarveState& state = *sim.wreck.carving;
    const bool fresh = !c.vox, whole = fresh || c.vox->solid == 1;
    if (fresh ? !Voxelize(sim, c) : PartsAvail(sim) < VOX_GROW_ROOM) return -1;
    const BiteNoise& noise = state.noise;
    Vec3 moved = p - noise.p;
    if (c.sibs.empty() || noise.frame != Clock::Frame || glm::dot(moved, moved) >= 1e-10f || noise.radius != radius)
        DrawNoise(state.noise, p, radius);

    if (Bite(state, c, p, radius, o.sq, open) < (whole ? 2 : 1)) {
        if (fresh) c.vox = nullptr;
        return 0;
    }

    Vox& v = *c.vox;
    float volume = 0;
    for (int y = 0; y < v.ny; y++)
        for (int z = 0; z < v.nz; z++)
            for (int x = 0; x < v.nx; x++)
                if (int cell = v.VI(x, y, z); v.tmp[cell]) {
                    v.occ[cell] = 0;
                    volume += v.CellVol(x, y, z);
                }
    sim.wreck.Blackout(c.bld);
    VoxDebris(sim, c, v.tmp, o.energy, o.vel, o.keep);
    v.shaped = false;
    AddHole(c, p, o.heat ? -radius : radius);
    VoxLoss(sim, c, volume);
    MarkDirty(sim, c);
    MarkAround(sim, c, p, o.heat ? -radius : radius);
    if (volume > 0.03f) {
        sim.fx.SpawnBits(p, 2, c.bld->color, 7);
        if (R::Chance(0.35f)) sim.sound.Sfx("crumble", 0.6f, p);
    }
    if (open & 16) sim.props.FlingRoofPropsOver(&c);
    return volume;
}

std::shared_ptr<Vox> MakeGrid() {
    constexpr int MOST_CELLS = VOX_NMAX * VOX_NMAX * VOX_NY;
    auto v = std::make_shared<Vox>();
    for (std::vector<float>* cuts : {&v->cx, &v->cy, &v->cz}) cuts->reserve(VOX_NMAX + 1);
    v->occ.reserve(MOST_CELLS);
    v->tmp.reserve(MOST_CELLS);
    v->parts.reserve(VOX_GROW_ROOM);
    v->holes.reserve(HOLES);
    return v;
}

// One that no chunk has any more, as good as new.
std::shared_ptr<Vox> FreeGrid(CarveState& state) {
    for (size_t i = 0; i < state.grids.size(); i++) {
        state.nextGrid = (state.nextGrid + 1) % state.grids.size();
        const std::shared_ptr<Vox>& v = state.grids[state.nextGrid];
        if (v.use_count() > 1) continue;
        v->parts.clear();
        v->holes.clear();
        v->solid = 1;
        v->shaped = false;
        return v;
    }
    return state.grids.emplace_back(MakeGrid());
}

}  // namespace

void Wreck::InitVox() {
    partBatch = std::make_shared<InstanceBatch<PartInst>>(Mats::UnitBox(), sim.render.partMat, PART_MAX, true, true);
    partBatch->group = BatchGroup::Debris;
    carving = std::make_shared<CarveState>();
    for (int i = 0; i < GRIDS; i++) carving->grids.push_back(MakeGrid());
    carveBudget = CARVE_PER_FRAME;
}

float Wreck::Carve(Chunk* c, const Vec3& p, float radius, const CarveOpts& opts) {
    double start = Clock::Real();
    float volume = CarveCells(sim, *c, p, radius, opts);
    carving->carveMs += static_cast<float>((Clock::Real() - start) * 1000);
    if (volume > 0) carveBudget--;
    if (carving->carveMs > CARVE_MS && !Sim::TimeFreeCarve) carveBudget = 0;
    return volume;
}

void JCuts(std::vector<float>& cuts, int n, float jitter, bool mid) {
    cuts.assign(n + 1, 0);
    for (int i = 1; i < n; i++)
        cuts[i] =
            mid && 2 * i == n ? 0.5f : (static_cast<float>(i) + R::Range(-jitter, jitter)) / static_cast<float>(n);
    cuts[n] = 1;
}

bool Voxelize(Sim& sim, Chunk& c) {
    if (PartsAvail(sim) < VOX_HEADROOM) return false;
    auto cells = [](float half) { return std::clamp(M3::RoundHalfUp(2 * half / VOX_CELL), 3, VOX_NMAX); };
    std::shared_ptr<Vox> v = FreeGrid(*sim.wreck.carving);
    v->nx = cells(c.hx);
    v->ny = VOX_NY;
    v->nz = cells(c.hz);
    JCuts(v->cx, v->nx, 0.3f, false);
    JCuts(v->cy, v->ny, 0.22f, true);
    JCuts(v->cz, v->nz, 0.3f, false);
    v->occ.assign(static_cast<size_t>(v->nx) * v->ny * v->nz, 1);
    v->tmp.assign(v->occ.size(), 0);
    c.vox = std::move(v);
    return true;
}

int Wreck::CellOf(const std::vector<float>& cuts, float t) {
    int last = static_cast<int>(cuts.size()) - 2, i = 0;
    while (i < last && t >= cuts[i + 1]) i++;
    return i;
}

bool Wreck::VoxSolid(const Chunk* c, const Vec3& p) {
    const Vox& v = *c->vox;
    Vec3 f = Fraction(*c, p);
    return v.occ[v.VI(CellOf(v.cx, f.x), CellOf(v.cy, f.y), CellOf(v.cz, f.z))] == 1;
}

float Wreck::VoxRunTop(const Chunk* c, const Vec3& p) {
    const Vox& v = *c->vox;
    Vec3 f = Fraction(*c, p);
    int x = CellOf(v.cx, f.x), z = CellOf(v.cz, f.z), top = CellOf(v.cy, f.y) + 1;
    while (top < v.ny && v.occ[v.VI(x, top, z)]) top++;
    return c->pos.y - c->hy + 2 * c->hy * v.cy[top];
}

int Wreck::OpenSides(const Chunk* c) const {
    auto open = [&](int x, int z, int y) { return InPlace(c->bld->At(c->ix + x, c->iz + z, c->lvl + y)) ? 0 : 1; };
    return open(-1, 0, 0) | open(1, 0, 0) << 1 | open(0, -1, 0) << 2 | open(0, 1, 0) << 3 | open(0, 0, 1) << 4;
}

bool GroupOpen(const Sim& sim, const Chunk& c) {
    return std::ranges::any_of(
        c.sibs, [&](const Chunk* s) { return s != &c && s->state == CState::Home && sim.wreck.OpenSides(s) != 0; });
}

float Wreck::BoxGap(const Chunk* c, const Vec3& p, float sq) {
    Vec3 gap = glm::max(glm::abs(p - c->pos) - Half(*c), Vec3(0));
    gap.y /= sq;
    return glm::length(gap);
}

// What is carved pays at once, what is left when the chunk is counted.
void VoxLoss(Sim& sim, Chunk& c, float volume) {
    c.vox->solid -= volume;
    c.lost += volume;
    if (c.counted) return;
    float dollars = c.value * volume * 0.8f;
    c.paid += dollars;
    sim.AddCarved(dollars);
    if (c.lvl <= c.bld->baseLvl) c.bld->baseHole += volume;
}

}  // namespace vantorel
