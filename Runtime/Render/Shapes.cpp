#include "Runtime/Render/Shapes.h"

#include <algorithm>

namespace vantorel {

namespace {

constexpr float T = 1.618034f;  // golden ratio

constexpr Vec3 IcoV[12] = {{-1, T, 0},  {1, T, 0},  {-1, -T, 0}, {1, -T, 0}, {0, -1, T},  {0, 1, T},
                           {0, -1, -T}, {0, 1, -T}, {T, 0, -1},  {T, 0, 1},  {-T, 0, -1}, {-T, 0, 1}};
constexpr int IcoI[20][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                             {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                             {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};

void Quad(Geo& g, int a, int b, int c, int d) { g.idx.insert(g.idx.end(), {a, b, d, b, c, d}); }

// The cells of a grid whose rows of (columns + 1) vertices begin at `base`.
void Grid(Geo& g, int base, int columns, int rows) {
    for (int iy = 0; iy < rows; iy++)
        for (int ix = 0; ix < columns; ix++) {
            int a = base + ix + (columns + 1) * iy, b = a + columns + 1;
            Quad(g, a, b, b + 1, a + 1);
        }
}

struct Face {
    int u, v, w;  // axes along its width and height, and across it
    float udir, vdir;
    float width, height, depth;
    int columns, rows;
};

void AddFace(Geo& g, const Face& f) {
    const int base = g.V();
    for (int iy = 0; iy <= f.rows; iy++)
        for (int ix = 0; ix <= f.columns; ix++) {
            float s = static_cast<float>(ix) / f.columns, t = static_cast<float>(iy) / f.rows;
            Vec3 p, n(0);
            p[f.u] = (ix * f.width / f.columns - f.width / 2) * f.udir;
            p[f.v] = (iy * f.height / f.rows - f.height / 2) * f.vdir;
            p[f.w] = f.depth / 2;
            n[f.w] = f.depth > 0 ? 1 : -1;
            g.Add(p, n, {s, 1 - t});
        }
    Grid(g, base, f.columns, f.rows);
}

Vec3 Between(const Vec3& a, const Vec3& b, float t) { return a + (b - a) * t; }

}  // namespace

Geo Shapes::Box(float w, float h, float d, int ws, int hs, int ds) {
    const Face faces[] = {
        {2, 1, 0, -1, -1, d, h, w, ds, hs}, {2, 1, 0, 1, -1, d, h, -w, ds, hs}, {0, 2, 1, 1, 1, w, d, h, ws, ds},
        {0, 2, 1, 1, -1, w, d, -h, ws, ds}, {0, 1, 2, 1, -1, w, h, d, ws, hs},  {0, 1, 2, -1, -1, w, h, -d, ws, hs},
    };
    Geo g;
    for (const Face& face : faces) AddFace(g, face);
    return g;
}

Geo Shapes::Cylinder(float rTop, float rBot, float height, int radial, int hSegs, bool open, float thetaStart,
                     float thetaLen) {
    const float half = height / 2, slope = (rBot - rTop) / height;
    Geo g;
    for (int y = 0; y <= hSegs; y++) {
        float v = static_cast<float>(y) / hSegs, radius = rTop + v * (rBot - rTop);
        for (int x = 0; x <= radial; x++) {
            float u = static_cast<float>(x) / radial, theta = u * thetaLen + thetaStart;
            float sin = std::sin(theta), cos = std::cos(theta);
            g.Add({radius * sin, half - v * height, radius * cos}, Normalized(Vec3(sin, slope, cos)), {u, 1 - v});
        }
    }
    for (int x = 0; x < radial; x++)
        for (int y = 0; y < hSegs; y++) {
            int a = x + (radial + 1) * y, b = a + radial + 1;
            Quad(g, a, b, b + 1, a + 1);
        }

    auto cap = [&](float r, float s) {
        const int centre = g.V(), rim = centre + radial;
        for (int x = 0; x < radial; x++) g.Add({0, s * half, 0}, {0, s, 0}, {0.5f, 0.5f});
        for (int x = 0; x <= radial; x++) {
            float theta = static_cast<float>(x) / radial * thetaLen + thetaStart;
            float sin = std::sin(theta), cos = std::cos(theta);
            g.Add({r * sin, s * half, r * cos}, {0, s, 0}, {cos * 0.5f + 0.5f, sin * 0.5f * s + 0.5f});
        }
        for (int x = 0; x < radial; x++) {
            int i = rim + x, j = i + 1;
            if (s < 0) std::swap(i, j);
            g.idx.insert(g.idx.end(), {i, j, centre + x});
        }
    };
    if (!open && rTop > 0) cap(rTop, 1);
    if (!open && rBot > 0) cap(rBot, -1);
    return g;
}

Geo Shapes::Ico(float radius, int detail) {
    const int cols = detail + 1;
    Geo g;
    auto push = [&](const Vec3& q) {
        Vec3 n = Normalized(q);
        g.idx.push_back(g.V());
        g.Add(n * radius, n, {0, 0});
    };
    std::vector<std::vector<Vec3>> row(cols + 1);
    for (const int(&face)[3] : IcoI) {
        const Vec3 &A = IcoV[face[0]], &B = IcoV[face[1]], &C = IcoV[face[2]];
        for (int i = 0; i <= cols; i++) {
            Vec3 a = Between(A, C, static_cast<float>(i) / cols), b = Between(B, C, static_cast<float>(i) / cols);
            const int rows = cols - i;
            row[i].clear();
            for (int j = 0; j <= rows; j++)
                row[i].push_back(rows == 0 ? a : Between(a, b, static_cast<float>(j) / rows));
        }
        for (int i = 0; i < cols; i++)
            for (int j = 0; j < 2 * (cols - i) - 1; j++) {
                int k = j / 2;
                push(row[i][k + 1]);
                push(j % 2 == 0 ? row[i + 1][k] : row[i + 1][k + 1]);
                push(j % 2 == 0 ? row[i][k] : row[i + 1][k]);
            }
    }
    return g;
}

Geo Shapes::Sphere(float r, int ws, int hs, float phiStart, float phiLen, float thStart, float thLen) {
    const float thetaEnd = std::min(thStart + thLen, M3::PI);
    Geo g;
    for (int iy = 0; iy <= hs; iy++) {
        float v = static_cast<float>(iy) / hs, theta = thStart + v * thLen;
        float uOffset = iy == 0 && thStart == 0 ? 0.5f / ws : iy == hs && thetaEnd == M3::PI ? -0.5f / ws : 0;
        for (int ix = 0; ix <= ws; ix++) {
            float u = static_cast<float>(ix) / ws, phi = phiStart + u * phiLen;
            Vec3 p(-r * std::cos(phi) * std::sin(theta), r * std::cos(theta), r * std::sin(phi) * std::sin(theta));
            g.Add(p, Normalized(p), {u + uOffset, 1 - v});
        }
    }
    for (int iy = 0; iy < hs; iy++)
        for (int ix = 0; ix < ws; ix++) {
            int b = ix + (ws + 1) * iy, a = b + 1, c = b + ws + 1, d = c + 1;
            if (iy != 0 || thStart > 0) g.idx.insert(g.idx.end(), {a, b, d});
            if (iy != hs - 1 || thStart + thLen < M3::PI) g.idx.insert(g.idx.end(), {b, c, d});
        }
    return g;
}

Geo Shapes::Torus(float radius, float tube, int radial, int tubular, float arc) {
    Geo g;
    for (int j = 0; j <= radial; j++)
        for (int i = 0; i <= tubular; i++) {
            float s = static_cast<float>(i) / tubular, t = static_cast<float>(j) / radial;
            float u = s * arc, v = t * M3::TAU, reach = radius + tube * std::cos(v);
            Vec3 p(reach * std::cos(u), reach * std::sin(u), tube * std::sin(v));
            g.Add(p, Normalized(p - Vec3(radius * std::cos(u), radius * std::sin(u), 0)), {s, t});
        }
    for (int j = 1; j <= radial; j++)
        for (int i = 1; i <= tubular; i++) {
            int a = (tubular + 1) * j + i - 1, b = (tubular + 1) * (j - 1) + i - 1;
            Quad(g, a, b, b + 1, a + 1);
        }
    return g;
}

Geo Shapes::Ring(float inner, float outer, int thetaSegs, int phiSegs) {
    const float step = (outer - inner) / phiSegs;
    Geo g;
    float r = inner;
    for (int j = 0; j <= phiSegs; j++, r += step)
        for (int i = 0; i <= thetaSegs; i++) {
            float theta = static_cast<float>(i) / thetaSegs * M3::TAU;
            Vec3 p(r * std::cos(theta), r * std::sin(theta), 0);
            g.Add(p, {0, 0, 1}, {(p.x / outer + 1) / 2, (p.y / outer + 1) / 2});
        }
    Grid(g, 0, thetaSegs, phiSegs);
    return g;
}

Geo Shapes::Plane(float w, float h, int gx, int gy) {
    Geo g;
    for (int iy = 0; iy <= gy; iy++)
        for (int ix = 0; ix <= gx; ix++)
            g.Add({ix * w / gx - w / 2, -(iy * h / gy - h / 2), 0}, {0, 0, 1},
                  {static_cast<float>(ix) / gx, 1 - static_cast<float>(iy) / gy});
    Grid(g, 0, gx, gy);
    return g;
}

Geo Shapes::Circle(float r, int segs) {
    Geo g;
    g.Add({0, 0, 0}, {0, 0, 1}, {0.5f, 0.5f});
    for (int s = 0; s <= segs; s++) {
        float theta = static_cast<float>(s) / segs * M3::TAU, cos = std::cos(theta), sin = std::sin(theta);
        g.Add({r * cos, r * sin, 0}, {0, 0, 1}, {(cos + 1) / 2, (sin + 1) / 2});
    }
    for (int i = 1; i <= segs; i++) g.idx.insert(g.idx.end(), {i, i + 1, 0});
    return g;
}

Mat4 Shapes::TRS(float x, float y, float z, float sx, float sy, float sz, float rx, float ry, float rz) {
    return vantorel::TRS({x, y, z}, M3::EulerXYZ(rx, ry, rz), {sx, sy, sz});
}

}  // namespace vantorel
