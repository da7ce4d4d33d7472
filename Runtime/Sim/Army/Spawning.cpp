// Where they come from.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// `distance` metres from the kaiju at the angle.
Vec3 Around(const Sim& sim, float angle, float distance, float height) {
    return {sim.M.pos.x + distance * std::cos(angle), height, sim.M.pos.z + distance * std::sin(angle)};
}

// At the edge of town, or out of sight where a town has no edge. False: there is no way in.
bool EnterByRoad(Sim& sim, Unit& u) {
    const RoadNet& net = *sim.city.net;
    const bool endless = sim.city.def.endless && !sim.city.def.duel;
    static std::vector<int> ways;
    ways.clear();
    for (int i = 0; i < net.Count(); i++) {
        const float d = M3::GroundDistance(net[i], sim.M.pos);
        if (endless ? d >= 300 && d <= 420 && !net.links[i].empty() : d > 110 && net.rim[i]) ways.push_back(i);
    }
    if (ways.empty()) return false;
    u.toN = R::Pick(ways);
    u.pos = net[u.toN];
    sim.army.PickNext(u);
    u.heading = Toward(u.pos, net[u.toN]);
    return true;
}

void EnterGunship(Sim& sim, Unit& u) {
    u.orbit = M3::TAU * R::Value();
    u.pos = Around(sim, u.orbit, 240, 44);
    u.dir = R::Chance(0.5f) ? -1 : 1;
    u.r = (50 + 16 * R::Value()) * std::max(1.0f, sim.M.S);
    u.alt = (34 + 10 * R::Value()) * std::max(1.0f, 0.85f * sim.M.S);
}

void EnterAttack(Sim& sim, Unit& u) {
    const float a = M3::TAU * R::Value();
    u.pos = Around(sim, a, 260, 34);
    u.heading = Toward(u.pos, sim.M.pos);
    u.dir = R::Chance(0.5f) ? -1 : 1;
    u.alt = (22 + 8 * R::Value()) * std::max(1.0f, 0.8f * sim.M.S);
    u.bombs = 2;
}

// Near enough to the kaiju to matter, on open ground; else simply somewhere on its way.
Vec3 LandingSpotFor(Sim& sim, const Vec3& from, float angle) {
    const bool afloat = sim.city.Afloat();
    std::vector<Vec3> spots;
    if (afloat)
        spots = sim.army.LandingSpots();
    else
        for (int i = 0; i < sim.city.net->Count(); i++)
            if (sim.city.net->cross[i]) spots.push_back((*sim.city.net)[i]);

    Vec3 best = Around(sim, angle, 95, 0);
    float least = std::numeric_limits<float>::max();
    for (const Vec3& spot : spots) {
        const float d = M3::GroundDistance(spot, sim.M.pos), way = M3::GroundDistance(spot, from);
        if (d >= 70 && d <= 120 && way < least) {
            best = spot;
            least = way;
        }
    }
    if (afloat && least == std::numeric_limits<float>::max())
        for (const Vec3& spot : spots) {
            const float off = std::abs(M3::GroundDistance(spot, sim.M.pos) - 95);
            if (off < least) {
                best = spot;
                least = off;
            }
        }
    return best;
}

void EnterTransport(Sim& sim, Unit& u) {
    const float a = M3::TAU * R::Value();
    u.pos = Around(sim, a, 300, 44);
    u.spot = LandingSpotFor(sim, u.pos, a);
    u.hasSpot = true;
    u.heading = Toward(u.pos, u.spot);
}

// Straight across the kaiju's place.
void EnterStrike(Sim& sim, Unit& u, float distance, float height, int bombs) {
    const float a = M3::TAU * R::Value();
    const float dx = 16 * R::Value() - 8;
    const float dz = 16 * R::Value() - 8;
    u.target = {sim.M.pos.x + dx, 0, sim.M.pos.z + dz};
    const Vec3 away(std::cos(a), 0, std::sin(a));
    u.pos = u.target + away * distance + Vec3(0, height, 0);
    u.vel = away * -u.def.speed;
    u.heading = std::atan2(u.vel.x, u.vel.z);
    u.bombs = bombs;
    sim.army.SoundArrival(u.type);
}

void Enlist(Sim& sim, std::unique_ptr<Unit> unit) {
    unit->mesh->SetPosition(unit->pos);
    sim.army.units.push_back(std::move(unit));
    sim.duel.DuelSpawned(*sim.army.units.back());
}

// Dry ground without a building, and some room around it.
bool Open(Sim& sim, float x, float z) {
    return W::Shore(x, z) < -4 && W::Shore(x + 4, z) < -2 && W::Shore(x - 4, z) < -2 && W::Shore(x, z + 4) < -2 &&
           W::Shore(x, z - 4) < -2 && !sim.wreck.BuildingAt(x, z);
}

}  // namespace

void Army::SoundArrival(UType type) {
    if (Def(type).by == Travel::Wings) sim.sound.Sfx("jet", type == UType::Bomber ? 1 : 0.9f);
}

void Army::PickNext(Unit& u) {
    const int next = sim.city.net->Next(
        u.toN, u.fromN, [&](const Vec3& node) { return M3::GroundDistance(node, sim.M.pos); }, 30);
    u.fromN = u.toN;
    u.toN = next;
}

void Army::SpawnUnit(UType type) {
    std::unique_ptr<Unit> made = MakeUnit(type);
    Unit& u = *made;
    u.cd = 1.2f + 1.4f * R::Value();
    u.lane = 1.6f + 1.8f * R::Value();
    u.fromN = -1;
    switch (type) {
        case UType::Police:
        case UType::Tank:
            if (!EnterByRoad(sim, u)) {
                u.mesh->DestroyNow();
                return;
            }
            break;
        case UType::Heli:
            EnterGunship(sim, u);
            break;
        case UType::Attack:
            EnterAttack(sim, u);
            break;
        case UType::Transport:
            EnterTransport(sim, u);
            break;
        case UType::Jet:
            EnterStrike(sim, u, 420, 64, 5);
            break;
        case UType::Missile:
            EnterStrike(sim, u, 460, 72, 2);
            break;
        case UType::Bomber:
            EnterStrike(sim, u, 560, 95, 28);
            break;
        case UType::Troop:
            break;  // comes out of a transport
    }
    Enlist(sim, std::move(made));
    Announce(type);
}

void Army::SpawnTroop(const Vec3& at) {
    if (sim.duel.duelPlay) return;  // the recording brings them
    std::unique_ptr<Unit> u = MakeUnit(UType::Troop);
    u->pos = {at.x, W::GroundY(at.x, at.z), at.z};
    u->cd = 0.5f + R::Value();
    u->bombT = 2 + 3 * R::Value();
    u->heading = Toward(u->pos, sim.M.pos);
    Enlist(sim, std::move(u));
}

std::vector<Vec3> Army::LandingSpots() {
    std::vector<Vec3> spots;
    auto add = [&](float x, float z) {
        if (Open(sim, x, z)) spots.push_back({x, 0, z});
    };
    if (sim.city.def.endless) {
        const int cx = M3::RoundEven((sim.M.pos.x + W::HALF) / W::PITCH);
        const int cz = M3::RoundEven((sim.M.pos.z + W::HALF) / W::PITCH);
        for (int i = cz - 4; i <= cz + 4; i++)
            for (int j = cx - 4; j <= cx + 4; j++)
                add(W::PITCH * static_cast<float>(j) - W::HALF, W::PITCH * static_cast<float>(i) - W::HALF);
        return spots;
    }
    if (!work->landingSpots.empty()) return work->landingSpots;

    for (const Plaza& plaza : sim.city.plazas) add(plaza.cx, plaza.cz);
    for (const Vec4& square : sim.city.squares)  // x0, z0, x1, z1
        for (float x = square.x + 10; x < square.z - 8; x += 16)
            for (float z = square.y + 10; z < square.w - 8; z += 16) add(x, z);
    for (float road : W::ROADS)
        for (float s = -150; s <= 150; s += 12) {
            add(s, road);
            add(road, s);
        }
    for (float x = -138; x <= 138; x += 12) add(x, 152);
    for (const City::Lane& lane : sim.city.lanes)
        if (!lane.canal)
            for (std::size_t i = 0; i < lane.pts.size(); i += 3) add(lane.pts[i].x, lane.pts[i].z);
    work->landingSpots = spots;
    return spots;
}

}  // namespace vantorel
