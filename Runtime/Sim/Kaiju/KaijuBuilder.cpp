#include "Runtime/Sim/Kaiju/KaijuBuilder.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"
#include "Runtime/Sim/Kaiju/KaijuFlesh.h"
#include "Runtime/Sim/Kaiju/KaijuModel.h"

namespace vantorel {

KaijuRigParts KaijuBuilder::Build(const SkinDef& skin, Node* parent) {
    if (KaijuModel::Available(skin)) return KaijuModel::Build(skin, parent);
    KaijuRigParts rig = KaijuCtx(skin).Build(parent);
    KaijuFlesh::Cover(rig, skin);
    return rig;
}

namespace {

uint32_t SeedOf(const std::string& id) {
    uint32_t seed = 2166136261u;
    for (unsigned char unit : id) seed = (seed ^ unit) * 16777619u;
    return seed ? seed : 1;
}

const Color WHITE(1, 1, 1), BLACK(0, 0, 0);
constexpr float GAZE = 0.8f;  // how far each eye looks outward

// Looks along z, with a dark slit from pole to pole. A vertex's alpha says how much it glows.
Geo Eye() {
    constexpr std::array TURNS{-1.5f, -1.0f, -0.55f, -0.3f, -0.17f, 0.0f, 0.17f, 0.3f, 0.55f, 1.0f, 1.5f};
    constexpr int ROWS = 9;
    Geo eye;
    for (int row = 0; row < ROWS; row++)
        for (float turn : TURNS) {
            const float up = M3::PI * (static_cast<float>(row) / (ROWS - 1) - 0.5f);
            const Vec3 p(std::cos(up) * std::sin(turn), std::sin(up), std::cos(up) * std::cos(turn));
            eye.Add(p, p, {0, 0});
            const float away = std::abs(turn);
            eye.col.emplace_back(1, 1, 1, away < 0.2f ? 0.0f : p.z < 0.6f ? 0.25f : 1.0f);
        }
    constexpr int WIDE = TURNS.size();
    for (int row = 0; row + 1 < ROWS; row++)
        for (int i = 0; i + 1 < WIDE; i++) {
            const int a = row * WIDE + i, b = a + 1, c = a + WIDE, d = c + 1;
            eye.idx.insert(eye.idx.end(), {a, b, d, a, d, c});
        }
    return eye;
}

}  // namespace

KaijuCtx::KaijuCtx(const SkinDef& skin)
    : sk(skin),
      bulk(skin.bulk),
      arm(skin.arm),
      tail(skin.tail),
      leg(skin.leg),
      snout(skin.snout),
      dz((skin.snout - 1) * 1.6f),
      deep((skin.bulk - 1) * 4.5f),
      seed(SeedOf(skin.id)) {}

float KaijuCtx::Rnd() {
    seed ^= seed << 13;
    seed ^= seed >> 17;
    seed ^= seed << 5;
    return static_cast<float>(seed >> 8) / 16777216.0f;
}

const KaijuCtx::Geos& KaijuCtx::G() {
    static const Geos geos = [] {
        Geos g;
        g.ico1 = Shapes::Ico(1, 1);
        g.ico0 = Shapes::Ico(1, 0);
        g.plate = Shapes::Cone(1, 1, 4).Translate(0, 0.5f, 0);
        g.claw = Shapes::Cone(0.28f, 1.6f, 5).Translate(0, 0.8f, 0).RotateX(M3::PI);  // hangs down
        g.horn = Shapes::Cone(0.5f, 1, 7).Translate(0, 0.5f, 0);
        g.spike = Shapes::Cone(0.5f, 1, 3).Translate(0, 0.5f, 0);
        g.prism = Shapes::Cylinder(0.12f, 0.5f, 1, 6).Translate(0, 0.5f, 0);
        g.box = Shapes::Box(1, 1, 1);
        g.sphere = Shapes::Sphere(1, 8, 6);
        g.coral = Shapes::Cylinder(0.34f, 0.5f, 1, 6).Translate(0, 0.5f, 0);
        g.post = Shapes::Cylinder(0.5f, 0.5f, 1, 6).Translate(0, 0.5f, 0);
        g.barnacle = Shapes::Cylinder(0.28f, 0.5f, 0.5f, 7).Translate(0, 0.25f, 0).RotateX(M3::PI / 2);
        g.ring = Shapes::Torus(1, 0.14f, 5, 16).RotateX(M3::PI / 2);
        return g;
    }();
    return geos;
}

KaijuRigParts KaijuCtx::Build(Node* parent) {
    icoMesh = Mats::Mesh("ico1", [] { return G().ico1; });
    plateMesh = Mats::Mesh("plate", [] { return G().plate; });
    clawMesh = Mats::Mesh("claw", [] { return G().claw; });
    Materials();

    P.root = &Make(parent, "Kaiju", 0, 0, 0);
    Trunk();
    if (sk.back == BackStyle::Classic)
        ClassicBack();
    else if (sk.back == BackStyle::Sail)
        Sail();
    else
        for (int i = 0; i < static_cast<int>(BACK_ROWS.size()); i++) BackRow(BACK_ROWS[i], i);
    Head();
    for (int side : {-1, 1}) Arm(side);
    for (int side : {-1, 1}) Leg(side);
    Tail();
    Marks();
    Flush();
    return std::move(P);
}

void KaijuCtx::Materials() {
    auto obj = [&](const char* suffix, const Color& color, float rough, float metal, bool flat,
                   const std::optional<Color>& emission = {}, bool vertexColors = false, bool twoSided = false) {
        MaterialRef material = Mats::Obj("k." + sk.id + "." + suffix, color,
                                         {.rough = rough,
                                          .metal = metal,
                                          .flat = flat,
                                          .vertexColors = vertexColors,
                                          .twoSided = twoSided,
                                          .glow = emission});
        material->Set("_Recv", 0);
        return material;
    };
    P.skin = obj("skin", Col::Hex(sk.skin), std::min(1.0f, 0.8f * sk.gloss), sk.metal > 0 ? sk.metal : 0.05f, true);
    P.hide = obj("hide", Col::Hex(sk.hide), std::min(1.0f, 0.85f * sk.gloss), sk.metal, true);
    P.belly = obj("belly", Col::Hex(sk.belly), std::min(1.0f, 0.9f * sk.gloss), 0.6f * sk.metal, true);
    P.claw = obj("claws", Col::Hex(sk.claw), sk.clawMetal > 0 ? 0.3f : 0.5f, sk.clawMetal, true);
    P.eyeEmis = Col::Hex(sk.eye);
    P.eye = obj("eyes", BLACK, 1, 0, false, P.eyeEmis, true);

    P.glowCol = Col::Hex(sk.glow);
    P.glow2Col = Col::Hex(sk.glow2.empty() ? sk.glow : sk.glow2);
    P.plateEmis = Col::Mul(P.glowCol, sk.plateGlow);
    P.plate = sk.back == BackStyle::Classic
                  ? obj("plates", Col::Hex(sk.plate), 0.55f, 0, true, Col::Mul(P.glowCol, 0.12f))
                  : obj("plates", WHITE, sk.plateRough, sk.plateMetal, true, Col::Mul(P.plateEmis, 0.12f), true, true);

    auto living = [](const MaterialRef& material, float rim, float sheen) {
        material->Keyword("_SKIN");
        material->Set("_Skin", 1);
        material->Set("_SkinRim", rim);
        material->Set("_SkinSheen", sheen);
    };
    living(P.skin, 1, 1);
    living(P.hide, 0.9f, 1.3f);
    living(P.belly, 0.5f, 0.4f);

    P.glow = obj("a.glow", WHITE, 0.5f, 0, true, Col::Mul(P.glowCol, 1.6f), true);
    P.glow2 = obj("a.glow2", WHITE, 0.5f, 0, true, Col::Mul(P.glow2Col, 1.2f), true);
    mats = {P.plate,
            obj("a.matte", WHITE, 0.75f, 0, true, {}, true),
            obj("a.gloss", WHITE, 0.3f, 0.1f, true, {}, true),
            obj("a.metal", WHITE, 0.3f, 0.85f, true, {}, true),
            P.glow,
            P.glow2,
            obj("a.membrane", WHITE, 0.55f, 0, true, {}, true, true)};
    for (AK kind : {AK::Plate, AK::Matte, AK::Gloss, AK::Metal, AK::Membrane})
        mats[static_cast<size_t>(kind)]->Keyword("_WORN");
    P.claw->Keyword("_WORN");
    P.plate->Keyword("_SEAM", sk.back == BackStyle::Armor);  // steel that glows where its plates meet

    auto accent = [](const std::string& own, const std::string& other) { return Col::Hex(own.empty() ? other : own); };
    cPlate = Col::Hex(sk.plate);
    cPlate2 = accent(sk.plate2, sk.plate);
    cClaw = Col::Hex(sk.claw);
    cHide = Col::Hex(sk.hide);
    cA1 = accent(sk.a1, sk.plate);
    cA2 = accent(sk.a2, sk.hide);
    cA3 = accent(sk.a3, sk.belly);
}

void KaijuCtx::Trunk() {
    const float b = bulk;
    Node& hips = Make(P.root.Get(), "hips", 0, 11, 0);
    P.hips = &hips;
    hipBlob = &Blob(P.skin, {5.3f * b, 4.7f, 5.8f * b}, {0, 0, -0.6f}, hips);

    Node& torso = Make(&hips, "torso", 0, 2.6f, 0.8f);
    torso.SetLocalRotation(M3::EulerXYZ(0.3f, 0, 0));
    P.torso = &torso;
    P.chest = &Blob(P.skin, {4.9f * b, 7.4f, 4.5f * b}, {0, 5, 0}, torso);
    Blob(P.belly, {3.5f * b, 6, 2.3f}, {0, 4.4f, deep + 2.5f}, torso);
    for (int i = 0; i < 6; i++) {
        auto n = static_cast<float>(i);
        Blob(P.hide, {(3.4f - 0.2f * n) * b, 0.5f, 1.6f}, {0, 1 + 1.7f * n, deep + 3.2f - 0.12f * n}, torso);
    }
    pOf = {{&torso, 0.75f}, {&hips, 0.6f}};
    orderOf = {{&torso, 0.0f}, {&hips, 0.0f}};
}

void KaijuCtx::ClassicBack() {
    for (const BackPlace& row : BACK_ROWS)
        for (int j = -1; j <= 1; j++) {
            const bool middle = j == 0;
            const auto side = static_cast<float>(j);
            Node& plate = Blob(P.plate, {0.32f * row.s, middle ? row.h : 0.7f * row.h, 1.6f * row.s},
                               {1.2f * side, row.y + 1.5f, middle ? -3.8f : -3.6f}, *P.torso, plateMesh);
            plate.SetLocalRotation(M3::EulerXYZ(-0.55f, 0, 0.35f * side));
            P.plates.push_back({plate.Get<MeshRenderer>(), 0.55f + 0.45f * (row.y + 0.2f) / 8.8f});
        }
}

void KaijuCtx::Head() {
    Node& neck = Make(P.torso.Get(), "neck", 0, 10.6f, 1.4f + deep / 2);
    neck.SetLocalRotation(M3::EulerXYZ(-0.4f, 0, 0));
    P.neck = &neck;
    Blob(P.skin, {2.5f, 3, 2.7f}, {0, 1.2f, 0.6f}, neck);

    Node& head = Make(&neck, "head", 0, 2.8f, 1.4f);
    head.SetLocalScale(sk.head);
    P.head = &head;
    pOf.insert(pOf.end(), {{&neck, 1.0f}, {&head, 1.0f}});
    orderOf.push_back({&head, 1.5f});
    headBlob = &Blob(P.skin, {2.1f, 1.7f, 2.5f}, {0, 0.5f, 0.6f}, head);
    Blob(P.skin, {1.9f, 1.35f, 2.3f * snout}, {0, 0.1f, 3.6f + dz / 2}, head);
    for (float x : {1.25f, -1.25f}) Blob(P.hide, {0.9f, 0.45f, 1.5f}, {x, 1.55f, 2.5f}, head);
    for (float x : {1.45f, -1.45f}) {
        Node& eye = Blob(P.eye, {0.34f, 0.26f, 0.34f}, {x, 1.05f, 3.1f}, head, Mats::Mesh("eye", Eye), false);
        eye.SetLocalRotation(M3::EulerXYZ(0, x > 0 ? GAZE : -GAZE, 0));
        P.eyes.push_back(&eye);
    }

    Node& jaw = Make(&head, "jaw", 0, -0.5f, 0.6f);
    P.jaw = &jaw;
    Blob(P.belly, {1.9f, 0.75f, 3.1f * snout}, {0, -0.4f, 2.3f + dz / 2}, jaw);
    for (int i = -2; i <= 2; i++) {
        auto n = static_cast<float>(i);
        Node& tooth =
            Blob(P.claw, {0.5f, 0.35f, 0.5f}, {0.55f * n, 0.05f, dz + 4.5f - 0.35f * std::abs(n)}, jaw, clawMesh);
        tooth.SetLocalRotation(M3::EulerXYZ(M3::PI, 0, 0));
    }
    P.mouth = &Make(&head, "mouth", 0, -0.2f, dz + 5.8f);
    P.throat = &Make(&head, "throat", 0, -1.5f, 3);
    HeadExtras();
}

void KaijuCtx::Arm(int side) {
    const auto s = static_cast<float>(side);
    Node& shoulder = Make(P.torso.Get(), "shoulder", s * (4.3f + 4.9f * (bulk - 1)), 8.4f, 1.6f);
    shoulder.SetLocalRotation(M3::EulerYXZ(-0.7f, 0, 0));
    limbBlobs.push_back(&Blob(P.skin, {1.45f * arm, 3.1f, 1.55f * arm}, {0, -2.5f, 0}, shoulder));
    Node& elbow = Make(&shoulder, "elbow", 0, -5, 0);
    elbow.SetLocalRotation(M3::EulerXYZ(-0.9f, 0, 0));
    limbBlobs.push_back(&Blob(P.skin, {1.15f * arm, 2.7f, 1.25f * arm}, {0, -2.2f, 0}, elbow));
    for (float k : {-1.0f, 0.0f, 1.0f})
        Blob(P.claw, Vec3(1), {0.55f * k * arm, -4.6f, 0.3f}, elbow, clawMesh)
            .SetLocalRotation(M3::EulerXYZ(0.35f, 0, 0));
    P.arms.push_back({&shoulder, &elbow, side});
    pOf.insert(pOf.end(), {{&shoulder, 0.8f}, {&elbow, 0.8f}});
    orderOf.insert(orderOf.end(), {{&shoulder, 1.0f}, {&elbow, 2.0f}});
    ArmExtras(shoulder, elbow);
}

// The legs hang from the root: turning the hips leaves the feet where they stand.
void KaijuCtx::Leg(int side) {
    const auto s = static_cast<float>(side);
    Node& hip = Make(P.root.Get(), "leg", s * 4.4f * (1 + 0.8f * (bulk - 1)), 11, -0.4f);
    limbBlobs.push_back(&Blob(P.skin, {3.1f * leg, 4.7f, 3.7f * leg}, {0, -2.4f, 0.4f}, hip));
    upperLegs.push_back({limbBlobs.back(), side});
    Node& knee = Make(&hip, "knee", 0, -5.4f, 0.7f);
    limbBlobs.push_back(&Blob(P.skin, {2.1f * leg, 3.4f, 2.3f * leg}, {0, -2.3f, -0.6f}, knee));
    Node& foot = Make(&knee, "foot", 0, -5, -0.4f);
    Blob(P.hide, {2.5f * leg, 1.1f, 3.6f}, {0, 0.1f, 1.2f}, foot);
    for (float k : {-1.0f, 0.0f, 1.0f})
        Blob(P.claw, {1.2f, 0.8f, 1.2f}, {k * leg, -0.3f, 4.3f}, foot, clawMesh)
            .SetLocalRotation(M3::EulerXYZ(-1.35f, 0, 0));
    P.legs.push_back({&hip, &knee, &foot, side});
    pOf.insert(pOf.end(), {{&hip, 0.4f}, {&knee, 0.4f}});
    orderOf.insert(orderOf.end(), {{&hip, 1.0f}, {&knee, 2.0f}});
    LegExtras(knee);
}

void KaijuCtx::Tail() {
    Node& root = Make(P.hips.Get(), "tail", 0, -0.6f, -4.8f * bulk);
    root.SetLocalRotation(M3::EulerXYZ(-0.36f, 0, 0));
    P.tailRoot = &root;
    Node* last = &root;
    float lenBefore = 0;
    for (int k = 0; k < 10; k++) {
        const auto n = static_cast<float>(k);
        const float len = (3 - 0.12f * n) * tail, r = 3.3f * (1 - n / 11.5f), place = 0.5f * (1 - n / 9);
        Node& segment = Make(last, "tailseg", 0, 0, -lenBefore);
        tailBlobs.push_back(&Blob(P.skin, {r, 0.88f * r, 0.8f * len}, {0, 0, -len / 2}, segment));
        pOf.push_back({&segment, place});
        orderOf.push_back({&segment, 2 + 0.9f * n});
        if (sk.back == BackStyle::Classic) {
            Node& plate = Blob(P.plate, {0.3f * (1.2f - 0.08f * n), 1.9f - 0.14f * n, 1.3f - 0.07f * n},
                               {0, 0.7f * r, -len / 2}, segment, plateMesh);
            plate.SetLocalRotation(M3::EulerXYZ(-0.6f, 0, 0));
            P.plates.push_back({plate.Get<MeshRenderer>(), place});
        } else {
            TailPiece(segment, k, r, len);
        }
        segment.SetLocalRotation(M3::EulerXYZ(k == 0 ? 0 : 0.035f, 0, 0));
        P.tail.push_back(&segment);
        last = &segment;
        lenBefore = len;
    }
    BuildTip(*last, lenBefore);
}

Node& KaijuCtx::Make(Node* parent, const char* name, float x, float y, float z) {
    Node& node = Node::Make(name, parent);
    node.SetLocalPosition({x, y, z});
    return node;
}

Node& KaijuCtx::Blob(const MaterialRef& material, const Vec3& scale, const Vec3& position, Node& parent,
                     const MeshRef& mesh, bool shadow) {
    Node& blob = Make(&parent, "blob", position.x, position.y, position.z);
    blob.SetLocalScale(scale);
    const MeshRef& drawn = mesh ? mesh : icoMesh;
    auto& renderer = blob.Add<MeshRenderer>(drawn, material);
    renderer.shadows = shadow ? ShadowMode::On : ShadowMode::Off;
    Mats::FitBounds(renderer, drawn);
    P.renderers++;
    return blob;
}

void KaijuCtx::Add(Node& joint, AK kind, const Geo& geo, const Mat4& m, const Color& color) {
    auto buffer = std::ranges::find_if(geos, [&](const Buffer& b) { return b.joint == &joint && b.kind == kind; });
    if (buffer == geos.end()) buffer = geos.insert(geos.end(), {&joint, kind, {}});
    buffer->geo.Merge(geo, m, color);
}

Mat4 KaijuCtx::T(float x, float y, float z, float sx, float sy, float sz, float rx, float ry, float rz) {
    return Shapes::TRS(x, y, z, sx, sy, sz, rx, ry, rz);
}

Mat4 KaijuCtx::BlobM(const Node& blob) { return TRS(blob.LocalPosition(), blob.LocalRotation(), blob.LocalScale()); }

Mat4 KaijuCtx::Frame(const Vec3& n, const std::optional<Vec3>& along, float lift) {
    const Vec3 z = Normalized(n);
    Vec3 x = along ? *along - z * glm::dot(z, *along) : Vec3(0);
    if (glm::dot(x, x) < 1e-6f) x = glm::cross(std::abs(z.y) > 0.92f ? Vec3(1, 0, 0) : Vec3(0, 1, 0), z);
    x = Normalized(x);
    return Mat4(Vec4(x, 0), Vec4(glm::cross(z, x), 0), Vec4(z, 0), Vec4(z * lift, 1));
}

void KaijuCtx::Stick(Node& blob, const Geo& geo, AK kind, const Color& color, const Vec3& n, const Vec3& size,
                     const std::optional<Vec3>& along, float lift) {
    Add(*blob.Parent(), kind, geo, BlobM(blob) * Frame(n, along, lift) * S(size.x, size.y, size.z), color);
}

void KaijuCtx::Horn(Node& joint, Mat4 m, float len, float rad, float bend, int segs, AK kind, const Color& color) {
    const auto count = static_cast<float>(segs);
    const float step = len / count;
    for (int i = 0; i < segs; i++) {
        const auto n = static_cast<float>(i);
        const float top = std::max(0.02f, (1 - (n + 1) / count) * rad), bottom = (1 - n / count) * rad;
        // A little longer than its step, so that the bend opens no gap.
        Geo part = Shapes::Cylinder(top, bottom, 1.06f * step, 7).Translate(0, 0.5f * step, 0);
        Add(joint, kind, part, m, color);
        m = m * T(0, step, 0) * R(bend, 0, 0);
    }
}

Vec3 KaijuCtx::RandDir(float minY) {
    for (int i = 0; i < 200; i++) {
        const float x = 2 * Rnd() - 1;
        const float y = 2 * Rnd() - 1;
        const float z = 2 * Rnd() - 1;
        const float d = x * x + y * y + z * z;
        if (d <= 0.05f || d >= 1) continue;
        const Vec3 v = Vec3(x, y, z) / std::sqrt(d);
        if (v.y > minY) return v;
    }
    return {0, 1, 0};
}

Vec3 KaijuCtx::RandVec() {
    const float x = Rnd() - 0.5f;
    const float y = Rnd() - 0.5f;
    const float z = Rnd() - 0.5f;
    return {x, y, z};
}

float KaijuCtx::Avg(const Node& blob) {
    const Vec3& s = blob.LocalScale();
    return (s.x + s.y + s.z) / 3;
}

void KaijuCtx::Flush() {
    auto valueOf = [](const std::vector<std::pair<Node*, float>>& values, const Node* joint, float otherwise) {
        for (const auto& [node, value] : values)
            if (node == joint) return value;
        return otherwise;
    };
    for (const Buffer& buffer : geos) {
        MeshRef mesh = buffer.geo.ToMesh("addon");
        mesh->RecalculateBounds();
        P.meshes.push_back(mesh);
        Node& node = Make(buffer.joint, "addon", 0, 0, 0);
        auto& renderer = node.Add<MeshRenderer>(mesh, mats[static_cast<size_t>(buffer.kind)]);
        if (buffer.kind == AK::Glow || buffer.kind == AK::Glow2) renderer.shadows = ShadowMode::Off;
        P.renderers++;
        if (buffer.kind == AK::Plate) P.plates.push_back({&renderer, valueOf(pOf, buffer.joint, 0.6f)});
        if (buffer.kind == AK::Glow2) P.circuits.push_back({&renderer, valueOf(orderOf, buffer.joint, 1)});
    }
}

}  // namespace vantorel
