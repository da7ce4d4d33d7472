// Where the street props stand.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Props/PropSpots.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float KERB = 4.4f;      // metres from the middle of a street to the cars that park there
constexpr float CAR_STEP = 6.5f;  // between two spots at a kerb
constexpr float LOT_Y = 0.46f;    // of a car park
constexpr float PLAZA_Y = 0.4f;
constexpr float CAR_LENGTH = 11.6f;  // of a train, with its coupling

Prop& Add(Sim& sim, PKind k, const Vec3& pos, float yaw) {
    Prop& p = *sim.props.props.emplace_back(std::make_shared<Prop>());
    p.k = k;
    p.pos = pos;
    p.yaw = yaw;
    return p;
}

// --- What is in the way ---------------------------------------------------------------------------------------------

bool OfWater(PKind k) { return Floats(k) || k == PKind::bridge || k == PKind::pole; }

bool Flooded(const Sim& sim, PKind k, const Vec3& pos) {
    return sim.city.water && !OfWater(k) &&
           (sim.city.water->InWater(pos.x, pos.z) || sim.wreck.BuildingAt(pos.x, pos.z));
}

bool OnRoad(const City& city, float x, float z) {
    for (const City::Lane& lane : city.lanes)
        for (std::size_t i = 1; i < lane.pts.size() && !lane.canal; i++) {
            const Vec3 &a = lane.pts[i - 1], &b = lane.pts[i];
            if (WaterMap::SdSeg(x, z, {a.x, a.z}, {b.x, b.z}) < lane.w / 2) return true;
        }
    if (city.water || city.def.layout == Layout::Village) return false;
    const auto street = [](float across, float along) {
        return std::abs(along) < W::HALF + W::STREET / 2 &&
               std::ranges::any_of(W::ROADS, [&](float r) { return std::abs(across - r) < W::STREET / 2; });
    };
    return street(x, z) || street(z, x);
}

bool OnGreen(const City& city, float x, float z) {
    return std::ranges::any_of(city.greens, [&](const Vec3& g) { return M3::Hypot(x - g.x, z - g.y) < g.z; });
}

// Half the width and half the length of what is parked, or stands on a roof.
Vec2 HalfSize(PKind k) {
    switch (k) {
        case PKind::car:
            return {0.95f, 2.1f};
        case PKind::bus:
            return {1.25f, 5};
        case PKind::board:
            return {3.8f, 0.6f};
        case PKind::ac:
            return {1.1f, 0.8f};
        case PKind::gondola:
            return {0.65f, 6.1f};
        case PKind::boat:
            return {1.05f, 3.8f};
        case PKind::fishing:
            return {1.3f, 5.3f};
        default:
            return {2, 2};
    }
}

// The ground that it covers.
struct Footprint {
    Vec2 middle, ahead, half;

    Footprint(PKind k, const Vec3& pos, float yaw)
        : middle(pos.x, pos.z), ahead(std::sin(yaw), std::cos(yaw)), half(HalfSize(k)) {}

    float Reach(const Vec2& axis) const {
        return half.y * std::abs(glm::dot(ahead, axis)) + half.x * std::abs(glm::dot(RightOf(ahead), axis));
    }
    bool Overlaps(const Footprint& o) const {
        return std::ranges::all_of(std::array{ahead, RightOf(ahead), o.ahead, RightOf(o.ahead)}, [&](const Vec2& axis) {
            return std::abs(glm::dot(o.middle - middle, axis)) < Reach(axis) + o.Reach(axis);
        });
    }
};

// Whether something stands there that `rival` accepts. A tile looks at its own props alone: it must come out the same
// whatever lies beside it.
template <class Rival>
bool Covered(const Sim& sim, const Footprint& place, const Rival& rival) {
    return std::any_of(sim.props.props.begin() + static_cast<std::ptrdiff_t>(sim.props.work->tileFirst),
                       sim.props.props.end(), [&](const auto& p) {
                           return rival(*p) && place.Overlaps({p->k, p->pos, p->yaw});
                       });
}

bool Parks(const Prop& p) { return (HasEngine(p.k) || Floats(p.k)) && !p.drive && !p.rail; }

bool Taken(const Sim& sim, PKind k, const Vec3& pos, float yaw) {
    const City& city = sim.city;
    const bool onLane = sim.props.work->placingLane;
    if (city.def.avenue && !onLane && city.LaneGap(pos.x, pos.z) < 1) return true;
    if (Flooded(sim, k, pos)) return true;
    if (k == PKind::light && OnRoad(city, pos.x, pos.z)) return true;
    const bool parks = HasEngine(k) || Floats(k);
    // The lamps of the lane around a green stand on its edge.
    const bool ofStreet = !onLane && (k == PKind::light || k == PKind::signal);
    if ((parks || ofStreet) && OnGreen(city, pos.x, pos.z)) return true;
    return parks && Covered(sim, {k, pos, yaw}, Parks);
}

// --- Streets of the grid --------------------------------------------------------------------------------------------

// One side of the two streets that share the line r. `at(kind, x, z, yaw)` places.
template <class At>
void Kerb(float r, float side, const At& at) {
    const float quarter = M3::PI / 2;
    StreetLamps(r, side, Vec2(PAVEMENT), [&](const Vec2& p, float yaw) { at(PKind::light, p.x, p.y, yaw); });
    for (float v = -134; v <= 134; v += CAR_STEP) {
        if (AtCrossing(v, 9) || R::Value() > 0.3f) continue;
        const bool bus = R::Chance(0.05f);
        const float off = bus ? 0 : R::Value() * 1.2f - 0.6f;
        const float turn = R::Value() * 0.06f - 0.03f;
        at(bus ? PKind::bus : PKind::car, r + KERB * side, v + off, (side > 0 ? 0 : M3::PI) + turn);
        if (bus) v += 6;
    }
    for (float v = -134; v <= 134; v += CAR_STEP) {
        if (AtCrossing(v, 9) || R::Value() > 0.3f) continue;
        const float off = R::Value() * 1.2f - 0.6f;
        const float turn = R::Value() * 0.06f - 0.03f;
        at(PKind::car, v + off, r + KERB * side, -side * quarter + turn);
    }
}

template <class At>
void PlaceStreets(std::span<const float> lines, const At& at) {
    for (float r : lines)
        for (float side : {-1.0f, 1.0f}) Kerb(r, side, at);
    for (float x : lines)
        for (float z : lines)
            for (float side : {1.0f, -1.0f})
                at(PKind::signal, x + PAVEMENT * side, z + PAVEMENT * side, -side * M3::PI / 2);
}

void PlaceTraffic(Sim& sim, int node, float buses, float lane, float slowest, float range) {
    const PKind k = R::Chance(buses) ? PKind::bus : PKind::car;
    PlaceDriver(sim, k, node, 0, slowest + range * R::Value(), lane);
}

void PlaceGrid(Sim& sim) {
    PlaceStreets(W::ROADS, [&](PKind k, float x, float z, float yaw) { PlaceProp(sim, k, {x, 0, z}, yaw); });
    for (int i = 0; i < 20; i++) {
        const int column = R::Int(7);
        const int row = R::Int(7);
        if (sim.city.net->Count() == 0) return;
        PlaceTraffic(sim, (column + 7 * row) % sim.city.net->Count(), 0.12f, 2.3f, 9, 4);
    }
}

// --- Lanes ----------------------------------------------------------------------------------------------------------

// Lamps on one side, now and then a car on the other; nothing far from the green.
void FurnishLane(Sim& sim, const City::Lane& lane, const Vec2& green) {
    constexpr float STEP = 26, FAR_STEP = 40;
    WalkLane(lane, 0, [&](const Vec2& p, const Vec2& ahead, float way) {
        const Vec2 out = (static_cast<int>(way / STEP) % 2 ? -1.0f : 1.0f) * RightOf(ahead);
        const auto put = [&](PKind k, float beside, float yaw) {
            const Vec2 at = p + beside * out;
            PlaceProp(sim, k, {at.x, 0, at.y}, yaw);
        };
        const float away = glm::distance(p, green);
        if (away < 150) put(PKind::light, lane.w / 2 + 1.1f, Heading(-out));
        if (away >= 90) return FAR_STEP;
        if (R::Chance(0.35f)) {
            const float turn = R::Value() * 0.08f - 0.04f;
            put(PKind::car, 1.4f - lane.w / 2, Heading(ahead) + turn);
        }
        return STEP;
    });
}

void PlaceLanes(Sim& sim) {
    const City& city = sim.city;
    sim.props.work->placingLane = true;
    for (const City::Lane& lane : city.lanes) {
        R::Value();  // keeps the sequence of the cities as they are
        FurnishLane(sim, lane, city.greens.empty() ? Vec2(0) : Vec2(city.greens[0]));
    }
    sim.props.work->placingLane = false;
    if (city.def.layout != Layout::Village) return;
    for (int i = 0; i < 10 && city.net->Count() > 0; i++) {
        const int node = R::Int(city.net->Count());
        PlaceTraffic(sim, node, 0.1f, 2, 8, 3);
    }
}

// --- The elevated road ----------------------------------------------------------------------------------------------

void PlaceOnRails(Sim& sim, PKind k, const Rail& rail) {
    Prop& p = Add(sim, k, {rail.x, City::VIA_TOP, rail.z}, static_cast<float>(rail.dir) * M3::PI / 2);
    p.rail = std::make_unique<Rail>(rail);
}

void PlaceVia(Sim& sim) {
    constexpr float RAIL = 1.8f, LANE = 5.4f;  // metres from its axis
    for (const auto& [dir, cars] : {std::pair(1, 4), std::pair(-1, 3)}) {
        const float lead = R::Value() * 936 - 468;
        for (int i = 0; i < cars; i++)
            PlaceOnRails(sim, PKind::train,
                         {.x = lead - CAR_LENGTH * static_cast<float>(i * dir),
                          .z = City::VIA_Z - RAIL * static_cast<float>(dir),
                          .speed = 21,
                          .dir = dir,
                          .lead = i == 0});
    }
    for (int i = 0; i < 18; i++) {
        const int dir = i % 2 == 1 ? 1 : -1;
        const float x = R::Value() * 1036 - 518;
        const float speed = 16 + 9 * R::Value();
        PlaceOnRails(sim, PKind::car,
                     {.x = x, .z = City::VIA_Z - LANE * static_cast<float>(dir), .speed = speed, .dir = dir});
    }
}

// --- The rest -------------------------------------------------------------------------------------------------------

void FurnishPlaza(Sim& sim, const Plaza& plaza, PKind middle) {
    PlaceSeats(sim, plaza, middle);
    const float w = plaza.hw - 3, d = plaza.hd - 3;
    for (const Vec2& corner : {Vec2(-w, -d), Vec2(w, -d), Vec2(-w, d), Vec2(w, d)})
        PlaceProp(sim, PKind::planter, {plaza.cx + corner.x, PLAZA_Y, plaza.cz + corner.y}, 0);
    if (R::Chance(0.6f)) PlaceProp(sim, PKind::statue, {plaza.cx, PLAZA_Y, plaza.cz - plaza.hd + 5.5f}, 0);
}

void PlaceLots(Sim& sim, std::span<const City::ParkCar> cars) {
    for (const City::ParkCar& car : cars) PlaceProp(sim, PKind::car, {car.x, LOT_Y, car.z}, car.yaw);
}

bool ByLandmark(const City& city, float x, float z) {
    return std::ranges::any_of(city.squares, [&](const Vec4& s) { return x > s.x && x < s.z && z > s.y && z < s.w; }) ||
           std::ranges::any_of(city.landmarks, [&](const Building* b) {
               return std::abs(x - b->x) < b->w / 2 + 12 && std::abs(z - b->z) < b->d / 2 + 12;
           });
}

void PlaceSearchlights(Sim& sim) {
    for (const Vec2& at : City::Searchlights) {
        const City& city = sim.city;
        if (city.water && (city.water->InWater(at.x, at.y) || ByLandmark(city, at.x, at.y))) continue;
        PlaceProp(sim, PKind::searchlight, {at.x, 0, at.y}, std::atan2(-at.x, -at.y));
    }
}

}  // namespace

void PlaceProp(Sim& sim, PKind k, const Vec3& pos, float yaw) {
    if (!Taken(sim, k, pos, yaw)) Add(sim, k, pos, yaw);
}

void PlaceDriver(Sim& sim, PKind k, int node, float y, float speed, float lane) {
    const Vec3 at = (*sim.city.net)[node];
    if (Flooded(sim, k, at) || OnGreen(sim.city, at.x, at.z)) return;
    Prop& p = Add(sim, k, {at.x, y, at.z}, 0);
    p.drive = std::make_unique<CarDrive>(CarDrive{.to = node, .lp = at, .speed = speed, .lane = lane});
}

std::vector<int> NodesOf(const City& city, const CityTile& tile) {
    std::vector<int> nodes;
    for (int i = 0; i < city.net->Count(); i++)
        if (const Vec3& at = (*city.net)[i]; tile.Contains(at.x, at.z)) nodes.push_back(i);
    return nodes;
}

void PlaceSeats(Sim& sim, const Plaza& plaza, PKind middle) {
    PlaceProp(sim, middle, {plaza.cx, PLAZA_Y, plaza.cz}, 0);
    for (int i = 0; i < 8; i++) {
        const float a = static_cast<float>(i) * M3::PI / 4;
        PlaceProp(sim, PKind::bench, {plaza.cx + 8.6f * std::sin(a), PLAZA_Y, plaza.cz + 8.6f * std::cos(a)},
                  a + M3::PI);
    }
}

void PlaceOnRoofs(Sim& sim, std::span<const RoofPlan> plans) {
    static constexpr std::array KINDS = {PKind::spire, PKind::tower, PKind::ac, PKind::board};
    for (const RoofPlan& plan : plans) {
        const Building* b = plan.chunk->bld;
        if (GetsPitch(*b, sim.city.def.theme.get())) continue;  // tiles lie where it would stand
        const PKind k = KINDS[plan.kind];
        const Vec3 at = plan.chunk->home + plan.rel;
        const auto sameRoof = [&](const Prop& p) { return p.chunk && p.chunk->bld == b; };
        if (Covered(sim, {k, at, plan.yaw}, sameRoof)) continue;
        Prop& p = Add(sim, k, at, plan.yaw);
        p.chunk = plan.chunk;
        p.rel = plan.rel;
    }
}

void PlaceProps(Sim& sim) {
    const City& city = sim.city;
    if (!city.def.endless) {
        if (city.def.layout == Layout::Village) {
            city.water ? LagoonVillageProps(sim) : PlaceLanes(sim);
        } else if (city.Afloat()) {
            LagoonProps(sim);
        } else {
            if (city.def.avenue) PlaceLanes(sim);
            PlaceGrid(sim);
        }
    }
    for (const Plaza& plaza : city.plazas) FurnishPlaza(sim, plaza, city.water ? PKind::well : PKind::fountain);
    PlaceLots(sim, city.parkCars);
    if (!city.def.endless) PlaceSearchlights(sim);
    if (!city.viaSpans.empty()) PlaceVia(sim);
    PlaceOnRoofs(sim, city.roofPlan);
}

void Props::TileProps(CityTile& t) {
    work->tileFirst = props.size();
    if (sim.city.water && sim.city.water->periodic) return LagoonTileProps(sim, t);
    // The lines along its far edges belong to the next tiles.
    PlaceStreets(std::span(W::ROADS).first(6), [&](PKind k, float x, float z, float yaw) {
        if (CityTile::Inside(x, z, t.tz)) PlaceProp(sim, k, t.origin + Vec3(x, 0, z), yaw);
    });
    for (const Plaza& plaza : t.plazas) FurnishPlaza(sim, plaza, PKind::fountain);
    PlaceLots(sim, t.parkCars);
    const std::vector<int> nodes = NodesOf(sim.city, t);
    for (int i = 0; i < 12 && !nodes.empty(); i++) {
        const int node = nodes[R::Int(static_cast<int>(nodes.size()))];
        PlaceTraffic(sim, node, 0.12f, 2.3f, 9, 4);
    }
    PlaceOnRoofs(sim, t.roofPlan);
}

}  // namespace vantorel
