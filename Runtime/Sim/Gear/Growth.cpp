// The kaiju grows through its sizes. Its body pumps up in three beats, while reach and weight grow evenly.
#include <algorithm>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/L.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr float GROW_T = 0.95f;  // seconds
// Share of the way from the old to the new size, by share of the time. The three peaks are the beats.
constexpr std::array<float, 8> GROW_KT{0, 0.12f, 0.26f, 0.42f, 0.56f, 0.72f, 0.86f, 1};
constexpr std::array<float, 8> GROW_KV{0, 0.82f, 0.28f, 1, 0.55f, 1.13f, 0.97f, 1};
constexpr std::array<int, 3> GROW_BEATS{1, 3, 5};
constexpr Color GROW_COL{0.62f, 0.42f, 1, 1};
constexpr float GROW_REST = 30;  // seconds of play between two sizes

float GrowCurve(float u) {
    for (std::size_t i = 0; i + 1 < GROW_KT.size(); i++)
        if (u <= GROW_KT[i + 1])
            return M3::Lerp(GROW_KV[i], GROW_KV[i + 1], M3::SmoothStep(GROW_KT[i], GROW_KT[i + 1], u));
    return 1;
}

void SpawnHalo(Sim& sim, int i) {
    GearWork::Growth::Halo& halo = sim.gear.work->growth.halos[i];
    if (!halo.t) {
        Node& node = Node::Make("growHalo", sim.root.Get());
        halo.t = &node;
        halo.m = Fx::UnlitMat("growHalo" + std::to_string(i), GROW_COL, {.additive = true});
        node.SetLocalRotation(M3::EulerXYZ(-M3::PI / 2, 0, 0));
        MeshRenderer& ring =
            node.Add<MeshRenderer>(Mats::Mesh("haloRing", [] { return Shapes::Ring(0.7f, 1, 64, 1); }), halo.m);
        ring.shadows = ShadowMode::Off;
        ring.receiveShadows = false;
    }
    const float a = sim.gear.work->growth.growTo, k = static_cast<float>(i);
    halo.tt = 0;
    halo.y0 = 26 * a * (0.1f + 0.25f * k);
    halo.y1 = 26 * a * (0.55f + 0.3f * k);
    halo.r0 = 6 * a;
    halo.r1 = 11 * a;
    halo.t->SetActive(true);
}

void UpdateHalos(Sim& sim, float dt) {
    for (GearWork::Growth::Halo& halo : sim.gear.work->growth.halos) {
        if (!halo.t || halo.tt >= 1) continue;
        halo.tt = std::min(1.0f, halo.tt + dt / 0.45f);
        const float e = Ease::OutQ(halo.tt);
        halo.t->SetPosition({sim.M.pos.x, sim.M.y + halo.y0 + (halo.y1 - halo.y0) * e, sim.M.pos.z});
        halo.t->SetLocalScale(halo.r0 + (halo.r1 - halo.r0) * e);
        halo.m->Set("_Color", Vec4(GROW_COL.r, GROW_COL.g, GROW_COL.b, 0.85f * (1 - halo.tt)));
        if (halo.tt >= 1) halo.t->SetActive(false);
    }
}

void GrowBeat(Sim& sim, int i) {
    constexpr std::array<float, 3> STRENGTH{0.45f, 0.65f, 1};
    const float a = STRENGTH[i];
    sim.gear.work->growth.growGlow = 2 * a + 2.5f;
    sim.FovKick(4 * a + 2);
    Haptics::Impact(a);
    SpawnHalo(sim, i);
    if (i != 2) return;
    const Vec3 p(sim.M.pos.x, 0.5f, sim.M.pos.z);
    const float size = sim.gear.work->growth.growTo;
    sim.fx.Ring(p, 30 * size);
    sim.fx.Ring(p, 18 * size, GROW_COL);
    sim.fx.DustBurst(p, 10 * size, 18);
    sim.AddShake(0.5f, sim.M.pos);
}

// Advances what shows, and answers the size at which the body is drawn.
float GrowthVisual(Sim& sim, float dt) {
    GearWork::Growth& growth = sim.gear.work->growth;
    MState& M = sim.M;
    growth.growGlow = std::max(0.0f, growth.growGlow - 6 * dt);
    UpdateHalos(sim, dt);
    if (growth.growT < 0) return M.S;
    growth.growT += dt;
    const float u = growth.growT / GROW_T;
    while (growth.growNext < 3 && u >= GROW_KT[GROW_BEATS[growth.growNext]]) GrowBeat(sim, growth.growNext++);
    if (u >= 1) {
        growth.growT = -1;
        return M.S = growth.growTo;
    }
    const float way = growth.growTo - growth.growFrom;
    M.S = growth.growFrom + way * M3::SmoothStep(0, 1, u);
    return growth.growFrom + way * GrowCurve(u);
}

void Grow(Sim& sim) {
    MState& M = sim.M;
    const bool apex = M.tier == static_cast<int>(Sim::SIZES_S.size()) - 1;
    const char* news = apex                           ? L::N("Apex kaiju")
                       : M.tier == sim.gear.TopTier() ? L::N("As big as it gets here")
                                                      : L::N("The kaiju grows");
    sim.Banner(L::F("Size {0}", Sim::ROMAN[M.tier]), L::T(news));
    sim.sound.Sfx("roar", 1);
    sim.kaiju.Roar(1, 1.9f);
    sim.AddShake(0.3f, M.pos);
    sim.CamJolt(0.8f, M.pos);
    sim.kaiju.Heal(20);
    M.energy = 100;
    GearWork::Growth& growth = sim.gear.work->growth;
    growth.growT = 0;
    growth.growFrom = M.S;
    growth.growTo = sim.powers.TitanS(sim.SizeOf(M.tier));
    growth.growNext = 0;
    sim.sound.Sfx("growup", 0.9f);
}

}  // namespace

int Gear::TopTier() const { return std::min(static_cast<int>(Sim::SIZES_S.size()) - 1, sim.city.def.maxSize); }

void Gear::UpdateGrowth(float dt) {
    if (sim.G.state == GS::Play) {
        sim.G.growCd = std::max(0.0f, sim.G.growCd - dt);
        if (sim.M.tier < TopTier() && sim.M.alive && sim.G.xp >= Sim::SIZES_AT[sim.M.tier + 1] && sim.G.growCd <= 0) {
            sim.M.peak = std::max(sim.M.peak, ++sim.M.tier);
            sim.M.St = sim.SizeOf(sim.M.tier);
            sim.G.growCd = GROW_REST;
            Grow(sim);
        }
    }
    sim.M.St = sim.powers.TitanS(sim.SizeOf(sim.M.tier));
    if (std::abs(sim.M.St - sim.M.S) >= 0.001f)
        sim.M.S += M3::Damp(2.4f, dt) * (sim.M.St - sim.M.S);
    else
        sim.M.S = sim.M.St;
    const float size = GrowthVisual(sim, dt);
    if (Node* body = sim.kaiju.monster.Get()) body->SetLocalScale(size);
}

void Gear::ResetGrowth() {
    GearWork::Growth& growth = work->growth;
    growth.growGlow = 0;
    growth.growT = -1;
    for (GearWork::Growth::Halo& halo : growth.halos) {
        halo.tt = 1;
        if (halo.t) halo.t->SetActive(false);
    }
}

}  // namespace vantorel
