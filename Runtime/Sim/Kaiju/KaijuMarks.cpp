// Lichen, bands, cracks, circuits, barnacles and diamonds on the hide. Places on a blob are directions from its centre.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

namespace {

// Latitude and longitude, which is 0 in front.
Vec3 OnSphere(float lat, float lon) {
    // The result has length 1: latitude and longitude 0 give +Z, a quarter turn of longitude gives
    // +X, a quarter turn of latitude gives +Y.
    return {std::cos(lat) * std::sin(lon), std::sin(lat), std::cos(lat) * std::cos(lon)};
}

// Details on small blobs are larger in the blob's own measure, so that all look alike.
float Detail(float size) { return std::clamp(4 / size, 1.0f, 2.6f); }

}  // namespace

// Lichen, cracks and barnacles are scattered by a count for each blob; the other patterns are laid
// out at fixed angles.
void KaijuCtx::Marks() {
    const std::array<Node*, 2> trunk{hipBlob, P.chest.Get()};
    // How many on each blob of the trunk, the tail, the limbs and the head.
    auto scatter = [&](auto mark, int body, int along, int limb, int top) {
        // The three scattered marks share one signature, so a member pointer can stand for each.
        // With Lichen's 9 and 3, the trunk gets 18 patches and these seven tail blobs 21.
        for (Node* blob : trunk) (this->*mark)(*blob, body);
        for (int k = 0; k < 7; k++) (this->*mark)(*tailBlobs[k], along);
        for (Node* blob : limbBlobs) (this->*mark)(*blob, limb);
        (this->*mark)(*headBlob, top);
    };

    switch (sk.marks) {
        case SkinMarks::Lichen:
            scatter(&KaijuCtx::Lichen, 9, 3, 3, 3);
            break;
        case SkinMarks::Cracks:
            scatter(&KaijuCtx::Cracks, 6, 2, 2, 2);
            break;
        case SkinMarks::Barnacles:
            scatter(&KaijuCtx::Barnacles, 4, 1, 1, 1);
            break;
        case SkinMarks::Bands:
            for (int k : {0, 2, 4, 6}) {
                // The band hangs on the blob's parent, so the blob's place and scale are worked in
                // here. A unit ball cut 0.35 from its middle has a radius of about 0.94, which
                // 1.03 and 0.95 just clear.
                const Vec3 p = tailBlobs[k]->LocalPosition(), q = tailBlobs[k]->LocalScale();
                Add(*tailBlobs[k]->Parent(), AK::Matte, G().ico1,
                    T(0, 0, p.z - 0.35f * q.z, 1.03f * q.x, 0.95f * q.y, 0.2f * q.z), cA1);
            }
            // Five rows up the back. The long side of a box runs along (u, -0.35), so the two
            // halves fall away from the spine as a chevron.
            for (Node* blob : trunk)
                for (float j : {0.0f, 1.0f, 2.0f, 3.0f, 4.0f})
                    for (float u : {-1.0f, 1.0f})
                        Stick(*blob, G().box, AK::Matte, cA1, {0.45f * u, 0.28f * j - 0.5f, -1}, {0.55f, 0.07f, 0.05f},
                              Vec3(u, -0.35f, 0), 0.955f);
            for (const auto& [thigh, side] : upperLegs)
                for (float i : {0.0f, 1.0f, 2.0f})
                    Stick(*thigh, G().box, AK::Matte, cA1, {0.8f * static_cast<float>(side), 0.2f - 0.25f * i, -0.5f},
                          {0.5f, 0.08f, 0.05f}, Vec3(0, -0.3f, 1), 0.955f);
            break;
        case SkinMarks::Circuits:
            for (Node* blob : limbBlobs)
                for (float lon : {-0.35f, 0.35f}) {
                    for (int k = 0; k < 6; k++) {
                        // Six pieces of 0.3 run end to end from latitude 0.9 down to -0.9, where
                        // the square pad below ends the line.
                        const float lat = 0.9f - 0.3f * static_cast<float>(k);
                        Circuit(*blob, OnSphere(lat, lon), OnSphere(lat - 0.3f, lon), 0.045f);
                    }
                    Stick(*blob, G().box, AK::Glow2, Color(0, 0, 0), OnSphere(-0.9f, lon), {0.12f, 0.12f, 0.07f}, {},
                          0.965f);
                }
            for (int k = 0; k < 9; k++)
                for (int m = 0; m < 4; m++) {  // a hoop over the top
                    // The factor is pi - 0.5, so four steps lead from 0.25 to pi - 0.25 and the
                    // hoop stays open underneath.
                    constexpr float FROM = 0.25f, STEP = 0.25f * 2.6415927f;
                    const float a = FROM + STEP * static_cast<float>(m), b = a + STEP;
                    Circuit(*tailBlobs[k], {std::cos(a), std::sin(a), 0}, {std::cos(b), std::sin(b), 0}, 0.08f);
                }
            // Each piece starts where the one before ended: 0.7 to 0.95, to 1.2, to 1.45, just
            // short of the side at about 1.57.
            for (Node* blob : trunk)
                for (float u : {-1.0f, 1.0f})
                    for (float lat : {-0.2f, 0.25f})
                        for (float k : {0.0f, 1.0f, 2.0f})
                            Circuit(*blob, OnSphere(lat, u * (0.7f + 0.25f * k)),
                                    OnSphere(lat, u * (0.95f + 0.25f * k)), 0.05f);
            break;
        case SkinMarks::Harlequin:
            for (Node* blob : trunk) Diamonds(*blob, -0.55f, 0.55f, -1.35f, 1.35f, 5, 8, 0.3f);
            for (const auto& [thigh, side] : upperLegs) Diamonds(*thigh, -0.4f, 0.5f, -0.9f, 0.9f, 3, 4, 0.36f);
            for (int k : {0, 2, 4, 6}) Diamonds(*tailBlobs[k], 0.15f, 0.9f, -1.2f, 1.2f, 2, 3, 0.4f);
            break;
        case SkinMarks::None:
            break;
    }
}

// Random numbers are drawn one statement at a time, which fixes their order. As arguments of one
// call, C++ would leave it open.
void KaijuCtx::Lichen(Node& blob, int n) {
    for (int i = 0; i < n; i++) {
        const Vec3 at = RandDir(-0.1f);
        const float sx = 0.12f + 0.14f * Rnd();
        const Color color = Rnd() < 0.5f ? cA1 : cA2;
        const float sy = sx * (0.6f + 0.5f * Rnd());
        Stick(blob, G().ico0, AK::Matte, color, at, {sx, sy, 0.06f}, {}, 0.96f);
    }
}

void KaijuCtx::Cracks(Node& blob, int n) {
    // At an average size of 2, Detail gives 2 and the width is 0.068; from size 4 upward it stays
    // 0.034.
    const float width = 0.034f * Detail(Avg(blob));
    for (int i = 0; i < n; i++) {
        Vec3 p = RandDir(-0.2f);
        const float x = Rnd() - 0.5f;
        const float z = Rnd() - 0.5f;
        // A cross product with p is tangent to the sphere at p, so the crack sets out along the
        // hide.
        Vec3 way = Normalized(glm::cross(p, Vec3(x, 1, z)));
        for (int step = 0; step < 4; step++) {
            const Vec3 q = Normalized(p + 0.24f * way + 0.1f * RandVec());
            // For points on the unit sphere, p + q points midway between them. The factor 1.15
            // makes neighbouring boxes overlap, so that bends show no gap.
            Stick(blob, G().box, AK::Glow, Col::Hex("#200800"), p + q, {1.15f * glm::length(q - p), width, 0.07f},
                  q - p, 0.962f);
            // The next step carries on from this one with a little jitter, so the crack wanders as
            // one line.
            way = Normalized((q - p) + 0.12f * RandVec());
            p = q;
        }
    }
}

void KaijuCtx::Barnacles(Node& blob, int n) {
    const float size = 0.15f * Detail(Avg(blob));
    for (int i = 0; i < n; i++) {
        const Vec3 middle = RandDir(-0.15f);
        // Four to seven in a cluster, for a random number from 0 up to but not including 1.
        const int count = static_cast<int>(4 * Rnd()) + 4;
        for (int k = 0; k < count; k++) {
            const Vec3 at = Normalized(middle + 0.28f * RandVec());
            const float s = size * (0.6f + 0.7f * Rnd());
            Stick(blob, G().barnacle, AK::Matte, cA2, at, {s, s, 1.3f * s}, {}, 0.95f);
        }
    }
}

// Both ends must be unit vectors for their sum to point at the middle, and not opposite ones,
// whose sum is zero.
void KaijuCtx::Circuit(Node& blob, const Vec3& from, const Vec3& to, float width) {
    Stick(blob, G().box, AK::Glow2, Color(0, 0, 0), from + to, {1.05f * glm::length(to - from), width, 0.06f},
          to - from, 0.965f);
}

void KaijuCtx::Diamonds(Node& blob, float lat0, float lat1, float lon0, float lon1, int nLat, int nLon, float size) {
    for (int i = 0; i < nLat; i++)
        for (int j = 0; j < nLon; j++) {
            // Dividing by one less than the count puts the first and last rows on the limits, so
            // both counts must be at least 2.
            const float lat = M3::Lerp(lat0, lat1, static_cast<float>(i) / static_cast<float>(nLat - 1));
            const float lon = M3::Lerp(lon0, lon1, static_cast<float>(j) / static_cast<float>(nLon - 1));
            // The vector adds the surface's eastward direction (cos, 0, -sin) to straight up,
            // which stands the square on its corner.
            Stick(blob, G().box, AK::Matte, (i + j) % 2 == 0 ? cA1 : cA2, OnSphere(lat, lon), {size, size, 0.05f},
                  Vec3(std::cos(lon), 1, -std::sin(lon)), 0.955f);
        }
}

}  // namespace vantorel
