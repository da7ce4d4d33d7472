#include "Runtime/Render/Lighting.h"

#include "Engine/Globals.h"
#include "Engine/Node.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"

namespace vantorel {

// What becomes of ambient light, and of the sun's. By day what the sun doesn't reach is the sky's, cooler and deeper;
// the lower the sun, the more of all light is its own. By night ambient light keeps the town from sinking into black.
static Vec4 Shade(const TodState& n) {
    const float day = 1 - n.night, low = 1 - M3::SmoothStep(0.35f, 0.75f, n.sun.y);
    const Vec3 sky = glm::mix(Vec3(0.72f, 0.8f, 0.95f), Vec3(0.68f, 0.82f, 1.2f), low);
    return Vec4(glm::mix(Vec3(2.6f), sky, day), 0.7f + day * (0.45f + 1.1f * low));
}

const Color& Lighting::WinTint() {
    static const Color tint = Col::Hex("#ffb56a");
    return tint;
}

void Lighting::Apply(const TodState& n, Light* sun, float time, std::string_view roof, std::string_view concrete) {
    static const PropertyId hemiSky = "_VantHemiSky", hemiGround = "_VantHemiGround", fog = "_VantFog",
                            fogRange = "_VantFogRange", skyTop = "_VantSkyTop", skyHor = "_VantSkyHor",
                            sunCol = "_VantSunCol", sunDir = "_VantSunDir", env = "_VantEnv", winCol = "_VantWinCol",
                            concreteCol = "_VantConcrete", roofCol = "_VantRoof", timeId = "_VantTime",
                            envGround = "_VantEnvGround", envSH = "_VantEnvSH", shade = "_VantShade";
    Globals::Set(hemiSky, Col::V4(Col::Mul(n.hemiS, n.hemiI), 1));
    Globals::Set(hemiGround, Col::V4(Col::Mul(n.hemiG, n.hemiI), 1));
    Globals::Set(fog, Col::V4(n.fog, 1));
    Globals::Set(fogRange, Vec4(n.near, n.far, 0, 0));
    Globals::Set(skyTop, Col::V4(n.top, 1));
    Globals::Set(skyHor, Col::V4(n.hor, 1));
    Globals::Set(sunCol, Col::V4(n.sunC, 1));
    Globals::Set(sunDir, Vec4(n.sun, 0));
    Globals::Set(env, Vec4(1, time, n.night, 0));
    Globals::Set(winCol, Col::V4(WinTint(), n.win));
    Globals::Set(concreteCol, Vec4(Col::Hex(concrete.empty() ? "#b8b1a6" : concrete)));
    Globals::Set(roofCol, Vec4(Col::Hex(roof.empty() ? "#8e9296" : roof)));
    Globals::Set(timeId, time);
    Globals::Set(envGround, Col::V4(n.ground, 1));
    Globals::Set(envSH, EnvIrradianceSH(n));
    Globals::Set(shade, Shade(n));

    if (!sun) return;
    sun->GetNode().SetRotation(LookRotation(-n.sun));
    sun->color = ToSrgb(n.sunL);
    sun->intensity = n.sunI;
}

std::span<const Vec4> Lighting::EnvIrradianceSH(const TodState& n) {
    static std::array<Vec4, 9> sh;
    std::array<Vec3, 9> c{};
    auto rgb = [](const Color& color) { return Vec3(color.r, color.g, color.b); };

    // The sky is the same all around, so only the functions of height alone see it.
    constexpr int HEIGHTS = 128;
    constexpr float WEIGHT = 2 * M3::TAU / HEIGHTS;
    for (int i = 0; i < HEIGHTS; i++) {
        float y = (i + 0.5f) * 2 / HEIGHTS - 1;
        Color sky = Col::Lerp(n.hor, n.top, M3::SmoothStep(0, 0.6f, y));
        Vec3 light = rgb(Col::Lerp(n.ground, sky, M3::SmoothStep(-0.45f, 0, y))) * WEIGHT;
        c[0] += light * 0.282095f;
        c[2] += light * (0.488603f * y);
        c[6] += light * (0.315392f * (3 * y * y - 1));
    }

    const Vec3 d = Normalized(n.sun), sun = rgb(n.sunC) * 0.57784057f;
    const float basis[9] = {0.282095f,
                            0.488603f * d.z,
                            0.488603f * d.y,
                            0.488603f * d.x,
                            1.092548f * d.x * d.z,
                            1.092548f * d.y * d.z,
                            0.315392f * (3 * d.y * d.y - 1),
                            1.092548f * d.x * d.y,
                            0.546274f * (d.x * d.x - d.z * d.z)};
    for (int i = 0; i < 9; i++) {
        float band = i == 0 ? 1 : i < 4 ? 0.6666667f : 0.25f;  // how much of it reaches a surface
        sh[i] = Vec4((c[i] + sun * basis[i]) * band, 0);
    }
    return sh;
}

}  // namespace vantorel
