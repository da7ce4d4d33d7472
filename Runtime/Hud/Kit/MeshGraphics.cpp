#include "Runtime/Hud/Kit/MeshGraphics.h"

#include <algorithm>

namespace vantorel {

namespace {

Vec2 Left(const Vec2& along) { return {-along.y, along.x}; }

Vec2 Direction(const Vec2& from, const Vec2& to) {
    Vec2 way = to - from;
    float length = glm::length(way);
    return length > 1e-5f ? way / length : Vec2(0);
}

}  // namespace

void TraceGraphic::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    const int size = static_cast<int>(ys.size()), last = std::min(count, size) - 1;
    auto at = [&](int i) {
        return Vec2(area.x + area.width * static_cast<float>(i) / static_cast<float>(size - 1),
                    area.y + area.height / 2 + ys[i] * area.height / 2);
    };
    for (int i = 0; i < last; ++i) {
        Vec2 from = at(i), to = at(i + 1), side = Left(Direction(from, to)) * (thickness / 2);
        int first = mesh.Vertex(from - side, color);
        mesh.Vertex(from + side, color);
        mesh.Vertex(to + side, color);
        mesh.Vertex(to - side, color);
        mesh.Triangle(first, first + 1, first + 2);
        mesh.Triangle(first, first + 2, first + 3);
    }
}

void TriGraphic::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    const float middle = area.y + area.height / 2;
    mesh.Vertex({area.x + area.width, middle}, color);
    mesh.Vertex({area.x, area.y + area.height}, color);
    mesh.Vertex({area.x + 0.3f * area.width, middle}, color);
    mesh.Vertex({area.x, area.y}, color);
    mesh.Triangle(0, 1, 2);
    mesh.Triangle(0, 2, 3);
}

void InkLine::Fill(MeshFill& mesh) const {
    const int n = std::min(count, static_cast<int>(pts.size()));
    if (n < 2) return;
    mesh.smooth = false;
    const PixelRect area = rect.Area();
    const Color clear(color.r, color.g, color.b, 0);
    const float half = thickness / 2, out = half + feather;
    for (int i = 0; i < n; ++i) {
        Vec2 in = i > 0 ? Direction(pts[i - 1], pts[i]) : Direction(pts[0], pts[1]);
        Vec2 on = i < n - 1 ? Direction(pts[i], pts[i + 1]) : in;
        Vec2 sum = in + on, normal = Left(on);
        float miter = 1;  // where the line turns back on itself
        if (float length = glm::length(sum); length >= 0.2f) {
            normal = Left(sum / length);
            miter = std::min(2.2f, 1 / std::max(0.2f, glm::dot(on, sum / length)));
        }
        Vec2 point = Vec2(area.x, area.y) + pts[i];
        int first = mesh.Vertex(point + normal * (out * miter), clear);
        mesh.Vertex(point + normal * (half * miter), color);
        mesh.Vertex(point - normal * (half * miter), color);
        mesh.Vertex(point - normal * (out * miter), clear);
        if (i == 0) continue;
        for (int j = first; j < first + 3; ++j) {
            mesh.Triangle(j - 4, j, j + 1);
            mesh.Triangle(j - 4, j + 1, j - 3);
        }
    }
}

void Ruler::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    if (baseline) mesh.Quad(area.x, area.y, area.x + area.width, area.y + line, color);
    for (int i = 0; i <= ticks; ++i) {
        float x = area.x + (area.width - line) * static_cast<float>(i) / static_cast<float>(ticks);
        float height = major > 0 && i % major == 0 ? majorH : minorH;
        mesh.Quad(x, area.y, x + line, area.y + height, color);
    }
}

void StampFrame::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    auto band = [&](float inset, float width) {
        if (width <= 0) return;
        int first = -1;
        for (float in : {inset, inset + width}) {
            float x0 = area.x + in, y0 = area.y + in, x1 = area.x + area.width - in, y1 = area.y + area.height - in;
            int corner = mesh.Vertex({x0, y0}, color);
            mesh.Vertex({x0, y1}, color);
            mesh.Vertex({x1, y1}, color);
            mesh.Vertex({x1, y0}, color);
            if (first < 0) first = corner;
        }
        for (int k = 0; k < 4; ++k) {
            int next = (k + 1) % 4;
            mesh.Triangle(first + k, first + next, first + 4 + next);
            mesh.Triangle(first + k, first + 4 + next, first + 4 + k);
        }
    };
    band(0, outer);
    band(outer + gap, inner);
}

}  // namespace vantorel
