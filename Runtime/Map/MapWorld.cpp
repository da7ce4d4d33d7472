/*
 * Sets up the map's scene, gives the picture its look and places the figures. The constructor
 * hangs everything under one inactive root on the map's own layer; the isles start as empty nodes,
 * and dust and road lights as parts without a mesh, to be filled when they are needed. ApplyLook
 * puts the map's daylight and global shader values in place, and Destroy takes the scene down and
 * turns the game's camera on again. The figures hang under the same root, so they need it to
 * exist.
 */
#include "Runtime/Map/MapWorld.h"

#include "Engine/Clock.h"
#include "Engine/Globals.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapLook.h"
#include "Runtime/Map/MapParts.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Lighting.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/VantPostFeature.h"

namespace vantorel {

// --- The parts of the scene -----------------------------------------------------------------------------------------

Node& MapParts::Group(const std::string& name, Node* parent) {
    // The map's camera draws this layer alone, so a node made without Group would be missing from
    // its picture.
    Node& node = Node::Make(name, parent);
    node.layer = Layer::Map;
    return node;
}

MeshRenderer& MapParts::Part(const std::string& name, Node& parent, const MeshRef& mesh, const MaterialRef& material,
                             bool cast) {
    auto& part = Group(name, &parent).Add<MeshRenderer>(mesh, material);
    part.shadows = cast ? ShadowMode::On : ShadowMode::Off;
    return part;
}

// --- Life -----------------------------------------------------------------------------------------------------------

MapWorld::MapWorld(Camera* main, Light* sun) : main(main), sun(sun) {
    const MapLook::Materials& mat = MapLook::Mat();
    Node& world = MapParts::Group("World map");
    root = &world;

    cam = &MapParts::Group("Map camera", &world).Add<Camera>();
    cam->layers = 1u << Layer::Map;
    cam->fieldOfView = FOV;
    cam->near = 2;
    cam->far = 2500;
    cam->clear = ToSrgb(MapLook::Day().fog);
    if (main) {
        cam->order = main->order;
        // Without this the game's camera would draw the map's nodes as well.
        main->layers &= ~cam->layers;
    }
    cam->SetEnabled(false);
    VantPostFeature::MapCam = cam;

    // Places are looked up by region number later on, so Isles has to list the isles in that
    // order.
    for (const MapIsle& isle : Isles()) {
        Place& place = places.emplace_back();
        place.root = &MapParts::Group("Isle " + City::Regions()[isle.r].key, &world);
    }
    MapParts::Part("Sea", world, MapLook::SeaMesh(), mat.sea, false).receiveShadows = false;
    MapParts::Part("Sea route", world, MapLook::LaneMesh(), mat.lane, false);
    dustPart = &MapParts::Part("Dust", world, nullptr, mat.dust, false);
    routePart = &MapParts::Part("Road lights", world, nullptr, mat.glow, false);
    world.SetActive(false);
}

void MapWorld::Destroy() {
    // Another map may be the open one by now, and its state must stay. Both the scene's end and
    // the destructor can come here, hence the checks of `main` and `root`.
    if (Active == this) {
        Active = nullptr;
        Quality::SetMap(false);
    }
    shown = false;
    if (main) main->SetEnabled(true);
    if (root) root->DestroyNow();
}

void MapWorld::ApplyLook() {
    static const PropertyId exposure = "_VantExposure", bloom = "_VantBloom", fires = "_VantPLN", beams = "_VantSLC";
    static constexpr std::array<Vec4, 2> NO_BEAMS = {Vec4(0), Vec4(0)};
    Lighting::Apply(MapLook::Day(), sun.Get(), static_cast<float>(Clock::GameTime));
    Globals::Set(exposure, MapLook::Day().exp);
    Globals::Set(bloom, Vec4(0));
    Globals::Set(fires, 0.0f);
    Globals::Set(beams, NO_BEAMS);
}

// --- The figures ----------------------------------------------------------------------------------------------------

// Of one that was there before, another body only where its skin changes.
static MapKaiju& Dressed(std::unique_ptr<MapKaiju>& figure, const SkinDef& skin, Node& root) {
    if (!figure || !figure->Alive())
        figure = std::make_unique<MapKaiju>(skin, root);
    else if (figure->skin != &skin)
        figure->Build(skin);
    figure->Settle();
    figure->Show(true);
    return *figure;
}

void MapWorld::PlaceKaiju() {
    if (!root) return;
    MapKaiju& figure = Dressed(kaiju, Skins::Worn(), *root);
    int pick = Progress::Frontier();
    // With no ordinary city left to win, the figure waits at the capital of the last region.
    if (pick < 0 || Progress::IsEndless(pick)) pick = City::Regions().back().Capital();
    figure.pos = Gate(pick);
    figure.heading = GATE_FACING;
    figure.wade = 0;
    figure.Update(0, static_cast<float>(Clock::Real()));  // a show may hold it from here on
}

// Uses the root unchecked, so it must not be called after Destroy.
MapKaiju& MapWorld::Rival(const SkinDef& skin) { return Dressed(rival, skin, *root); }

}  // namespace vantorel
