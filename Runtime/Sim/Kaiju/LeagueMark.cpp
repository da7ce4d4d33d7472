// The league's mark: the higher the league, the more its kaiju shines, from a faint edge to embers and flames.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Engine/Material.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/Col.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

constexpr int MEGACITY = 4, TITAN = 5;

// Where the next ember leaves the body: above one of its plates, or near a part of the trunk. None where there is none.
std::optional<Vec3> MarkAnchor(const Sim& sim) {
    if (!sim.kaiju.plates.empty()) {
        for (int tries = 0; tries < 4; tries++) {
            const auto& [renderer, place] =
                sim.kaiju.plates[Cosmetic::Int(0, static_cast<int>(sim.kaiju.plates.size()))];
            if (!renderer || place < 0.15f || place > 0.92f) continue;
            const Bounds bounds = renderer->WorldBounds();
            return bounds.center + Vec3(0, bounds.size.y / 2, 0);
        }
        return {};
    }
    const KaijuRigParts& rig = sim.kaiju.rig;
    auto arm = [&](size_t i) { return i < rig.arms.size() ? rig.arms[i].shoulder : rig.torso; };
    Ref<Node> part;
    switch (Cosmetic::Int(0, 9)) {
        case 0:
            part = rig.chest;
            break;
        case 1:
            part = rig.neck;
            break;
        case 2:
            part = rig.head;
            break;
        case 3:
            part = rig.tailRoot;
            break;
        case 4:
            part = rig.tail.size() > 1 ? rig.tail[1] : rig.torso;
            break;
        case 5:
            part = arm(0);
            break;
        case 6:
            part = arm(1);
            break;
        default:
            part = rig.torso;
    }
    if (!part) part = rig.torso;
    if (!part) return {};
    const Vec3 u = Cosmetic::InBall() * (2.4f * sim.M.S);
    const float lift = (part == rig.head ? 0.8f : 1.8f) * sim.M.S;
    return part->Position() + Vec3(u.x, lift + std::abs(u.y), u.z);
}

void SpawnEmber(Sim& sim, const Vec3& p, const Color& glow, float larger) {
    const float S = sim.M.S, white = Cosmetic::Value();
    const float vx = Cosmetic::Range(-1.2f, 1.2f);
    const float vy = Cosmetic::Range(3, 6.5f);
    const float vz = Cosmetic::Range(-1.2f, 1.2f);
    const float size = Cosmetic::Range(0.7f, 1.3f) * larger * S;
    const float life = Cosmetic::Range(1.1f, 2.1f);
    sim.fx.fire->Spawn(p, {S * vx, S * vy, S * vz}, size, life,
                       Col::Lerp(glow, Color(1, 1, 1), 0.3f * white * white + 0.05f),
                       {.grow = -0.35f * S, .drag = 1.2f, .gravity = 2.5f * S});
    sim.kaiju.MarkSpawned++;
}

void SpawnFlame(Sim& sim, const Vec3& p, const Color& glow, float larger) {
    const float S = sim.M.S, vy = Cosmetic::Range(5, 9);
    const float size = Cosmetic::Range(2.2f, 3.6f) * larger * S;
    const float life = Cosmetic::Range(0.25f, 0.45f);
    const float white = Cosmetic::Range(0.25f, 0.55f);
    sim.fx.fire->Spawn(p, {0, S * vy, 0}, size, life, Col::Lerp(glow, Color(1, 1, 1), white),
                       {.grow = 1.5f * S, .alpha = 0.8f, .drag = 2, .gravity = 3 * S});
}

}  // namespace

int Kaiju::MarkLeague() const {
    if (MarkPreview >= 0) return MarkPreview;
    if (sim.duel.duelPlay && sim.duel.duelPlay != Duel::LastRunAtStart)
        return Duel::LeagueOfRun(sim.duel.duelPlay.get());
    return Duel::League();
}

float Kaiju::Mark(const MarkTable& table, int league) {
    return table[std::clamp(league, 0, static_cast<int>(table.size()) - 1)];
}

float Kaiju::MarkGlow(float t) const {
    const int league = MarkLeague();
    const float flicker = league >= MEGACITY ? 1 + 0.18f * std::sin(8.3f * t) * std::sin(3.1f * t) : 1;
    return Mark(MARK_GLOW, league) * flicker;
}

void Kaiju::UpdateMark(float dt) {
    const int league = MarkLeague();
    const float c = sim.M.clock;
    float rim = 1;
    if (league >= MEGACITY) rim += 0.15f * std::sin(8.3f * c) * std::sin(3.1f * c);
    if (league == TITAN) rim += 0.2f * std::sin(2.1f * c);
    rim *= Mark(MARK_RIM, league);
    if (rimRig != rig.root) {
        rimRig = rig.root;
        rimWas = -1;
    }
    if (rim != rimWas) {
        static const PropertyId MarkRimId = "_MarkRim";
        rimWas = rim;
        const Vec4 edge = Col::Mul(rig.glowCol, rim);
        if (rig.model)
            plateMat->Set(MarkRimId, edge);
        else
            for (const auto& hide : {skinMat, hideMat, bellyMat})
                if (hide) hide->Set(MarkRimId, edge);
    }

    if (league <= 2 || !sim.fx.fire || !monster || !monster->Active()) {
        emberAcc = flameAcc = 0;
        return;
    }
    Color glow = rig.glowCol;
    if (std::max({glow.r, glow.g, glow.b}) <= 0.01f)
        glow = Col::Hex(skin->glow.empty() ? Skins::Classic().glow : skin->glow);
    emberAcc += Mark(MARK_EMBERS, league) * dt;
    flameAcc += Mark(MARK_FLAMES, league) * dt;
    for (; emberAcc >= 1; emberAcc--) {
        const std::optional<Vec3> p = MarkAnchor(sim);
        if (!p) break;
        SpawnEmber(sim, *p, glow, league == TITAN ? 1.3f : 1);
    }
    for (; flameAcc >= 1; flameAcc--) {
        const std::optional<Vec3> p = MarkAnchor(sim);
        if (!p) break;
        SpawnFlame(sim, *p, glow, league == TITAN ? 1.25f : 1);
    }
}

}  // namespace vantorel
