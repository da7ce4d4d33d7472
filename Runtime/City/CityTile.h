#pragma once

#include <memory>
#include <vector>

#include "Engine/Bounds.h"
#include "Engine/Math.h"
#include "Runtime/City/City.h"

namespace vantorel {

class TreeLod;
struct ChunkInst;
struct InstData;
template <class T>
class InstanceBatch;

// One square of the endless city. Row 0 lies at the shore and reaches out to the water; rows below 0 lie inland.
struct CityTile {
    int tx = 0, tz = 0;
    Vec3 origin = Vec3(0);  // centre

    // Its share of the city's lists, in world coordinates. The chunks are numbered within the tile.
    std::vector<Building*> buildings;
    std::vector<Chunk*> chunks;
    std::vector<Tree> trees;
    std::vector<Slab> slabs;
    std::vector<Vec4> lotSurfaces;
    std::vector<LotLine> lotLines;
    std::vector<City::ParkCar> parkCars;
    std::vector<Plaza> plazas;
    std::vector<RoofPlan> roofPlan;
    std::vector<City::DressRec> dress;
    std::vector<Building*> landmarks;
    std::vector<Building*> bazaars;
    std::shared_ptr<CityStock> stock;

    // Drawing.
    std::shared_ptr<InstanceBatch<ChunkInst>> chunkBatch;
    std::vector<std::shared_ptr<InstanceBatch<InstData>>> statics;
    std::shared_ptr<InstanceBatch<InstData>> trunks, crowns, treeSnow;
    std::shared_ptr<TreeLod> crownLod;

    // Streaming.
    std::vector<std::shared_ptr<DecoRec>> decos;
    std::vector<std::shared_ptr<Prop>> props;
    std::vector<Building*> bgrid;  // lookup of buildings by place
    int bgNx = 0, bgNz = 0;
    bool live = false;    // attached to the city
    float outSince = -1;  // when it left the streaming radius; -1 within it

    // Whether a point is the tile's own; the front row has no end toward the water.
    bool Contains(float x, float z) const { return Inside(x - origin.x, z - origin.z, tz); }
    static bool Inside(float x, float z, int tz) {  // the same from the tile's centre
        constexpr float half = City::TILE / 2;
        return x >= -half && x < half && z >= -half && (tz == 0 || z < half);
    }

    // Around all that it draws.
    vantorel::Bounds Bounds() const {
        return {{origin.x, origin.y + 60, origin.z + (tz == 0 ? 11.0f : 0.0f)}, {316, 300, 338}};
    }
};

}  // namespace vantorel
