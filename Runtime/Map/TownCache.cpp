// Towns are built when they are needed, each from its whole city, and kept for the process.
#include <map>

#include "Engine/Clock.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapLog.h"
#include "Runtime/Map/MapLook.h"
#include "Runtime/Map/MapParts.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

std::map<int, std::shared_ptr<const MapTownOut>> cache;  // by pick
std::map<int, std::vector<Vec4>> obstacles;              // likewise

// A run that begins after a look at the map gets the same city as without.
struct KeepChance {
    R::Words state = R::State();
    ~KeepChance() { R::State(state); }
};

const MapTownOut* Cached(int pick) {
    auto found = cache.find(pick);
    return found == cache.end() ? nullptr : found->second.get();
}

}  // namespace

std::shared_ptr<const MapTownOut> MapWorld::BuildTown(int pick, int from, int stars) {
    const MapSlot& slot = *SlotOf(pick);
    MapIsle& isle = Isles()[Progress::RegionOf(pick)];
    KeepChance keep;
    R::Seed(slot.def->seed);
    City city(*slot.def);
    city.Generate();

    if (!obstacles.contains(pick)) {
        obstacles[pick] = MapTown::Obstacles(city, slot);
        isle.coast.obs.clear();
        for (const MapSlot& each : isle.slots)
            if (auto known = obstacles.find(each.pick); known != obstacles.end())
                isle.coast.obs.insert(isle.coast.obs.end(), known->second.begin(), known->second.end());
    }
    return MapTown::Build(city, slot, from, stars, isle.coast);
}

std::shared_ptr<const MapTownOut> MapWorld::TownFor(int pick, int stars) {
    const MapTownOut* cached = Cached(pick);
    if (!cached || cached->stars != stars) {
        const double start = Clock::Real();
        std::shared_ptr<const MapTownOut> town = BuildTown(pick, stars, stars);
        MapLog::Say("{0} at {1} stars: {2:0} ms, {3}/{4}/{5}/{6} standing/chipped/broken/levelled",
                    City::Cities()[pick].key, stars, (Clock::Real() - start) * 1000, town->dmg[0], town->dmg[1],
                    town->dmg[2], town->dmg[3]);
        cache[pick] = std::move(town);
    }
    return cache[pick];
}

float MapWorld::TownTop(int pick) {
    const MapTownOut* town = Cached(pick);
    return town ? town->tallest : MapTownOut::TOP;
}

Vec3 MapWorld::PinAt(int pick) {
    const MapSlot* slot = SlotOf(pick);
    if (!slot) {  // the daily city lies beyond the isle's last town
        const MapIsle& isle = Isles()[Progress::RegionOf(pick)];
        return {MapIsle::X(isle.u0 + isle.width + 2), 1.2f, isle.south + 5};
    }
    return {slot->ox, std::clamp(TownTop(pick), 2.2f, 11.0f) + 1.2f, slot->oz};
}

Node& MapWorld::ShowTown(int r, const MapTownOut& town, const std::string& name, const MaterialRef& scorch) {
    const MapLook::Materials& mat = MapLook::Mat();
    Node& node = MapParts::Group(name, places[r].root.Get());
    MapParts::Part("Buildings", node, town.solid, mat.solid, true);
    MapParts::Part("Ground", node, town.flat, mat.solid, false);
    if (town.glow) MapParts::Part("Glow", node, town.glow, mat.glow, false);
    if (town.scorch) MapParts::Part("Scorch", node, town.scorch, scorch, false);
    return node;
}

bool MapWorld::Refresh(int r, int* budget) {
    auto pay = [budget] {
        if (budget && *budget <= 0) return false;
        if (budget) --*budget;
        return true;
    };
    const MapIsle& isle = Isles()[r];
    const MapLook::Materials& mat = MapLook::Mat();
    Place& place = places[r];
    if (!place.root) return false;
    if (place.root->ChildCount() == 0) {
        if (!pay()) return false;
        const MapLook::IsleMeshes& ground = MapLook::IsleGround(isle);
        MapParts::Part("Terrain", *place.root, ground.terrain, mat.terrain, false);
        MapParts::Part("Hills", *place.root, ground.solid, mat.solid, true);
        MapParts::Part("Roads", *place.root, ground.flat, mat.solid, false);
        place.smokePart = &MapParts::Part("Smoke", *place.root, nullptr, mat.smoke, false);
    }

    bool all = true, built = false;
    for (const MapSlot& slot : isle.slots) {
        Town& town = place.towns[slot.k];
        const int stars = StarsOf(slot.pick);
        if (town.stars == stars) continue;
        if (!pay()) {
            all = false;
            continue;
        }
        town.o = TownFor(slot.pick, stars);
        town.stars = stars;
        if (town.go) town.go->DestroyNow();
        town.go = &ShowTown(r, *town.o, "Town " + slot.def->key, mat.scorch);
        built = true;
    }
    if (built) SmokeMesh(r);
    return all;
}

}  // namespace vantorel
