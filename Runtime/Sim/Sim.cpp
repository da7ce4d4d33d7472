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
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Tiles/TileWork.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

struct Sim::Topics {
    Sim& sim;
    Goals goals{sim};
    Portal portal{sim};
    Powers powers{sim};
    Tiles tiles{sim};
    Wreck wreck{sim};
    Kaiju kaiju{sim};
    Gear gear{sim};
    Fx fx{sim};
    SimSound sound{sim};
    Props props{sim};
    Decos decos{sim};
    Army army{sim};
    Bosses bosses{sim};
    SimDuel duel{sim};
};

Sim::Sim(City& city, CityRender& render, Camera& camera, Light& sun, Node& root)
    : city(city),
      render(render),
      camera(&camera),
      sun(&sun),
      root(&root),
      topics(new Topics{*this}),
      goals(topics->goals),
      portal(topics->portal),
      powers(topics->powers),
      tiles(topics->tiles),
      wreck(topics->wreck),
      kaiju(topics->kaiju),
      gear(topics->gear),
      fx(topics->fx),
      sound(topics->sound),
      props(topics->props),
      decos(topics->decos),
      army(topics->army),
      bosses(topics->bosses),
      duel(topics->duel) {
    I = this;
    tiles.work = std::make_shared<TileWork>();
    W::Wet = city.water;
    W::Beach = city.def.beach && !city.def.endless;
    M.y = W::GroundY(M.pos.x, M.pos.z);
    G.best = Progress::Best(Level::CityIndex);
    SetSmoke(Store::Int("vantorel.smoke", 1), false);
    Juice::Load();

    LoadClock::PartsBegin();
    LoadClock::Part("InitPhysics", [&] { wreck.InitPhysics(); });
    LoadClock::Part("InitChunks", [&] { wreck.InitChunks(); });
    LoadClock::Part("InitFX", [&] { fx.InitFX(); });
    LoadClock::Part("InitFrags", [&] { wreck.InitFrags(); });
    LoadClock::Part("InitVox", [&] { wreck.InitVox(); });
    LoadClock::Part("InitDecos", [&] { decos.InitDecos(); });
    LoadClock::Part("InitPortal", [&] { portal.InitPortal(); });
    LoadClock::Part("InitScars", [&] { fx.InitScars(); });
    LoadClock::Part("InitFootprints", [&] { kaiju.InitFootprints(); });
    LoadClock::Part("InitRuins", [&] { wreck.InitRuins(); });
    LoadClock::Part("SplitChunks", [&] { wreck.SplitChunks(); });
    LoadClock::Part("ThemeDecos", [&] { decos.ThemeDecos(); });
    LoadClock::Part("BuildDecos", [&] { decos.BuildDecos(); });
    LoadClock::Part("InitProps", [&] { props.InitProps(); });
    LoadClock::Part("InitPowerups", [&] { powers.InitPowerups(); });
    LoadClock::Part("InitMilitary", [&] { army.InitMilitary(); });
    LoadClock::Part("InitBoss", [&] { bosses.InitBoss(); });
    LoadClock::Part("BuildRig", [&] { kaiju.BuildRig(); });
    LoadClock::Part("ResetMotion", [&] { kaiju.ResetMotion(); });
    LoadClock::Part("BuildMBody", [&] { kaiju.BuildMBody(); });
    PlaceKaiju();
    LoadClock::Part("InitAudio", [&] { sound.InitAudio(); });
    if (city.def.arena > 0) {
        LoadClock::Part("LoadArena", [&] { tiles.LoadArena(); });
    } else if (city.def.endless) {
        tiles.LoadAround(M.pos);
    }
    powers.PlacePowerups();
    LoadClock::Part("InitField", [&] { duel.InitField(); });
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
    if (!kaiju.monster) return;
    kaiju.monster->SetPose({M.pos.x, M.y, M.pos.z}, M3::EulerYXZ(0, M.heading, 0));
    kaiju.monster->SetLocalScale(M.S);
}

void Sim::SetSmoke(int k, bool save) {
    Smoke = std::clamp(k, 0, static_cast<int>(SMOKE_OPACITY.size()) - 1);
    PuffOpacity = SMOKE_OPACITY[Smoke];
    if (save) Store::SetInt("vantorel.smoke", Smoke);
}

void Sim::WarmupBegin() {
    Warmup::On = true;
    const Node& eye = camera->GetNode();
    if (fx.breathFx) fx.BreathWarm(*fx.breathFx, eye.Position() + 40.0f * eye.Forward());
}

void Sim::WarmupEnd() {
    Warmup::On = false;
    fx.HideBeam(true);
}

}  // namespace vantorel
