// The endless city: the batches of each loaded tile. FarCity.cpp has what lies around them.
#include <algorithm>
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

}  // namespace vantorel
