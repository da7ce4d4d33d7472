#include "Runtime/Sim/Army/Models.h"

#include <array>
#include <string>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Props/PropShapes.h"
#include "Runtime/Sim/Props/Props.h"

namespace vantorel {

namespace {

void CollectRenderers(const Node& node, std::vector<Ref<MeshRenderer>>& out) {
    if (auto* renderer = node.Get<MeshRenderer>()) out.push_back(renderer);
    for (const auto& child : node.Children()) CollectRenderers(*child, out);
}

// The lamps of the other cars, for single nodes: those are drawn in batches, where each instance has a colour.
MaterialRef LampOf(const MaterialRef& shared) {
    if (!shared) return nullptr;
    auto lamp = std::make_shared<Material>(*shared);
    lamp->Keyword("_INST", false);
    return lamp;
}

const Quat LYING = EulerDegrees(90, 0, 0);  // cylinders and cones along z, the tip forward

// Builds one unit. Sizes are full extents, x to the right, y up, z forward.
struct Builder {
    Sim& sim;
    ArmyWork& s;
    Unit& u;
    Node& root;
    Node& g;

    Node& Box(const MaterialRef& m, Vec3 pos, Vec3 size, Node* parent = nullptr, const Quat& turn = Quat(1, 0, 0, 0)) {
        return sim.Part(s.uBox, m, parent ? *parent : g, pos, size, turn);
    }
    Node& Add(const MeshRef& mesh, const MaterialRef& m, Vec3 pos, Vec3 size, const Quat& turn = Quat(1, 0, 0, 0),
              Node* parent = nullptr) {
        return sim.Part(mesh, m, parent ? *parent : g, pos, size, turn);
    }
    // Two blades across each other.
    Ref<Node> Rotor(const char* name, Vec3 pos, float span, float chord) {
        Node& rotor = Grp(g, name, pos);
        Box(s.mDark, Vec3(0), {span, 0.07f, chord}, &rotor);
        Box(s.mDark, Vec3(0), {chord, 0.07f, span}, &rotor);
        return &rotor;
    }
    void LightBar(float x, float y, float z, Vec3 size) {
        u.lights = {Box(s.mRed, {-x, y, z}, size).Get<MeshRenderer>(),
                    Box(s.mBlue, {x, y, z}, size).Get<MeshRenderer>()};
    }
    // What goes out with the unit.
    Node& Light(const MeshRef& mesh, const MaterialRef& m, Node& parent, Vec3 pos = Vec3(0)) {
        Node& light = sim.Part(mesh, m, parent, pos, Vec3(1), Quat(1, 0, 0, 0), false);
        m->queue = 3000;
        u.fx.push_back(&light);
        return light;
    }
    void LightPool() {
        u.pool = sim.fx.UnlitMat("ppool", {0, 0, 0, 0}, {.additive = true, .texture = sim.props.Soft});
        Light(s.policePool, u.pool, root, {0, 0.12f, 0});
    }

    void PoliceCar() {
        Box(s.mWhite, {0, 0.75f, 0}, {1.8f, 0.8f, 3.6f});
        Box(s.mNavy, {0, 0.45f, 0}, {1.82f, 0.4f, 3.62f});
        Box(s.mGlass, {0, 1.45f, -0.2f}, {1.6f, 0.65f, 1.8f});
        LightBar(0.35f, 1.88f, -0.2f, {0.55f, 0.22f, 0.35f});
        LightPool();
        if (!s.policeLamp) s.policeLamp = LampOf(sim.props.headLampMat);
        if (!s.policeLampBeam) s.policeLampBeam = LampOf(sim.props.headBeamMat);
        if (s.policeLamp) Light(s.policeLamps, s.policeLamp, g);
        if (s.policeLampBeam) Light(s.policeBeam, s.policeLampBeam, g);
    }

    void PoliceLaunch() {
        const Quat bow = EulerDegrees(0, 45, 0);
        Box(s.mWhite, {0, 0.35f, -0.5f}, {2.3f, 0.9f, 5.4f});
        Box(s.mWhite, {0, 0.35f, 2.2f}, {1.62f, 0.9f, 1.62f}, nullptr, bow);
        Box(s.mNavy, {0, 0.5f, -0.5f}, {2.32f, 0.22f, 5.42f});
        Box(s.mNavy, {0, 0.5f, 2.2f}, {1.64f, 0.22f, 1.64f}, nullptr, bow);
        Box(s.mWhite, {0, 1.25f, -0.4f}, {1.6f, 0.95f, 2});
        Box(s.mGlass, {0, 1.4f, -0.1f}, {1.62f, 0.42f, 1.3f});
        LightBar(0.3f, 1.83f, -0.4f, {0.5f, 0.2f, 0.32f});
        LightPool();
    }

    void Tank() {
        Box(s.mOlive, {0, 1.25f, 0}, {3.4f, 1.3f, 6});
        for (float x : {-2.0f, 2.0f}) Box(s.mDark, {x, 0.7f, 0}, {1, 1.2f, 6.4f});
        Node& turret = Grp(g, "turret", {0, 2.3f, -0.3f});
        Box(s.mOliveD, Vec3(0), {2.7f, 1, 3.1f}, &turret);
        Add(s.uCyl, s.mOliveD, {0, 0.1f, 3.6f}, {0.22f, 4.6f, 0.22f}, LYING, &turret);
        u.turret = &turret;
    }

    void Gunboat() {
        Box(s.mHull, {0, 0.45f, -0.9f}, {3.2f, 1.3f, 9});
        Box(s.mHull, {0, 0.45f, 3.5f}, {2.26f, 1.3f, 2.26f}, nullptr, EulerDegrees(0, 45, 0));
        Box(s.mDark, {0, 0.05f, -0.9f}, {3.22f, 0.18f, 9.02f});
        Box(s.mHull, {0, 1.8f, -2}, {2.1f, 1.5f, 2.8f});
        Box(s.mGlass, {0, 2.2f, -0.9f}, {2.12f, 0.36f, 0.9f});
        Box(s.mDark, {0, 3.8f, -2.4f}, {0.14f, 3, 0.14f});
        Box(s.mDark, {0, 4.6f, -2.4f}, {1.6f, 0.1f, 0.1f});
        Node& turret = Grp(g, "turret", {0, 1.45f, 2});
        Box(s.mHull, Vec3(0), {1.5f, 0.75f, 1.7f}, &turret);
        Add(s.uCyl, s.mDark, {0, 0.1f, 2}, {0.18f, 3, 0.18f}, LYING, &turret);
        u.turret = &turret;
    }

    void Gunship() {
        Add(s.aIco, s.mOliveD, {0, 0, 0.3f}, {1.4f, 1.35f, 3});
        Add(s.aIco, s.mGlass, {0, 0.35f, 2.4f}, {0.9f, 0.8f, 1.2f});
        Add(s.aCyl, s.mOliveD, {0, 0.3f, -4.6f}, {0.32f, 5.6f, 0.32f}, LYING);
        Box(s.mOliveD, {0, 1, -7.2f}, {0.15f, 1.6f, 1});
        Box(s.mOliveD, {0, -0.3f, 0.2f}, {3.8f, 0.3f, 0.6f});
        for (float x : {-1.8f, 1.8f}) Box(s.mDark, {x, -0.5f, 0.2f}, {0.5f, 0.5f, 1.6f});
        u.rotor = Rotor("rotor", {0, 1.7f, 0.2f}, 13, 0.5f);
    }

    void AttackChopper() {
        Add(s.aIco, s.mGunship, {0, 0, 0.4f}, {0.95f, 1.1f, 3.2f});
        Add(s.aIco, s.mGlass, {0, 0.62f, 1.6f}, {0.7f, 0.75f, 1.5f});
        Add(s.aCyl, s.mGunship, {0, 0.35f, -4.2f}, {0.25f, 5.2f, 0.25f}, LYING);
        Box(s.mGunship, {0, 1, -6.6f}, {0.12f, 1.4f, 0.9f});
        Box(s.mGunship, {0, 0.4f, -6.4f}, {1.8f, 0.12f, 0.6f});
        Box(s.mGunship, {0, -0.1f, 0.1f}, {3.6f, 0.2f, 0.9f});
        for (float x : {-1.7f, 1.7f}) Box(s.mDark, {x, -0.4f, 0.2f}, {0.45f, 0.45f, 1.5f});
        Box(s.mDark, {0, -0.85f, 2.6f}, {0.15f, 0.15f, 1.2f});
        u.rotor = Rotor("rotor", {0, 1.45f, 0.3f}, 12, 0.45f);
    }

    void Transport() {
        Box(s.mOlive, Vec3(0), {2.8f, 2.6f, 11});
        Add(s.aIco, s.mOliveD, {0, -0.1f, 5.7f}, {1.45f, 1.3f, 1.6f});
        Box(s.mGlass, {0, 0.55f, 6.3f}, {2.3f, 0.8f, 0.6f});
        Box(s.mOliveD, {0, 1.6f, -4.6f}, {1.6f, 2.2f, 2.4f});
        Box(s.mOliveD, {0, 1.6f, 4.4f}, {1.2f, 0.8f, 1.6f});
        for (float x : {-1.1f, 1.1f})
            for (float z : {-3.5f, 3.5f}) Box(s.mDark, {x, -1.6f, z}, {0.3f, 0.7f, 0.3f});
        u.rotor = Rotor("rotor", {0, 2.2f, 4.4f}, 11, 0.5f);
        u.rotor2 = Rotor("rotor2", {0, 2.9f, -4.6f}, 11, 0.5f);
    }

    void Infantry() {
        for (const Vec2& at : {Vec2(-0.8f, 0), Vec2(0.8f, 0.3f), Vec2(0, -0.9f), Vec2(0.2f, 1)}) {
            Box(s.mOlive, {at.x, 0.95f, at.y}, {0.55f, 1.1f, 0.4f});
            Box(s.mOliveD, {at.x, 1.72f, at.y}, {0.38f, 0.38f, 0.38f});
            Box(s.mDark, {at.x, 0.25f, at.y}, {0.5f, 0.5f, 0.35f});
        }
        Add(s.uCyl, s.mDark, {0.2f, 1.75f, 1}, {0.14f, 1.5f, 0.14f}, LYING);
    }

    void Bomber() {
        Add(s.aCyl, s.mBomber, Vec3(0), {1.1f, 16, 1.1f}, LYING);
        Add(s.aCone, s.mBomber, {0, 0, 9.3f}, {1.45f, 1.1f, 1.45f}, LYING);
        Box(s.mBomber, {0, 0, 0.6f}, {26, 0.35f, 4.2f});
        for (float x : {-8.5f, -4.5f, 4.5f, 8.5f}) Add(s.aCyl, s.mDark, {x, -0.6f, 1.4f}, {0.5f, 2.6f, 0.5f}, LYING);
        Box(s.mBomber, {0, 2.2f, -7}, {0.22f, 3.4f, 2.8f});
        Box(s.mBomber, {0, 0.4f, -7.4f}, {9, 0.25f, 1.9f});
        Box(s.mGlass, {0, 0.7f, 7.4f}, {2, 0.5f, 1.2f});
    }

    // A strike jet or an interceptor.
    void Jet(const MaterialRef& skin) {
        Add(s.aCyl, skin, Vec3(0), {0.75f, 9, 0.75f}, LYING);
        Add(s.aCone, skin, {0, 0, 5.6f}, Vec3(1), LYING);
        Add(s.uWing, skin, {0, 0, -0.8f}, Vec3(1), LYING);
    }
    void StrikeJet() {
        Jet(s.mGrey);
        Box(s.mGrey, {0, 1.2f, -3.6f}, {0.12f, 2, 1.8f});
    }
    void Interceptor() {
        Jet(s.mInterceptor);
        for (float x : {-0.9f, 0.9f}) Box(s.mInterceptor, {x, 1, -3.4f}, {0.12f, 1.8f, 1.6f});
        for (float x : {-2.2f, 2.2f}) Box(s.mWhite, {x, -0.35f, -0.4f}, {0.28f, 0.28f, 2.2f});
    }
};

struct Model {
    const char* name;
    float scale;
    void (Builder::*build)();
};

const Model& ModelOf(UType type) {
    static constexpr Model TABLE[] = {
        {"Police", 1.25f, &Builder::PoliceCar},    {"Tank", 1.3f, &Builder::Tank},
        {"Heli", 1.5f, &Builder::Gunship},         {"Jet", 1.6f, &Builder::StrikeJet},
        {"Attack", 1.4f, &Builder::AttackChopper}, {"Transport", 1.35f, &Builder::Transport},
        {"Troop", 1.3f, &Builder::Infantry},       {"Missile", 1.6f, &Builder::Interceptor},
        {"Bomber", 2.2f, &Builder::Bomber},
    };
    static_assert(std::size(TABLE) == UNIT_TYPES, "a model for each UType");
    return TABLE[static_cast<int>(type)];
}

Geo WingGeo() {  // flat, in the x-y plane; lying it points forward and looks up
    Geo g;
    for (const Vec3& corner : {Vec3(0, 2.5f, 0), Vec3(5.2f, -2.2f, 0), Vec3(-5.2f, -2.2f, 0)})
        g.Add(corner, {0, 0, -1}, {0, 0});
    g.idx = {0, 1, 2};
    return g;
}

void MakeMaterials(ArmyWork& s) {
    const bool real = Look::Realistic();
    struct Paint {
        MaterialRef ArmyWork::*field;
        const char *key, *color;
        float rough;
        bool smooth = false;
        float metal = 0;
        const char* emis = nullptr;
        bool twoSided = false;
    };
    static constexpr const char* BLACK = "#000000";
    const Paint paints[] = {
        {&ArmyWork::mOlive, "olive", "#5a6140", 0.8f, true},
        {&ArmyWork::mOliveD, "oliveD", "#434931", 0.8f, true},
        {&ArmyWork::mDark, "udark", "#262724", 0.9f},
        {&ArmyWork::mWhite, "uwhite", "#ece8e0", 0.5f},
        {&ArmyWork::mNavy, "unavy", "#1d2433", 0.5f},
        {&ArmyWork::mGlass, "uglass", "#27343d", 0.2f, false, 0.4f},
        {&ArmyWork::mGrey, "ugrey", "#8c939b", 0.55f, true, 0, nullptr, true},
        {&ArmyWork::mBurnt, "uburnt", "#1c1a17", 1},
        {&ArmyWork::mRed, "ured", BLACK, 1, false, 0, "#ff2a2a"},
        {&ArmyWork::mBlue, "ublue", BLACK, 1, false, 0, "#2f6bff"},
        {&ArmyWork::mShell, "ushell", BLACK, 1, false, 0, "#ffe7a0"},
        {&ArmyWork::mBomb, "ubomb", "#30332c", 0.6f},
        {&ArmyWork::mGunship, "ugunship", "#3f4638", 0.7f, true},
        {&ArmyWork::mInterceptor, "uinterceptor", "#5c636b", 0.5f, true, 0, nullptr, true},
        {&ArmyWork::mBomber, "ubomber", "#4a4f55", 0.6f, true},
        {&ArmyWork::mHull, "uhull", "#5f6a74", 0.6f, true},
    };
    for (const Paint& p : paints) {
        const std::string key = p.smooth && real ? std::string(p.key) + "-smooth" : p.key;
        std::optional<Color> emis;
        if (p.emis) emis = Col::Hex(p.emis);
        MaterialRef& m = s.*p.field;
        m = Mats::Obj(
            key, Col::Hex(p.color),
            {.rough = p.rough, .metal = p.metal, .flat = p.smooth && !real, .twoSided = p.twoSided, .glow = emis});
        m->Set("_Recv", 0.0f);
    }
}

void MakeMeshes(ArmyWork& s) {
    s.uBox = Mats::UnitBox();
    s.uCyl = Mats::Mesh("ucyl8", [] { return Shapes::Cylinder(1, 1, 1, 8); });
    s.uIco = Mats::Mesh("ico1", [] { return Shapes::Ico(1, 1); });
    s.uCone = Mats::Mesh("ucone", [] { return Shapes::Cone(0.75f, 2.2f, 8); });
    const bool real = Look::Realistic();
    s.aIco = real ? Mats::Mesh("ico3", [] { return Shapes::Ico(1, 3); }) : s.uIco;
    s.aCyl = real ? Mats::Mesh("ucyl16", [] { return Shapes::Cylinder(1, 1, 1, 16); }) : s.uCyl;
    s.aCone = real ? Mats::Mesh("ucone16", [] { return Shapes::Cone(0.75f, 2.2f, 16); }) : s.uCone;
    s.uWing = Mats::Mesh("uwing", WingGeo);
    s.policePool = Mats::Mesh("ppool", [] { return Shapes::Plane(12, 12).RotateX(-M3::PI / 2); });
    s.policeLamps = Mats::Mesh("plamps", [] {
        return LampGeo(1.83f, -1.83f, 0.8f, std::array{-0.55f, 0.55f}, 0.36f, 0.2f);
    });
    s.policeBeam =
        Mats::Mesh("pbeam", [] { return Shapes::Plane(6, 12).RotateX(-M3::PI / 2).Translate(0, 0.09f, 7.9f); });
}

}  // namespace

void Army::InitMilitary() {
    work = std::make_shared<ArmyWork>();
    work->unitRoot = &Node::Make("Military", sim.root.Get());
    MakeMaterials(*work);
    MakeMeshes(*work);
}

Node& Sim::Part(const MeshRef& mesh, const MaterialRef& material, Node& parent, const Vec3& pos, const Vec3& scale,
                const Quat& rotation, bool shadow) {
    Node& node = Node::Make("p", &parent);
    node.SetLocal(pos, rotation);
    node.SetLocalScale(scale);
    auto& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = shadow ? ShadowMode::On : ShadowMode::Off;
    Mats::FitBounds(renderer, mesh);
    return node;
}

Node& Grp(Node& parent, const std::string& name, const Vec3& pos) {
    Node& node = Node::Make(name, &parent);
    node.SetLocalPosition(pos);
    return node;
}

std::unique_ptr<Unit> Army::MakeUnit(UType type) {
    auto unit = std::make_unique<Unit>(type, Def(type));
    unit->id = ++unitSeq;
    const Model& model = ModelOf(type);
    Node& top = Grp(*work->unitRoot, model.name);
    Node& g = Grp(top, "g");
    g.SetLocalScale(model.scale);
    unit->mesh = &top;

    Builder builder{sim, *work, *unit, top, g};
    unit->boat = sim.city.Afloat() && unit->def.by == Travel::Road;
    if (!unit->boat)
        (builder.*model.build)();
    else if (type == UType::Police) {
        unit->label = L::N("Police launch");
        builder.PoliceLaunch();
    } else {
        unit->label = L::N("Gunboat");
        builder.Gunboat();
    }
    CollectRenderers(top, unit->renderers);
    return unit;
}

}  // namespace vantorel
