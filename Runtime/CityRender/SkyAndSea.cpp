#include "Runtime/CityRender/SkyAndSea.h"

#include "Engine/MeshRenderer.h"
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
    MeshRef sheet = Mats::Mesh("seasheet", [] {
        Geo sheet = Shapes::Plane(8000, 8000, 8, 8);
        return sheet.RotateX(-M3::PI / 2);
    });
    sea = &Show("Water", parent, sheet, water);
}

void SkyAndSea::Update(const Vec3& eye) {
    Color deep = Themes::Tint(Tod::Now(), city.def.theme.get()).deep;
    water->Set("_WDeep", Vec4(deep.r, deep.g, deep.b, 1));
    // Towns on land end at the shore: their water begins there, so that it never shows through sunken ground.
    float z = city.water ? eye.z : W::SHORE - 4 + 4000;
    if (sea) sea->SetPosition({eye.x, WaterMap::SURFACE, z});
}

}  // namespace vantorel
