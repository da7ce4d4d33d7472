// The last step of every generation: facades, numbers and roads.
#include <algorithm>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {

namespace {

constexpr int VARIANTS = 4;  // of each family's facade
constexpr std::int8_t SHOP_FRONT = 3;

void GroundFloor(Building* b, auto&& change) {
    for (Chunk* c : b->chunks)
        if (c->lvl == 0) change(c);
}

}  // namespace

std::optional<Fam> City::GroundRow(Fam f) {
    switch (f) {
        case Fam::Palazzo:
            return Fam::PalazzoBase;
        case Fam::Arcade:
            return Fam::ArcadeBase;
        case Fam::Isle:
            return Fam::IsleBase;
        default:
            return std::nullopt;
    }
}

void City::Finish() {
    if (!tileMode) {
        GenerateRim();
        FellMisplacedTrees();
    }
    MaxR = 0;
    for (const Chunk* c : chunks) MaxR = std::max(MaxR, c->r);
    ChooseAtlasFams();
    for (Building* b : buildings) ChooseFacades(b);
    for (std::size_t i = 0; i < chunks.size(); ++i) chunks[i]->idx = static_cast<int>(i);
    if (tileMode || net) return;
    net = water ? WaterNet(Afloat()) : RoadNet::Grid();
}

void City::ChooseAtlasFams() {
    auto missing = [this](const Building* b) { return std::ranges::count(AtlasFams, b->fam) == 0; };
    if (tileMode) {  // the atlas is the whole endless city's
        for (const Building* b : buildings)
            if (missing(b)) missingFams.push_back(b->fam);
        return;
    }
    if (!def.theme && std::ranges::none_of(buildings, missing)) return;
    AtlasFams.clear();
    for (const Building* b : buildings) {
        AtlasFams.push_back(b->fam);
        if (b->landmark)
            for (const Chunk* c : b->chunks) AtlasFams.push_back(c->Fam());
        else if (auto base = GroundRow(b->fam))
            AtlasFams.push_back(*base);
    }
    std::ranges::sort(AtlasFams);
    AtlasFams.erase(std::unique(AtlasFams.begin(), AtlasFams.end()), AtlasFams.end());
}

void City::ChooseFacades(Building* b) {
    int variant = R::Int(VARIANTS);
    if (b->variant >= 0) variant = b->variant;
    if (!b->landmark) {
        if (b->fam == Fam::Adobe || b->fam == Fam::Kiln) {
            // The last variant is a shop front: half of the ground floors have it, and nothing above them.
            if (variant == SHOP_FRONT) variant = static_cast<int>(Hash01(b->x, b->z, 3) * 3);
            if (Hash01(b->x, b->z, 4) < 0.5f)
                GroundFloor(b, [](Chunk* c) {
                    if (c->varX < 0) c->varX = SHOP_FRONT;
                });
        } else if (auto base = GroundRow(b->fam)) {
            GroundFloor(b, [&](Chunk* c) {
                if (c->famX >= 0) return;
                c->famX = static_cast<std::int8_t>(*base);
                c->varX = static_cast<std::int8_t>(variant);
            });
        }
    }
    auto cell = [this](Fam fam, int variant) {
        auto row = std::ranges::find(AtlasFams, fam);
        return variant + VARIANTS * (row == AtlasFams.end() ? 0 : static_cast<int>(row - AtlasFams.begin()));
    };
    b->cell = cell(b->fam, variant);
    for (Chunk* c : b->chunks)
        c->cell = c->famX < 0 && c->varX < 0 ? b->cell : cell(c->Fam(), c->varX < 0 ? variant : c->varX);
}

void City::FellMisplacedTrees() {
    auto within = [](const Tree& t, float cx, float cz, float w, float d, float margin) {
        return std::abs(t.x - cx) <= w / 2 + margin && std::abs(t.z - cz) <= d / 2 + margin;
    };
    auto near = [](const Tree& t, float x, float z, float reach) { return M3::Hypot(t.x - x, t.z - z) < reach; };
    auto onStreet = [&](const Tree& t) {
        if (LaneGap(t.x, t.z) < 0.8f) return true;
        if (def.layout != Layout::Grid || t.x <= -148 || t.x >= 148 || t.z <= -148 || t.z >= 160) return false;
        return std::ranges::none_of(slabs, [&](const Slab& s) { return within(t, s.cx, s.cz, s.w, s.d, 0.2f); }) &&
               std::ranges::none_of(fields, [&](const Field& f) { return within(t, f.cx, f.cz, f.w, f.d, 0); });
    };
    auto inHouse = [&](const Tree& t) {
        return std::ranges::any_of(buildings, [&](const Building* b) {
            return !b->via && within(t, b->x, b->z, b->w, b->d, 0) &&
                   std::ranges::any_of(b->chunks, [&](const Chunk* c) {
                       return c->lvl == 0 && within(t, c->home.x, c->home.z, 2 * c->hx, 2 * c->hz, -0.1f);
                   });
        });
    };
    auto inFurniture = [&](const Tree& t) {
        return std::ranges::any_of(greens, [&](const Vec3& g) { return near(t, g.x, g.y, 12); }) ||
               std::ranges::any_of(Searchlights, [&](const Vec2& light) { return near(t, light.x, light.y, 2.5f); });
    };
    std::erase_if(trees, [&](const Tree& t) { return onStreet(t) || inHouse(t) || inFurniture(t); });
}

}  // namespace vantorel
