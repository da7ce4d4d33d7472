// What runs along the spine and the tail, except the classic plates.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

std::pair<float, float> KaijuCtx::BackZ(float py, float off) const {
    const float a = std::clamp((py - 5) / 7.4f, -0.97f, 0.97f), q = std::sqrt(1 - a * a);
    return {off - 4.5f * bulk * q, std::atan(4.5f * bulk * a / (7.4f * q))};
}

void KaijuCtx::Sail() {
    constexpr int SPINES = 14;
    const Vec3 up(0, 0.6f, -0.8f);
    std::array<Vec3, SPINES> base, tip;
    for (int i = 0; i < SPINES; i++) {
        const float a = static_cast<float>(i) / (SPINES - 1), py = 11.2f * a - 0.8f;
        base[i] = {0, py, BackZ(py, 0.45f).first};
        tip[i] =
            base[i] + up * (0.6f + 6.6f * (1 - 0.25f * a) * std::pow(std::sin((0.84f * a + 0.08f) * M3::PI), 0.9f));
    }
    // Panels of two colours by turns.
    std::array<Geo, 2> skins;
    for (int i = 0; i + 1 < SPINES; i++) {
        Geo& skin = skins[i % 2];
        const int v = skin.V();
        for (const Vec3& p : {base[i], base[i + 1], tip[i + 1], tip[i]}) skin.Add(p, {1, 0, 0}, {0, 0});
        for (int corner : {0, 1, 2, 0, 2, 3}) skin.idx.push_back(v + corner);
    }
    Node& torso = *P.torso;
    Add(torso, AK::Plate, skins[0], Mat4(1), cPlate);
    Add(torso, AK::Plate, skins[1], Mat4(1), cPlate2);
    for (int j = 1; j + 1 < SPINES; j++)
        Add(torso, AK::Matte, G().horn,
            TRS(base[j], M3::FromTo({0, 1, 0}, up), {0.2f, 1.04f * glm::length(tip[j] - base[j]), 0.2f}), cA2);
}

void KaijuCtx::BackRow(const BackPlace& row, int i) {
    const auto [y, h, s] = row;
    const float Y = y + 1.5f, Z0 = -3.6f * bulk;
    Node& torso = *P.torso;
    auto plate = [&](const Geo& geo, const Mat4& m) { Add(torso, AK::Plate, geo, m, cPlate); };

    switch (sk.back) {
        case BackStyle::Gold:
            for (float j : {-1.0f, 0.0f, 1.0f})
                plate(G().plate, T(1.2f * j, Y, j == 0 ? Z0 - 0.2f : Z0, 0.368f * s, (j == 0 ? 1.15f : 0.805f) * h,
                                   1.84f * s, -0.55f, 0, 0.35f * j));
            break;
        case BackStyle::Thorns:
            plate(G().horn, T(0, Y, Z0 - 0.1f, 1.15f * s, 1.3f * h, 1.15f * s, -1.05f));
            plate(G().horn, T(0, Y + 0.9f, Z0 + 0.1f, 0.75f * s, 0.65f * h, 0.75f * s, -1.2f));
            for (float u : {-1.0f, 1.0f})
                plate(G().horn, T(1.8f * u, Y - 0.3f, Z0 + 0.5f, 0.6f * s, 0.55f * h, 0.6f * s, -0.9f, 0, -0.75f * u));
            break;
        case BackStyle::Crystals:
            for (float k : {-1.0f, 0.0f, 1.0f}) {
                const float tall = k == 0 ? 1.65f : 1 + 0.35f * Rnd(), w = (k == 0 ? 1.045f : 0.76f) * s;
                const float d1 = Rnd() - 0.5f;
                const float d2 = Rnd() - 0.5f;
                const float d3 = Rnd() - 0.5f;
                plate(G().prism, T(0.7f * s * k, Y + 0.6f * d1, Z0 + 0.1f, w, tall * h, w, -0.45f + 0.35f * d2, 0,
                                   -0.45f * k + 0.2f * d3));
            }
            break;
        case BackStyle::Spikes: {
            const float d1 = Rnd() - 0.5f;
            const float d2 = Rnd();
            const float d3 = Rnd() - 0.5f;
            plate(G().spike,
                  T(0, Y, Z0 - 0.1f, 0.8f * s, 1.4f * h, 0.8f * s, -0.4f + 0.25f * d1, M3::TAU * d2, 0.15f * d3));
            for (float u : {-1.0f, 1.0f}) {
                const float d = Rnd();
                plate(G().spike,
                      T(1.35f * u, Y - 0.2f, Z0 + 0.3f, 0.5f * s, 0.75f * h, 0.5f * s, -0.5f, M3::TAU * d, -0.55f * u));
            }
            break;
        }
        case BackStyle::Fins:
            plate(G().plate, T(0, Y, Z0, 0.1f * s, 1.25f * h, 2.6f * s, -1.05f));
            for (float u : {-1.0f, 1.0f})
                plate(G().plate, T(1.35f * u, Y, Z0 + 0.35f, 0.08f * s, 0.55f * h, 1.5f * s, -1, 0, -0.6f * u));
            break;
        case BackStyle::Armor: {
            const auto [z, angle] = BackZ(Y, -0.15f);
            const float wide = 3.9f * s * bulk;
            const Mat4 m = T(0, Y, z, wide, 2, 0.7f, angle + 0.22f);
            plate(G().box, m);
            for (float v : {-0.36f, 0.36f})
                for (float u : {-0.42f, 0.42f})  // round rivets, however the plate is stretched
                    Add(torso, AK::Metal, G().sphere, m * T(u, v, -0.5f, 0.13f / wide, 0.065f, 0.1857143f), cA1);
            if (i % 2 == 0)
                for (float u : {-1.0f, 1.0f})
                    Add(torso, AK::Matte, G().box, T(2.9f * u * bulk, Y, z + 1.1f, 0.35f, 1.4f, 1, 0, 0.5f * u), cHide);
            break;
        }
        case BackStyle::Coral:
            Coral(torso, {0, Y, Z0 + 0.2f}, 0.95f * h * s, 0.62f * s, 2, -0.35f, 0);
            if (i % 2 == 1)
                for (float u : {-1.0f, 1.0f})
                    Coral(torso, {1.7f * u, Y, Z0 + 0.5f}, 0.6f * h, 0.42f, 1, -0.4f, -0.6f * u);
            break;
        case BackStyle::Lanterns:
            if (i % 2 == 1)
                Lantern(torso, {0, Y, Z0}, 1.05f * s, -0.45f);
            else
                Add(torso, AK::Metal, G().horn, T(0, Y, Z0 - 0.1f, 0.55f * s, 0.8f * h, 0.55f * s, -0.7f), cA1);
            for (float u : {-1.0f, 1.0f})
                Add(torso, AK::Metal, G().horn,
                    T(1.4f * u, Y, Z0 + 0.4f, 0.32f * s, 0.4f * h, 0.32f * s, -0.8f, 0, -0.6f * u), cA1);
            break;
        case BackStyle::Classic:
        case BackStyle::Sail:
            break;
    }
}

void KaijuCtx::TailPiece(Node& segment, int k, float r, float len) {
    const auto n = static_cast<float>(k);
    const float z = -len / 2;
    auto plate = [&](const Geo& geo, const Mat4& m) { Add(segment, AK::Plate, geo, m, cPlate); };

    switch (sk.back) {
        case BackStyle::Gold:
            plate(G().plate, T(0, 0.7f * r, z, 0.33f * (1.2f - 0.08f * n), 1.1f * (1.9f - 0.14f * n),
                               1.1f * (1.3f - 0.07f * n), -0.6f));
            break;
        case BackStyle::Thorns: {
            const float w = 0.9f * (1 - 0.06f * n);
            plate(G().horn, T(0, 0.75f * r, z, w, 2.5f - 0.18f * n, w, -1.05f));
            if (k <= 7 && k % 2 == 0)
                for (float u : {-1.0f, 1.0f})
                    plate(G().horn, T(0.72f * r * u, 0.35f * r, z, 0.3f, 0.8f - 0.05f * n, 0.3f, 0, 0, -1.1f * u));
            break;
        }
        case BackStyle::Crystals:
            for (int c = 0; c < (k < 4 ? 2 : k <= 7 ? 1 : 0); c++) {
                const float w = 0.72f * (1 - n / 12), tilt = -0.55f + 0.3f * (Rnd() - 0.5f);
                plate(G().prism, T(c == 0 ? -0.1f : 0.35f, 0.7f * r, z + 0.5f * static_cast<float>(c), w,
                                   (2.9f - 0.22f * n) * (c == 0 ? 1 : 0.7f), w, tilt, 0, c == 0 ? 0.15f : -0.4f));
            }
            break;
        case BackStyle::Sail:
            Add(segment, AK::Plate, G().plate,
                T(0, 0.72f * r, z, 0.09f, std::max(0.4f, 2.9f - 0.27f * n), 1.15f * len, -0.95f),
                k % 2 == 0 ? cPlate : cPlate2);
            break;
        case BackStyle::Spikes: {
            const float w = 0.62f * (1 - 0.05f * n), turn = M3::TAU * Rnd();
            plate(G().spike, T(0, 0.75f * r, z, w, 2.1f - 0.16f * n, w, -0.45f, turn));
            break;
        }
        case BackStyle::Fins:
            plate(G().plate, T(0, 0.75f * r, z, 0.08f, 1.9f - 0.13f * n, 2.3f - 0.1f * n, -1.05f));
            break;
        case BackStyle::Armor:
            plate(G().box, T(0, 0.8f * r, z, 1.5f * r, 0.55f, 0.75f * len, 0.08f));
            break;
        case BackStyle::Coral:
            if (k <= 6)
                Coral(segment, {0, 0.7f * r, z}, 2.4f - 0.2f * n, 0.45f * (1 - n / 12), k < 4 ? 1 : 0, -0.5f, 0);
            break;
        case BackStyle::Lanterns: {
            const float w = 0.4f * (1 - 0.05f * n);
            if (k <= 6 && k % 3 == 1)
                Lantern(segment, {0, 0.7f * r, z}, 0.7f - 0.05f * n, -0.5f);
            else
                Add(segment, AK::Metal, G().horn, T(0, 0.75f * r, z, w, 1.4f - 0.1f * n, w, -0.8f), cA1);
            break;
        }
        case BackStyle::Classic:
            break;
    }
}

void KaijuCtx::Coral(Node& joint, const Vec3& at, float len, float rad, int depth, float tilt, float lean) {
    const Color color = Rnd() < 0.5f ? cPlate : cPlate2;
    const float sway = 0.3f * (Rnd() - 0.5f);
    Branch(joint, T(at) * R(tilt, 0, sway + lean), len, rad, depth, color);
}

void KaijuCtx::Branch(Node& joint, const Mat4& m, float len, float rad, int depth, const Color& color) {
    Add(joint, AK::Plate, G().coral, m * S(rad, len, rad), color);
    if (depth <= 0) {
        Add(joint, AK::Plate, G().ico0, m * T(0, len, 0, 0.9f * rad, 0.9f * rad, 0.9f * rad), color);
        return;
    }
    for (float side : {-1.0f, 1.0f}) {
        const float height = (0.5f + 0.35f * Rnd()) * len;
        const float pitch = 0.5f * (Rnd() - 0.5f);
        const float turn = M3::TAU * Rnd();
        const float spread = (0.45f + 0.35f * Rnd()) * side;
        Branch(joint, m * T(0, height, 0) * R(pitch, turn, spread), 0.62f * len, 0.72f * rad, depth - 1, color);
    }
}

void KaijuCtx::Lantern(Node& joint, const Vec3& at, float s, float tilt) {
    const Mat4 m = T(at) * R(tilt, 0, 0);
    Add(joint, AK::Matte, G().post, m * S(0.2f * s, 1.1f * s, 0.2f * s), cA2);
    Add(joint, AK::Plate, G().sphere, m * T(0, 2.1f * s, 0, 0.95f * s, 1.15f * s, 0.95f * s), cPlate);
    Add(joint, AK::Matte, G().post, m * T(0, 0.95f * s, 0, 0.55f * s, 0.22f * s, 0.55f * s), cA2);
    Add(joint, AK::Matte, G().post, m * T(0, 3.2f * s, 0, 0.5f * s, 0.22f * s, 0.5f * s), cA2);
}

}  // namespace vantorel
