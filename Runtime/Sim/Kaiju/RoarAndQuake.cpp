// The add-ons that work around the kaiju: shock roar, quake stomp, regrowth.
#include <algorithm>
#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

namespace {

const Color RegrowC = Col::Hex("#8dffb0");

float Away(const Sim& sim, const Vec3& p) { return M3::GroundDistance(p, sim.M.pos); }
Vec3 Under(const Sim& sim) { return {sim.M.pos.x, 0.5f, sim.M.pos.z}; }

}  // namespace

float RoarReach(const Sim& sim, int lv) { return 10 * sim.M.S + 3 * static_cast<float>(lv) + 30; }
float QuakeReach(const Sim& sim, int lv) { return (0.7f * static_cast<float>(lv) + 11) * sim.M.S; }

void ShockRoar(Sim& sim, int lv) {
    const float reach = RoarReach(sim, lv);
    auto& caught = sim.gear->roarTmp;
    caught.clear();
    for (const auto& u : sim.units)
        if (u->alive && (Sim::IsRotor(u->type) || Sim::IsGround(u->type)) && Away(sim, u->pos) < reach)
            caught.emplace_back(u.get());
    sim.RoarLook(reach);
    std::ranges::stable_sort(caught, {}, [&](const Ref<Unit>& u) { return Away(sim, u->pos); });
    int drops = Sim::RoarDrops(lv);
    for (const Ref<Unit>& ref : caught) {
        Unit* u = ref.Get();
        if (!u) continue;
        if (Sim::IsRotor(u->type)) {
            if (drops-- > 0) sim.DestroyUnit(*u);
        } else {
            u->cd = std::max(u->cd, Sim::RoarStall(lv));
            sim.UnitSparks(u->mesh ? u->mesh->Position() : u->pos, false);
        }
    }
    if (sim.duelRec) sim.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Roar(sim.duelTr, reach));
}

void Sim::RoarLook(float Rr) {
    const Vec3 p = Under(*this);
    Roar(1, 1.2f);
    Sfx("roar", 1.1f);
    Ring(p, Rr, Col::Hex("#bff4ff"));
    Ring(p, 0.6f * Rr, Col::Hex("#7fe0ff"));
    AddShake(0.3f, p);
    CamJolt(0.8f, p);
}

void QuakePound(Sim& sim, int lv) {
    const Vec3 g(sim.M.pos.x, 0, sim.M.pos.z);
    const float reach = QuakeReach(sim, lv);
    sim.QuakeAt(g, reach, lv);
    if (sim.duelRec) sim.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Quake(sim.duelTr, g, reach, lv));
}

void Sim::QuakeAt(const Vec3& g, float Rr, int lv) {
    const auto level = static_cast<float>(lv);
    Shockwave(g, Rr, 0.05f * level + 1.1f, ++hitCounter, 18 * M.S);
    Topple(g, 1.4f * Rr, (1.5f * level + 30.6f) * M.S, QuakeTopples(lv));
    Ring(g, 2 * Rr, Col::Hex("#ffe1a8"));
    Ring(g, 1.2f * Rr, Col::Hex("#fff1d6"));
    DustBurst({g.x, 0.5f, g.z}, 6 * M.S, 18);
    AddShake(0.7f, g);
    CamJolt(2, g);
    M.bobV -= 150;  // it drops into its knees
    G.stop = std::max(G.stop, 0.06f);
    Sfx("stomp", 1.3f, g);
    Sfx("bigboom", 0.8f, g);
    Sfx("crunch", 0.8f, g);
}

void Regrow(Sim& sim, int lv) {
    const float heal = Sim::RegrowHeal(lv);
    sim.regrowT = 3;
    sim.regrowRate = heal / 3;
    sim.Sfx("roar", 0.4f);
    sim.RegrowPulse();
    if (sim.duelRec) sim.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Regrow(sim.duelTr, heal));
}

void Sim::RegrowPulse() {
    Ring(Under(*this), 14 * M.S, RegrowC);
    Ring(Under(*this), 8 * M.S, Col::Hex("#d9ffe5"));
}

void RegrowGlow(Sim& sim) {
    if (!R::Chance(0.5f)) return;
    const float a = R::Value();
    const float b = R::Value();
    const float c = R::Value();
    const float d = R::Value();
    const float e = R::Value();
    const float f = R::Value();
    // All round its chest: from behind, too, one has to see it.
    const float out = (5.5f + 2 * c) * sim.M.S;
    const Vec3 p = sim.ToWorld(0, 12 + 10 * b, 1) + Vec3(std::cos(M3::TAU * a), 0, std::sin(M3::TAU * a)) * out;
    sim.Puff(p.x, p.y, p.z, 0, 3 * d + 2, 0, (0.8f * e + 1.2f) * sim.M.S, 0.4f + 0.3f * f, RegrowC,
             {.drag = 3, .lift = 1.2f, .heat = 0.6f});
}

}  // namespace vantorel
