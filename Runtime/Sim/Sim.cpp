#include "Runtime/Sim/Sim.h"

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Core/PortalScene.h"
#include "Runtime/Sim/Core/TileStage.h"
#include "Runtime/Sim/Effects/Juice.h"

namespace vantorel {

Sim::Sim(City& city, CityRender& render, Camera& camera, Light& sun, Node& root)
    : city(city), render(render), camera(&camera), sun(&sun), root(&root) {
    I = this;
    goalStage = std::make_shared<GoalStage>();
    tileStage = std::make_shared<TileStage>();
    W::Wet = city.water;
    W::Beach = city.def.beach && !city.def.endless;
    M.y = W::GroundY(M.pos.x, M.pos.z);
    G.best = Progress::Best(Level::CityIndex);
    SetSmoke(Store::Int("vantorel.smoke", 1), false);
    Juice::Load();

    LoadClock::PartsBegin();
    const auto part = [this](const char* name, void (Sim::*make)()) {
        LoadClock::Part(name, [&] { (this->*make)(); });
    };
    part("InitPhysics", &Sim::InitPhysics);
    part("InitChunks", &Sim::InitChunks);
    part("InitFX", &Sim::InitFX);
    part("InitFrags", &Sim::InitFrags);
    part("InitVox", &Sim::InitVox);
    part("InitDecos", &Sim::InitDecos);
    part("InitPortal", &Sim::InitPortal);
    part("InitScars", &Sim::InitScars);
    part("InitFootprints", &Sim::InitFootprints);
    part("InitRuins", &Sim::InitRuins);
    part("SplitChunks", &Sim::SplitChunks);
    part("ThemeDecos", &Sim::ThemeDecos);
    part("BuildDecos", &Sim::BuildDecos);
    part("InitProps", &Sim::InitProps);
    part("InitPowerups", &Sim::InitPowerups);
    part("InitMilitary", &Sim::InitMilitary);
    part("InitBoss", &Sim::InitBoss);
    LoadClock::Part("BuildRig", [&] { BuildRig(); });
    part("ResetMotion", &Sim::ResetMotion);
    part("BuildMBody", &Sim::BuildMBody);
    PlaceKaiju();
    part("InitAudio", &Sim::InitAudio);
    if (city.def.arena > 0) {
        part("LoadArena", &Sim::LoadArena);
    } else if (city.def.endless) {
        LoadAround(M.pos);
    }
    PlacePowerups();
    part("InitField", &Sim::InitField);
    LoadClock::PartsSay("sim parts");

    TreeLod::CameraEye = []() -> std::optional<Vec3> {
        if (!I || !I->camera) return {};
        return I->camera->GetNode().Position();
    };
}

Sim::~Sim() {
    if (I == this) I = nullptr;
}

// Where the kaiju's state says, as large as it says.
void Sim::PlaceKaiju() {
    if (!monster) return;
    monster->SetPose({M.pos.x, M.y, M.pos.z}, M3::EulerYXZ(0, M.heading, 0));
    monster->SetLocalScale(M.S);
}

void Sim::SetSmoke(int k, bool save) {
    Smoke = std::clamp(k, 0, static_cast<int>(SmokeOpacity.size()) - 1);
    PuffOpacity = SmokeOpacity[Smoke];
    if (save) Store::SetInt("vantorel.smoke", Smoke);
}

void Sim::WarmupBegin() {
    Warmup::On = true;
    const Node& eye = camera->GetNode();
    if (breathFx) BreathWarm(*breathFx, eye.Position() + 40.0f * eye.Forward());
}

void Sim::WarmupEnd() {
    warmFrames = 0;
    Warmup::On = false;
    HideBeam(true);
    Log::Info(Format("[boot] shader warm-up done, title visible {0:F2} s since launch", vantorel::Clock::Real()));
    LoadClock::End("visible");
}

}  // namespace vantorel
