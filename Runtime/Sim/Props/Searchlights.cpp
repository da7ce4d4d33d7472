// The searchlights: trailers whose lamps sweep the sky and follow the kaiju, and the beams that they and helicopters
// throw at night.
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Clock.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using Lights = PropState::PropWork::SearchWork;

struct PropState::PropWork::SearchWork {
    static constexpr int BEAMS = 16;

    struct Source {
        Vec3 from{0}, dir{0};
        float length = 0, r0 = 0, r1 = 0;  // metres; the radius at the lamp and at the end
        float strength = 0, fall = 1;
        bool locked = false;  // on the kaiju
        int id = 0;           // stays with the lamp
    };

    std::vector<Prop*> props;
    BatchRef turrets, drums, lenses, beams;
    std::array<Source, BEAMS> sources;  // of this step
    int lit = 0;                        // how many there are
    std::vector<Unit*> helicopters;     // in play, the nearest first
    int spot = -1;                      // the source that lights the kaiju
    float spotFade = 0;

    std::span<const Source> Lit() const { return std::span(sources).first(lit); }
};

namespace {

constexpr float SPOT = 2.2f * M3::PI;  // light on the kaiju
constexpr float HEAD = 26;             // the height at which they aim, in sizes of the kaiju

using Source = Lights::Source;

Geo TurretGeo() {
    static const Color STEEL = Col::Hex("#3a3d33");
    const Geo arm = Shapes::Box(0.16f, 1.3f, 0.36f);
    Geo g;
    g.Merge(Shapes::Cylinder(0.9f, 0.9f, 0.24f, 10), Shapes::TRS(0, 0.12f, 0), STEEL);
    for (float x : {-1.1f, 1.1f}) g.Merge(arm, Shapes::TRS(x, 0.75f, 0), STEEL);
    return g;
}

Geo DrumGeo() {
    static const Color OLIVE = Col::Hex("#4a5036"), DARK = Col::Hex("#2c2f27");
    const Geo tube = Shapes::Cylinder(1, 1, 1, 10);
    Geo g;
    const auto ring = [&](float z, float radius, float length, const Color& col) {
        g.Merge(tube, Shapes::TRS(0, 0, z, radius, length, radius, M3::PI / 2), col);
    };
    ring(-0.15f, 0.95f, 1.5f, OLIVE);
    ring(0.62f, 1.04f, 0.14f, DARK);
    ring(-0.95f, 0.6f, 0.3f, DARK);
    return g;
}

// How far the lamps are on, 0 to 1.
float Lamplight() { return M3::Clamp((Tod::Now().lamps - 0.45f) / 0.95f, 0, 1); }

float Now() { return static_cast<float>(std::fmod(Clock::GameTime, 10000)); }

float Away(const Sim& sim, const Prop& p) { return M3::GroundDistance(p.pos, sim.M.pos); }

bool Hunting(const Sim& sim) { return sim.G.state == GS::Play && sim.M.alive; }

// The two nearest that have the kaiju's head in reach; not those that would shine at the player from behind it.
void ChooseHunters(const Sim& sim, const Lights& lights) {
    for (const Prop* p : lights.props) p->sl->track = false;
    if (!Hunting(sim)) return;
    const Vec3 eye = sim.camera->GetNode().Position();
    const Vec2 view(sim.M.pos.x - eye.x, sim.M.pos.z - eye.z);
    const float far = std::max(glm::length(view), 0.001f);
    for (int i = 0; i < 2; i++) {
        const Prop* best = nullptr;
        for (const Prop* p : lights.props) {
            const float away = Away(sim, *p);
            if (p->st != PSt::ok || p->sl->track || away >= (HEAD * sim.M.S - 2.4f) / 0.27f) continue;
            const Vec2 to(p->pos.x - sim.M.pos.x, p->pos.z - sim.M.pos.z);
            if (glm::dot(view, to) / far <= -0.35f * away) continue;
            if (!best || away < Away(sim, *best)) best = p;
        }
        if (best) best->sl->track = true;
    }
}

Vec3 Pivot(const Prop& p) { return p.pos + Vec3(0.5f * std::sin(p.yaw), 2.4f, 0.5f * std::cos(p.yaw)); }

// Turns the lamp on towards the kaiju's head, or along its sweep over the sky.
void Aim(const Sim& sim, const Prop& p, const Vec3& chest, float dt) {
    SLState& s = *p.sl;
    const float t = Now(), S = sim.M.S;
    Vec3 wanted;
    if (s.track) {
        const Vec3 sway(std::sin(1.3f * t + s.ph), std::sin(1.7f * t + s.ph), std::cos(1.1f * t + s.ph));
        wanted = Normalized(Vec3(chest.x, HEAD * S, chest.z) + 2 * S * sway - Pivot(p));
    } else {
        const float yaw = p.yaw + 0.8f * std::sin(0.21f * t + s.ph);
        const float up = 0.95f + 0.28f * std::sin(0.29f * t + 1.7f * s.ph);
        wanted = {std::sin(yaw) * std::cos(up), std::sin(up), std::cos(yaw) * std::cos(up)};
    }
    s.aim = Normalized(s.aim + (wanted - s.aim) * M3::Damp(s.track ? 2.4f : 1.2f, dt));
    if (s.aim.y < 0.04f) s.aim = Normalized({s.aim.x, 0.04f, s.aim.z});
    s.yaw = std::atan2(s.aim.x, s.aim.z);
    s.pitch = std::asin(s.aim.y);
}

Source BeamOf(const Sim& sim, const Prop& p, const Vec3& chest, float on) {
    const SLState& s = *p.sl;
    const Vec3 pivot = Pivot(p);
    Source beam{.from = pivot + 0.8f * s.aim, .dir = s.aim, .r0 = 0.7f, .locked = s.track};
    if (s.track) {
        const float S = sim.M.S;
        beam.length = std::max(8.0f, glm::distance(Vec3(chest.x, HEAD * S, chest.z), pivot) - 2 * S);
        beam.r1 = std::max(2 * S, 0.025f * beam.length);
        beam.strength = 0.18f * on;
        beam.fall = 0.75f;
    } else {
        beam.length = 520;
        beam.r1 = 11.44f;
        beam.strength = 0.13f * on;
    }
    return beam;
}

void Write(InstanceBatch<InstData>& batch, int i, const Mat4& pose) {
    batch.data[i].SetMatrix(pose);
    batch.Mark(i);
}

void Show(Lights& lights, int i, const Vec3& eye, float on) {
    static const Color OFF = Col::Hex("#3a3e44"), ON = {2.6f, 2.4f, 2.1f, 1};
    const Prop& p = *lights.props[i];
    const SLState& s = *p.sl;
    const Mat4 turret = TRS(p.pos, p.q, p.s) * TRS({0, 1.2f, 0.5f}, M3::EulerYXZ(0, s.yaw - p.yaw, 0));
    const Mat4 drum = turret * TRS({0, 1.2f, 0}, M3::EulerYXZ(-s.pitch, 0, 0));
    Write(*lights.turrets, i, turret);
    Write(*lights.drums, i, drum);
    // Next to the eye it would blind.
    const float away = glm::distance(TransformPoint(drum, {0, 0, 0.7f}), eye);
    const Color glow = Col::Mul(ON, 0.1f + 0.9f * M3::SmoothStep(3, 40, away));
    lights.lenses->data[i].SetColor(Col::Lerp(OFF, glow, p.st == PSt::ok ? on : 0), 1);
    Write(*lights.lenses, i, drum);
}

// The three helicopters next to the kaiju look for it, too.
void AddHelicopters(const Sim& sim, Lights& lights, const Vec3& chest, float on, float dt) {
    lights.helicopters.clear();
    for (const auto& u : sim.army.units)
        if (u->alive && Army::IsRotor(u->type)) lights.helicopters.push_back(u.get());
    const auto away = [&](const Unit* u) { return glm::distance(u->pos, sim.M.pos); };
    std::ranges::sort(lights.helicopters, {}, away);
    const float t = Now(), S = sim.M.S;
    const size_t most = std::min({lights.helicopters.size(), size_t{3}, size_t(Lights::BEAMS - lights.lit)});
    for (Unit* u : std::span(lights.helicopters).first(most)) {
        const Vec3 from = u->mesh->PointToWorld({0, -0.9f, 3.4f});
        const Vec3 sway(2.4f * std::sin(2.1f * t + 5 * u->orbit), 2 * std::sin(1.6f * t + u->t),
                        2.4f * std::cos(1.8f * t + 3 * u->orbit));
        const Vec3 wanted = Normalized(chest + S * sway - from);
        if (!u->hasBeam) u->beam = wanted;
        u->hasBeam = true;
        u->beam = Normalized(u->beam + (wanted - u->beam) * M3::Damp(3, dt));
        const float length = std::max(6.0f, glm::distance(from, chest) - 2.5f * S);
        lights.sources[lights.lit++] = {.from = from,
                                        .dir = u->beam,
                                        .length = length,
                                        .r0 = 0.35f,
                                        .r1 = std::max(3 * S, 0.05f * length),
                                        .strength = 0.2f * on,
                                        .fall = 0.75f,
                                        .locked = Hunting(sim),
                                        .id = 1000 + u->id};
    }
}

void ShowBeams(Lights& lights, const Vec3& eye) {
    static const Color WHITE = Col::Hex("#fff0d6");
    for (int i = 0; i < lights.lit; i++) {
        const Source& s = lights.sources[i];
        // It fades as the eye enters it.
        const float along = M3::Clamp(glm::dot(eye - s.from, s.dir), 0, s.length);
        const float radius = M3::Lerp(s.r0, s.r1, along / s.length);
        const float near = M3::SmoothStep(1, 8, glm::distance(eye, s.from + along * s.dir) - radius);
        InstData& beam = lights.beams->data[i];
        beam.Set(s.from, M3::FromTo({0, 1, 0}, s.dir), {1, s.length, 1});
        beam.SetColor(WHITE, s.strength * near);
        beam.extra = {s.r0, s.r1, s.fall, 0};
    }
    lights.beams->count = lights.lit;
    lights.beams->MarkAll();
}

// The nearest source that is on the kaiju, but the one before for as long as it is hardly farther.
int ChooseSpot(const Lights& lights, const Vec3& chest) {
    const Source *nearest = nullptr, *held = nullptr;
    const auto away = [&](const Source* s) { return glm::distance(s->from, chest); };
    for (const Source& s : lights.Lit()) {
        if (!s.locked) continue;
        if (!nearest || away(&s) < away(nearest)) nearest = &s;
        if (s.id == lights.spot) held = &s;
    }
    if (held && away(held) <= 1.25f * away(nearest)) return held->id;
    return nearest ? nearest->id : -1;
}

// Lights the kaiju itself. One source fades out before the next fades in.
void Shine(Sim& sim, Lights& lights, const Vec3& chest, const Vec3& eye, float on, float dt) {
    const int choice = ChooseSpot(lights, chest);
    if (choice == lights.spot) {
        lights.spotFade = std::min(lights.spotFade + 4 * dt, 1.0f);
    } else {
        lights.spotFade = std::max(lights.spotFade - 5 * dt, 0.0f);
        if (lights.spotFade == 0) lights.spot = choice;
    }
    SpotL& spot = sim.fx.spots[0];
    const auto shining = lights.Lit();
    const auto source = std::ranges::find(shining, lights.spot, &Source::id);
    if (source == shining.end()) {
        lights.spot = -1;
        spot.intensity = std::max(spot.intensity - SPOT * 5 * dt, 0.0f);
        return;
    }
    const float away = glm::distance(source->from, chest), S = sim.M.S;
    spot.pos = source->from;
    spot.target = chest;
    spot.angle = M3::Clamp(std::atan(9 * S / away), 0.04f, 0.5f);
    spot.distance = away + 14 * S;
    spot.intensity = M3::SmoothStep(10, 35, glm::distance(source->from, eye)) * on * SPOT * lights.spotFade;
}

}  // namespace

void InitSearchlights(Sim& sim) {
    auto lights = std::make_shared<Lights>();
    for (const auto& p : sim.props.props) {
        if (p->k != PKind::searchlight) continue;
        p->sl = std::make_unique<SLState>();
        p->sl->aim = Normalized({std::sin(p->yaw), 0.5f, std::cos(p->yaw)});
        p->sl->yaw = p->yaw;
        p->sl->pitch = 0.46f;
        p->sl->ph = 100 * R::Value();
        lights->props.push_back(p.get());
    }
    const int n = static_cast<int>(lights->props.size());
    const auto batch = [](const MeshRef& mesh, const MaterialRef& mat, int count, bool solid) {
        auto made = std::make_shared<InstanceBatch<InstData>>(mesh, mat, count, solid, solid);
        made->group = BatchGroup::Props;
        made->count = count;
        for (InstData& record : made->data) record.SetColor({1, 1, 1}, 1);
        return made;
    };
    const MaterialRef& steel = sim.props.work->propMat;
    lights->turrets = batch(Mats::Mesh("sl_turret", TurretGeo), steel, n, true);
    lights->drums = batch(Mats::Mesh("sl_drum", DrumGeo), steel, n, true);

    MaterialRef lens = Fx::UnlitMat("lens", {1, 1, 1, 1}, {.instanced = true});
    lens->Keyword("CUTAWAY");
    lens->Set("_ZWrite", 1.0f);
    lens->Set("_Cull", 2.0f);
    lens->queue = 2001;
    const auto disc = [] { return Shapes::Circle(0.86f, 20).Translate(0, 0, 0.7f); };
    lights->lenses = batch(Mats::Mesh("sl_lens", disc), lens, n, false);

    const auto tube = [] { return Shapes::Cylinder(1, 1, 1, 24, 1, true).Translate(0, 0.5f, 0); };
    const MaterialRef air = Material::Make(Mats::Find("Vantorel/Beam"), "beam");
    lights->beams = batch(Mats::Mesh("slbeam", tube), air, Lights::BEAMS, false);
    lights->beams->count = 0;
    sim.props.work->search = std::move(lights);
}

void Props::UpdateSearchlights(float dt) {
    Lights& lights = *work->search;
    const Vec3 chest = sim.kaiju.Chest(), eye = sim.camera->GetNode().Position();
    const float on = Lamplight();
    lights.lit = 0;
    ChooseHunters(sim, lights);
    for (int i = 0; i < static_cast<int>(lights.props.size()); i++) {
        const Prop& p = *lights.props[i];
        if (p.st == PSt::ok) {
            Aim(sim, p, chest, dt);
            if (on > 0 && lights.lit < Lights::BEAMS) {
                Source& beam = lights.sources[lights.lit++] = BeamOf(sim, p, chest, on);
                beam.id = i;
            }
        }
        Show(lights, i, eye, on);
    }
    if (on > 0) AddHelicopters(sim, lights, chest, on, dt);
    ShowBeams(lights, eye);
    Shine(sim, lights, chest, eye, on, dt);
}

void DrawSearchlights(Sim& sim) {
    const Lights& lights = *sim.props.work->search;
    for (const BatchRef& batch : {lights.turrets, lights.drums, lights.lenses, lights.beams}) batch->Draw();
}

}  // namespace vantorel
