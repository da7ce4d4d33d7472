#include "Runtime/Render/Lumps.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/M3.h"

namespace vantorel {

Lump Lump::Egg(int bone, const Mat4& frame, const Vec3& radii, float blend) {
    return {bone,
            false,
            {},
            radii,
            0,
            0,
            blend,
            glm::inverse(frame),
            Vec3(frame[3]),
            std::max({radii.x, radii.y, radii.z})};
}

Lump Lump::Bar(int bone, const Mat4& frame, const Vec3& a, const Vec3& b, float ra, float rb, float blend) {
    return {bone,
            true,
            a,
            b,
            ra,
            rb,
            blend,
            glm::inverse(frame),
            TransformPoint(frame, (a + b) * 0.5f),
            glm::length(b - a) * 0.5f + std::max(ra, rb)};
}

float Lump::Distance(const Vec3& world) const {
    const Vec3 p = TransformPoint(toLocal, world);
    if (!bar) {
        const float k0 = glm::length(p / b), k1 = glm::length(p / (b * b));
        return k1 < 1e-6f ? -std::min({b.x, b.y, b.z}) : k0 * (k0 - 1) / k1;
    }
    const Vec3 way = b - a;
    const float t = M3::Clamp(glm::dot(p - a, way) / glm::dot(way, way), 0, 1);
    return glm::length(p - a - way * t) - M3::Lerp(ra, rb, t);
}

float Lump::Distance(const std::vector<Lump>& all, const Vec3& world) {
    float d = 1e9f;
    for (const Lump& lump : all) {
        // Too far away to change anything.
        const Vec3 way = world - lump.middle;
        const float near = std::max(0.0f, d + lump.blend + lump.reach);
        if (glm::dot(way, way) > near * near) continue;
        const float own = lump.Distance(world);
        d = d > 1e8f ? own : Join(d, own, lump.blend);
    }
    return d;
}

float Lump::Join(float a, float b, float blend) {
    const float h = std::max(blend - std::abs(a - b), 0.0f) / blend;
    return std::min(a, b) - h * h * h * blend / 6;
}

std::vector<float> Lattice::Lines(float a, float b, float coarse, float fine, float c, float d) {
    std::vector<float> lines{a};
    while (lines.back() < b) {
        const float away = std::max({c - lines.back(), lines.back() - d, 0.0f});
        lines.push_back(lines.back() + M3::Lerp(fine, coarse, M3::Clamp(away / 1.5f, 0, 1)));
    }
    return lines;
}

Geo Lattice::Surface() const {
    constexpr int NONE = -1;
    const size_t nx = xs.size(), ny = ys.size(), nz = zs.size();
    Geo out;
    std::vector<int> vertex(values.size(), NONE);
    for (size_t z = 0; z + 1 < nz; z++)
        for (size_t y = 0; y + 1 < ny; y++)
            for (size_t x = 0; x + 1 < nx; x++) {
                std::array<float, 8> d;
                int inside = 0;
                for (size_t i = 0; i < 8; i++) {
                    d[i] = values[At(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2))];
                    inside += d[i] < 0;
                }
                if (inside == 0 || inside == 8) continue;
                Vec3 sum(0);
                float cuts = 0;
                for (size_t i = 0; i < 8; i++)
                    for (size_t axis : {1, 2, 4}) {
                        const size_t j = i | axis;
                        if (j == i || (d[i] < 0) == (d[j] < 0)) continue;
                        Vec3 p(i & 1, i >> 1 & 1, i >> 2);
                        p[axis == 1 ? 0 : axis == 2 ? 1 : 2] = d[i] / (d[i] - d[j]);
                        sum += p;
                        cuts++;
                    }
                const Vec3 t = sum / cuts;
                vertex[At(x, y, z)] = out.V();
                out.pos.emplace_back(M3::Lerp(xs[x], xs[x + 1], t.x), M3::Lerp(ys[y], ys[y + 1], t.y),
                                     M3::Lerp(zs[z], zs[z + 1], t.z));
            }

    auto quad = [&](int a, int b, int c, int d, bool turned) {
        if (a == NONE || b == NONE || c == NONE || d == NONE) return;
        if (turned) std::swap(b, d);
        // Along the shorter diagonal, else ridges get teeth.
        const bool straight = glm::length(out.pos[a] - out.pos[c]) < glm::length(out.pos[b] - out.pos[d]);
        for (int i : straight ? std::array{a, b, c, a, c, d} : std::array{a, b, d, b, c, d}) out.idx.push_back(i);
    };
    for (size_t z = 1; z + 1 < nz; z++)
        for (size_t y = 1; y + 1 < ny; y++)
            for (size_t x = 1; x + 1 < nx; x++) {
                const bool in = values[At(x, y, z)] < 0;
                auto v = [&](size_t dx, size_t dy, size_t dz) { return vertex[At(x - dx, y - dy, z - dz)]; };
                if (in != (values[At(x + 1, y, z)] < 0)) quad(v(0, 1, 1), v(0, 0, 1), v(0, 0, 0), v(0, 1, 0), !in);
                if (in != (values[At(x, y + 1, z)] < 0)) quad(v(1, 0, 1), v(0, 0, 1), v(0, 0, 0), v(1, 0, 0), in);
                if (in != (values[At(x, y, z + 1)] < 0)) quad(v(1, 1, 0), v(0, 1, 0), v(0, 0, 0), v(1, 0, 0), !in);
            }
    return out;
}

}  // namespace vantorel
