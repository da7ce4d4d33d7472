// The part of a square cell where a field is negative: the cell is cut along a straight line where the field, known at
// the corners, is about zero.
#pragma once

#include <algorithm>

#include "Engine/Math.h"

namespace vantorel {

struct CellPart {
    static constexpr int AROUND[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};

    Vec2 points[8];  // x and z, clockwise seen from above
    bool onLine[8];  // where the field is zero
    int n = 0;

    // Cell (i, j) of a grid that begins at `low`; `value(i, j)` is the field at the corner of that number.
    template <class Value>
    CellPart(const Vec2& low, float size, int i, int j, const Value& value) {
        for (int k = 0; k < 4; k++) {
            const auto& [i0, j0] = AROUND[k];
            const auto& [i1, j1] = AROUND[(k + 1) % 4];
            const float here = value(i + i0, j + j0), next = value(i + i1, j + j1);
            const Vec2 corner = low + size * Vec2(i + i0, j + j0), ahead = low + size * Vec2(i + i1, j + j1);
            if (here < 0) Add(corner, false);
            if ((here < 0) != (next < 0))
                Add(corner + (ahead - corner) * std::clamp(here / (here - next), 0.0f, 1.0f), true);
        }
    }

    bool Cut() const { return std::find(onLine, onLine + n, true) != onLine + n; }
    Vec2 Middle() const {
        Vec2 middle(0);
        for (int k = 0; k < n; k++) middle += points[k] / static_cast<float>(n);
        return middle;
    }
    // The stretches of the line. Seen from above, the part lies to their right.
    template <class Each>
    void Edges(const Each& each) const {
        for (int k = 0; k < n; k++)
            if (onLine[k] && onLine[(k + 1) % n]) each(points[k], points[(k + 1) % n]);
    }
    // Triangles that face up.
    template <class Each>
    void Triangles(const Each& each) const {
        for (int k = 2; k < n; k++) each(points[0], points[k], points[k - 1]);
    }

private:
    void Add(const Vec2& point, bool line) {
        points[n] = point;
        onLine[n++] = line;
    }
};

}  // namespace vantorel
