// Builds what the kaiju straps on: make_launchers FOLDER writes SpineLauncherB.model and ArmLauncher.model. The game
// fits both to the body and finds the tubes where its tables say. The alpha of a colour says how much the part glows.
#include <cstdio>
#include <filesystem>
#include <string>

#include "Engine/Files.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/Model.h"
#include "Runtime/Render/Shapes.h"

using namespace vantorel;

namespace {

Color Dull(const char* hex) {
    Color c = Col::Hex(hex);
    c.a = 0;
    return c;
}

// A pale shell stands out from dark hides, by day and by night.
const Color SHELL = Dull("#e4e0d6"), TRIM = Dull("#a9b0b4"), FRAME = Dull("#4c5257"), BORE = Dull("#08090a"),
            LAMP = Col::Hex("#ff8a2a");

struct Build {
    Geo geo;

    void Box(const Vec3& from, const Vec3& to, const Color& color) {
        const Vec3 middle = (from + to) * 0.5f, size = glm::abs(to - from);
        geo.Merge(Shapes::Box(1, 1, 1), Shapes::TRS(middle.x, middle.y, middle.z, size.x, size.y, size.z), color);
    }
    // An eight-sided bar between two places along one axis, flat on all four sides.
    void Bar(const Vec3& from, const Vec3& to, float radius, const Color& color) {
        const float len = glm::length(to - from), wide = radius / std::cos(M3::PI / 8);
        const Mat4 turned = TRS((from + to) * 0.5f, M3::FromTo({0, 1, 0}, (to - from) / len));
        geo.Merge(Shapes::Cylinder(wide, wide, len, 8), turned * Shapes::TRS(0, 0, 0, 1, 1, 1, 0, M3::PI / 8, 0),
                  color);
    }
    bool Save(const std::filesystem::path& folder, const std::string& name) const {
        Model model;
        model.mesh = geo.ToMesh(name);
        return Files::Write(folder / (name + ".model"), model.Write());
    }
};

// Two bays of three tubes that fire toward -y, left and right of the spine. Each half is drawn by itself, so nothing
// reaches across the middle.
Build Spine() {
    Build b;
    for (float s : {-1.0f, 1.0f}) {
        const float x = 0.335f * s;
        b.Box({x - 0.041f, -0.165f, -0.15f}, {x + 0.041f, 0.1f, 0.168f}, SHELL);
        b.Box({x - 0.05f, -0.12f, -0.2f}, {x + 0.05f, 0.08f, -0.14f}, FRAME);
        b.Box({x + 0.03f * s, -0.1f, -0.11f}, {x + 0.056f * s, 0.06f, 0.13f}, TRIM);  // armour outside
        for (float z : {0.127f, 0.008f, -0.108f}) {
            const Vec3 mouth(x, -0.208f, z), rear(x, 0.12f, z);
            b.Bar(mouth, {x, -0.15f, z}, 0.045f, TRIM);
            b.Bar(mouth - Vec3(0, 0.001f, 0), mouth, 0.032f, BORE);
            b.Bar({x, 0.09f, z}, rear, 0.043f, FRAME);
            b.Bar(rear, rear + Vec3(0, 0.001f, 0), 0.032f, BORE);
            b.Box({x + 0.05f * s, -0.09f, z - 0.012f}, {x + 0.06f * s, -0.06f, z + 0.012f}, LAMP);
        }
        b.Box({x - 0.03f, 0.045f, 0.16f}, {x + 0.03f, 0.075f, 0.178f}, LAMP);
        b.Box({0, -0.035f, -0.205f}, {x, 0.015f, -0.19f}, FRAME);  // strap
    }
    return b;
}

// One thick tube that fires toward +x, on a cradle.
Build Arm() {
    Build b;
    const float z = 0.081f;
    const Vec3 rear(-0.05f, 0, z), mouth(0.445f, 0, z);
    b.Bar({0, 0, z}, {0.4f, 0, z}, 0.068f, SHELL);
    b.Bar({0.385f, 0, z}, mouth, 0.075f, TRIM);
    b.Bar(rear, {0.02f, 0, z}, 0.075f, FRAME);
    b.Bar(mouth, mouth + Vec3(0.001f, 0, 0), 0.055f, BORE);
    b.Bar(rear - Vec3(0.001f, 0, 0), rear, 0.055f, BORE);
    for (float x : {0.08f, 0.27f}) {
        b.Bar({x, 0, z}, {x + 0.035f, 0, z}, 0.075f, FRAME);
        b.Box({x - 0.01f, -0.055f, -0.19f}, {x + 0.045f, 0.055f, 0.05f}, FRAME);
    }
    b.Box({0.04f, -0.045f, -0.13f}, {0.33f, 0.045f, -0.05f}, TRIM);
    for (float s : {-1.0f, 1.0f}) b.Box({0.14f, 0.062f * s, z - 0.012f}, {0.24f, 0.073f * s, z + 0.012f}, LAMP);
    b.Box({0.15f, -0.012f, z + 0.062f}, {0.23f, 0.012f, z + 0.073f}, LAMP);
    return b;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) return std::fprintf(stderr, "usage: make_launchers FOLDER\n"), 2;
    const std::filesystem::path folder = argv[1];
    std::filesystem::create_directories(folder);
    return Spine().Save(folder, "SpineLauncherB") && Arm().Save(folder, "ArmLauncher") ? 0 : 1;
}
