#pragma once

#include <cstdint>
#include <limits>
#include <unordered_map>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/R.h"

namespace vantorel {

// The crossings of roads or canals, and the ways between them. Nodes keep their index for good.
class RoadNet {
public:
    std::vector<Vec3> nodes;
    std::vector<std::vector<int>> links;  // of each node, in the order in which they were made
    std::vector<bool> rim;                // walkers enter and leave at these nodes
    std::vector<bool> cross;              // more than two links
    std::unordered_map<std::int64_t, int> gridIx;

    int Count() const { return static_cast<int>(nodes.size()); }
    const Vec3& operator[](int i) const { return nodes[i]; }

    int Add(const Vec3& p, bool edge);
    void Link(int a, int b);

    int Nearest(const Vec3& p) const;  // 0 for an empty graph
    // Where a walker at a node goes that came from another: the node of the lowest score(position), with a random
    // share of `noise` on top. Draws once for every way that is not the one back.
    template <class Score>
    int Next(int at, int from, Score&& score, float noise) const;

    static RoadNet Grid();  // the 7 × 7 crossings of a grid city
    static RoadNet GridSpan(float x0, float x1, float z0, float z1);

    static constexpr std::int64_t GK(int c, int r) {
        return static_cast<std::int64_t>(static_cast<std::uint64_t>(static_cast<std::int64_t>(c)) << 32 |
                                         static_cast<std::uint32_t>(r));
    }
    // Adds what is missing of the crossings in a rectangle, on every step-th road line.
    void EnsureGrid(float x0, float x1, float z0, float z1, int step);
};

template <class Score>
int RoadNet::Next(int at, int from, Score&& score, float noise) const {
    const std::vector<int>& ways = links[at];
    if (ways.empty()) return at;
    int best = ways[0];
    float bestScore = std::numeric_limits<float>::max();
    for (int n : ways) {
        if (n == from && ways.size() > 1) continue;
        float s = score(nodes[n]);
        float v = R::Value();
        s += v * noise;
        if (s < bestScore) {
            best = n;
            bestScore = s;
        }
    }
    return best;
}

}  // namespace vantorel
