// What the bosses share: the kit that their models are built with, the moves that several know, and the contract
// that each kind fulfils.
#pragma once

#include <string>
#include <vector>

#include "Engine/Material.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/L.h"
#include "Runtime/Sim/Army/Models.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Bosses/Telegraph.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct LionStatue;

struct BossWork {
    NodeRef bossRoot;  // of the boss and its warnings
    std::vector<TeleRef> teles;

    // The cut that shows its entrance.
    float cutYaw = 0, cutLift = 0;  // from where it looks, and from how much higher than usual
    bool cutRoar = false;
    Vec3 cutCam{0}, cutLook{0};

    // Play's camera in the fight.
    float frameW = 0;  // how much it minds the boss, from 0 to 1
    float frameTurn = 0;
    Vec3 frameRoot{0};    // where the boss was in the last frame
    Vec3 frameShift{0};   // of the eye and what it looks at
    float frameBack = 0;  // by what share of its distance it stands further away
    float frameCut = 0;   // how far buildings before the boss have opened
    float frameCutHeld = 0;

    Vec3 kaijuPush{0}, bossPush{0};    // ways that they are still to be shoved
    Vec3 kaijuApart{0}, bossApart{0};  // and what keeps them apart in this step

    std::shared_ptr<LionStatue> statue;
};

// What a kind does. `build` fills in a new record whose root stands at the origin; `update` moves it while it lives and
// isn't staggered; `fall` shows its end, from 0 to 1.
struct BossType {
    void (*build)(Sim& sim, Boss& b);
    void (*update)(Sim& sim, Boss& b, float dt);
    void (*fall)(Sim& sim, Boss& b, float e, float dt);
    float (*room)(const Sim& sim, const Boss& b);  // metres that it keeps from the kaiju; none: its spheres do
    void (*stagger)(Boss& b) = nullptr;            // in every step of a stagger
};
extern const BossType MECH, BATTLESHIP, COLOSSUS, TRAIN, RIVAL, LION;

void BeginBossCut(Sim& sim);
// Has play's camera show both of them side by side, from further away, unless the player turns it himself.
void FrameBoss(Sim& sim, float dt, float& d);
Vec3 BossSphere(const Boss& b, std::size_t i, float& r);
Vec3 BossPoint(const Boss& b);    // anywhere in it
float BossReach(const Sim& sim);  // metres from its middle to its end
float KaijuPad(const Sim& sim);   // half the width of the kaiju, for blows on the ground
bool Engaged(const Sim& sim);     // there is a kaiju to fight
int NextHit(Sim& sim);            // a new hit id
void BuildRails(Sim& sim);
void InitLion(Sim& sim);
void UpdateLionStatue(Sim& sim, float dt);

// --- Models

NodeRef BGrp(Boss& b, Node& parent, const std::string& name, const Vec3& pos);  // entered in `part`
Node& BBox(Sim& sim, Node& parent, const MaterialRef& m, const Vec3& pos, const Vec3& size,
           const Quat& turn = Quat(1, 0, 0, 0));
Node& BCyl(Sim& sim, Node& parent, const MaterialRef& m, const Vec3& pos, float radius, float length,
           const Quat& turn = Quat(1, 0, 0, 0));
Quat AlongZ();  // lays a cylinder forward
MaterialRef Own(const MaterialRef& m);
MaterialRef BossMat(const std::string& key, const char* color, float rough, float metal);
MaterialRef GlowMat(const std::string& key, const char* color);  // a copy of its own
void MakeCore(Sim& sim, Boss& b, Node& parent, const Vec3& local, float r);
void MakeBeam(Sim& sim, Boss& b, const char* color);
void BeamPose(Boss& b, const Vec3& from, const Vec3& to, float width, const Color& emis);
void HideBossBeam(const Boss& b);
// In every frame; `anew`: from here on joints turn to another pose, and are there within a moment.
void TakeOver(Boss& b, float dt, bool anew);
void Turn(const Boss& b, Node& joint, const Quat& rotation);
void Turn(const Boss& b, const std::string& part, const Quat& rotation);  // where the model has it
void PlaceRoot(const Boss& b, const Vec3& at, const Quat& rotation);
Vec3 At(const Boss& b, const std::string& part);
// `degrees` about x.
Quat Pitch(float degrees);
Quat Yaw(float radians);

// --- Moves

// The velocity that brings a falling shot from a to b.
Vec3 Lob(const Vec3& a, const Vec3& b, float speed);
bool ChestOnLine(const Sim& sim, const Vec3& a, const Vec3& b, float w);
// Shoves both until they are that far apart, in a few frames. Nobody is ever shoved faster than 60 m/s.
void KeepApart(Sim& sim, const Boss& b, float distance, float kaijuShare = 0.7f);
void KeepOutOfSpheres(Sim& sim, const Boss& b);
void PushKaiju(Sim& sim, const Vec3& way);
void PushBoss(Sim& sim, const Vec3& way);
// Where its body is drawn: its feet stand on the floor of the sea or of a canal, or hang so far down in the air.
Vec3 Wading(Boss& b, float dt, float hang = 0);
Vec3 InBounds(const Sim& sim, const Vec3& p, float margin, float shore = 1e9f);  // never beyond z = shore - margin

}  // namespace vantorel
