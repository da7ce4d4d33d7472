// Villages: a green with a ring lane around it, lanes that wander out to the edges, houses along them, and
// plots of land in between. Everything here draws from R; the order of the draws is the village.
#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {
namespace {

constexpr float EDGE = 226;        // houses, lanes and plots stay within this distance of the middle
constexpr float WATERFRONT = 154;  // the lanes end here
constexpr float GREEN_RADIUS = 20;
constexpr float RING_RADIUS = 26.5f;
constexpr float LANE_WIDTH = 8.5f;  // of the ring and the spokes; the arcs between spokes are 1 m narrower
constexpr float CELL = 36;          // side of a plot with the paths around it

struct HouseFamilies {
    Fam lane, upper, corner;  // along the lanes; the better houses near the green; the shop at the corner
};

// An unknown region gets the last set. Where lane and upper are the same family, as in the desert,
// the draw for a better house still happens but changes nothing.
HouseFamilies HousesOf(std::string_view region) {
    if (region == "desert") return {Fam::Adobe, Fam::Adobe, Fam::Shop};
    if (region == "alpine") return {Fam::Chalet, Fam::Stone, Fam::Shop};
    if (region == "bay") return {Fam::Painted, Fam::Painted, Fam::Shop};
    if (region == "neon") return {Fam::Res, Fam::Neon, Fam::Shop};
    if (region == "lagoon") return {Fam::Isle, Fam::Palazzo, Fam::Isle};
    return {Fam::Res, Fam::Brick, Fam::Shop};
}

bool InVillage(const Vec3& p) { return std::abs(p.x) < EDGE && p.z > -EDGE && p.z < WATERFRONT; }

// Angle 0 points along +z, toward the water, and a quarter turn points along +x. LayArc relies on
// this when it recovers angles with atan2(x, z).
Vec3 Around(const Vec3& centre, float angle, float radius) {
    return {centre.x + radius * std::sin(angle), 0, centre.z + radius * std::cos(angle)};
}

class VillageBuilder {
public:
    // Members are initialised in the order they are declared, so region must stay declared above
    // houses and gabled, which read it.
    explicit VillageBuilder(City& city)
        : city(city),
          region(city.RegionKey()),
          houses(HousesOf(region)),
          gabled(region != "desert" && region != "lagoon"),
          green(city.def.dt.x, 0, city.def.dt.y) {}

    // The lanes come before any house, because Free tests each site against them, and the houses
    // before the plots, because LayPlot keeps clear of what is built. Houses along the lanes have
    // first claim on the land; those around the green take what is left. Swapping two steps also
    // changes what each one draws.
    void Build() {
        LayGreen();
        LaySpokes();
        LayArcs();
        city.BuildLaneNet();
        if (city.def.canals && city.def.canals->lanes) city.CanalLanes(spokes);
        // Nothing called from this loop may add to city.lanes: growing the vector would invalidate
        // both the loop and the lane it is on.
        for (const City::Lane& lane : city.lanes) BuildAlong(lane);
        BuildAroundGreen();
        PlantGreen();
        LayPlots();
    }

private:
    City& city;
    std::string_view region;
    HouseFamilies houses;
    bool gabled;  // houses have pitched roofs
    Vec3 green;
    std::vector<int> spokes;  // indices into City::lanes, by angle
    std::vector<Area> built;

    void LayGreen();
    void LaySpokes();
    void LaySpoke(float angle, bool toWater);
    void LayArcs();
    void LayArc(int from, int to);
    void BuildAlong(const City::Lane& lane);
    std::pair<int, Fam> ChooseHouse(bool centre, bool outskirts);  // its levels and family
    void BuildAroundGreen();
    void PlantGreen();
    void LayPlots();
    void LayPlot(float xa, float za);
    bool Free(const Area& r) const;
    void BuildHouse(const Area& r, int levels, Fam fam);
};

void VillageBuilder::LayGreen() {
    city.greens.push_back({green.x, green.z, GREEN_RADIUS});
    city.plazas.push_back({green.x, green.z, City::GREEN_SEATS, City::GREEN_SEATS});
    City::Lane ring;
    ring.w = LANE_WIDTH;
    ring.loop = true;
    // 29 points for 28 segments: the last one falls on the first again and closes the ring.
    for (int i = 0; i <= 28; i++) ring.pts.push_back(Around(green, M3::TAU * i / 28, RING_RADIUS));
    city.lanes.push_back(ring);
}

void VillageBuilder::LaySpokes() {
    int count = R::Chance(0.5f) ? 4 : 5;
    std::vector<float> angles = {0};
    // Each angle strays at most 0.3 from its even place. With five spokes the places are 1.26
    // apart, so neighbours keep at least 0.65 between them and the list stays sorted by angle, as
    // LayArcs needs.
    for (int i = 1; i < count; i++) angles.push_back(M3::TAU * i / count + 0.6f * R::Value() - 0.3f);
    for (int i = 0; i < count; i++) LaySpoke(angles[i], i == 0);
}

// A lane that swings about its direction as it goes. The one to the water straightens on its way and ends
// exactly on the waterfront.
void VillageBuilder::LaySpoke(float angle, bool toWater) {
    float phase = M3::TAU * R::Value();
    float wiggle = 0.25f + 0.2f * R::Value();
    float wavelength = 60 + 50 * R::Value();
    City::Lane lane;
    lane.w = LANE_WIDTH;
    lane.pts.push_back(Around(green, angle, RING_RADIUS));
    for (int step = 0; step < 120; step++) {
        Vec3 last = lane.pts.back();
        // The lane to the water swings half as much, and over the last 80 before the waterfront
        // this fades to nothing: at z 114 a quarter of the wiggle is left.
        float swing = toWater ? 0.5f * wiggle * M3::Clamp((WATERFRONT - last.z) / 80, 0, 1) : wiggle;
        float heading = angle + swing * std::sin(phase + M3::TAU * (City::LANE_STEP * step) / wavelength);
        Vec3 next = Around(last, heading, City::LANE_STEP);
        if (!InVillage(next)) {
            // The step that would overshoot is replaced by a point on the waterfront line; other
            // lanes just stop before it.
            if (toWater) lane.pts.push_back({next.x, 0, WATERFRONT});
            break;
        }
        lane.pts.push_back(next);
    }
    // A stub of fewer than four points is dropped before it is listed, so LayArcs never tries to
    // join it.
    if (lane.pts.size() < 4) return;
    spokes.push_back(static_cast<int>(city.lanes.size()));
    city.lanes.push_back(lane);
}

void VillageBuilder::LayArcs() {
    int count = static_cast<int>(spokes.size());
    for (int k = 0; k < count; k++) {
        // The first pair is always tried and uses no draw here; each later pair has a 35 percent
        // chance. The last spoke pairs with the first.
        if (k > 0 && !R::Chance(0.35f)) continue;
        LayArc(spokes[k], spokes[(k + 1) % count]);
    }
}

// Joins two neighbouring spokes with a lane that keeps its distance from the green.
void VillageBuilder::LayArc(int from, int to) {
    float radius = 85 + 30 * R::Value();
    Vec3 a = City::PointAtRadius(city.lanes[from], green, radius);
    Vec3 b = City::PointAtRadius(city.lanes[to], green, radius);
    if (glm::dot(a, a) < 1e-10f || glm::dot(b, b) < 1e-10f) return;
    float start = std::atan2(a.x - green.x, a.z - green.z);
    float turn = std::atan2(b.x - green.x, b.z - green.z) - start;
    // Wraps the turn into one positive circle, so the arc runs on from the first spoke even where
    // atan2 jumps: a turn of -5 becomes 1.28. Spans well over half a circle are given up below.
    float span = std::max(0.0f, turn - M3::TAU * std::floor(turn / M3::TAU));
    if (span > 1.1f * M3::PI) return;
    int segments = std::max(3, static_cast<int>(std::ceil(radius * span / City::LANE_STEP)));
    City::Lane lane;
    lane.w = LANE_WIDTH - 1;
    for (int i = 0; i <= segments; i++) {
        float part = static_cast<float>(i) / segments;
        // The sine pushes the arc up to 6 outward and then 6 inward. It is zero at both ends, so
        // the arc still meets the spokes at radius.
        Vec3 p = Around(green, start + span * part, radius + 6 * std::sin(M3::TAU * part));
        if (InVillage(p)) lane.pts.push_back(p);
    }
    if (lane.pts.size() >= 4) city.lanes.push_back(lane);
}

// Walks along a lane and puts a house on either side of every stop where there is room. The farther out, the
// sparser and lower they stand.
void VillageBuilder::BuildAlong(const City::Lane& lane) {
    const std::vector<Vec3>& pts = lane.pts;
    std::vector<float> length = {0};
    for (size_t i = 1; i < pts.size(); i++) length.push_back(length.back() + glm::distance(pts[i], pts[i - 1]));
    float at = 6 * R::Value();
    while (at < length.back()) {
        // Finds the segment that holds the stop. Starting at 1 keeps i - 1 valid, and a lane with
        // fewer than two points has length 0 and never gets here.
        size_t i = 1;
        while (i < length.size() - 1 && length[i] < at) i++;
        float segment = length[i] - length[i - 1];
        float t = segment == 0 ? 0 : M3::Clamp((at - length[i - 1]) / segment, 0, 1);
        Vec3 p = pts[i - 1] + (pts[i] - pts[i - 1]) * t;
        Vec3 along = Normalized(pts[i] - pts[i - 1]);
        float dist = M3::GroundDistance(p, green);
        bool centre = dist < 75, outskirts = dist >= 140;

        for (int side = -1; side <= 1; side += 2) {
            if (R::Chance(centre ? 0.05f : outskirts ? 0.45f : 0.15f)) continue;
            float a = R::Value();
            float b = R::Value();
            float frontage = centre ? 9 + 5 * a : 8 + 3 * a;
            float depth = centre ? 8 + 4 * b : 7 + 3 * b;
            bool laneAlongZ = std::abs(along.x) <= std::abs(along.z);
            float w = laneAlongZ ? depth : frontage;
            float d = laneAlongZ ? frontage : depth;
            float gap = R::Range(2.5f, centre ? 4 : 7);
            Vec2 out(along.z * side, -along.x * side);
            // Houses stand square to the axes even when the lane is slanted, so their half size is
            // projected onto the outward direction. Beside a lane along z, with width 8.5, gap 3
            // and w 8, the middle lies 4.25 + 3 + 4 = 11.25 from the lane's.
            float setback = lane.w / 2 + gap + (std::abs(out.x) * w + std::abs(out.y) * d) / 2;
            float cx = p.x + out.x * setback, cz = p.z + out.y * setback;
            Area site = {cx - w / 2, cz - d / 2, cx + w / 2, cz + d / 2};
            // A site that doesn't fit is given up, not moved, so that side of the stop stays
            // empty.
            if (!Free(site)) continue;

            auto [levels, fam] = ChooseHouse(centre, outskirts);
            BuildHouse(site, levels, fam);

            if (!centre && R::Chance(0.5f)) {
                float r1 = R::Value();
                float r2 = R::Value();
                float r3 = R::Value();
                city.AddTree(cx + out.x * (d / 2 + 4) + 6 * r1 - 3, cz + out.y * (w / 2 + 4) + 6 * r2 - 3,
                             0.6f + 0.3f * r3);
            }
        }
        float u = R::Value();
        // Moves on by at least 10 whether or not anything was built, so the walk always ends. The
        // step grows to between 22 and 36 on the outskirts.
        at += centre ? 10 + 3 * u : outskirts ? 22 + 14 * u : 12 + 6 * u;
    }
}

// Near the green both chances are drawn before they are tested, so the number of draws doesn't
// depend on the first. Neither comes up in 0.4 * 0.55 = 22 percent of cases; those fall through to
// a single level, where one in five is of the corner family.
std::pair<int, Fam> VillageBuilder::ChooseHouse(bool centre, bool outskirts) {
    if (centre) {
        bool tall = R::Chance(0.6f);
        bool upper = R::Chance(0.45f);
        if (tall || upper) return {tall ? 2 : 1, upper ? houses.upper : houses.lane};
    } else if (!outskirts && R::Chance(0.35f)) {
        return {2, houses.lane};
    }
    return {1, R::Chance(0.2f) ? houses.corner : houses.lane};
}

void VillageBuilder::BuildAroundGreen() {
    for (int i = 0; i < 7; i++) {
        float angle = M3::TAU * i / 7 + 0.3f * R::Value() - 0.15f;
        float w = 13 + 5 * R::Value();
        float d = 11 + 4 * R::Value();
        // The longer side sets the distance, so that the house clears the ring lane whichever way
        // it faces: at 18 wide the middle lies 9 + 26.5 + 4.25 + 3 = 42.75 out.
        Vec3 c = Around(green, angle, std::max(w, d) / 2 + RING_RADIUS + LANE_WIDTH / 2 + 3);
        Area site = {c.x - w / 2, c.z - d / 2, c.x + w / 2, c.z + d / 2};
        if (!Free(site)) continue;
        int levels = R::Chance(0.4f) ? 3 : 2;
        Fam fam = R::Chance(0.5f) ? houses.upper : houses.lane;
        BuildHouse(site, levels, fam);
    }
}

void VillageBuilder::PlantGreen() {
    int count = region == "lagoon" ? 4 : 12;
    for (int i = 0; i < count; i++) {
        Vec3 p = Around(green, M3::TAU * i / count + 0.2f, 17);
        float u = R::Value();
        city.AddTree(p.x, p.z, 0.75f + 0.25f * u);
    }
}

// Whole cells only: 12 fit across and 10 from the far edge to the waterfront, and the strips left
// over stay without plots.
void VillageBuilder::LayPlots() {
    for (float xa = -EDGE; xa + CELL <= EDGE; xa += CELL)
        for (float za = -EDGE; za + CELL <= WATERFRONT; za += CELL) LayPlot(xa, za);
}

void VillageBuilder::LayPlot(float xa, float za) {
    float a1 = R::Value();
    float a2 = R::Value();
    // The path of 3 to 5 comes off the far sides only, which leaves plots 31 to 33 wide. In the
    // lagoon a further 2 to 5 goes from every side, leaving 21 to 29.
    Area r = {xa, za, xa + CELL - 3 - 2 * a1, za + CELL - 3 - 2 * a2};
    if (region == "lagoon") {
        if (R::Chance(0.45f)) return;
        r.x0 += 2 + 3 * R::Value();
        r.z0 += 2 + 3 * R::Value();
        r.x1 -= 2 + 3 * R::Value();
        r.z1 -= 2 + 3 * R::Value();
    }
    Vec3 c((r.x0 + r.x1) / 2, 0, (r.z0 + r.z1) / 2);
    auto plantTree = [&](float spread) {
        float r1 = R::Value();
        float r2 = R::Value();
        float r3 = R::Value();
        city.AddTree(c.x + spread * r1 - spread / 2, c.z + spread * r2 - spread / 2, 0.8f + 0.4f * r3);
    };
    if (R::Chance(0.2f)) {
        if (R::Chance(0.5f)) plantTree(16);
        return;
    }
    if (M3::GroundDistance(c, green) < 70) return;
    if (city.RectOnLane(r.x0, r.z0, r.x1, r.z1, 1)) {
        if (R::Chance(0.3f)) plantTree(20);
        return;
    }
    for (const Area& house : built)
        if (r.x1 > house.x0 - 3 && r.x0 < house.x1 + 3 && r.z1 > house.z0 - 3 && r.z0 < house.z1 + 3) return;
    if (City::NearSearchlight(r, 10)) return;

    City::Plot plot = City::PickPlot(region, R::Value());
    if (plot == City::Plot::Suburb || plot == City::Plot::Greenhouse)
        plot = region == "neon" ? City::Plot::Paddy : City::Plot::Field;
    // In the lagoon the trimmed plots are narrower than this, so a farm there turns into a
    // vineyard.
    if (plot == City::Plot::Farm && r.x1 - r.x0 < 31) plot = City::Plot::Vineyard;
    city.MakePlot(plot, region, r);
}

bool VillageBuilder::Free(const Area& r) const {
    constexpr float MARGIN = 2.5f;
    if (r.z0 < -EDGE || r.x0 < -EDGE || r.x1 > EDGE || r.z1 > WATERFRONT - 2) return false;
    for (const Area& o : built)
        if (r.x0 < o.x1 + MARGIN && o.x0 - MARGIN < r.x1 && r.z0 < o.z1 + MARGIN && o.z0 - MARGIN < r.z1) return false;
    if (City::NearSearchlight(r, 8) || city.RectOnLane(r.x0, r.z0, r.x1, r.z1, 1.5f)) return false;
    // The point of the site closest to the green, which is the green itself if the site covers it.
    // Testing this and not the middle keeps even a large house from jutting into the ring lane: it
    // must stay 31.75 away.
    Vec3 nearest(M3::Clamp(green.x, r.x0, r.x1), 0, M3::Clamp(green.z, r.z0, r.z1));
    return M3::GroundDistance(nearest, green) >= RING_RADIUS + LANE_WIDTH / 2 + 1;
}

void VillageBuilder::BuildHouse(const Area& r, int levels, Fam fam) {
    built.push_back(r);
    Building* house = city.MakeBuilding(r.x0, r.z0, r.x1, r.z1, levels, fam, levels > 2);
    // The draw happens only for Neon houses in gabled regions, because && stops early; drawing it
    // for every house would shift all later draws and change the village.
    house->pitched = gabled && (fam != Fam::Neon || R::Chance(0.5f)) && fam != Fam::Shop;
}

}  // namespace

// Widens the bounds to at least 10 beyond EDGE on three sides. The water side, bz1, is left as it
// was.
void City::GenerateVillage() {
    VillageBuilder(*this).Build();
    bx0 = std::min(bx0, -236.0f);
    bx1 = std::max(bx1, 236.0f);
    bz0 = std::min(bz0, -236.0f);
}

}  // namespace vantorel
