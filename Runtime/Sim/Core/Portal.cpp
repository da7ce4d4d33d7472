// The way out of a city: a portal of light, and the escape through it.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Physics.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Core/PortalScene.h"
#include "Runtime/Sim/Destruction/ChunkBody.h"
#include "Runtime/Sim/Destruction/Frags.h"
#include "Runtime/Sim/Effects/C.h"
#include "Runtime/Sim/Effects/Haptics.h"
#include "Runtime/Sim/Effects/PSys.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

const Color& PortalCol() {
    static const Color color = Col::Hex("#b58cff");
    return color;
}
const Color& PortalPale() {
    static const Color color = Col::Hex("#f0dcff");
    return color;
}

// --- What is seen ---------------------------------------------------------------------------------------------------

static const PropertyId OpenId = "_Open", BoostId = "_Boost", SpinId = "_Spin";

void PortalScene::Build(Node& parent) {
    Node& root = Node::Make("Portal", &parent);
    root_ = &root;
    const auto part = [&](const char* name, const MeshRef& mesh, float mode, MaterialRef& material) {
        material = Material::Make(Mats::Find("Vantorel/Portal"), std::string("portal ") + name);
        material->Set("_Mode", mode);
        Node& node = Node::Make(name, &root);
        auto& renderer = node.Add<MeshRenderer>(mesh, material);
        renderer.shadows = ShadowMode::Off;
        renderer.receiveShadows = false;
        renderer.localBounds = Bounds{Vec3(0), Vec3(1)};
        return &node;
    };
    const auto disc = [](int segments) { return Shapes::Circle(0.5f, segments).RotateX(-M3::PI / 2); };
    vortex_ = part("vortex", Mats::Mesh("portaldisc", [&] { return disc(72); }), 0, vortexMat_);
    column_ = part("column", Mats::Mesh("portalcol", [] { return Shapes::Cylinder(0.5f, 0.5f, 1, 40, 1, true); }), 1,
                   columnMat_);
    pool_ = part("pool", Mats::Mesh("portalpool", [&] { return disc(48); }), 2, poolMat_);
    Hide();
}

void PortalScene::Show(const Vec3& at, float r) {
    if (!root_) return;
    spin = 0;
    root_->SetActive(true);
    constexpr float HIGH = GoalState::VORTEX_H;
    vortex_->SetPosition({at.x, HIGH, at.z});
    vortex_->SetLocalScale({96, 1, 96});
    column_->SetPosition({at.x, HIGH / 2, at.z});
    column_->SetLocalScale({2 * r, HIGH, 2 * r});
    pool_->SetPosition({at.x, 0.55f, at.z});
    pool_->SetLocalScale({3.4f * r, 1, 3.4f * r});
}

void PortalScene::Hide() {
    if (root_) root_->SetActive(false);
}

void PortalScene::Vortex(float open, float boost) {
    vortexMat_->Set(OpenId, std::max(0.001f, open));
    vortexMat_->Set(BoostId, boost);
    vortexMat_->Set(SpinId, spin);
}
void PortalScene::Column(float open, float boost) {
    columnMat_->Set(OpenId, open);
    columnMat_->Set(BoostId, boost);
}
void PortalScene::Pool(float open, float boost) {
    poolMat_->Set(OpenId, open);
    poolMat_->Set(BoostId, boost);
}

// --- The portal -----------------------------------------------------------------------------------------------------

void Sim::InitPortal() { goalStage->portal.Build(*root); }

void Sim::ResetPortal() {
    PortalOpen = false;
    portalHeat = WonT = portalT = escapeT = portalOpenAmt = 0;
    kaijuGone = false;
    goalStage->ringT = 0;
    goalStage->lifted = false;
    VictoryStars = VictoryPrevStars = 0;
    VictoryOpened = -1;
    VictoryBest = false;
    VictorySkin = nullptr;
    dropT = -1;
    goalStage->portal.Hide();
    HideKaiju(false);
}

float Sim::PortalTarget() const { return city.def.endless ? 0 : city.def.target; }

float Sim::PortalProgress() const {
    constexpr float FROM = 4;  // the score at which there is progress to speak of
    const float target = PortalTarget();
    return target > FROM ? std::clamp((VantOf(G.damage) - FROM) / (target - FROM), 0.0f, 1.0f) : 0;
}

float Sim::WayOut() const {
    if (PortalOpen) return 1;
    if (boss && boss->maxHp > 0) return std::min(1.0f, 0.7f + 0.3f * (1 - std::min(1.0f, boss->hp / boss->maxHp)));
    return PortalProgress() * (city.def.boss == BossKind::None ? 1 : 0.7f);
}

Vec3 Sim::PortalSpot() {
    const auto away = [&](const Vec3& p) { return M3::GroundDistance(p, M.pos); };
    std::optional<Vec3> best;
    float most = 0;
    const auto consider = [&](const Vec3& p) {
        const float d = away(p);
        if (d < PORTAL_MIN) return;
        const float score = 30 * R::Value() - std::abs(d - 125);
        if (best && score <= most) return;
        best = p;
        most = score;
    };
    const RoadNet& net = *city.net;
    if (city.Afloat()) {
        for (const Vec3& p : LandingSpots()) consider(p);
    } else {
        for (int i = 0; i < net.Count(); i++)
            if (net.cross[i]) consider(net[i]);
    }
    for (int i = 0, n = best ? 0 : net.Count(); i < n; i++) consider(net[i]);
    if (best) return {best->x, 0, best->z};

    // Towards the middle of the city.
    const Vec3 middle((city.bx0 + city.bx1) / 2, 0, (city.bz0 + city.bz1) / 2);
    const Vec3 to = middle - Vec3(M.pos.x, 0, M.pos.z);
    const Vec3 p = M.pos + 110.0f * (glm::length(to) < 1 ? Vec3(0, 0, 1) : Normalized(to));
    return {std::clamp(p.x, city.bx0 + 20, city.bx1 - 20), 0,
            std::clamp(p.z, city.bz0 + 20, std::min(city.bz1, 160.0f) - 20)};
}

void Sim::OpenPortal() {
    portalT = 0;
    PortalOpen = true;
    goalStage->ringT = 0;
    PortalPos = PortalSpot();
    portalHeat = 30;
    PortalR = 7 + 5 * M.S;
    goalStage->portal.Show(PortalPos, PortalR);
    Banner(L::T("Reach the light before they bring you down"), L::T("Portal open"));
    Sfx("bigboom", 0.8f, PortalPos);
    Sfx("portal", 1, PortalPos);
    AddShake(0.25f, PortalPos);
    Ring(PortalPos, 2.6f * PortalR, PortalPale());
    OnPortalOpen();
}

// Light that rises from the pool.
void Sim::PortalRise(int n) {
    for (int i = 0; i < n; i++) {
        const float a = M3::TAU * R::Value();
        const float r = (0.1f + 0.9f * R::Value()) * PortalR;
        const float y = 0.5f + 19.5f * R::Value();
        const float speed = 10 + 12 * R::Value();
        const float size = 0.8f + R::Value();
        const float life = 1.5f + 1.5f * R::Value();
        const Color& color = R::Chance(0.4f) ? PortalPale() : PortalCol();
        fire->Spawn(PortalPos.x + r * std::cos(a), y, PortalPos.z + r * std::sin(a), 0, speed, 0, size, 0, life, color,
                    0.8f, 0.2f, 4);
    }
}

void Sim::UpdatePortal(float dt) {
    if (!PortalOpen) {
        if (G.state != GS::Play || !M.alive || city.def.endless || !Reached(VantOf(G.damage), city.def.target)) return;
        if (PortalGateOpen()) {
            OpenPortal();
        } else if (!boss) {
            SpawnBoss(city.def.boss);
        }
        return;
    }
    if (G.state == GS::Won) WonT += dt;

    PortalScene& portal = goalStage->portal;
    const bool escaping = G.state == GS::Escape;
    const bool leaving = escaping || G.state == GS::Won;
    portalT += dt;
    portal.spin += (0.35f + (escaping ? 0.5f * escapeT : 0)) * dt;
    const float shut = leaving ? Share(escapeT - ESC_GONE, 1.1f) : 0;
    portalOpenAmt = Ease::OutC(Share(portalT, 1.3f)) * (1 - Ease::InQ(shut));
    const float breath = 1 + 0.12f * std::sin(3 * portalT);
    portal.Vortex(portalOpenAmt, leaving ? 1 + 0.5f * Share(escapeT, 1.5f) : breath);
    portal.Column((1 - shut) * Share(portalT - 0.35f, 0.8f),
                  leaving ? 1.8f - 1.25f * Share(escapeT - 0.2f, 1.2f) : breath);
    portal.Pool((1 - shut) * Share(portalT, 0.8f), leaving ? 1.4f : breath);
    if (shut >= 1) {
        portal.Hide();
    } else {
        goalStage->ringT -= dt;
        if (goalStage->ringT <= 0) {
            goalStage->ringT = escaping ? 0.45f : 1.4f;
            Ring(PortalPos, 2.2f * PortalR, PortalPale());
        }
        PortalRise(escaping ? 4 : 2);
    }

    if (G.state == GS::Play && M.alive && M3::GroundDistance(M.pos, PortalPos) < 0.9f * PortalR) BeginEscape();
    if (G.state == GS::Escape) UpdateEscape(dt);
    LiftSound(G.state == GS::Escape && !kaijuGone && escapeT > 0.6f, Share(escapeT - ESC_LIFT0, 3.35f), dt);
}

bool Sim::PortalLight(Vec4& pos, Vec4& col) const {
    if ((!PortalOpen && dropT < 0) || portalOpenAmt < 0.01f) return false;
    pos = {PortalPos.x, 7, PortalPos.z, 70};
    const float strength = portalOpenAmt * 90 * (G.state == GS::Escape ? 1.6f : 1);
    col = Col::V4(Col::Mul(PortalCol(), strength), 1.6f);
    return true;
}

// --- The escape -----------------------------------------------------------------------------------------------------

void Sim::BeginEscape() {
    escapeT = 0;
    G.state = GS::Escape;
    kaijuGone = false;
    goalStage->lifted = false;
    goalStage->escFrom = M.pos;
    goalStage->escAir = M.airY;
    EscapeAt = G.t;
    M.breath = false;
    M.speed = 0;
    M.act = M.queued = Act::None;
    HideBeam(true);
    input.touchBreath = false;
    input.touchX = input.touchY = 0;
    G.slow = G.stop = 0;
    Sfx("roar", 0.8f, PortalPos);
    Sfx("bigboom", 0.7f, PortalPos);
    G.trauma = std::min(1.0f, G.trauma + 0.3f);
    Haptics::Impact(0.7f);
}

void Sim::UpdateEscape(float dt) {
    const float before = escapeT;
    const float t = escapeT += dt;
    const auto passes = [&](float moment) { return before < moment && t >= moment; };
    if (passes(ESC_LIFT0) && SfxSet == 0) Sfx("liftrise", 1);
    constexpr float SWALLOW = ESC_GONE - ESC_SWALLOW;
    if (passes(ESC_SWALLOW)) SfxAt("vanish", SWALLOW, 1);

    // To the middle, up the column, and into the vortex.
    const float pull = Ease::InOutS(Share(t, 0.9f));
    M.pos.x = M3::Lerp(goalStage->escFrom.x, PortalPos.x, pull);
    M.pos.z = M3::Lerp(goalStage->escFrom.z, PortalPos.z, pull);
    const float lift = Ease::InOutS(Share(t - ESC_LIFT0, ESC_LIFT));
    const float gone = Share(t - ESC_SWALLOW, SWALLOW);
    const float size = std::max(0.02f, 1 - Ease::InC(gone));
    const float ground = W::GroundY(M.pos.x, M.pos.z) + goalStage->escAir;
    const float middle = ground + lift * (VORTEX_H - 36 * M.S - ground) + 18 * M.S;
    M.y = M3::Lerp(middle, VORTEX_H, Ease::InOutS(gone)) - 18 * M.S * size;
    M.heading = M3::WrapA(M.heading + (0.25f + 3.2f * lift * lift + 6 * gone) * dt);
    if (!kaijuGone) {
        if (monster) monster->SetLocalScale(M.S * size);
        if (t >= ESC_GONE) Vanish();
    }
    if (t > ESC_LIFT0 && t < ESC_GONE) Suck(dt);
    if (t >= ESC_END) Victory();
}

void Sim::Vanish() {
    kaijuGone = true;
    HideKaiju(true);
    const Vec3 at(PortalPos.x, VORTEX_H, PortalPos.z);
    for (int i = 0; i < 40; i++) {
        const Vec3 direction = Normalized(Cosmetic::InBall());
        const float speed = 12 + 22 * R::Value();
        const float size = 4 + 5 * R::Value();
        const float grow = 2 + 3 * R::Value();
        const float life = 0.5f + 0.6f * R::Value();
        const Color& color = R::Chance(0.5f) ? PortalPale() : PortalCol();
        const Vec3 v = speed * direction;
        fire->Spawn(at.x, at.y, at.z, v.x, v.y, v.z, size, grow, life, color, 0.9f, 1.4f, 0);
    }
    Ring(at, 60, PortalPale());
    Sfx("bigboom", 0.6f);
    G.trauma = std::min(1.0f, G.trauma + 0.5f);
    Haptics::Impact(0.9f);
}

// What lies around the portal swirls up with the kaiju.
void Sim::Suck(float dt) {
    const float reach = PortalR + 3;
    constexpr float LIFT = 27.8f;
    const auto offset = [&](const Vec3& p) { return Vec2(p.x - PortalPos.x, p.z - PortalPos.z); };

    for (Frag* f : fragPool->frags) {
        const Vec2 d = offset(f->pos);
        if (f->dead || glm::length(d) > reach) continue;
        if (f->rest) WakeFrag(*f, {-0.3f * d.y, 4 + 6 * R::Value(), 0.3f * d.x}, 1.5f);
        f->vel += Vec3(-0.6f * d.y - 0.4f * d.x, LIFT, 0.6f * d.x - 0.4f * d.y) * dt;
    }
    tmpChunks = dynList;  // who is freed may free others
    for (Chunk* c : tmpChunks) {
        const Vec2 d = offset(c->pos);
        if (!c->body || glm::length(d) > reach) continue;
        if (c->anchored) Unanchor(c);
        RigidBody& body = *c->body->rb;
        body.SetVelocity(body.Velocity() + Vec3(-0.25f * d.y - 0.15f * d.x, LIFT, 0.25f * d.x - 0.15f * d.y) * dt);
    }
    if (!std::exchange(goalStage->lifted, true)) {
        PropsNear(PortalPos, reach, [&](Prop* p) {
            const float vx = -4 + 8 * R::Value();
            const float vy = 16 + 10 * R::Value();
            const float vz = -4 + 8 * R::Value();
            PropFling(p, vx, vy, vz, 3);
        });
    }
    if (!R::Chance(0.6f)) return;
    const float a = M3::TAU * R::Value();
    const float r = (0.3f + 0.7f * R::Value()) * PortalR;
    const float rise = 8 + 8 * R::Value();
    const float size = 2 + 2 * R::Value();
    const float life = 2 + 1.5f * R::Value();
    DustPuff(PortalPos.x + r * std::cos(a), 1, PortalPos.z + r * std::sin(a), -6 * std::sin(a), rise, 6 * std::cos(a),
             size, life, C::dust, 1);
}

void Sim::Victory() {
    G.state = GS::Won;
    G.overAt = static_cast<float>(Clock::Real());
    const int pick = Level::CityIndex;
    const float m = VantOf(G.damage);
    VictoryStars = RunStars();
    VictoryPrevStars = Progress::StarMask(pick);
    const SkinDef* prize =
        pick >= 0 && !Progress::IsEndless(pick) ? Skins::ForRegion(Progress::RegionOf(pick)) : nullptr;
    const bool locked = prize && !Skins::Unlocked(prize);
    const bool beaten = Progress::Beaten(pick);

    VictoryBest = Progress::Record(pick, m);
    VictoryOpened = Progress::Win(pick, VictoryStars);
    const int stars = Progress::Count(VictoryStars);
    CoinsForWin(stars, !beaten);
    EconomyLevelWon(stars);
    if (locked && Skins::Unlocked(prize)) VictorySkin = prize;
    G.best = std::max(G.best, m);
    Telemetry::LevelEnd(city.def, run, "won", m, stars, G.t, G.kills, revived, M.hp / 100, -1, false);
    Difficulty::Won(city.def, M.hp / 100, revived);
    Review::Won(revived);
    OnVictory();
}

}  // namespace vantorel
