#include "Runtime/Sim/Wreck/Piece.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/App/R.h"

namespace vantorel {

const std::array<KindDef, 6> KIND = {{
    // jag   cuts  deep   air    spin   bounce fric rods
    {0.15f, 1.5f, 0.45f, 0, 1, 0.22f, 20, 2},        // Block
    {0.2f, 1.2f, 0.3f, 0.12f, 0.55f, 0.07f, 4, 3},   // Slab
    {0.12f, 0.9f, 0.35f, 0.45f, 1.2f, 0.12f, 9, 0},  // Panel
    {0.05f, 1.7f, 0.6f, 1.6f, 2.2f, 0.25f, 12, 0},   // Glass
    {0.1f, 1.2f, 0.3f, 0, 0.7f, 0.1f, 10, 2},        // Beam
    {0.26f, 1.7f, 0.6f, 0.15f, 1.8f, 0.32f, 14, 0},  // Shard
}};

void Cuts::PushFront(const Vec4& plane) {
    count = std::min(count + 1, static_cast<int>(planes.size()));
    std::copy_backward(planes.begin(), planes.begin() + count - 1, planes.begin() + count);
    planes[0] = plane;
}

void Cuts::PushBack(const Vec4& plane) {
    if (count < static_cast<int>(planes.size())) planes[count++] = plane;
}

std::array<int, 3> BySize(const Vec3& size) {
    std::array<int, 3> order = {0, 1, 2};
    for (int i : {0, 1, 0})
        if (size[order[i + 1]] > size[order[i]]) std::swap(order[i], order[i + 1]);
    return order;
}

void AddCut(Piece& piece, const Vec3& normal, float d, bool front) {
    float corner = 0.5f * glm::dot(glm::abs(normal), piece.size);
    if (d >= 0.97f * corner) return;  // misses the piece
    if (d < -0.5f * corner) {
        piece.skip = true;
        return;
    }
    if (d < 0.08f * corner) return;  // would leave a sliver: better whole
    if (front)
        piece.cuts.PushFront(Vec4(normal, d));
    else
        piece.cuts.PushBack(Vec4(normal, d));
}

Piece SubBox(const Piece& box, const Vec3& from, const Vec3& to, FK kind) {
    Piece piece;
    piece.quat = box.quat;
    piece.cell = box.cell;
    piece.color = box.color;
    piece.rebar = box.rebar;
    piece.side = box.side;
    piece.kind = kind;
    piece.glass = kind == FK::Glass || (kind == FK::Shard && box.glass);
    piece.min.w = box.min.w;
    piece.max.w = box.max.w;
    for (int i = 0; i < 3; i++) {
        piece.min[i] = box.min[i] + (box.max[i] - box.min[i]) * from[i];
        piece.max[i] = box.min[i] + (box.max[i] - box.min[i]) * to[i];
        piece.size[i] = box.size[i] * (to[i] - from[i]);
        piece.off[i] = box.size[i] * ((from[i] + to[i]) / 2 - 0.5f);
    }
    piece.pos = box.pos + box.quat * piece.off;
    for (const Vec4& cut : std::span<const Vec4>(box.cuts))
        AddCut(piece, Vec3(cut), cut.w - glm::dot(Vec3(cut), piece.off), false);
    return piece;
}

void Crack(const Piece& box, int ax, int n, int bx, FK kind, float tilt, std::vector<Piece>& out) {
    struct Line {
        float t = 0;    // where it crosses the middle, as a fraction
        float pad = 0;  // how far it reaches from there
        Vec3 normal = Vec3(0);
        float d = 0;
    };
    std::array<Line, 4> lines;  // the first and the last are the ends of the box
    lines[n].t = 1;
    for (int i = 1; i < n; i++)
        lines[i].t = (static_cast<float>(i) - 0.34f + 0.68f * R::Value()) / static_cast<float>(n);

    float along = box.size[ax], across = box.size[bx];
    for (int i = 1; i < n; i++) {
        Line& line = lines[i];
        // It never reaches the next crack inside the box.
        float gap = std::min(line.t - lines[i - 1].t, lines[i + 1].t - line.t);
        float most = std::min(tilt, along * 0.9f * gap / std::max(across, 0.001f));
        float slope = most * (2 * R::Value() - 1);
        line.normal[ax] = 1;
        line.normal[bx] += slope;
        line.normal /= std::sqrt(1 + slope * slope);
        line.d = along * line.normal[ax] * (line.t - 0.5f);
        line.pad = across * std::abs(slope) * 0.5f / along;
    }

    for (int k = 0; k < n; k++) {
        const Line &low = lines[k], &high = lines[k + 1];
        Vec3 from(0), to(1);
        from[ax] = std::max(0.0f, low.t - low.pad);
        to[ax] = std::min(1.0f, high.t + high.pad);
        Piece piece = SubBox(box, from, to, kind);
        if (k < n - 1) AddCut(piece, high.normal, high.d - glm::dot(high.normal, piece.off), true);
        if (k > 0) AddCut(piece, -low.normal, glm::dot(low.normal, piece.off) - low.d, true);
        out.push_back(piece);
    }
}

void Blocks(const Piece& box, float detail, FK kind, std::vector<Piece>& out) {
    auto order = BySize(box.size);
    auto count = [&](int k) {
        float length = box.size[order[k]];
        return length <= 2.6f ? 1 : detail > 1 && length > 7.5f ? 3 : 2;
    };
    // Flat cracks across the two shorter axes; along the longest they lean.
    thread_local std::vector<Piece> rows, next;
    rows.assign(1, box);
    for (int k : {2, 1}) {
        if (count(k) == 1) continue;
        next.clear();
        for (const Piece& row : rows) Crack(row, order[k], count(k), order[0], kind, 0, next);
        rows.swap(next);
    }
    for (const Piece& row : rows) {
        if (count(0) > 1)
            Crack(row, order[0], count(0), order[1], kind, 0.9f, out);
        else
            out.push_back(row);
    }
}

Vec4 GenCut(const Vec3& size, float deep) {
    float longest = Longest(size), x = R::Value(), y = R::Value(), z = R::Value();
    Vec3 normal = (size / longest + 0.12f) * Vec3(2 * x - 1, 2 * y - 1, 2 * z - 1);
    float length = glm::length(normal);
    if (length > 0) normal /= length;
    return Vec4(normal, 0.5f * glm::dot(size, glm::abs(normal)) * (0.85f - deep * R::Value()));
}

std::array<float, 6> CutInsets(const Vec3& size, std::span<const Vec4> cuts) {
    std::array<Vec4, 14> planes;
    int n = 0;
    for (int axis = 0; axis < 3; axis++)
        for (float sign : {1.0f, -1.0f}) {
            planes[n] = Vec4(0, 0, 0, size[axis] / 2);
            planes[n++][axis] = sign;
        }
    for (const Vec4& cut : cuts) planes[n++] = cut;

    // The corners of what is left are where three planes meet on the inner side of all others.
    Vec3 low(1e9f), high(-1e9f);
    for (int i = 0; i < n; i++)
        for (int j = i + 1; j < n; j++)
            for (int k = j + 1; k < n; k++) {
                Vec3 a(planes[i]), b(planes[j]), c(planes[k]), bc = glm::cross(b, c);
                float volume = glm::dot(a, bc);
                if (std::abs(volume) < 1e-6f) continue;
                Vec3 p = (planes[i].w * bc + planes[j].w * glm::cross(c, a) + planes[k].w * glm::cross(a, b)) / volume;
                bool inside = std::all_of(planes.begin(), planes.begin() + n,
                                          [&](const Vec4& q) { return glm::dot(Vec3(q), p) <= q.w + 0.0001f; });
                if (!inside) continue;
                low = glm::min(low, p);
                high = glm::max(high, p);
            }
    std::array<float, 6> insets{};
    if (high.x < -1e8f) return insets;
    for (int axis = 0; axis < 3; axis++) {
        insets[2 * axis] = std::max(0.0f, size[axis] / 2 - high[axis]);
        insets[2 * axis + 1] = std::max(0.0f, size[axis] / 2 + low[axis]);
    }
    return insets;
}

}  // namespace vantorel
