#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/City/Fam.h"

namespace vantorel {

struct Building;
struct ChunkBody;
struct DecoRec;
struct Vox;

enum class CState { Home = 0, Dyn = 1, Dissolve = 2, Gone = 3 };

// One box of a building: the unit of destruction, physics and drawing. Who keeps one that may be unloaded with its tile
// holds a Ref.
struct Chunk : Mortal {
    Building* bld = nullptr;
    int ix = 0, iz = 0, lvl = 0;   // cell and level in the building's grid
    float hx = 0, hy = 0, hz = 0;  // half extents
    float r = 0;                   // their length
    Vec3 home = Vec3(0);           // centre at rest
    Vec3 pos = Vec3(0);            // centre now
    Quat quat = Quat(1, 0, 0, 0);
    CState state = CState::Home;
    float value = 0;  // dollars
    float mass = 0;
    int idx = 0;   // place in City::chunks (or in its tile's chunks) and in the instance batch
    int cell = 0;  // of the facade atlas
    // The chunk it stands on, where that is not the one below it in its own grid.
    Chunk* support = nullptr;

    // Overrides of what the building says; -1 for none.
    std::int8_t famX = -1;
    std::int8_t varX = -1;
    bool tinted = false;
    Color tint = {0, 0, 0, 0};

    // What splitting leaves of the chunk that this one was cut from. A chunk that was never cut is its own parent.
    float pr = 0;         // the parent's r
    float share = 1;      // 1 / number of pieces
    Vec3 fMin = Vec3(0);  // the part of the parent's box that this piece covers, as fractions
    Vec3 fMax = Vec3(1);
    int seams = 0;                 // a sibling lies at -x (bit 0), +x (1), -z (2), +z (3)
    std::span<Chunk* const> sibs;  // all pieces of the parent, itself included; empty for an uncut chunk

    // From here on: the run's. Generation leaves all of it alone.
    ChunkBody* body = nullptr;  // while it moves
    bool counted = false;       // as destroyed
    bool anchored = false;      // its body is held in place
    float ct = 0;               // seconds since it was counted
    float hangT = 0;            // seconds for which it has stood in place over nothing that holds it up
    float dynMass = 0;
    float sleepT = 0;                                            // seconds at rest while dynamic
    float age = 0;                                               // seconds since it became dynamic
    float psp = 0;                                               // speed at the last read-back
    float lost = 0;                                              // share of its volume carved away
    float paid = 0;                                              // dollars paid out for carving
    int bare = 0;                                                // sides along which its walls are carved away
    std::int64_t hk = std::numeric_limits<std::int64_t>::min();  // cell of the spatial hash; the lowest value: none
    int di = -1;                                                 // place in the list of dynamic chunks
    int hitId = 0;
    int biteId = 0, biteN = 0;
    int stall = 0;  // frames under pressure without being carved
    std::shared_ptr<Vox> vox;
    std::vector<DecoRec*> decos;  // seated on it

    Color Paint() const;
    vantorel::Fam Fam() const;
    // A fraction of this piece as a fraction of its parent, and back. Axis 0, 1, 2 is x, y, z.
    float Face(int axis, float t) const { return fMin[axis] + (fMax[axis] - fMin[axis]) * t; }
    float Own(int axis, float f) const { return (f - fMin[axis]) / (fMax[axis] - fMin[axis]); }
};

}  // namespace vantorel
