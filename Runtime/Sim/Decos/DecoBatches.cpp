// Decorations as they are drawn: one batch for each kind, posed with the chunks that carry them.
#include <algorithm>
#include <cmath>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Decos/DecoShapes.h"
#include "Runtime/Sim/Decos/DecoWork.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float SOLID = 0.45f;  // share of a carved chunk that still carries decorations
constexpr float HOLD = 0.6f;    // share of the chunks below a decoration that must carry it

struct Paint {
    std::string_view fixed;  // empty: white
    float tint;              // of the wall's colour: above 1 that much lighter, below that much darker; 0 for none
};
constexpr std::array<Paint, DecoState::DECO_KINDS> PAINTS = {{
    {"", 1.14f},     // trim
    {"", 1.2f},      // ledge
    {"#cdd4da", 0},  // rail
    {"", 0.6f},      // plinth
    {"", 1.1f},      // stair
    {"#26406c", 0},  // solar
    {"#aab0b4", 0},  // vent
    {"#79aa4a", 0},  // green
    {"#5f9b3d", 0},  // shrub
    {"#4c5157", 0},  // pad
    {"#f2c230", 0},  // padRing
    {"#ecebe8", 0},  // dish
    {"", 0},         // awning
    {"#eceadf", 0},  // dash
    {"#4a4c50", 0},  // track
    {"#f1ece2", 0},  // dome
    {"#d9a93c", 0},  // cap
    {"", 1.08f},     // drum
    {"", 0},         // pitch
    {"#8a8279", 0},  // chimney
    {"", 0},         // sign
    {"", 1.05f},     // merlon
    {"", 0},         // hip
    {"#ff4a3a", 0},  // lantern
    {"#e2bf57", 0},  // ball
}};

Color PaintOf(const DecoRec& d) {
    static const auto FIXED = [] {
        std::array<Color, DecoState::DECO_KINDS> colors;
        for (std::size_t k = 0; k < colors.size(); k++)
            colors[k] = PAINTS[k].fixed.empty() ? Color(1, 1, 1) : Col::Hex(PAINTS[k].fixed);
        return colors;
    }();
    if (d.hasCol) return d.col;
    const int k = static_cast<int>(d.kind);
    const float tint = PAINTS[k].tint;
    if (tint > 1) return Col::Lerp(d.c->bld->color, {1, 1, 1}, tint - 1);
    return tint > 0 ? Col::Mul(d.c->bld->color, tint) : FIXED[k];
}

template <int SIDES>
Geo Column() {
    return Shapes::Cylinder(1, 1, 1, SIDES);
}
template <int AROUND, int ALONG>
Geo PadRing() {
    return Shapes::Torus(1, 0.07f, AROUND, ALONG).RotateX(M3::PI / 2);
}
template <int AROUND, int HIGH>
Geo Ball() {
    return Shapes::Sphere(1, AROUND, HIGH);
}

// Boxes and rings are one metre or one radius; cones, domes and drums stand on 0.
MeshRef MeshOf(DK kind) {
    switch (kind) {
        case DK::trim:
        case DK::pad:
            return Mats::Mesh("cyl12", Column<12>, Column<5>);
        case DK::vent:
            return Mats::Mesh("cyl8", Column<8>, Column<4>);
        case DK::padRing:
            return Mats::Mesh("padring", PadRing<6, 36>, PadRing<3, 14>);
        case DK::dish:
            return Mats::Mesh("dishcap", [] {  // a bowl that looks at the sky
                return Shapes::Sphere(1, 12, 6, 0, M3::TAU, 0.68f * M3::PI, 0.32f * M3::PI).Translate(0, 0.64f, 0);
            });
        case DK::shrub:
            return Mats::Mesh("ico0", [] { return Shapes::Ico(1, 0); });
        case DK::dome:
            return Mats::Mesh("dome", [] { return Shapes::Sphere(1, 18, 8, 0, M3::TAU, 0, M3::PI / 2); });
        case DK::cap:
            return Mats::Mesh("capcone", [] { return Shapes::Cone(1, 1, 12).Translate(0, 0.5f, 0); });
        case DK::drum:
            return Mats::Mesh("drum", [] { return Shapes::Cylinder(1, 1, 1, 18).Translate(0, 0.5f, 0); });
        case DK::pitch:
            return Mats::Mesh("pitchroof", PitchGeo);
        case DK::sign:
            return Mats::Mesh("neonsign", SignGeo);
        case DK::hip:
            return Mats::Mesh("hiproof", HipGeo);
        case DK::lantern:
        case DK::ball:
            return Mats::Mesh("lantern", Ball<10, 7>, Ball<5, 4>);
        default:
            return Mats::UnitBox();
    }
}

// Unlit, but solid like everything else in the street.
MaterialRef Glowing(const char* key, const Color& col, bool sign) {
    if (MaterialRef made = Mats::Get(key)) return made;
    MaterialRef mat = Fx::UnlitMat(
        key, col, {.vertexColors = sign, .instanced = true, .fog = !sign, .texture = sign ? NeonTex() : nullptr});
    mat->Keyword("_ATLAS8", sign);
    mat->Set("_ZWrite", 1.0f);
    mat->Set("_Cull", 2.0f);
    mat->queue = 2001;
    Mats::Put(key, mat);
    return mat;
}

MaterialRef MaterialOf(DK kind) {
    const auto plain = [](const char* key, float rough, float metal = 0, float env = 0, bool flat = false) {
        return Mats::Inst(key, {.rough = rough, .metal = metal, .flat = flat, .sky = env});
    };
    const auto slope = [](const std::string& key, float rough) {
        const bool snow = Look::Region == "alpine";
        const std::string name = snow ? key + "snow" : key;
        if (MaterialRef made = Mats::Get(name)) return made;
        return Mats::Inst(name, {.rough = rough, .flat = true, .texture = snow ? SnowTex() : TileTex()});
    };
    switch (kind) {
        case DK::trim:
            return plain("d_trim", 0.75f);
        case DK::ledge:
            return plain("d_ledge", 0.85f);
        case DK::rail:
            return plain("d_rail", 0.3f, 0.8f, 1);
        case DK::plinth:
            return plain("d_plinth", 0.9f);
        case DK::stair:
            return plain("d_stair", 0.9f);
        case DK::solar:
            return plain("d_solar", 0.18f, 0.7f, 1);
        case DK::vent:
            return plain("d_vent", 0.45f, 0.6f);
        case DK::green:
            return plain("d_green", 1);
        case DK::shrub:
            return plain("d_shrub", 1, 0, 0, true);
        case DK::pad:
            return plain("d_pad", 0.9f);
        case DK::padRing:
            return Glowing("d_padring", {1, 1, 1}, false);
        case DK::dish:
            return Mats::Inst("d_dish", {.rough = 0.5f, .twoSided = true});
        case DK::awning:
            if (MaterialRef made = Mats::Get("d_awning")) return made;
            return Mats::Inst("d_awning", {.rough = 0.85f, .texture = StripeTex()});
        case DK::dash:
            return plain("d_dash", 0.8f);
        case DK::track:
            return plain("d_track", 0.4f, 0.8f);
        case DK::dome:
            return plain("d_dome", 0.45f, 0.15f, 0.6f);
        case DK::cap:
            return plain("d_cap", 0.5f, 0.2f, 0.5f, true);
        case DK::drum:
            return plain("d_drum", 0.85f);
        case DK::pitch: {
            MaterialRef mat = slope("d_pitch", 0.85f);
            mat->Set("_Paint", 1.0f);
            return mat;
        }
        case DK::chimney:
            return plain("d_chimney", 0.9f);
        case DK::sign:
            return Glowing("d_sign", {2.2f, 2.2f, 2.2f}, true);
        case DK::merlon:
            return plain("d_merlon", 0.9f);
        case DK::hip:
            return slope("d_hip", 0.8f);
        case DK::lantern:
            return Mats::Inst("d_lantern", {.rough = 0.6f, .glow = 1.7f});
        default:
            return plain("d_ball", 0.3f, 0.85f, 0.8f);
    }
}

bool Holds(const Chunk& c) { return !Wreck::Gone(&c) && (!c.vox || c.vox->solid >= SOLID); }

// Whether a point, from the chunk's centre, has something solid below it or around it.
bool Seated(const Chunk& c, const Vec3& at) {
    if (!c.vox) return true;
    const Vox& v = *c.vox;
    const int x = Wreck::CellOf(v.cx, at.x / (2 * c.hx) + 0.5f), y = Wreck::CellOf(v.cy, at.y / (2 * c.hy) + 0.5f),
              z = Wreck::CellOf(v.cz, at.z / (2 * c.hz) + 0.5f);
    return v.occ[v.VI(x, y, z)] == 1;
}

// Whether a chunk still stands to the host as it was built.
bool WithHost(const Chunk& c, const Chunk& host) {
    if (Wreck::InPlace(&c) && Wreck::InPlace(&host)) return true;
    if (Wreck::Gone(&c)) return false;
    const float turn = std::min(std::abs(glm::dot(c.quat, host.quat)), 1.0f);
    if (turn <= 0.999999f && 2 * std::acos(turn) * 57.29578f > 4) return false;
    const Vec3 off = c.pos - (host.pos + host.quat * (c.home - host.home));
    return glm::dot(off, off) < 0.5f;
}

// Poses, hides or knocks off what rests on several chunks.
void WriteSpanning(Sim& sim, DecoRec& d, const Chunk& written, const Mat4& pose) {
    const Chunk& host = *d.c;
    int carry = 0;
    Vec3 weak(0);
    for (const Chunk* c : d.span) {
        if (c == &host || (Holds(*c) && WithHost(*c, host))) {
            carry++;
        } else {
            weak += c->home - host.home;
        }
    }
    const int all = static_cast<int>(d.span.size());
    bool stays = Holds(host) && static_cast<float>(carry) >= HOLD * static_cast<float>(all);
    if (d.strict) stays = stays && carry == all && Wreck::InPlace(&host);

    Mat4 world = pose;
    if (&written != &host) {
        Vec3 pos;
        Quat quat;
        sim.wreck.PoseOf(&host, pos, quat);
        world = TRS(pos, quat);
    }
    world = world * d.L;
    if (!stays && !d.strict) return Loosen(sim, d, world, host, weak);
    InstanceBatch<InstData>& batch = *sim.decos.decoBatch[static_cast<int>(d.kind)];
    if (stays) {
        batch.data[d.i].SetMatrix(world);
    } else {
        batch.data[d.i].Hide();
    }
    batch.Mark(d.i);
}

// The columns or rows of a cut chunk that a stretch covers.
struct Covered {
    int first, last;

    Covered(float from, float to, float half, int pieces)
        : first(Piece(from, half, pieces)), last(Piece(to, half, pieces)) {}
    static int Piece(float at, float half, int pieces) {
        const float width = 2 * half / static_cast<float>(pieces);
        return std::clamp(static_cast<int>(std::floor((at + half) / width)), 0, pieces - 1);
    }
};

// The part of a stretch that lies on one of these pieces; the outer ones keep what hangs over.
Vec2 Cut(float from, float to, float half, int pieces, int i, const Covered& covered) {
    const float width = 2 * half / static_cast<float>(pieces);
    return {i == covered.first ? from : width * static_cast<float>(i) - half,
            i == covered.last ? to : width * static_cast<float>(i + 1) - half};
}

bool Turned(const Mat4& m) {
    return std::abs(m[0].y) + std::abs(m[0].z) + std::abs(m[1].x) + std::abs(m[1].z) + std::abs(m[2].x) +
               std::abs(m[2].y) >=
           0.0001f;
}

}  // namespace

void Decos::MoveDecos(const City::ColumnMap& columns, DecoState::DecoLists& recs) {
    for (int k = 0; k < DecoState::DECO_KINDS; k++) {
        const Bounds& shape = work->bounds[k];
        const bool box = MeshOf(static_cast<DK>(k)) == Mats::UnitBox();
        std::vector<std::shared_ptr<DecoRec>> old = std::move(recs[k]);
        recs[k].clear();
        recs[k].reserve(old.size());
        for (std::shared_ptr<DecoRec>& d : old) {
            const auto cut = columns.find(d->c);
            if (cut == columns.end()) {
                recs[k].push_back(std::move(d));
                continue;
            }
            const Chunk& host = *d->c;
            const std::span<Chunk* const> pieces = cut->second;
            const int sx = host.bld->sx, sz = host.bld->sz;
            const Bounds reach = shape.Transformed(d->L);
            const Vec3 min = reach.Min(), max = reach.Max();
            const Covered cols(min.x, max.x, host.hx, sx), rows(min.z, max.z, host.hz, sz);

            if (!box || Turned(d->L)) {  // moves whole
                Chunk* to = City::ColumnAt(host, pieces, d->L[3].x, d->L[3].z);
                d->L[3] += Vec4(host.home - to->home, 0);
                d->c = to;
                if (cols.first != cols.last || rows.first != rows.last)
                    for (int r = rows.first; r <= rows.last; r++)
                        for (int c = cols.first; c <= cols.last; c++) d->span.push_back(pieces[c + r * sx]);
                recs[k].push_back(std::move(d));
                continue;
            }
            for (int r = rows.first; r <= rows.last; r++)
                for (int c = cols.first; c <= cols.last; c++) {
                    const Vec2 x = Cut(min.x, max.x, host.hx, sx, c, cols), z = Cut(min.z, max.z, host.hz, sz, r, rows);
                    if (x.y - x.x < 0.02f || z.y - z.x < 0.02f) continue;
                    auto part = std::make_shared<DecoRec>();
                    part->c = pieces[c + r * sx];
                    part->kind = d->kind;
                    part->col = d->col;
                    part->hasCol = d->hasCol;
                    part->L = TRS(Vec3((x.x + x.y) / 2, reach.center.y, (z.x + z.y) / 2) + host.home - part->c->home,
                                  Quat(1, 0, 0, 0), {x.y - x.x, reach.size.y, z.y - z.x});
                    recs[k].push_back(std::move(part));
                }
        }
    }
}

void Decos::InitDecos() {
    work = std::make_shared<DecoWork>();
    for (int k = 0; k < DECO_KINDS; k++) work->bounds[k] = Mats::RealBounds(MeshOf(static_cast<DK>(k)));
    looseDecos.reserve(LOOSE_MAX);
    DecosFor(sim.city.buildings, decoRecs);
}

void Decos::BuildDecos() {
    for (int k = 0; k < DECO_KINDS; k++) {
        const auto& recs = decoRecs[k];
        const DK kind = static_cast<DK>(k);
        const int count = static_cast<int>(recs.size());
        decoBatch[k] = std::make_shared<InstanceBatch<InstData>>(MeshOf(kind), MaterialOf(kind), count, true, true);
        decoBatch[k]->group = BatchGroup::Decos;
        decoBatch[k]->count = count;
        for (int i = 0; i < count; i++) {
            recs[i]->i = i;
            SeatDeco(recs[i].get());
        }
    }
    for (Chunk* c : sim.city.chunks) WriteDecos(c, c->pos, c->quat);
}

void Decos::SeatDeco(DecoRec* r) {
    r->c->decos.push_back(r);
    for (Chunk* c : r->span)
        if (c != r->c) c->decos.push_back(r);
    InstData& record = decoBatch[static_cast<int>(r->kind)]->data[r->i];
    record.SetColor(PaintOf(*r), 1);
    record.extra = {0, r->atlas, 0, 0};
}

void Decos::WriteDecos(Chunk* c, const Vec3& pos, const Quat& quat) {
    if (c->decos.empty()) return;
    const Mat4 pose = TRS(pos, quat);
    for (DecoRec* d : c->decos) {
        if (d->loose) continue;
        if (!d->span.empty()) {
            WriteSpanning(sim, *d, *c, pose);
            continue;
        }
        InstanceBatch<InstData>& batch = *decoBatch[static_cast<int>(d->kind)];
        if (d->strict && !Wreck::InPlace(c)) {
            batch.data[d->i].Hide();
        } else if (Holds(*c) && Seated(*c, Vec3(d->L[3]))) {
            batch.data[d->i].SetMatrix(pose * d->L);
        } else {
            Loosen(sim, *d, pose * d->L, *c, Vec3(0));
            continue;
        }
        batch.Mark(d->i);
    }
}

void Decos::DrawChunkExtras() {
    for (const auto& batch : decoBatch)
        if (batch) batch->Draw();
}

}  // namespace vantorel
