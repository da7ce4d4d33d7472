// What a chunk breaks into: boxes along the structure of its house, cut askew. A piece lives only until it flies as a
// fragment.
#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

enum class FK { Block = 0, Slab = 1, Panel = 2, Glass = 3, Beam = 4, Shard = 5 };

// Planes from the centre of a piece, the latest cracks first: what lies at normal * p <= w stays. Three cracks leave
// two each, on top of the two that a fragment keeps.
class Cuts {
public:
    void PushFront(const Vec4& plane);
    void PushBack(const Vec4& plane);
    void Truncate(int most) { count = count < most ? count : most; }
    int Count() const { return count; }
    const Vec4& operator[](int i) const { return planes[i]; }
    operator std::span<const Vec4>() const { return {planes.data(), static_cast<size_t>(count)}; }

private:
    std::array<Vec4, 8> planes;
    int count = 0;
};

struct Piece {
    // The part of the unsplit chunk's box that it covers, 0 to 1 along each axis; w as in FacadeInst::aMin and aMax.
    Vec4 min = Vec4(0), max = Vec4(0);
    Vec3 size = Vec3(0);
    Vec3 off = Vec3(0);  // of its centre from that of the piece it was cut from
    Vec3 pos = Vec3(0);
    Quat quat = Quat(1, 0, 0, 0);
    float cell = 0;  // of the facade atlas, + 100
    Color color;
    FK kind = FK::Block;
    bool glass = false;
    bool rebar = false;  // steel rods may stick out of it
    bool skip = false;   // cuts leave nothing worth a fragment
    int side = -1;       // the open face of the chunk it belongs to: +x, -x, +z, -z
    Cuts cuts;
};

struct KindDef {
    float jag;           // roughness, as a share of the mean edge
    float cuts;          // planes that a fragment should have, the fraction by chance
    float deep;          // how far a corner may be cut off
    float air;           // drag across its flat side
    float spin, bounce;  // scale of its spin, restitution
    float fric;          // on the ground, a rate
    int rods;            // at most so many steel rods show
};
extern const std::array<KindDef, 6> KIND;  // by FK

// Cutting. All of it draws from `R`; what comes out is added to `out`, which `box` must not be part of.
// A grid of up to 3 x 3 x 3 blocks, fewer with less detail.
void Blocks(const Piece& box, float detail, FK kind, std::vector<Piece>& out);
// n slices (1 to 3) across axis `ax`; each crack leans towards axis `bx`, with a slope of at most `tilt`.
void Crack(const Piece& box, int ax, int n, int bx, FK kind, float tilt, std::vector<Piece>& out);
// The part of a piece between two corners, given as fractions of it.
Piece SubBox(const Piece& box, const Vec3& from, const Vec3& to, FK kind);
void AddCut(Piece& piece, const Vec3& normal, float d, bool front);
Vec4 GenCut(const Vec3& size, float deep);  // a plane that takes a corner off

// How far the solid that the cuts leave of a box stays inside each face: +x, -x, +y, -y, +z, -z.
std::array<float, 6> CutInsets(const Vec3& size, std::span<const Vec4> cuts);
std::array<int, 3> BySize(const Vec3& size);  // the axes, longest first
inline float Longest(const Vec3& size) { return std::max({size.x, size.y, size.z}); }

}  // namespace vantorel
