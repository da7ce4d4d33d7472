#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

using K = HudKit;
using RS = RivalShow;

float FaceTo(const Vec3& a, const Vec3& b) { return std::atan2(b.x - a.x, b.z - a.z); }

// As strong as the one that the game would choose, but in another skin than the player's.
RunRef RivalForShow() {
    const std::vector<RunRef> pool = Duel::Bundled();
    const RunRef picked = Duel::PickRival(pool);
    const std::string& worn = Skins::Worn().id;
    if (!picked || picked->skin != worn) return picked;
    const int league = Duel::LeagueOfRun(picked.get());
    RunRef best = picked;
    float nearest = 1;
    for (const RunRef& run : pool) {
        if (run->skin == worn || !Duel::SameRules(run.get()) || Duel::LeagueOfRun(run.get()) != league) continue;
        const float d = Duel::AdjVant(run.get()) - Duel::AdjVant(picked.get());
        if (std::abs(run->Power() - picked->Power()) > 2 || d < -0.3f || d > 0.05f || std::abs(d) >= nearest) continue;
        best = run;
        nearest = std::abs(d);
    }
    return best;
}

const SkinDef& SkinOf(const DuelRec* run) {
    const SkinDef* skin = run ? Skins::Find(run->skin) : nullptr;
    if (!skin) skin = Skins::Find("caldera");
    return skin ? *skin : Skins::Worn();
}

// Beside the player's kaiju, where that is dry.
void ChoosePlaces(RivalShow& s, const MapWorld& world) {
    auto deep = [&](const Vec3& at) { return world.SeaDepth(at) > 0.05f; };
    const Vec3 right = s.me + Vec3(4.6f, 0, 0.9f), left = s.me + Vec3(-4.6f, 0, 0.9f);
    s.land = deep(right) && !deep(left) ? left : right;
    s.from = s.land + Vec3(s.land.x > s.me.x ? 17 : -17, 0, 12);
    s.focus = (s.me + s.land) / 2.0f + Vec3(0, 0, 0.5f);
}

// Beats --------------------------------------------------------------------------------------------------------------

struct Stage {
    explicit Stage(Hud& hud)
        : hud(hud), s(*hud.rivalShow), world(*hud.map->map3d), me(*world.kaiju), rival(*world.rival) {}

    bool Beat(RS::Beat which, float at) const {
        if ((s.beat & which) || s.t < at) return false;
        s.beat |= which;
        return true;
    }
    void Sound(const char* name, float volume) const { hud.sim.sound.Sfx(name, volume); }
    void Shake(float k, float haptic) const {
        s.rsShakeT = hud.uiNow;
        s.rsShakeK = k;
        Haptics::Impact(haptic);
    }

    Hud& hud;
    RivalShow& s;
    MapWorld& world;
    MapKaiju &me, &rival;
};

void Come(const Stage& on) {
    RivalShow& s = on.s;
    if (on.Beat(RS::RB_SIREN, 0.05f)) on.Sound("siren", 0.5f);
    if (on.Beat(RS::RB_LEAP, RS::RS_LEAP)) {
        on.rival.Settle();
        on.rival.pos = s.from;
        on.rival.wade = 0;
        on.rival.Show(true);
        on.rival.Leap(s.land, RS::RS_LAND - RS::RS_LEAP, 7.5f, FaceTo(s.land, s.me));
        on.Sound("whoosh", 0.55f);
    }
    if (on.Beat(RS::RB_LAND, RS::RS_LAND)) {
        on.world.DustCloud(s.land + Vec3(0, 0.1f, 0), 2.8f, s.t + s.clock0, 8);
        on.Sound("bigboom", 0.85f);
        on.Sound("stomphit", 0.7f);
        on.Shake(1, 1);
        s.rsFlashT = on.hud.uiNow;
    }
}

void Roar(const Stage& on) {
    RivalShow& s = on.s;
    if (on.Beat(RS::RB_ROAR, RS::RS_ROAR)) {
        on.rival.Roar();
        on.Sound("roar", 0.8f);
        on.Sound("growl", 0.45f);
        on.Shake(0.45f, 0.5f);
    }
    if (on.Beat(RS::RB_TURN, RS::RS_TURN)) {
        s.turnFrom = on.me.heading;
        s.turnTo = FaceTo(s.me, s.land);
    }
    if (on.Beat(RS::RB_ROAR2, RS::RS_ROAR2)) {
        on.me.Roar();
        on.Sound("roar", 0.7f);
        on.Shake(0.55f, 0.6f);
    }
}

void Announce(const Stage& on) {
    RivalShow& s = on.s;
    if (on.Beat(RS::RB_SLAM, RS::RS_SLAM)) {
        on.Sound("conquer", 0.9f);
        on.Sound("bigboom", 0.45f);
        on.Shake(0.7f, 0.8f);
        Burst(on.hud, *s.ui.rsSafe, *s.ui.title, 3.6f, K::Ink, 0.55f);
    }
    if (on.Beat(RS::RB_STAMP, RS::RS_STAMP)) {
        on.Sound("stomphit", 0.55f);
        Haptics::Impact(0.5f);
        Burst(on.hud, *s.ui.rsSafe, *s.ui.stamp, 2.4f, K::Breath, 0.45f);
    }
    if (on.Beat(RS::RB_CARD, RS::RS_CARD)) {
        s.card = true;
        s.speed = 1;
        on.Sound("namecard", 0.6f);
    }
}

void Turn(const Stage& on) {
    const RivalShow& s = on.s;
    const float since = s.t - RS::RS_TURN;
    if (!(s.beat & RS::RB_TURN) || since < 0 || since >= 0.4f) return;
    on.me.Face(s.turnFrom + M3::WrapA(s.turnTo - s.turnFrom) * Ease::InOutS(M3::Clamp01(since / 0.32f)));
}

void LeadCamera(const Stage& on) {
    const float t = on.s.t;
    const bool title = t >= RS::RS_SLAM;
    on.world.focusZoom = title ? 0.19f : t >= 1.75f ? 0.13f : 0.3f;
    on.world.focus = on.s.focus - Vec3(0, 0, title ? 3.4f : 0);  // below the title
    on.world.camRate = title ? 1.6f : t >= RS::RS_LAND ? 3.2f : 2.2f;
}

// What the player does -----------------------------------------------------------------------------------------------

void NoteRivalShow(const RivalShow& s, const char* choice) {
    Store::SetInt(RS::K_RIVALSHOW, 1);
    Store::Save();
    Telemetry::Event(
        "duel_unlock_show",
        {{"choice", std::string(choice)}, {"campaign_level", Progress::WonCount()}, {"seconds", M3::RoundEven(s.t)}});
}

// To the card, with both in their places and none of the noise.
void RivalSkip(Hud& hud) {
    const Stage on(hud);
    RivalShow& s = on.s;
    if (s.card) return;
    on.rival.Settle();
    on.rival.pos = s.land;
    on.rival.wade = 0;
    on.rival.Face(FaceTo(s.land, s.me));
    on.rival.Show(true);
    on.me.Settle();
    on.me.Face(FaceTo(s.me, s.land));
    s.beat |= RS::RB_CARD - 1;
    s.speed = 1;
    s.t = std::max(s.t, RS::RS_CARD);
}

}  // namespace

// The first tap hurries it, the second one skips.
void RivalTap(Hud& hud) {
    RivalShow& s = *hud.rivalShow;
    if (!hud.rshowOn || s.card) return;
    if (s.speed >= 2) return RivalSkip(hud);
    s.speed = 3;
}

void RivalLater(Hud& hud) {
    if (!hud.rshowOn || hud.rivalShow->leaveT >= 0) return;
    const Stage on(hud);
    RivalShow& s = on.s;
    NoteRivalShow(s, "later");
    s.speed = 1;
    s.leaveT = s.t;
    s.card = true;
    on.rival.Leap(s.from, RS::RS_LEAVE, 6);
    on.Sound("whoosh", 0.4f);
}

void RivalDuel(Hud& hud) {
    const RivalShow& s = *hud.rivalShow;
    if (!hud.rshowOn || !s.card || s.leaveT >= 0) return;
    NoteRivalShow(s, "duel");
    const RunRef rival = s.rival;
    hud.CloseMap();
    Hud::MapDuel(rival);
}

void RivalEnter(Hud& hud) {
    if (hud.rivalShow->card)
        RivalDuel(hud);
    else
        RivalTap(hud);
}

void Hud::RivalBack() {
    if (rivalShow->card)
        RivalLater(*this);
    else
        RivalSkip(*this);
}

// The show -----------------------------------------------------------------------------------------------------------

bool Hud::DuelUnlockPending() { return Duel::Open() && Store::Int(RivalShow::K_RIVALSHOW) == 0 && Duel::Played() == 0; }

void Hud::BeginRivalShow() {
    MapScreen& m = *map;
    if (rshowOn || showOn || !m.map3d || !mapOpen) return;
    if (!rivalShow) BuildRivalShow(*this);
    RivalShow& s = *rivalShow = {.ui = rivalShow->ui};
    MapWorld& world = *m.map3d;
    s.rival = RivalForShow();
    s.clock0 = world.showT;
    world.PlaceKaiju();
    s.me = world.kaiju->pos;
    ChoosePlaces(s, world);
    world.Rival(SkinOf(s.rival.get())).Show(false);

    world.hold = world.driven = true;
    m.popOpen = m.popGoalsOn = false;
    m.reviewAt = -1;
    if (m.toast) m.toast->active = false;
    FillRivalTexts(*this);
    RivalLayout(s.ui, Portrait());
    s.ui.rsRoot->active = true;
    s.ui.rsRoot->SetLast();
    rshowOn = true;
    LeadCamera(Stage(*this));
    AnimateRivalOverlay(*this);
    RefreshMap();
}

void Hud::UpdateRivalShow() {
    if (!rshowOn) return;
    const Stage on(*this);
    RivalShow& s = on.s;
    const float dt = s.speed * showDt;
    s.t += dt;
    on.world.ShowClock(s.t + s.clock0);
    Come(on);
    Roar(on);
    Announce(on);
    Turn(on);
    const auto now = static_cast<float>(Clock::Real());
    on.me.Update(dt, now);
    on.rival.Update(dt, now);
    LeadCamera(on);
    AnimateRivalOverlay(*this);
    if (s.leaveT >= 0 && s.t - s.leaveT >= RivalShow::RS_LEAVE) EndRivalShow(true);
}

void Hud::RivalShakeCam() {
    if (!rshowOn) return;
    const float s = uiNow - rivalShow->rsShakeT;
    if (s < 0 || s > 0.6f) return;
    Node& cam = map->map3d->cam->GetNode();
    const float b = 0.35f * rivalShow->rsShakeK * std::exp(-7 * s);
    cam.SetPosition(cam.Position() + cam.Right() * (b * std::sin(71 * s)) + cam.Up() * (0.7f * b * std::cos(53 * s)));
}

void Hud::EndRivalShow(bool toTown) {
    if (!rshowOn) return;
    rshowOn = false;
    rivalShow->ui.rsRoot->active = false;
    ClearFx(*this);
    FreeMap(*this);
    if (!toTown || !mapOpen) return;
    ShowTown(*this, map->mapSel);
    map->reviewAt = uiNow + 1.5f;
}

}  // namespace vantorel
