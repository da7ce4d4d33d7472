// The shell of the game: builds the whole level when the scene starts, and drives every frame of it.
// A level is never taken apart: every change sets the flags of Level and has the scene built anew.
#pragma once

#include <memory>
#include <string_view>

#include "Engine/Camera.h"
#include "Engine/Component.h"
#include "Engine/Event.h"
#include "Engine/Light.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Render/VantAssets.h"

namespace vantorel {

class Autopilot;
class Curtain;
class City;
class CityRender;
class Hud;
class Sim;
struct CityDef;

class GameMain : public Behaviour, public Level, public DuelLevel {
public:
    GameMain();
    ~GameMain() override;

    static constexpr const char* FULL_SCREEN = "vantorel.fullscreen";  // how the player left the window

    // What the scene gives.
    std::shared_ptr<const VantAssets> assets;
    Ref<Camera> cam;
    Ref<Light> sun;
    int seed = 3;          // of Harbour Point
    bool autoStep = true;  // the simulation runs and the interface takes the pointer

    // What the start-up makes of it; later ones refer to earlier ones.
    std::unique_ptr<City> city;
    std::unique_ptr<CityRender> cityRender;
    std::unique_ptr<Sim> sim;
    std::unique_ptr<Hud> hud;
    std::unique_ptr<Autopilot> pilot;  // none unless it was requested

    // Moving averages of what a frame costs, in milliseconds: update, late update, and from there to the drawn frame.
    inline static float UpdMs = 0, LateMs = 0, RenderMs = 0;

protected:
    void OnStart() override;
    void Update() override;
    void LateUpdate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void BuildLevel();
    static int PickCity();
    static CityDef ChooseDef();
    void Tick();
    void ApplyLook();
    void EndRender();
    void LogHitch() const;

    void Paused(bool paused);
    void Focused(bool focused);
    void Quitting();

    Subscription rendered_, paused_, focused_, quitting_;
    inline static double heatAt_ = 0;  // when the machine's heat is read next, on Clock::Real
    std::unique_ptr<Curtain> curtain_;
    double renderStart_ = -1;  // on Clock::Real; below 0: nothing to time
    bool firstUpdate_ = true;
    bool clipWarm_ = false;                // the clip recorder has been prewarmed
    bool startPending_ = false;            // a run begins as soon as the scene is warm
    inline static bool launched_ = false;  // the process has had its first start-up
};

}  // namespace vantorel
