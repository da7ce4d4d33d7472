// Horns, frills, masks and what else a skin wears on head, arms, legs and at the tail's end.
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

void KaijuCtx::HeadExtras() {
    Node& head = *P.head;
    for (float u : {-1.0f, 1.0f}) HeadSides(head, u);
    if (Has(SkinExtra::Nose)) {
        Horn(head, T(0, 1.2f, dz + 4.1f) * R(0.4f, 0, 0), 2.4f, 0.52f, -0.28f, 4, AK::Matte, cClaw);
        Horn(head, T(0, 1.75f, 2.8f) * R(0.1f, 0, 0), 1.1f, 0.3f, -0.2f, 3, AK::Matte, cClaw);
    }
    if (Has(SkinExtra::Crown))
        for (float i : {-2.0f, -1.0f, 0.0f, 1.0f, 2.0f}) {
            const float m = std::abs(i);
            Horn(head, T(0.72f * i, 2.35f - 0.2f * m, 0.35f + 0.25f * m) * R(-0.45f, 0, -0.3f * i), 2.3f - 0.45f * m,
                 0.3f, 0.12f, 3, AK::Metal, cClaw);
        }
    if (Has(SkinExtra::Gills)) Add(head, AK::Membrane, G().plate, T(0, 2.3f, 0.6f, 0.09f, 2, 3, -0.85f), cA1);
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
            Horn(head, T(1.85f, 2.2f, 1.6f) * R(-0.1f - 0.14f * n, 0, 0.13f * n - 0.5f),
                 4.8f + 1.3f * static_cast<float>(i % 2), 0.36f, 0.16f, 5, AK::Matte, feathers[i]);
        }
        Add(head, AK::Gloss, G().ico1, T(1.85f, 2.2f, 1.65f, 0.45f, 0.45f, 0.45f), cA2);
    }
    if (Has(SkinExtra::Frill)) Frill(head);
}

void KaijuCtx::HeadSides(Node& head, float u) {
    if (Has(SkinExtra::Brow))
        Horn(head, T(1.15f * u, 1.85f, 2) * R(-0.8f, 0, -0.4f * u), 1.8f, 0.34f, 0.28f, 3, AK::Matte, cClaw);
    if (Has(SkinExtra::Swept))
        Horn(head, T(1.25f * u, 1.85f, 0.9f) * R(-1.05f, 0, -0.38f * u), 4.6f, 0.48f, 0.16f, 5, AK::Gloss, cPlate);
    if (Has(SkinExtra::Antennae))
        Horn(head, T(0.85f * u, 2.1f, 0.1f) * R(-1.2f, 0, -0.32f * u), 5.2f, 0.17f, 0.13f, 5, AK::Plate, cPlate);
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
    Add(head, AK::Glow, G().box, T(0, 1.5f, 3.45f, 3.4f, 0.36f, 2), Col::Hex("#111111"));
    Add(head, AK::Metal, G().box, T(0, 2.05f, 1.5f, 2.9f, 0.7f, 3.8f, 0.12f), cPlate);
    for (float u : {-1.0f, 1.0f})
        Add(head, AK::Metal, G().box, T(2.25f * u, 0.5f, 1.6f, 0.5f, 1.3f, 2.2f, 0, 0.15f * u), cPlate);
    P.scanMat = Mats::Obj("k." + sk.id + ".scan", Color(0, 0, 0), 1, 0, false, Col::Mul(Col::Hex("#ffd0c0"), 4));
    P.scanMat->Set("_Recv", 0);
    Node& light = Blob(P.scanMat, {0.5f, 0.4f, 2.06f}, {0, 1.5f, 3.45f}, head, Mats::UnitBox(), false);
    light.name = "scan";
    P.scan = &light;
}

void KaijuCtx::Mask() {
    auto piece = [&](AK kind, const Geo& geo, const Color& color, const Vec3& n, const Vec3& size, float lift,
                     const std::optional<Vec3>& along = {}) {
        Stick(*headBlob, geo, kind, color, n, size, along, lift);
    };
    const Color hole = Col::Hex("#1a1410"), glint = Col::Hex(sk.eye);
    piece(AK::Gloss, G().box, cA3, {0, 0.36f, 0.93f}, {0.46f, 0.34f, 0.09f}, 0.975f);
    for (float u : {-1.0f, 1.0f}) {
        piece(AK::Gloss, G().box, cA3, {0.6f * u, 0.32f, 0.74f}, {0.56f, 0.42f, 0.09f}, 0.985f);
        piece(AK::Metal, G().box, cA1, {0.58f * u, 0.5f, 0.66f}, {0.56f, 0.08f, 0.1f}, 0.99f);
        piece(AK::Matte, G().box, hole, {0.7f * u, 0.3f, 0.65f}, {0.2f, 0.14f, 0.05f}, 1.03f);
        piece(AK::Glow, G().ico1, glint, {0.7f * u, 0.3f, 0.65f}, {0.09f, 0.08f, 0.05f}, 1.05f);
        piece(AK::Metal, G().box, cA1, {0.88f * u, 0.52f, 0.3f}, {0.16f, 0.42f, 0.09f}, 0.985f,
              Vec3(-0.35f * u, 1, -0.7f));
        piece(AK::Gloss, G().ico1, cA2, {0.74f * u, 0.78f, 0.05f}, {0.1f, 0.1f, 0.1f}, 1.02f);
    }
    piece(AK::Gloss, G().ico1, cA2, {0, 0.62f, 0.8f}, {0.1f, 0.12f, 0.08f}, 1.02f);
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
