#include "Runtime/Sim/Bosses/Rails.h"

#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Bosses/BossWork.h"

namespace vantorel {

namespace {

constexpr float CORNER = 22;  // radius
constexpr float ARC = CORNER * M3::PI / 2;

// A straight from `from` along `dir`, then a corner around `centre` that begins at the angle.
struct Side {
    Vec3 from, dir;
    float length;
    Vec3 centre;
    float angle;
};
constexpr Side SIDES[] = {
    {{-128, 0, 148}, {1, 0, 0}, 256, {128, 0, 126}, M3::PI / 2},
    {{150, 0, 126}, {0, 0, -1}, 254, {128, 0, -128}, 0},
    {{128, 0, -150}, {-1, 0, 0}, 256, {-128, 0, -128}, -M3::PI / 2},
    {{-150, 0, -128}, {0, 0, 1}, 254, {-128, 0, 126}, M3::PI},
};

}  // namespace

Vec3 RailPoint(float s, Vec3& dir) {
    float u = M3::Clamp(s - std::floor(s / RAIL_LENGTH) * RAIL_LENGTH, 0, RAIL_LENGTH);
    for (const Side& side : SIDES) {
        if (u <= side.length) {
            dir = side.dir;
            return side.from + u * side.dir;
        }
        u -= side.length;
        if (u <= ARC) {
            const float a = side.angle - u / CORNER;
            dir = {std::sin(a), 0, -std::cos(a)};
            return side.centre + CORNER * Vec3(std::cos(a), 0, std::sin(a));
        }
        u -= ARC;
    }
    dir = SIDES[0].dir;
    return SIDES[0].from;
}

void BuildRails(Sim& sim) {
    constexpr float PIECE = 3;
    const Geo box = Shapes::Box(1, 1, 1);
    Geo g;
    for (float s = 0; s < RAIL_LENGTH; s += PIECE) {
        Vec3 dir;
        const Vec3 p = RailPoint(s + PIECE / 2, dir);
        const Quat yaw = Yaw(std::atan2(dir.x, dir.z));
        auto add = [&](const Vec3& at, const Vec3& size, const char* color) {
            g.Merge(box, TRS(p + yaw * at, yaw, size), Col::Hex(color));
        };
        add({0, 0.05f, 0}, {5.6f, 0.14f, 3.1f}, "#6a655e");
        add({0, 0.16f, 0}, {4.2f, 0.12f, 0.6f}, "#5a4232");
        for (float x : {-1.2f, 1.2f}) add({x, 0.3f, 0}, {0.26f, 0.24f, 3.05f}, "#9aa0a6");
    }
    const MeshRef mesh = g.ToMesh("rails");
    Node& node = Grp(*sim.root, "Rails");
    auto& renderer = node.Add<MeshRenderer>(
        mesh, Mats::Obj("rails", {1, 1, 1, 1}, {.rough = 0.8f, .metal = 0.1f, .flat = true, .vertexColors = true}));
    renderer.shadows = ShadowMode::Off;
    Mats::FitBounds(renderer, mesh);
}

}  // namespace vantorel
