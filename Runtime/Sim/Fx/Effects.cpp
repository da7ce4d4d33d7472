// Making the pools of all effects, and drawing them.
#include <cmath>
#include <map>
#include <tuple>

#include "Engine/Globals.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Texture.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/SkyAndSea.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/FragInst.h"
#include "Runtime/Sim/Wreck/PartInst.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {
namespace {

const Bounds EVERYWHERE{Vec3(0), Vec3(5000)};

// A ball whose corners are pushed in and out. It is made once per process and leaves R as it was.
Geo Lumpy(Geo ball, int seed, float low, float high) {
    const R::Words before = R::State();
    R::Seed(seed);
    std::map<std::tuple<int, int, int>, float> factors;  // corners at one place move together
    auto milli = [](float x) { return M3::RoundEven(x * 1000); };
    for (Vec3& p : ball.pos) {
        auto [at, isNew] = factors.try_emplace({milli(p.x), milli(p.y), milli(p.z)});
        if (isNew) at->second = R::Range(low, high);
        p *= at->second;
    }
    R::State(before);
    return ball;
}

void InitPuffs(FxState::Pools& pools) {
    MeshRef mesh = Mats::Mesh("puff", [] { return Lumpy(Shapes::Ico(1, 1), 71, 0.84f, 1.1f); });
    MaterialRef mat = Material::Make(Mats::Find("Vantorel/Puff"), "puff");
    // They are thin: solid shadows would give them away.
    pools.puffDraw = std::make_unique<InstanceBatch<PuffInst>>(mesh, mat, FxState::Pools::PUFF_MAX, false, true);
    pools.puffDraw->group = BatchGroup::Puffs;
    pools.puffOrder.reserve(FxState::Pools::PUFF_MAX);
}

void InitDebris(FxState::Pools& pools) {
    using Pools = FxState::Pools;
    MeshRef lump = Mats::Mesh("bit", [] { return Lumpy(Shapes::Ico(0.62f, 0), 72, 0.6f, 1.15f); });
    MaterialRef rock = Mats::Inst("bits", {.rough = 0.9f, .flat = true});
    rock->Set("_Recv", 0.0f);
    pools.bitBatch = std::make_unique<InstanceBatch<InstData>>(lump, rock, Pools::BITS, true, true);
    pools.bitBatch->group = BatchGroup::Debris;
    pools.bitBatch->count = Pools::BITS;
    pools.bitBatch->MarkAll();

    MeshRef pane = Mats::Mesh("shard", [] {
        Geo geo;
        for (const Vec3& p : {Vec3(-0.5f, -0.42f, 0), Vec3(0.5f, -0.3f, 0), Vec3(-0.08f, 0.55f, 0)})
            geo.Add(p, {0, 0, 1}, Vec2(0));
        geo.idx = {0, 1, 2};
        return geo;
    });
    MaterialRef glass = Mats::Inst("shards", {.rough = 0.04f, .metal = 1, .twoSided = true, .sky = 2.2f});
    pools.shardBatch = std::make_unique<InstanceBatch<InstData>>(pane, glass, Pools::SHARD_MAX, false, true);
    pools.shardBatch->group = BatchGroup::Debris;
    pools.shardBatch->count = Pools::SHARD_MAX;
    for (InstData& inst : pools.shardBatch->data) inst.SetColor(Col::Hex("#d4ecf2"), 1);
    pools.shardBatch->MarkAll();
}

void InitFlashes(Sim& sim) {
    FxState::Pools& pools = *sim.fx.pools;
    // Three circles of corners: it is clear at both edges.
    MeshRef ring = Mats::Mesh("ring", [] {
        Geo geo = Shapes::Ring(0.8f, 1, 64, 2);
        for (const Vec3& p : geo.pos)
            geo.col.push_back({1, 1, 1, std::abs(M3::Hypot(p.x, p.y) - 0.9f) < 0.05f ? 1.0f : 0.0f});
        return geo;
    });
    for (size_t i = 0; i < pools.rings.size(); i++) {
        RingFx& r = pools.rings[i];
        r.m = Fx::UnlitMat("ring" + std::to_string(i), Col::Hex("#fff0d8"), {.vertexColors = true});
        Node& node = Node::Make("ring", sim.root.Get());
        r.t = &node;
        MeshRenderer& renderer = node.Add<MeshRenderer>(ring, r.m);
        renderer.shadows = ShadowMode::Off;
        renderer.receiveShadows = false;
        Mats::FitBounds(renderer, ring);
        node.SetLocalRotation(M3::EulerXYZ(-M3::PI / 2, 0, 0));
        node.SetActive(false);
    }

    pools.trMesh = Mesh::Make("tracers");
    pools.trMesh->SetPositions(pools.trPos);
    pools.trMesh->SetColors(pools.trCol);
    std::vector<uint32_t> lines(pools.trPos.size());
    for (uint32_t i = 0; i < lines.size(); i++) lines[i] = i;
    pools.trMesh->SetIndices(lines, 0, Mesh::Topology::Lines);
    pools.trMat = Fx::UnlitMat("tracers", {1, 1, 1}, {.additive = true, .vertexColors = true});

    pools.spkMesh = Mesh::Make("sparks");
    pools.spkMesh->SetPositions(pools.spkV);
    pools.spkMesh->SetColors(pools.spkC);
    std::vector<uint32_t> quads;
    for (uint32_t b = 0; b < pools.spkV.size(); b += 4)
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) quads.push_back(b + corner);
    pools.spkMesh->SetIndices(quads);
    pools.spkMat = Fx::UnlitMat("sparks", {3.2f, 3.2f, 3.2f}, {.additive = true, .vertexColors = true});
}

// Halos, telegraphs, lamps and the portal come late in a run: their shaders are compiled with all others all the same.
void InitWarm(FxState::Pools& pools) {
    pools.warm = {Fx::UnlitMat("warm", {1, 1, 1}, {}), Fx::UnlitMat("warm", {1, 1, 1}, {.texture = Texture::White()}),
                  Fx::UnlitMat("warm", {1, 1, 1}, {.fog = true}), Mats::Obj("warm", {1, 1, 1}, {}),
                  Material::Make(Mats::Find("Vantorel/Portal"), "warm")};
    pools.warm.emplace_back(Fx::UnlitMat("warm", {1, 1, 1}, {.texture = Texture::White()}))->Keyword("_GROUND");
}

void DrawLoose(const MeshRef& mesh, const MaterialRef& mat, ShadowMode shadows = ShadowMode::Off) {
    DrawParams params;
    params.shadows = shadows;
    params.material = mat;
    params.bounds = DrawCenter::Follow ? DrawCenter::Around(10000) : EVERYWHERE;
    Draw::Single(params, mesh);
}

}  // namespace

Vec3 Draw3(const Vec3& a, const Vec3& b) {
    const float x = R::Value();
    const float y = R::Value();
    const float z = R::Value();
    return a * Vec3(x, y, z) + b;
}

void Fx::InitFX() {
    dust = std::make_shared<PSys>(Platform::IsMobile ? 1600 : 2600, false);
    fire = std::make_shared<PSys>(Platform::IsMobile ? 900 : 1400, true);
    pools = std::make_shared<Pools>();
    InitPuffs(*pools);
    InitDebris(*pools);
    InitFlashes(sim);
    InitWarm(*pools);
    InitBeam(sim);
    skyAndSea = std::make_shared<SkyAndSea>(sim.city, sim.root.Get());
}

MaterialRef Fx::UnlitMat(const std::string& name, const Color& col, const Unlit& how) {
    MaterialRef mat = Material::Make(Mats::Find("Vantorel/Unlit"), name);
    mat->Set("_Color", col);
    mat->Set("_Src", 5.0f);
    mat->Set("_Dst", how.additive ? 1.0f : 10.0f);
    if (how.vertexColors) mat->Keyword("_VCOLOR");
    if (how.instanced) mat->Keyword("_INST");
    if (how.texture) {
        mat->Set("_MainTex", how.texture);
        mat->Keyword("_TEX");
    }
    if (how.fog) mat->Keyword("_FOG");
    return mat;
}

void Fx::DrawFX() {
    static const PropertyId MON("_PartMon"), ALONG("_PartMonAlong"), OPACITY("_PuffOpacity");
    constexpr float LINES = 585;  // of the picture that the particles' greatest size was chosen for
    Vec4 kaiju = sim.partMon;
    if (sim.kaiju.rageT >= 0) kaiju += Vec4(0, 0, 12 * sim.M.S, 0.5f * kaiju.w);  // no smoke veils the victor's face
    Globals::Set(MON, kaiju);
    Globals::Set(ALONG, Vec4(sim.partMonAlong, 0, 0));
    Globals::Set(OPACITY, Sim::PuffOpacity);

    DrawScars(sim);
    sim.kaiju.DrawFootprints();
    if (sim.wreck.ruinBatch) sim.wreck.ruinBatch->Draw();
    if (sim.wreck.brokenBatch) sim.wreck.brokenBatch->Draw();
    dust->Draw(128 / LINES);
    fire->Draw(128 / LINES);
    DrawPuffs(sim);
    pools->bitBatch->Draw();
    pools->shardBatch->Draw();
    if (sim.wreck.fragBatch) sim.wreck.fragBatch->Draw();
    if (sim.wreck.partBatch) sim.wreck.partBatch->Draw();
    if (pools->trAny || Warmup::On) DrawLoose(pools->trMesh, pools->trMat);
    if (pools->spkAny || Warmup::On) DrawLoose(pools->spkMesh, pools->spkMat);
    if (Warmup::On)
        for (const MaterialRef& mat : pools->warm) DrawLoose(pools->spkMesh, mat, ShadowMode::On);
    PushLights(sim);
}

}  // namespace vantorel
