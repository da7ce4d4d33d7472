// The simulation of a level: the run, the kaiju, the city that falls, and those who fight back. One object, whose
// topics share everything. Each has its record of plain fields, a block of operations here, and its own sources; what
// only one of them needs stays in these.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Camera.h"
#include "Engine/Light.h"
#include "Engine/Node.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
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
#include "Runtime/Sim/Kaiju/AddOnState.h"
#include "Runtime/Sim/Kaiju/BodyState.h"
#include "Runtime/Sim/Kaiju/MotionState.h"
#include "Runtime/Sim/Military/BossState.h"
#include "Runtime/Sim/Military/MilitaryState.h"

namespace vantorel {

enum class Act;
class Material;
class Mesh;
class Texture;
struct Boss;
using MeshRef = std::shared_ptr<Mesh>;
using MaterialRef = std::shared_ptr<Material>;
struct SkinDef;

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

    Telemetry::Run run;
    City& city;
    CityRender& render;
    Ref<Camera> camera;
    Ref<Light> sun;
    Ref<Node> root;  // under which everything of the simulation stands

    bool Replaying() const { return duelPlay != nullptr; }

    // Run: life cycle, step, score, input, camera.
    void StartGame(bool arrive = false);
    void EndGame();       // of a run that is lost
    void SettleDefeat();  // reports it, once
    void DropDefeat() { defeat.reset(); }
    void RunAbandoned(const std::string& how);
    void Restart();
    void QuitToTitle();
    void SetPaused(bool on);
    void ResetWorld();  // all as at the start of a run, but for the fields that outlive one
    // `rdt` is real time, `dt` simulated: slow motion, hit-stop and replays make the difference.
    void Step(float rdt);
    void StepPhysics(float dt, bool slowmo);
    void Draw();
    void WarmupBegin();
    void WarmupEnd();
    // Score.
    float AddDamage(float v);  // dollars; what the run got for them
    static float VantOf(double dollars);
    static std::string Money(double dollars);
    static int Hundredths(float score);
    static std::string VantText(float score);
    static std::string TargetText(float target);
    static bool Reached(float score, float target);
    static std::string Clock(float s);
    // What the player is told and feels.
    void Callout(const std::string& text, const Vec3& p, const std::string& cls);
    void CalloutTally(const std::string& label, double money, const Vec3& p, const std::string& cls);
    void Banner(const std::string& l1, const std::string& l2);
    void AddShake(float a, const std::optional<Vec3>& p = {});
    void CamJolt(float a, const std::optional<Vec3>& p = {});
    void UpdateTallies(float rdt);
    void UpdateTips(float rdt);
    void ResetTips();
    void BreathDowned(const Unit& u);
    static bool BreathLearned();
    static void SetSmoke(int k, bool save);
    // Input.
    void PollInput();
    void DragBy(const Vec2& d);
    void UpdateHudState(float dt);
    // Camera.
    void UpdateCamera(float dt);
    void FovKick(float degrees);
    bool Portrait() const;

    // Goals, power-ups, portal, revive, victory.
    void BeginArrival();
    void UpdateArrival(float dt);
    void ArrivalHurry();
    bool Arriving() const { return arriveT >= 0 && arriveT < ARRIVE; }  // the dive into the city
    float ArriveEase() const;
    void ArrivalInput(float& ix, float& iz);
    bool ArrivalCamera(Vec3& desired, const Vec3& tgt);
    void BeginDrop();  // the fall into a duel
    void DropHold();
    void UpdateDrop(float rdt);
    void DropLand(float g);
    void DropCamera(Vec3& tgt, float& d);
    bool Dropping() const { return dropT >= 0 && dropT < DROP_LAND; }
    void HideKaiju(bool hide);
    // Goals and rewards.
    void UpdateGoals();
    bool Met(const Goal& g);
    std::string ChallengeSoFar() const;
    int RunStars() const;  // a mask
    void ResetGoals();
    void ChooseKit();
    float SizeOf(int tier) const { return SIZES_S[tier] * kit.SizeK(); }
    void CoinsForWin(int stars, bool firstWin);
    void CoinsForDefeat();
    void CoinsForDaily(int day);
    void ResetEconomyRun();
    bool CountsForQuests() const { return !duelPlay; }
    void NoteRunQuests();
    void EconomyDailyEnd();
    void EconomyLevelWon(int stars);
    // The portal, and the escape through it.
    void InitPortal();
    void ResetPortal();
    void UpdatePortal(float dt);
    Vec3 PortalSpot();
    void OpenPortal();
    bool PortalLight(Vec4& pos, Vec4& col) const;
    float PortalTarget() const;
    float PortalProgress() const;
    float WayOut() const;  // the same, counting the boss
    void BeginEscape();
    void UpdateEscape(float dt);
    void Victory();
    // The revive.
    bool ReviveOffer() const;
    void Revive();
    void UpdateRevive(float dt);
    void ResetRevive();
    float ReviveLie() const;  // how far the kaiju still lies, 1 to 0
    bool GettingUp() const { return reviveT >= 0; }
    // Power-ups.
    void InitPowerups();
    void ResetPowerups();  // at once, as a duel needs it: a reset of the world places them last
    void ClearPowerups();
    void PlacePowerups();
    void UpdatePowerups(float dt);
    void SpawnSource(int maxLv);
    PU PickType(const std::array<bool, POWERS>& have);
    static bool TitanHere(const CityDef& d);
    void PlaceSource(PowerSource& s);
    PowerSource* NearestSource(const Vec3& p, float within) const;
    void PowerHit(const Vec3& p, float r);
    void Release(PowerSource& s);
    void LaunchOrb(PU type, const Vec3& from);
    void Grant(PU p);
    bool Powered(PU p) const { return powerT[static_cast<int>(p)] > 0; }
    float SpeedMul() const { return (Powered(PU::Adrenaline) ? 1.4f : 1) * kit.SpeedK(); }
    float HurtMul() const { return (Powered(PU::Armour) ? 0.5f : 1) * kit.HurtK(); }
    float ScoreMul() const { return Powered(PU::Frenzy) ? 2 : 1; }
    float FuryR() const { return (Powered(PU::Fury) ? 1.3f : 1) * kit.ReachK(); }
    float FuryV() const { return (Powered(PU::Fury) ? 1.5f : 1) * kit.ForceK(); }
    float TitanS(float s) const { return Powered(PU::Titan) ? std::max(s, TITAN_S) : s; }
    float BeamWide() const { return kit.Perk(Stat::Breath, Kit::PERK1) ? 1.3f : 1; }
    void QuakeStep(const Vec3& p);

    // Tiles of the endless city.
    static int TileX(float x);
    static int TileZ(float z);
    static std::int64_t TK(int tx, int tz) {
        return static_cast<std::int64_t>(static_cast<std::uint64_t>(tx) << 32 | static_cast<std::uint32_t>(tz));
    }
    void LoadAround(const Vec3& p);
    void LoadArena();
    void UpdateStreaming();
    void ResetEndless();
    Building* TileBuildingAt(float x, float z) const;

    // Destruction.

    // For tests: every structure whole, or the game ends; and a number that two equal runs share at every step.
    void Validate() const;
    std::uint64_t Hash() const;

    // Chunks: where they are, and what stands at a place.
    void InitPhysics();
    void InitChunks();
    void SplitChunks();  // cuts them into columns; decorations and roof props move along
    void HashAdd(Chunk* c) { hash.Add(c); }
    void HashRemove(Chunk* c) { hash.Remove(c); }
    // Calls visit(Chunk*) for the resting chunks of every cell of 10 m that the cube p ± r touches, until it answers
    // true. It may take chunks out of their places and put others in.
    template <class Visit>
    bool QueryHash(const Vec3& p, float r, Visit&& visit) const {
        return hash.Query(p, r, visit);
    }
    // Resting chunks, and loose ones that are still in place, whose centre lies within r + pad * (their radius).
    std::vector<Chunk*>& NearStanding(const Vec3& p, float r, float pad, std::vector<Chunk*>& out);
    static bool Gone(const Chunk* c) { return c->state >= CState::Dissolve; }
    static bool InPlace(const Chunk* c);  // standing within 0.6 m of its home and upright; false for none
    static bool Upright(const Chunk* c);
    static bool Overlaps(const Chunk* a, const Chunk* b, float margin);
    bool Inside(const Chunk* c, const Vec3& p) const;
    Building* BuildingAt(float x, float z) const;
    Chunk* ChunkAt(const Vec3& p) const;
    bool PointInChunk(const Vec3& p) const { return ChunkAt(p) != nullptr; }
    bool TooBig(const Chunk* c) const;        // for the kaiju to knock loose: it can only carve it
    bool WalkCrush(const Building* b) const;  // the kaiju walks through it
    void MarkAffected(Building* b);           // and all that rest on it: whatever isn't held up there will fall
    void PoseOf(const Chunk* c, Vec3& pos, Quat& quat) const;  // as drawn: leaning with its building
    void WriteChunk(Chunk* c);  // shows its pose: the chunk's own, its parts' and its decorations'
    void Blackout(Building* b);
    void ResetBodies();  // first in a reset of the world: no chunk moves any more
    void ResetChunks();  // all chunks and buildings as new

    // Bodies: chunks that move.
    void Materialize(Chunk* c, bool awake);                         // gives it a body, and those it rests on
    void Kick(Chunk* c, float vx, float vy, float vz, float spin);  // adds velocity and a random spin; needs a body
    void Freeze(Chunk* c);  // back into its place, or to pieces where it left that
    void Settle(Chunk* c);  // static where it lies
    void KillChunk(Chunk* c);
    void ReleaseBody(Chunk* c);
    void DropFromDyn(Chunk* c);
    void Unanchor(Chunk* c);
    void SimulateOnce(float h, int k, int n);  // step k of the n of this frame, h seconds long
    void AfterPhysics(float dt);               // what became of the bodies
    void CountChunk(Chunk* c);                 // as destroyed, for good

    // Collapse.
    void TriggerCollapse(Building* b);
    void UpdateDoom(float dt);
    static void TiltPose(const Chunk* c, const Doom& d, Vec3& pos, Quat& quat);

    // Hits.
    int HitSphere(const Vec3& p, float r, const Vec3& vel, int id, float shatterP, float core, float bite, bool trees);
    void Explode(const Vec3& p, float radius, float force, const ExplodeOpts& opts = {});
    void Shockwave(const Vec3& foot, float radius, float k, int id, float yMax);

    // Pieces and fragments.
    void InitFrags();
    void Shatter(Chunk* c, float energy, const Vec3& push = Vec3(0));
    Frag* AddFrag(const Piece& piece, const Vec3& vel, const Vec3& spin, int level);  // none when there is no room
    void FragsNear(const Vec3& p, float r, float outward, float up, const Vec3& extra = Vec3(0));  // throws them
    void UpdateFrags(float dt);
    void ResetFrags();
    int FragCount() const { return fragN; }

    // Carving.
    void InitVox();
    // One bite of a resting chunk: the share of its volume that went, 0 if nothing did, -1 if it can't be carved.
    float Carve(Chunk* c, const Vec3& p, float radius, const CarveOpts& opts);
    int OpenSides(const Chunk* c) const;  // bits 1 -x, 2 +x, 4 -z, 8 +z, 16 above: no neighbour stands there
    static float BoxGap(const Chunk* c, const Vec3& p, float sq);  // from p to its box, heights divided by sq
    static int CellOf(const std::vector<float>& cuts, float t);
    static bool VoxSolid(const Chunk* c, const Vec3& p);
    static float VoxRunTop(const Chunk* c, const Vec3& p);  // top of what is solid above p
    void FlushVox();                                        // shows what was carved; what hangs in the air falls
    void WriteParts(Chunk* c, const Vec3& pos, const Quat& quat);
    void FreeParts(Chunk* c);
    void ResetVox();

    // Mounds of rubble.
    void InitRuins();
    void AddRuin(Building* b, bool instant);
    void RemoveRuin(Building* b);
    void UpdateRuins(float dt);
    void ResetRuins();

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
    void UpdateMonster(float dt);  // the controller: stick, walk, acts, breath, pose
    void SyncMonster();            // after everybody has moved: brings the body there, through or against the city
    void ResetMotion();
    // From the kaiju's own space to the world: right, up, ahead, in multiples of its size.
    Vec3 ToWorld(float x, float y, float z) const;
    Vec3 Fwd() const { return {std::sin(M.heading), 0, std::cos(M.heading)}; }
    Vec3 Chest() const { return ToWorld(0, 18, 3); }
    void Drive(Ch ch, float v);  // an act moves a channel of the pose in this frame
    // Acts. One that is asked for while another runs waits for its turn.
    void QueueAct(Act act);
    void StartAct(Act act);
    static const TL& MV(Act act);
    void Roar(float k, float dur);  // strength, seconds
    // Its super move: destruction charges it.
    void ChargeLeap(float gain);
    static float LeapGain(float shares, float S);
    static float LeapDist(float S) { return 22 * S + 10; }
    void Topple(const Vec3& p, float r, float maxH, int most);  // the nearest buildings fall away from p
    // Health.
    bool MonsterHit(const Vec3& p, float pad) const;
    void Hurt(float d);
    void Hurt(float d, const Vec3& from);
    void Heal(float amount);
    void Flinch(float d);
    void Die();
    // Footprints.
    void InitFootprints();
    void AddPrint(const Vec3& p, float depth);  // 1 for a step
    void ResetFootprints();
    void DrawFootprints();
    // Its body among others, and on the skin screens.
    void BuildMBody();
    void UpdateMonsterSpheres();
    void SetSkin(const SkinDef* sk);  // rebuilds it where it stands
    bool SkinView() const;
    void SkinView(bool on);
    // The rage move after a won duel.
    void RageBegin();  // as soon as it has its hands free, or not at all
    void ResetRage();
    bool RageHoldsCard() const { return rageWait >= 0 || (rageT >= 0 && rageT < 4); }
    std::string RageName() const;
    bool RageBreath() const;  // it throws its beam at the sky
    Vec3 RageSky() const;
    void RageCamera(Vec3& desired, float dt);  // moves the eye, and `cam.target` with it

    // Add-ons, growth, grab and throw.
    void ArmAddOns();    // at the start of a run
    void ResetAddOns();  // with the world
    void UpdateAddOns(float dt);
    const Loadout& Shown() const;  // what the buttons show
    int AbilityKind(int slot) const;
    float AbilityCharge(int slot) const;
    bool AbilitySpent(int slot) const;
    bool AbilityReady(int slot) const;
    bool UseAbility(int slot);
    void AutoAbilities();
    // What an add-on of a level does, and for how long it then rests.
    static float Cooldown(AddOn a, int lv);
    static int RocketCount(int lv) { return (4 * lv - 4) / 9 + 2; }
    static float RocketReload(int lv) { return 7.5f - 2.5f * static_cast<float>(lv - 1) / 9; }
    static float RoarCooldown(int lv) { return 14 - 5 * static_cast<float>(lv - 1) / 9; }
    static int RoarDrops(int lv) { return (lv - 1) / 3 + 1; }
    static float RoarStall(int lv) { return 2 + 2 * static_cast<float>(lv - 1) / 9; }
    static float QuakeCooldown(int lv) { return 16 - 6 * static_cast<float>(lv - 1) / 9; }
    static int QuakeTopples(int lv) { return (lv - 1) / 2 + 2; }
    static float RegrowCooldown(int lv) { return 24 - static_cast<float>(lv - 1); }
    static float RegrowHeal(int lv) { return 14 + 14 * static_cast<float>(lv - 1) / 9; }
    static float ArmBlastAt(int lv);
    static float ArmForceAt(int lv);
    static float ArmReachAt(int lv);
    static int ArmTopples(int lv);
    // Their effects, which a replay plays again.
    void Launch(const std::vector<Vec3>& targets, int lv);
    void RoarLook(float Rr);
    void QuakeAt(const Vec3& g, float Rr, int lv);
    void RegrowPulse();
    void LaunchArm(const Vec3& to, int lv);
    // The launchers on its body, and their show on the title screen.
    void BuildGear();
    void BuildArmGear();
    bool GearShowing() const;
    static bool GearShowPending();
    bool BeginGearShow(GearShowKind kind, int rockets);  // `rockets`: tubes that are loaded already
    void EndGearShow();
    float GsDropAt() const;
    float GsLandAt() const;
    float GsLoadAt(int k) const;
    float GsLoadEnd() const;
    float GsArmAt() const;
    float GsRoarAt() const;
    float GsSalvoAt() const;
    float GsEndAt() const;
    bool GearShowCam(Vec3& eye, Vec3& look) const;
    // Growth.
    int TopTier() const;  // of this city
    void UpdateGrowth(float dt);
    void ResetGrowth();
    // Aircraft in reach are caught and thrown.
    bool Grabbing() const { return grab.phase != GrabPhase::None; }
    bool CanGrab() const { return GrabCandidate() != nullptr; }
    Unit* GrabCandidate() const;
    void StartGrab(Unit& u);
    void UpdateGrab(float dt);
    void ResetGrab();
    void FrameThrow(float rdt, Vec3& tgt, float& d, float& yaw);  // the camera shows its flight

    // Effects. What they draw from R doesn't depend on the player's Juice.
    void InitFX();
    void InitScars();
    void DrawFX();

    // A new material at every call; not additive: it covers by its alpha.
    static std::shared_ptr<Material> UnlitMat(const std::string& name, const Color& col, bool additive = false,
                                              bool vcol = false, bool inst = false,
                                              const std::shared_ptr<Texture>& tex = nullptr, bool fog = false);

    // Smoke and dust: position, velocity, radius, seconds to live.
    void Puff(float x, float y, float z, float vx, float vy, float vz, float r, float life, const Color& col,
              const PuffOpts& o = {});
    void DustPuff(float x, float y, float z, float vx, float vy, float vz, float r, float life,
                  const std::optional<Color>& tint, float drag);
    void DustBurst(const Vec3& p, float Rr, int n, const std::optional<Color>& tint = {});
    void UpdatePuffs(float dt);
    void ClearPuffs();

    // Small pieces that fly.
    void SpawnBits(const Vec3& p, int n, const Color& color, float speed);
    void UpdateBits(float dt);
    void ClearBits();
    // Glass off the faces of a chunk, thrown on by `vel`; `at` in place of the chunk's centre.
    void SpawnShards(Chunk* c, int n, const std::optional<Vec3>& vel = {}, const std::optional<Vec3>& at = {});
    void UpdateShards(float dt);
    void ResetShards();

    void Ring(const Vec3& p, float Rr, const std::optional<Color>& color = {});
    void UpdateRings(float dt);
    void Tracer(const Vec3& a, const Vec3& b, const Color& color);
    void UpdateTracers(float dt);

    void Sparks(const Vec3& p, const Vec3& dir, int n, float speed, bool electric, float spread, float up);
    void UnitSparks(const Vec3& p, bool air);
    void PropSparks(Prop* p, bool crushed);
    void BuildingSparks(Chunk* c, const Vec3& at, const Vec3& vel, int id);  // `id` of the hit
    static bool Metallic(Fam f);
    void UpdateSparks(float dt);
    void ResetSparks();

    // Scorch marks. AddScar answers the mark's place; a flat end joins the next mark.
    int AddScar(const Vec3& a, const Vec3& b, float w, bool flatStart, bool flatEnd);
    void ScarAt(const Vec3& h);
    void CapScar();
    void UpdateScars(float dt);
    void ResetScars();
    float SurfaceY(float x, float z);  // what one walks on

    // Fires.
    std::shared_ptr<Burn> Ignite(const Vec3& p, const IgniteOpts& o);
    void IgniteHole(Chunk* c, float chance);  // beside the hole that the chunk leaves
    void IgniteAt(const Vec3& p);
    void FireBurst(const Vec3& p, float Rr, int n);
    void UpdateBurns(float dt);
    void ResetBurns();
    void CollapseFireball(Building* b);
    void UpdateFireballs(float dt);

    // The breath. UpdateBreath runs while it is on, and may turn the neck and open the jaw.
    void UpdateBreath(float dt, float& neckX, float& jawV);
    Vec3 BreathMuzzle(const Vec3& end);
    void BreathShow(const Vec3& end, bool lands, float sp, float oc);
    void HideBeam(bool now);
    void UpdateBreathLook(float dt);
    void ApplyBreathColour();
    void BreathWarm(BreathFx& f, const Vec3& p);
    void MakeRivalFire(Boss& b);
    void EndPump();

    // Water.
    void Splash(const Vec3& p, float r, float k, bool sound);
    float KaijuGround();
    bool KaijuWet();
    void UpdateWater(float rdt);
    void UpdateClouds();

    // Sound. Without a position it is heard everywhere alike.
    void InitAudio();
    void Sfx(std::string_view name, float vol, const std::optional<Vec3>& pos = {});
    void SfxAt(std::string_view name, float inSecs, float vol,
               const std::optional<Vec3>& pos = {});  // its loudest moment
    bool HasSfx(std::string_view name);
    void UseSet(int set);
    void SetMute(bool on);
    void ToggleMute() { SetMute(!muted); }
    void UpdateBeamSound();
    void UpdateLoops(float rdt);
    void LiftSound(bool on, float u, float dt);
    static std::string AmbKey(const CityDef& d);

    // Street props.
    void InitProps();
    static const PDef& PK(const Prop* p);
    // Calls `fn` for every prop that stands within its own reach plus r of c; it may throw or remove them.
    void PropsNear(const Vec3& c, float r, const std::function<void(Prop*)>& fn);
    void Pay(Prop* p, const std::optional<Vec3>& where = {});
    void PropFling(Prop* p, float vx, float vy, float vz, float spin);
    void PropBend(Prop* p, const Vec3& from, float amt);
    void PropCrush(Prop* p, const Vec3& from);
    void PropImpact(Prop* p, const Vec3& from, const Vec3& vel, bool hard);
    std::vector<Prop*> RoofPropsOf(Building* b);
    void RideLean(Building* b);
    void FlingRoofPropsOver(Chunk* c);
    void UpdateProps(float dt);
    void UpdateSearchlights(float dt);
    void DrawProps();
    void ResetProps();
    void WriteProp(Prop* p);
    void PHashRemove(Prop* p);
    // Of the endless city's tiles.
    void TileProps(CityTile& t);
    void AppendProps(std::span<const std::shared_ptr<Prop>> ps);
    void RemoveProps(std::span<const std::shared_ptr<Prop>> ps);
    void MakePropKind(int k, int cap);

    // Decorations of buildings. Those of tiles are planned by what Dressing/Decos.h has.
    void InitDecos();
    void ThemeDecos();
    void BuildDecos();
    void SeatDeco(DecoRec* r);
    void WriteDecos(Chunk* c, const Vec3& pos, const Quat& quat);
    void UpdateLooseDecos(float dt);
    void ResetLooseDecos();
    void UpdateThemeFX(float dt);
    void DrawChunkExtras();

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
    // Parts of the operations above.
    float SimTime(float rdt, bool& slowmo);
    void FirstAlert(float rdt);
    void Tremble();
    void WadeSpray();
    void SettleDaily(float m);
    void Abandon(const std::string& how);
    void PlaceKaiju();
    void Confirm();
    Vec3 TitleView(float dt, float& rate);
    Vec3 PlayView(float dt, float& rate);
    Vec3 EscapeView(float dt, float& rate);
    bool FreeView(const Vec3& eye) const;
    void LiftOver(float dt, float most);
    void PortalRise(int n);
    void Vanish();
    void Suck(float dt);
};

}  // namespace vantorel
