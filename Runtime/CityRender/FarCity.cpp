// The far city: what stands in for the tiles that aren't loaded. Its records are plain boxes, one or two a block and
// one for the ground of each tile; FarCity.glsl gives them walls, roofs and streets like those of the region.
#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/Families.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/FacadeAtlas.h"
#include "Runtime/CityRender/TreeShapes.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {
namespace {

constexpr float HALF_TILE = City::TILE / 2;
constexpr int FAR_COLS = 6;

Color FarColour(int i) {
    static const std::array<Color, FAR_COLS> colours = {Col::Hex("#a9aeb3"), Col::Hex("#b9b4aa"), Col::Hex("#c7bfb0"),
                                                        Col::Hex("#9ea4ab"), Col::Hex("#b3a597"), Col::Hex("#c2c5c8")};
    return colours[i % FAR_COLS];
}

// Flat roofs that aren't grey felt: planted, of wood, white, dark, of red gravel.
constexpr std::array<std::string_view, 5> ROOFS = {"#4f6636", "#8f7f70", "#c9c8c3", "#54585e", "#7c7670"};

// What a record is drawn as; FarCity.glsl knows these numbers.
enum class FarShape { None, Flat, Steps, Gable, Hip, Court, Streets, Tree };

// Numbers of its own for each block.
struct Chances {
    uint32_t state;
    float Next() {
        state = state * 1664525u + 1013904223u;
        return float(state >> 8) * 0x1p-24f;
    }
    int Next(size_t choices) { return int(Next() * float(choices)); }
    bool Happens(float chance) { return Next() < chance; }
};

// A colour as a whole number of so many steps a channel, finer where it is dark.
float Packed(const Color& c, float steps) {
    auto part = [steps](float v) { return std::round((steps - 1) * std::sqrt(std::clamp(v, 0.0f, 1.0f))); };
    return part(c.r) + steps * (part(c.g) + steps * part(c.b));
}

// How a surface of the ground looks from afar.
Color FromAfar(const std::string& key, const std::string& colour) {
    const Color own = Col::Hex(colour);
    const Look::Surface* s = Look::Realistic() ? Look::SurfaceOf(Look::Variant(key)) : nullptr;
    if (!s) return own;
    const Vec3 patches = glm::mix(Vec3(1), 0.5f * (Vec3(Vec4(s->patchA)) + Vec3(Vec4(s->patchB))), 0.7f * s->patchAmt);
    const Vec3 seen = glm::mix(s->mean, Vec3(Vec4(own)), s->tint) * patches * 0.9f;
    return {seen.x, seen.y, seen.z, 1};
}

// Two houses that share a box. Each has its walls and above them three more rings, which the shader puts where the roof
// needs them: along the ridge, around a court, at the foot of the next step. uv: the ring, and 1 for what lies flat;
// red: 0 for the first house, 1 for the second. Seen small, they are a single house with a flat roof; green: 1.
Geo FarHouses(bool simple) {
    Geo houses;
    const Vec2 corners[] = {{-0.5f, -0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}};
    for (float which = 0; which < (simple ? 1 : 2); which++) {
        auto quad = [&](auto&& corner) {
            const int first = houses.V();
            for (int i = 0; i < 4; i++) {
                corner(i);
                houses.col.push_back({which, simple ? 1.0f : 0.0f, 0, 1});
            }
            for (int i : {0, 1, 2, 0, 2, 3}) houses.idx.push_back(first + i);
        };
        auto sides = [&](int lower, int upper, float flat) {
            for (const Vec3& n : {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)})
                quad([&](int i) {
                    const int ring = i < 2 ? lower : upper;
                    const Vec3 along = glm::cross(Vec3(0, 1, 0), n) * (i == 0 || i == 3 ? -0.5f : 0.5f);
                    houses.Add(0.5f * n + along + Vec3(0, ring == 0 ? -0.5f : 0.5f, 0), n, {float(ring), flat});
                });
        };
        sides(0, 1, 0);
        if (!simple) sides(1, 2, 1), sides(2, 3, 0);
        quad([&](int i) { houses.Add({corners[i].x, 0.5f, corners[i].y}, {0, 1, 0}, {simple ? 1.0f : 3.0f, 1}); });
    }
    return houses;
}

// Upright cones and fronds, with few corners: at its nearest a tree is fifteen pixels high. The tips of conifers are
// snowed over.
Geo FarConifer(bool snow) {
    Geo tree;
    for (auto [r, h, y] : CityRender::PINE_TIER) {
        constexpr int SIDES = 5;
        const int tip = tree.V();
        tree.Add({0, y + h / 2, 0}, {0, 1, 0}, {0, 0});
        tree.col.push_back(snow ? Color(4, 3, 4, 1) : Color(1, 1, 1, 1));
        for (int i = 0; i < SIDES; i++) {
            const float turn = M3::TAU * float(i) / SIDES;
            const Vec3 out(std::sin(turn), 0, std::cos(turn));
            tree.Add(1.1f * r * out + Vec3(0, y - h / 2, 0), glm::normalize(out + Vec3(0, 0.6f, 0)), {0, 0});
            tree.col.push_back({1, 1, 1, 1});
        }
        for (int i = 0; i < SIDES; i++) {
            const int a = tip + 1 + i, b = tip + 1 + (i + 1) % SIDES;
            TreeShapes::Face(tree, tip, a, b, tree.nrm[a] + tree.nrm[b]);
        }
    }
    return tree;
}
Geo FarPalm() {
    Geo tree;
    constexpr int FRONDS = 7;
    for (int i = 0; i < FRONDS; i++) {
        const float turn = M3::TAU * float(i) / FRONDS;
        const Vec3 out(std::sin(turn), 0, std::cos(turn)), aside = 0.8f * Vec3(out.z, 0, -out.x);
        const int first = tree.V();
        for (const Vec3& p :
             {Vec3(0, 0.3f, 0), 2.0f * out + aside, 2.0f * out - aside, 3.8f * out - Vec3(0, 1.6f, 0)}) {
            tree.Add(CityRender::PALM_TOP + p, glm::normalize(Vec3(0, 1, 0) + 0.3f * out), {0, 0});
            tree.col.push_back({1, 1, 1, 1});
        }
        TreeShapes::Face(tree, first, first + 1, first + 2, {0, 1, 0});
        TreeShapes::Face(tree, first + 1, first + 3, first + 2, {0, 1, 0});
    }
    return tree;
}
MeshRef FarTree(const CityTheme& theme) {
    if (theme.trees == TreeStyle::Pine) return Mats::Mesh("farconifer", [&] { return FarConifer(theme.snow); });
    if (theme.trees == TreeStyle::Palm) return Mats::Mesh("farpalm", FarPalm);
    return CityRender::FarCrown(theme.trees);
}

// The far city of one refill.
class FarCity {
public:
    FarCity(const City& city, const CityTheme& theme, InstanceBatch<InstData>& boxes, InstanceBatch<InstData>& trees)
        : city_(city), theme_(theme), boxes_(boxes), trees_(trees) {}

    // `wooded`: near enough to see its trees.
    void Tile(int c, int r, bool wooded) {
        wooded_ = wooded;
        const float ox = City::TILE * float(c), oz = City::TILE * float(r), front = r == 0 ? W::SHORE : HALF_TILE;
        Add({ox, -0.05f, oz + (front - HALF_TILE) / 2}, {City::TILE, 0.1f, front + HALF_TILE},
            Col::Hex(city_.water ? theme_.walk : theme_.asphalt));
        boxes_.data[boxes - 1].extra = {1024.0f * float(FarShape::Streets), Packed(FromAfar("slab0", theme_.walk), 256),
                                        Packed(FromAfar("slab1", theme_.park), 256),
                                        W::CH * city_.EndlessDensity(ox, oz).levels};
        const uint32_t tileHash = uint32_t(r) * 19349663u ^ uint32_t(c) * 73856093u;
        for (uint32_t i = 0; i < W::NB; i++)
            for (uint32_t j = 0; j < W::NB; j++) Block(ox, oz, i, j, tileHash);
    }

    int boxes = 0, trees = 0;

private:
    void Add(const Vec3& centre, const Vec3& size, const Color& colour) {
        if (boxes >= boxes_.capacity) boxes_.Grow(boxes + 1);
        boxes_.data[boxes].Set(centre, Quat(1, 0, 0, 0), size);
        boxes_.data[boxes].SetColor(colour, 1);
        boxes++;
    }

    // None, one, or two boxes side by side in block (i, j) of the tile around (ox, oz). The same for good.
    void Block(float ox, float oz, uint32_t i, uint32_t j, uint32_t tileHash) {
        uint32_t hash = tileHash ^ i * 83492791u ^ j * 2654435761u;
        hash ^= hash >> 13;
        hash *= 1540483477u;
        hash ^= hash >> 15;
        const float e = float(hash & 65535) / 65535, a = float(hash >> 16) / 65535;
        const float x0 = ox + W::ROADS[i] + 8, x1 = ox + W::ROADS[i + 1] - 8;
        const float z0 = oz + W::ROADS[j] + 8, z1 = oz + W::ROADS[j + 1] - 8;
        const float xc = (x0 + x1) / 2, zc = (z0 + z1) / 2, depth = z1 - z0;
        Chances chances{hash};
        if (wooded_) Trees(xc, zc, (x1 - x0) / 2, e < 0.1f, chances);
        if (e < 0.1f) return;
        const float height = W::CH * std::max(1.0f, (0.6f + 0.6f * a) * city_.EndlessDensity(xc, zc).levels);
        auto box = [&](const Vec3& centre, const Vec3& size, int colour) {
            Add(centre, size, FarColour(colour));
            Houses(boxes_.data[boxes - 1], size, chances);
        };
        if (e < 0.55f) return box({xc, height / 2, zc}, {x1 - x0, height, depth}, int(a * 6));
        const float second = std::max(6.0f, (0.5f * e + 0.5f) * height);
        box({(x0 + xc) / 2 - 1, height / 2, zc}, {xc - x0 - 2, height, depth}, int(a * 6));
        box({(x1 + xc) / 2 + 1, second / 2, zc}, {x1 - xc - 2, second, depth}, int(97 * e));
    }

    // Along the pavements of a block, and all over it where nothing is built.
    void Trees(float x, float z, float half, bool park, Chances& chances) {
        if (park)
            for (int n = 10 + chances.Next(8); n > 0; n--)
                Plant(x + (2 * chances.Next() - 1) * (half - 1), z + (2 * chances.Next() - 1) * (half - 1), chances);
        if (city_.water) return;
        const float kerb = half + 0.6f;
        for (int side = 0; side < 4; side++) {
            const float along = (2 * chances.Next() - 1) * (half - 4), across = side < 2 ? kerb : -kerb;
            if (chances.Happens(0.5f)) Plant(x + (side % 2 ? along : across), z + (side % 2 ? across : along), chances);
        }
    }
    void Plant(float x, float z, Chances& chances) {
        if (trees >= trees_.capacity) trees_.Grow(trees + 1);
        InstData& tree = trees_.data[trees++];
        const float size = 0.9f + 0.5f * chances.Next();
        tree.Set({x, 0.2f, z}, M3::EulerYXZ(0, M3::TAU * chances.Next(), 0), Vec3(size));
        static constexpr std::string_view greens[] = {"#3f6a2a", "#4a7430", "#587f38", "#507634"};
        const Color crown = Col::Hex(theme_.crowns.empty() ? greens[chances.Next(4)]
                                                           : theme_.crowns[chances.Next(theme_.crowns.size())]);
        tree.SetColor(crown, 1);
        tree.extra.x = 1024.0f * float(FarShape::Tree);
    }

    // A box is one house or two. Ten bits each say their shape and the cell of their walls in the atlas, twelve their
    // paint and their roof's; then comes a number from 0 to 1. The colour's alpha has a bit for each that is of glass.
    void Houses(InstData& box, const Vec3& size, Chances& chances) const {
        const bool two = chances.Happens(size.x > 20 ? 0.6f : 0.5f);
        bool firstGlass = false, secondGlass = false;
        const Vec3 first = House(size, chances, firstGlass);
        const Vec3 second = two ? House(size, chances, secondGlass) : Vec3(0);
        box.extra = Vec4(first + second * Vec3(1024, 4096, 4096), chances.Next());
        box.color.a = float(firstGlass) + 2 * float(secondGlass);
    }
    Vec3 House(const Vec3& size, Chances& chances, bool& glass) const {
        const int levels = std::max(1, int(std::round(size.y / W::CH)));
        const bool shop = !city_.water && levels <= 2 && chances.Happens(0.3f);
        const Fam fam = shop ? Fam::Shop : city_.FamOf(levels, chances.Next());
        glass = fam == Fam::Curtain || fam == Fam::Metal || fam == Fam::Office || fam == Fam::Neon;
        const auto row = std::ranges::find(city_.AtlasFams, fam) - city_.AtlasFams.begin();
        const auto& palette = Families::Of(fam).pal;
        const Color paint = Col::Hex(palette[chances.Next(palette.size())]);

        FarShape shape = levels > 5 && chances.Happens(0.5f) ? FarShape::Steps : FarShape::Flat;
        if (theme_.domes && size.x > 20 && chances.Happens(0.6f)) shape = FarShape::Court;
        if (theme_.pitched && !shop) shape = FarShape::Gable;
        if (theme_.hips) shape = FarShape::Hip;
        Color roof = Col::Mul(Col::Hex(theme_.roof), theme_.snow ? 1 : 0.65f + 0.4f * chances.Next());
        if (shape == FarShape::Gable || shape == FarShape::Hip)
            roof = Col::Hex(theme_.roofTiles[chances.Next(theme_.roofTiles.size())]);
        else if (!theme_.snow && !theme_.domes && chances.Happens(0.5f))
            roof = Col::Hex(ROOFS[chances.Next(ROOFS.size())]);
        return {128.0f * float(shape) + float(4 * row) + float(chances.Next(4)), Packed(paint, 16), Packed(roof, 16)};
    }

    const City& city_;
    const CityTheme& theme_;
    InstanceBatch<InstData>&boxes_, &trees_;
    bool wooded_ = false;
};

// Draws what is there from now on, and forgets what was there before.
void Refilled(InstanceBatch<InstData>& batch, int count) {
    for (int i = count; i < batch.count; i++) batch.data[i].Hide();
    batch.count = std::max(batch.count, count);
    batch.MarkAll();
    batch.count = count;
}

}  // namespace

void CityRender::MakeFar() {
    // Not the shared material itself: this one keeps the city's atlas.
    MaterialRef walls = std::make_shared<Material>(*Mats::Inst("farcity", {.rough = 0.9f}));
    walls->Keyword("_FARWIN");
    walls->Set("_FarWin", Vec4(2.8f, 3, 0, 0));  // the window grid
    walls->Set("_FacadeMap", atlas->Map);
    walls->Set("_FacadeEmi", atlas->Emi);
    walls->Set("_AtlasRows", float(city.AtlasFams.size()));
    walls->Set("_FarHaze", city.def.arena > 0 ? 1.0f : 0.0f);
    if (city.water) walls->Set("_FarCanals", Vec4(city.water->pitch, city.water->offset, city.water->hw, 0));
    auto batch = [](const MeshRef& mesh, const MaterialRef& material, int capacity) {
        auto made = std::make_shared<InstanceBatch<InstData>>(mesh, material, capacity, false, false);
        made->group = BatchGroup::Far;
        made->SetBounds({Vec3(0), Vec3(1'000'000)});
        return made;
    };
    MeshRef houses = Mats::Mesh(
        "farhouses", [] { return FarHouses(false); }, [] { return FarHouses(true); });
    far = batch(houses, walls, 6000);

    farTrees = batch(FarTree(Theme()), walls, 1000);
}

void CityRender::UpdateFar(int kx, int kz, const std::function<bool(int, int)>& live) {
    if (!far) MakeFar();
    auto besideLive = [&](int c, int r) {
        for (int i = 0; i < 9; i++)
            if (live(c + i % 3 - 1, r + i / 3 - 1)) return true;
        return false;
    };
    FarCity refill(city, Theme(), *far, *farTrees);
    for (int r = kz - FAR_R; r <= std::min(kz + FAR_R, 0); r++)
        for (int c = kx - FAR_R; c <= kx + FAR_R; c++)
            if (!live(c, r)) refill.Tile(c, r, besideLive(c, r));
    Refilled(*far, refill.boxes);
    Refilled(*farTrees, refill.trees);
}

}  // namespace vantorel
