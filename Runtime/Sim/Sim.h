// The simulation of a level. Until it stands, a free camera flies over the city: mouse and WASD, Q and E down and up,
// Shift faster, the wheel sets the speed.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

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

enum class Act;
class Mesh;
using MeshRef = std::shared_ptr<Mesh>;
using MaterialRef = std::shared_ptr<Material>;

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
    Ref<Node> root;  // under which everything of the simulation stands

    // Puts the free camera somewhere: radians, the pitch positive downward.
    void Fly(const Vec3& position, float yaw, float pitch);

    void StartGame(bool) {}
    void PollInput(float dt);
    void Step(float dt, bool render);
    void Draw();

    bool Paused() const { return false; }
    void SetPaused(bool) {}
    void SettleDefeat() {}
    bool Replaying() const { return duelPlay != nullptr; }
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
    void BuildRig(const SkinDef* skin = nullptr);  // none: the worn one. The old body is gone by then
    void ResetSkinFx();
    int MarkLeague() const;  // whose mark shines on the kaiju
    static float Mark(const MarkTable& table, int league);
    float MarkGlow(float t) const;  // added to the plates' glow
    void UpdateMark(float dt);
    void PowerUp(bool big);  // the roar after a purchase
    void SkinDemo();         // asks for three blows on the skin screen

    // The kaiju's moves.

    // Add-ons, growth, grab and throw.

    // Effects.

    // Sound.

    // Street props.

    // Decorations of buildings.

    // Military.
    void InitMilitary();
    void ResetMilitary();     // ends all units and shots at once, without a trace
    void Director(float dt);  // the run's clock, the alert level, and who comes
    void UpdateUnits(float dt);
    void UpdateShots(float dt);
    static const std::array<AlertLevel, 6>& LEVELS();  // 1 to 5; "DEFCON" is 6 minus the level
    static const UDef& Def(UType type);
    static bool IsAir(UType type);
    static bool IsGround(UType type) { return !IsAir(type); }
    static bool IsRotor(UType type);
    static float HitR(UType type);               // a hit this near counts
    std::unique_ptr<Unit> MakeUnit(UType type);  // its model stands at the origin, and it isn't in play yet
    void DestroyUnit(Unit& unit);                // once; it stays in `units` as a wreck
    std::vector<Vec3> LandingSpots();            // open ground
    // Aims at `target`, or flies with the velocity that is given instead.
    void FireShot(const std::string& kind, const Vec3& from, const std::optional<Vec3>& target, float speed, float dmg,
                  float R, float F, float life, float homing, const std::optional<Vec3>& vel = {});
    static const Color& TracerCol();
    // A piece of a model: a new node that draws a mesh.
    Node& Part(const MeshRef& mesh, const MaterialRef& material, Node& parent, const Vec3& pos, const Vec3& scale,
               const Quat& rotation = Quat(1, 0, 0, 0), bool shadow = true);

    // Bosses.
    void InitBoss();
    void ResetBoss();
    void ResetLion();  // puts the statue back on its column
    void SpawnBoss(BossKind kind);
    void UpdateBoss(float dt);
    bool BossFight() const { return boss && !boss->dying && !boss->dead; }
    Vec3 BossCenter() const;  // of the part next to the kaiju, where it is a train
    bool BossContains(const Vec3& p, float pad) const;
    int BossHit(const Vec3& p, float r, int id, float dmg);  // 1 when it hit; each id but 0 hits once
    void DamageBoss(float dmg, const Vec3& at, float flash);
    void StaggerBoss(float seconds, const std::string& callout);  // opens the weak point
    bool PortalGateOpen() const;                                  // no boss keeps the way out shut
    static std::string BossName(BossKind kind);
    bool Danger(Vec3& away) const;  // the kaiju stands where a blow is about to fall
    // The cut that shows its entrance. Its clock is real time.
    void UpdateBossCut(float rdt);
    bool BossCut() const { return bossCutT >= 0 && bossCutT < 3.1f; }
    void BossCutSkip();
    void BossCutCamera(Vec3& desired);  // moves the eye, and `cam.target` with it

    // Duels.
    bool InDuel() const;
    void StartDuel();
    void DuelEnd(bool fell);
    void LeaveDuel();
    void SkipReplay();
    void DuelAfterStep(float rdt, float dt);
    // What a recording keeps.
    void DuelActStarted(Act act);
    void DuelSpawned(const Unit& unit);
    void DuelChunkCounted(const Chunk& chunk);
    int DuelChunkId(const Chunk& chunk) const;
    Chunk* ChunkByDuelId(int id) const;
    // What a replay demands.
    float ReplayBegin(float rdt, bool& slowmo);  // the simulated time of this step
    void ReplayPose();
    Vec3 ReplayAim() const;
    void ReplayAddOns();
    bool ReplayMayKill(const Unit& unit);
    // The wall around an arena.
    void InitField();
    void UpdateField();
    void FieldTouch(float ox, float oz);  // how far the kaiju pressed beyond it

private:
    // Keeps the tiles of an endless city around the camera, one new one a frame.
    void StreamStep(const Vec3& eye);

    SkyAndSea world_;
    std::map<std::pair<int, int>, std::shared_ptr<CityTile>> tiles_;
    float yaw_ = 0, pitch_ = 0, speed_ = 45;
    Vec3 velocity_{0};
};

}  // namespace vantorel
