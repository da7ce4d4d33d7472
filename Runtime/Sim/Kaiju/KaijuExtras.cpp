// Horns, frills, masks and what else a skin wears on head, arms, legs and at the tail's end.
#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"
#include "Runtime/Sim/Kaiju/KaijuFlesh.h"

namespace vantorel {

// What lies where `inside` is above 0, cut straight through the triangles, and lifted off.
static Geo Cut(const Geo& from, const std::function<float(const Vec3&)>& inside, float lift) {
    std::vector<float> depth;
    for (const Vec3& p : from.pos) depth.push_back(inside(p));
    Geo out;
    auto add = [&](const Vec3& p, const Vec3& normal) { out.Add(p + Normalized(normal) * lift, normal, {0, 0}); };
    for (size_t i = 0; i < from.idx.size(); i += 3) {
        const int first = out.V();
        for (size_t k = 0; k < 3; k++) {
            const int a = from.idx[i + k], b = from.idx[i + (k + 1) % 3];
            if (depth[a] > 0) add(from.pos[a], from.nrm[a]);
            if ((depth[a] > 0) == (depth[b] > 0)) continue;
            const float t = depth[a] / (depth[a] - depth[b]);
            add(from.pos[a] + (from.pos[b] - from.pos[a]) * t, from.nrm[a] + (from.nrm[b] - from.nrm[a]) * t);
        }
        for (int v = first + 1; v + 1 < out.V(); v++) out.idx.insert(out.idx.end(), {first, v, v + 1});
    }
    return out;
}

void KaijuCtx::HeadExtras() {
    Node& head = *P.head;
    for (float u : {-1.0f, 1.0f}) HeadSides(head, u);
    if (Has(SkinExtra::Nose)) {
        Horn(head, T(0, 1.2f, dz + 4.1f) * R(0.4f, 0, 0), 2.4f, 0.52f, -0.28f, 4, AK::Matte, cClaw);
        Horn(head, T(0, 1.45f, 2.8f) * R(0.1f, 0, 0), 1.1f, 0.3f, -0.2f, 3, AK::Matte, cClaw);
    }
    if (Has(SkinExtra::Crown))
        for (float i : {-2.0f, -1.0f, 0.0f, 1.0f, 2.0f}) {
            const float m = std::abs(i);
            Horn(head, T(0.72f * i, 2.1f - 0.2f * m, 0.35f + 0.25f * m) * R(-0.45f, 0, -0.3f * i), 2.3f - 0.45f * m,
                 0.3f, 0.12f, 3, AK::Metal, cClaw);
        }
    if (Has(SkinExtra::Gills)) Add(head, AK::Membrane, G().plate, T(0, 1.9f, 0.6f, 0.09f, 2, 3, -0.85f), cA1);
    if (Has(SkinExtra::Mane))
        for (int j = 0; j < 9; j++) {
            const auto n = static_cast<float>(j);
            const float x = 2.2f * (Rnd() - 0.5f);
            const float len = 2 + 1.2f * Rnd();
            const float pitch = -1.85f + 0.3f * (Rnd() - 0.5f);
            const float roll = 0.6f * (Rnd() - 0.5f);
            Add(head, AK::Matte, G().horn, T(x, 1.9f - 0.28f * n, -0.3f - 0.28f * n, 0.6f, len, 0.6f, pitch, 0, roll),
                cA3);
        }
    if (Has(SkinExtra::Visor)) Visor(head);
    if (Has(SkinExtra::Mask)) Mask();
    if (Has(SkinExtra::Plume)) {
        const std::array<Color, 5> feathers{cA3, cA2, cA1, cA3, cA2};
        for (int i = 0; i < 5; i++) {
            const auto n = static_cast<float>(i);
            Horn(head, T(1.6f, 1.8f, 1.4f) * R(-0.1f - 0.14f * n, 0, 0.13f * n - 0.5f),
                 4.8f + 1.3f * static_cast<float>(i % 2), 0.36f, 0.16f, 5, AK::Matte, feathers[i]);
        }
        Add(head, AK::Gloss, G().ico1, T(1.6f, 1.8f, 1.45f, 0.45f, 0.45f, 0.45f), cA2);
    }
    if (Has(SkinExtra::Frill)) Frill(head);
}

void KaijuCtx::HeadSides(Node& head, float u) {
    if (Has(SkinExtra::Brow))
        Horn(head, T(1.15f * u, 1.85f, 2) * R(-0.8f, 0, -0.4f * u), 1.8f, 0.34f, 0.28f, 3, AK::Matte, cClaw);
    if (Has(SkinExtra::Swept))
        Horn(head, T(1.25f * u, 1.85f, 0.9f) * R(-1.05f, 0, -0.38f * u), 4.6f, 0.48f, 0.16f, 5, AK::Gloss, cPlate);
    if (Has(SkinExtra::Antennae))
        Horn(head, T(0.85f * u, 1.95f, 0.1f) * R(-1.2f, 0, -0.32f * u), 5.2f, 0.17f, 0.13f, 5, AK::Plate, cPlate);
    if (Has(SkinExtra::Gills))
        for (float j : {0.0f, 1.0f, 2.0f})
            Horn(head, T(1.9f * u, 1 - 0.5f * j, 0.5f - 0.2f * j) * R(0.15f * j - 1.15f, 0, -(1 + 0.25f * j) * u),
                 3.6f - 0.6f * j, 0.34f, 0.22f, 3, AK::Membrane, cA1);
    if (Has(SkinExtra::Whiskers)) {
        constexpr float REST = 1.6f;
        Node& whisker = Make(&head, "whisker", 0.95f * u, 0.35f, dz + 4.5f);
        whisker.SetLocalRotation(M3::EulerXYZ(REST, 0, -u));
        Horn(whisker, Mat4(1), 7.5f, 0.13f, 0.24f, 6, AK::Metal, cA1);
        P.whiskers.push_back({&whisker, u < 0 ? -1 : 1, REST});
    }
    if (Has(SkinExtra::Antlers)) {
        Horn(head, T(u, 2, 1.3f) * R(-0.85f, 0, -0.3f * u), 3.3f, 0.3f, 0.2f, 4, AK::Metal, cA1);
        Horn(head, T(1.15f * u, 2.6f, 0.8f) * R(-0.1f, 0, -0.75f * u), 1.4f, 0.17f, 0.12f, 3, AK::Metal, cA1);
    }
}

void KaijuCtx::Visor(Node& head) {
    for (const Ref<Node>& eye : P.eyes) eye->Get<MeshRenderer>()->SetEnabled(false);
    Add(head, AK::Glow, G().box, T(0, 1.05f, 3, 3.3f, 0.32f, 1.1f), Col::Hex("#111111"));
    Shell(
        [](const Vec3& p) {
            const float brow = std::min({p.y - 1.35f, 4 - p.z, p.z - 0.2f});
            const float cheek = std::min({0.8f - p.y, p.y + 0.35f, 2.1f - p.z, p.z - 0.2f, std::abs(p.x) - 1});
            return std::max(brow, cheek);
        },
        0.75f, cA1, cPlate);
    P.scanMat = Mats::Obj("k." + sk.id + ".scan", Color(0, 0, 0), {.glow = Col::Mul(Col::Hex("#ffd0c0"), 4)});
    P.scanMat->Set("_Recv", 0);
    Node& light = Blob(P.scanMat, {0.5f, 0.36f, 1.14f}, {0, 1.05f, 3}, head, Mats::UnitBox(), false);
    light.name = "scan";
    P.scan = &light;
}

// What lies on the face like a second skin: where `inside` is above 0, with an edge of its own colour. `inside` is how
// far a place is from the edge.
void KaijuCtx::Shell(const std::function<float(const Vec3&)>& inside, float metal, const Color& edge,
                     const Color& color) {
    constexpr float EDGE = 0.13f;
    const std::string key = "k." + sk.id + ".shell";
    const MeshRef mesh = Mats::Mesh(key, [&] {
        Geo shell;
        auto add = [&](float from, float to, float lift, const Color& paint) {
            const Geo inner = Cut(
                KaijuFlesh::Face(sk), [&](const Vec3& p) { return inside(p) - from; }, 0);
            shell.Merge(Cut(
                            inner, [&](const Vec3& p) { return to - inside(p); }, lift),
                        Mat4(1), paint);
        };
        add(0, EDGE, 0.15f, edge);
        add(EDGE, 99, 0.11f, color);
        return shell;
    });
    const MaterialRef paint =
        Mats::Obj(key, Color(1, 1, 1),
                  {.rough = metal > 0 ? 0.4f : 0.3f, .metal = metal, .vertexColors = true, .twoSided = true});
    paint->Keyword("_WORN");
    paint->Set("_Recv", 0);
    Blob(paint, Vec3(1), Vec3(0), *P.head, mesh).name = "shell";
}

// Gilded edges, and the eyes look through it.
void KaijuCtx::Mask() {
    Shell(
        [](const Vec3& p) {
            const float eye = glm::length(Vec2((p.z - 3.15f) / 0.62f, (p.y - 1.02f) / 0.36f)) - 1;
            const float below = p.y - 0.45f - 0.12f * std::max(0.0f, p.z - 2.5f);
            const float behind = p.z - 2.2f + 0.4f * (p.y - 0.6f), nose = 4.7f - p.z - 0.4f * std::abs(p.x);
            return std::min({0.36f * eye, below, 0.8f * behind, 0.8f * nose});
        },
        0, cA1, cA3);
    Add(*P.head, AK::Gloss, G().ico1, T(0, 1.6f, 2.75f, 0.24f, 0.16f, 0.36f), cA2);
    for (float u : {-1.0f, 1.0f}) Add(*P.head, AK::Gloss, G().ico1, T(1.95f * u, 1.1f, 2, 0.2f, 0.24f, 0.24f), cA2);
}

void KaijuCtx::Frill(Node& head) {
    constexpr float FROM = -0.3f, SPAN = M3::PI + 0.6f;
    constexpr int EDGE = 23;
    Node& frill = Make(&head, "frill", 0, 1.1f, -0.5f);
    P.frill = &frill;
    pOf.push_back({&frill, 1.0f});
    Geo fan;
    fan.Add(Vec3(0), {0, 0, 1}, {0, 0});
    for (int n = 0; n < EDGE; n++) {
        const float angle = FROM + SPAN * static_cast<float>(n) / (EDGE - 1);
        fan.Add({5.2f * std::cos(angle), 5.2f * std::sin(angle), 0}, {0, 0, 1}, {0, 0});
        if (n > 0) fan.idx.insert(fan.idx.end(), {n, n + 1, 0});
    }
    Add(frill, AK::Membrane, fan, Mat4(1), cA1);
    for (int j = 0; j < 9; j++)
        Add(frill, AK::Metal, G().horn,
            T(0, 0, 0.05f, 0.2f, 5.6f, 0.2f, 0, 0, FROM + SPAN * static_cast<float>(j) / 8 - M3::PI / 2), cClaw);
}

void KaijuCtx::ArmExtras(Node& shoulder, Node& elbow) {
    if (Has(SkinExtra::ArmSpikes))
        for (float i : {0.0f, 1.0f, 2.0f}) {
            const float turn = M3::TAU * Rnd();
            Add(shoulder, AK::Plate, G().spike,
                T(0, -0.6f - 1.35f * i, -1.3f, 0.55f, 1.6f - 0.3f * i, 0.55f, 0.4f - M3::PI / 2, turn), cPlate);
        }
    if (Has(SkinExtra::Shards))
        for (float i : {-1.0f, 0.0f, 1.0f})
            Add(shoulder, AK::Plate, G().prism,
                T(0.35f * i, -0.4f - 0.7f * (i + 1), -1.2f, 0.7f, 2.3f - 0.4f * (i + 1), 0.7f, 0.55f - M3::PI / 2, 0,
                  0.4f * i),
                cPlate);
    if (Has(SkinExtra::ArmFins)) {
        const bool fins = sk.back == BackStyle::Fins;
        Add(elbow, fins ? AK::Plate : AK::Membrane, G().plate, T(0, -2.2f, -1, 0.08f, 1.4f, 2.8f, -M3::PI / 2),
            fins ? cPlate : cA1);
    }
    if (Has(SkinExtra::Gauntlets)) {
        Add(elbow, AK::Metal, G().box, T(0, -2.6f, 0, 2.8f, 3.3f, 3), cPlate);
        for (float y : {-1.4f, -3.6f}) Add(elbow, AK::Matte, G().box, T(0, y, 0, 3, 0.35f, 3.2f), cHide);
        Add(shoulder, AK::Metal, G().ico1, T(0, -0.1f, 0, 2.2f, 1.5f, 2.3f), cPlate);
    }
    if (Has(SkinExtra::Cuffs))
        for (const Vec2& cuff : {Vec2(-3.5f, 1.2f), Vec2(-1, 1.05f)})
            Add(elbow, AK::Metal, G().ring, T(0, cuff.x, 0, cuff.y * arm, 1.6f, (cuff.y + 0.1f) * arm), cA1);
}

void KaijuCtx::LegExtras(Node& knee) {
    if (Has(SkinExtra::Gauntlets)) Add(knee, AK::Metal, G().box, T(0, -0.5f, 1.6f, 2.9f, 2.5f, 0.9f, 0.15f), cPlate);
    if (Has(SkinExtra::Cuffs)) Add(knee, AK::Metal, G().ring, T(0, -3.9f, 0, 2.2f * leg, 2.2f, 2.4f * leg), cA1);
}

void KaijuCtx::BuildTip(Node& segment, float len) {
    constexpr float BACKWARD = -M3::PI / 2;
    auto pointing = [](const Vec3& at, const Vec3& direction, const Vec3& size) {
        return TRS(at, M3::FromTo({0, 1, 0}, Normalized(direction)), size);
    };
    switch (sk.tip) {
        case TailTip::Crystal:
            for (float i : {0.0f, 1.0f, 2.0f}) {
                const float c = i - 1, w = 0.85f - 0.15f * i;
                Add(segment, AK::Plate, G().prism,
                    T(0.3f * c, 0.1f, -len, w, 3.8f - 0.8f * i, w, 0.25f * c + BACKWARD, 0, 0.5f * c), cPlate);
            }
            break;
        case TailTip::Club:
            Add(segment, AK::Gloss, G().ico1, T(0, 0, -0.9f - len, 1.6f, 1.3f, 1.9f), cPlate);
            for (const Vec3& way : {Vec3(1, 0.1f, 0), Vec3(-1, 0.1f, 0), Vec3(0, 1, 0), Vec3(0.7f, 0.7f, -0.2f),
                                    Vec3(-0.7f, 0.7f, -0.2f), Vec3(0, 0.3f, -1)}) {
                const Vec3 n = Normalized(way);
                Add(segment, AK::Plate, G().spike,
                    pointing({1.35f * n.x, 1.1f * n.y, -0.9f - len + 1.6f * n.z}, n, {0.5f, 1.3f, 0.5f}), cPlate);
            }
            break;
        case TailTip::Blade:
            Add(segment, AK::Plate, G().plate, T(0, 0, 0.3f - len, 0.1f, 3.6f, 2, BACKWARD), cPlate);
            break;
        case TailTip::Spear:
            Add(segment, AK::Plate, G().plate, T(0, 0, 0.2f - len, 0.32f, 2.8f, 1.5f, BACKWARD), cPlate);
            break;
        case TailTip::Fluke:
            for (float u : {-1.0f, 1.0f})
                Add(segment, AK::Membrane, G().plate,
                    T(0, 0, 0.2f - len) * R(0, 0, M3::PI / 2) * T(0, 0, 0, 0.1f, 3.4f, 1.7f, 0.5f * u + BACKWARD), cA1);
            break;
        case TailTip::Tuft:
            for (int i = 0; i < 6; i++) {
                const float x = 0.9f * (Rnd() - 0.5f);
                const float y = 0.9f * (Rnd() - 0.15f);
                const float strand = 2.2f + 1.4f * Rnd();
                Add(segment, AK::Matte, G().horn, pointing({0, 0, 0.3f - len}, {x, y, -1}, {0.55f, strand, 0.55f}),
                    cA3);
            }
            break;
        case TailTip::None:
            break;
    }
}

}  // namespace vantorel
