#include "Runtime/DevTools/GpuProbe.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>
#include <optional>
#include <type_traits>

#include "Engine/App.h"
#include "Engine/Canvas/Canvas.h"
#include "Engine/Format.h"
#include "Engine/Node.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/FacadeAtlas.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

// What is taken back at the end of its life, the last change first.
class Changes {
public:
    Changes() = default;
    Changes(const Changes&) = delete;
    ~Changes() {
        for (auto undo = undos.rbegin(); undo != undos.rend(); ++undo) (*undo)();
    }

    template <class T>
    void Set(T& where, std::type_identity_t<T> value) {
        undos.push_back([&where, old = where] { where = old; });
        where = value;
    }
    void Shadows(Light& light, Light::Shadows how) {
        undos.push_back([light = Ref<Light>(&light), old = light.shadows] {
            if (light) light->shadows = old;
        });
        light.shadows = how;
    }
    void Blur(const TextureRef& texture) {
        undos.push_back([texture, old = texture->anisotropy] { texture->anisotropy = old; });
        texture->anisotropy = 1;
    }
    void Hide(Node* node) {
        if (!node || !node->ActiveSelf()) return;
        node->SetActive(false);
        undos.push_back([hidden = NodeRef(node)] {
            if (hidden) hidden->SetActive(true);
        });
    }
    void HideInterface() {
        for (Canvas* canvas : Canvas::Shown()) {
            undos.push_back([canvas, old = canvas->shown] {
                if (std::ranges::find(Canvas::Shown(), canvas) != Canvas::Shown().end()) canvas->shown = old;
            });
            canvas->shown = false;
        }
    }
    // One more picture a frame, from the same eye.
    void DrawAgain(const Camera& camera) {
        Camera& copy = camera.GetNode().Add<Camera>();
        copy.fieldOfView = camera.fieldOfView;
        copy.center = camera.center;
        copy.near = camera.near;
        copy.far = camera.far;
        copy.clear = camera.clear;
        copy.layers = camera.layers;
        undos.push_back([made = Ref<Camera>(&copy)] {
            if (made) made->Destroy();
        });
    }

private:
    std::vector<std::function<void()>> undos;
};

struct Option {
    const char* name;
    std::function<void(Changes&)> apply;
    bool changes = true;  // false: it is so already
};

Option Hides(const char* name, int group) {
    return {name, [=](Changes& c) { c.Set(BatchGroup::Hide, group); }};
}
Option Unshadows(const char* name, int groups) {
    return {name, [=](Changes& c) { c.Set(BatchGroup::NoShadow, BatchGroup::NoShadow | groups); },
            (BatchGroup::NoShadow & groups) != groups};
}
template <class T>
Option Sets(const char* name, T& where, std::type_identity_t<T> value) {
    return {name, [&where, value](Changes& c) { c.Set(where, value); }, where != value};
}

std::vector<Option> Options(Sim& sim) {
    using B = BatchGroup;
    Light& sun = *sim.sun;
    int& samples = RenderSettings::ProcessorDraws() ? RenderSettings::mostSamples : RenderSettings::samples;
    std::vector<Option> options = {
        Sets("scale 0.40", RenderSettings::scale, 0.4f),
        Sets("no AO", VantPostFeature::AO, false),
        {"AO at 0.25 res", [](Changes& c) { c.Set(VantPostFeature::AOScale, 0.25f); }, VantPostFeature::AO},
        Sets("MSAA 2x", samples, 2),
        Sets("no MSAA", samples, 1),
        Sets("1 cascade", RenderSettings::shadowCascades, 1),
        Sets("shadow map 1024", RenderSettings::shadowResolution, 1024),
        {"hard shadows", [&sun](Changes& c) { c.Shadows(sun, Light::Shadows::Hard); },
         sun.shadows != Light::Shadows::Hard},
        {"no shadows", [&sun](Changes& c) { c.Shadows(sun, Light::Shadows::None); },
         sun.shadows != Light::Shadows::None},
        Sets("no bloom", VantPostFeature::Bloom, false),
        {"facade aniso 1",
         [&sim](Changes& c) {
             const FacadeAtlas& atlas = *sim.render.atlas;
             for (const TextureRef& texture : {atlas.Map, atlas.Emi, atlas.RM}) c.Blur(texture);
         }},
        Sets("no tilt blur", VantPostFeature::TiltAmount, 0),
        Unshadows("decos cast no shadow", B::Decos),
        Unshadows("props cast no shadow", B::Props),
        Unshadows("trees cast no shadow", B::Trees),
        Sets("tree shadows full", TreeLod::CheapShadows, false),
        Hides("hide buildings", B::City),
        Hides("hide decos", B::Decos),
        Hides("hide props", B::Props),
        Hides("hide trees", B::Trees),
        Hides("hide ground", B::Ground),
        Hides("hide debris", B::Debris),
        Hides("hide puffs", B::Puffs),
        Hides("hide marks", B::Marks),
    };
    if (sim.city.def.endless) options.push_back(Hides("hide far city", B::Far));
    const auto hides = [&](const char* name, std::initializer_list<const char*> nodes) {
        options.push_back({name, [nodes = std::vector(nodes)](Changes& c) {
                               for (const char* node : nodes) c.Hide(Scene::Root().Find(node));
                           }});
    };
    options.push_back({"hide kaiju", [&sim](Changes& c) { c.Hide(sim.kaiju.monster.Get()); }});
    hides("hide units", {"Military", "Boss"});
    hides("hide water", {"Water"});
    hides("hide sky+clouds", {"Sky", "Clouds"});
    return options;
}

// What the graphics card takes for a frame; 0 where it doesn't tell, and none when the scene has gone. Where the
// processor draws, its own time counts. Whatever else runs on the machine only ever adds to either, so the quick
// quarter of the frames knows best.
Task<std::optional<float>> Time() {
    const SceneToken scene;
    for (int i = 0; i < GpuProbe::Settle; i++)
        if (!co_await Tasks::NextFrame().While(scene)) co_return std::nullopt;
    std::vector<float> taken;
    for (int i = 0; i < GpuProbe::Measure; i++) {
        const std::clock_t before = std::clock();
        if (!co_await Tasks::NextFrame().While(scene)) co_return std::nullopt;
        const float worked = static_cast<float>(std::clock() - before) * 1000 / CLOCKS_PER_SEC;
        taken.push_back(Renderer::Software() ? worked : Renderer::Last().gpuMs);
    }
    std::ranges::sort(taken);
    co_return taken[taken.size() / 4];
}

}  // namespace

int GpuProbe::Renders(float ms) { return std::clamp(static_cast<int>(std::ceil(30 / ms)), 1, 6); }

Task<void> GpuProbe::Run(Sweep& sweep, std::vector<std::string> only) {
    Sim& sim = *Sim::I;
    Changes all;
    all.Set(Running, true);
    all.Set(Quality::Adaptive, false);
    if (!Renderer::Software()) all.Set(RenderSettings::scale, Quality::MaxScale);
    sweep.scale = RenderSettings::scale;
    sweep.tier = Quality::TierName();

    const std::optional<float> first = co_await Time();
    if (!first) co_return;
    if (*first <= 0.05f) {
        sweep.note = "no GPU timings on this device";
        co_return;
    }
    sweep.k = Renders(*first);
    for (int i = 1; i < sweep.k; i++) all.DrawAgain(*sim.camera);
    const std::optional<float> whole = co_await Time();
    if (!whole) co_return;
    {
        Changes changes;
        changes.HideInterface();
        const std::optional<float> bare = co_await Time();
        if (!bare) co_return;
        sweep.hudMs = std::max(0.0f, *whole - *bare);
    }
    const auto perRender = [&](float frame) { return (frame - sweep.hudMs) / static_cast<float>(sweep.k); };
    sweep.baseMs = perRender(*whole);

    for (const Option& option : Options(sim)) {
        if (!option.changes || (!only.empty() && std::ranges::find(only, option.name) == only.end())) continue;
        Changes changes;
        option.apply(changes);
        const std::optional<float> frame = co_await Time();
        if (!frame) co_return;
        sweep.results.push_back({option.name, *frame, perRender(*frame), sweep.baseMs - perRender(*frame)});
    }
    const std::optional<float> last = co_await Time();
    if (last) sweep.endMs = perRender(*last);
}

void GpuProbe::Counts::Sample() {
    const Renderer::Counters& last = Renderer::Last();
    gpuMs += last.gpuMs;
    cpuMs += App::WorkMs;
    renderMs += last.cpuMs;
    triangles += static_cast<double>(last.triangles);
    vertices += static_cast<double>(last.vertices);
    draws += last.draws;
    passes += last.passes;
    casters += last.casters;
    uploadKB += static_cast<double>(last.uploadedBytes) / 1024;
    frames++;
}

std::string GpuProbe::Counts::Line() const {
    if (frames == 0) return "";
    return Format(
        "{0:F0}k tris, {1:F0}k verts, {2:F0} draws, {3:F0} setpass, {4:F0} casters, {5:F0} KB uploads a frame",
        Per(triangles) / 1000, Per(vertices) / 1000, Per(draws), Per(passes), Per(casters), Per(uploadKB));
}

std::string GpuProbe::Sweep::Line() const {
    if (!note.empty()) return "gpu sweep: " + note;
    std::string line = Format(
        "gpu sweep ({0}, scale {1:F2}, {2} render{3} a frame): {4:F1} ms a render, HUD {5:F1} ms; savings:", tier,
        scale, k, k > 1 ? "s" : "", baseMs, hudMs);
    for (const Result& result : results) line += Format(" {0} {1:+0.0;-0.0}", result.name, result.saves);
    return line + Format(" | base again {0:F1}", endMs);
}

}  // namespace vantorel
