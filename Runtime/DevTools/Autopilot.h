// A player that is no human: it steers through the same input as the controls on the screen, wrecks building after
// building, dodges, takes the portal and starts again. Tests, soaks and the recorder of rivals have it play; the game
// by itself never does.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Sim;
struct Building;

// How it plays, for all levels to come.
struct PilotSettings {
    float skill = 1;            // 0 to 1: how seldom it dawdles, how well it aims and times; below 0 it mostly dawdles
    bool seekPortal = true;     // leaves through an open portal
    bool pilotOnly = false;     // starts no runs, only plays those that others start
    bool defends = false;       // breathes at aircraft however clumsy it is, and so lives longer
    bool hunts = false;         // turns to helicopters and burns them out of the sky, as good players do
    std::optional<int> chance;  // plays alike where this and the city are alike; none: differently each time
};

class Autopilot {
public:
    inline static PilotSettings How;
    inline static bool Requested = false;  // it plays all levels to come

    // What a switch of the developer's says: "30" to "-tourSecs" where the game was started with "-tourSecs 30", an
    // empty text for one without a value. None: it wasn't given.
    static std::optional<std::string> Arg(std::string_view name);
    inline static std::vector<std::string> Switches;  // as they were given

    explicit Autopilot(Sim& sim);
    void Update(float dt);  // before the simulation's step, with the frame's real time

    Vec3 cost{0};  // milliseconds of update, late update and drawing, for the report; the shell writes them

private:
    void Report(float dt);
    bool Playing();  // false: nothing to steer in this frame
    bool Dawdles(float dt);
    void WalkToPortal(float dt);
    bool Hunt();  // false: nobody there, or no breath left
    void FightBoss(float dt);
    void Wreck(float dt);
    void Approach(float dt, bool weave);
    void Attack();
    void SwingCamera(float dt);

    Building* Pick();
    void Steer(Vec3 direction);  // in the world
    // The same, but what stands in the way is knocked down, or else walked round.
    void SteerThrough(const Vec3& way, float dt);
    void LetGo();  // of stick and breath
    void CountStuck(float dt);
    bool Free() const;  // no act runs or waits
    bool AircraftNear() const;

    float Whim(float a, float b);  // in [a, b), by its own chance: how often others draw doesn't change its game

    Sim& sim;
    std::uint64_t chance;
    float t = 0;
    float phaseT = 0;
    bool attacking = false;
    Ref<Building> target;  // none where its tile went
    Ref<Building> skip;    // out of reach for now
    float skipT = 0;
    float swing = 0;  // until the camera turns a little
    float stuckT = 0;
    float roundT = 0;  // for how long it still walks round something
    Vec3 lastPos{0};
    float dawdleT = 0, dawdleAt = 5;
    bool hunting = false;
    float nextBlow = 0;

    // Of the last five seconds.
    float logT = 0, worst = 0, sum = 0;
    int frames = 0;
};

}  // namespace vantorel
