// The small things of a toy town: what its set pieces wear, what stands on roofs, and trees.
#include <cmath>

#include "Runtime/Map/TownBuild.h"

namespace vantorel {

// --- On buildings ---------------------------------------------------------------------------------------------------

std::optional<TownBuild::Seat> TownBuild::SeatOn(const Chunk& host) {
    auto found = houseOf.find(host.bld);
    if (found == houseOf.end()) return Seat{still};
    const int i = found->second;
    const House& house = houses[i];
    if (house.b->landmark) {
        auto off = knocked.find(&host);
        if (off == knocked.end()) return Seat{still};
        return off->second ? std::optional(Seat{*off->second}) : std::nullopt;
    }
    if (!house.inCrop || old.dmg[i] > 0) return std::nullopt;
    if (now.dmg[i] == 0) return Seat{still, house.b};
    return Seat{Leave(house.t, slot.ToW(house.b->x, house.b->z), house.way), house.b};
}

static const MapShape& ShapeOf(DK kind) {
    switch (kind) {
        case DK::cap:
            return MapShapes::Cone;
        case DK::drum:
            return MapShapes::Cyl;
        case DK::hip:
            return MapShapes::Cone4;
        case DK::pitch:
            return MapShapes::Prism;
        case DK::lantern:
        case DK::ball:
            return MapShapes::Puff;
        default:
            return MapShapes::CBox;
    }
}

void TownBuild::Dress() {
    const Mat4 toMap = TRS({slot.ox, 0, slot.oz}, Quat(1, 0, 0, 0), Vec3(S));
    for (const City::DressRec& rec : city.dress) {
        const std::optional<Seat> seat = rec.host ? SeatOn(*rec.host) : Seat{still};
        if (!seat) continue;
        Mat4 matrix = toMap;
        if (const Building* b = seat->pulled)
            matrix = matrix * TRS({b->x * (1 - SHRINK), 0, b->z * (1 - SHRINK)}, Quat(1, 0, 0, 0), {SHRINK, 1, SHRINK});
        matrix = matrix * rec.m;
        const Color color = rec.hasCol ? rec.col
                                       : Col::Hex(rec.kind == DK::lantern  ? "#ff5a3a"
                                                  : rec.kind == DK::merlon ? "#d9d2c4"
                                                                           : "#4f5a64");
        if (rec.kind == DK::lantern)
            seat->sink.Glow(ShapeOf(rec.kind), matrix, MapGeo::L(color, 255));
        else
            seat->sink.Solid(ShapeOf(rec.kind), matrix, MapGeo::S(color));
    }
}

void TownBuild::RoofItems() {
    static constexpr std::array<std::string_view, 4> BOARDS = {"#e8c24a", "#d6452e", "#3f86d8", "#f2eee6"};
    for (const RoofPlan& plan : city.roofPlan) {
        const std::optional<Seat> seat = SeatOn(*plan.chunk);
        if (!seat) continue;
        const Vec3 place = plan.chunk->home + plan.rel;
        Vec2 p(place.x, place.z);
        if (const Building* b = seat->pulled) p = Vec2(b->x, b->z) + SHRINK * (p - Vec2(b->x, b->z));
        const Vec2 w = slot.ToW(p.x, p.y);
        const Vec3 at(w.x, place.y * S, w.y);
        auto add = [&](const MapShape& shape, const Vec3& off, const Vec3& size, std::string_view color,
                       float turn = 0) { seat->sink.Solid(shape, at + off, size, MapGeo::S(color), turn); };
        switch (plan.kind) {
            case RoofPlan::tower:
                for (float z : {-0.1f, 0.1f})
                    for (float x : {-0.1f, 0.1f}) add(MapShapes::Box, {x, 0, z}, {0.03f, 0.2f, 0.03f}, "#5a4330");
                add(MapShapes::Cyl, {0, 0.2f, 0}, {0.17f, 0.26f, 0.17f}, "#8a6446");
                add(MapShapes::Cone, {0, 0.46f, 0}, {0.19f, 0.12f, 0.19f}, "#5a4330");
                break;
            case RoofPlan::ac:
                add(MapShapes::Box, Vec3(0), {0.16f, 0.1f, 0.16f}, "#b9bcbf", plan.yaw);
                break;
            case RoofPlan::board: {
                const std::string_view color = Choose(BOARDS, MapRng::H01(place.x, place.z, 9));
                add(MapShapes::Box, {0, 0.12f, 0}, {0.66f, 0.32f, 0.04f}, color, plan.yaw);
                add(MapShapes::Box, Vec3(0), {0.04f, 0.14f, 0.04f}, "#5a5e62", plan.yaw);
                break;
            }
            case RoofPlan::spire:
                add(MapShapes::Cone6, Vec3(0), {0.08f, 1.1f, 0.08f}, "#c9ccd0");
                break;
        }
    }
}

// --- Trees ----------------------------------------------------------------------------------------------------------

void TownBuild::Trees() {
    constexpr size_t MOST = 420;
    std::vector<const Tree*> trees;
    for (const Tree& tree : city.trees)
        if (slot.InCrop(tree.x, tree.z)) trees.push_back(&tree);
    if (trees.size() > MOST) {
        std::ranges::stable_sort(trees, {}, [](const Tree* tree) { return MapRng::H01(tree->x, tree->z, 17); });
        trees.resize(MOST);
    }

    const MapColor log = MapGeo::S("#6e5240");
    for (const Tree* tree : trees) {
        const float x = tree->x, z = tree->z, size = 1.05f * std::max(tree->s, 0.75f);
        const bool weak = MapRng::H01(x, z, 29) < 0.7f;
        auto fallen = [&](const State& state) {
            return weak && MapTown::DistTrail(state.trail, x, z) < 0.5f * state.reach;
        };
        const bool down = fallen(now), before = fallen(old);
        const float turn = MapRng::H01(x, z, 31) * M3::TAU;
        const Vec2 way(std::sin(turn), std::cos(turn)), at = slot.ToW(x, z);

        Sink standing = still, lying = still;
        if (down != before) {
            constexpr float TOPPLE = 4;
            const float t = When(x, z).t;
            standing = Mark(t, at);
            standing.solidTag.w = TOPPLE + MapTown::Way(way);
            lying = Mark(t + 0.35f, at);
        }
        if (down)
            lying.Flat(MapShapes::Box, {at.x + 0.25f * size * way.x, 0.03f, at.y + 0.25f * size * way.y},
                       {0.07f, 0.07f, 0.5f * size}, log, turn);
        if (!before) StandingTree(*tree, standing);
    }
}

void TownBuild::StandingTree(const Tree& tree, const Sink& sink) const {
    static constexpr std::array<std::string_view, 3> CROWNS = {"#4f7a3a", "#5a8a42", "#46703a"};
    const float share = MapRng::H01(tree.x, tree.z, 11), k = 1.05f * std::max(tree.s, 0.75f);
    const MapColor crown = std::max({tree.col.r, tree.col.g, tree.col.b}) > 0.001f
                               ? MapGeo::S(tree.col)
                               : MapGeo::S(theme.crowns.empty() ? Choose(CROWNS, share) : Choose(theme.crowns, share));
    const Vec2 w = slot.ToW(tree.x, tree.z);
    const Vec3 at(w.x, 0, w.y);
    auto trunk = [&](float high) {
        sink.Solid(MapShapes::Cyl6, at, {0.07f * k, high * k, 0.07f * k}, MapGeo::S(theme.trunk));
    };
    switch (theme.trees) {
        case TreeStyle::Palm:
            sink.Solid(MapShapes::Cyl6, at, {0.05f * k, 0.75f * k, 0.05f * k}, MapGeo::S("#8a6a44"), 0, 0, 0.12f);
            for (int i = 0; i < 5; i++)
                sink.Solid(MapShapes::Cone6, at + Vec3(0.08f * k, 0.72f * k, 0), {0.12f * k, 0.5f * k, 0.07f * k},
                           crown, static_cast<float>(i) * M3::TAU / 5, 0, 1.7f);
            break;
        case TreeStyle::Pine:
            trunk(0.18f);
            sink.Solid(MapShapes::Cone6, at + Vec3(0, 0.12f * k, 0), {0.5f * k, 0.9f * k, 0.5f * k}, crown);
            break;
        case TreeStyle::Round:
        case TreeStyle::Blossom:
            trunk(0.26f);
            sink.Solid(MapShapes::Ico, at + Vec3(0, 0.18f * k, 0), {0.55f * k, 0.5f * k, 0.55f * k}, crown);
            break;
    }
}

}  // namespace vantorel
