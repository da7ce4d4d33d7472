// Power-ups: sources on the roofs, orbs on their way to the kaiju, and what they do to it.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Portal/PortalScene.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

struct PowerWork {
    // A released power-up on its way to the kaiju.
    struct Orb {
        PU type;
        Vec3 from;
        float t, dur;
        Ref<Node> node;
    };
    std::vector<Orb> orbs;
    Ref<Node> puRoot;
    MeshRef can, band, dome, beam, orb;
    MaterialRef body;
    std::array<MaterialRef, PowerState::POWERS> glow, beamMat, haloMat;
};

namespace {

const Color& Tint(PU type) {
    static const auto colors = [] {
        std::array<Color, PowerState::POWERS> list;
        for (int i = 0; i < PowerState::POWERS; i++) list[i] = Col::Hex(PowerState::PU_COL[i]);
        return list;
    }();
    return colors[static_cast<int>(type)];
}

// Light that fades upward.
Geo Beam() {
    Geo beam = Shapes::Cylinder(1, 1, 1, 16, 8, true).Translate(0, 0.5f, 0);
    for (const Vec3& p : beam.pos) beam.col.push_back({1, 1, 1, std::pow(1 - std::clamp(p.y, 0.0f, 1.0f), 1.8f)});
    return beam;
}

Node& AddPart(Node& parent, const Vec3& pos, const Vec3& scale, const MeshRef& mesh, const MaterialRef& material,
              bool shadows) {
    Node& node = Node::Make("part", &parent);
    node.SetLocalPosition(pos);
    node.SetLocalScale(scale);
    auto& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = shadows ? ShadowMode::On : ShadowMode::Off;
    renderer.receiveShadows = shadows;
    Mats::FitBounds(renderer, mesh);
    return node;
}

}  // namespace

void Powers::InitPowerups() {
    work = std::make_shared<PowerWork>();
    PowerWork& s = *work;
    s.puRoot = &Node::Make("Power-ups", sim.root.Get());
    s.can = Mats::Mesh("pu_can", [] { return Shapes::Cylinder(1.05f, 1.2f, 2.6f, 14).Translate(0, 1.3f, 0); });
    s.band = Mats::Mesh("pu_band", [] { return Shapes::Cylinder(1.22f, 1.22f, 0.7f, 14).Translate(0, 1.5f, 0); });
    s.dome = Mats::Mesh("pu_dome",
                        [] { return Shapes::Sphere(0.85f, 14, 7, 0, M3::TAU, 0, M3::PI / 2).Translate(0, 2.6f, 0); });
    s.orb = Mats::Mesh("pu_orb", [] { return Shapes::Ico(1, 1); });
    s.beam = Mats::Mesh("pu_beam", Beam);
    s.body = Mats::Obj("pu_body", Col::Hex("#3c434c"), {.rough = 0.45f, .metal = 0.6f, .flat = true});
    for (int i = 0; i < POWERS; i++) {
        const Color& tint = Tint(static_cast<PU>(i));
        const std::string n = std::to_string(i);
        s.glow[i] = Mats::Obj("pu_glow" + n, Color(0, 0, 0), {.glow = Col::Mul(tint, 2.6f)});
        s.beamMat[i] =
            Fx::UnlitMat("pu_beam" + n, {tint.r, tint.g, tint.b, 0.55f}, {.additive = true, .vertexColors = true});
        s.haloMat[i] =
            Fx::UnlitMat("pu_halo" + n, {tint.r, tint.g, tint.b, 0.14f}, {.additive = true, .vertexColors = true});
        for (const MaterialRef& light : {s.beamMat[i], s.haloMat[i]}) light->Keyword("_VEIL");
    }
}

void Powers::ResetPowerups() {
    ClearPowerups();
    PlacePowerups();
}

void Powers::ClearPowerups() {
    for (const auto& source : sources)
        if (source->root) source->root->Destroy();
    for (const auto& orb : work->orbs)
        if (orb.node) orb.node->Destroy();
    sources.clear();
    work->orbs.clear();
    powerT.fill(0);
}

void Powers::PlacePowerups() {
    for (int i = 0; i < PU_SOURCES; i++) SpawnSource(7);
}

// --- Sources --------------------------------------------------------------------------------------------------------

// The middle of the building's top.
static Chunk* RoofOf(const Building& b) {
    Chunk* host = nullptr;
    float least = 0;
    for (Chunk* c : b.chunks) {
        const float dx = c->home.x - b.x, dz = c->home.z - b.z;
        const float rank = dx * dx + dz * dz - 1000 * static_cast<float>(c->lvl);
        if (host && rank >= least) continue;
        host = c;
        least = rank;
    }
    return host;
}

void Powers::SpawnSource(int maxLv) {
    if (sim.city.buildings.empty()) return;
    constexpr int TRIES = 96;
    Chunk* best = nullptr;
    float most = 0;
    for (int i = 0; i < TRIES && !(best && i >= TRIES / 2); i++) {
        const Building& b = *sim.city.buildings[R::Int(static_cast<int>(sim.city.buildings.size()))];
        if (b.via || b.landmark || b.rural || !b.label.empty() || b.collapsed || b.leveled || b.affected) continue;
        if (b.levels < 2 || (i < TRIES / 2 && b.levels > maxLv) || b.chunks.empty()) continue;
        Chunk* host = RoofOf(b);
        if (host->state != CState::Home || M3::GroundDistance(host->home, sim.M.pos) < 50) continue;
        float apart = 200;
        for (const auto& s : sources) apart = std::min(apart, M3::GroundDistance(s->top, host->home));
        if (apart < 40) continue;
        const float score = apart + R::Range(0, 40) - (host->decos.empty() ? 0 : 20);
        if (best && score <= most) continue;
        best = host;
        most = score;
    }
    if (!best) return;

    std::array<bool, POWERS> have{};
    for (const auto& s : sources) have[static_cast<int>(s->type)] = true;
    auto source = std::make_shared<PowerSource>();
    source->type = PickType(have);
    source->host = best;

    const PowerWork& s = *work;
    const int type = static_cast<int>(source->type);
    Node& node = Node::Make(std::string("power ") + PU_NAME[type], s.puRoot.Get());
    Node& reactor = Node::Make("reactor", &node);
    reactor.SetLocalScale(1.5f);
    AddPart(reactor, Vec3(0), Vec3(1), s.can, s.body, true);
    AddPart(reactor, Vec3(0), Vec3(1), s.band, s.glow[type], false);
    AddPart(reactor, Vec3(0), Vec3(1), s.dome, s.glow[type], false);
    AddPart(node, {0, 3.6f, 0}, {1.7f, PU_BEAM, 1.7f}, s.beam, s.beamMat[type], false);
    AddPart(node, {0, 3.6f, 0}, {4.6f, 0.8f * PU_BEAM, 4.6f}, s.beam, s.haloMat[type], false);
    source->root = &node;
    PlaceSource(*source);
    sources.push_back(std::move(source));
}

bool Powers::TitanHere(const CityDef& d) { return (d.endless && !d.duel) || d.slot >= 3; }

PU Powers::PickType(const std::array<bool, POWERS>& have) {
    std::array<float, POWERS> weight = PU_WEIGHT;
    float sum = 0;
    for (int i = 0; i < POWERS; i++) {
        if (have[i]) weight[i] *= 0.2f;
        if (i == static_cast<int>(PU::Titan) && !TitanHere(sim.city.def)) weight[i] = 0;
        sum += weight[i];
    }
    float left = R::Value() * sum;
    for (int i = 0; i < POWERS; i++) {
        if (left < weight[i]) return static_cast<PU>(i);
        left -= weight[i];
    }
    return PU::Fury;
}

void Powers::PlaceSource(PowerSource& s) {
    Vec3 pos;
    Quat quat;
    sim.wreck.PoseOf(s.host, pos, quat);
    s.top = pos + quat * Vec3(0, s.host->hy, 0);
    if (s.root) s.root->SetPosition(s.top);
}

PowerState::PowerSource* Powers::NearestSource(const Vec3& p, float within) const {
    PowerSource* nearest = nullptr;
    for (const auto& s : sources) {
        const float d = M3::GroundDistance(s->top, p);
        if (d >= within) continue;
        within = d;
        nearest = s.get();
    }
    return nearest;
}

void Powers::PowerHit(const Vec3& p, float r) {
    for (size_t i = sources.size(); i-- > 0;)
        if (glm::distance(sources[i]->top + Vec3(0, 1.5f, 0), p) < r + 2.5f) Release(*sources[i]);
}

void Powers::Release(PowerSource& s) {
    if (sim.duel.duelPlay && !sim.duel.replayForce) return;
    if (sim.duel.duelRec && sim.G.state == GS::Play)
        sim.duel.duelRec->releases.push_back({sim.duel.duelTr, s.host->idx});
    const PU type = s.type;
    const Vec3 p = s.top + Vec3(0, 1.6f, 0);
    if (s.root) s.root->Destroy();
    std::erase_if(sources, [&](const auto& source) { return source.get() == &s; });
    if (sim.G.state != GS::Play || !sim.M.alive) return;

    sim.fx.Ring(p, 9, Tint(type));
    for (int i = 0; i < 18; i++) {
        const float vx = 20 * R::Value() - 10;
        const float vy = 4 + 12 * R::Value();
        const float vz = 20 * R::Value() - 10;
        const float size = 1.5f + 1.5f * R::Value();
        const float life = 0.4f + 0.4f * R::Value();
        sim.fx.fire->Spawn(p, {vx, vy, vz}, size, life, Tint(type), {.grow = 2, .drag = 1.5f, .gravity = -8});
    }
    sim.sound.Sfx("glass", 0.8f, p);
    LaunchOrb(type, p);
}

// --- Orbs -----------------------------------------------------------------------------------------------------------

void Powers::LaunchOrb(PU type, const Vec3& from) {
    const float dur = std::clamp(glm::distance(from, sim.kaiju.Chest()) / 110, 0.45f, 1.3f);
    const PowerWork& s = *work;
    Node& node = AddPart(*s.puRoot, Vec3(0), Vec3(1.5f), s.orb, s.glow[static_cast<int>(type)], false);
    node.SetPosition(from);
    work->orbs.push_back({.type = type, .from = from, .t = 0, .dur = dur, .node = &node});
}

static void GlowSources(const Sim& sim) {
    // Only the portal's light stands in the picture of the escape, and none before the victor of a duel.
    const GS state = sim.G.state;
    const float ended = state == GS::Escape || state == GS::Won ? sim.portal.escapeT
                        : state == GS::Over                     ? static_cast<float>(Clock::Real()) - sim.G.overAt
                                                                : 0;
    const float shown = 1 - Share(ended, 0.8f);
    const float pulse = 0.5f + 0.12f * std::sin(3.1f * static_cast<float>(Clock::GameTime));
    static const PropertyId color = "_Color";
    for (int i = 0; i < Powers::POWERS; i++) {
        const Color& tint = Tint(static_cast<PU>(i));
        sim.powers.work->beamMat[i]->Set(color, Col::V4(tint, shown * pulse));
        sim.powers.work->haloMat[i]->Set(color, Col::V4(tint, shown * 0.14f));
    }
}

static void FlyOrbs(Sim& sim, float dt) {
    std::vector<PowerWork::Orb>& orbs = sim.powers.work->orbs;
    for (size_t i = orbs.size(); i-- > 0;) {
        PowerWork::Orb& orb = orbs[i];
        orb.t += dt;
        const float b = std::min(orb.t / orb.dur, 1.0f);
        const float e = b * b * (3 - 2 * b);
        const Vec3 to = sim.kaiju.Chest();
        const Vec3 over = (orb.from + to) / 2.0f + Vec3(0, 12 + 0.15f * glm::distance(orb.from, to), 0);
        const Vec3 p = (1 - e) * (1 - e) * orb.from + 2 * e * (1 - e) * over + e * e * to;
        if (orb.node) {
            orb.node->SetPosition(p);
            orb.node->SetLocalScale(1.5f + 0.25f * std::sin(30 * orb.t));
        }
        const float vx = 2 * R::Value() - 1;
        const float vy = 2 * R::Value() - 1;
        const float vz = 2 * R::Value() - 1;
        sim.fx.fire->Spawn(p, {vx, vy, vz}, 2.2f, 0.35f, Tint(orb.type), {.grow = -2, .alpha = 0.9f, .drag = 1});
        if (b < 1) continue;
        const PU type = orb.type;
        if (orb.node) orb.node->Destroy();
        orbs.erase(orbs.begin() + static_cast<std::ptrdiff_t>(i));
        sim.powers.Grant(type);
    }
}

void Powers::UpdatePowerups(float dt) {
    if (sim.G.state == GS::Play)
        for (float& left : powerT) left = std::max(0.0f, left - dt);
    GlowSources(sim);

    if (sim.city.def.endless && !sim.city.def.duel && sources.size() <= 1) {
        puRespawn -= dt;
        if (puRespawn <= 0) {
            puRespawn = 20;
            SpawnSource(7);
        }
    }
    for (size_t i = sources.size(); i-- > 0;) {
        PowerSource& s = *sources[i];
        const bool carved = s.host->vox && s.host->vox->solid < 0.9f;
        if (!Wreck::InPlace(s.host) || carved) {
            Release(s);
        } else {
            PlaceSource(s);
        }
    }
    FlyOrbs(sim, dt);
}

void Powers::Grant(PU p) {
    if (sim.G.state != GS::Play || !sim.M.alive) return;
    const int i = static_cast<int>(p);
    powerT[i] = PU_TIME[i];
    if (p == PU::Overcharge) sim.M.energy = 100;
    if (p == PU::Armour) sim.kaiju.Heal(35);
    const Vec3 at(sim.M.pos.x, 0.6f, sim.M.pos.z);
    sim.fx.Ring(at, 22 * sim.M.S, Tint(p));
    sim.fx.Ring(at, 14 * sim.M.S, Color(1, 1, 1));
    const bool own = sim.sound.HasSfx("powerup");
    if (own) sim.sound.Sfx("powerup", 1);
    sim.sound.Sfx("roar", own ? 0.4f : 0.7f);
    sim.kaiju.Roar(0.8f, 1.4f);
    sim.AddShake(0.25f, sim.M.pos);
    Log::Info(Format("[power] {0} at {1}", PU_NAME[i], Sim::Clock(sim.G.t)));
    sim.OnPower(p);
}

// The footfall of a fast kaiju throws what stands around it.
void Powers::QuakeStep(const Vec3& p) {
    sim.props.PropsNear(p, 7 * sim.M.S, [&](Prop* prop) {
        if (prop->k != PKind::car && prop->k != PKind::bus) return;
        const float dx = prop->pos.x - p.x, dz = prop->pos.z - p.z;
        const float d = std::max(1.0f, M3::Hypot(dx, dz));
        sim.props.PropFling(prop, 9 * dx / d, 7, 9 * dz / d, 6);
    });
    sim.wreck.FragsNear(p, 6 * sim.M.S, 6, 6);
    sim.fx.DustBurst({p.x, 0.5f, p.z}, 4 * sim.M.S, 6);
}

}  // namespace vantorel
