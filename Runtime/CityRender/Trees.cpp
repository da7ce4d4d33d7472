// The trees of the city: their batches, their colours, and how they fall.
#include <cmath>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/CityRender/TreeShapes.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {
namespace {

MaterialRef ToyCrownMaterial(TreeStyle style) {
    switch (style) {
        case TreeStyle::Palm:
            return Mats::Inst("crown_Palm", {.rough = 0.9f, .flat = true, .vertexColors = true});
        case TreeStyle::Pine:
            return Mats::Inst("crown_Pine", {.rough = 0.9f, .flat = true, .vertexColors = true});
        case TreeStyle::Blossom:
            return Mats::Inst("crown_Blossom", {.rough = 0.9f, .flat = true, .vertexColors = true});
        default:
            return Mats::Inst("crown", {.rough = 0.95f, .flat = true});
    }
}

// `Trees` is the city's renderer or a tile: both have the same batches, with a slot for every tree.
template <class Trees>
void WriteInstances(Trees& trees, int i, const Tree& t, const Color& trunk, const Color& crown) {
    InstData d;
    d.Set({t.x, t.y + 0.4f, t.z}, M3::EulerYXZ(t.down ? 1.45f : 0, t.rot, 0), {t.s, t.down ? 0.7f * t.s : t.s, t.s});
    auto write = [&](InstanceBatch<InstData>& batch, const Color& colour) {
        d.SetColor(colour, 1);
        batch.data[i] = d;
        batch.Mark(i);
    };
    write(*trees.trunks, trunk);
    if (trees.treeSnow) write(*trees.treeSnow, CityRender::Snow());
    if (trees.crownLod) {
        d.SetColor(crown, 1);
        trees.crownLod->Set(i, d, {t.x, t.y + 0.4f, t.z});
    } else {
        write(*trees.crowns, crown);
    }
}

// Whether the tree stood within `radius`; it now lies, away from the blow.
bool Fell(Tree& t, const Vec3& at, float radius) {
    float dx = t.x - at.x, dz = t.z - at.z;
    if (t.down || dx * dx + dz * dz >= radius * radius) return false;
    t.down = true;
    t.rot = std::atan2(dx, dz);
    return true;
}

}  // namespace

CityRender::TreeMeshSet CityRender::TreeMeshes(TreeStyle style) {
    using S = TreeShapes;
    if (Look::Realistic()) {
        auto broadleaf = [] {
            auto trunk = [](int sides) { return [sides] { return S::Trunk(0.22f, 0.36f, 2.4f, sides); }; };
            return Mats::Mesh("trunk8", trunk(8), trunk(4));
        };
        switch (style) {
            case TreeStyle::Round:
                return {broadleaf(),
                        Mats::Mesh(
                            "crownlobes", [] { return S::LobedCrown(false); }, [] { return S::LobedCrownFar(false); }),
                        nullptr};
            case TreeStyle::Blossom:
                return {broadleaf(),
                        Mats::Mesh(
                            "blossomlobes", [] { return S::LobedCrown(true); }, [] { return S::LobedCrownFar(true); }),
                        nullptr};
            case TreeStyle::Palm:
                return {Mats::Mesh("palmtrunk8", [] { return S::PalmTrunk(8); }),
                        Mats::Mesh("palmfronds", S::PalmFronds), nullptr};
            case TreeStyle::Pine:
                return {Mats::Mesh("pinetrunk8", [] { return S::Trunk(0.2f, 0.32f, 2, 8); }),
                        Mats::Mesh("pinelobes", [] { return S::PineLobes(false); }),
                        Mats::Mesh("pinelobes-snow", [] { return S::PineLobes(true); })};
        }
    }
    if (style == TreeStyle::Palm)
        return {Mats::Mesh("palmtrunk", [] { return S::PalmTrunk(); }), Mats::Mesh("palmcrown", S::PalmCrown), nullptr};
    if (style == TreeStyle::Pine)
        return {Mats::Mesh("pinetrunk", [] { return S::Trunk(0.22f, 0.32f, 1.7f, 6); }),
                Mats::Mesh("pinecrown", [] { return S::PineTiers(false); }),
                Mats::Mesh("pinesnow", [] { return S::PineTiers(true); })};
    MeshRef trunk = Mats::Mesh("trunk", [] { return S::Trunk(0.25f, 0.35f, 2.2f, 5); });
    if (style == TreeStyle::Blossom) return {trunk, Mats::Mesh("blossomcrown", S::BlossomCrown), nullptr};
    return {trunk, Mats::Mesh("crown", S::ToyCrown), nullptr};
}

MeshRef CityRender::FarCrown(TreeStyle style) {
    switch (style) {
        case TreeStyle::Palm:
            return Mats::Mesh("palmcrown", TreeShapes::PalmCrown);
        case TreeStyle::Pine:
            // Seven corners look narrower than the near crown's eighteen.
            return Mats::Mesh("pinecrown-far", [] {
                Geo tiers = TreeShapes::PineTiers(false);
                return tiers.Transform(glm::scale(Mat4(1), Vec3(1.1f, 1, 1.1f)));
            });
        case TreeStyle::Blossom:
            return Mats::Mesh(
                "blossomlobes-far", [] { return TreeShapes::LobedCrownFar(true); }, TreeShapes::LobedCrownTiny);
        default:
            return Mats::Mesh(
                "crownlobes-far", [] { return TreeShapes::LobedCrownFar(false); }, TreeShapes::LobedCrownTiny);
    }
}

Color CityRender::PickCrown(const CityTheme& theme) {
    static constexpr std::string_view greens[] = {"#5e9a3c", "#6fa544", "#82b24e", "#76a94a"};
    if (!theme.crowns.empty()) return Col::Hex(R::Pick(theme.crowns));
    Color green = Col::Hex(R::Pick(greens)), shade = CrownMat();
    return {green.r * shade.r, green.g * shade.g, green.b * shade.b, 1};
}

void CityRender::BuildTrees() {
    const CityTheme& theme = Theme();
    TreeMeshSet meshes = TreeMeshes(theme.trees);
    int n = int(city.trees.size());
    auto batch = [n](const MeshRef& mesh, const MaterialRef& material, bool castShadows) {
        material->Set("_Recv", 0.0f);
        auto made = std::make_shared<InstanceBatch<InstData>>(mesh, material, n, castShadows, true);
        made->group = BatchGroup::Trees;
        made->count = n;
        return made;
    };
    crownLod.reset();
    if (Look::Realistic()) {
        trunks = batch(meshes.trunk, Mats::Inst("trunk-smooth", {}), true);
        Look::Queue(trunks->material, Look::Trees);
        Look::Foliage()->Set("_Recv", 0.0f);
        crownLod = std::make_shared<TreeLod>(meshes.crown, FarCrown(theme.trees), Look::Foliage(), n);
        crowns = crownLod->far;
    } else {
        trunks = batch(meshes.trunk, Mats::Inst("trunk", {}), true);
        crowns = batch(meshes.crown, ToyCrownMaterial(theme.trees), true);
    }
    treeSnow.reset();
    if (meshes.snow && theme.snow)
        treeSnow = batch(meshes.snow, Mats::Inst("treesnow", {.rough = 0.8f, .flat = true}), false);

    for (Tree& tree : city.trees) tree.col = PickCrown(theme);
    if (city.def.theme) trunkCol = Col::Hex(theme.trunk);
    for (int i = 0; i < n; i++) WriteTree(i);
}

Color CityRender::CrownOf(const Tree& tree) const {
    if (!tree.down) return tree.col;
    return city.def.theme ? Col::Lerp(tree.col, Col::Hex("#7a6a3a"), 0.55f) : DownCrown();  // withered
}

void CityRender::WriteTree(int i) { WriteInstances(*this, i, city.trees[i], trunkCol, CrownOf(city.trees[i])); }

void CityRender::WriteTileTree(CityTile& tile, int i) {
    WriteInstances(tile, i, tile.trees[i], trunkCol, CrownOf(tile.trees[i]));
}

void CityRender::FlattenTrees(const Vec3& at, float radius) {
    for (const auto& tile : city.tiles) {
        // Half a tile and a margin; the front row reaches farther out toward the water.
        if (std::abs(tile->origin.x - at.x) > radius + 148 || std::abs(tile->origin.z - at.z) > radius + 178) continue;
        for (int i = 0; i < int(tile->trees.size()); i++)
            if (Fell(tile->trees[i], at, radius)) WriteTileTree(*tile, i);
    }
    for (int i = 0; i < int(city.trees.size()); i++)
        if (Fell(city.trees[i], at, radius)) WriteTree(i);
}

void CityRender::ResetTrees() {
    for (int i = 0; i < int(city.trees.size()); i++) {
        city.trees[i].down = false;
        WriteTree(i);
    }
}

}  // namespace vantorel
