// A recorded run, played back. What decides it comes from the recording; the simulation fills in the rest. Runs come
// from strangers: what no honest run holds is left out or brought into bounds.
#include <algorithm>
#include <cmath>
#include <iterator>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Duel/DuelRun.h"
#include "Runtime/Sim/Duel/DuelWork.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float GRACE_UNIT = 0.3f, GRACE_CHUNK = 0.35f;  // the simulation may be first
constexpr std::size_t MOST_UNITS = 100;
constexpr int MOST_CHUNKS = 300;  // loosened in one step
constexpr int MOST_COUNTED = 10000;
constexpr float LONGEST = 300;  // seconds; an honest minute with all its slow moments stays far below

bool Sound(float value) { return std::isfinite(value); }
bool Sound(const Vec3& v) { return Sound(v.x) && Sound(v.y) && Sound(v.z); }
float Or0(float value) { return Sound(value) ? value : 0; }

// Near the arena.
Vec3 Near(const Sim& sim, const Vec3& v) {
    if (!Sound(v)) return Vec3(0);
    const City& c = sim.city;
    return {M3::Clamp(v.x, c.bx0 - 1000, c.bx1 + 1000), M3::Clamp(v.y, -100, 1000),
            M3::Clamp(v.z, c.bz0 - 1000, c.bz1 + 1000)};
}

Unit* UnitById(const Sim& sim, int id) {
    for (const auto& u : sim.army.units)
        if (u->id == id) return u.get();
    return nullptr;
}

void Spawn(Sim& sim, const DuelRec::UnitEv& e) {
    if (e.type < 0 || e.type >= UNIT_TYPES || sim.army.units.size() >= MOST_UNITS) return;
    const RoadNet& net = *sim.city.net;
    std::unique_ptr<Unit> u = sim.army.MakeUnit(static_cast<UType>(e.type));
    u->id = e.id;
    u->pos = Near(sim, e.pos);
    u->vel = Sound(e.vel) ? glm::clamp(e.vel, -200.0f, 200.0f) : Vec3(0);
    u->target = Near(sim, e.target);
    u->spot = Near(sim, e.spot);
    u->heading = M3::WrapA(e.heading);
    u->cd = Or0(e.cd);
    u->lane = M3::Clamp(Or0(e.lane), -10, 10);
    u->orbit = M3::WrapA(e.orbit);
    u->r = M3::Clamp(Or0(e.r), 0, 300);
    u->alt = M3::Clamp(Or0(e.alt), 0, 300);
    u->bombT = Or0(e.bombT);
    u->dir = e.dir < 0 ? -1 : 1;
    u->bombs = std::clamp(e.bombs, 0, 28);
    u->toN = e.toN >= 0 && e.toN < net.Count() ? e.toN : net.Nearest(u->pos);
    u->fromN = e.fromN >= 0 && e.fromN < net.Count() ? e.fromN : -1;
    u->phase = std::clamp(e.phase, 0, 2);
    u->hasSpot = e.hasSpot;
    u->passed = e.passed;
    u->mesh->SetPosition(u->pos);
    sim.army.SoundArrival(u->type);
    sim.army.units.push_back(std::move(u));
}

void PlayAct(Sim& sim, const DuelRec::ActEv& e) {
    if (e.act < 0 || e.act > static_cast<int>(Act::Grab)) return;
    MState& M = sim.M;
    Act act = static_cast<Act>(e.act);
    M.chain = std::clamp(e.chain, 0, 2);
    M.swipeSide = e.side < 0 ? -1 : 1;
    M.stompLeg = e.leg & 1;
    if (act == Act::Grab) {
        Unit* prey = UnitById(sim, e.prey);
        if (prey && prey->alive && !sim.gear.Grabbing())
            sim.gear.StartGrab(*prey);
        else
            act = Act::Sweep;
    }
    sim.kaiju.BeginAct(act);
}

void ForceChunk(Sim& sim, int id) {
    DuelWork& s = *sim.duel.work;
    Chunk* chunk = sim.duel.ChunkByDuelId(id);
    if (!chunk) return;
    if (chunk->counted) {
        s.blocks.natural++;
        return;
    }
    s.blocks.forced++;
    if (chunk->state != CState::Home) return;
    Vec3 away(chunk->pos.x - sim.M.pos.x, 0, chunk->pos.z - sim.M.pos.z);
    away = glm::length(away) > 0.01f ? glm::normalize(away) : Vec3(0, 0, 1);
    sim.wreck.Materialize(chunk, true);
    if (chunk->body) sim.wreck.Kick(chunk, 7 * away.x, 5, 7 * away.z, 1.5f);
}

// Onto its recorded way; its own behaviour goes on from there.
void Follow(Sim& sim, Unit& u) {
    const auto found = sim.duel.work->tracks.find(u.id);
    if (found == sim.duel.work->tracks.end()) return;
    const std::vector<DuelRec::UnitKey>& keys = found->second;
    const float t = sim.duel.duelTr;
    if (t < keys.front().tr - 0.15f || t > keys.back().tr + 0.25f) return;
    auto next = std::upper_bound(keys.begin(), keys.end(), t, [](float at, const auto& key) { return at < key.tr; });
    const DuelRec::UnitKey& a = next == keys.begin() ? *next : *std::prev(next);
    const DuelRec::UnitKey& b = next == keys.end() ? keys.back() : *next;
    const float w = a.tr < b.tr ? M3::Clamp((t - a.tr) / (b.tr - a.tr), 0, 1) : 0;
    u.pos = Near(sim, glm::mix(a.pos, b.pos, w));
    u.heading = M3::WrapA(a.heading + w * M3::WrapA(b.heading - a.heading));
    u.orbit = M3::WrapA(a.orbit + w * M3::WrapA(b.orbit - a.orbit));
}

// The samples before and after the clock, and how far it is between them; false: there are none.
struct Between {
    DuelRec::Key a, b;
    float u = 0;
};
bool Sample(const Sim& sim, Between& out) {
    const DuelRec& run = *sim.duel.duelPlay;
    const int i = run.KeyAt(sim.duel.duelTr);
    if (i < 0) return false;
    out.a = run.keys[static_cast<std::size_t>(i)];
    out.b = run.keys[std::min(static_cast<std::size_t>(i) + 1, run.keys.size() - 1)];
    out.u = out.a.tr < out.b.tr ? M3::Clamp((sim.duel.duelTr - out.a.tr) / (out.b.tr - out.a.tr), 0, 1) : 0;
    return true;
}

// Calls `play` for every event whose time has come.
template <class Events, class Play>
void Feed(const Events& events, std::size_t& next, float clock, Play&& play) {
    while (next < events.size() && events[next].tr <= clock) play(events[next++]);
}

// What the recorded player did. Answers the simulated time of this frame, and whether time was slow.
float TakeInput(Sim& sim, float rdt, bool& slowmo) {
    const std::vector<DuelRec::Key>& keys = sim.duel.duelPlay->keys;
    const int i = sim.duel.duelPlay->KeyAt(sim.duel.duelTr);
    if (i < 0) return rdt;
    const auto k = static_cast<std::size_t>(i);
    if (k + 1 < keys.size() && keys[k + 1].dtr > 0.00001f) {
        const float ratio = M3::Clamp(Or0(keys[k + 1].dts / keys[k + 1].dtr), 0, 1);
        slowmo = ratio < 0.95f;
        rdt *= ratio;
    }
    sim.input.moveX = M3::Clamp(Or0(keys[k].moveX), -1, 1);
    sim.input.moveY = M3::Clamp(Or0(keys[k].moveY), -1, 1);
    sim.input.breath = keys[k].breath;
    sim.input.touchX = sim.input.touchY = 0;
    sim.input.touchBreath = false;
    sim.duel.work->aim = Sound(keys[k].aim) ? keys[k].aim : Vec3(0);
    return rdt;
}

// Units and chunks had a while to fall by themselves; what still stands falls now.
void ForceLosses(Sim& sim, const DuelRec& run) {
    DuelWork& s = *sim.duel.work;
    sim.duel.replayForce = true;
    Feed(run.kills, s.kills, sim.duel.duelTr - GRACE_UNIT, [&](const auto& e) {
        Unit* unit = UnitById(sim, e.id);
        if (!unit || !unit->alive) return;
        s.units.forced++;
        sim.army.DestroyUnit(*unit);
    });
    sim.duel.replayForce = false;
    const float due = sim.duel.duelTr - GRACE_CHUNK;
    for (int n = 0; n < MOST_CHUNKS && s.chunks < run.chunks.size() && run.chunks[s.chunks].tr <= due; n++)
        ForceChunk(sim, run.chunks[s.chunks++].id);
}

void ReleasePowers(Sim& sim, const DuelRec& run) {
    sim.duel.replayForce = true;
    Feed(run.releases, sim.duel.work->releases, sim.duel.duelTr, [&](const auto& e) {
        for (const auto& source : sim.powers.sources)
            if (source->host && source->host->idx == e.id % Tiles::TILE_IDS) {  // some recordings name the tile, too
                sim.powers.Release(*std::shared_ptr(source));
                break;
            }
    });
    sim.duel.replayForce = false;
}

void Speak(Sim& sim, const DuelRec& run) {
    DuelWork& s = *sim.duel.work;
    sim.duel.replayVoice = true;
    Feed(run.banners, s.banners, sim.duel.duelTr, [&](const auto& e) { sim.Banner(e.a, e.b); });
    Feed(run.callouts, s.callouts, sim.duel.duelTr, [&](const auto& e) { sim.Callout(e.a, Near(sim, e.p), e.b); });
    sim.duel.replayVoice = false;
}

}  // namespace

Vec3 WithinArena(const Sim& sim, const Vec3& v) {
    const Vec3 p = Near(sim, v);
    return {M3::Clamp(p.x, sim.city.bx0, sim.city.bx1), p.y, M3::Clamp(p.z, sim.city.bz0, sim.city.bz1)};
}

float SimDuel::ReplayBegin(float rdt, bool& slowmo) {
    DuelWork& s = *work;
    const RunRef held = duelPlay;
    const DuelRec& run = *held;
    duelTr += rdt;
    slowmo = false;
    const float dt = TakeInput(sim, rdt, slowmo);
    sim.G.stop = sim.G.slow = 0;

    Feed(run.spawns, s.spawns, duelTr, [&](const auto& e) { Spawn(sim, e); });
    Feed(run.acts, s.acts, duelTr, [&](const auto& e) { PlayAct(sim, e); });
    ForceLosses(sim, run);
    if (!s.tracks.empty())
        for (const auto& unit : sim.army.units)
            if (unit->alive) Follow(sim, *unit);
    ReleasePowers(sim, run);
    Speak(sim, run);
    if (!s.died && run.deathT >= 0 && run.deathT <= duelTr && sim.M.alive) {
        s.died = true;
        sim.kaiju.Die();
    }
    return dt;
}

void SimDuel::ReplayPose() {
    Between k;
    if (!duelPlay || replayEnded || !Sample(sim, k)) return;
    sim.M.pos = WithinArena(sim, glm::mix(k.a.pos, k.b.pos, k.u));
    sim.M.heading = M3::WrapA(k.a.heading + k.u * M3::WrapA(k.b.heading - k.a.heading));
    sim.M.speed = M3::Clamp(Or0(M3::Lerp(k.a.speed, k.b.speed, k.u)), -100, 100);
    sim.M.turnVel = M3::Clamp(Or0(M3::Lerp(k.a.turnVel, k.b.turnVel, k.u)), -20, 20);
    sim.M.y = M3::Clamp(Or0(M3::Lerp(k.a.y, k.b.y, k.u)), -50, 300);
    sim.M.airY = M3::Clamp(Or0(M3::Lerp(k.a.airY, k.b.airY, k.u)), 0, 300);
}

// Score, health and counters are the recorded ones.
void ReplayStep(Sim& sim) {
    Between k;
    GState& G = sim.G;
    MState& M = sim.M;
    if (Sample(sim, k)) {
        G.xp = Or0(k.a.xp);
        G.combo = Or0(k.a.combo);
        G.comboT = Or0(k.a.comboT);
        G.mult = M3::Clamp(Or0(k.a.mult), 1, 3);
        G.kills = std::clamp(k.a.kills, 0, MOST_COUNTED);
        G.leveled = std::clamp(k.a.leveled, 0, MOST_COUNTED);
        G.level = std::clamp(k.a.level, 1, 5);
        G.t = Or0(M3::Lerp(k.a.gt, k.b.gt, k.u));
        G.damage = std::max(0.0f, Or0(M3::Lerp(k.a.damage, k.b.damage, k.u)));
        const float hp = M3::Clamp(Or0(M3::Lerp(k.a.hp, k.b.hp, k.u)), 0, 100);
        if (M.alive && hp < M.hp - 0.5f) {
            M.flash = std::min(1.0f, M.flash + 0.25f + (M.hp - hp) * 0.08f);
            sim.kaiju.Flinch(M.hp - hp);
        }
        M.hp = hp;
        M.energy = M3::Clamp(Or0(M3::Lerp(k.a.energy, k.b.energy, k.u)), 0, 100);
        M.leapCharge = M3::Clamp(Or0(k.a.leap), 0, 1);
    }
    if (sim.duel.duelTr >= std::min(LONGEST, sim.duel.duelPlay->end)) sim.duel.DuelEnd(false);
}

Vec3 SimDuel::ReplayAim() const {
    const Vec3& aim = work->aim;
    return glm::dot(aim, aim) > 0.5f ? glm::normalize(aim) : sim.M.aim;
}

bool SimDuel::ReplayMayKill(const Unit& u) {
    if (replayForce || replayEnded) return true;
    const auto killed = work->killAt.find(u.id);
    if (killed == work->killAt.end() || killed->second > duelTr + 0.5f) return false;
    work->units.natural++;
    return true;
}

void SimDuel::ReplayAddOns() {
    const RunRef run = duelPlay;
    auto level = [](float value) { return std::clamp(M3::RoundEven(M3::Clamp(Or0(value), 0, 20)), 1, 10); };
    while (sim.gear.replayAddOn < static_cast<int>(run->addonEvs.size())) {
        const DuelRec::AddOnEv& e = run->addonEvs[static_cast<std::size_t>(sim.gear.replayAddOn)];
        if (e.tr > duelTr) return;
        sim.gear.replayAddOn++;
        switch (e.kind) {
            case DuelRec::AddOnEv::VOLLEY:
                sim.gear.volleyTo.clear();
                e.Targets(sim.gear.volleyTo);
                for (Vec3& to : sim.gear.volleyTo) to = Near(sim, to);
                sim.gear.Launch(sim.gear.volleyTo, std::clamp(run->addons.Of(AddOn::Rockets), 1, 10));
                break;
            case DuelRec::AddOnEv::ROAR:
                sim.gear.RoarLook(M3::Clamp(Or0(e.a.x), 0, 200));
                break;
            case DuelRec::AddOnEv::QUAKE:
                sim.gear.QuakeAt(Near(sim, e.a), M3::Clamp(Or0(e.b.x), 0, 200), level(e.b.y));
                break;
            case DuelRec::AddOnEv::REGROW:
                sim.gear.regrowT = 3;
                sim.gear.regrowRate = 0;
                sim.gear.RegrowPulse();
                break;
            case DuelRec::AddOnEv::ARM:
                sim.gear.LaunchArm(Near(sim, e.a), level(e.b.x));
                sim.gear.armReplayed = true;
                break;
            default:
                break;
        }
    }
}

void SimDuel::SkipReplay() {
    if (!duelPlay || (sim.G.state != GS::Play && sim.G.state != GS::Dying)) return;
    work->skipped = true;
    DuelEnd(false);
}

}  // namespace vantorel
