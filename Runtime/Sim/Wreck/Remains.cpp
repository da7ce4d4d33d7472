#include "Runtime/Sim/Wreck/Remains.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

#include "Runtime/App/M3.h"
#include "Runtime/City/Building.h"
#include "Runtime/Sim/Wreck/Frags.h"
#include "Runtime/Sim/Wreck/Shatter.h"

namespace vantorel {

namespace {

// Breaks pieces out of a house, each by the building's own chance.
class Breaker {
public:
    Breaker(const Building& b, float size) : b(b), size(size) {}

    float Chance() { return ChanceAt(b.x, b.z, drawn++); }
    float Between(float low, float high) { return low + (high - low) * Chance(); }

    // Of an outer wall, as wide and high as that; a block from the middle of a house has none.
    std::optional<Piece> Stump() {
        Choose();
        const int side = OuterSide();
        if (side < 0) return {};
        Piece piece = Wall(side, 3, 6.5f, 2, 4.2f);
        BreakCorners(piece);
        return piece;
    }

    Piece Next() {
        Choose();
        const float kind = Chance();
        const int side = kind < 0.6f ? OuterSide() : -1;
        Piece piece = side >= 0      ? Wall(side, 1.8f, 4.6f, 1.5f, 3.8f)
                      : kind < 0.78f ? Floor()
                      : kind < 0.86f ? Column()
                                     : Lump();
        BreakCorners(piece);
        return piece;
    }

private:
    void Choose() {
        const auto which = static_cast<size_t>(Chance() * static_cast<float>(b.chunks.size()));
        box = WholePiece(*b.chunks[which]);
        from = Vec3(0), to = Vec3(1);
    }

    // +x, -x, +z, -z, or -1 for a block from the middle of a house.
    int OuterSide() {
        const int first = static_cast<int>(4 * Chance());
        for (int k = 0; k < 4; k++) {
            const int side = (first + k) % 4, axis = side < 2 ? 0 : 2;
            if (side % 2 == 0 ? box.max[axis] > 0.999f : box.min[axis] < 0.001f) return side;
        }
        return -1;
    }

    // Takes so many metres of the block along an axis; `place` 0 is its lower end, 1 its upper one.
    void Take(int axis, float metres, float place) {
        const float share = std::min(size * metres / box.size[axis], 1.0f);
        from[axis] = place * (1 - share);
        to[axis] = from[axis] + share;
    }
    void TakeAnywhere(int axis, float least, float most) {
        const float metres = Between(least, most);
        Take(axis, metres, Chance());
    }

    Piece Wall(int side, float narrow, float wide, float low, float high) {
        const int across = side < 2 ? 0 : 2;
        Take(across, 0.4f, side % 2 == 0 ? 1.0f : 0.0f);
        TakeAnywhere(2 - across, narrow, wide);
        TakeAnywhere(1, low, high);
        Piece piece = SubBox(box, from, to, FK::Panel);
        piece.side = side;
        return piece;
    }
    Piece Floor() {
        TakeAnywhere(0, 1.6f, 4);
        Take(1, 0.4f, 0.5f);
        TakeAnywhere(2, 1.6f, 4);
        return SubBox(box, from, to, FK::Slab);
    }
    Piece Column() {
        Take(0, 0.5f, 0.4f);
        TakeAnywhere(1, 2.5f, 5);
        Take(2, 0.5f, 0.4f);
        return SubBox(box, from, to, FK::Beam);
    }
    Piece Lump() {
        for (int axis : {0, 1, 2}) TakeAnywhere(axis, 0.8f, 1.9f);
        return SubBox(box, from, to, FK::Block);
    }

    void BreakCorners(Piece& piece) {
        for (int i = 0; i < 2; i++) {
            const float x = Between(-1, 1), y = Between(-1, 1), z = Between(-1, 1), deep = Between(0.45f, 0.9f);
            const Vec3 normal = Normalized((piece.size / Longest(piece.size) + 0.12f) * Vec3(x, y, z));
            piece.cuts.PushBack(Vec4(normal, deep * 0.5f * glm::dot(piece.size, glm::abs(normal))));
        }
    }

    const Building& b;
    const float size;
    int drawn = 1000;  // the numbers before are the lumps'
    Piece box;
    Vec3 from{0}, to{1};
};

// The height of the mound.
class Slope {
public:
    Slope(const std::vector<Mat4>& poses, float ground) : ground(ground) {
        for (const Mat4& pose : poses) lumps.push_back({pose, glm::inverse(pose)});
    }

    float At(float x, float z) const {
        constexpr float RADIUS = 0.6f;
        float y = ground;
        for (const Lump& lump : lumps) {
            const Vec3 off(lump.inverse * Vec4(x, lump.pose[3].y, z, 1));
            const float up = RADIUS * RADIUS - off.x * off.x - off.z * off.z;
            if (up > 0) y = std::max(y, lump.pose[3].y + lump.pose[1].y * std::sqrt(up));
        }
        return y;
    }
    Vec3 Normal(float x, float z) const {
        return Normalized(Vec3(At(x - 1, z) - At(x + 1, z), 2, At(x, z - 1) - At(x, z + 1)));
    }

private:
    struct Lump {
        Mat4 pose, inverse;
    };
    std::vector<Lump> lumps;
    float ground;
};

}  // namespace

std::vector<FragInst> RemainsOf(const Building& b, const std::vector<Mat4>& lumps, float ground, bool coarse) {
    const Slope slope(lumps, ground);
    Breaker breaker(b, coarse ? 1.3f : 1);
    std::vector<FragInst> all;
    auto add = [&](const Piece& piece) {
        const KindDef& kind = KIND[static_cast<int>(piece.kind)];
        const float rough = kind.jag * (piece.size.x + piece.size.y + piece.size.z) / 3;
        constexpr int ALL_FACES = 63;
        const int rods = kind.rods > 0 && breaker.Chance() < 0.5f ? 2 + 4 * ALL_FACES : 0;
        all.push_back(FragRecord(piece, piece.cuts, 400 * breaker.Chance(), rough, rods));
    };

    // Along the edges some of the ground floor still stands.
    const int stumps = std::clamp(M3::RoundEven((b.w + b.d) / 8), 2, 7);
    for (int i = 0; i < stumps; i++) {
        std::optional<Piece> piece = breaker.Stump();
        if (!piece) continue;
        const float along = breaker.Between(-0.45f, 0.45f), x = breaker.Between(-0.14f, 0.14f),
                    z = breaker.Between(-0.14f, 0.14f);
        const float out = piece->side % 2 == 0 ? 0.48f : -0.48f;
        piece->pos =
            piece->side < 2 ? Vec3(b.x + out * b.w, 0, b.z + along * b.d) : Vec3(b.x + along * b.w, 0, b.z + out * b.d);
        piece->pos.y = ground + 0.45f * piece->size.y;
        piece->quat = M3::EulerXYZ(x, 0, z);
        add(*piece);
    }

    const float apart = coarse ? 7 : 3.5f;
    const int count = std::clamp(M3::RoundEven(b.w * b.d / apart), 12, coarse ? 48 : 110);
    for (int i = 0; i < count; i++) {
        Piece piece = breaker.Next();
        const int thin = BySize(piece.size)[2];
        const float x = b.x + breaker.Between(-0.53f, 0.53f) * b.w, z = b.z + breaker.Between(-0.53f, 0.53f) * b.d;
        // Most slid down flat, a few stick out; two walls of three show their outer side.
        const float askew = breaker.Chance() < 0.15f ? 1.5f : 0.35f;
        const float aside = breaker.Between(-askew, askew), ahead = breaker.Between(-askew, askew);
        const Vec3 up = Normalized(slope.Normal(x, z) + Vec3(aside, 0, ahead));
        const float outer = (piece.side % 2 == 1 ? -1.0f : 1.0f) * (breaker.Chance() < 0.67f ? 1.0f : -1.0f);
        piece.quat = M3::AxisAngle(up, M3::TAU * breaker.Chance()) * M3::FromTo(outer * M3::Axis(thin), up);
        piece.pos = Vec3(x, slope.At(x, z) + 0.3f * piece.size[thin], z);
        add(piece);
    }
    return all;
}

float ChanceAt(float x, float z, int k) {
    auto snapped = [](float v) { return static_cast<std::uint32_t>(M3::RoundEven(4 * v)); };
    std::uint32_t h =
        (snapped(x) * 73856093u) ^ (static_cast<std::uint32_t>(k) * 2654435761u) ^ (snapped(z) * 19349663u);
    h ^= h >> 13;
    h *= 1540483477u;
    return static_cast<float>((h & 0xffffff) ^ (h >> 15)) * 0x1p-24f;
}

}  // namespace vantorel
