#include "Runtime/City/RoadNet.h"

#include <algorithm>
#include <cmath>

#include "Runtime/App/W.h"

namespace vantorel {

namespace {

// The road lines between two coordinates, counted from the low edge of the grid; a hair's breadth outside still counts.
struct Lines {
    int first, last;

    Lines(float from, float to)
        : first(static_cast<int>(std::ceil((from + W::HALF) / W::PITCH - 0.001f))),
          last(static_cast<int>(std::floor((to + W::HALF) / W::PITCH + 0.001f))) {}
};

Vec3 Crossing(int c, int r) {
    return {W::PITCH * static_cast<float>(c) - W::HALF, 0, W::PITCH * static_cast<float>(r) - W::HALF};
}

}  // namespace

int RoadNet::Add(const Vec3& p, bool edge) {
    nodes.push_back({p.x, 0, p.z});
    links.emplace_back();
    rim.push_back(edge);
    cross.push_back(false);
    return Count() - 1;
}

void RoadNet::Link(int a, int b) {
    if (a == b || std::ranges::count(links[a], b)) return;
    links[a].push_back(b);
    links[b].push_back(a);
    cross[a] = links[a].size() > 2;
    cross[b] = links[b].size() > 2;
}

int RoadNet::Nearest(const Vec3& p) const {
    int best = 0;
    float bestD = std::numeric_limits<float>::max();
    for (int i = 0; i < Count(); ++i) {
        float dx = nodes[i].x - p.x, dz = nodes[i].z - p.z;
        float d = dx * dx + dz * dz;
        if (d < bestD) {
            best = i;
            bestD = d;
        }
    }
    return best;
}

RoadNet RoadNet::Grid() { return GridSpan(-W::HALF, W::HALF, -W::HALF, W::HALF); }

RoadNet RoadNet::GridSpan(float x0, float x1, float z0, float z1) {
    RoadNet net;
    Lines rows(z0, z1), columns(x0, x1);
    for (int r = rows.first; r <= rows.last; ++r)
        for (int c = columns.first; c <= columns.last; ++c)
            net.Add(Crossing(c, r), r == rows.first || r == rows.last || c == columns.first || c == columns.last);
    int width = columns.last - columns.first + 1;
    for (int i = 0; i < net.Count(); ++i) {
        if (i % width < width - 1) net.Link(i, i + 1);
        if (i + width < net.Count()) net.Link(i, i + width);
    }
    return net;
}

void RoadNet::EnsureGrid(float x0, float x1, float z0, float z1, int step) {
    Lines rows(z0, z1), columns(x0, x1);
    auto at = [&](int c, int r) {
        auto found = gridIx.find(GK(c, r));
        return found == gridIx.end() ? -1 : found->second;
    };
    for (int r = rows.first; r <= rows.last; ++r)
        for (int c = columns.first; c <= columns.last; ++c) {
            if (step > 1 && (c % step != 0 || r % step != 0)) continue;
            if (at(c, r) >= 0) continue;
            int node = Add(Crossing(c, r), true);
            gridIx[GK(c, r)] = node;
            for (int next : {at(c + step, r), at(c - step, r), at(c, r + step), at(c, r - step)})
                if (next >= 0) Link(node, next);
        }
    for (int r = rows.first - step; r <= rows.last + step; ++r)
        for (int c = columns.first - step; c <= columns.last + step; ++c)
            if (int node = at(c, r); node >= 0) rim[node] = links[node].size() < 4;
}

}  // namespace vantorel
