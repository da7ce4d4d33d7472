// What is broken: bodies, fragments, carved blocks, rubble.
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/SpareLists.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstData.h"
#include "Runtime/Sim/Wreck/CarveOpts.h"
#include "Runtime/Sim/Wreck/ChunkHash.h"
#include "Runtime/Sim/Wreck/ExplodeOpts.h"

namespace vantorel {

class Physics;
struct BodyPool;
struct Building;
struct BuildingGrid;
struct CarveState;
struct Chunk;
struct Doom;
struct Frag;
struct FragInst;
struct FragPool;
struct HitMemory;
struct InstData;
struct PartInst;
struct Piece;
struct RuinState;
template <class T>
class InstanceBatch;

struct WreckState {
    // Chunks. Every one in play is in exactly one place: `hash` while it rests, `dynList` while it has a body, neither
    // when it is gone.
    ChunkHash hash;
    std::vector<Chunk*> dynList;
    // Damaged ones, in the order of their first damage: what isn't held up there falls.
    std::vector<Building*> affected;
    std::vector<Building*> doomed;  // leaning ones

    std::optional<std::unordered_map<Building*, std::vector<Building*>>> restsOn;  // whom each building carries
    std::shared_ptr<BuildingGrid> buildingGrid;
    Vec3 forcedLean = Vec3(0);  // which way the next building falls, where the one who fells it says so

    // Bodies.
    std::shared_ptr<Physics> physics;
    std::shared_ptr<BodyPool> bodies;
    Vec3 kTargetPos = Vec3(0);  // where the kaiju's body stands after the next steps of physics
    Quat kTargetRot = Quat(1, 0, 0, 0);

    // Hits.
    using ChunkList = SpareLists<Chunk*>::Lent;
    SpareLists<Chunk*> lists;  // for everyone who breaks things
    std::shared_ptr<HitMemory> hitMemory;

    // Carving.
    int carveBudget = 10;          // bites left in this step
    std::vector<Chunk*> voxDirty;  // carved since they were last drawn
    std::shared_ptr<InstanceBatch<PartInst>> partBatch;
    std::shared_ptr<CarveState> carving;

    // Fragments.
    int fragN = 0;  // alive
    std::shared_ptr<InstanceBatch<FragInst>> fragBatch;
    std::shared_ptr<FragPool> fragPool;

    // Mounds.
    std::shared_ptr<InstanceBatch<InstData>> ruinBatch;    // the lumps that a mound is made of
    std::shared_ptr<InstanceBatch<FragInst>> brokenBatch;  // what is left of the house, on top of them
    std::shared_ptr<RuinState> ruins;
};

}  // namespace vantorel
