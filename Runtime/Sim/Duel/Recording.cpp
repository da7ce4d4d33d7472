// What a duel keeps of itself, for whoever races or watches it later.
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Duel/DuelRun.h"
#include "Runtime/Sim/Duel/DuelWork.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Tiles/Tiles.h"

namespace vantorel {

DuelRec::Key KeyNow(const Sim& sim) {
    const MState& M = sim.M;
    const GState& G = sim.G;
    DuelRec::Key key;
    key.tr = sim.duel.duelTr;
    key.dtr = sim.duel.work->keyDtr;
    key.dts = sim.duel.work->keyDts;
    key.gt = G.t;
    key.pos = M.pos;
    key.aim = M.aim;
    key.heading = M.heading;
    key.speed = M.speed;
    key.turnVel = M.turnVel;
    key.y = M.y;
    key.airY = M.airY;
    key.S = M.S;
    key.St = M.St;
    key.hp = M.hp;
    key.energy = M.energy;
    key.moveX = sim.input.moveX;
    key.moveY = sim.input.moveY;
    key.damage = G.damage;
    key.xp = G.xp;
    key.combo = G.combo;
    key.comboT = G.comboT;
    key.mult = G.mult;
    key.leap = M.leapCharge;
    key.tier = M.tier;
    key.kills = G.kills;
    key.leveled = G.leveled;
    key.level = G.level;
    key.breath = sim.input.breath;
    key.alive = M.alive;
    return key;
}

void RecordStep(Sim& sim, float rdt, float dt) {
    constexpr float KEYS = 0.033233333f, UNIT_KEYS = 0.0999f;  // seconds between two samples
    DuelWork& s = *sim.duel.work;
    sim.duel.duelTr += rdt;
    s.keyDtr += rdt;
    s.keyDts += dt;
    if (s.keyTr < 0 || sim.duel.duelTr - s.keyTr >= KEYS) {
        sim.duel.duelRec->keys.push_back(KeyNow(sim));
        s.keyTr = sim.duel.duelTr;
        s.keyDtr = s.keyDts = 0;
    }
    if (s.unitKeyTr < 0 || sim.duel.duelTr - s.unitKeyTr >= UNIT_KEYS) {
        s.unitKeyTr = sim.duel.duelTr;
        for (const auto& u : sim.army.units)
            if (u->alive) sim.duel.duelRec->unitKeys.push_back({sim.duel.duelTr, u->id, u->pos, u->heading, u->orbit});
    }
    if (sim.G.state == GS::Play && sim.G.t >= Duel::LENGTH) sim.duel.DuelEnd(false);
}

void SimDuel::DuelActStarted(Act act) {
    if (!duelRec || sim.G.state != GS::Play) return;
    const int prey = act == Act::Grab && sim.gear.grab.u ? sim.gear.grab.u->id : 0;
    duelRec->acts.push_back({duelTr, static_cast<int>(act), sim.M.swipeSide, sim.M.chain, sim.M.stompLeg, prey});
}

void SimDuel::DuelSpawned(const Unit& u) {
    if (!duelRec) return;
    DuelRec::UnitEv e;
    e.tr = duelTr;
    e.id = u.id;
    e.type = static_cast<int>(u.type);
    e.pos = u.pos;
    e.vel = u.vel;
    e.target = u.target;
    e.spot = u.spot;
    e.heading = u.heading;
    e.cd = u.cd;
    e.lane = u.lane;
    e.orbit = u.orbit;
    e.r = u.r;
    e.alt = u.alt;
    e.bombT = u.bombT;
    e.dir = u.dir;
    e.bombs = u.bombs;
    e.toN = u.toN;
    e.fromN = u.fromN;
    e.phase = u.phase;
    e.hasSpot = u.hasSpot;
    e.passed = u.passed;
    duelRec->spawns.push_back(e);
}

void SimDuel::DuelChunkCounted(const Chunk& chunk) {
    if (duelRec && sim.G.state == GS::Play) duelRec->chunks.push_back({duelTr, DuelChunkId(chunk)});
    if (duelPlay && !work->counted.contains(DuelChunkId(chunk))) work->extra++;
}

int SimDuel::DuelChunkId(const Chunk& chunk) const {
    if (sim.city.def.arena <= 0) return chunk.idx;
    for (std::size_t i = 0; i < sim.tiles.arenaTiles.size(); i++)
        if (sim.tiles.arenaTiles[i].get() == chunk.bld->tile) return static_cast<int>(i) * Tiles::TILE_IDS + chunk.idx;
    return -1;
}

Chunk* SimDuel::ChunkByDuelId(int id) const {
    if (id < 0) return nullptr;
    const auto at = [](const std::vector<Chunk*>& chunks, int i) {
        return i < static_cast<int>(chunks.size()) ? chunks[static_cast<std::size_t>(i)] : nullptr;
    };
    if (sim.city.def.arena <= 0) return at(sim.city.chunks, id);
    const auto tile = static_cast<std::size_t>(id / Tiles::TILE_IDS);
    return tile < sim.tiles.arenaTiles.size() ? at(sim.tiles.arenaTiles[tile]->chunks, id % Tiles::TILE_IDS) : nullptr;
}

int DuelChunkCount(const Sim& sim) {
    if (sim.city.def.arena <= 0) return static_cast<int>(sim.city.chunks.size());
    std::size_t sum = 0;
    for (const auto& tile : sim.tiles.arenaTiles) sum += tile->chunks.size();
    return static_cast<int>(sum);
}

}  // namespace vantorel
