// Where chunks are and what stands at a place.
#include <algorithm>
#include <cmath>

#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/BodyPool.h"
#include "Runtime/Sim/Wreck/Collapse.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

// Which building covers a place on the ground, in cells of 2 m.
struct BuildingGrid {
    static constexpr float CELL = 2;
    static constexpr float CORNER = -8 - City::RING_HALF;

    int n = 0;
    std::vector<int> cells;  // place in City::buildings at x + n * z; -1 for none

    static int Cell(float x) { return static_cast<int>(std::floor((x - CORNER) / CELL)); }
};

namespace {

bool Covers(const Building* b, float x, float z) {
    return std::abs(x - b->x) <= b->w / 2 && std::abs(z - b->z) <= b->d / 2;
}

Building* LandmarkAt(const City& city, float x, float z) {
    for (Building* b : city.landmarks)
        if (Covers(b, x, z)) return b;
    return nullptr;
}

// Buildings of an endless city are found through their tiles.
std::shared_ptr<BuildingGrid> MakeBuildingGrid(const City& city) {
    if (city.def.endless) return nullptr;
    auto grid = std::make_shared<BuildingGrid>();
    const int n = grid->n = static_cast<int>(std::ceil(-2 * BuildingGrid::CORNER / BuildingGrid::CELL));
    grid->cells.assign(static_cast<size_t>(n) * n, -1);
    for (size_t i = 0; i < city.buildings.size(); i++) {
        const Building& b = *city.buildings[i];
        if (b.via || b.landmark) continue;
        const int x0 = std::max(0, BuildingGrid::Cell(b.x - b.w / 2));
        const int x1 = std::min(n - 1, BuildingGrid::Cell(b.x + b.w / 2));
        const int z0 = std::max(0, BuildingGrid::Cell(b.z - b.d / 2));
        const int z1 = std::min(n - 1, BuildingGrid::Cell(b.z + b.d / 2));
        for (int z = z0; z <= z1; z++)
            for (int x = x0; x <= x1; x++) {
                int& cell = grid->cells[x + n * z];
                if (cell >= 0) Log::Info(Format("building grid cell ({0},{1}) is shared", x, z));
                cell = static_cast<int>(i);
            }
    }
    return grid;
}

std::unordered_map<Building*, std::vector<Building*>> WhoCarriesWhom(const City& city) {
    std::unordered_map<Building*, std::vector<Building*>> carried;
    auto add = [&](const std::vector<Chunk*>& chunks) {
        for (const Chunk* c : chunks) {
            if (!c->support || c->support->bld == c->bld) continue;
            std::vector<Building*>& list = carried[c->support->bld];
            if (std::find(list.begin(), list.end(), c->bld) == list.end()) list.push_back(c->bld);
        }
    };
    if (city.def.endless)
        for (const auto& tile : city.tiles) add(tile->chunks);
    else
        add(city.chunks);
    return carried;
}

float Tilt(const Chunk* c) { return 1 - std::abs(c->quat.w); }

}  // namespace

void Wreck::InitChunks() {
    for (Chunk* c : sim.city.chunks) hash.Add(c);
    buildingGrid = MakeBuildingGrid(sim.city);
    bodies = std::make_shared<BodyPool>(*physics);
}

void Wreck::SplitChunks() {
    const City::ColumnMap cols = sim.city.SplitChunks(City::SplitCap);
    if (cols.empty()) return;
    sim.decos.MoveDecos(cols, sim.decos.decoRecs);

    // Whatever stood on a chunk moves to the column below it and stays where it was in the world.
    for (RoofPlan& plan : sim.city.roofPlan) {
        auto cut = cols.find(plan.chunk);
        if (cut == cols.end()) continue;
        Chunk* host = City::ColumnAt(*plan.chunk, cut->second, plan.rel.x, plan.rel.z);
        plan.rel += plan.chunk->home - host->home;
        plan.chunk = host;
    }
    for (City::DressRec& rec : sim.city.dress) {
        if (auto cut = cols.find(rec.host); cut != cols.end())
            rec.host =
                City::ColumnAt(*rec.host, cut->second, rec.m[3].x - rec.host->home.x, rec.m[3].z - rec.host->home.z);
        std::vector<Chunk*> span;
        for (Chunk* c : rec.span)
            if (auto cut = cols.find(c); cut != cols.end())
                span.insert(span.end(), cut->second.begin(), cut->second.end());
            else
                span.push_back(c);
        rec.span = std::move(span);
    }

    hash.Clear();
    for (Chunk* c : sim.city.chunks) hash.Add(c);
    sim.render.BuildChunks();
}

bool Wreck::InPlace(const Chunk* c) {
    if (!c || Gone(c)) return false;
    const Vec3 d = c->pos - c->home;
    return glm::dot(d, d) < 0.36f && Tilt(c) < 0.01f;
}

bool Wreck::Upright(const Chunk* c) { return Tilt(c) < 0.002f; }

bool Wreck::Overlaps(const Chunk* a, const Chunk* b, float margin) {
    auto half = [](const Chunk* c) { return Upright(c) ? Vec3(c->hx, c->hy, c->hz) : Vec3(c->r); };
    return glm::all(glm::lessThan(glm::abs(a->pos - b->pos), half(a) + half(b) + margin));
}

bool Wreck::Inside(const Chunk* c, const Vec3& p) const {
    return c->hk != ChunkHash::NONE && glm::all(glm::lessThan(glm::abs(p - c->pos), Vec3(c->hx, c->hy, c->hz))) &&
           (!c->vox || VoxSolid(c, p));
}

Building* Wreck::BuildingAt(float x, float z) const {
    if (sim.city.def.endless) {
        Building* b = sim.tiles.TileBuildingAt(x, z);
        return b ? b : LandmarkAt(sim.city, x, z);
    }
    if (std::abs(z - City::VIA_Z) < 10 && !sim.city.viaSpans.empty()) {
        const int i = static_cast<int>(std::floor((x - City::VIA_X0) / City::VIA_SPAN));
        return i >= 0 && i < static_cast<int>(sim.city.viaSpans.size()) ? sim.city.viaSpans[i] : nullptr;
    }
    const int ix = BuildingGrid::Cell(x), iz = BuildingGrid::Cell(z), n = buildingGrid->n;
    if (ix >= 0 && iz >= 0 && ix < n && iz < n)
        if (int i = buildingGrid->cells[ix + n * iz]; i >= 0) return sim.city.buildings[i];
    return LandmarkAt(sim.city, x, z);
}

// The chunk of the building at a place for which `inside` holds.
template <class Inside>
static Chunk* FindAt(const Building* b, const Vec3& p, Inside&& inside) {
    if (!b) return nullptr;
    if (b->via || b->custom) {
        for (Chunk* c : b->chunks)
            if (inside(c)) return c;
        return nullptr;
    }
    auto cell = [](float from, float size, int n) {
        return static_cast<int>(std::floor(from / size * static_cast<float>(n)));
    };
    Chunk* c = b->At(cell(p.x - (b->x - b->w / 2), b->w, b->nx), cell(p.z - (b->z - b->d / 2), b->d, b->nz),
                     cell(p.y, W::CH, 1));
    return c && inside(c) ? c : nullptr;
}

Chunk* Wreck::ChunkAt(const Vec3& p) const {
    return FindAt(BuildingAt(p.x, p.z), p, [&](const Chunk* c) { return Inside(c, p); });
}

const Chunk* BlockAt(const Sim& sim, const Vec3& p) {
    return FindAt(sim.wreck.BuildingAt(p.x, p.z), p,
                  [&](const Chunk* c) { return Wreck::InPlace(c) && Wreck::BoxGap(c, p, 1) == 0; });
}

const Chunk* StandingAt(const Sim& sim, const Vec3& p) {
    const Chunk* c = BlockAt(sim, p);
    return c && (!c->vox || Wreck::VoxSolid(c, p)) ? c : nullptr;
}

bool Wreck::TooBig(const Chunk* c) const { return c->pr > 7.2f * sim.M.S && c->bld->fam != Fam::Civil; }

bool Wreck::WalkCrush(const Building* b) const {
    return b->fam == Fam::Civil || b->leveled || b->collapsed || b->Height() <= 0.45f * 27 * sim.M.S;
}

void Wreck::MarkAffected(Building* b) {
    if (b->affected) return;
    b->affected = true;
    affected.push_back(b);
    if (!restsOn) restsOn = WhoCarriesWhom(sim.city);
    if (auto carried = restsOn->find(b); carried != restsOn->end())
        for (Building* other : carried->second) MarkAffected(other);
}

void Wreck::PoseOf(const Chunk* c, Vec3& pos, Quat& quat) const {
    pos = c->pos;
    quat = c->quat;
    if (Leans(c)) TiltPose(c, *c->bld->doom, pos, quat);
}

void Wreck::WriteChunk(Chunk* c) {
    Vec3 pos;
    Quat quat;
    PoseOf(c, pos, quat);
    const bool inParts = c->vox && !c->vox->parts.empty();
    sim.render.Write(*c, pos, quat, inParts);
    if (inParts && c->state == CState::Gone)
        FreeParts(c);
    else if (inParts)
        WriteParts(c, pos, quat);
    sim.decos.WriteDecos(c, pos, quat);
}

void Wreck::WriteBeside(const Chunk* c) {
    constexpr int BESIDE[][3] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, -1}};
    for (const auto& [x, z, y] : BESIDE)
        if (Chunk* next = c->bld->At(c->ix + x, c->iz + z, c->lvl + y); InPlace(next)) WriteChunk(next);
}

void Wreck::Blackout(Building* b) {
    if (b->dark) return;
    b->dark = true;
    b->hitT = sim.G.t;
    for (Chunk* c : b->chunks)
        if (c->state != CState::Gone) WriteChunk(c);
}

void Wreck::ResetBodies() {
    for (Building* b : doomed) b->doom = nullptr;
    doomed.clear();
    for (size_t i = dynList.size(); i-- > 0;) ReleaseBody(dynList[i]);
    dynList.clear();
    hitMemory = nullptr;
}

void Wreck::ResetChunks() {
    hash.Clear();
    affected.clear();
    for (Chunk* c : sim.city.chunks) {
        c->pos = c->home;
        c->quat = Quat(1, 0, 0, 0);
        c->state = CState::Home;
        c->counted = c->anchored = false;
        c->di = -1;
        c->ct = c->hangT = c->sleepT = c->age = c->psp = 0;
        c->hitId = c->biteId = c->biteN = c->stall = c->bare = 0;
        c->bld->dark = false;
    }
    for (Chunk* c : sim.city.chunks) {
        WriteChunk(c);
        hash.Add(c);
    }
    for (Building* b : sim.city.buildings) {
        b->displaced = b->baseGone = 0;
        b->baseHole = b->hitT = 0;
        b->collapsed = b->leveled = b->affected = false;
        b->roof.clear();
    }
}

}  // namespace vantorel
