#include "Runtime/Clips/Spectacle.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/Clips/ClipPass.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

static float SoundWeight(std::string_view name) {
    static constexpr std::pair<std::string_view, float> WEIGHTS[] = {
        // clang-format off
        {"hit", 0.5f},    {"boom", 2},       {"roar", 1},         {"shot", 0.2f},    {"crack", 1},
        {"glass", 0.5f},  {"laser", 1},      {"rubble", 1},       {"rocket", 0.5f},  {"splash", 0.5f},
        {"cannon", 0.5f}, {"growup", 18},    {"portal", 6},       {"crunch", 1.5f},  {"bigboom", 4},
        {"crumble", 4},   {"railgun", 2},    {"stagger", 5},      {"lionroar", 3},   {"stomphit", 2},
        {"hurt", 0.5f},
        // clang-format on
    };
    for (const auto& [known, weight] : WEIGHTS)
        if (known == name) return weight;
    return 0;
}

void Spectacle::Restart(const Sim& sim) {
    soundAcc = 0;
    lastLeveled = sim.G.leveled;
    lastKills = sim.G.kills;
}

void Spectacle::Sound(std::string_view name, float vol) {
    soundAcc += SoundWeight(name) * std::clamp(vol + 0.3f, 0.0f, 1.0f);
}

// A counter that falls or leaps belongs to another run.
static int Grown(int& last, int now) {
    const int grown = now - std::exchange(last, now);
    return grown > 0 && grown < 100 ? grown : 0;
}

float Spectacle::Frame(const Sim& sim, float seconds) {
    float score = std::exchange(soundAcc, 0.0f);
    score += 6 * static_cast<float>(Grown(lastLeveled, sim.G.leveled));
    score += 2 * static_cast<float>(Grown(lastKills, sim.G.kills));
    score += 10 * std::clamp(sim.G.trauma, 0.0f, 1.0f) * seconds;
    if (sim.G.state == GS::Escape) score += 12 * seconds;
    return score > 0 ? score * Visibility(sim) : 0;
}

// Within the part of the picture that clips show, with a small margin.
static bool InClip(const Camera& camera, const Vec3& p) {
    const Vec3 at = camera.ToViewport(p);
    const PixelRect crop = ClipPass::Crop(camera.Aspect());
    const float u = (at.x - crop.x) / crop.width, v = (at.y - crop.y) / crop.height;
    return at.z > 0 && u >= 0.06f && u <= 0.94f && v >= 0.05f && v <= 0.97f;
}

// A standing building hides it. What the kaiju touches doesn't.
static bool Hidden(const Sim& sim, const Vec3& p, const Vec3& eye, float near) {
    const float d = glm::length(eye - p);
    const int n = std::clamp(static_cast<int>(std::ceil(d / 3)), 4, 80);
    for (int j = 1; j < n; ++j) {
        const float h = static_cast<float>(j) / static_cast<float>(n);
        if (h * d >= near && sim.wreck.PointInChunk(glm::mix(p, eye, h))) return true;
    }
    return false;
}

float Spectacle::Visibility(const Sim& sim) {
    if (!sim.camera) return 1;
    const float S = std::max(sim.M.S, 0.3f);
    const Vec3 eye = sim.camera->GetNode().Position();
    int visible = 0;
    for (float height : {6.0f, 13.0f, 21.0f}) {
        const Vec3 p(sim.M.pos.x, sim.M.y + S * height, sim.M.pos.z);
        if (InClip(*sim.camera, p) && !Hidden(sim, p, eye, 4 * S)) ++visible;
    }
    const float share = static_cast<float>(visible) / 3;
    return 0.1f + 0.9f * share * share;
}

}  // namespace vantorel
