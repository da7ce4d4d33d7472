// The simulation of a level. Until it stands, a free camera flies over the city: mouse and WASD, Q and E down and up,
// Shift faster, the wheel sets the speed.
#pragma once

#include <map>
#include <memory>
#include <utility>

#include "Engine/Camera.h"
#include "Engine/Light.h"
#include "Engine/Node.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/SkyAndSea.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Core/GoalState.h"
#include "Runtime/Sim/Core/RunState.h"
#include "Runtime/Sim/Core/TileState.h"
#include "Runtime/Sim/Destruction/DestructionState.h"
#include "Runtime/Sim/Dressing/DecoState.h"
#include "Runtime/Sim/Dressing/PropState.h"
#include "Runtime/Sim/Duel/DuelState.h"
#include "Runtime/Sim/Effects/EffectState.h"
#include "Runtime/Sim/Effects/SoundState.h"
#include "Runtime/Sim/GState.h"
#include "Runtime/Sim/Kaiju/AddOnState.h"
#include "Runtime/Sim/Kaiju/BodyState.h"
#include "Runtime/Sim/Kaiju/MotionState.h"
#include "Runtime/Sim/Military/BossState.h"
#include "Runtime/Sim/Military/MilitaryState.h"

namespace vantorel {

class Sim : public RunState,
            public GoalState,
            public TileState,
            public DestructionState,
            public BodyState,
            public MotionState,
            public AddOnState,
            public EffectState,
            public SoundState,
            public PropState,
            public DecoState,
            public MilitaryState,
            public BossState,
            public DuelState {
public:
    Sim(City& city, CityRender& render, Camera& camera, Light& sun, Node& root);
    ~Sim();

    inline static Sim* I = nullptr;            // the one of this scene
    inline static bool TimeFreeCarve = false;  // duels carve without a time limit

    GState G;
    Telemetry::Run run;
    City& city;
    CityRender& render;
    Ref<Camera> camera;

    // Puts the free camera somewhere: radians, the pitch positive downward.
    void Fly(const Vec3& position, float yaw, float pitch);

    void StartGame(bool) {}
    void PollInput(float dt);
    void Step(float dt, bool render);
    void Draw();

    bool Paused() const { return false; }
    void SetPaused(bool) {}
    void SettleDefeat() {}
    bool Replaying() const { return false; }
    bool Arriving() const { return false; }  // the dive into the city at the start of a run
    float ArriveEase() const { return 1; }

    // The first frames compile the shaders of everything that may be drawn.
    int warmFrames = 3;
    void WarmupBegin();
    void WarmupEnd();

    // Run: life cycle, step, score, input, camera.

    // Goals, power-ups, portal, revive, victory.

    // Tiles of the endless city.

    // Destruction.

    // The kaiju's body.

    // The kaiju's moves.

    // Add-ons, growth, grab and throw.

    // Effects.

    // Sound.

    // Street props.

    // Decorations of buildings.

    // Military.

    // Bosses.

    // Duels.

private:
    // Keeps the tiles of an endless city around the camera, one new one a frame.
    void StreamStep(const Vec3& eye);

    SkyAndSea world_;
    std::map<std::pair<int, int>, std::shared_ptr<CityTile>> tiles_;
    float yaw_ = 0, pitch_ = 0, speed_ = 45;
    Vec3 velocity_{0};
};

}  // namespace vantorel
