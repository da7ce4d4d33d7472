#include "Runtime/Sim/Bosses/Telegraph.h"

#include <algorithm>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

// One height for all marks, since many reach from a street over a quay into the sea: above pavements and lawns, and
// above all but the highest waves.
constexpr float MARK_Y = 1;

const Color& TeleCol() {
    static const Color color = Col::Hex("#ff4a26");
    return color;
}

NodeRef TelePart(Node& parent, const MeshRef& mesh, const MaterialRef& material) {
    Node& node = Node::Make("tele", &parent);
    auto& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = ShadowMode::Off;
    renderer.receiveShadows = false;
    Mats::FitBounds(renderer, mesh);
    return &node;
}

// The outline shines faintly through whatever stands on it, or houses and a large kaiju itself would hide most of it.
NodeRef Outline(Sim& sim, const MeshRef& mesh, const MaterialRef& material, float through) {
    const NodeRef part = TelePart(*sim.bosses.work->bossRoot, mesh, material);
    const MaterialRef faint = Own(material);
    faint->Set("_ZTest", 0.0f);
    faint->Set("_Color", Col::V4(TeleCol(), through));
    TelePart(*part, mesh, faint);
    return part;
}

TeleRef NewTele(Sim& sim, float dur, float dmg, Tele::Fire fire) {
    auto q = std::make_shared<Tele>();
    q->dur = dur;
    q->dmg = dmg;
    q->fire = std::move(fire);
    if (dmg > 0) sim.sound.Sfx("warn", 0.8f);
    auto unlit = [&](const char* name, float alpha) {
        return sim.fx.UnlitMat(name, {TeleCol().r, TeleCol().g, TeleCol().b, alpha}, {});
    };
    q->mo = unlit("tele_o", 0.2f);
    q->mf = unlit("tele_f", 0.4f);
    sim.bosses.work->teles.push_back(q);
    return q;
}

// The part of the lane that is full grows from its start.
void PoseLane(const Tele& q, float u) {
    const Vec3 d = q.b - q.a, middle = q.a + d * 0.5f;
    const float length = glm::length(d);
    const Quat along = LookRotation(length > 0.01f ? d : Vec3(0, 0, 1));
    q.outer->SetPose(middle + Vec3(0, MARK_Y, 0), along);
    q.outer->SetLocalScale({2 * q.r, 0.1f, length});
    q.fill->SetPose(q.a + d * (u / 2) + Vec3(0, MARK_Y + 0.05f, 0), along);
    q.fill->SetLocalScale({1.92f * q.r, 0.1f, std::max(length * u, 0.01f)});
}

void Kill(const Tele& q) {
    if (q.outer) q.outer->DestroyNow();
    if (q.fill) q.fill->DestroyNow();
}

// The blow falls. A leap carries the kaiju over it.
void Strike(Sim& sim, const Tele& q) {
    const MState& M = sim.M;
    const bool above = M.airY > 5 * M.S;
    if (q.dmg <= 0 || above || !Engaged(sim) || !TeleHits(q, M.pos, KaijuPad(sim))) return;
    const Vec3 chest = sim.kaiju.Chest();
    const bool boss = sim.bosses.boss && !sim.bosses.boss->dead;
    sim.kaiju.Hurt(q.dmg, boss ? sim.bosses.BossCenter() : chest + 20.0f * sim.kaiju.Fwd());
    sim.CamJolt(1.4f, chest);
    sim.AddShake(0.5f, M.pos);
}

}  // namespace

TeleRef TeleCircle(Sim& sim, const Vec3& c, float r, float dur, float dmg, Tele::Fire fire) {
    TeleRef q = NewTele(sim, dur, dmg, std::move(fire));
    q->a = M3::Flat(c);
    q->r = r;
    q->outer = Outline(sim, Mats::Mesh("tele_ring", [] { return Shapes::Ring(0.9f, 1, 48, 1); }), q->mo, 0.3f);
    q->fill =
        TelePart(*sim.bosses.work->bossRoot, Mats::Mesh("tele_disc", [] { return Shapes::Ring(0, 1, 48, 1); }), q->mf);
    for (const NodeRef& part : {q->outer, q->fill})
        part->SetPose(q->a + Vec3(0, MARK_Y, 0), M3::EulerXYZ(-M3::PI / 2, 0, 0));
    q->outer->SetLocalScale(r);
    q->fill->SetLocalScale(0.01f);
    q->mo->Set("_Color", Col::V4(TeleCol(), 0.85f));
    return q;
}

TeleRef TeleLine(Sim& sim, const Vec3& a, const Vec3& b, float r, float dur, float dmg, Tele::Fire fire) {
    TeleRef q = NewTele(sim, dur, dmg, std::move(fire));
    q->a = M3::Flat(a);
    q->b = M3::Flat(b);
    q->r = r;
    q->line = true;
    q->outer = Outline(sim, Mats::UnitBox(), q->mo, 0.06f);
    q->fill = TelePart(*sim.bosses.work->bossRoot, Mats::UnitBox(), q->mf);
    PoseLane(*q, 0);
    return q;
}

bool TeleHits(const Tele& q, const Vec3& p, float pad) {
    const Vec3 to = M3::Flat(p) - q.a, d = q.b - q.a;
    const float s = q.line ? M3::Clamp(glm::dot(to, d) / std::max(glm::dot(d, d), 0.0001f), 0, 1) : 0;
    return glm::length(to - s * d) < q.r + pad;
}

void UpdateTeles(Sim& sim, float dt) {
    std::vector<TeleRef>& teles = sim.bosses.work->teles;
    for (std::size_t i = teles.size(); i-- > 0;) {  // what a blow lays on is appended, and waits a step
        const TeleRef q = teles[i];
        q->t += dt;
        const float u = M3::Clamp(q->t / q->dur, 0, 1);
        if (q->line)
            PoseLane(*q, u);
        else
            q->fill->SetLocalScale(std::max(u * q->r, 0.01f));
        q->mf->Set("_Color", Col::V4(TeleCol(), u > 0.8f ? 0.55f + 0.3f * std::sin(40 * q->t) : 0.4f));
        if (q->t < q->dur) continue;

        Strike(sim, *q);
        if (q->fire) q->fire(*q);
        Kill(*q);
        std::erase(teles, q);
    }
}

void ClearTeles(Sim& sim) {
    for (const TeleRef& q : sim.bosses.work->teles) Kill(*q);
    sim.bosses.work->teles.clear();
}

bool Bosses::Danger(Vec3& away) const {
    away = Vec3(0);
    // It has to turn first.
    const float pace = 0.9f * sim.kaiju.WalkSpeed() * sim.powers.SpeedMul(), pad = 3 * sim.M.S + 5;
    float soonest = 1e9f;
    for (const TeleRef& q : work->teles) {
        const float left = q->dur - q->t;
        if (left > soonest || !TeleHits(*q, sim.M.pos, pad)) continue;
        Vec3 out = M3::Flat(sim.M.pos) - q->a;
        if (q->line) {
            const Vec3 along = Normalized(q->b - q->a);
            out -= along * glm::dot(out, along);
            if (glm::dot(out, out) < 0.01f) out = {0.1f * along.z, 0, -0.1f * along.x};
        } else if (glm::dot(out, out) < 0.01f)
            out = {0.1f, 0, 0};
        if (q->r + pad - glm::length(out) > pace * left) continue;  // nobody gets out of there in time
        soonest = left;
        away = Normalized(out);
    }
    return away != Vec3(0);
}

}  // namespace vantorel
