// The buildings of a toy town. A house is a box for each of its columns, drawn a little smaller than it is; what damage
// leaves of it is made of the same boxes and of lumps. Landmarks keep their shape, chunk by chunk.
#include <cmath>

#include "Runtime/Map/TownBuild.h"

namespace vantorel {

namespace {

// Draws a town's buildings into sinks and notes the ruins, bursts and heights that go with them.
// Houses first turns the chunks of plain houses into columns, then hands each house in the crop to
// DrawHouse: once, into the still sink, if its damage is the same in the old and the new state,
// else twice, into a leaving and an arriving sink. Landmarks works chunk by chunk and asks Cut
// which ones are gone. Random draws are seeded from kh and an index, so a drawing repeats as long
// as the number and order of draws stay as they are.
constexpr std::array<Vec2, 4> QUARTERS = {Vec2(-0.25f, -0.25f), {0.25f, -0.25f}, {-0.25f, 0.25f}, {0.25f, 0.25f}};

// Walls of the first families have windows: the colour's alpha tells the shader.
MapColor Wall(const Color& paint, Fam fam) {
    // Families 0 to 13 become alpha 1 to 14; the shift by one keeps 0 free for walls without
    // windows, which the later families get.
    const int number = static_cast<int>(fam);
    return MapGeo::S(paint, number < 14 ? number + 1 : 0);
}

// The corner of a quarter, -0.25 or 0.25.
float Corner(float draw) { return draw < 0.5f ? -0.25f : 0.25f; }

}  // namespace

float TownBuild::House::Top() const {
    // Houses gives no columns to landmarks and shapeless buildings, so their height comes from the
    // building itself.
    if (columns.empty()) return b->Height();
    float top = 0;
    for (const Column& column : columns) top = std::max(top, column.top);
    return top;
}

// Files ruins under the time t; Houses passes -1 for those that were there all along. Broken
// places stop at 40, levelled lots have no such limit.
void TownBuild::Keep(State& state, const Ruins& ruins, float t) {
    for (const Vec2& p : ruins.levelled) state.levelled.push_back({p, t});
    for (const Vec2& p : ruins.broken)
        if (state.broken.size() < 40) state.broken.push_back({p, t});
}

void TownBuild::Houses() {
    // Houses outside the crop get their columns too. They are appended, so running this pass twice
    // over the same houses would double them.
    for (House& house : houses) {
        if (house.b->landmark || house.b->shape == Shape::None) continue;
        std::vector<const Chunk*> tops;  // the highest of each cell
        for (const Chunk* chunk : house.b->chunks) {
            // Chunks of one cell are compared by their centres: of two at heights 1 and 3 the
            // second stays. Its column then reaches from the ground to home.y + hy, so the chunks
            // beneath need no boxes of their own.
            auto same = std::ranges::find_if(
                tops, [&](const Chunk* top) { return top->ix == chunk->ix && top->iz == chunk->iz; });
            if (same == tops.end())
                tops.push_back(chunk);
            else if (chunk->home.y > (*same)->home.y)
                *same = chunk;
        }
        for (const Chunk* top : tops)
            house.columns.push_back({top->home.x, top->home.z, top->hx, top->hz, top->home.y + top->hy});
    }

    for (int i = 0; i < static_cast<int>(houses.size()); i++) {
        House& house = houses[i];
        const Building& b = *house.b;
        if (b.landmark || !house.inCrop) continue;
        const Vec2 at = slot.ToW(b.x, b.z);
        // Only houses near the town's middle count, within 9 after scaling by S, and at full
        // height whatever their damage.
        if (glm::length(Vec2(b.x, b.z)) * S < 9) out->tallest = std::max(out->tallest, house.Top() * S);

        const int damage = now.dmg[i], before = old.dmg[i];
        if (damage == before) {
            // Nothing changed, so one drawing serves both states and its ruins go into both.
            const Ruins ruins = DrawHouse(i, damage, still);
            Keep(now, ruins, -1);
            Keep(old, ruins, -1);
            continue;
        }
        const Moment moment = When(b.x, b.z);
        house.t = moment.t;
        house.way = MapTown::Way(moment.away);
        // Both drawings use the same house.t, so the old shape goes as the new one comes, and each
        // state hears only of its own ruins.
        Keep(old, DrawHouse(i, before, Leave(house.t, at, house.way)), house.t);
        Keep(now, DrawHouse(i, damage, Arrive(house.t, at)), house.t);
        // One step worse gives 0.87, three steps 1.11. A longer side of 2 after scaling multiplies
        // that by 1.1; the clamp holds this second factor between 0.5 and 2.2.
        const float size = static_cast<float>(damage - before) * 0.12f + 0.75f;
        out->bursts.push_back({at.x, at.y, size * std::clamp(std::max(b.w, b.d) * S * 0.55f, 0.5f, 2.2f), house.t});
    }
}

TownBuild::Ruins TownBuild::DrawHouse(int i, int damage, const Sink& sink) const {
    const House& house = houses[i];
    const Building& b = *house.b;
    // Seeded by the house's index, so the draws one house takes never shift the next, and its old
    // and new shapes start from the same seed.
    MapRng rng(kh ^ static_cast<uint32_t>(i) * 0x9E3779B9u);
    Ruins ruins;
    if (damage == Levelled) {
        DrawLevelled(house, rng, sink);
        ruins.levelled.push_back(slot.ToW(b.x, b.z));
        return ruins;
    }

    // Stands in for the columns of a house that has none: one box over the whole footprint.
    const Column whole{b.x, b.z, b.w / 2, b.d / 2, house.Top()};
    for (const Column& column : house.columns.empty() ? std::vector{whole} : house.columns) {
        const Vec3 size(SHRINK * 2 * column.hx * S, column.top * S, SHRINK * 2 * column.hz * S);
        // Centres move toward the middle of the house by the same factor as the sides shrink, so
        // columns that touched still touch and only the outline gets smaller.
        const Vec2 at = slot.ToW(b.x + SHRINK * (column.x - b.x), b.z + SHRINK * (column.z - b.z));
        if (damage == Broken) {
            DrawBroken(house, at, size, rng, sink);
            ruins.broken.push_back(at);
        } else if (damage == Standing || !DrawChipped(house, at, size, rng, sink)) {
            // Reached by standing houses and by columns that DrawChipped spared. It has drawn
            // nothing for those, so box and roof are still due.
            sink.Solid(MapShapes::Box, {at.x, 0, at.y}, size, Wall(b.color, b.fam));
            RoofCap(house, at, size, sink);
        }
    }
    // These belong to the house and not to a column, hence outside the loop.
    if (damage == Standing) {
        if (theme.domes && b.fam == Fam::Adobe) Domes(house, sink);
        if (theme.neon && b.fam == Fam::Neon) NeonSign(house, sink);
    }
    return ruins;
}

// --- Damage ---------------------------------------------------------------------------------------------------------

// A heap on a scorched lot; of a high house a corner of wall stands.
void TownBuild::DrawLevelled(const House& house, MapRng& rng, const Sink& sink) const {
    const Building& b = *house.b;
    const Vec2 at = slot.ToW(b.x, b.z), size = Vec2(b.w, b.d) * S;
    const float top = house.Top() * S;
    sink.Flat(MapShapes::Plate, {at.x, 0.05f, at.y}, {size.x, 0.02f, size.y}, MapGeo::S("#7b746b"));
    // Six to eleven lumps, for draws from 0 up to but not including 1.
    const int n = static_cast<int>(rng.Next() * 6) + 6;
    Heap(rng, sink, at, SHRINK * size, std::min(top * 0.12f + 0.22f, 0.9f), b.color, n, true);
    // Each draw has its own statement because C++ doesn't fix the order in which the arguments of
    // a call are evaluated; folded into the vector below, x and z could trade places.
    const float x = rng.Next();
    const float z = rng.Next();
    const float high = rng.Next();
    if (top <= 1.2f) return;
    const Vec3 corner(at.x + (x < 0.5f ? -1 : 1) * SHRINK * 0.3f * size.x, 0,
                      at.y + (z < 0.5f ? -1 : 1) * SHRINK * 0.3f * size.y);
    // With top 4 and a draw of 0.5 the wall is 4 * 0.275 = 1.1 high, and the second one 0.8 of
    // that.
    const float h = std::min(top * (high * 0.15f + 0.2f), 1.6f);
    sink.Solid(MapShapes::Box, corner, {0.32f * size.x, h, 0.1f}, MapGeo::S(b.color));
    sink.Solid(MapShapes::Box, corner, {0.1f, 0.8f * h, 0.32f * size.y}, MapGeo::S(b.color));
}

// One quarter is lower, and lies before it. False: this column was spared.
bool TownBuild::DrawChipped(const House& house, const Vec2& at, const Vec3& size, MapRng& rng, const Sink& sink) const {
    const Building& b = *house.b;
    // Six columns in ten are chipped. A spared one has still used up this one draw.
    if (rng.Next() >= 0.6f) return false;
    // Corner returns the very floats that stand in QUARTERS, which is what lets the loop below
    // find the low quarter with ==. Change both together.
    const float x = Corner(rng.Next());
    const float z = Corner(rng.Next());
    const float low = size.y * (rng.Next() * 0.3f + 0.55f);
    for (const Vec2& quarter : QUARTERS)
        sink.Solid(MapShapes::Box, {at.x + size.x * quarter.x, 0, at.y + size.z * quarter.y},
                   {size.x / 2, quarter == Vec2(x, z) ? low : size.y, size.z / 2}, Wall(b.color, b.fam));
    // The heap's middle is 1.6 * 0.25 = 0.4 of a side from the column's, and lumps lie up to 0.17
    // of a side around it, so some come to rest past the wall at 0.5.
    Heap(rng, sink, at + 1.6f * Vec2(size.x * x, size.z * z), 0.4f * Vec2(size.x, size.z), 0.14f, b.color, 2, false);
    return true;
}

// Four burnt stumps among rubble.
void TownBuild::DrawBroken(const House& house, const Vec2& at, const Vec3& size, MapRng& rng, const Sink& sink) const {
    const Building& b = *house.b;
    const MapColor wall = Wall(b.color, b.fam), burnt = MapGeo::S("#3e3733");
    // A common height of 0.22 to 0.52 of the column, which each stump varies by a quarter either
    // way, so at most 0.65 of it is left.
    const float high = size.y * (rng.Next() * 0.3f + 0.22f);
    for (const Vec2& quarter : QUARTERS) {
        const float h = std::min(size.y, high * (rng.Next() * 0.5f + 0.75f));
        const Vec3 foot(at.x + size.x * quarter.x, 0, at.y + size.z * quarter.y);
        sink.Solid(MapShapes::Box, foot, {size.x / 2, h, size.z / 2}, wall);
        // 0.46 against the stump's 0.5 leaves a rim of wall around the burnt top.
        sink.Solid(MapShapes::Box, foot + Vec3(0, h, 0), {0.46f * size.x, 0.02f, 0.46f * size.z}, burnt);
    }
    const float x = rng.Next();
    const float z = rng.Next();
    Heap(rng, sink, at + Vec2(size.x * (x - 0.5f), size.z * (z - 0.5f)), 1.2f * Vec2(size.x, size.z), 0.34f, b.color, 5,
         true);
    // All three are drawn before the test, so whether a slab is laid doesn't shift the draws of
    // the next column.
    const float slab = rng.Next();
    const float aside = rng.Next();
    const float turn = rng.Next();
    const float beside = at.x + 0.8f * size.x;
    // Land is on the negative side of coast.All. A slab needs more distance from the water than a
    // lump does, -0.6 against -0.4, and its length follows the column's height up to 1.2.
    if (slab < 0.3f && coast.All(beside, at.y) < -0.6f)
        sink.Solid(MapShapes::Box, {beside, 0, at.y + size.z * (aside - 0.5f)},
                   {0.32f * size.x, 0.16f, std::min(0.25f * size.y, 1.2f)}, MapGeo::S("#b3aca1"), turn * 3);
}

// Lumps, lower toward the edge, and none of them in the sea.
void TownBuild::Heap(MapRng& rng, const Sink& sink, const Vec2& at, const Vec2& size, float height, const Color& color,
                     int n, bool burnt) const {
    static const MapColor coal = MapGeo::S("#4a423c"), grey = MapGeo::S("#9a958c"), dust = MapGeo::S("#b7afa2");
    const MapColor own = MapGeo::S(Col::Mul(color, 0.8f));
    for (int i = 0; i < n; i++) {
        const float e = rng.Next() - 0.5f;
        const float f = rng.Next() - 0.5f;
        const Vec2 p = at + 0.85f * Vec2(e * size.x, f * size.y);
        // A lump over water is dropped after two draws, while one that is laid takes ten, so the
        // coast has a say in the draws that follow.
        if (coast.All(p.x, p.y) > -0.4f) continue;
        const float wide = rng.Next();
        const float high = rng.Next();
        const float deep = rng.Next();
        const float charred = rng.Next();
        const float wall = rng.Next();
        const float stone = rng.Next();
        const float turn = rng.Next();
        const float tilt = rng.Next();
        // With burnt set, a fifth is coal. Of the others, 45 in 100 have the house's colour, 33
        // are grey and 22 dust.
        const MapColor piece = burnt && charred < 0.2f ? coal : wall < 0.45f ? own : stone < 0.6f ? grey : dust;
        // The first factor falls from 1 in the middle to 0.5 at the edge. With e = 0.4, f = 0,
        // high = 0.5 and height = 0.34 this is 0.6 * 0.675 * 0.34, about 0.14.
        const float h = (1 - std::max(std::abs(e), std::abs(f))) * (high * 0.65f + 0.35f) * height;
        const float w = std::min(size.x, size.y) * (wide * 0.35f + 0.35f);
        // Sunk by a tenth of h and made 0.05 taller than h, so even the lowest lump keeps some
        // body.
        sink.Solid(MapShapes::Ico, {p.x, -0.1f * h, p.y}, {w, h + 0.05f, w * (deep * 0.6f + 0.7f)}, piece,
                   turn * M3::TAU, (tilt - 0.5f) * 0.4f);
    }
}

// --- Roofs ----------------------------------------------------------------------------------------------------------

void TownBuild::RoofCap(const House& house, const Vec2& at, const Vec3& size, const Sink& sink) const {
    static constexpr std::array<std::string_view, 3> TILES = {"#8a3b2a", "#6e3b2c", "#5d6470"};
    const Building& b = *house.b;
    // The theme pitches only chalets and stone houses below 3.5, while a building marked pitched
    // gets its roof at any height. With several columns each is capped on its own, so the cap is
    // flat either way.
    const bool low = theme.pitched && size.y < 3.5f && (b.fam == Fam::Chalet || b.fam == Fam::Stone);
    if (house.columns.size() > 1 || !(b.pitched || low)) {
        sink.Solid(MapShapes::Box, {at.x, size.y, at.y}, {0.96f * size.x, 0.03f, 0.96f * size.z},
                   MapGeo::S(theme.roof));
        return;
    }
    const bool along = b.w >= b.d;  // the ridge follows the long side
    const float longer = along ? size.x : size.z, shorter = along ? size.z : size.x;
    // Snow outranks the theme's own tiles, and those outrank the choice by position. H01 is given
    // the place of the house, so roofs take nothing from the draws of DrawHouse; its last number
    // differs from choice to choice.
    const std::string_view color = theme.snow                 ? "#f4f7fa"
                                   : !theme.roofTiles.empty() ? std::string_view(theme.roofTiles[0])
                                                              : Choose(TILES, MapRng::H01(b.x, b.z, 2));
    // The ridge runs along the prism's x, hence the quarter turn for a house longer along z: sides
    // of 1 by 2 give a roof 2.1 long, 1.13 wide and 0.45 high, then turned.
    sink.Solid(MapShapes::Prism, {at.x, size.y, at.y}, {longer + 0.1f, 0.45f * shorter, shorter + 0.13f},
               MapGeo::S(color), along ? 0 : M3::PI / 2);
    if (theme.chimneys && MapRng::H01(b.x, b.z, 8) < 0.6f) {
        const float off = 0.25f * longer;
        // On the line of the ridge, a quarter of the length from the middle.
        sink.Solid(MapShapes::Box, {at.x + (along ? off : 0), size.y + 0.15f * shorter, at.y + (along ? 0 : off)},
                   {0.08f, 0.3f, 0.08f}, MapGeo::S("#6a6460"));
    }
}

// A row of them on a bazaar, one on every third house.
void TownBuild::Domes(const House& house, const Sink& sink) const {
    static constexpr std::array<std::string_view, 5> COLORS = {"#f1ece2", "#e9e2d4", "#d9c7a4", "#c9794a", "#e3d3b4"};
    const Building& b = *house.b;
    const Vec2 at = slot.ToW(b.x, b.z), size = SHRINK * Vec2(b.w, b.d) * S;
    const float top = house.Top() * S;
    auto dome = [&](const Vec2& p, float r, std::string_view color) {
        sink.Solid(MapShapes::Dome, {p.x, top, p.y}, {r, 0.8f * r, r}, MapGeo::S(color));
    };
    if (std::ranges::find(city.bazaars, house.b) == city.bazaars.end()) {
        if (MapRng::H01(b.x, b.z, 3) < 0.3f)
            dome(at, 0.32f * std::min(size.x, size.y), Choose(COLORS, MapRng::H01(b.x, b.z, 4)));
        return;
    }
    const bool along = b.w >= b.d;
    const float longer = along ? size.x : size.y, shorter = along ? size.y : size.x;
    // S is in both lengths and cancels out: one dome for each 7 units of the shrunken long side,
    // and never fewer than two.
    const int n = std::max(2, static_cast<int>(longer / (7 * S)));
    for (int i = 0; i < n; i++) {
        // The middles of n equal parts: for n = 3 the offsets are -1/3, 0 and 1/3 of the long
        // side.
        const float off = ((static_cast<float>(i) + 0.5f) / static_cast<float>(n) - 0.5f) * longer;
        dome(at + (along ? Vec2(off, 0) : Vec2(0, off)), std::min(0.3f * shorter, 2.9f * S),
             COLORS[static_cast<size_t>(i) % 5]);
    }
}

void TownBuild::NeonSign(const House& house, const Sink& sink) const {
    static constexpr std::array<std::string_view, 5> COLORS = {"#ff3fd0", "#3ff0ff", "#ffd23f", "#ff5a3a", "#8aff6a"};
    const Building& b = *house.b;
    if (MapRng::H01(b.x, b.z, 5) >= 0.65f) return;
    const Vec2 at = slot.ToW(b.x, b.z), size = SHRINK * Vec2(b.w, b.d) * S;
    const float top = house.Top() * S, side = MapRng::H01(b.x, b.z, 6) < 0.5f ? 1 : -1;
    // The sign is 0.05 thick and its middle is 0.03 off the wall, which leaves a gap of 0.005, so
    // the two faces don't coincide. It starts at 0.35 of the height and ends at 0.9 or lower.
    sink.Glow(MapShapes::Box, {at.x + side * (size.x / 2 + 0.03f), 0.35f * top, at.y},
              {0.05f, std::min(0.55f * top, 1.6f), std::min(0.35f * size.y, 0.4f)},
              MapGeo::L(Choose(COLORS, MapRng::H01(b.x, b.z, 7)), 255));
}

// --- Landmarks ------------------------------------------------------------------------------------------------------

// One star only chips them, and the castle's crag never gets worse.
int TownBuild::LandmarkDamage(int i, const State& state) const {
    return state.stars > 1 && houses[i].b->label != "Crag" ? state.dmg[i] : std::min(state.dmg[i], 1);
}

// Whether a chunk is knocked off whose top lies at `height` of the landmark, from 0 to 1.
static bool Cut(int damage, float height, float coin) {
    // Given the same coin, each damage takes all that the lower ones take: a chunk at 0.7 holds at
    // 1 and falls at 2, one at 0.5 falls only at 3.
    return damage > 2 ? height > 0.35f : damage == 2 ? height > 0.6f : damage == 1 && height > 0.85f && coin < 0.5f;
}

void TownBuild::Landmarks() {
    for (int i = 0; i < static_cast<int>(houses.size()); i++) {
        const Building& b = *houses[i].b;
        if (!b.landmark) continue;
        const int damage = LandmarkDamage(i, now), before = LandmarkDamage(i, old);
        // Starting above zero keeps top / height from dividing by zero.
        float height = 0.001f;
        for (const Chunk* chunk : b.chunks) height = std::max(height, chunk->home.y + chunk->hy);

        int bursts = 0;
        uint32_t number = 0;
        for (const Chunk* chunk : b.chunks) {
            number++;
            // Each chunk has its own generator, seeded by its place in the list. Reordering
            // b.chunks changes the ruin, but the rubble of one chunk never shifts the coin of
            // another.
            MapRng rng(number * 0x85EBCA6Bu ^ static_cast<uint32_t>(i) * 0x9E3779B9u ^ kh);
            const float coin = rng.Next();
            const bool rubble = rng.Next() < 0.3f;
            const float dx = rng.Next();
            const float dz = rng.Next();
            const Vec3& home = chunk->home;
            const Vec3 half(chunk->hx, chunk->hy, chunk->hz);
            const Color paint = chunk->Paint();
            const Fam fam = chunk->Fam();
            const float top = home.y + half.y;
            const Vec2 at = slot.ToW(home.x, home.z),
                       beside = slot.ToW(home.x + (dx - 0.5f) * 30, home.z + (dz - 0.5f) * 30);
            // Runs at most once for a chunk, after the four draws above, so what Heap takes can't
            // change the coin or the place.
            auto drop = [&](const Sink& sink) {
                if (rubble) Heap(rng, sink, beside, 2 * S * Vec2(half.x, half.z), 0.2f, paint, 1, damage >= 2);
            };

            if (Cut(before, top / height, coin)) {
                // Gone in the old state already: the chunk isn't drawn and has no sink to keep,
                // and its rubble lies there from the start.
                knocked[chunk] = std::nullopt;
                drop(still);
                continue;
            }
            // A copy, replaced if the chunk falls now, so that the chunk and its footing below go
            // into the same sink.
            Sink sink = still;
            if (Cut(damage, top / height, coin)) {
                const Moment moment = When(home.x, home.z);
                sink = Leave(moment.t, at, MapTown::Way(moment.away));
                knocked[chunk] = sink;
                drop(Arrive(moment.t, beside));
                // Only chunks numbered 3, 6, 9 and so on may burst, and eight at most for a
                // landmark.
                if (bursts < 8 && number % 3 == 0) {
                    const float size = std::clamp(1.2f * 2 * std::max(half.x, half.z) * S, 0.6f, 2.4f);
                    out->bursts.push_back({at.x, at.y, size, moment.t});
                    bursts++;
                }
            } else if (glm::length(Vec2(home.x, home.z)) * S < 9 || slot.k == 4) {
                // Only chunks that stay get here, so a landmark that loses its top counts as
                // lower.
                out->tallest = std::max(out->tallest, top * S);
            }
            sink.Solid(MapShapes::CBox, {at.x, home.y * S, at.y}, 2 * S * half, Wall(paint, fam));

            // A chunk that lies wholly more than 2 beyond the shore and reaches below 1 gets a
            // footing, from -1.2 up to 0.05.
            const bool inSea = home.z - half.z > W::SHORE + 2 && home.y - half.y < 1;
            if (inSea && fam != Fam::Hull && b.label != "Bay Bridge")
                sink.Solid(MapShapes::Box, {at.x, -1.2f, at.y}, {2 * S * half.x + 0.3f, 1.25f, 2 * S * half.z + 0.3f},
                           MapGeo::S("#8f877b"));
        }
    }
}

}  // namespace vantorel
