// The rocket launcher on the kaiju's back, and the model of all rockets.
#include <algorithm>
#include <cmath>

#include "Runtime/Meta/AddOns.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"

namespace vantorel {

namespace {

// How it sits on the body, and how far each half moves toward the middle.
const Vec3 SEAT_EULER(-47, 0, 0);
constexpr float SEAT_SCALE = 14.5f, SEAT_INSET = 0.08f;

// Of the launcher's mesh: the mouths in the order in which they fire, a left and a right one in turn.
constexpr std::array TUBE_AT{Vec3(-0.334f, -0.21f, 0.127f),   Vec3(0.335f, -0.21f, 0.127f),
                             Vec3(-0.335f, -0.208f, 0.008f),  Vec3(0.336f, -0.209f, 0.008f),
                             Vec3(-0.335f, -0.207f, -0.108f), Vec3(0.336f, -0.207f, -0.108f)};
const Vec3 TubeDir(0, -1, 0), ModelEuler(-90, 0, 0);
constexpr float TUBE_BORE = 0.061f;
constexpr float LOADED = TUBE_BORE * 0.92f / 0.16f;  // the rocket fills the bore
constexpr int TUBES = GearWork::MAX_TUBES;
static_assert(TUBE_AT.size() == TUBES);

// The triangles of one half, with the vertices that they use.
MeshRef Half(const Mesh& whole, bool left) {
    MeshRef half = Mesh::Make(whole.name + (left ? " left" : " right"));
    std::vector<uint32_t> place(whole.VertexCount(), ~0u), used, indices;
    const std::vector<Vec3>& at = whole.Positions();
    const std::vector<uint32_t>& all = whole.Submeshes()[0].indices;
    for (std::size_t i = 0; i + 2 < all.size(); i += 3) {
        if ((at[all[i]].x + at[all[i + 1]].x + at[all[i + 2]].x < 0) != left) continue;
        for (std::size_t k = i; k < i + 3; k++) {
            uint32_t& to = place[all[k]];
            if (to == ~0u) {
                to = static_cast<uint32_t>(used.size());
                used.push_back(all[k]);
            }
            indices.push_back(to);
        }
    }
    auto pick = [&](const auto& from) {
        std::remove_cvref_t<decltype(from)> some;
        if (from.size() == whole.VertexCount())
            for (uint32_t i : used) some.push_back(from[i]);
        return some;
    };
    half->SetPositions(pick(at));
    half->SetNormals(pick(whole.Normals()));
    half->SetTangents(pick(whole.Tangents()));
    half->SetUv(pick(whole.Uv()));
    half->SetColors(pick(whole.Colors()));
    half->SetIndices(indices);
    half->RecalculateBounds();
    return half;
}

const std::array<MeshRef, 2>& GearHalves(const MeshRef& whole) {
    static MeshRef gearSplitOf;
    static std::array<MeshRef, 2> gearHalves;
    if (gearSplitOf != whole) {
        gearSplitOf = whole;
        gearHalves = {Half(*whole, true), Half(*whole, false)};
    }
    return gearHalves;
}

// 1 long, along +z: white body, red band, nose and fins, dark nozzle.
class RocketBuilder {
public:
    MeshRef Build() {
        constexpr float R = 0.08f;
        Ring(-0.47f, 0.056f, -0.44f, 0.076f, DARK);
        Cap(-0.47f, 0.056f, DARK);
        Ring(-0.44f, R, 0.16f, R, WHITE);
        Ring(0.16f, R, 0.22f, R, RED);
        Ring(0.22f, R, 0.28f, R, WHITE);
        Ring(0.28f, R, 0.5f, 0.002f, RED);
        for (int i = 0; i < 4; i++) Fin(M3::PI / 4 + static_cast<float>(i) * M3::PI / 2, R);
        MeshRef mesh = Mesh::Make("rocket");
        mesh->SetPositions(at);
        mesh->SetNormals(normals);
        for (int i = 0; i < 3; i++) mesh->SetIndices(indices[i], i);
        mesh->RecalculateBounds();
        return mesh;
    }

private:
    static constexpr int WHITE = 0, RED = 1, DARK = 2, SIDES = 12;

    uint32_t Add(const Vec3& p, const Vec3& n) {
        at.push_back(p);
        normals.push_back(n);
        return static_cast<uint32_t>(at.size()) - 1;
    }
    static Vec2 Turn(int i) {
        const float a = M3::TAU * static_cast<float>(i) / SIDES;
        return {std::cos(a), std::sin(a)};
    }
    void Ring(float z0, float r0, float z1, float r1, int part) {
        for (int i = 0; i <= SIDES; i++) {
            const Vec2 d = Turn(i);
            const Vec3 n = glm::normalize(Vec3(d, (r0 - r1) / std::max(z1 - z0, 0.0001f)));
            const uint32_t c = Add({d * r0, z0}, n);
            Add({d * r1, z1}, n);
            if (i < SIDES) indices[part].insert(indices[part].end(), {c, c + 2, c + 1, c + 1, c + 2, c + 3});
        }
    }
    void Cap(float z, float r, int part) {
        const Vec3 n(0, 0, -1);
        const uint32_t middle = Add({0, 0, z}, n);
        for (int i = 0; i <= SIDES; i++) {
            const uint32_t c = Add({Turn(i) * r, z}, n);
            if (i < SIDES) indices[part].insert(indices[part].end(), {middle, c + 1, c});
        }
    }
    void Fin(float angle, float R) {
        const Vec2 out(std::cos(angle), std::sin(angle));
        for (float side : {1.0f, -1.0f}) {
            const Vec3 n(-out.y * side, out.x * side, 0);
            const uint32_t c = Add(Vec3(out * R, -0.44f) + n * 0.006f, n);
            Add(Vec3(out * R, -0.22f) + n * 0.006f, n);
            Add(Vec3(out * (2.1f * R), -0.4f) + n * 0.006f, n);
            Add(Vec3(out * (2.1f * R), -0.47f) + n * 0.006f, n);
            if (side > 0)
                indices[RED].insert(indices[RED].end(), {c, c + 1, c + 2, c, c + 2, c + 3});
            else
                indices[RED].insert(indices[RED].end(), {c, c + 2, c + 1, c, c + 3, c + 2});
        }
    }

    std::vector<Vec3> at, normals;
    std::array<std::vector<uint32_t>, 3> indices;
};

}  // namespace

Node& Gear::RocketObject(const std::string& name) {
    static const MeshRef mesh = RocketBuilder().Build();
    auto material = [](const char* key, const char* hex, float rough, float metal, float glow) {
        const Color c = Col::Hex(hex);
        return Mats::Obj(
            key, c,
            {.rough = rough, .metal = metal, .glow = glow > 0 ? std::optional(Col::Mul(c, glow)) : std::nullopt});
    };
    Node& node = Node::Make(name, sim.root.Get());
    if (sim.kaiju.monster) node.layer = sim.kaiju.monster->layer;
    MeshRenderer& renderer = node.Add<MeshRenderer>(mesh, material("rocket white", "#e8e4dc", 0.45f, 0.05f, 0.06f));
    renderer.further = {material("rocket red", "#c42318", 0.4f, 0.1f, 0.35f),
                        material("rocket dark", "#26282b", 0.6f, 0.4f, 0)};
    renderer.shadows = ShadowMode::Off;
    return node;
}

int Gear::GearLevel(AddOn a) {
    if (sim.G.state != GS::Title) return Shown().Of(a);
    GearWork& gear = *work;
    if (gear.worn != AddOns::Changed) {  // reading the store in every frame costs too much
        gear.worn = AddOns::Changed;
        gear.title = AddOns::Current();
    }
    return gear.title.Of(a);
}

void Gear::BuildGear() {
    GearWork::Spine& spine = work->spine;
    const float clock = spine.gearClock;
    spine = {};
    spine.gearClock = clock;
    gearShow = GearShowKind::None;
    Node* body = sim.kaiju.monster.Get();
    Node* back = sim.kaiju.rig.torso.Get();
    const MeshRef mesh = Mats::Assets ? Mats::Assets->Extra<Mesh>("SpineLauncherB") : nullptr;
    const MaterialRef material = Mats::Assets ? Mats::Assets->Extra<Material>("SpineLauncherB") : nullptr;
    if (!body || !back || !mesh || !material) return;

    auto make = [&](const std::string& name, Node& parent) -> Node& {
        Node& node = Node::Make(name, &parent);
        node.layer = body->layer;
        return node;
    };
    Node& pod = make("spine launcher", *body);
    pod.SetLocal(GearWork::SEAT, EulerDegrees(SEAT_EULER));
    pod.SetLocalScale(SEAT_SCALE);
    Node& inst = make("model", pod);
    inst.SetLocalRotation(EulerDegrees(ModelEuler));
    spine.gearEmis = material->Vector("_Emis");
    const std::array<MeshRef, 2>& halves = GearHalves(mesh);
    for (int side = 0; side < 2; side++) {
        Node& bay = make(side == 0 ? "bay left" : "bay right", inst);
        bay.SetLocalPosition({side == 0 ? SEAT_INSET : -SEAT_INSET, 0, 0});
        spine.gearRends[side] = &bay.Add<MeshRenderer>(halves[side], material);
        spine.gearBays[side] = &bay;
    }
    for (int k = 0; k < TUBES; k++) {
        Node& tube = make("tube" + std::to_string(k), *spine.gearBays[TUBE_AT[k].x < 0 ? 0 : 1]);
        tube.SetLocal(TUBE_AT[k], LookRotation(TubeDir, {0, 0, 1}));
        Node& loaded = RocketObject("loaded");
        loaded.SetParent(&tube);
        loaded.SetLocalScale(LOADED);
        loaded.SetLocalPosition({0, 0, -0.37f * LOADED});
        spine.tubeT[k] = &tube;
        spine.loadedT[k] = &loaded;
    }
    spine.gearKickDir = pod.DirectionToLocal(spine.tubeT[0]->Forward());
    pod.SetParentKeepWorld(back);
    spine.gearSeatPos = pod.LocalPosition();
    spine.gearSeatRot = pod.LocalRotation();
    pod.SetActive(false);
    spine.gear = &pod;
    spine.gearInst = &inst;
}

bool Gear::GearShowing() const { return work->spine.gear && work->spine.gear->ActiveSelf(); }

void Gear::UpdateGear(float dt) {
    GearWork::Spine& spine = work->spine;
    spine.gearClock += dt;
    Node* pod = spine.gear.Get();
    if (!pod) return;
    using Kind = Gear::GearShowKind;
    if (gearShow != Kind::None) UpdateGearShow(dt);
    const int level = GearLevel(AddOn::Rockets);
    const bool leaves = gearShow == Kind::Off;
    const bool waits = sim.G.state == GS::Title && gearShow == Kind::None && Gear::GearShowPending();
    const bool shows = sim.kaiju.monster && sim.kaiju.monster->Active() && ((level > 0 && !waits) || leaves);
    pod->SetActive(shows);
    if (!shows) return;

    const int n = std::clamp(leaves ? gearShowN : Gear::RocketCount(level), 0, TUBES);
    for (int k = 0; k < TUBES; k++) {
        const float back = spine.gearClock - spine.tubeBack[k];
        spine.loadedT[k]->SetActive(k < n && back >= 0);
        if (k >= n || back < 0) continue;
        const float left = 1 - std::clamp(back / 0.3f, 0.0f, 1.0f);  // it slides into its tube
        spine.loadedT[k]->SetLocalPosition({0, 0, (-0.37f - left * left * 0.8f) * LOADED});
    }
    spine.gearKick = std::max(0.0f, spine.gearKick - 7 * dt);
    spine.gearInst->SetLocalPosition(spine.gearKickDir * (-0.035f * spine.gearKick * spine.gearKick));
}

int Gear::TakeTube(int lv, int nth, int of) {
    GearWork::Spine& spine = work->spine;
    const int n = std::min(Gear::RocketCount(lv), TUBES);
    for (int i = 0; i < n; i++) {
        const int k = (i + spine.gearTurn) % n;
        if (spine.gearClock < spine.tubeBack[k] || !spine.tubeT[k]) continue;
        spine.gearTurn = k + 1;
        // The tubes of one volley are loaded again one after the other, the last when the next volley may fly.
        const float share = static_cast<float>(nth + 1) / static_cast<float>(std::max(of, 1));
        spine.tubeBack[k] = spine.gearClock + Gear::RocketReload(std::max(lv, 1)) * (0.55f + 0.45f * share);
        return k;
    }
    const int k = spine.gearTurn++ % n;
    return spine.tubeT[k] ? k : -1;
}

}  // namespace vantorel
