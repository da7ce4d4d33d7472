#include "Runtime/Shell/Game.h"

#include <utility>

#include "Engine/App.h"
#include "Engine/Camera.h"
#include "Engine/Light.h"
#include "Engine/Node.h"
#include "Engine/Resources.h"
#include "Engine/Scene.h"
#include "Engine/Sound.h"
#include "Engine/Store.h"
#include "Engine/Texture.h"
#include "Engine/Window.h"
#include "Runtime/App/InterfaceFonts.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Shell/GameMain.h"
#include "Runtime/Shell/Splash.h"
#include "Runtime/Sim/Kaiju/KaijuFlesh.h"
#include "Runtime/Sim/Kaiju/KaijuModel.h"
#include "Runtime/Sim/Sound/MasterBus.h"

namespace vantorel {

static void Launch() {
    Mats::ResetStatics();
    Quality::ResetStatics();
    LoadClock::Hook();
    VantPostFeature::Install();
    Sound::SetFilter(MasterBus(Sound::Rate()));
    if (auto icon = Resources::Picture("Hud/window-icon")) Window::SetIcon(*icon);
    if (Store::Int(GameMain::FULL_SCREEN) != 0) Window::FillScreen(true);
}

// The interface's icons; kept through all levels. Without them it shows none.
static const TextureRef& Icons() {
    static const TextureRef sheet = Texture::Load(Resources::File("Hud/hud-icons"));
    return sheet;
}

static void BuildScene() {
    Camera& camera = Node::Make("Camera").Add<Camera>();
    camera.fieldOfView = 50;
    camera.near = 0.5f;
    camera.far = 3000;

    GameMain& game = Node::Make("Game").Add<GameMain>();
    auto assets = std::make_shared<VantAssets>();
    for (const FontRef& font : InterfaceFonts::All()) assets->extra.emplace_back(font->name, font);
    if (Icons()) assets->extra.emplace_back("hud-icons", Icons());
    KaijuModel::AddTo(*assets);
    KaijuFlesh::Sculpt();
    game.assets = std::move(assets);
    game.cam = &camera;
    game.sun = &Node::Make("Sun").Add<Light>();
}

void Game::SetUp() {
    [[maybe_unused]] static const bool once = [] {
        App::AtLaunch(Launch);
        App::Opened += Splash::Step;
        LoadClock::Stepped += Splash::Step;
        return true;
    }();
    Scene::Build = BuildScene;
}

}  // namespace vantorel
