// What every building wears: posts, cornices, parapets, plinths, awnings, and what stands on flat roofs.
#include "Runtime/Sim/Decos/RoofTops.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

RoofTops::RoofTops(const Building& b) {
    for (Chunk* c : b.chunks)
        if (!b.At(c->ix, c->iz, c->lvl + 1)) {
            all.push_back(c);
            level = std::max(level, c->lvl);
        }
    std::ranges::copy_if(all, std::back_inserter(highest), [&](const Chunk* c) { return c->lvl == level; });
}

bool GetsPitch(const Building& b, const CityTheme* theme) {
    if (b.via || b.landmark) return false;
    const bool mountain = theme && theme->pitched && (b.fam == Fam::Chalet || b.fam == Fam::Stone);
    const bool kiln = theme && theme->hips && b.fam == Fam::Kiln;
    return (b.pitched || mountain || kiln) && RoofTops(b).Flat();
}

namespace {

constexpr std::array<std::string_view, 6> AWNINGS = {"#d9463b", "#2f8f6a", "#e0a92b", "#3a73c4", "#c7457f", "#e46f2e"};

// Sides of a chunk: 0 is -x, 1 +x, 2 -z, 3 +z.
float Outward(int side) { return side & 1 ? 1.0f : -1.0f; }

struct Corner {
    float x, z;
    int a, b;  // the sides that meet there
};
constexpr Corner CORNERS[4] = {{-1, -1, 0, 2}, {1, -1, 1, 2}, {-1, 1, 0, 3}, {1, 1, 1, 3}};

struct Spot {
    float x = 0, z = 0;
};
Spot DrawSpot(const Chunk& c, float margin) {
    const float x = R::Range(margin - c.hx, c.hx - margin);
    const float z = R::Range(margin - c.hz, c.hz - margin);
    return {x, z};
}

class Dresser {
public:
    Dresser(DecoState::DecoLists& recs, const std::unordered_set<Chunk*>& busy, const CityTheme* theme)
        : recs_(recs), busy_(busy), theme_(theme) {}

    void Dress(const Building& b) {
        if (b.via) return DressVia(b);
        if (b.landmark) return;
        covered_ = GetsPitch(b, theme_);
        DressWalls(b);
        DressRoof(b);
    }

private:
    // In the host's frame: centre, size, and turns about the vertical and then its own x axis.
    void Add(Chunk* c, DK kind, const Vec3& at, const Vec3& size, float ry = 0, float rx = 0,
             const std::optional<Color>& col = {}) {
        auto d = std::make_shared<DecoRec>();
        d->c = c;
        d->kind = kind;
        d->L = TRS(at, M3::EulerYXZ(rx, ry, 0), size);
        if (col) d->col = *col, d->hasCol = true;
        recs_[static_cast<int>(kind)].push_back(std::move(d));
    }
    // The same on a roof, unless tiles cover it.
    void AddOnRoof(Chunk* c, DK kind, const Vec3& at, const Vec3& size, float ry = 0, float rx = 0) {
        if (!covered_) Add(c, kind, at, size, ry, rx);
    }
    // A strip along a side, `off` outside of it, h high and t thick, longer than the side by `over`.
    void Band(Chunk* c, DK kind, int side, float off, float y, float h, float t, float over) {
        const float out = Outward(side);
        if (side < 2) {
            Add(c, kind, {(c->hx + off) * out, y, 0}, {t, h, 2 * c->hz + over});
        } else {
            Add(c, kind, {0, y, (c->hz + off) * out}, {2 * c->hx + over, h, t});
        }
    }

    void DressVia(const Building& b) {
        for (Chunk* c : b.chunks) {
            if (c->lvl != 2) continue;
            const float w = c->iz != 0 ? 1.0f : -1.0f, length = 2 * c->hx;
            Add(c, DK::ledge, {0, c->hy + 0.5f, (c->hz - 0.3f) * w}, {length + 0.02f, 1, 0.5f});
            Add(c, DK::dash, {0, c->hy + 0.02f, -0.3f * w}, {length, 0.04f, 0.22f});
            for (float z : {-0.72f, 0.72f})
                Add(c, DK::track, {0, c->hy + 0.1f, z - 2.2f * w}, {length + 0.02f, 0.18f, 0.2f});
        }
    }

    void DressWalls(const Building& b) {
        std::optional<Color> awning;
        if (b.fam == Fam::Shop || b.awnings) awning = Col::Hex(R::Pick(AWNINGS));
        const bool glassy = b.fam == Fam::Curtain || b.fam == Fam::Metal, canal = b.fam >= Fam::Palazzo;
        const float post = glassy ? 0.2f : 0.42f;
        for (Chunk* c : b.chunks) {
            const bool open[4] = {!b.At(c->ix - 1, c->iz, c->lvl), !b.At(c->ix + 1, c->iz, c->lvl),
                                  !b.At(c->ix, c->iz - 1, c->lvl), !b.At(c->ix, c->iz + 1, c->lvl)};
            const bool top = !b.At(c->ix, c->iz, c->lvl + 1);
            for (const Corner& corner : CORNERS)
                if (open[corner.a] && open[corner.b])
                    Add(c, glassy ? DK::rail : DK::trim, {c->hx * corner.x, 0, c->hz * corner.z}, {post, 6, post});
            for (int side = 0; side < 4; side++) {
                if (!open[side]) continue;
                if (c->lvl == 0 && canal) Band(c, DK::plinth, side, 0.05f, 0.25f - c->hy, 0.5f, 0.3f, 0.1f);
                if (c->lvl == 0 && !canal) Band(c, DK::plinth, side, 0.1f, 0.65f - c->hy, 1.3f, 0.42f, 0.2f);
                if (c->lvl == 0 && awning) Awning(c, side, *awning);
                if (!top) continue;
                if (glassy) {
                    Band(c, DK::rail, side, -0.09f, c->hy + 0.28f, 0.56f, 0.18f, 0);
                    continue;
                }
                Band(c, DK::ledge, side, 0.2f, c->hy - 0.3f, 0.45f, 0.52f, 0.55f);
                if (!canal && !covered_) Band(c, DK::ledge, side, -0.18f, c->hy + 0.45f, 0.9f, 0.36f, 0);
            }
        }
    }

    void Awning(Chunk* c, int side, const Color& col) {
        constexpr float yaw[4] = {-M3::PI / 2, M3::PI / 2, M3::PI, 0};
        const float y = 3.05f - c->hy, out = Outward(side);
        const bool alongZ = side < 2;
        const Vec3 at = alongZ ? Vec3((c->hx + 0.62f) * out, y, 0) : Vec3(0, y, (c->hz + 0.62f) * out);
        Add(c, DK::awning, at, {2 * 0.92f * (alongZ ? c->hz : c->hx), 0.12f, 1.35f}, yaw[side], 0.36f, col);
    }

    void DressRoof(const Building& b) {
        free_.clear();
        for (Chunk* c : b.chunks)
            if (!b.At(c->ix, c->iz, c->lvl + 1) && !busy_.contains(c) && c->hx > 1.8f && c->hz > 1.8f)
                free_.push_back(c);
        if (free_.empty() || b.plain || b.fam >= Fam::Palazzo) return;
        Chunk* top = *std::ranges::max_element(free_, {}, &Chunk::lvl);

        if (b.levels > 5) {
            const Spot at = DrawSpot(*top, 2);
            const float width = R::Range(2.6f, 3.4f);
            const float depth = R::Range(2.4f, 3.0f);
            AddOnRoof(top, DK::stair, {at.x, top->hy + 1.25f, at.z}, {width, 2.5f, depth});
        }
        if (!Helipad(b, top) && !Panels(b)) Garden(b);

        const int vents = static_cast<int>(std::floor(3 * R::Value() + 1));
        for (int i = 0; i < vents; i++) {
            Chunk* c = R::Pick(free_);
            const Spot at = DrawSpot(*c, 1.4f);
            const float width = 0.28f + 0.22f * R::Value();
            const float height = 0.7f + 0.8f * R::Value();
            AddOnRoof(c, DK::vent, {at.x, c->hy + height / 2, at.z}, {width, height, width});
        }
        if (b.levels > 2 && R::Chance(0.3f)) {
            Chunk* c = R::Pick(free_);
            const Spot at = DrawSpot(*c, 1.6f);
            const float yaw = M3::TAU * R::Value();
            AddOnRoof(c, DK::dish, {at.x, c->hy + 0.7f, at.z}, Vec3(0.95f), yaw, -0.6f);
        }
    }

    bool Helipad(const Building& b, Chunk* c) {
        if ((b.fam != Fam::Curtain && b.fam != Fam::Metal) || b.levels <= 8) return false;
        if (!R::Chance(0.6f) || c->hx <= 3 || c->hz <= 3) return false;
        const float s = std::min(c->hx, c->hz) - 0.7f;
        AddOnRoof(c, DK::pad, {0, c->hy + 0.15f, 0}, {s, 0.3f, s});
        AddOnRoof(c, DK::padRing, {0, c->hy + 0.32f, 0}, {0.72f * s, 1, 0.72f * s});
        return true;
    }

    bool Panels(const Building& b) {
        if ((b.fam != Fam::Office && b.fam != Fam::Brutal && b.fam != Fam::Res) || b.levels > 7) return false;
        if (!R::Chance(0.45f)) return false;
        Chunk* c = R::Pick(free_);
        const int nx = c->hx > 3 ? 3 : 2, nz = c->hz > 3 ? 3 : 2;
        for (int i = 0; i < nx; i++)
            for (int j = 0; j < nz; j++) {
                const float x = (static_cast<float>(i) - static_cast<float>(nx - 1) / 2) * 1.9f;
                const float z = (static_cast<float>(j) - static_cast<float>(nz - 1) / 2) * 1.5f;
                AddOnRoof(c, DK::solar, {x, c->hy + 0.5f, z}, {1.6f, 0.08f, 1}, 0, -0.38f);
            }
        return true;
    }

    void Garden(const Building& b) {
        if (b.fam != Fam::Deco && b.fam != Fam::Res && b.fam != Fam::Brick) return;
        if (!R::Chance(0.35f)) return;
        Chunk* c = R::Pick(free_);
        AddOnRoof(c, DK::green, {0, c->hy + 0.14f, 0}, {2 * c->hx - 1.3f, 0.28f, 2 * c->hz - 1.3f});
        for (int i = 0; i < 3; i++) {
            const Spot at = DrawSpot(*c, 1.6f);
            const float s = 0.55f + 0.4f * R::Value();
            AddOnRoof(c, DK::shrub, {at.x, c->hy + 0.3f + 0.7f * s, at.z}, {s, 0.85f * s, s});
        }
    }

    DecoState::DecoLists& recs_;
    const std::unordered_set<Chunk*>& busy_;
    const CityTheme* theme_;
    bool covered_ = false;      // the building that is being dressed gets a ridged roof
    std::vector<Chunk*> free_;  // its roofs with room for more
};

}  // namespace

void Decos::DecosFor(std::span<Building* const> buildings, DecoState::DecoLists& recs,
                     const std::unordered_set<Chunk*>* busy) {
    std::unordered_set<Chunk*> planned;
    if (!busy) {
        for (const RoofPlan& plan : sim.city.roofPlan)
            if (plan.kind != RoofPlan::ac) planned.insert(plan.chunk);
        busy = &planned;
    }
    Dresser dresser(recs, *busy, sim.city.def.theme.get());
    for (const Building* b : buildings) dresser.Dress(*b);
}

}  // namespace vantorel
