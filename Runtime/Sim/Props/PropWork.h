// What the sources of the street props share.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/SpareLists.h"
#include "Runtime/City/CityRecords.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Props/PropState.h"
#include "Runtime/Sim/Props/Props.h"

namespace vantorel {

class City;
class PropPicture;
class Sim;
struct CityTile;
struct Plaza;
struct RoofPlan;

inline bool Floats(PKind k) { return (k >= PKind::gondola && k <= PKind::stop) || k == PKind::fishing; }
inline bool HasEngine(PKind k) { return k == PKind::car || k == PKind::bus; }
inline bool Painted(PKind k) { return HasEngine(k) || k == PKind::boat || k == PKind::fishing; }

// Props in the air, sinking, or lying about. Whoever joins takes the place that was left last, so that two equal runs
// walk them in the same order.
class FlyingProps {
public:
    void Add(Prop* p);
    void Remove(Prop* p);
    void Clear();
    // All of them, as a copy: those who visit it may add and remove.
    const std::vector<Prop*>& Copy();

private:
    std::vector<Prop*> places;  // none where one has left
    std::vector<int> left;
    std::vector<Prop*> copy;
};

struct PropState::PropWork {
    static constexpr float CELL = 12;  // metres, of the spatial hash
    static std::int64_t Key(float x, float z);

    // What a kind can lie on.
    struct Shape {
        std::vector<Vec3> corners;  // the outermost points of its mesh
        Vec3 size = Vec3(0);
    };

    // The spatial hash holds what stands, bent and crushed ones too.
    void Enter(Prop* p);
    void Leave(Prop* p);
    void Moved(Prop* p);

    // The props of a cell, and of those that lie 768 m from it. They have room from the start: traffic changes cells
    // all the time.
    std::vector<Prop*>& Near(std::int64_t key) { return cells[(key >> 21 & 63) << 6 | (key & 63)]; }
    std::array<std::vector<Prop*>, 64 * 64> cells;
    SpareLists<Prop*> lists;                            // for PropsNear, which may be asked while it answers
    std::array<std::vector<Prop*>, PROP_KINDS> byKind;  // by instance; none where a place is free
    std::array<std::vector<int>, PROP_KINDS> freePlaces;
    std::array<Shape, PROP_KINDS> shapes;
    std::array<std::shared_ptr<PropPicture>, PROP_KINDS> pictures;  // of the kinds that have a batch
    std::vector<Prop*> movers;                                      // ride the elevated road
    std::vector<Prop*> fountains;
    FlyingProps flying;
    bool placingLane = false;   // what is placed belongs to a lane, and may stand at its edge
    std::size_t tileFirst = 0;  // place in `props` of the first one of the tile that is being furnished
    bool lampsChanged = true;   // since the streets were last lit
    float signalT = 0;
    bool signalFlip = false;

    // Shared by the batches that MakePropKind makes. headLampMat and headBeamMat belong to them.
    std::shared_ptr<Material> propMat, paintMat;  // paintMat: an instance's colour covers what is white
    std::shared_ptr<Material> lightGlowMat, headWinMat, sigMat, spireBlinkMat, adMat;
    std::vector<std::shared_ptr<InstanceBatch<InstData>>> headExtras;  // drawn at night alone: lamps, beams, windows

    struct SearchWork;
    std::shared_ptr<SearchWork> search;  // what only the searchlights know
};

// --- PropMotion.cpp -------------------------------------------------------------------------------------------------

void ResetProp(Sim& sim, Prop& p);  // as every run begins; no list may have it yet

// --- PropPlaces.cpp -------------------------------------------------------------------------------------------------

void PlaceProps(Sim& sim);  // all of a city without tiles

// Adds a prop to `props`, unless the spot is taken by a lane, water or a house.
void PlaceProp(Sim& sim, PKind k, const Vec3& pos, float yaw);
// One that travels from a node of the net; `y` is what it drives on.
void PlaceDriver(Sim& sim, PKind k, int node, float y, float speed, float lane);
std::vector<int> NodesOf(const City& city, const CityTile& tile);  // those of the net that lie in it
void PlaceSeats(Sim& sim, const Plaza& plaza, PKind middle);       // a well or a fountain with eight benches around it
void PlaceOnRoofs(Sim& sim, std::span<const RoofPlan> plans);

// --- PropMeshes.cpp -------------------------------------------------------------------------------------------------

void MakePropMats(Sim& sim);  // those above; Props::MakePropKind needs them

// --- CanalProps.cpp -------------------------------------------------------------------------------------------------

void LagoonProps(Sim& sim);         // the island city
void LagoonVillageProps(Sim& sim);  // a village with water
void LagoonTileProps(Sim& sim, const CityTile& tile);

// --- Searchlights.cpp -----------------------------------------------------------------------------------------------

void InitSearchlights(Sim& sim);  // of the props that were placed
void DrawSearchlights(Sim& sim);

}  // namespace vantorel
