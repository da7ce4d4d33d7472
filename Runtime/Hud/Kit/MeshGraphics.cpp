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

// A line through n points with mitred joints and soft edges.
template <class At>
void Stroke(MeshFill& mesh, int n, At at, float thickness, float feather, const Color& color) {
    if (n < 2) return;
    mesh.smooth = false;
    const Color clear(color.r, color.g, color.b, 0);
    const float half = thickness / 2, out = half + feather;
    Vec2 in = Direction(at(0), at(1));
    for (int i = 0; i < n; ++i) {
        const Vec2 point = at(i), on = i < n - 1 ? Direction(point, at(i + 1)) : in, sum = in + on;
        Vec2 normal = Left(on);
        float miter = 1;  // where the line turns back on itself
        if (float length = glm::length(sum); length >= 0.2f) {
            normal = Left(sum / length);
            miter = std::min(2.2f, 1 / std::max(0.2f, glm::dot(on, sum / length)));
        }
        in = on;
        const int first = mesh.Vertex(point + normal * (out * miter), clear);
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

}  // namespace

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

void TraceGraphic::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    const float step = area.width / static_cast<float>(std::max<size_t>(ys.size(), 2) - 1);
    auto at = [&](int i) {
        return Vec2(area.x + step * static_cast<float>(i), area.y + area.height / 2 * (1 + ys[i]));
    };
    Stroke(mesh, std::min(count, static_cast<int>(ys.size())), at, thickness, feather, color);
}

void InkLine::Fill(MeshFill& mesh) const {
    const PixelRect area = rect.Area();
    auto at = [&](int i) { return Vec2(area.x, area.y) + pts[i]; };
    Stroke(mesh, std::min(count, static_cast<int>(pts.size())), at, thickness, feather, color);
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
