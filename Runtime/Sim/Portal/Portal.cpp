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
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Portal/PortalScene.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Frags.h"
#include "Runtime/Sim/Wreck/Wreck.h"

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
    constexpr float HIGH = PortalState::VORTEX_H;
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

void Portal::InitPortal() {
    work = std::make_shared<PortalWork>();
    work->scene.Build(*sim.root);
}

void Portal::ResetPortal() {
    PortalOpen = false;
    portalHeat = WonT = portalT = escapeT = portalOpenAmt = 0;
    kaijuGone = false;
    work->ringT = 0;
    work->lifted = false;
    VictoryStars = VictoryPrevStars = 0;
    VictoryOpened = -1;
    VictoryBest = false;
    VictorySkin = nullptr;
    dropT = -1;
    work->scene.Hide();
    HideKaiju(false);
}

float Portal::PortalTarget() const { return sim.city.def.endless ? 0 : sim.city.def.target; }

float Portal::PortalProgress() const {
    constexpr float FROM = 4;  // the score at which there is progress to speak of
    const float target = PortalTarget();
    return target > FROM ? std::clamp((Sim::VantOf(sim.G.damage) - FROM) / (target - FROM), 0.0f, 1.0f) : 0;
}

float Portal::WayOut() const {
    if (PortalOpen) return 1;
    if (sim.bosses.boss && sim.bosses.boss->maxHp > 0)
        return std::min(1.0f, 0.7f + 0.3f * (1 - std::min(1.0f, sim.bosses.boss->hp / sim.bosses.boss->maxHp)));
    return PortalProgress() * (sim.city.def.boss == BossKind::None ? 1 : 0.7f);
}

Vec3 Portal::PortalSpot() {
    const auto away = [&](const Vec3& p) { return M3::GroundDistance(p, sim.M.pos); };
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
    const RoadNet& net = *sim.city.net;
    if (sim.city.Afloat()) {
        for (const Vec3& p : sim.army.LandingSpots()) consider(p);
    } else {
        for (int i = 0; i < net.Count(); i++)
            if (net.cross[i]) consider(net[i]);
    }
    for (int i = 0, n = best ? 0 : net.Count(); i < n; i++) consider(net[i]);
    if (best) return {best->x, 0, best->z};

    // Towards the middle of the city.
    const Vec3 middle((sim.city.bx0 + sim.city.bx1) / 2, 0, (sim.city.bz0 + sim.city.bz1) / 2);
    const Vec3 to = middle - Vec3(sim.M.pos.x, 0, sim.M.pos.z);
    const Vec3 p = sim.M.pos + 110.0f * (glm::length(to) < 1 ? Vec3(0, 0, 1) : Normalized(to));
    return {std::clamp(p.x, sim.city.bx0 + 20, sim.city.bx1 - 20), 0,
            std::clamp(p.z, sim.city.bz0 + 20, std::min(sim.city.bz1, 160.0f) - 20)};
}

void Portal::OpenPortal() {
    portalT = 0;
    PortalOpen = true;
    work->ringT = 0;
    PortalPos = PortalSpot();
    portalHeat = 30;
    PortalR = 7 + 5 * sim.M.S;
    work->scene.Show(PortalPos, PortalR);
    sim.Banner(L::T("Reach the light before they bring you down"), L::T("Portal open"));
    sim.sound.Sfx("bigboom", 0.8f, PortalPos);
    sim.sound.Sfx("portal", 1, PortalPos);
    sim.AddShake(0.25f, PortalPos);
    sim.fx.Ring(PortalPos, 2.6f * PortalR, PortalPale());
    sim.OnPortalOpen();
}

// Light that rises from the pool.
void Portal::PortalRise(int n) {
    for (int i = 0; i < n; i++) {
        const float a = M3::TAU * R::Value();
        const float r = (0.1f + 0.9f * R::Value()) * PortalR;
        const float y = 0.5f + 19.5f * R::Value();
        const float speed = 10 + 12 * R::Value();
        const float size = 0.8f + R::Value();
        const float life = 1.5f + 1.5f * R::Value();
        const Color& color = R::Chance(0.4f) ? PortalPale() : PortalCol();
        sim.fx.fire->Spawn({PortalPos.x + r * std::cos(a), y, PortalPos.z + r * std::sin(a)}, {0, speed, 0}, size, life,
                           color, {.alpha = 0.8f, .drag = 0.2f, .gravity = 4});
    }
}

void Portal::UpdatePortal(float dt) {
    if (!PortalOpen) {
        if (sim.G.state != GS::Play || !sim.M.alive || sim.city.def.endless ||
            !Sim::Reached(Sim::VantOf(sim.G.damage), sim.city.def.target))
            return;
        if (sim.bosses.PortalGateOpen()) {
            OpenPortal();
        } else if (!sim.bosses.boss) {
            sim.bosses.SpawnBoss(sim.city.def.boss);
        }
        return;
    }
    if (sim.G.state == GS::Won) WonT += dt;

    PortalScene& portal = work->scene;
    const bool escaping = sim.G.state == GS::Escape;
    const bool leaving = escaping || sim.G.state == GS::Won;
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
        work->ringT -= dt;
        if (work->ringT <= 0) {
            work->ringT = escaping ? 0.45f : 1.4f;
            sim.fx.Ring(PortalPos, 2.2f * PortalR, PortalPale());
        }
        PortalRise(escaping ? 4 : 2);
    }

    if (sim.G.state == GS::Play && sim.M.alive && M3::GroundDistance(sim.M.pos, PortalPos) < 0.9f * PortalR)
        BeginEscape();
    if (sim.G.state == GS::Escape) UpdateEscape(dt);
    sim.sound.LiftSound(sim.G.state == GS::Escape && !kaijuGone && escapeT > 0.6f, Share(escapeT - ESC_LIFT0, 3.35f),
                        dt);
}

bool Portal::PortalLight(Vec4& pos, Vec4& col) const {
    if ((!PortalOpen && dropT < 0) || portalOpenAmt < 0.01f) return false;
    pos = {PortalPos.x, 7, PortalPos.z, 70};
    const float strength = portalOpenAmt * 90 * (sim.G.state == GS::Escape ? 1.6f : 1);
    col = Col::V4(Col::Mul(PortalCol(), strength), 1.6f);
    return true;
}

// --- The escape -----------------------------------------------------------------------------------------------------

void Portal::BeginEscape() {
    escapeT = 0;
    sim.G.state = GS::Escape;
    kaijuGone = false;
    work->lifted = false;
    work->escFrom = sim.M.pos;
    work->escAir = sim.M.airY;
    sim.goals.EscapeAt = sim.G.t;
    sim.M.breath = false;
    sim.M.speed = 0;
    sim.M.act = sim.M.queued = Act::None;
    sim.fx.HideBeam(true);
    sim.input.touchBreath = false;
    sim.input.touchX = sim.input.touchY = 0;
    sim.G.slow = sim.G.stop = 0;
    sim.sound.Sfx("roar", 0.8f, PortalPos);
    sim.sound.Sfx("bigboom", 0.7f, PortalPos);
    sim.G.trauma = std::min(1.0f, sim.G.trauma + 0.3f);
    Haptics::Impact(0.7f);
}

void Portal::UpdateEscape(float dt) {
    const float before = escapeT;
    const float t = escapeT += dt;
    const auto passes = [&](float moment) { return before < moment && t >= moment; };
    if (passes(ESC_LIFT0) && SimSound::SfxSet == 0) sim.sound.Sfx("liftrise", 1);
    constexpr float SWALLOW = ESC_GONE - ESC_SWALLOW;
    if (passes(ESC_SWALLOW)) sim.sound.SfxAt("vanish", SWALLOW, 1);

    // To the middle, up the column, and into the vortex.
    const float pull = Ease::InOutS(Share(t, 0.9f));
    sim.M.pos.x = M3::Lerp(work->escFrom.x, PortalPos.x, pull);
    sim.M.pos.z = M3::Lerp(work->escFrom.z, PortalPos.z, pull);
    const float lift = Ease::InOutS(Share(t - ESC_LIFT0, ESC_LIFT));
    const float gone = Share(t - ESC_SWALLOW, SWALLOW);
    const float size = std::max(0.02f, 1 - Ease::InC(gone));
    const float ground = W::GroundY(sim.M.pos.x, sim.M.pos.z);
    const float middle = ground + lift * (VORTEX_H - 36 * sim.M.S - ground) + 18 * sim.M.S;
    sim.M.y = M3::Lerp(middle, VORTEX_H, Ease::InOutS(gone)) - 18 * sim.M.S * size + (1 - pull) * work->escAir;
    sim.M.heading = M3::WrapA(sim.M.heading + (0.25f + 3.2f * lift * lift + 6 * gone) * dt);
    if (!kaijuGone) {
        if (sim.kaiju.monster) sim.kaiju.monster->SetLocalScale(sim.M.S * size);
        if (t >= ESC_GONE) Vanish();
    }
    if (t > ESC_LIFT0 && t < ESC_GONE) Suck(dt);
    if (t >= ESC_END) Victory();
}

void Portal::Vanish() {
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
        sim.fx.fire->Spawn(at, v, size, life, color, {.grow = grow, .alpha = 0.9f, .drag = 1.4f});
    }
    sim.fx.Ring(at, 60, PortalPale());
    sim.sound.Sfx("bigboom", 0.6f);
    sim.G.trauma = std::min(1.0f, sim.G.trauma + 0.5f);
    Haptics::Impact(0.9f);
}

// What lies around the portal swirls up with the kaiju.
void Portal::Suck(float dt) {
    const float reach = PortalR + 3;
    constexpr float LIFT = 27.8f;
    const auto offset = [&](const Vec3& p) { return Vec2(p.x - PortalPos.x, p.z - PortalPos.z); };

    for (Frag* f : sim.wreck.fragPool->frags) {
        const Vec2 d = offset(f->pos);
        if (f->dead || glm::length(d) > reach) continue;
        if (f->rest) WakeFrag(*f, {-0.3f * d.y, 4 + 6 * R::Value(), 0.3f * d.x}, 1.5f);
        f->vel += Vec3(-0.6f * d.y - 0.4f * d.x, LIFT, 0.6f * d.x - 0.4f * d.y) * dt;
    }
    Wreck::ChunkList moving(sim.wreck.lists);
    moving = sim.wreck.dynList;  // who is freed may free others
    for (Chunk* c : moving) {
        const Vec2 d = offset(c->pos);
        if (!c->body || glm::length(d) > reach) continue;
        if (c->anchored) sim.wreck.Unanchor(c);
        RigidBody& body = *c->body->rb;
        body.SetVelocity(body.Velocity() + Vec3(-0.25f * d.y - 0.15f * d.x, LIFT, 0.25f * d.x - 0.15f * d.y) * dt);
    }
    if (!std::exchange(work->lifted, true)) {
        sim.props.PropsNear(PortalPos, reach, [&](Prop* p) {
            const float vx = -4 + 8 * R::Value();
            const float vy = 16 + 10 * R::Value();
            const float vz = -4 + 8 * R::Value();
            sim.props.PropFling(p, vx, vy, vz, 3);
        });
    }
    if (!R::Chance(0.6f)) return;
    const float a = M3::TAU * R::Value();
    const float r = (0.3f + 0.7f * R::Value()) * PortalR;
    const float rise = 8 + 8 * R::Value();
    const float size = 2 + 2 * R::Value();
    const float life = 2 + 1.5f * R::Value();
    sim.fx.DustPuff(PortalPos.x + r * std::cos(a), 1, PortalPos.z + r * std::sin(a), -6 * std::sin(a), rise,
                    6 * std::cos(a), size, life, C::dust, 1);
}

void Portal::Victory() {
    sim.G.state = GS::Won;
    sim.G.overAt = static_cast<float>(Clock::Real());
    const int pick = Level::CityIndex;
    const float m = Sim::VantOf(sim.G.damage);
    VictoryStars = sim.goals.RunStars();
    VictoryPrevStars = Progress::StarMask(pick);
    const SkinDef* prize =
        pick >= 0 && !Progress::IsEndless(pick) ? Skins::ForRegion(Progress::RegionOf(pick)) : nullptr;
    const bool locked = prize && !Skins::Unlocked(prize);
    const bool beaten = Progress::Beaten(pick);

    VictoryBest = Progress::Record(pick, m);
    VictoryOpened = Progress::Win(pick, VictoryStars);
    const int stars = Progress::Count(VictoryStars);
    sim.goals.CoinsForWin(stars, !beaten);
    sim.goals.EconomyLevelWon(stars);
    if (locked && Skins::Unlocked(prize)) VictorySkin = prize;
    sim.G.best = std::max(sim.G.best, m);
    Telemetry::LevelEnd(sim.city.def, sim.run, "won", m, stars, sim.G.t, sim.G.kills, sim.goals.revived, sim.M.hp / 100,
                        -1, false);
    Difficulty::Won(sim.city.def, sim.M.hp / 100, sim.goals.revived);
    Review::Won(sim.goals.revived);
    sim.OnVictory();
}

}  // namespace vantorel
