// The endless city: the batches of each loaded tile, and plain boxes for the tiles around them.
#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/InstanceBatch.h"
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

// Where a tile's front edge lies: at the shore in the front row.
float TileFront(int tz) { return tz == 0 ? W::SHORE : HALF_TILE; }

struct Span {
    float from, to;
    float Middle() const { return (from + to) / 2; }
    float Length() const { return to - from; }
};

// What the periodic canals leave of one axis of a tile.
std::vector<Span> BetweenCanals(const WaterMap& water, float origin, float lo, float hi) {
    std::vector<Span> spans;
    float from = lo;
    for (float road : W::ROADS) {
        if (!water.CanalAlong(road + origin) || lo >= road + water.hw || hi <= road - water.hw) continue;
        if (from < road - water.hw) spans.push_back({from, road - water.hw});
        from = std::max(from, road + water.hw);
    }
    if (hi > from) spans.push_back({from, hi});
    return spans;
}

// The houses of block (i, j) of a far tile around (ox, oz): none, one, or two side by side. The same for good.
template <class Add>
void FarBlock(const City& city, float ox, float oz, uint32_t i, uint32_t j, uint32_t tileHash, Add&& add) {
    uint32_t hash = tileHash ^ i * 83492791u ^ j * 2654435761u;
    hash ^= hash >> 13;
    hash *= 1540483477u;
    hash ^= hash >> 15;
    const float e = float(hash & 65535) / 65535, a = float(hash >> 16) / 65535;
    if (e < 0.1f) return;
    const float x0 = ox + W::ROADS[i] + 8, x1 = ox + W::ROADS[i + 1] - 8;
    const float z0 = oz + W::ROADS[j] + 8, z1 = oz + W::ROADS[j + 1] - 8;
    const float xc = (x0 + x1) / 2, zc = (z0 + z1) / 2, depth = z1 - z0;
    const float height = W::CH * std::max(1.0f, (0.6f + 0.6f * a) * city.EndlessDensity(xc, zc).levels);
    const Color colour = FarColour(int(a * 6));
    if (e < 0.55f) return add({xc, height / 2, zc}, {x1 - x0, height, depth}, colour);
    const float second = std::max(6.0f, (0.5f * e + 0.5f) * height);
    add({(x0 + xc) / 2 - 1, height / 2, zc}, {xc - x0 - 2, height, depth}, colour);
    add({(x1 + xc) / 2 + 1, second / 2, zc}, {x1 - xc - 2, second, depth}, FarColour(int(97 * e)));
}

}  // namespace

void CityRender::AddTile(CityTile& tile) {
    const CityTheme& theme = Theme();
    const Vec3& o = tile.origin;
    tile.chunkBatch = MakeChunkBatch(tile.chunks.size());
    for (int i = 0; i < int(tile.chunks.size()); i++) {
        tile.chunks[i]->idx = i;
        Write(*tile.chunks[i], false);
    }

    float front = TileFront(tile.tz);
    if (city.water && city.water->periodic) {
        LagoonTileGround(tile, theme, front);
    } else {
        if (tile.tz == 0) Quay(theme, o.x, City::TILE, tile.statics);
        GroundBox asphalt{{o.x, -0.045f, o.z + (front - HALF_TILE) / 2}, {City::TILE, 0.09f, front + HALF_TILE}};
        Boxes("asphalt", Col::Hex(theme.asphalt), 0.95f, {&asphalt, 1}, false, &tile.statics);
        RoadPaint(theme, o, 6, tile.statics);
    }
    SlabsAndLots(theme, tile.slabs, tile.lotSurfaces, tile.lotLines, tile.statics);
    AddTileTrees(tile);
    skyline.Touch();

    Bounds bounds = tile.Bounds();
    tile.chunkBatch->SetBounds(bounds);
    tile.trunks->SetBounds(bounds);
    if (tile.crownLod)
        tile.crownLod->SetBounds(bounds);
    else
        tile.crowns->SetBounds(bounds);
    if (tile.treeSnow) tile.treeSnow->SetBounds(bounds);
    for (const BatchRef& batch : tile.statics) batch->SetBounds(bounds);
}

void CityRender::AddTileTrees(CityTile& tile) {
    const CityTheme& theme = Theme();
    TreeMeshSet meshes = TreeMeshes(theme.trees);
    int n = int(tile.trees.size());
    auto batch = [&](const MeshRef& mesh, const BatchRef& like, bool castShadows) {
        auto made = std::make_shared<InstanceBatch<InstData>>(mesh, like->material, n, castShadows, true);
        made->group = BatchGroup::Trees;
        made->count = n;
        return made;
    };
    tile.trunks = batch(meshes.trunk, trunks, true);
    if (crownLod) {
        tile.crownLod = std::make_shared<TreeLod>(meshes.crown, FarCrown(theme.trees), crowns->material, n);
        tile.crowns = tile.crownLod->far;
    } else {
        tile.crowns = batch(meshes.crown, crowns, true);
    }
    if (treeSnow) tile.treeSnow = batch(meshes.snow, treeSnow, false);

    for (int i = 0; i < n; i++) {
        tile.trees[i].col = PickCrown(theme);
        WriteTileTree(tile, i);
    }
}

void CityRender::LagoonTileGround(CityTile& tile, const CityTheme& theme, float front) {
    const Vec3& o = tile.origin;
    std::vector<GroundBox> paving, stone, weed, kerbs;
    for (const Span& x : BetweenCanals(*city.water, o.x, -HALF_TILE, HALF_TILE)) {
        for (const Span& z : BetweenCanals(*city.water, o.z, -HALF_TILE, front)) {
            float cx = o.x + x.Middle(), cz = o.z + z.Middle(), w = x.Length(), d = z.Length();
            paving.push_back({{cx, PAVE_Y - 0.025f, cz}, {w - 0.02f, 0.05f, d - 0.02f}});
            stone.push_back({{cx, -0.2f, cz}, {w, 0.8f, d}});
            weed.push_back({{cx, -1.9f, cz}, {w - 0.04f, 2.6f, d - 0.04f}});
            float kerbY = PAVE_Y + KERB - 0.05f;
            kerbs.push_back({{cx, kerbY, o.z + z.from + 0.225f}, {w, 0.1f, 0.45f}});
            kerbs.push_back({{cx, kerbY, o.z + z.to - 0.225f}, {w, 0.1f, 0.45f}});
            kerbs.push_back({{o.x + x.from + 0.225f, kerbY, cz}, {0.45f, 0.1f, d}});
            kerbs.push_back({{o.x + x.to - 0.225f, kerbY, cz}, {0.45f, 0.1f, d}});
        }
    }
    Color pave = Col::Lerp(Col::Hex(theme.walk), Col::Hex("#8a8276"), 0.25f);
    Boxes("lagoonPave", pave, 0.92f, paving, false, &tile.statics);
    Boxes("lagoonStone", Col::Hex("#b9ab94"), 0.9f, stone, false, &tile.statics);
    Boxes("lagoonWeed", Col::Hex("#46503a"), 0.95f, weed, false, &tile.statics);
    Boxes("lagoonKerb", Col::Hex("#efe9dc"), 0.8f, kerbs, false, &tile.statics);
}

void CityRender::RemoveTile(CityTile& tile) {
    auto drop = [](auto& batch) {
        if (batch) batch->Dispose();
        batch.reset();
    };
    drop(tile.chunkBatch);
    for (const BatchRef& batch : tile.statics) batch->Dispose();
    tile.statics.clear();
    drop(tile.trunks);
    if (tile.crownLod) tile.crowns.reset();  // one of the level of detail's own
    drop(tile.crownLod);
    drop(tile.crowns);
    drop(tile.treeSnow);
}

void CityRender::RewriteTileTrees(CityTile& tile) {
    for (int i = 0; i < int(tile.trees.size()); i++) WriteTileTree(tile, i);
}

void CityRender::UpdateFar(int kx, int kz, const std::function<bool(int, int)>& live) {
    if (!far) {
        MaterialRef material = Mats::Inst("farcity", {.rough = 0.9f});
        material->Keyword("_FARWIN");
        material->Set("_FarWin", Vec4(2.8f, 3, 0, 0));  // the window grid
        far = std::make_shared<InstanceBatch<InstData>>(Mats::UnitBox(), material, 6000, false, false);
        far->group = BatchGroup::Far;
        far->SetBounds({Vec3(0), Vec3(1'000'000)});
    }
    Color ground = Col::Hex(city.water ? Theme().walk : Theme().asphalt);

    int n = 0;
    auto add = [&](const Vec3& centre, const Vec3& size, Color colour) {
        if (n >= far->capacity) far->Grow(n + 1);
        far->data[n].Set(centre, Quat(1, 0, 0, 0), size);
        far->data[n].SetColor(colour, 1);
        n++;
    };
    for (int r = kz - FAR_R; r <= std::min(kz + FAR_R, 0); r++) {
        for (int c = kx - FAR_R; c <= kx + FAR_R; c++) {
            if (live(c, r)) continue;
            float ox = City::TILE * float(c), oz = City::TILE * float(r), front = TileFront(r);
            add({ox, -0.05f, oz + (front - HALF_TILE) / 2}, {City::TILE, 0.1f, front + HALF_TILE}, ground);
            uint32_t tileHash = uint32_t(r) * 19349663u ^ uint32_t(c) * 73856093u;
            for (uint32_t i = 0; i < W::NB; i++)
                for (uint32_t j = 0; j < W::NB; j++) FarBlock(city, ox, oz, i, j, tileHash, add);
        }
    }
    for (int i = n; i < far->count; i++) far->data[i].Hide();
    far->count = std::max(far->count, n);
    far->MarkAll();
    far->count = n;
}

}  // namespace vantorel
