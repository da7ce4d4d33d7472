// What a frame's drawing costs the processor: recording, culling, sorting and building the OpenGL calls of a late city.
// No graphics card takes part: every OpenGL function only counts. A steady frame must not allocate.
#include <benchmark/benchmark.h>

#include <vector>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Tests/Support/CountingGl.h"
#include "Tests/Support/LitScene.h"

using namespace vantorel;

namespace {

struct LateCity {
    static constexpr int BATCHES = 60, INSTANCES = 5000, NODES = 600;

    std::vector<DrawParams> batches;
    std::vector<GpuBufferRef> records;
    std::vector<Node*> units;
    MeshRef box = test::BoxMesh(Vec3(1));
    Node& scene = Node::Make("city");

    LateCity() {
        Node& eye = Node::Make("camera", &scene);
        eye.SetLocalPosition({0, 60, -300});
        eye.Add<Camera>();
        Node::Make("sun", &scene).Add<Light>();
        std::vector<MaterialRef> paints;
        for (int i = 0; i < 40; ++i) paints.push_back(Material::Make(Shader::Find("Vantorel/Obj")));
        for (int i = 0; i < BATCHES; ++i) {
            batches.push_back({.material = Material::Make(Shader::Find("Vantorel/Inst")),
                               .bounds = {{0, 60, 0}, {2400, 600, 2400}},
                               .shadows = ShadowMode::On});
            records.push_back(GpuBuffer::Make(INSTANCES, 80));
        }
        // Units of ten parts each.
        for (int i = 0; i < NODES; ++i) {
            if (i % 10 == 0) {
                units.push_back(&Node::Make("unit", &scene));
                units.back()->SetLocalPosition({static_cast<float>(i % 100), 0, static_cast<float>(i / 10)});
            }
            Node& part = Node::Make("part", units.back());
            part.Add<MeshRenderer>(box, paints[i % paints.size()]);
        }
    }

    ~LateCity() { scene.DestroyNow(); }

    void Frame() {
        for (Node* unit : units) unit->SetLocalPosition(unit->LocalPosition() + Vec3(0.001f, 0, 0));
        for (int i = 0; i < BATCHES; ++i) Draw::Instances(batches[i], box, records[i], INSTANCES);
        Renderer::Frame(1280, 720);
    }
};

void DrawLateCity(benchmark::State& state) {
    test::CountingGl::Install();
    if (!Renderer::Start()) return state.SkipWithError("the renderer doesn't start");
    {
        LateCity city;
        for (int i = 0; i < 10; ++i) city.Frame();
        int64_t callsBefore = test::CountingGl::Calls, allocationsBefore = test::CountingGl::Allocations;
        for (auto _ : state) city.Frame();
        auto frames = static_cast<double>(state.iterations());
        state.counters["gl_calls"] = static_cast<double>(test::CountingGl::Calls - callsBefore) / frames;
        state.counters["allocations"] = static_cast<double>(test::CountingGl::Allocations - allocationsBefore) / frames;
        state.counters["draws"] = Renderer::Last().draws;
        // The benchmark itself takes a few.
        if (test::CountingGl::Allocations - allocationsBefore > 5) state.SkipWithError("a steady frame allocates");
    }
    Renderer::Stop();
}
BENCHMARK(DrawLateCity)->Unit(benchmark::kMillisecond);

}  // namespace
