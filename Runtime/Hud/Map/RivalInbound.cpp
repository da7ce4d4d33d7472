#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static float FaceTo(const Vec3& a, const Vec3& b) { return std::atan2(b.x - a.x, b.z - a.z); }

static const SkinDef& SkinOf(const DuelRec* run) {
    const SkinDef* skin = run ? Skins::Find(run->skin) : nullptr;
    if (!skin) skin = Skins::Find("caldera");
    return skin ? *skin : Skins::Worn();
}

// Beside the player's kaiju, where that is dry.
void RivalShow::ChoosePlaces(const MapWorld& world) {
    auto deep = [&](const Vec3& at) { return world.SeaDepth(at) > 0.05f; };
    const Vec3 right = me + Vec3(4.6f, 0, 0.9f), left = me + Vec3(-4.6f, 0, 0.9f);
    land = deep(right) && !deep(left) ? left : right;
    from = land + Vec3(land.x > me.x ? 17 : -17, 0, 12);
    focus = (me + land) / 2.0f + Vec3(0, 0, 0.5f);
}

// Beats --------------------------------------------------------------------------------------------------------------

MapWorld& RivalShow::World() { return *hud.map.world; }
MapKaiju& RivalShow::Mine() { return *World().kaiju; }
MapKaiju& RivalShow::Theirs() { return *World().rival; }

// True once, as soon as its time has come.
bool RivalShow::Once(Beat which, float at) {
    if ((beat & which) || t < at) return false;
    beat |= which;
    return true;
}

void RivalShow::Sound(const char* name, float volume) { sim.sound.Sfx(name, volume); }

void RivalShow::Shake(float k, float haptic) {
    shakeT = hud.uiNow;
    shakeK = k;
    Haptics::Impact(haptic);
}

void RivalShow::Come() {
    if (Once(B_SIREN, 0.05f)) Sound("siren", 0.5f);
    if (Once(B_LEAP, LEAP)) {
        Theirs().Settle();
        Theirs().pos = from;
        Theirs().wade = 0;
        Theirs().Show(true);
        Theirs().Leap(land, LAND - LEAP, 7.5f, FaceTo(land, me));
        Sound("whoosh", 0.55f);
    }
    if (Once(B_LAND, LAND)) {
        World().DustCloud(land + Vec3(0, 0.1f, 0), 2.8f, t + clock0, 8);
        Sound("bigboom", 0.85f);
        Sound("stomphit", 0.7f);
        Shake(1, 1);
        flashT = hud.uiNow;
    }
}

void RivalShow::Roar() {
    if (Once(B_ROAR, ROAR)) {
        Theirs().Roar();
        Sound("roar", 0.8f);
        Sound("growl", 0.45f);
        Shake(0.45f, 0.5f);
    }
    if (Once(B_TURN, TURN)) {
        turnFrom = Mine().heading;
        turnTo = FaceTo(me, land);
    }
    if (Once(B_ROAR2, ROAR2)) {
        Mine().Roar();
        Sound("roar", 0.7f);
        Shake(0.55f, 0.6f);
    }
}

void RivalShow::Announce() {
    if (Once(B_SLAM, SLAM)) {
        Sound("conquer", 0.9f);
        Sound("bigboom", 0.45f);
        Shake(0.7f, 0.8f);
        hud.mapFx.Burst(*ui.safe, *ui.title, 3.6f, Ink, 0.55f);
    }
    if (Once(B_STAMP, STAMP)) {
        Sound("stomphit", 0.55f);
        Haptics::Impact(0.5f);
        hud.mapFx.Burst(*ui.safe, *ui.stamp, 2.4f, Breath, 0.45f);
    }
    if (Once(B_CARD, CARD)) {
        card = true;
        speed = 1;
        Sound("namecard", 0.6f);
    }
}

void RivalShow::Turn() {
    const float since = t - TURN;
    if (!(beat & B_TURN) || since < 0 || since >= 0.4f) return;
    Mine().Face(turnFrom + M3::WrapA(turnTo - turnFrom) * Ease::InOutS(M3::Clamp01(since / 0.32f)));
}

void RivalShow::LeadCamera() {
    const bool title = t >= SLAM;
    World().focusZoom = title ? 0.19f : t >= 1.75f ? 0.13f : 0.3f;
    World().focus = focus - Vec3(0, 0, title ? 3.4f : 0);  // below the title
    World().camRate = title ? 1.6f : t >= LAND ? 3.2f : 2.2f;
}

// What the player does -----------------------------------------------------------------------------------------------

void RivalShow::NoteChoice(const char* choice) const {
    Store::SetInt(K_CHOSEN, 1);
    Store::Save();
    Telemetry::Event(
        "duel_unlock_show",
        {{"choice", std::string(choice)}, {"campaign_level", Progress::WonCount()}, {"seconds", M3::RoundEven(t)}});
}

// To the card, with both in their places and none of the noise.
void RivalShow::Skip() {
    if (card) return;
    Theirs().Settle();
    Theirs().pos = land;
    Theirs().wade = 0;
    Theirs().Face(FaceTo(land, me));
    Theirs().Show(true);
    Mine().Settle();
    Mine().Face(FaceTo(me, land));
    beat |= B_CARD - 1;
    speed = 1;
    t = std::max(t, CARD);
}

// The first tap hurries it, the second one skips.
void RivalShow::Tap() {
    if (!on || card) return;
    if (speed >= 2) return Skip();
    speed = 3;
}

void RivalShow::Later() {
    if (!on || leaveT >= 0) return;
    NoteChoice("later");
    speed = 1;
    leaveT = t;
    card = true;
    Theirs().Leap(from, LEAVE, 6);
    Sound("whoosh", 0.4f);
}

void RivalShow::Accept() {
    if (!on || !card || leaveT >= 0) return;
    NoteChoice("duel");
    const RunRef rival = this->rival;
    hud.Leave(Menu::Map);
    DuelWays::ToDuel(rival);
}

void RivalShow::Press() {
    if (card)
        Accept();
    else
        Tap();
}

void RivalShow::Back() {
    if (card)
        Later();
    else
        Skip();
}

// The show -----------------------------------------------------------------------------------------------------------

bool RivalShow::Pending() { return Duel::Open() && Store::Int(K_CHOSEN) == 0 && Duel::Played() == 0; }

void RivalShow::Begin() {
    MapScreen& m = hud.map;
    if (on || hud.mapShow.on || !m.world || !hud.At(Menu::Map)) return;
    if (!ui.root) Build();
    static_cast<RivalStory&>(*this) = {};
    MapWorld& world = *m.world;
    rival = Duel::RivalForShow();
    clock0 = world.showT;
    world.PlaceKaiju();
    me = world.kaiju->pos;
    ChoosePlaces(world);
    world.Rival(SkinOf(rival.get())).Show(false);

    world.hold = world.driven = true;
    m.town.on = m.town.goalsOn = false;
    m.reviewAt = -1;
    if (hud.mapFx.toast) hud.mapFx.toast->active = false;
    FillTexts();
    Lay(hud.Portrait());
    ui.root->active = true;
    ui.root->SetLast();
    on = true;
    LeadCamera();
    Animate();
    hud.map.Refresh();
}

void RivalShow::Update() {
    if (!on) return;
    const float dt = speed * hud.showDt;
    t += dt;
    World().ShowClock(t + clock0);
    Come();
    Roar();
    Announce();
    Turn();
    const auto now = static_cast<float>(Clock::Real());
    Mine().Update(dt, now);
    Theirs().Update(dt, now);
    LeadCamera();
    Animate();
    if (leaveT >= 0 && t - leaveT >= LEAVE) End(true);
}

void RivalShow::ShakeCamera() {
    if (!on) return;
    const float s = hud.uiNow - shakeT;
    if (s < 0 || s > 0.6f) return;
    Node& cam = hud.map.world->cam->GetNode();
    const float b = 0.35f * shakeK * std::exp(-7 * s);
    cam.SetPosition(cam.Position() + cam.Right() * (b * std::sin(71 * s)) + cam.Up() * (0.7f * b * std::cos(53 * s)));
}

void RivalShow::End(bool toTown) {
    if (!on) return;
    on = false;
    ui.root->active = false;
    hud.mapFx.Clear();
    hud.map.GiveBack();
    if (!toTown || !hud.At(Menu::Map)) return;
    hud.map.ShowTown(hud.map.selected);
    hud.map.reviewAt = hud.uiNow + 1.5f;
}

}  // namespace vantorel
