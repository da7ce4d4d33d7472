// What street props do when something hits them.
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// Shown with the prop's next write.
void Colour(Sim& sim, const Prop& p, const Color& col) {
    sim.props.propBatch[static_cast<int>(p.k)]->data[p.i].SetColor(col, 1);
}

void BurnProp(Sim& sim, Prop& p) {
    static const Color SOOT = Col::Hex("#2a2622");
    if (HasEngine(p.k)) Colour(sim, p, SOOT);
    p.burning = 4;
}

void Sink(Sim& sim, Prop& p) {
    static const Color PLANKS = Col::Hex("#6b4a2a");
    sim.fx.Splash({p.pos.x, 0, p.pos.z}, Props::PK(&p).r + 4, 0.8f, false);
    sim.sound.Sfx("crunch", 0.6f, p.pos);
    sim.fx.SpawnBits(p.pos + Vec3(0, 0.6f, 0), 3, PLANKS, 5);
    p.st = PSt::fade;
    p.t = 1.4f;
    p.drive = nullptr;
    sim.props.work->Leave(&p);
    sim.props.work->flying.Add(&p);
}

void Flatten(Sim& sim, Prop& p) {
    p.drive = nullptr;
    p.s = {1.08f, 0.32f, 1.04f};
    p.st = PSt::crushed;
    if (HasEngine(p.k)) Colour(sim, p, Col::Mul(p.paint, 0.45f));
    const Vec3 at = p.pos + Vec3(0, 0.8f, 0);
    sim.fx.SpawnBits(at, 3, p.paint, 5);
    sim.fx.PropSparks(&p, true);
    if (R::Chance(0.3f)) {
        BurnProp(sim, p);
        sim.fx.FireBurst(at, 2.5f, 6);
    }
    sim.sound.Sfx("crunch", 0.5f, p.pos);
}

}  // namespace

void Props::Pay(Prop* p, const std::optional<Vec3>& where) {
    if (p->paid) return;
    p->paid = true;
    const PDef& def = PK(p);
    const float money = sim.AddDamage(def.v);
    if (def.label && money > 0) sim.CalloutTally(L::T(def.label), money, where.value_or(p->pos) + Vec3(0, 5, 0), "");
}

void Props::PropFling(Prop* p, float vx, float vy, float vz, float spin) {
    if (p->st >= PSt::fly) return;
    Pay(p);
    p->v = {vx, vy, vz};
    p->t = 0;
    p->st = PSt::fly;
    p->w.x = R::Range(-spin, spin);
    p->w.y = R::Range(-spin, spin);
    p->w.z = R::Range(-spin, spin);
    p->drive = nullptr;
    work->Leave(p);
    work->flying.Add(p);
    if (p->k == PKind::light) work->lampsChanged = true;
    sim.fx.PropSparks(p, false);
    if (HasEngine(p->k) && R::Chance(0.35f)) {
        BurnProp(sim, *p);
        sim.fx.FireBurst(p->pos + Vec3(0, 1, 0), 3, 8);
        sim.sound.Sfx("boom", 0.6f, p->pos);
    }
    WriteProp(p);
}

void Props::PropBend(Prop* p, const Vec3& from, float amt) {
    if (p->st != PSt::ok) return;
    Pay(p);
    const float dx = p->pos.x - from.x, dz = p->pos.z - from.z, far = M3::Hypot(dx, dz), h = far == 0 ? 1 : far;
    p->q = glm::normalize(M3::AxisAngle({dz / h, 0, -dx / h}, (0.8f + 0.3f * R::Value()) * amt) * p->q);
    p->st = PSt::bent;
    if (p->k == PKind::light) work->lampsChanged = true;
    const float x = 8 * R::Value() - 4;
    const float y = 5 * R::Value();
    const float z = 8 * R::Value() - 4;
    sim.fx.fire->Spawn({p->pos.x, p->pos.y + 8.5f, p->pos.z}, {x, y, z}, 2, 0.25f, C::flash,
                       {.drag = 2, .gravity = -10});
    sim.fx.PropSparks(p, false);
    WriteProp(p);
}

void Props::PropCrush(Prop* p, const Vec3& from) {
    if (p->st >= PSt::crushed) return;
    const PDef& def = PK(p);
    if (def.bend) return PropBend(p, from, 1.25f);
    if (!def.crush) {
        const float x = 8 * R::Value() - 4;
        const float y = 4 * R::Value() + 4;
        const float z = 8 * R::Value() - 4;
        return PropFling(p, x, y, z, 6);
    }
    Pay(p);
    if (Floats(p->k))
        Sink(sim, *p);
    else
        Flatten(sim, *p);
    WriteProp(p);
}

void Props::PropImpact(Prop* p, const Vec3& from, const Vec3& vel, bool hard) {
    if (sim.kit.Perk(Stat::Power, Kit::PERK1) && HasEngine(p->k) && p->burning <= 0 && p->st == PSt::ok &&
        sim.G.state == GS::Play) {
        BurnProp(sim, *p);
        sim.wreck.Explode(p->pos + Vec3(0, 1, 0), 3.5f, 8, {.noDust = true, .noUnits = true});
    }
    const PDef& def = PK(p);
    if (glm::length(vel) <= 12 && !hard && (def.bend || def.crush)) return PropCrush(p, from);
    const float x = 0.8f + 0.4f * R::Value();
    const float y = 0.8f + 0.5f * R::Value();
    const float z = 0.8f + 0.4f * R::Value();
    PropFling(p, vel.x * x, std::max(vel.y, 4.0f) * y, vel.z * z, 7);
}

std::vector<Prop*> Props::RoofPropsOf(Building* b) {
    std::vector<Prop*> on;
    for (Prop* p : roofProps)
        if (p->chunk->bld == b) on.push_back(p);
    return on;
}

void Props::RideLean(Building* b) {
    for (Prop* p : b->roof) {
        if (p->st != PSt::ok || !Wreck::InPlace(p->chunk)) continue;
        Vec3 pos;
        Quat quat;
        sim.wreck.PoseOf(p->chunk, pos, quat);
        p->pos = pos + quat * p->rel;
        p->q = quat * M3::AxisAngle({0, 1, 0}, p->yaw);
        WriteProp(p);
    }
}

void Props::FlingRoofPropsOver(Chunk* c) {
    for (Prop* p : roofProps) {
        if (p->chunk != c || p->st != PSt::ok) continue;
        if (Wreck::VoxSolid(c, {p->pos.x, c->pos.y + c->hy - 0.2f, p->pos.z})) continue;
        const float x = 6 * R::Value() - 3;
        const float y = 3 * R::Value() + 2;
        const float z = 6 * R::Value() - 3;
        PropFling(p, x, y, z, 4);
    }
}

}  // namespace vantorel
