#include <algorithm>
#include <cmath>
#include <string>

#include "Engine/Cosmetic.h"
#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Bosses/Boss.h"
#include "Runtime/Sim/Fx/BreathFx.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {
namespace {

using BreathFx = FxState::BreathFx;

constexpr float IGNITE = 0.13f, COLLAPSE = 0.17f, AFTERGLOW = 0.45f, RING = 0.32f;  // seconds

// How it looks. Widths are multiples of the beam's own.
namespace look {
constexpr float TUBE = 4.4f, CORE = 0.123f, SHEATH = 0.436f, THROAT = 0.85f, OPACITY = 0.95f;
constexpr float CORE_GAIN = 2.6f, SHEATH_GAIN = 0.85f, HALO_GAIN = 0.7f, BAND_GAIN = 1.8f;
constexpr float PACKETS = 0.6f, PACKETS_PER = 0.16f;  // lumps of light that run along it, and how many a metre
constexpr float RIPPLES = 0.16f, LOBES = 0.32f, LOBES_PER = 0.24f, LOBE_RATE = 8, FLARE = 8;
constexpr float WHITEN = 0.15f, TURN = 0.13f, TURN_RIM = 0.5f;  // from the skin's hue to that of core, sheath and edge
constexpr float MAW_SIZE = 1, MAW_GAIN = 0.9f, BLOOM_SIZE = 5.2f, BLOOM_GAIN = 0.08f;
constexpr float BURST_SIZE = 2.6f, BURST_GAIN = 1, BURST_BLOOM_SIZE = 8.5f, BURST_BLOOM_GAIN = 0.2f, SPARK_RATE = 24;
constexpr float RING_SIZE = 1.67f, RING_TRAVEL = 5, RING_GAIN = 2.4f, RING_EVERY = 0.45f;
constexpr float PUMP_WAVES = 1.6f, PUMP_RATE = 3.2f, PUMP_LOW = 0.45f, PUMP_HIGH = 1.7f;
constexpr float SMOKE_AFTER = 0.5f, SMOKE_FOR = 1.1f;
// At night everything glows more by itself.
constexpr float NIGHT_CORE = 0.55f, NIGHT_SHEATH = 0.6f, NIGHT_HALO = 0.5f, NIGHT_ORB = 0.55f, NIGHT_TINT = 0.5f,
                NIGHT_THIN = 0.55f;
}  // namespace look

void SetShown(const Ref<Node>& node, bool shown) {
    if (node && node->ActiveSelf() != shown) node->SetActive(shown);
}

// --- Making -----------------------------------------------------------------------------------------------------

// A unit tube along z. Its rings lie closest at the mouth, where it opens.
Geo TubeGeo() {
    constexpr int RINGS = 27, SIDES = 14;
    Geo geo;
    for (int i = 0; i < RINGS; i++) {
        float u = static_cast<float>(i) / (RINGS - 1), z = u * u * u;
        for (int j = 0; j <= SIDES; j++) {
            float angle = M3::TAU * static_cast<float>(j) / SIDES;
            Vec3 out(std::cos(angle), std::sin(angle), 0);
            geo.Add(out + Vec3(0, 0, z), out, {static_cast<float>(j) / SIDES, z});
        }
    }
    for (int i = 0; i < RINGS - 1; i++)
        for (int j = 0; j < SIDES; j++) {
            int b = (SIDES + 1) * i + j;
            geo.idx.insert(geo.idx.end(), {b, b + SIDES + 2, b + SIDES + 1, b, b + 1, b + SIDES + 2});
        }
    return geo;
}

void MakePart(BreathFx::Part& part, BreathFx& f, const std::string& name, const MeshRef& mesh, const char* keyword,
              int queue, bool bothSides) {
    part.mat = Material::Make(Mats::Find("Vantorel/Breath"), name);
    if (keyword) part.mat->Keyword(keyword);
    part.mat->queue = queue;
    part.mat->Set("_Cull", bothSides ? 0.0f : 2.0f);
    Node& node = Node::Make(name, f.root.Get());
    part.t = &node;
    MeshRenderer& renderer = node.Add<MeshRenderer>(mesh, part.mat);
    renderer.shadows = ShadowMode::Off;
    renderer.receiveShadows = false;
    // The shader opens the tube beyond its mesh.
    renderer.localBounds = Bounds{{0, 0, mesh->name == "ico2" ? 0.0f : 0.5f}, Vec3(6)};
}

std::shared_ptr<BreathFx> MakeBreath(const std::string& name, Node* parent) {
    auto f = std::make_shared<BreathFx>();
    f->root = &Node::Make(name, parent);
    MeshRef tube = Mats::Mesh("breathTube", TubeGeo);
    MeshRef ball = Mats::Mesh("ico2", [] { return Shapes::Ico(1, 2); });
    MakePart(f->body, *f, name + " body", tube, nullptr, 3000, false);
    MakePart(f->band, *f, name + " bands", tube, "_RIBBON", 3001, true);
    MakePart(f->maw, *f, name + " throat", ball, "_ORB", 3002, false);
    MakePart(f->bloom, *f, name + " snout bloom", ball, "_ORB", 3002, false);
    MakePart(f->burst, *f, name + " burst", ball, "_ORB", 3002, false);
    MakePart(f->burstBloom, *f, name + " burst bloom", ball, "_ORB", 3002, false);
    for (BreathFx::Ripple& ring : f->ring) MakePart(ring, *f, name + " ring", tube, "_RING", 3002, true);
    f->root->SetActive(false);
    return f;
}

// A hue between 0 and 1 at its full strength, linear.
Color PureHue(float h) {
    auto channel = [&](float shift) {
        float x = std::fmod(h + shift + 1, 1.0f) * 6;
        return M3::Clamp01(std::abs(x - 3) - 1);
    };
    return ToLinear({channel(0), channel(2 / 3.0f), channel(1 / 3.0f)});
}

float HueOf(const Color& linear) {
    Color c = ToSrgb(linear);
    float high = std::max({c.r, c.g, c.b}), span = high - std::min({c.r, c.g, c.b});
    if (span <= 0) return 0;
    float h = high == c.r ? (c.g - c.b) / span : high == c.g ? (c.b - c.r) / span + 2 : (c.r - c.g) / span + 4;
    return h < 0 ? h + 6 : h;  // in sixths of the circle
}

// Core, sheath and edge from one colour: outward they turn toward the nearest pure one.
void BreathColour(BreathFx& f, const Color& h) {
    float hue = 60 * HueOf(h);
    float pure = hue < 60 ? 0 : hue < 150 ? 120 : hue < 300 ? 240 : 360;
    auto tone = [&](float k) { return PureHue((hue + (pure - hue) * k) / 360); };
    auto whitened = [](float x) { return std::pow(x, look::WHITEN); };
    f.hot = {whitened(h.r), whitened(h.g), whitened(h.b)};
    f.mid = tone(look::TURN);
    f.rim = tone(look::TURN_RIM);
    f.warm = h.r > h.b;
    f.ForParts([&](BreathFx::Part& part) {
        part.mat->Set("_Hue", f.mid);
        part.mat->Set("_Edge", f.rim);
        part.mat->Set("_Core", f.hot);
    });
}

// --- Every step -------------------------------------------------------------------------------------------------

void SetValues(const MaterialRef& mat, std::initializer_list<Vec4> values, const Color& hot) {
    static const std::array<PropertyId, 7> P = {"_P0", "_P1", "_P2", "_P3", "_P4", "_P5", "_P6"};
    static const PropertyId CORE("_Core");
    size_t i = 0;
    for (const Vec4& value : values) mat->Set(P[i++], value);
    mat->Set(CORE, hot);
}

void Turn(Node& node, const Vec3& dir) {
    node.SetRotation(LookRotation(dir, std::abs(dir.y) > 0.98f ? Vec3(0, 0, 1) : Vec3(0, 1, 0)));
}

struct Orb {
    float radius, spikes, heat, softness, gain, opacity;
    bool over = false;  // nothing that it touches cuts into it
};

void Place(const BreathFx::Part& part, const Vec3& p, const Orb& o, float clock, float core, const Color& hot) {
    SetShown(part.t, true);
    part.t->SetPosition(p);
    part.t->SetLocalScale(o.radius);
    SetValues(part.mat,
              {{1, clock, 1, 0},
               {o.spikes, o.heat, o.softness, o.over ? 1.0f : 0.0f},
               {0, 0, o.gain, o.opacity},
               {look::CORE_GAIN * core, 1, 0, 0}},
              hot);
}

// Takes the wish of this step; answers whether the beam has just begun.
bool TakeRequest(BreathFx& f, float dt) {
    const bool live = f.asked, starts = live && !f.was;
    f.asked = false;
    if (live) {
        f.onT = f.was ? f.onT + dt : 0;
        f.held = f.onT;
        f.offT = 0;
    } else if (f.was) {
        if (f.held > look::SMOKE_AFTER) {
            f.smokeAt = 0.03f;
            f.smoke = std::min(look::SMOKE_FOR, 0.9f * f.held);
        }
        f.offT = 0;
    } else {
        f.offT += dt;
    }
    f.was = live;
    return starts;
}

void MoveRings(BreathFx& f, bool starts, float dt) {
    if (starts) {
        f.ring[0].time = 0;
        f.ring[1].time = -0.08f;
        f.ringAt = look::RING_EVERY;
    } else if (f.was && f.oc > 0) {
        f.ringAt -= dt;
        if (f.ringAt > 0) return;
        f.ringAt = look::RING_EVERY;
        std::ranges::max_element(f.ring, {}, &BreathFx::Ripple::time)->time = 0;
    }
}

// How a breath looks in this step.
struct Beam {
    bool live = false, tube = false, glow = false;  // it is on; the tube and the glow at its ends outlast it
    Vec3 from{0};                                   // the throat
    float size = 1;                                 // of the kaiju
    float gap = 0;                                  // from the throat to the snout
    float clock = 0, flick = 0;
    float width = 1, flash = 0, light = 1, fade = 1;
    float core = 1, sheath = 1, halo = 1, orb = 1, thin = 1;  // less of them at night
    Color hot;
};

Beam BeamNow(const Sim& sim, const BreathFx& f) {
    const float t = sim.G.t, size = f.from->Scale().x;
    const Vec3 from = f.from->Position(), snout = f.snout ? f.snout->Position() : from;
    const float night = M3::Clamp01((Tod::Now().bloom - 0.16f) / 0.69f);
    auto atNight = [&](float k) { return 1 + (k - 1) * night; };
    Beam beam{.live = f.was,
              .tube = f.was || f.offT < COLLAPSE,
              .glow = f.was || f.offT < AFTERGLOW,
              .from = from,
              .size = size,
              .gap = std::max(0.8f * size, glm::distance(snout, from) - 1.5f * size),
              .clock = t - 512 * std::floor(t / 512),
              .flick = 0.5f * std::sin(61 * t) + 0.5f * std::sin(37 * t + 1.3f),
              .core = atNight(look::NIGHT_CORE),
              .sheath = atNight(look::NIGHT_SHEATH),
              .halo = atNight(look::NIGHT_HALO),
              .orb = atNight(look::NIGHT_ORB),
              .thin = atNight(look::NIGHT_THIN),
              .hot = Col::Lerp(f.hot, f.mid, night * look::NIGHT_TINT)};
    if (sim.kit.Perk(Stat::Breath, Kit::PERK2)) beam.hot = Col::Lerp(beam.hot, {1, 1, 1}, 0.55f);

    // It shoots open with a flash, and falls in on itself.
    if (beam.live) {
        float g = M3::Clamp01(f.onT / IGNITE);
        beam.width = 0.5f + 0.5f * (1 - (1 - g) * (1 - g)) + 0.22f * std::sin(M3::PI * g) + 0.045f * beam.flick;
        beam.flash = std::exp(-11 * f.onT);
        beam.light = 1 + 0.8f * beam.flash;
    } else {
        float h = M3::Clamp01(f.offT / COLLAPSE), i = M3::Clamp01(f.offT / AFTERGLOW);
        beam.width = std::pow(1 - h, 1.6f);
        beam.light = 1 - h;
        beam.fade = (1 - i) * (1 - i);
    }
    return beam;
}

void ShowTube(const BreathFx& f, const Beam& beam, float wide) {
    SetShown(f.body.t, beam.tube);
    SetShown(f.band.t, beam.tube);
    if (!beam.tube) return;
    const float w = f.sp * look::TUBE * wide, root = std::sqrt(f.sp);
    for (const BreathFx::Part* part : {&f.body, &f.band}) {
        part->t->SetPosition(beam.from);
        Turn(*part->t, f.dir);
        part->t->SetLocalScale({w, w, f.len});
        float gain = part == &f.band ? (1 + 0.5f * f.oc) * beam.light : beam.light;
        SetValues(part->mat,
                  {{f.len, beam.clock, beam.width, f.lands ? 0 : 1},
                   {std::min(0.7f, beam.size * look::THROAT / (f.sp * look::TUBE)), beam.gap, f.sp * look::FLARE, f.oc},
                   {look::CORE * beam.thin, look::SHEATH, gain, look::OPACITY},
                   {look::CORE_GAIN * beam.core, look::SHEATH_GAIN * beam.sheath, look::HALO_GAIN * beam.halo,
                    look::BAND_GAIN * beam.sheath},
                   {look::PACKETS, look::RIPPLES, look::PACKETS_PER / root, 0},
                   {0, 0, 0, look::LOBES},
                   {look::LOBES_PER / root, look::LOBE_RATE, 0, 0}},
                  beam.hot);
    }
}

// The glow in its throat and before its snout.
void ShowMouth(const BreathFx& f, const Beam& beam) {
    SetShown(f.maw.t, beam.glow);
    SetShown(f.bloom.t, beam.glow);
    if (!beam.glow) return;
    Place(f.maw, beam.from + f.dir * (0.25f * beam.size),
          {(1 + 0.08f * beam.flick) * beam.size * look::MAW_SIZE * f.mawK, 0.3f, 1, 1.5f,
           beam.fade * (1 + beam.flash) * beam.orb * look::MAW_GAIN, 0.6f},
          beam.clock, beam.core, beam.hot);
    Place(f.bloom, beam.from + f.dir * (1.5f * beam.size + beam.gap),
          {beam.size * (2 * beam.flash + look::BLOOM_SIZE) * f.mawK, 0, 0, 2.2f,
           beam.fade * (1 + 1.5f * beam.flash) * beam.orb * look::BLOOM_GAIN, 0},
          beam.clock, beam.core, beam.hot);
}

// Where it lands; `sparkTime` is how long sparks have flown there since the last step.
void ShowBurst(Sim& sim, BreathFx& f, const Beam& beam, float sparkTime) {
    const bool lands = beam.tube && f.lands;
    SetShown(f.burst.t, lands);
    SetShown(f.burstBloom.t, lands);
    if (!lands) return;
    const Vec3 p = beam.from + f.dir * std::max(0.0f, f.len - 0.8f * f.sp);
    Place(f.burst, p,
          {std::max(beam.width, 0.3f) * (1 + 0.14f * beam.flick) * f.sp * look::BURST_SIZE, 0.85f, 1, 1.3f,
           beam.light * beam.orb * look::BURST_GAIN, 0.35f, true},
          beam.clock, beam.core, beam.hot);
    Place(f.burstBloom, p,
          {f.sp * look::BURST_BLOOM_SIZE, 0, 0, 2, beam.light * beam.orb * look::BURST_BLOOM_GAIN, 0, true}, beam.clock,
          beam.core, beam.hot);
    f.sparks += (1 + 0.6f * f.oc) * look::SPARK_RATE * sparkTime;
    const int n = static_cast<int>(f.sparks);
    f.sparks -= static_cast<float>(n);
    if (n > 0) sim.fx.Sparks(p - f.dir * f.sp, Vec3(0, 0.55f, 0) - f.dir, n, 30, !f.warm, 0.8f, 0.5f);
}

void ShowRings(const BreathFx& f, const Beam& beam) {
    for (size_t i = 0; i < f.ring.size(); i++) {
        const BreathFx::Ripple& ring = f.ring[i];
        float u = ring.time / RING;
        bool shown = u >= 0 && u < 1;
        SetShown(ring.t, shown);
        if (!shown) continue;
        float left = 1 - u, grown = M3::Clamp01(1 - left * left);
        ring.t->SetPosition(beam.from + f.dir * (1.2f * beam.size + beam.gap + grown * f.sp * look::RING_TRAVEL));
        Turn(*ring.t, f.dir);
        float k = f.sp * look::TUBE * ((look::RING_SIZE - 0.4f) * grown + 0.4f) * (i == 1 ? 0.7f : 1.0f);
        ring.t->SetLocalScale({k, k, 0.26f * k});
        SetValues(ring.mat,
                  {{1, beam.clock, 1, 0}, {0.66f, 0, 0, 0}, {0, 0, left * left * beam.orb * look::RING_GAIN, 0.9f}},
                  beam.hot);
    }
}

void BreathUpdate(Sim& sim, BreathFx& f, float dt, bool withSparks) {
    const bool starts = TakeRequest(f, dt);
    bool rings = starts;
    for (BreathFx::Ripple& ring : f.ring) {
        if (ring.time < RING) ring.time += dt;
        rings |= ring.time < RING;
    }
    if (!f.root) return;
    if (!f.from || (!rings && !f.was && f.offT >= AFTERGLOW)) return SetShown(f.root, false);
    if (!f.root->ActiveSelf()) {
        f.root->SetPosition(Vec3(0));
        f.root->SetActive(true);
    }

    const Beam beam = BeamNow(sim, f);
    if (beam.live) {
        f.len = std::max(0.5f, glm::distance(f.end, beam.from));
        f.dir = Normalized(f.end - beam.from);
        if (f.dir == Vec3(0)) f.dir = f.from->Forward();
    }
    ShowTube(f, beam, sim.powers.BeamWide());
    ShowMouth(f, beam);
    ShowBurst(sim, f, beam, beam.live && withSparks ? dt : 0);
    MoveRings(f, starts, dt);
    ShowRings(f, beam);
}

// Smoke from the jaw after a long breath. Nobody but the eye may notice: R goes on as if there were none.
void JawSmoke(Sim& sim, BreathFx& f, float dt) {
    static const Color PALE = Col::Hex("#e6eaee");
    f.smoke -= dt;
    f.smokeAt -= dt;
    if (f.smokeAt > 0) return;
    f.smokeAt = 0.07f;
    float s = sim.M.S;
    float k = M3::Clamp01(Cosmetic::Range(0.35f, 0.9f));
    float x = Cosmetic::Range(-0.6f, 0.6f);
    float z = Cosmetic::Range(-0.6f, 0.6f);
    float up = Cosmetic::Range(6, 10);  // over the head: one looks at it from behind
    float r = Cosmetic::Range(2.2f, 3.4f);
    float life = Cosmetic::Range(1.3f, 2.1f);
    Vec3 throat = f.from->Position();
    Vec3 p = throat + ((f.snout ? f.snout->Position() : throat) - throat) * k + Vec3(x, 0, z) * s;
    const R::Words before = R::State();
    sim.fx.Puff(p.x, p.y, p.z, 5 * s * f.dir.x, up * s, 5 * s * f.dir.z, r * s, life,
                Col::Lerp(PALE, sim.fx.breathSpark, 0.3f), {.drag = 1.8f, .lift = 1.1f, .grow = 0.6f});
    R::State(before);
}

// While the beam is on, waves of light run along the back plates.
void UpdatePump(Sim& sim, float dt, bool live) {
    static const PropertyId EMIS("_Emis");
    FxState::Pools& pools = *sim.fx.pools;
    pools.pumpK += M3::Damp(live ? 12 : 6, dt) * ((live ? 1.0f : 0.0f) - pools.pumpK);
    if (pools.pumpK < 0.02f || sim.kaiju.plates.empty()) {
        if (pools.pumpOn) sim.fx.EndPump();
        return;
    }
    pools.pumpOn = true;
    const float cap = 8 / std::max(1.0f, sim.kaiju.skin ? sim.kaiju.skin->plateGlow : 1);
    const float base = std::min(sim.kaiju.plateBase, cap), strength = M3::Clamp01(pools.pumpK);
    for (const KaijuRigParts::Glowing& plate : sim.kaiju.plates) {
        if (!plate.renderer) continue;
        float wave = std::max(0.0f, std::sin(M3::TAU * (look::PUMP_WAVES * plate.order - sim.G.t * look::PUMP_RATE)));
        float k = look::PUMP_LOW + (look::PUMP_HIGH - look::PUMP_LOW) * wave * wave * wave;
        k = std::min(base * (1 + (k - 1) * strength), cap);
        plate.renderer->values.Set(EMIS, Col::Mul(sim.kaiju.plateEmis, k));
    }
}

}  // namespace

void InitBeam(Sim& sim) {
    sim.fx.breathFx = MakeBreath("Breath", sim.root.Get());
    sim.fx.ApplyBreathColour();
}

void Fx::ApplyBreathColour() {
    const SkinDef& worn = sim.kaiju.skin ? *sim.kaiju.skin : Skins::Classic();
    breathSpark = BeamLightCol = Skins::BreathSpark(worn);
    breathCore = Skins::BreathCore(worn);
    if (breathFx) BreathColour(*breathFx, Skins::BreathHue(worn));
}

void Fx::MakeRivalFire(Boss& b) {
    static const Color FIRE = Col::Hex("#ff7a2a");
    rivalFx = MakeBreath("Rival fire", b.root.Get());
    BreathColour(*rivalFx, FIRE);
    rivalFx->snout = b.part["mouth"];
    rivalFx->from = b.part["throat"] ? b.part["throat"] : rivalFx->snout;
    rivalFx->mawK = 0.45f;
}

void Fx::BreathShow(const Vec3& end, bool lands, float sp, float oc) {
    if (!breathFx) return;
    breathFx->asked = true;
    breathFx->end = end;
    breathFx->lands = lands;
    breathFx->sp = sp;
    breathFx->oc = oc;
}

void Fx::HideBeam(bool now) {
    beamLight = 0;
    if (!breathFx) return;
    breathFx->asked = false;
    if (!now) return;
    breathFx->was = false;
    breathFx->offT = 99;
    breathFx->smoke = 0;
    for (BreathFx::Ripple& ring : breathFx->ring) ring.time = 99;
    SetShown(breathFx->root, false);
    EndPump();
}

void Fx::BreathWarm(BreathFx& f, const Vec3& p) {
    if (!f.root) return;
    f.root->SetPosition(p);
    f.root->SetActive(true);
    f.ForParts([](BreathFx::Part& part) { SetShown(part.t, true); });
}

void Fx::UpdateBreathLook(float dt) {
    if (Warmup::On || !breathFx) return;
    if (rivalFx && rivalFx->root) BreathUpdate(sim, *rivalFx, dt, false);
    if (rivalFx && !rivalFx->root) rivalFx = nullptr;  // went with its boss

    breathFx->from = sim.kaiju.throat;
    breathFx->snout = sim.kaiju.mouth;
    const bool live = breathFx->asked;
    BreathUpdate(sim, *breathFx, dt, true);
    UpdatePump(sim, dt, live);
    if (breathFx->smoke > 0 && breathFx->from && !live) JawSmoke(sim, *breathFx, dt);
}

void Fx::EndPump() {
    pools->pumpK = 0;
    if (!pools->pumpOn) return;
    pools->pumpOn = false;
    if (sim.kaiju.rippleT >= 0) return;  // the ripple writes there now
    for (const KaijuRigParts::Glowing& plate : sim.kaiju.plates)
        if (plate.renderer) plate.renderer->values.Clear();
}

}  // namespace vantorel
