// The add-ons that work around the kaiju: shock roar, quake stomp, regrowth.
#include <algorithm>
#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

const Color RegrowC = Col::Hex("#8dffb0");

float Away(const Sim& sim, const Vec3& p) { return M3::GroundDistance(p, sim.M.pos); }
Vec3 Under(const Sim& sim) { return {sim.M.pos.x, 0.5f, sim.M.pos.z}; }

}  // namespace

float Gear::RoarReach(int lv) const { return 10 * sim.M.S + 3 * static_cast<float>(lv) + 30; }
float Gear::QuakeReach(int lv) const { return (0.7f * static_cast<float>(lv) + 11) * sim.M.S; }

void Gear::ShockRoar(int lv) {
    const float reach = RoarReach(lv);
    auto& caught = work->roarTmp;
    caught.clear();
    for (const auto& u : sim.army.units)
        if (u->alive && (Army::IsRotor(u->type) || Army::IsGround(u->type)) && Away(sim, u->pos) < reach)
            caught.emplace_back(u.get());
    RoarLook(reach);
    std::ranges::stable_sort(caught, {}, [&](const Ref<Unit>& u) { return Away(sim, u->pos); });
    int drops = Gear::RoarDrops(lv);
    for (const Ref<Unit>& ref : caught) {
        Unit* u = ref.Get();
        if (!u) continue;
        if (Army::IsRotor(u->type)) {
            if (drops-- > 0) sim.army.DestroyUnit(*u);
        } else {
            u->cd = std::max(u->cd, Gear::RoarStall(lv));
            sim.fx.UnitSparks(u->mesh ? u->mesh->Position() : u->pos, false);
        }
    }
    if (sim.duel.duelRec) sim.duel.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Roar(sim.duel.duelTr, reach));
}

void Gear::RoarLook(float Rr) {
    const Vec3 p = Under(sim);
    sim.kaiju.Roar(1, 1.2f);
    sim.sound.Sfx("roar", 1.1f);
    sim.fx.Ring(p, Rr, Col::Hex("#bff4ff"));
    sim.fx.Ring(p, 0.6f * Rr, Col::Hex("#7fe0ff"));
    sim.AddShake(0.3f, p);
    sim.CamJolt(0.8f, p);
}

void Gear::QuakePound(int lv) {
    const Vec3 g(sim.M.pos.x, 0, sim.M.pos.z);
    const float reach = QuakeReach(lv);
    QuakeAt(g, reach, lv);
    if (sim.duel.duelRec) sim.duel.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Quake(sim.duel.duelTr, g, reach, lv));
}

void Gear::QuakeAt(const Vec3& g, float Rr, int lv) {
    const auto level = static_cast<float>(lv);
    sim.wreck.Shockwave(g, Rr, 0.05f * level + 1.1f, ++sim.kaiju.hitCounter, 18 * sim.M.S);
    sim.kaiju.Topple(g, 1.4f * Rr, (1.5f * level + 30.6f) * sim.M.S, QuakeTopples(lv));
    sim.fx.Ring(g, 2 * Rr, Col::Hex("#ffe1a8"));
    sim.fx.Ring(g, 1.2f * Rr, Col::Hex("#fff1d6"));
    sim.fx.DustBurst({g.x, 0.5f, g.z}, 6 * sim.M.S, 18);
    sim.AddShake(0.7f, g);
    sim.CamJolt(2, g);
    sim.M.bobV -= 150;  // it drops into its knees
    sim.G.stop = std::max(sim.G.stop, 0.06f);
    sim.sound.Sfx("stomp", 1.3f, g);
    sim.sound.Sfx("bigboom", 0.8f, g);
    sim.sound.Sfx("crunch", 0.8f, g);
}

void Gear::Regrow(int lv) {
    const float heal = Gear::RegrowHeal(lv);
    regrowT = 3;
    regrowRate = heal / 3;
    sim.sound.Sfx("roar", 0.4f);
    RegrowPulse();
    if (sim.duel.duelRec) sim.duel.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Regrow(sim.duel.duelTr, heal));
}

void Gear::RegrowPulse() {
    sim.fx.Ring(Under(sim), 14 * sim.M.S, RegrowC);
    sim.fx.Ring(Under(sim), 8 * sim.M.S, Col::Hex("#d9ffe5"));
}

void Gear::RegrowGlow() {
    if (!R::Chance(0.5f)) return;
    const float a = R::Value();
    const float b = R::Value();
    const float c = R::Value();
    const float d = R::Value();
    const float e = R::Value();
    const float f = R::Value();
    // All round its chest: from behind, too, one has to see it.
    const float out = (5.5f + 2 * c) * sim.M.S;
    const Vec3 p = sim.kaiju.ToWorld(0, 12 + 10 * b, 1) + Vec3(std::cos(M3::TAU * a), 0, std::sin(M3::TAU * a)) * out;
    sim.fx.Puff(p.x, p.y, p.z, 0, 3 * d + 2, 0, (0.8f * e + 1.2f) * sim.M.S, 0.4f + 0.3f * f, RegrowC,
                {.drag = 3, .lift = 1.2f, .heat = 0.6f});
}

}  // namespace vantorel
