// Where cities with water have their lanterns, moorings, footbridges and boats.
#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Props/PropSpots.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

constexpr float SURFACE = WaterMap::SURFACE;
constexpr float BRIDGE = 6.3f;  // from its middle to firm ground

// Points are x and z. Well outside of the water, and well inside.
bool Land(const Sim& sim, const Vec2& p) { return sim.city.water->Shore(p.x, p.y) < -0.6f; }
bool Water(const Sim& sim, const Vec2& p) { return sim.city.water->Shore(p.x, p.y) > 1.2f; }

void Put(Sim& sim, PKind k, const Vec2& at, float y, float yaw) { PlaceProp(sim, k, {at.x, y, at.y}, yaw); }

struct Berths {
    float taken, poles, gondolas;  // chances
    float sway;                    // radians by which boats lie askew
};

void Moor(Sim& sim, const Berths& berths, const Vec2& boat, const Vec2& pole, float yaw) {
    if (R::Value() > berths.taken) return;
    if (R::Chance(berths.poles)) return Put(sim, PKind::pole, pole, 0, yaw);
    const bool gondola = R::Chance(berths.gondolas);
    const bool turned = R::Chance(0.5f);
    const float sway = berths.sway * (R::Value() - 0.5f);
    Put(sim, gondola ? PKind::gondola : PKind::boat, boat, SURFACE, yaw + (turned ? M3::PI : 0) + sway);
}

void Travel(Sim& sim, int node, float gondolas, float boatSpeed) {
    const bool gondola = R::Chance(gondolas);
    const float v = R::Value();
    PlaceDriver(sim, gondola ? PKind::gondola : PKind::boat, node, SURFACE, gondola ? 3 + 1.5f * v : boatSpeed + 3 * v,
                1.8f);
}

// Posts for mooring that stood there make room.
void TryBridge(Sim& sim, const Vec2& middle, const Vec2& across) {
    if (!Water(sim, middle) || !Land(sim, middle - BRIDGE * across) || !Land(sim, middle + BRIDGE * across)) return;
    constexpr float REACH = 3;  // half a bridge's width, and half a pair of posts
    auto& props = sim.props.props;
    const auto inWay = [&](const auto& p) {
        const Vec2 off = Vec2(p->pos.x, p->pos.z) - middle;
        return p->k == PKind::pole && std::abs(glm::dot(off, across)) < BRIDGE &&
               std::abs(glm::dot(off, RightOf(across))) < REACH;
    };
    const auto first = props.begin() + static_cast<std::ptrdiff_t>(sim.props.work->tileFirst);
    props.erase(std::remove_if(first, props.end(), inWay), props.end());
    Put(sim, PKind::bridge, middle, CityRender::PAVE_Y, Heading(across));
}

// --- The island -----------------------------------------------------------------------------------------------------

// One canal of the grid: along z on the road line `line`, or along x.
void Canal(Sim& sim, float line, bool alongX, int crossing) {
    const CanalPlan& plan = *sim.city.def.canals;
    const auto at = [&](float along, float across) {
        return alongX ? Vec2(along, line + across) : Vec2(line + across, along);
    };
    const float yaw = alongX ? M3::PI / 2 : 0, half = plan.width / 2;
    for (float side : {-1.0f, 1.0f}) {
        float a = 6 - City::ISLAND_HALF;
        while (a <= (alongX ? City::ISLAND_HALF - 6 : City::ISLAND_HALF)) {
            const Vec2 berth = at(a, side * (half - 1.3f));
            if (Water(sim, berth) && !Water(sim, at(a, side * (half + 0.4f))))
                Moor(sim, {0.34f, 0.3f, 0.4f, 0.08f}, berth, at(a, side * (half - 0.55f)), yaw);
            a += 7.5f + 2.5f * R::Value();
        }
    }
    const auto bridge = [&](float a) { TryBridge(sim, at(a, 0), alongX ? Vec2(0, 1) : Vec2(1, 0)); };
    for (int n = 0; n < 7; n++) {
        if (n < 6) bridge((W::ROADS[n] + W::ROADS[n + 1]) / 2);
        if (!(crossing >> n & 1)) bridge(W::ROADS[n]);
    }
    for (float a : alongX ? std::array{-149.0f, 149.0f} : std::array{152.0f, -149.0f}) bridge(a);
}

void GrandCanal(Sim& sim) {
    const CanalPlan& plan = *sim.city.def.canals;
    for (std::size_t i = 1; i < plan.grand.size(); i++) {
        const Vec2 from = plan.grand[i - 1];
        const float length = glm::distance(from, plan.grand[i]);
        if (length < 1) continue;
        const Vec2 dir = (plan.grand[i] - from) / length;
        float t = 4;
        while (t < length - 4) {
            for (float side : {-1.0f, 1.0f}) {
                const Vec2 out = side * RightOf(dir), berth = from + t * dir + (plan.grandW / 2 - 2.2f) * out;
                const Vec2 quay = berth + 4.0f * out;
                if (!Water(sim, berth) || sim.city.water->InWater(quay.x, quay.y) || R::Value() > 0.3f) continue;
                const bool gondola = R::Chance(0.55f);
                const bool turned = R::Chance(0.5f);
                Put(sim, gondola ? PKind::gondola : PKind::boat, berth, SURFACE, Heading(dir) + (turned ? M3::PI : 0));
            }
            t += 8 + 4 * R::Value();
        }
    }
}

void FishingFleet(Sim& sim) {
    const auto market = [](const Building* b) { return b->label == City::FishMarketLabel; };
    if (std::ranges::none_of(sim.city.landmarks, market)) return;
    float x = -130;
    while (x <= 130) {
        const Vec2 berth(x, 165.5f);
        if (!AtCrossing(x, 9) && Water(sim, berth) && R::Value() < 0.75f)
            Put(sim, PKind::fishing, berth, SURFACE, R::Chance(0.5f) ? 1.5f * M3::PI : M3::PI / 2);
        x += 13 + 6 * R::Value();
    }
}

// --- Villages -------------------------------------------------------------------------------------------------------

void CanalLane(Sim& sim, const City::Lane& lane, float s, const Vec2& green) {
    const float half = sim.city.def.canals->width / 2;
    WalkLane(lane, s, [&](const Vec2& p, const Vec2& dir, float) {
        for (float side : {-1.0f, 1.0f}) {
            const Vec2 out = side * RightOf(dir), lantern = p + (half + 1.3f) * out, berth = p + (half - 1.3f) * out;
            if (glm::distance(p, green) < 170 && Land(sim, lantern) && R::Chance(0.55f))
                Put(sim, PKind::light, lantern, 0, Heading(-out));
            if (Water(sim, berth))
                Moor(sim, {0.45f, 0.25f, 0.35f, 0.1f}, berth, p + (half - 0.55f) * out, Heading(dir));
        }
        return 9.0f;
    });
}

void StreetLane(Sim& sim, const City::Lane& lane, float s, const Vec2& green) {
    WalkLane(lane, s, [&](const Vec2& p, const Vec2& dir, float way) {
        const Vec2 out = (static_cast<int>(way / 26) % 2 ? -1.0f : 1.0f) * RightOf(dir);
        const Vec2 lantern = p + (lane.w / 2 + 1.1f) * out;
        const float away = glm::distance(p, green);
        if (away < 170 && Land(sim, lantern)) Put(sim, PKind::light, lantern, 0, Heading(-out));
        return away < 90 ? 24.0f : 38.0f;
    });
}

// Over the canal at which a street ends.
void BridgeAt(Sim& sim, const Vec3& end) {
    float nearest = sim.city.def.canals->width / 2 + 4;
    Vec2 middle(0), dir(0);
    bool found = false;
    for (const City::Lane& lane : sim.city.lanes) {
        if (!lane.canal) continue;
        for (std::size_t i = 1; i < lane.pts.size(); i++) {
            const Vec3 a = lane.pts[i - 1], way = lane.pts[i] - a;
            const Vec3 q = a + way * M3::Clamp(glm::dot(end - a, way) / std::max(glm::dot(way, way), 0.0001f), 0, 1);
            const float away = M3::GroundDistance(q, end);
            if (away >= nearest) continue;
            nearest = away;
            found = true;
            middle = {q.x, q.z};
            const Vec3 flat = Normalized({way.x, 0, way.z});
            dir = {flat.x, flat.z};
        }
    }
    if (found) TryBridge(sim, middle, RightOf(dir));
}

}  // namespace

void LagoonProps(Sim& sim) {
    const City& city = sim.city;
    const auto lantern = [&](const Vec2& p, float yaw) {
        if (Land(sim, p)) Put(sim, PKind::light, p, 0, yaw);
    };
    for (float line : W::ROADS)
        for (float side : {-1.0f, 1.0f}) StreetLamps(line, side, Vec2(PAVEMENT), lantern);
    const CanalPlan& plan = *city.def.canals;
    for (bool alongX : {false, true})
        for (int k = 1; k <= 5; k++)
            if ((alongX ? plan.zRii : plan.xRii) >> k & 1)
                Canal(sim, W::ROADS[k], alongX, alongX ? plan.xRii : plan.zRii);
    GrandCanal(sim);
    FishingFleet(sim);
    const int nodes = city.net ? city.net->Count() : 0;
    for (int i = 0; i < 12 && nodes > 0; i++) {
        const int node = R::Int(nodes);
        if (i < 2) {
            PlaceDriver(sim, PKind::vaporetto, node, SURFACE, 5.5f + 1.5f * R::Value(), 0);
        } else {
            Travel(sim, node, 0.35f, 8);
        }
    }
}

void LagoonVillageProps(Sim& sim) {
    const City& city = sim.city;
    const Vec2 green = city.greens.empty() ? Vec2(0) : Vec2(city.greens[0]);
    sim.props.work->placingLane = true;
    for (const City::Lane& lane : city.lanes) {
        const float s = 10 * R::Value();
        lane.canal ? CanalLane(sim, lane, s, green) : StreetLane(sim, lane, s, green);
    }
    sim.props.work->placingLane = false;
    for (const City::Lane& lane : city.lanes) {
        if (lane.canal || lane.pts.empty()) continue;
        BridgeAt(sim, lane.pts.front());
        BridgeAt(sim, lane.pts.back());
    }
    const int nodes = city.net ? city.net->Count() : 0;
    for (int i = 0; i < 6 && nodes > 0; i++) {
        const int node = R::Int(nodes);
        Travel(sim, node, 0.4f, 7);
    }
}

void LagoonTileProps(Sim& sim, const CityTile& tile) {
    const WaterMap& water = *sim.city.water;
    const Vec2 origin(tile.origin.x, tile.origin.z);
    const auto put = [&](PKind k, const Vec2& p, float y, float yaw) {
        if (CityTile::Inside(p.x, p.y, tile.tz)) Put(sim, k, origin + p, y, yaw);
    };

    sim.props.work->placingLane = true;
    for (float line : W::ROADS) {
        const bool onX = water.CanalAlong(line + origin.x), onZ = water.CanalAlong(line + origin.y);
        const float quay = water.hw + 1.3f;
        const auto lantern = [&](const Vec2& p, float yaw) {
            if (Land(sim, origin + p)) put(PKind::light, p, 0, yaw);
        };
        for (float side : {-1.0f, 1.0f})
            StreetLamps(line, side, {onX ? quay : PAVEMENT, onZ ? quay : PAVEMENT}, lantern);
        for (float side : {-1.0f, 1.0f}) {
            const auto beside = [&](float fromQuay) { return line + side * (water.hw + fromQuay); };
            float a = -132;
            while (a <= 132) {
                if (R::Value() <= 0.3f) {  // the draws are the same with and without a canal
                    const bool pole = R::Chance(0.25f);
                    const PKind boat = R::Chance(0.4f) ? PKind::gondola : PKind::boat;
                    const float turn = R::Chance(0.5f) ? M3::PI : 0;
                    const auto moor = [&](bool alongX) {
                        const auto at = [&](float across) { return alongX ? Vec2(a, across) : Vec2(across, a); };
                        const float yaw = alongX ? M3::PI / 2 : 0;
                        const Vec2 berth = at(beside(-1.3f));
                        if (!Water(sim, origin + berth) || Water(sim, origin + at(beside(0.4f)))) return;
                        pole ? put(PKind::pole, at(beside(-0.55f)), 0, yaw) : put(boat, berth, SURFACE, yaw + turn);
                    };
                    if (onX) moor(false);
                    if (onZ) moor(true);
                }
                a += 7.5f + 2.5f * R::Value();
            }
        }
    }
    sim.props.work->placingLane = false;

    const auto bridge = [&](const Vec2& p, const Vec2& across) {
        if (CityTile::Inside(p.x, p.y, tile.tz)) TryBridge(sim, origin + p, across);
    };
    for (float line : W::ROADS)
        for (int i = 0; i < 6; i++) {
            const float middle = (W::ROADS[i] + W::ROADS[i + 1]) / 2;
            if (water.CanalAlong(line + origin.x)) bridge({line, middle}, {1, 0});
            if (water.CanalAlong(line + origin.y)) bridge({middle, line}, {0, 1});
        }
    for (const Plaza& plaza : tile.plazas) PlaceSeats(sim, plaza, PKind::well);
    const std::vector<int> nodes = NodesOf(sim.city, tile);
    for (int i = 0; i < 4 && !nodes.empty(); i++) {
        const int node = R::Pick(nodes);
        Travel(sim, node, 0.4f, 8);
    }
    PlaceOnRoofs(sim, tile.roofPlan);
}

}  // namespace vantorel
