// What is left of carved chunks: drawn as few boxes, and dropped where nothing holds it.
#include <algorithm>
#include <cmath>

#include "Runtime/City/Building.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Carving.h"
#include "Runtime/Sim/Wreck/PartInst.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// Whether a column's neighbour across a seam holds material at height `fy` and place `ft` of that side. A whole
// neighbour always does.
bool Tied(const Chunk& c, int bit, float fy, float ft) {
    if (!(c.seams & bit)) return true;
    const int dx = bit == 1 ? -1 : bit == 2 ? 1 : 0, dz = bit == 4 ? -1 : bit == 8 ? 1 : 0;
    const Chunk* next = c.bld->At(c.ix + dx, c.iz + dz, c.lvl);
    if (!next || !next->vox) return true;
    const Vox& v = *next->vox;
    const int x = dx == 0 ? Wreck::CellOf(v.cx, ft) : dx < 0 ? v.nx - 1 : 0;
    const int z = dz == 0 ? Wreck::CellOf(v.cz, ft) : dz < 0 ? v.nz - 1 : 0;
    return v.occ[v.VI(x, Wreck::CellOf(v.cy, fy), z)] != 0;
}

float Footprint(const Vox& v) {
    float area = 0;
    for (int z = 0; z < v.nz; z++)
        for (int x = 0; x < v.nx; x++)
            if (v.occ[v.VI(x, 0, z)]) area += (v.cx[x + 1] - v.cx[x]) * (v.cz[z + 1] - v.cz[z]);
    return area;
}

// The bites whose rims are nearest to the middle of a part, measured from the unsplit chunk's corner.
void WriteHoles(const Chunk& c, const VPart& part, PartInst& record) {
    record.hole = record.hole2 = Vec4(0);
    Vec3 half(c.hx, c.hy, c.hz), middle = (part.min + part.max) * half;
    Vec3 shift = c.fMin * 2.0f * half / (c.fMax - c.fMin);
    float least = 1e9f, second = 1e9f;
    for (const Vec4& hole : c.vox->holes) {
        const float distance = glm::length(Vec3(hole) - middle) - std::abs(hole.w);
        const Vec4 moved = hole + Vec4(shift.x, 0, shift.z, 0);
        if (distance < least) {
            record.hole2 = least < 1e9f ? record.hole : moved;
            record.hole = moved;
            second = least;
            least = distance;
        } else if (distance < second) {
            record.hole2 = moved;
            second = distance;
        }
    }
}

// The sides of the chunk that a part doesn't reach, as ChunkInst::Inner.
int Within(const VPart& part) {
    return (part.max.x < 1 ? ChunkInst::PlusX : 0) | (part.min.x > 0 ? ChunkInst::MinusX : 0) |
           (part.max.z < 1 ? ChunkInst::PlusZ : 0) | (part.min.z > 0 ? ChunkInst::MinusZ : 0) |
           (part.max.y < 1 ? ChunkInst::Top : 0);
}

// Along which sides the outer walls have lost a third of their last cells or more.
int BareSides(const Vox& v, int open) {
    int bare = 0;
    auto end = [&](int x, int z, int side) {
        int gone = 0;
        for (int y = 0; y < v.ny; y++) gone += !v.occ[v.VI(x, y, z)];
        if (3 * gone >= v.ny) bare |= side;
    };
    for (int z : {0, v.nz - 1})
        if (open & (z == 0 ? 4 : 8)) end(0, z, ChunkInst::MinusX), end(v.nx - 1, z, ChunkInst::PlusX);
    for (int x : {0, v.nx - 1})
        if (open & (x == 0 ? 1 : 2)) end(x, 0, ChunkInst::MinusZ), end(x, v.nz - 1, ChunkInst::PlusZ);
    return bare;
}

}  // namespace

void Greedy(CarveState& state, const Vox& v, const VoxMask& mask, const std::array<int, 3>& order,
            std::vector<CellBox>& boxes) {
    boxes.clear();
    VoxMask& used = state.gUsed;
    used.assign(mask.size(), 0);
    const std::array<int, 3> count = {v.nx, v.ny, v.nz}, stride = {1, v.nx * v.nz, v.nx};
    const int a = order[0], b = order[1], c = order[2];
    auto free = [&](int cell) { return mask[cell] == 1 && !used[cell]; };
    auto row = [&](int cell, int length) {
        for (int i = 0; i < length; i++)
            if (!free(cell + i * stride[a])) return false;
        return true;
    };
    for (int k = 0; k < count[c]; k++)
        for (int j = 0; j < count[b]; j++)
            for (int i = 0; i < count[a]; i++) {
                int start = i * stride[a] + j * stride[b] + k * stride[c];
                if (!free(start)) continue;
                int la = 1, lb = 1, lc = 1;
                while (i + la < count[a] && free(start + la * stride[a])) la++;
                while (j + lb < count[b] && row(start + lb * stride[b], la)) lb++;
                auto layer = [&](int cell) {
                    for (int n = 0; n < lb; n++)
                        if (!row(cell + n * stride[b], la)) return false;
                    return true;
                };
                while (k + lc < count[c] && layer(start + lc * stride[c])) lc++;
                for (int z = 0; z < lc; z++)
                    for (int y = 0; y < lb; y++)
                        for (int x = 0; x < la; x++) used[start + x * stride[a] + y * stride[b] + z * stride[c]] = 1;
                CellBox box;
                box.from[a] = i, box.from[b] = j, box.from[c] = k;
                box.to[a] = i + la, box.to[b] = j + lb, box.to[c] = k + lc;
                boxes.push_back(box);
            }
}

int PartsAvail(const Sim& sim) {
    return PART_MAX + static_cast<int>(sim.wreck.carving->partFree.size()) - sim.wreck.carving->partHigh;
}

int AllocPart(Sim& sim) {
    CarveState& state = *sim.wreck.carving;
    if (!state.partFree.empty()) {
        int i = state.partFree.back();
        state.partFree.pop_back();
        return i;
    }
    if (state.partHigh == PART_MAX) return -1;
    sim.wreck.partBatch->count = ++state.partHigh;
    return state.partHigh - 1;
}

void FreePart(Sim& sim, int i) {
    sim.wreck.partBatch->data[i].size = Vec4(0);
    sim.wreck.partBatch->Mark(i);
    sim.wreck.carving->partFree.push_back(i);
}

void Wreck::FreeParts(Chunk* c) {
    if (!c->vox) return;
    for (const VPart& part : c->vox->parts) FreePart(sim, part.i);
    c->vox->parts.clear();
}

void Wreck::WriteParts(Chunk* c, const Vec3& pos, const Quat& quat) {
    Vec3 full = 2.0f * Vec3(c->hx, c->hy, c->hz);
    float top = CityRender::TopFacade(c->Fam()) ? 1 : 0;
    const int inner = static_cast<int>(CityRender::AtRest(*c).w);
    for (const VPart& part : c->vox->parts) {
        PartInst& record = partBatch->data[part.i];
        record.posCell = Vec4(pos + quat * (((part.min + part.max) / 2.0f - 0.5f) * full), record.posCell.w);
        record.rot = Vec4(quat.x, quat.y, quat.z, quat.w);
        record.size = Vec4((part.max - part.min) * full, top);
        record.rest.w = static_cast<float>(inner & ~(ChunkInst::Torn * Within(part)));
        partBatch->Mark(part.i);
    }
}

bool Remesh(Sim& sim, Chunk& c) {
    CarveState& state = *sim.wreck.carving;
    Vox& v = *c.vox;
    Greedy(state, v, v.occ, G_ORDERS[0], state.boxes);
    Greedy(state, v, v.occ, G_ORDERS[1], state.otherBoxes);
    if (state.otherBoxes.size() < state.boxes.size()) state.boxes.swap(state.otherBoxes);
    for (; v.parts.size() > state.boxes.size(); v.parts.pop_back()) FreePart(sim, v.parts.back().i);

    const FacadeInst whole = CityRender::Describe(c);
    const Vec4 rest = CityRender::AtRest(c);
    const Vec3 full = 2.0f * Vec3(c.hx, c.hy, c.hz);
    for (size_t k = 0; k < state.boxes.size(); k++) {
        const CellBox& box = state.boxes[k];
        if (k == v.parts.size()) {
            int slot = AllocPart(sim);
            if (slot < 0) return false;
            v.parts.push_back({.i = slot});
        }
        VPart& part = v.parts[k];
        part.min = {v.cx[box.from[0]], v.cy[box.from[1]], v.cz[box.from[2]]};
        part.max = {v.cx[box.to[0]], v.cy[box.to[1]], v.cz[box.to[2]]};

        PartInst& record = sim.wreck.partBatch->data[part.i];
        static_cast<FacadeInst&>(record) = whole;
        record.posCell.w = static_cast<float>(c.cell + 100);
        for (int axis = 0; axis < 3; axis++) {
            record.aMin[axis] = c.Face(axis, part.min[axis]);
            record.aMax[axis] = c.Face(axis, part.max[axis]);
        }
        WriteHoles(c, part, record);
        record.rest = rest + Vec4(((part.min + part.max) / 2.0f - 0.5f) * full, 0);
    }
    v.shaped = true;
    sim.wreck.WriteChunk(&c);
    if (const int bare = BareSides(v, sim.wreck.OpenSides(&c)); bare != c.bare) {
        c.bare = bare;
        sim.wreck.WriteBeside(&c);
    }
    return true;
}

// A block that is whole but for the rims of its neighbours' bites.
static void ShowRims(Sim& sim, Chunk& c) {
    for (const VPart& part : c.vox->parts) {
        WriteHoles(c, part, sim.wreck.partBatch->data[part.i]);
        sim.wreck.partBatch->Mark(part.i);
    }
}

void DropIslands(Sim& sim, Chunk& c) {
    CarveState& state = *sim.wreck.carving;
    Vox& v = *c.vox;
    VoxMask& reached = v.tmp;
    std::ranges::fill(reached, 0);
    auto& queue = state.islandQ;
    queue.clear();
    auto reach = [&](int x, int y, int z) {
        int cell = v.VI(x, y, z);
        if (!v.occ[cell] || reached[cell]) return;
        reached[cell] = 1;
        queue.push_back({x, y, z});
    };

    // The lowest layer rests on what is below; sides hang on neighbours that stand.
    for (int z = 0; z < v.nz; z++)
        for (int x = 0; x < v.nx; x++) reach(x, 0, z);
    const int open = sim.wreck.OpenSides(&c);
    for (int y = 1; y < v.ny; y++) {
        float fy = (v.cy[y] + v.cy[y + 1]) / 2;
        for (int z = 0; z < v.nz; z++) {
            float ft = (v.cz[z] + v.cz[z + 1]) / 2;
            if (!(open & 1) && Tied(c, 1, fy, ft)) reach(0, y, z);
            if (!(open & 2) && Tied(c, 2, fy, ft)) reach(v.nx - 1, y, z);
        }
        for (int x = 0; x < v.nx; x++) {
            float ft = (v.cx[x] + v.cx[x + 1]) / 2;
            if (!(open & 4) && Tied(c, 4, fy, ft)) reach(x, y, 0);
            if (!(open & 8) && Tied(c, 8, fy, ft)) reach(x, y, v.nz - 1);
        }
    }
    while (!queue.empty()) {
        auto [x, y, z] = queue.back();
        queue.pop_back();
        if (x > 0) reach(x - 1, y, z);
        if (x < v.nx - 1) reach(x + 1, y, z);
        if (z > 0) reach(x, y, z - 1);
        if (z < v.nz - 1) reach(x, y, z + 1);
        if (y > 0) reach(x, y - 1, z);
        if (y < v.ny - 1) reach(x, y + 1, z);
    }

    float volume = 0;
    for (int y = 0; y < v.ny; y++)
        for (int z = 0; z < v.nz; z++)
            for (int x = 0; x < v.nx; x++) {
                int cell = v.VI(x, y, z);
                reached[cell] = v.occ[cell] && !reached[cell];  // from here on: what falls
                if (!reached[cell]) continue;
                v.occ[cell] = 0;
                volume += v.CellVol(x, y, z);
            }
    if (volume == 0) return;
    VoxDebris(sim, c, v.tmp, 1.2f, Vec3(0), 1);
    VoxLoss(sim, c, volume);
}

void Wreck::FlushVox() {
    CarveState& state = *carving;
    state.holeFragsLeft = HOLE_FRAGS;
    state.carveMs = 0;
    carveBudget = CARVE_PER_FRAME;

    // Breaking chunks may take others down, and so out of this list.
    size_t taken = 0;
    for (int shaping = 0; taken < voxDirty.size() && shaping < REMESH_PER_FRAME; taken++) {
        const Chunk* c = voxDirty[taken];
        shaping += !c->vox || !c->vox->shaped;
    }
    state.voxTmp.assign(voxDirty.begin(), voxDirty.begin() + taken);
    voxDirty.erase(voxDirty.begin(), voxDirty.begin() + taken);
    for (Chunk* c : state.voxTmp) {
        if (Gone(c) || !c->vox) continue;
        if (c->vox->shaped) {
            ShowRims(sim, *c);
            continue;
        }
        const bool whole = c->vox->solid == 1;
        if (c->state == CState::Home && !whole) DropIslands(sim, *c);
        if (c->vox->solid < FAIL_SOLID || Footprint(*c->vox) < FAIL_BASE || !Remesh(sim, *c)) {
            if (!whole) Shatter(c, 1.4f);
            continue;
        }
        if (c->bld->BaseFails()) TriggerCollapse(c->bld);
    }
}

void Wreck::ResetVox() {
    CarveState& state = *carving;
    for (Chunk* c : sim.city.chunks) {
        c->vox = nullptr;
        c->lost = c->paid = 0;
    }
    for (Building* b : sim.city.buildings) b->baseHole = 0;
    state.partFree.clear();
    state.partHigh = partBatch->count = 0;
    voxDirty.clear();
}

}  // namespace vantorel
