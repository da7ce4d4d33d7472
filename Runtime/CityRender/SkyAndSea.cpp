#include "Runtime/CityRender/SkyAndSea.h"

#include <algorithm>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/Themes.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {
namespace {

Node& Show(const char* name, Node* parent, const MeshRef& mesh, const MaterialRef& material) {
    Node& node = Node::Make(name, parent);
    MeshRenderer& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = ShadowMode::Off;
    return node;
}

}  // namespace

SkyAndSea::SkyAndSea(const City& city, Node* parent) : city(city) {
    MaterialRef sky = Material::Make(Mats::Find("Vantorel/Sky"), "sky");
    Show("Sky", parent, Mats::Mesh("sky", [] { return Shapes::Sphere(1000, 32, 16); }), sky);

    water = Material::Make(Mats::Find("Vantorel/Water"), "water");
    water->Set("_WShore", W::Beach ? W::WaterZ() : W::SHORE + 1.6f);
    water->Set("_WFoam", city.water ? 0.0f : W::Beach ? 1.0f : 0.35f);
    MeshRef sheet = Mats::Mesh("seasheet", [] {
        Geo sheet = Shapes::Plane(8000, 8000, 8, 8);
        return sheet.RotateX(-M3::PI / 2);
    });
    sea = &Show("Water", parent, sheet, water);
}

void SkyAndSea::Update(const Vec3& eye) {
    const TodState& look = Themes::Tint(Tod::Now(), city.def.theme.get());
    const Color& deep = look.deep;
    float day = 1 - look.night;
    water->Set("_WDeep", Vec4(deep.r, deep.g, deep.b, 1));
    water->Set("_WShallow",
               Vec4(std::min(1.0f, 1.6f * deep.r + 0.02f * day), std::min(1.0f, 2.2f * deep.g + 0.03f * day),
                    std::min(1.0f, 1.5f * deep.b + 0.02f * day), 1));
    // Towns on land end at the shore: their water begins there, so that it never shows through sunken ground.
    float z = city.water ? eye.z : W::SHORE - 4 + 4000;
    if (sea) sea->SetPosition({eye.x, WaterMap::SURFACE, z});
}

}  // namespace vantorel
