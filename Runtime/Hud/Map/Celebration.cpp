#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

ShowTimes::ShowTimes(const Story& story) {
    const bool wreck = story.walk >= 0;
    walk0 = wreck ? 0.55f : 0.25f;
    walkEnd = wreck ? walk0 + story.walk : walk0;
    pull = walkEnd + (wreck ? 0.4f : 0.05f);
    star0 = pull + 0.5f;
    starsEnd = story.stars > 0 ? star0 + static_cast<float>(story.stars - 1) * StarGap + StarFly : pull + 0.3f;
    end = starsEnd + 0.25f;
    if (story.next) {
        route0 = end;
        leap0 = route0 + 0.5f;
        land = leap0 + 0.85f;
        end = land + 0.6f;
    } else if (story.home) {
        leap0 = end;
        land = leap0 + 0.85f;
        end = land + 0.4f;
    }
    if (!story.conquered) return;
    region0 = end;
    dive = region0 + 1.3f;
    fly = dive + 0.75f;
    end = region0 + 2.6f;
    if (!story.nextRegion) return;
    ashore = fly + 1.7f;
    land2 = ashore + 0.35f + 0.8f;
    end = land2 + 0.6f;
}

namespace {

using K = HudKit;

// What every step works with.
struct Stage {
    explicit Stage(Hud& hud) : hud(hud), s(*hud.show), m(*hud.map), world(*m.map3d), kaiju(*world.kaiju) {}

    // True once, as soon as its time has come.
    bool Beat(MapShow::Beat which, float at) const {
        if ((s.beat & which) || s.t < at) return false;
        s.beat |= which;
        return true;
    }
    float MapClock() const { return s.t - s.at.walk0; }
    void Look(const Vec3& focus, float zoom, float rate) const {
        world.hold = true;
        world.focus = focus;
        world.focusZoom = zoom;
        world.camRate = rate;
    }
    void LookAtIsle() const {
        const MapIsle& isle = MapWorld::Isles()[m.mapPage];
        // An upright screen shows only a part of it.
        Look({world.Portrait() ? s.mid.x : isle.MidX(), 0, isle.MidZ() + 3}, 1, 1.9f);
    }
    void FollowKaiju() const { world.focus = s.mid + 0.45f * (kaiju.pos - s.mid); }

    Hud& hud;
    MapShow& s;
    MapScreen& m;
    MapWorld& world;
    MapKaiju& kaiju;
};

// Of a town.
Vec3 Middle(int pick) {
    const Vec2 at = MapWorld::SlotOf(pick)->ToW(0, 0);
    return {at.x, 0, at.y};
}

// The beginning ------------------------------------------------------------------------------------------------------

void BuildWidgets(Hud& hud) {
    hud.show = std::make_shared<MapShow>();
    MapShow& s = *hud.show;
    s.taps = &Rect::Make("show taps", *hud.map->mapCard);
    s.taps->Stretch();
    K::Img(*s.taps, nullptr, K::White, false, true);
    s.taps->MakeButton([&hud] { hud.EndShow(); }).tints = false;
    s.taps->active = false;
    Rect& hint = Rect::Make("hint", *s.taps).Place(K::BC, K::BC, {0, 30}, {240, 14});
    K::Txt(hint, hud.fType, 9, K::Ink, L::T("Tap to skip"), Align::Bottom, 6, true).material =
        K::Underlay(hud.fType, {0, 0, 0, 0.75f}, 0.8f, -0.5f);
    s.hint = &hint;
    for (Rect*& star : s.flyStar) {
        star = &Rect::Make("star", *hud.map->pinsRT).Place(K::MID, K::MID, {0, 0}, {54, 54});
        K::Img(*star, K::starOn, K::Glint);
        star->active = false;
    }
}

// What it opened, and where the kaiju goes.
void ReadVictory(MapShow& s) {
    const int region = Progress::RegionOf(s.c.pick);
    const int before = Progress::StarMask(s.c.pick) & ~s.c.newMask;
    s.conquered = s.c.pick == City::Regions()[region].Capital() && before == 0;
    s.daily = s.conquered && Progress::DailyOpensAfter(region) == s.c.pick &&
              Progress::IsUnlocked(Progress::EndlessOf(region));
    if (s.c.opened >= 0 && !Progress::IsEndless(s.c.opened)) {
        if (Progress::RegionOf(s.c.opened) == region)
            s.next = s.c.opened;
        else if (s.conquered)
            s.nextRegion = s.c.opened;
    }
    const int frontier = Progress::Frontier();
    const bool here = frontier >= 0 && !Progress::IsEndless(frontier) && Progress::RegionOf(frontier) == region;
    if (s.next < 0 && !s.conquered && here && frontier != s.c.pick) s.home = frontier;
    for (int i = 0; i < 3; ++i)
        if (s.c.newMask >> i & 1) s.stars.push_back(i);
}

// The map shows the campaign as it was before.
void Untell(const MapShow& s, MapScreen::Told& told) {
    told = {.pick = s.c.pick,
            .mask = Progress::StarMask(s.c.pick) & ~s.c.newMask,
            .unlanded = static_cast<int>(s.stars.size())};
    for (const int pick : {s.next, s.nextRegion, s.daily ? Progress::EndlessOf(Progress::RegionOf(s.c.pick)) : -1})
        if (pick >= 0) told.shut.push_back(pick);
}

void PlaceKaiju(const Stage& on) {
    on.kaiju.Settle();
    if (on.s.o && on.s.o->walk.size() >= 2) {
        const Vec3 &from = on.s.o->walk[0], &to = on.s.o->walk[1];
        on.kaiju.pos = from;
        on.kaiju.wade = on.world.SeaDepth(from);
        on.kaiju.heading = std::atan2(to.x - from.x, to.z - from.z);
    } else {
        on.kaiju.pos = MapWorld::Gate(on.s.c.pick);
        on.kaiju.wade = 0;
    }
    on.kaiju.Show(true);
}

// The town -----------------------------------------------------------------------------------------------------------

void Walk(const Stage& on) {
    const MapShow& s = on.s;
    if (s.t < s.at.walk0 || s.t > s.at.walkEnd + 0.05f || s.o->walk.empty()) return;
    const float u = M3::Clamp01((s.t - s.at.walk0) / std::max(s.at.walkEnd - s.at.walk0, 0.01f));
    on.kaiju.Step(MapGeo::On(s.o->walk, u * MapGeo::Length(s.o->walk)));
    on.kaiju.wade = on.world.SeaDepth(on.kaiju.pos);
}

void SoundFalls(const Stage& on) {
    MapShow& s = on.s;
    for (; s.burst < s.falls.size() && s.falls[s.burst].w <= on.MapClock(); ++s.burst) {
        const float size = s.falls[s.burst].z;
        if (size <= 0.9f) continue;
        on.hud.sim.sound.Sfx("crumble", std::clamp(0.18f + 0.12f * size, 0.2f, 0.45f));
        Haptics::Impact(0.15f);
    }
}

// Stars --------------------------------------------------------------------------------------------------------------

void Landed(const Stage& on, int slot) {
    MapScreen::Told& told = on.m.told;
    const bool first = told.mask == 0;
    told.mask |= 1 << slot;
    --told.unlanded;
    if (MapPin* pin = on.m.PinOf(told.pick)) {
        pin->starPopT[slot] = on.hud.uiNow;
        if (first) pin->popT = on.hud.uiNow;
        Burst(on.hud, *on.m.pinsRT, *pin->badge, first ? 2.6f : 1.6f, K::Glint, first ? 0.6f : 0.45f);
    }
    static constexpr std::array<const char*, 3> SOUNDS = {"star1", "star2", "star3"};
    on.hud.sim.sound.Sfx(SOUNDS[std::clamp(Progress::Count(told.mask), 1, 3) - 1], 0.8f);
    Haptics::Impact(0.35f + 0.1f * static_cast<float>(static_cast<int>(on.s.stars.size()) - told.unlanded));
    on.hud.RefreshMap();
}

// From the middle of the screen in a bow to its place on the pin. `u`: seconds since it left.
void FlyStar(const Stage& on, int j, float u) {
    const MapShow& s = on.s;
    const int slot = s.stars[j];
    Rect& star = *s.flyStar[j];
    const MapPin* pin = on.m.PinOf(s.c.pick);
    const bool landed = on.m.told.mask >> slot & 1, flies = u >= 0 && u < ShowTimes::StarFly && !landed && pin;
    if (flies && !star.active) {
        star.SetLast();
        on.hud.sim.sound.Sfx("whoosh", 0.18f);
    }
    star.active = flies;
    if (u >= ShowTimes::StarFly && !landed) Landed(on, slot);
    if (!flies) return;

    const Rect& layer = *on.m.pinsRT;
    const float b = M3::Clamp01(u / 0.16f), c = M3::Clamp01((u - 0.12f) / 0.38f), d = c * c * (3 - 2 * c);
    const float aside = static_cast<float>(j) - static_cast<float>(s.stars.size() - 1) / 2;
    const Vec2 from(70 * aside, 0.14f * layer.Size().y), to = layer.From(pin->stars[slot]->rect, Vec2(0));
    star.position = glm::mix(from, to, d) + Vec2(0, 46 * std::sin(M3::PI * d));
    star.size = Vec2((54 - 45 * d) * (b < 1 ? 1.15f * Ease::OutQ(b) : 1 + 0.15f * (1 - c)));
    star.degrees = 140 * (1 - d);
    star.graphic->color.a = std::min(1.0f, 1.5f * b);
}

// What opens ---------------------------------------------------------------------------------------------------------

void Land(const Stage& on) {
    on.world.DustCloud(on.kaiju.pos + Vec3(0, 0.1f, 0), 1.5f, on.MapClock(), 4);
    on.hud.sim.sound.Sfx("stomp", 0.5f);
    Haptics::Impact(0.5f);
}

void BreakLock(const Stage& on, int pick) {
    MapScreen& m = on.m;
    std::erase(m.told.shut, pick);
    if (Progress::IsEndless(pick)) {
        Debris(on.hud, *m.mapArea, *m.dailyLock, 1.4f);
        Burst(on.hud, *m.mapArea, m.dailyRing->rect, 2.2f, K::Glint, 0.5f);
        m.dailyPopT = on.hud.uiNow;
    } else if (MapPin* pin = m.PinOf(pick)) {
        Debris(on.hud, *m.pinsRT, *pin->lockIcon, 1);
        Burst(on.hud, *m.pinsRT, *pin->badge, 2.4f, K::Breath, 0.55f);
        pin->popT = on.hud.uiNow;
    }
    on.hud.sim.sound.Sfx("unlock", 0.85f);
    Haptics::Impact(0.7f);
    on.hud.RefreshMap();
}

void Shake(const Stage& on, int pick) {
    if (MapPin* pin = on.m.PinOf(pick)) pin->shakeT = on.hud.uiNow;
}

void GoHome(const Stage& on) {
    const MapShow& s = on.s;
    if (s.home < 0) return;
    if (on.Beat(MapShow::B_LEAP, s.at.leap0)) on.kaiju.Leap(MapWorld::Gate(s.home), s.at.land - s.at.leap0, 3);
    if (on.Beat(MapShow::B_BREAK, s.at.land)) {
        Land(on);
        on.kaiju.Face(MapWorld::GATE_FACING);
    }
}

void GoNext(const Stage& on) {
    const MapShow& s = on.s;
    const Vec3 gate = MapWorld::Gate(s.next);
    if (on.Beat(MapShow::B_ROUTE, s.at.route0)) {
        std::vector<Vec3> way = MapWorld::RoadTo(s.c.pick);
        way.push_back(gate);
        on.world.Route(way, on.MapClock(), 0.55f);
        on.hud.sim.sound.Sfx("route", 0.7f);
        if (on.world.Portrait())
            on.Look(glm::mix(s.mid, Middle(s.next), 0.75f), 0.9f, 2.2f);  // both pins
        else
            on.Look(s.mid + 0.6f * (gate - s.mid), 0.6f, 2.2f);
    }
    if (on.Beat(MapShow::B_LEAP, s.at.leap0)) {
        on.kaiju.Leap(gate, s.at.land - s.at.leap0, 3.4f);
        on.hud.sim.sound.Sfx("whoosh", 0.35f);
    }
    if (on.Beat(MapShow::B_SHAKE, s.at.land - 0.35f)) Shake(on, s.next);
    if (on.Beat(MapShow::B_BREAK, s.at.land)) {
        Land(on);
        BreakLock(on, s.next);
        on.world.routeOff = on.MapClock() + 0.4f;
        on.kaiju.Face(MapWorld::GATE_FACING);
    }
}

// A region is conquered ----------------------------------------------------------------------------------------------

void Splash(const Stage& on, const Vec3& at, float size, int puffs) {
    on.world.DustCloud(at + Vec3(0, 0.2f, 0), size, on.MapClock(), puffs);
}

void TurnToNextRegion(const Stage& on) {
    on.m.mapPage = Progress::RegionOf(on.s.nextRegion);
    on.world.SetPage(on.m.mapPage);
    const bool upright = on.world.Portrait();
    on.Look(upright ? Middle(on.s.nextRegion) : MapWorld::Gate(on.s.nextRegion) + Vec3(-6, 0, 2), upright ? 0.9f : 0.6f,
            1.6f);
    on.hud.RefreshMap();
}

void Conquer(const Stage& on) {
    const MapShow& s = on.s;
    if (on.Beat(MapShow::B_BANNER, s.at.region0)) {
        RegionBanner(on.hud, s.c.pick);
        s.taps->SetLast();
        on.hud.sim.sound.Sfx("conquer", 0.9f);
        Haptics::Impact(0.6f);
    }
    if (s.daily && on.Beat(MapShow::B_SHAKE2, s.at.region0 + 0.35f)) on.m.dailyShakeT = on.hud.uiNow;
    if (s.daily && on.Beat(MapShow::B_ENDLESS, s.at.region0 + 0.7f))
        BreakLock(on, Progress::EndlessOf(Progress::RegionOf(s.c.pick)));
    if (on.Beat(MapShow::B_DIVE, s.at.dive)) {
        on.kaiju.Leap(s.sea, 0.75f, 3);
        on.hud.sim.sound.Sfx("whoosh", 0.3f);
    }
    if (on.Beat(MapShow::B_FLY, s.at.fly)) {
        Splash(on, s.sea, 1.6f, 4);
        on.hud.sim.sound.Sfx("splash", 0.45f);
        on.kaiju.Show(false);
        if (s.nextRegion >= 0) TurnToNextRegion(on);
    }
}

void Arrive(const Stage& on) {
    const MapShow& s = on.s;
    if (on.Beat(MapShow::B_ASHORE, s.at.ashore)) {
        const MapSlot& slot = *MapWorld::SlotOf(s.nextRegion);
        on.kaiju.Settle();
        on.kaiju.pos = {MapIsle::X(slot.a + 3), 0, slot.Quay() + 5};
        on.kaiju.wade = on.world.SeaDepth(on.kaiju.pos);
        on.kaiju.heading = M3::PI;
        on.kaiju.Show(true);
        Splash(on, on.kaiju.pos, 1.3f, 3);
    }
    if (on.Beat(MapShow::B_LEAP2, s.at.ashore + 0.35f)) {
        on.kaiju.wade = 0;
        on.kaiju.Leap(MapWorld::Gate(s.nextRegion), 0.8f, 3);
    }
    if (on.Beat(MapShow::B_SHAKE3, s.at.land2 - 0.35f)) Shake(on, s.nextRegion);
    if (on.Beat(MapShow::B_BREAK2, s.at.land2)) {
        Land(on);
        BreakLock(on, s.nextRegion);
        on.kaiju.Face(MapWorld::GATE_FACING);
    }
}

// Beats that one slow frame passes come in their order.
void PlayBeats(const Stage& on) {
    const MapShow& s = on.s;
    for (int j = 0; j < static_cast<int>(s.stars.size()); ++j)
        FlyStar(on, j, s.t - (s.at.star0 + ShowTimes::StarGap * static_cast<float>(j)));
    if (s.next >= 0)
        GoNext(on);
    else
        GoHome(on);
    if (s.conquered) Conquer(on);
    if (s.nextRegion >= 0) Arrive(on);
}

}  // namespace

void Hud::BeginShow(const Celebration& c) {
    const MapSlot* slot = MapWorld::SlotOf(c.pick);
    if (!slot) return;
    if (!show) BuildWidgets(*this);
    MapShow& s = *show = {.taps = show->taps, .hint = show->hint, .flyStar = show->flyStar, .c = c};
    MapScreen& m = *map;
    m.mapPage = Progress::RegionOf(c.pick);
    m.mapSel = c.pick;
    m.popOpen = m.popGoalsOn = false;
    m.map3d->Show(true, m.mapPage, c.pick);
    const Stage on(*this);

    ReadVictory(s);
    Untell(s, m.told);
    s.o = m.map3d->BeginWreck(c.pick, c.from, c.to);
    if (s.o) {
        s.falls = s.o->bursts;
        std::ranges::stable_sort(s.falls, {}, [](const Vec4& fall) { return fall.w; });
    }
    s.at = ShowTimes({.walk = s.o ? s.o->walkSecs : -1,
                      .stars = static_cast<int>(s.stars.size()),
                      .next = s.next >= 0,
                      .home = s.home >= 0,
                      .conquered = s.conquered,
                      .nextRegion = s.nextRegion >= 0});
    s.mid = Middle(c.pick);
    s.sea = {s.mid.x + 2.5f, 0, slot->Quay() + 4.5f};

    PlaceKaiju(on);
    m.map3d->driven = true;
    on.LookAtIsle();
    if (s.o) {
        on.FollowKaiju();
        m.map3d->focusZoom = 0.2f;
    }
    m.map3d->camRate = 2.4f;
    m.pinsRT->alpha = m.mapSafe->alpha = s.o ? 0 : 1;
    s.hint->alpha = 0;
    s.taps->active = true;
    s.taps->SetLast();
    showOn = true;
    RefreshMap();
}

void Hud::UpdateShow() {
    if (!showOn) return;
    const Stage on(*this);
    MapShow& s = on.s;
    const float dt = showDt;
    const bool covered = dissolveStage != 0 && dissolveA >= 0.999f;  // by the last frame of the run
    if (!covered) s.t += dt;
    s.hint->position.y = Portrait() ? 96 : 30;  // above the daily city's panel
    s.hint->alpha = 0.85f * M3::Clamp01((s.t - 1) / 0.4f);
    on.world.ShowClock(on.MapClock());
    if (s.o) {
        Walk(on);
        SoundFalls(on);
        if (on.Beat(MapShow::B_ROAR, s.at.walkEnd)) {
            on.kaiju.Roar();
            sim.sound.Sfx("roar", 0.32f);
        }
    }
    on.kaiju.Update(dt, static_cast<float>(Clock::Real()));
    if (on.Beat(MapShow::B_PULL, s.at.pull))
        on.LookAtIsle();
    else if (s.o && s.t < s.at.pull)
        on.FollowKaiju();
    on.m.pinsRT->alpha = on.m.mapSafe->alpha = s.o ? M3::SmoothStep(s.at.pull - 0.1f, s.at.pull + 0.7f, s.t) : 1;
    PlayBeats(on);
    if (s.t >= s.at.end) EndShow();
}

void Hud::EndShow() {
    if (!showOn) return;
    showOn = false;
    MapScreen& m = *map;
    MapShow& s = *show;
    s.taps->active = false;
    for (Rect* star : s.flyStar) star->active = false;
    s.o.reset();
    m.told = {};
    ClearFx(*this);
    if (mapFx->banMap) mapFx->banMap->active = false;
    if (dissolveStage != 0) DropFrame(*this);

    int town = s.nextRegion >= 0 ? s.nextRegion : s.next >= 0 ? s.next : s.c.next;
    if (town < 0) town = PageTown(m.mapPage);
    FreeMap(*this);
    ShowTown(*this, town);
    m.reviewAt = uiNow + 1.2f;
    if (s.c.skin) SkinToast(*this, *s.c.skin);
    if (DuelUnlockPending()) BeginRivalShow();
}

}  // namespace vantorel
