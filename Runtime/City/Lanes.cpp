// Lanes: polylines that wander through villages and along avenues, and the network that traffic follows on them.
#include <vector>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {
namespace {

// The nodes of a lane: every third point and the last one, linked in a row.
std::vector<int> AddLaneNodes(RoadNet& net, const std::vector<Vec3>& pts) {
    std::vector<int> nodes;
    for (size_t i = 0; i < pts.size(); i++) {
        if (i % 3 != 0 && i != pts.size() - 1) continue;
        nodes.push_back(net.Add(pts[i], false));
        if (nodes.size() > 1) net.Link(nodes[nodes.size() - 2], nodes.back());
    }
    return nodes;
}

}  // namespace

Vec3 City::PointAtRadius(const Lane& lane, const Vec3& g, float r) {
    for (const Vec3& p : lane.pts)
        if (M3::GroundDistance(p, g) >= r) return p;
    return {};
}

// Lanes end on each other without sharing a point, so their ends are linked to the nearest node of another
// lane. An end that finds none is where traffic comes in.
void City::BuildLaneNet() {
    net.emplace();
    for (Lane& lane : lanes) {
        lane.nodes = AddLaneNodes(*net, lane.pts);
        if (lane.loop) net->Link(lane.nodes.back(), lane.nodes.front());
    }
    for (size_t l = 1; l < lanes.size(); l++) {
        for (int end : {lanes[l].nodes.front(), lanes[l].nodes.back()}) {
            int nearest = -1;
            float best = 18;
            for (size_t other = 0; other < lanes.size(); other++) {
                if (other == l) continue;
                for (int node : lanes[other].nodes) {
                    float d = M3::GroundDistance(net->nodes[node], net->nodes[end]);
                    if (d >= best) continue;
                    best = d;
                    nearest = node;
                }
            }
            if (nearest >= 0)
                net->Link(end, nearest);
            else if (end == lanes[l].nodes.back())
                net->rim[end] = true;
        }
    }
}

bool City::RectOnLane(float x0, float z0, float x1, float z1, float clear) const {
    for (const Lane& lane : lanes) {
        float m = clear + lane.w / 2;
        for (const Vec3& p : lane.pts)
            if (p.x > x0 - m && p.x < x1 + m && p.z > z0 - m && p.z < z1 + m) return true;
    }
    return false;
}

// The spoke to the waterfront becomes a canal, and one more when there are three or more. From then on the
// village's network is that of its boats.
void City::CanalLanes(std::span<const int> spokes) {
    if (spokes.empty()) return;
    std::vector<int> chosen = {spokes[0]};
    if (spokes.size() >= 3) chosen.push_back(spokes[R::Int(static_cast<int>(spokes.size()) - 1) + 1]);
    net.emplace();
    for (int index : chosen) {
        Lane& lane = lanes[index];
        lane.canal = true;
        lane.w = def.canals->width + 3;
        lane.nodes = AddLaneNodes(*net, lane.pts);
        const Vec3& last = lane.pts.back();
        Vec3 sea = last + Normalized(last - lane.pts[lane.pts.size() - 2]) * 30.0f;
        net->Link(lane.nodes.back(), net->Add(sea, true));
    }
}

}  // namespace vantorel
