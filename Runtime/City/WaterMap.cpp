#include "Runtime/City/WaterMap.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <span>

namespace vantorel {

namespace {

float Box(float x, float z, const Vec4& box) { return WaterMap::SdBox(x - box.x, z - box.y, box.z, box.w); }

float Disc(float x, float z, const Vec3& disc) {
    float dx = x - disc.x, dz = z - disc.y;
    return std::sqrt(dx * dx + dz * dz) - disc.z;
}

float Islet(float x, float z, const Vec4& islet) {
    constexpr float round = WaterMap::ROUND;
    return WaterMap::SdBox(x - islet.x, z - islet.y, std::max(islet.z - round, 0.0f), std::max(islet.w - round, 0.0f)) -
           round;
}

float Canal(float x, float z, const WaterMap::Segment& s) { return WaterMap::SdSeg(x, z, s.a, s.b) - s.r; }

// Lowers the field to the distance of a shape, at the samples within reach of its bounds.
template <class Distance>
void Lower(std::vector<float>& field, float x0, float z0, float x1, float z1, Distance&& distance) {
    constexpr float reach = WaterMap::CLAMP;
    auto first = [](float w, float origin) {
        return std::max(0, static_cast<int>(std::floor((w - reach - origin) / WaterMap::CELL)));
    };
    auto last = [](float w, float origin) {
        return std::min(WaterMap::N, static_cast<int>(std::ceil((w + reach - origin) / WaterMap::CELL)));
    };
    int i0 = first(x0, WaterMap::X0), i1 = last(x1, WaterMap::X0);
    int j0 = first(z0, WaterMap::Z0), j1 = last(z1, WaterMap::Z0);
    for (int j = j0; j <= j1; ++j) {
        float z = WaterMap::Z0 + WaterMap::CELL * static_cast<float>(j);
        float* row = &field[j * WaterMap::S];
        for (int i = i0; i <= i1; ++i) {
            float d = distance(WaterMap::X0 + WaterMap::CELL * static_cast<float>(i), z);
            row[i] = std::min(row[i], d);
        }
    }
}

void LowerBox(std::vector<float>& field, const Vec4& box, float (*distance)(float, float, const Vec4&)) {
    Lower(field, box.x - box.z, box.y - box.w, box.x + box.z, box.y + box.w,
          [&](float x, float z) { return distance(x, z, box); });
}

void LowerDisc(std::vector<float>& field, const Vec3& disc) {
    Lower(field, disc.x - disc.z, disc.y - disc.z, disc.x + disc.z, disc.y + disc.z,
          [&](float x, float z) { return Disc(x, z, disc); });
}

}  // namespace

float WaterMap::SdBox(float px, float pz, float hx, float hz) {
    float qx = std::abs(px) - hx, qz = std::abs(pz) - hz;
    float ox = std::max(qx, 0.0f), oz = std::max(qz, 0.0f);
    return std::min(std::max(qx, qz), 0.0f) + std::sqrt(ox * ox + oz * oz);
}

float WaterMap::SdSeg(float px, float pz, Vec2 a, Vec2 b) {
    Vec2 p(px, pz), along = b - a;
    float t = std::clamp(glm::dot(p - a, along) / std::max(glm::dot(along, along), 1e-6f), 0.0f, 1.0f);
    return glm::length(p - (a + t * along));
}

WaterMap WaterMap::Periodic(float halfWidth) {
    WaterMap map;
    map.hw = halfWidth;
    map.periodic = true;
    return map;
}

void WaterMap::Bake() {
    if (periodic) return;
    if (land.empty()) land = wet = paved = std::vector<float>(S * S, CLAMP);
    auto added = [this, list = 0](const auto& shapes) mutable {
        std::size_t& done = baked[list++];
        std::span rest(shapes.begin() + static_cast<std::ptrdiff_t>(done), shapes.end());
        done = shapes.size();
        return rest;
    };
    for (const Vec4& box : added(landBoxes)) LowerBox(land, box, Box);
    for (const Vec3& disc : added(landDiscs)) LowerDisc(land, disc);
    for (const Vec4& islet : added(islets)) LowerBox(land, islet, Islet);
    for (const Vec4& box : added(canalBoxes)) LowerBox(wet, box, Box);
    for (const Vec3& disc : added(basins)) LowerDisc(wet, disc);
    for (const Segment& s : added(canalSegs))
        Lower(wet, std::min(s.a.x, s.b.x) - s.r, std::min(s.a.y, s.b.y) - s.r, std::max(s.a.x, s.b.x) + s.r,
              std::max(s.a.y, s.b.y) + s.r, [&](float x, float z) { return Canal(x, z, s); });
    for (const Vec4& box : added(pavedBoxes)) LowerBox(paved, box, Box);
    for (const Vec3& disc : added(pavedDiscs)) LowerDisc(paved, disc);
    for (int k = 0; k < S * S; ++k) sdf[k] = std::clamp(std::min(std::max(land[k], -wet[k]), paved[k]), -CLAMP, CLAMP);
}

float WaterMap::FromCanal(float w) const {
    float m = w - offset + pitch / 2;
    m = std::clamp(m - pitch * std::floor(m / pitch), 0.0f, pitch);
    return std::abs(m - pitch / 2);
}

float WaterMap::Shore(float x, float z) const {
    if (periodic) return std::clamp(std::max({hw - FromCanal(x), hw - FromCanal(z), z - W::SHORE}), -CLAMP, CLAMP);
    float u = (x - X0) / CELL, v = (z - Z0) / CELL;
    if (u >= 0 && u < N && v >= 0 && v < N) {
        int i = static_cast<int>(u), j = static_cast<int>(v);
        float fu = u - static_cast<float>(i), fv = v - static_cast<float>(j);
        const float *low = &sdf[i + S * j], *high = low + S;
        float a = low[0] + fu * (low[1] - low[0]);
        float b = high[0] + fu * (high[1] - high[0]);
        return a + fv * (b - a);
    }
    float land = CLAMP, wet = CLAMP;
    for (const Vec4& box : landBoxes) land = std::min(land, Box(x, z, box));
    for (const Vec3& disc : landDiscs) land = std::min(land, Disc(x, z, disc));
    for (const Vec4& islet : islets) land = std::min(land, Islet(x, z, islet));
    for (const Vec4& box : canalBoxes) wet = std::min(wet, Box(x, z, box));
    for (const Segment& s : canalSegs) wet = std::min(wet, Canal(x, z, s));
    float r = std::max(land, -wet);
    for (const Vec4& box : pavedBoxes) r = std::min(r, Box(x, z, box));
    return std::clamp(r, -CLAMP, CLAMP);
}

float WaterMap::Bed(float s) const { return BED - std::min(island ? 3.8f : 11.8f, std::max(0.0f, s - 6) * 0.14f); }

float WaterMap::Ground(float x, float z) const {
    float s = Shore(x, z);
    return s <= 0 ? 0 : Bed(s);
}

Vec2 WaterMap::Grad(float x, float z) const {
    Vec2 d(Shore(x + 0.5f, z) - Shore(x - 0.5f, z), Shore(x, z + 0.5f) - Shore(x, z - 0.5f));
    float square = glm::dot(d, d);
    return square > 1e-8f ? d / std::sqrt(square) : Vec2(0, 1);
}

bool WaterMap::Near(float x0, float z0, float x1, float z1, float margin) const {
    for (int i = 0; i <= 4; ++i)
        for (int j = 0; j <= 4; ++j) {
            float x = x0 + (x1 - x0) * static_cast<float>(i) / 4, z = z0 + (z1 - z0) * static_cast<float>(j) / 4;
            if (Shore(x, z) > -margin) return true;
        }
    return false;
}

std::vector<WaterMap::Rect> WaterMap::LandRects() const {
    std::vector<char> land(N * N);  // and not yet in a rectangle
    for (int j = 0; j < N; ++j)
        for (int i = 0; i < N; ++i)
            land[i + N * j] =
                Shore(X0 + CELL * (static_cast<float>(i) + 0.5f), Z0 + CELL * (static_cast<float>(j) + 0.5f)) < 0;

    std::vector<Rect> rects;
    for (int j = 0; j < N; ++j)
        for (int i = 0; i < N; ++i) {
            auto first = land.begin() + i + N * j;
            if (!*first) continue;
            int width = static_cast<int>(std::find(first, land.begin() + N * (j + 1), 0) - first);
            int depth = 0;
            while (j + depth < N &&
                   std::all_of(first + N * depth, first + N * depth + width, [](char c) { return c; })) {
                std::fill_n(first + N * depth, width, 0);
                ++depth;
            }
            rects.push_back({X0 + CELL * static_cast<float>(i), Z0 + CELL * static_cast<float>(j),
                             CELL * static_cast<float>(width), CELL * static_cast<float>(depth)});
        }
    return rects;
}

}  // namespace vantorel
