// Street props in motion: traffic, trains, and whatever was thrown.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float GRAVITY = 24;
constexpr float AFLOAT = -0.7f;  // height of what lies on the water

Quat Heading(float yaw) { return {std::cos(yaw / 2), 0, std::sin(yaw / 2), 0}; }

// --- On rails and roads ---------------------------------------------------------------------------------------------

void Ride(Sim& sim, Prop& p, float dt) {
    constexpr float HALF = 524;
    Rail& rail = *p.rail;
    rail.x += rail.speed * static_cast<float>(rail.dir) * dt;
    if (rail.x > HALF)
        rail.x -= 2 * HALF;
    else if (rail.x < -HALF)
        rail.x += 2 * HALF;
    if (!Wreck::InPlace(sim.city.DeckAt(rail.x, rail.z)))
        return sim.props.PropFling(&p, rail.speed * static_cast<float>(rail.dir), 1, 4 * R::Value() - 2, 1.2f);
    p.pos = {rail.x, City::VIA_TOP, rail.z};
    sim.props.work->Moved(&p);
    sim.props.WriteProp(&p);
}

// Metres that a way counts beyond its length where it leads over a green.
float Detour(const City& city, const Vec3& a, const Vec3& b) {
    const bool across = std::ranges::any_of(city.greens, [&](const Vec3& g) {
        return WaterMap::SdSeg(g.x, g.y, {a.x, a.z}, {b.x, b.z}) < g.z;
    });
    return across ? 1000.0f : 0.0f;
}

void DriveNext(Sim& sim, CarDrive& drive) {
    const RoadNet& net = *sim.city.net;
    const int at = drive.to;
    const auto away = [&](const Vec3& p) { return M3::GroundDistance(p, sim.M.pos); };
    drive.flee = sim.G.state == GS::Play && away(net[at]) < 150;
    const auto score = [&](const Vec3& p) { return Detour(sim.city, net[at], p) - (drive.flee ? away(p) : 0); };
    drive.to = net.Next(at, drive.from, score, 40);
    drive.from = at;
}

void Travel(Sim& sim, Prop& p, float dt) {
    CarDrive& drive = *p.drive;
    const Vec3& node = (*sim.city.net)[drive.to];
    const float dx = node.x - drive.lp.x, dz = node.z - drive.lp.z, far = M3::Hypot(dx, dz);
    const float step = drive.speed * (drive.flee ? 1.6f : 1) * dt;
    if (far <= step) {
        drive.lp = {node.x, 0, node.z};
        DriveNext(sim, drive);
    } else {
        drive.lp += Vec3(dx, 0, dz) * (step / far);
    }
    if (far > 0.01f) p.yaw += M3::Damp(7, dt) * M3::WrapA(std::atan2(dx, dz) - p.yaw);
    const float y = Floats(p.k) ? 0.06f * std::sin(1.7f * sim.G.t + static_cast<float>(p.i)) + AFLOAT : 0;
    p.pos = {drive.lp.x + std::cos(p.yaw) * drive.lane, y, drive.lp.z - std::sin(p.yaw) * drive.lane};
    p.q = Heading(p.yaw);
    sim.props.work->Moved(&p);
    sim.props.WriteProp(&p);
}

void Spray(Sim& sim, const Prop& fountain) {
    if (!R::Chance(0.85f)) return;
    const float x = 0.6f * R::Value() - 0.3f;
    const float z = 0.6f * R::Value() - 0.3f;
    const float vx = 3.2f * R::Value() - 1.6f;
    const float vy = 3 * R::Value() + 5;
    const float vz = 3.2f * R::Value() - 1.6f;
    const float size = 0.8f + 0.5f * R::Value();
    const float life = 0.7f + 0.4f * R::Value();
    const Vec3& at = fountain.pos;
    sim.fx.dust->Spawn({at.x + x, at.y + 3.3f, at.z + z}, {vx, vy, vz}, size, life, C::spray,
                       {.grow = 0.5f, .alpha = 0.6f, .drag = 0.4f, .gravity = -14});
}

// A roof prop whose chunk was knocked away goes with it.
void LoseHold(Sim& sim, Prop& p) {
    const Chunk& host = *p.chunk;
    const Vec3 v = host.body && !host.anchored ? host.body->rb->Velocity() : Vec3(0);
    const float x = 10 * R::Value() - 5;
    const float y = 5 * R::Value() + 3;
    const float z = 10 * R::Value() - 5;
    sim.props.PropFling(&p, v.x + x, v.y + y, v.z + z, 4);
}

// --- Thrown ---------------------------------------------------------------------------------------------------------

// From a prop's own point down to the lowest of its mesh.
float Depth(const Sim& sim, const Prop& p) {
    const Vec3 down = glm::conjugate(p.q) * Vec3(0, -1, 0) * p.s;
    float depth = 0;
    for (const Vec3& corner : sim.props.work->shapes[static_cast<int>(p.k)].corners)
        depth = std::max(depth, glm::dot(corner, down));
    return depth;
}

// Turns it toward its nearest broad side: it never comes to rest on an end, nor a fountain on its rim.
void TipOver(const Sim& sim, Prop& p, float dt) {
    const Vec3& size = sim.props.work->shapes[static_cast<int>(p.k)].size;
    const float end = 0.9f * std::max({size.x, size.y, size.z});
    const bool cube = std::min({size.x, size.y, size.z}) > end;
    Vec3 side(0, 1, 0);
    float most = -1;
    for (int i = 0; i < 3; i++) {
        const Vec3 axis = p.q * M3::Axis(i);
        const float length = M3::Comp(size, i), flat = std::abs(axis.y) / length;
        if ((length > end && !cube) || flat <= most) continue;
        most = flat;
        side = axis.y < 0 ? -axis : axis;
    }
    p.q = glm::normalize(Slerp(Quat(1, 0, 0, 0), M3::FromTo(side, {0, 1, 0}), M3::Damp(9, dt)) * p.q);
}

void Sink(Prop& p) {
    p.st = PSt::fade;
    p.t = 1.6f;
    p.v = Vec3(0);
}

void Lie(Prop& p) {
    p.st = PSt::fade;
    p.t = 0;
}

void Fly(Sim& sim, Prop& p, float dt) {
    p.v.y -= GRAVITY * dt;
    const float before = p.pos.y;
    p.pos += p.v * dt;
    p.q = glm::normalize(p.q * M3::EulerXYZ(p.w.x * dt, p.w.y * dt, p.w.z * dt));
    if (W::InWater(p.pos.x, p.pos.z)) {
        const float reach = Props::PK(&p).r;
        if (before > AFLOAT && p.pos.y <= AFLOAT) sim.fx.Splash({p.pos.x, 0, p.pos.z}, reach + 3, 0.6f, reach > 2);
        if (p.pos.y < AFLOAT - 1) return Sink(p);
    } else if (const float rest = sim.fx.SurfaceY(p.pos.x, p.pos.z) + Depth(sim, p); p.pos.y < rest) {
        p.pos.y = rest;
        if (p.v.y > 0) return;  // it only takes off
        p.v = {0.55f * p.v.x, 0.3f * std::abs(p.v.y), 0.55f * p.v.z};
        p.w *= 0.5f;
        if (glm::dot(p.v, p.v) < 4 || p.t > 6) return Lie(p);
    }
    if (p.t > 9) Lie(p);
}

void Fade(Sim& sim, Prop& p, float dt) {
    if (!W::InWater(p.pos.x, p.pos.z)) {
        TipOver(sim, p, dt);
        p.pos.y = std::max(sim.fx.SurfaceY(p.pos.x, p.pos.z) + Depth(sim, p), p.pos.y - 12 * dt);
    } else if (p.pos.y > -4.7f) {
        p.pos.y -= 1.2f * dt;
    }
    const auto left = [](float t) { return 1 - M3::Clamp((t - 2.2f) / 0.6f, 0, 1); };
    if (const float size = left(p.t); size > 0) {
        p.s *= size / left(p.t - dt);
        return;
    }
    p.s = Vec3(0);
    p.st = PSt::gone;
    sim.props.work->flying.Remove(&p);
}

void Smoulder(Sim& sim, Prop& p, float dt) {
    p.burning -= dt;
    if (!R::Chance(0.2f)) return;
    const float vx = R::Value() - 0.5f;
    const float vy = 2 * R::Value() + 2;
    const float vz = R::Value() - 0.5f;
    const float radius = 0.5f * R::Value() + 1.1f;
    const float life = 0.6f * R::Value() + 2;
    sim.fx.Puff(p.pos.x, p.pos.y + 1.2f, p.pos.z, vx, vy, vz, radius, life, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 0.8f, .lift = 1, .wind = 0.3f, .heat = 0.6f});
}

// --- Lights that change ---------------------------------------------------------------------------------------------

void ChangeSignals(Sim& sim) {
    static const Color GO = Col::Hex("#3dff8a"), STOP = Col::Hex("#ff3a2a");
    constexpr int SIGNAL = static_cast<int>(PKind::signal);
    PropState::PropWork& work = *sim.props.work;
    work.signalT = 0;
    work.signalFlip = R::Chance(0.5f);
    if (sim.props.extras[SIGNAL].empty()) return;
    InstanceBatch<InstData>& lamps = *sim.props.extras[SIGNAL][0].b;
    for (const Prop* p : work.byKind[SIGNAL]) {
        if (!p) continue;
        lamps.data[p->i].SetColor((p->i % 2 == 1) == work.signalFlip ? GO : STOP, 1);
    }
}

}  // namespace

void Props::UpdateProps(float dt) {
    PropWork& work = *this->work;
    for (Prop* p : work.movers)
        if (p->st == PSt::ok) Ride(sim, *p, dt);
    for (const Prop* p : work.fountains)
        if (p->st == PSt::ok) Spray(sim, *p);
    for (Prop* p : drivers)
        if (p->drive && p->st == PSt::ok) Travel(sim, *p, dt);
    for (Prop* p : roofProps)
        if (p->st == PSt::ok && p->chunk->state != CState::Home && !Wreck::InPlace(p->chunk)) LoseHold(sim, *p);
    for (Prop* p : work.flying.Copy()) {
        p->t += dt;
        if (p->st == PSt::fly)
            Fly(sim, *p, dt);
        else if (p->st == PSt::fade)
            Fade(sim, *p, dt);
        if (p->burning > 0) Smoulder(sim, *p, dt);
        WriteProp(p);
    }
    work.signalT += dt;
    if (work.signalT > 6) ChangeSignals(sim);

    static const PropertyId COLOR("_Color");
    const bool lit = std::sin(3 * sim.G.t + static_cast<float>(Clock::GameTime) / 0.6f) > 0.6f;
    work.spireBlinkMat->Set(COLOR, Vec4(lit ? 1.0f : 0.15f, 0.08f, 0.05f, 1));
}

void ResetProp(Sim& sim, Prop& p) {
    PropState::PropWork& work = *sim.props.work;
    p.pos = p.homePos;
    p.yaw = p.homeYaw;
    p.q = Heading(p.yaw);
    p.st = PSt::ok;
    p.paid = false;
    p.s = Vec3(1);
    p.t = p.burning = 0;
    p.v = p.w = Vec3(0);
    p.hk = Prop::UNHASHED;
    if (Painted(p.k)) sim.props.propBatch[static_cast<int>(p.k)]->data[p.i].SetColor(p.paint, 1);
    if (p.homeDrive) {
        p.drive = std::make_unique<CarDrive>(*p.homeDrive);
        DriveNext(sim, *p.drive);
        sim.props.drivers.push_back(&p);
    }
    if (p.chunk) sim.props.roofProps.push_back(&p);
    if (p.homeRail) {
        p.rail = std::make_unique<Rail>(*p.homeRail);
        work.movers.push_back(&p);
    }
    if (p.k == PKind::fountain) work.fountains.push_back(&p);
    if (p.k == PKind::light) work.lampsChanged = true;
    work.Enter(&p);
    sim.props.WriteProp(&p);
}

void Props::ResetProps() {
    drivers.clear();
    roofProps.clear();
    work->flying.Clear();
    work->movers.clear();
    work->fountains.clear();
    for (std::vector<Prop*>& cell : work->cells) cell.clear();
    work->signalT = 0;
    for (const std::shared_ptr<Prop>& p : props) ResetProp(sim, *p);
}

}  // namespace vantorel
