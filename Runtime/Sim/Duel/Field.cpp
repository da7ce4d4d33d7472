// The wall of light around an arena.
#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Globals.h"
#include "Engine/MeshRenderer.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

struct DuelState::Field {
    Vec3 hitP{0};                    // where the kaiju last touched it
    float hitAt = -100, saidAt = 0;  // when, and when that was last heard
    MaterialRef material;
};

namespace {

constexpr float OUT = 6, HIGH = 140, SEGMENT = 10, SEA_Y = -0.7f;
const PropertyId KaijuId = "_FieldKaiju", HitId = "_FieldHit";

struct FieldStyle {
    float pattern;
    Color a, b;
    float cell, speed;
};

// One for each region.
constexpr std::array<FieldStyle, 6> STYLES = {{
    {0, {0.25f, 0.85f, 1, 1}, {0.5f, 0.6f, 1, 1}, 16, 1.0f},
    {2, {0.2f, 1, 0.75f, 1}, {0.3f, 0.6f, 1, 1}, 20, 0.8f},
    {1, {1, 0.3f, 0.7f, 1}, {0.7f, 0.35f, 1, 1}, 18, 1.0f},
    {0, {0.35f, 0.5f, 1, 1}, {0.65f, 0.9f, 1, 1}, 22, 0.6f},
    {3, {0.3f, 1, 0.55f, 1}, {0.2f, 0.8f, 1, 1}, 12, 1.2f},
    {1, {1, 0.25f, 0.6f, 1}, {0.3f, 0.9f, 1, 1}, 14, 1.4f},
}};

MaterialRef Styled(const ShaderRef& shader, int region) {
    const FieldStyle& style = STYLES[std::clamp(region, 0, static_cast<int>(STYLES.size()) - 1)];
    MaterialRef material = Material::Make(shader, "arena field");
    material->Set("_ColA", ToLinear(style.a));
    material->Set("_ColB", ToLinear(style.b));
    material->Set("_Pattern", style.pattern);
    material->Set("_Cell", style.cell);
    material->Set("_Speed", style.speed);
    material->Set("_H", HIGH);
    material->Set("_I", 1);
    return material;
}

MeshRef Wall(const City& city) {
    const float x0 = city.bx0 - OUT, x1 = city.bx1 + OUT, z0 = city.bz0 - OUT, z1 = city.bz1 + OUT;
    const std::array<Vec2, 5> corners = {{{x0, z1}, {x0, z0}, {x1, z0}, {x1, z1}, {x0, z1}}};
    std::vector<Vec3> positions;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> indices;
    float along = 0;
    for (size_t side = 0; side + 1 < corners.size(); side++) {
        const float length = glm::distance(corners[side], corners[side + 1]);
        const int n = std::max(1, static_cast<int>(std::ceil(length / SEGMENT)));
        for (int k = 0; k <= n; k++) {
            const float t = static_cast<float>(k) / static_cast<float>(n);
            const Vec2 at = glm::mix(corners[side], corners[side + 1], t);
            const float foot = std::max(W::GroundY(at.x, at.y), SEA_Y) - 0.4f;
            const auto b = static_cast<uint32_t>(positions.size());
            for (float high : {0.0f, HIGH}) {
                positions.push_back({at.x, foot + high, at.y});
                uvs.push_back({along + length * t, high});
            }
            if (k < n) indices.insert(indices.end(), {b, b + 3, b + 1, b, b + 2, b + 3});
        }
        along += length;
    }
    MeshRef mesh = Mesh::Make("arena field");
    mesh->SetPositions(positions);
    mesh->SetUv(uvs);
    mesh->SetIndices(indices);
    mesh->RecalculateBounds();
    return mesh;
}

}  // namespace

void SimDuel::InitField() {
    if (sim.city.def.arena <= 0) return;
    const ShaderRef shader = Mats::Find("Vantorel/Field");
    if (!shader) return;
    field = std::make_shared<Field>();
    field->material = Styled(shader, sim.city.def.region);
    auto& renderer = Node::Make("Arena field", sim.root.Get()).Add<MeshRenderer>(Wall(sim.city), field->material);
    renderer.shadows = ShadowMode::Off;
    renderer.receiveShadows = false;
}

void SimDuel::UpdateField() {
    if (!field) return;
    const bool seen = sim.kaiju.monster && sim.kaiju.monster->Active();
    Globals::Set(KaijuId, Vec4(sim.M.pos.x, sim.M.y + 14 * sim.M.S, sim.M.pos.z, seen ? sim.M.S : 0.01f));
    Globals::Set(HitId, Vec4(field->hitP, field->hitAt));
    // It goes when the time is up, or it would run through the one who celebrates there.
    constexpr float FADE = 0.8f;  // seconds
    const float over = static_cast<float>(Clock::Real()) - sim.G.overAt;
    field->material->Set("_I", sim.G.state == GS::Over ? std::max(0.0f, 1 - over / FADE) : 1);
}

void SimDuel::FieldTouch(float ox, float oz) {
    if (!field || sim.G.state != GS::Play) return;
    const auto beyond = [](float o) { return o > 0 ? OUT : o < 0 ? -OUT : 0; };
    const Vec3 at(sim.M.pos.x + beyond(ox), sim.M.y + 14 * sim.M.S, sim.M.pos.z + beyond(oz));
    const auto now = static_cast<float>(Clock::Real());  // the shader's clock
    if (now - field->hitAt > 0.5f || glm::distance(at, field->hitP) > 20) {
        field->hitP = at;
        field->hitAt = now;
    }
    if (now - field->saidAt > 0.9f) {
        field->saidAt = now;
        sim.sound.Sfx("field", 0.55f, at);
    }
}

}  // namespace vantorel
