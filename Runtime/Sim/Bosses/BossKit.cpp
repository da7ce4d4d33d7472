#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"

namespace vantorel {

// --- Models

NodeRef BGrp(Boss& b, Node& parent, const std::string& name, const Vec3& pos) {
    Node& node = Grp(parent, name, pos);
    b.part[name] = &node;
    return &node;
}

Node& BBox(Sim& sim, Node& parent, const MaterialRef& m, const Vec3& pos, const Vec3& size, const Quat& turn) {
    return sim.Part(sim.army.work->uBox, m, parent, pos, size, turn);
}

Node& BCyl(Sim& sim, Node& parent, const MaterialRef& m, const Vec3& pos, float radius, float length,
           const Quat& turn) {
    return sim.Part(sim.army.work->uCyl, m, parent, pos, {radius, length, radius}, turn);
}

Quat AlongZ() { return Pitch(90); }

MaterialRef Own(const MaterialRef& m) { return std::make_shared<Material>(*m); }

MaterialRef BossMat(const std::string& key, const char* color, float rough, float metal) {
    return Mats::Obj(key, Col::Hex(color), {.rough = rough, .metal = metal, .flat = true});
}

MaterialRef GlowMat(const std::string& key, const char* color) {
    return Own(Mats::Obj(key, {0, 0, 0, 1}, {.glow = Col::Hex(color)}));
}

void MakeCore(Sim& sim, Boss& b, Node& parent, const Vec3& local, float r) {
    b.coreMat = GlowMat("bossCore", "#ffe27a");
    b.coreMat->Set("_Emis", Vec4(0, 0, 0, 1));
    Node& core = sim.Part(sim.army.work->uIco, b.coreMat, parent, local, Vec3(r), Quat(1, 0, 0, 0), false);
    core.SetActive(false);
    b.core = &core;
    b.coreR = r;
}

void MakeBeam(Sim& sim, Boss& b, const char* color) {
    b.beamMat = GlowMat("bossBeam", color);
    Node& beam = sim.Part(sim.army.work->uCyl, b.beamMat, *b.root, Vec3(0), Vec3(1), Quat(1, 0, 0, 0), false);
    beam.SetActive(false);
    b.beam = &beam;
}

void BeamPose(Boss& b, const Vec3& from, const Vec3& to, float width, const Color& emis) {
    if (!b.beam) return;
    b.beam->SetActive(true);
    b.beam->SetPose((from + to) * 0.5f, LookRotation(to - from) * AlongZ());
    const float k = b.beam->Parent()->Scale().x;  // its size is the world's, whatever the boss's
    b.beam->SetLocalScale(Vec3(width, glm::length(to - from), width) / k);
    b.beamMat->Set("_Emis", Vec4(emis));
}

void HideBossBeam(const Boss& b) {
    if (b.beam) b.beam->SetActive(false);
}

static constexpr float TAKE_OVER = 0.2f;

void TakeOver(Boss& b, float dt, bool anew) {
    b.takeT = anew ? TAKE_OVER : b.takeT - dt;
    b.step = dt;
}

// From where a joint is toward its pose, so that it gets there as the moment ends.
static Quat OnItsWay(const Boss& b, const Quat& from, const Quat& to) {
    const bool anew = !b.dying && b.stagger <= 0 && b.act != b.posed;  // in this very frame
    const float left = anew ? TAKE_OVER : b.takeT;
    return left > b.step ? Slerp(from, to, b.step / left) : to;
}

void Turn(const Boss& b, Node& joint, const Quat& rotation) {
    joint.SetLocalRotation(OnItsWay(b, joint.LocalRotation(), rotation));
}

void Turn(const Boss& b, const std::string& part, const Quat& rotation) {
    auto found = b.part.find(part);
    if (found != b.part.end() && found->second) Turn(b, *found->second, rotation);
}

void PlaceRoot(const Boss& b, const Vec3& at, const Quat& rotation) {
    b.root->SetPose(at, OnItsWay(b, b.root->Rotation(), rotation));
}

Vec3 At(const Boss& b, const std::string& part) {
    auto found = b.part.find(part);
    return found != b.part.end() && found->second ? found->second->Position() : b.pos;
}

Quat Pitch(float degrees) { return EulerDegrees(degrees, 0, 0); }
Quat Yaw(float radians) { return M3::AxisAngle({0, 1, 0}, radians); }

// --- Moves

Vec3 Wading(Boss& b, float dt, float hang) {
    const Vec3 side = b.feet * Vec3(std::cos(b.heading), 0, -std::sin(b.heading));
    const Vec3 left = b.pos - side, right = b.pos + side;
    const float floor = std::min(std::max(W::GroundY(left.x, left.z), W::GroundY(right.x, right.z)), 0.0f);
    b.wade += ((hang > 0 ? -hang : floor) - b.wade) * M3::Damp(2.5f, dt);
    if (b.pos.y > 0) b.wade = std::max(b.wade, floor - b.pos.y);  // it lands on its feet
    return b.pos + Vec3(0, b.wade, 0);
}

float KaijuPad(const Sim& sim) { return 3 * sim.M.S + 3; }
bool Engaged(const Sim& sim) { return sim.M.alive && sim.G.state == GS::Play; }
int NextHit(Sim& sim) { return ++sim.kaiju.hitCounter; }

Vec3 InBounds(const Sim& sim, const Vec3& p, float margin, float shore) {
    const City& city = sim.city;
    return {M3::Clamp(p.x, city.bx0 + margin, city.bx1 - margin), p.y,
            M3::Clamp(p.z, city.bz0 + margin, std::min(city.bz1, shore) - margin)};
}

Vec3 Lob(const Vec3& a, const Vec3& b, float speed) {
    const float T = std::max(M3::GroundDistance(a, b) / speed, 0.6f);
    return {(b.x - a.x) / T, (b.y - a.y + 13.2f * T * T) / T, (b.z - a.z) / T};
}

bool ChestOnLine(const Sim& sim, const Vec3& a, const Vec3& b, float w) {
    const Vec3 c = sim.kaiju.Chest(), d = b - a;
    const float u = M3::Clamp(glm::dot(c - a, d) / std::max(glm::dot(d, d), 0.0001f), 0, 1);
    return glm::length(a + u * d - c) < w;
}

void PushKaiju(Sim& sim, const Vec3& way) { sim.bosses.work->kaijuPush += way; }
void PushBoss(Sim& sim, const Vec3& way) { sim.bosses.work->bossPush += way; }

void KeepApart(Sim& sim, const Boss& b, float distance, float kaijuShare) {
    BossWork& s = *sim.bosses.work;
    Vec3 d = sim.M.pos + s.kaijuPush - b.pos - s.bossPush;
    d.y = 0;
    const float now = glm::length(d);
    if (now >= distance) return;
    // Who is landed upon is shoved on the way on which the other came.
    const Vec3 missing = (now > 0.01f ? d / now : M3::Forward(b.heading)) * (distance - now);
    s.kaijuApart += missing * kaijuShare;
    s.bossApart -= missing * (1 - kaijuShare);
}

void KeepOutOfSpheres(Sim& sim, const Boss& b) {
    BossWork& s = *sim.bosses.work;
    for (std::size_t i = 0; i < b.body.size(); i++) {
        float r;
        const Vec3 c = BossSphere(b, i, r);
        Vec3 d = sim.M.pos + s.kaijuPush + s.kaijuApart - c;
        d.y = 0;
        const float now = glm::length(d), distance = 0.8f * r + 4 * sim.M.S;
        if (now < distance && now > 0.01f) s.kaijuApart += d * ((distance - now) / now);
    }
}

}  // namespace vantorel
