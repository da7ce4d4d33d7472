// The smoke and the flames behind rockets, and the blasts in which they end.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Platform.h"
#include "Runtime/App/R.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"

namespace vantorel {

namespace {

using Trail = GearState::Trail;

constexpr float SMOKE_LIFE = 1.8f, FLAME_LIFE = 0.12f, FLASH_T = 0.24f;  // seconds
constexpr std::array<float, 3> BLAST_T{0, 0.09f, 0.38f};                 // the stages of a blast
const Color SmokeCol = Col::Hex("#ebe7e0"), SmokeOld = Col::Hex("#a9a49b");
const Color FlameHot = Col::Hex("#fff1b8"), FlameCool = Col::Hex("#ff7a22");

int Many(int phone, int desk) { return Platform::IsMobile ? phone : desk; }
Vec3 Turn(float share) { return {std::cos(M3::TAU * share), 0, std::sin(M3::TAU * share)}; }
Color Faded(const Color& c, float alpha) { return {c.r, c.g, c.b, alpha}; }

void MakeMeshes(Sim& sim) {
    GearWork::Smoke& smoke = sim.gear.work->smoke;
    if (smoke.trailRoot) return;
    Node& root = Node::Make("rocket trails", sim.root.Get());
    smoke.trailRoot = &root;
    auto show = [&](const char* name, const char* what, bool additive) {
        MeshRef mesh = Mesh::Make(what);
        mesh->bounds = {Vec3(0), Vec3(100000)};
        MeshRenderer& renderer =
            Node::Make(name, &root)
                .Add<MeshRenderer>(mesh, Fx::UnlitMat(what, {1, 1, 1, 1},
                                                      {.additive = additive, .vertexColors = true, .fog = !additive}));
        renderer.shadows = ShadowMode::Off;
        renderer.receiveShadows = false;
        return mesh;
    };
    smoke.smokeMesh = show("smoke", "rocket smoke", false);
    smoke.flameMesh = show("flame", "rocket flame", true);
}

// One column of a ribbon: soft at both sides, and always turned to the eye.
void Column(GearWork::Smoke& out, const Trail& trail, std::size_t i, const Vec3& eye, float half, const Color& colour,
            float alpha, bool joined) {
    const Vec3& p = trail.p[i];
    const Vec3 along = trail.p[std::min(i + 1, trail.p.size() - 1)] - trail.p[i > 0 ? i - 1 : 0];
    const Vec3 side = Normalized(glm::cross(along, eye - p)) * half;
    const auto at = static_cast<uint32_t>(out.tv.size());
    out.tv.insert(out.tv.end(), {p - side, p, p + side});
    out.tc.insert(out.tc.end(), {Faded(colour, 0), Faded(colour, alpha), Faded(colour, 0)});
    if (!joined) return;
    const uint32_t l0 = at - 3, c0 = at - 2, r0 = at - 1, l1 = at, c1 = at + 1, r1 = at + 2;
    out.ti.insert(out.ti.end(), {l0, c0, l1, l1, c0, c1, c0, r0, c1, c1, r0, r1});
}

void Glow(GearWork::Smoke& out, const Vec3& p, const Vec3& eye, float radius, const Color& colour) {
    constexpr uint32_t RIM = 8;
    const Vec3 view = Normalized(eye - p);
    Vec3 x = Normalized(glm::cross(view, Vec3(1, 0, 0)));
    if (x == Vec3(0)) x = Normalized(glm::cross(view, Vec3(0, 1, 0)));
    const Vec3 y = glm::cross(view, x);
    const auto middle = static_cast<uint32_t>(out.tv.size());
    out.tv.push_back(p);
    out.tc.push_back(Faded(colour, 1));
    for (uint32_t k = 0; k < RIM; k++) {
        const float a = static_cast<float>(k) * M3::PI / 4;
        out.tv.push_back(p + (x * std::cos(a) + y * std::sin(a)) * radius);
        out.tc.push_back({0, 0, 0, 0});
        out.ti.insert(out.ti.end(), {middle, middle + 1 + k, middle + 1 + (k + 1) % RIM});
    }
}

void Fill(GearWork::Smoke& from, Mesh& mesh) {
    mesh.SetPositions(from.tv);
    mesh.SetColors(from.tc);
    mesh.SetIndices(from.ti);
    from.tv.clear();
    from.tc.clear();
    from.ti.clear();
}

void DrawTrails(Sim& sim) {
    GearWork::Smoke& smoke = sim.gear.work->smoke;
    if (!smoke.trailRoot) return;
    const bool nothing = smoke.trails.empty() && smoke.flashes.empty();
    if (nothing && smoke.smokeMesh->VertexCount() + smoke.flameMesh->VertexCount() == 0) return;
    const Vec3 eye = sim.camera ? sim.camera->GetNode().Position() : sim.cam.cur;
    auto share = [&](const Trail& trail, std::size_t i, float life) {
        return std::clamp((smoke.trailClock - trail.t[i]) / life, 0.0f, 1.0f);
    };

    for (const auto& trail : smoke.trails) {
        if (trail->p.size() < 2) continue;
        for (std::size_t i = 0; i < trail->p.size(); i++) {
            const float u = share(*trail, i, SMOKE_LIFE);
            const float fresh = std::clamp(12 * u * SMOKE_LIFE, 0.0f, 1.0f);
            Column(smoke, *trail, i, eye, (1.3f * std::sqrt(u) + 0.35f) * trail->w, Col::Lerp(SmokeCol, SmokeOld, u),
                   0.8f * (1 - u) * (1 - u) * fresh, i > 0);
        }
    }
    Fill(smoke, *smoke.smokeMesh);

    for (const auto& trail : smoke.trails) {
        const std::size_t n = trail->p.size();
        if (trail->open && n >= 2) {
            std::size_t first = n - 1;
            while (first > 0 && smoke.trailClock - trail->t[first - 1] < FLAME_LIFE) first--;
            for (std::size_t i = first; i < n; i++) {
                const float u = share(*trail, i, FLAME_LIFE);
                const Color colour = Col::Mul(Col::Lerp(FlameHot, FlameCool, u), 1 - u);
                Column(smoke, *trail, i, eye, (0.32f - 0.2f * u) * trail->w, colour, 1, i > first);
                smoke.tc[smoke.tc.size() - 3] = smoke.tc.back() = {0, 0, 0, 0};
            }
        }
        if (trail->open) Glow(smoke, trail->head, eye, 0.7f * trail->w, Col::Mul(FlameHot, 1.6f));
        if (trail->flash > 0)
            Glow(smoke, n > 0 ? trail->p[0] : trail->head, eye, 1.6f * trail->w * trail->flash,
                 Col::Mul(FlameHot, 2.2f * trail->flash));
    }
    for (const GearWork::BlastFlash& flash : smoke.flashes) {
        const float m = std::clamp(flash.t / FLASH_T, 0.0f, 1.0f), left = 1 - m;
        Glow(smoke, flash.p, eye, flash.r * (1.1f * std::sqrt(m) + 0.7f),
             Col::Mul(Col::Lerp(FlameHot, FlameCool, m), 2.6f * left * left));
        const float white = 3.5f * left * left * left;
        Glow(smoke, flash.p, eye, flash.r * 0.35f * (1 + m), {white, white, white});
    }
    Fill(smoke, *smoke.flameMesh);
}

// Fire and smoke at once, then smoke that rises.
void Burst(Sim& sim, const Vec3& p, float r) {
    const float s = r / 6;
    for (int i = Many(8, 12); i > 0; i--) {
        const float a1 = R::Value();
        const float a2 = R::Value();
        const float a3 = R::Value();
        const float a4 = R::Value();
        const float a5 = R::Value();
        const float a6 = R::Value();
        const Vec3 d = Normalized(Turn(a1) + Vec3(0, 1.05f * a2 - 0.15f, 0));
        const Vec3 at = p + d * (0.2f * r), v = d * (s * (6 * a3 + 7)) + Vec3(0, 3, 0);
        sim.fx.Puff(at.x, at.y, at.z, v.x, v.y, v.z, r * (0.35f + 0.25f * a4), 1.6f + a5, C::smokePuff,
                    {.c1 = C::smoke, .drag = 2.4f, .lift = 1.8f, .heat = 3 + 1.6f * a6, .grow = 0.28f, .spin = 0.6f});
    }
    for (int i = Many(14, 24); i > 0; i--) {
        const float b1 = R::Value();
        const float b2 = R::Value();
        const float b3 = R::Value();
        const float b4 = R::Value();
        const float b5 = R::Value();
        const float b6 = R::Value();
        const Color& colour = R::Chance(0.5f) ? C::flash : C::fire1;
        const Vec3 v = Normalized({2 * b1 - 1, 1.15f * b2 + 0.15f, 2 * b3 - 1}) * (s * (18 * b4 + 14));
        sim.fx.fire->Spawn(p, v, (0.6f * s + 0.4f) * (b5 + 1), 0.35f * (b6 + 1), colour,
                           {.grow = 0.4f, .drag = 1.2f, .gravity = 18});
    }
    if (p.y < 7 * sim.M.S) sim.fx.Ring({p.x, 0, p.z}, 2.6f * r, Col::Hex("#ffd9a8"));
    sim.fx.SpawnBits(p, Many(5, 8), C::dustDark, r + 12);
    sim.AddShake(0.012f * r + 0.05f, p);
}

void Roll(Sim& sim, const Vec3& p, float r) {
    const float s = r / 6;
    for (int i = Many(6, 9); i > 0; i--) {
        const float c1 = R::Value();
        const float c2 = R::Value();
        const float c3 = R::Value();
        const float c4 = R::Value();
        const float c5 = R::Value();
        const float c6 = R::Value();
        const float c7 = R::Value();
        const Vec3 d = Turn(c1), at = p + d * (0.3f * r) + Vec3(0, 0.4f * r + r * (0.4f * c3 - 0.1f), 0);
        const float v = s * (4 * c2 + 2);
        sim.fx.Puff(at.x, at.y, at.z, v * d.x, s * (4 * c4 + 6), v * d.z, r * (0.4f + 0.25f * c5), 2.4f + c6,
                    C::smokePuff,
                    {.c1 = C::smoke, .drag = 1.4f, .lift = 2.2f, .heat = 1.8f + c7, .grow = 0.18f, .spin = 0.5f});
    }
}

void Linger(Sim& sim, const Vec3& p, float r) {
    const float s = r / 6;
    for (int i = Many(4, 6); i > 0; i--) {
        const float e1 = R::Value();
        const float e2 = R::Value();
        const float e3 = R::Value();
        const float e4 = R::Value();
        const float e5 = R::Value();
        const float e6 = R::Value();
        const float e7 = R::Value();
        const float e8 = R::Value();
        const float e9 = R::Value();
        const Vec3 at = p + Vec3(0, 0.7f * r, 0) + Vec3(0.6f * e1 - 0.3f, 0.5f * e2, 0.6f * e3 - 0.3f) * r;
        sim.fx.Puff(at.x, at.y, at.z, 4 * e4 - 2, s * (4 * e5 + 4), 4 * e6 - 2, r * (0.45f + 0.3f * e7),
                    3.5f + 1.5f * e8, Col::OffsetHSL(C::smokePuff, 0, 0, 0.07f * e9 - 0.1f),
                    {.c1 = C::smokeFar, .drag = 0.9f, .lift = 2.6f, .heat = 0.2f, .grow = 0.22f, .spin = 0.4f});
    }
}

void UpdateBlasts(Sim& sim, float dt) {
    GearWork::Smoke& smoke = sim.gear.work->smoke;
    constexpr std::array STAGES{Burst, Roll, Linger};
    for (std::size_t i = smoke.blasts.size(); i-- > 0;) {
        GearWork::Blast& blast = smoke.blasts[i];
        blast.t += dt;
        while (blast.stage < 3 && BLAST_T[blast.stage] <= blast.t) STAGES[blast.stage++](sim, blast.p, blast.r);
        if (blast.stage >= 3) smoke.blasts.erase(smoke.blasts.begin() + static_cast<std::ptrdiff_t>(i));
    }
    std::erase_if(smoke.flashes, [&](GearWork::BlastFlash& flash) { return (flash.t += dt) > FLASH_T; });
}

}  // namespace

std::shared_ptr<Trail> Gear::NewTrail(float w, const Vec3& at) {
    MakeMeshes(sim);
    auto trail = std::make_shared<Trail>();
    trail->p.reserve(128);
    trail->t.reserve(128);
    trail->w = w;
    trail->head = at;
    work->smoke.trails.push_back(trail);
    return trail;
}

void Gear::RocketBlast(const Vec3& p, float r) {
    MakeMeshes(sim);
    work->smoke.blasts.push_back({p, r});
    work->smoke.flashes.push_back({p, r});
}

void Gear::UpdateTrails(float dt) {
    GearWork::Smoke& smoke = work->smoke;
    smoke.trailClock += dt;
    UpdateBlasts(sim, dt);
    for (const auto& trail : smoke.trails) {
        trail->flash = std::max(0.0f, trail->flash - 9 * dt);
        std::size_t old = 0;
        while (old < trail->t.size() && smoke.trailClock - trail->t[old] > SMOKE_LIFE) old++;
        trail->p.erase(trail->p.begin(), trail->p.begin() + static_cast<std::ptrdiff_t>(old));
        trail->t.erase(trail->t.begin(), trail->t.begin() + static_cast<std::ptrdiff_t>(old));
        for (std::size_t i = 0; i < trail->p.size(); i++)
            trail->p[i].y +=
                dt * 2.4f * std::max(1.0f, sim.M.S) * std::clamp(2 * (smoke.trailClock - trail->t[i]), 0.0f, 1.0f);
    }
    std::erase_if(smoke.trails, [](const auto& trail) { return trail->p.empty() && !trail->open; });
    DrawTrails(sim);
}

void Gear::ClearTrails() {
    GearWork::Smoke& smoke = work->smoke;
    smoke.trails.clear();
    smoke.blasts.clear();
    smoke.flashes.clear();
    DrawTrails(sim);
}

}  // namespace vantorel
