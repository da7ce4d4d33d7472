#include "Runtime/CityRender/CityRender.h"

#include <algorithm>

#include "Engine/Globals.h"
#include "Engine/RenderSettings.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/Platform.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/FacadeAtlas.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

const CityTheme& CityRender::DefaultTheme() {
    static const CityTheme theme;
    return theme;
}
Color CityRender::CrownMat() { return Col::Hex("#56703a"); }
Color CityRender::DownCrown() {
    Color dry = Col::Hex("#8a8448"), crown = CrownMat();
    return {dry.r * crown.r, dry.g * crown.g, dry.b * crown.b, 1};
}
Color CityRender::Trunk() { return Col::Hex("#6e5240"); }
Color CityRender::Snow() { return Col::Hex("#f6f9fc"); }

CityRender::CityRender(City& city) : city(city), trunkCol(Trunk()) {}
CityRender::~CityRender() = default;

const CityTheme& CityRender::Theme() const { return city.def.theme ? *city.def.theme : DefaultTheme(); }

void CityRender::Build() {
    const auto& regions = City::Regions();
    Look::Region = regions[std::clamp(city.def.region, 0, int(regions.size()) - 1)].key;
    Look::Prefetch();
    LoadClock::PartsBegin();
    // The atlas, the trees and the cordon draw from `R`, in this order, before the simulation does.
    LoadClock::Part("Atlas", [&] { atlas = std::make_unique<FacadeAtlas>(city.AtlasFams); });
    LoadClock::Part("Mats", [&] {
        facadeMat = MakeFacade("facade");
        fragMat = MakeFacade("frag", "JAGGED");
        partMat = MakeFacade("brick", "BRICK");
    });
    Globals::Set("_VantNoise", Look::Noise());
    // Where the processor draws, pieces of rubble have plain sides.
    const int subdivisions = RenderSettings::ProcessorDraws() ? 1 : Platform::IsMobile ? JSEG_MOBILE : JSEG_DESKTOP;
    Globals::Set("_JSeg", float(subdivisions));
    LoadClock::Part("Chunks", [&] { BuildChunks(); });
    LoadClock::Part("Ground", [&] { BuildGround(); });
    LoadClock::Part("Trees", [&] { BuildTrees(); });
    if (city.def.arena > 0) LoadClock::Part("Cordon", [&] { BuildCordon(); });
    LoadClock::Part("Rim", [&] {
        if (!city.HasRim()) return;
        BuildRim();
        if (!city.water || !city.water->island) BuildCordon();
    });
    skyline.Build(city, Vec3(0));
    LoadClock::PartsSay("render parts");
}

MaterialRef CityRender::MakeFacade(const std::string& name, const std::string& keyword) {
    MaterialRef material = Material::Make(Mats::Find("Vantorel/Facade"), name);
    material->Set("_FacadeMap", atlas->Map);
    material->Set("_FacadeEmi", atlas->Emi);
    material->Set("_FacadeRM", atlas->RM);
    material->Set("_AtlasRows", float(city.AtlasFams.size()));
    if (!keyword.empty()) material->Keyword(keyword);
    Look::Queue(material, Look::Buildings);
    return material;
}

void CityRender::Draw() {
    for (const BatchRef& batch : statics) batch->Draw();
    Vec3 eye = TreeLod::EyeNow();
    skyline.Update(city, eye);
    auto trees = [&](const auto& owner) {
        if (owner.trunks) owner.trunks->Draw();
        if (owner.crownLod) {
            owner.crownLod->Update(eye);
            owner.crownLod->Draw();
        } else if (owner.crowns) {
            owner.crowns->Draw();
        }
        if (owner.treeSnow) owner.treeSnow->Draw();
    };
    trees(*this);
    chunks->Draw();
    if (far) far->Draw(), farTrees->Draw();
    for (const auto& tile : city.tiles) {
        for (const BatchRef& batch : tile->statics) batch->Draw();
        trees(*tile);
        if (tile->chunkBatch) tile->chunkBatch->Draw();
    }
}

}  // namespace vantorel
