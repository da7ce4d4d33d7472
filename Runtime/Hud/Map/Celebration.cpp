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
#include "Runtime/Hud/Map/RivalShow.h"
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
    starsEnd = story.stars > 0 ? star0 + static_cast<float>(story.stars - 1) * STAR_GAP + STAR_FLY : pull + 0.3f;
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

MapWorld& MapShow::World() { return *hud.map.world; }
MapKaiju& MapShow::Monster() { return *World().kaiju; }

// True once, as soon as its time has come.
bool MapShow::Once(Beat which, float when) {
    if ((beat & which) || t < when) return false;
    beat |= which;
    return true;
}

float MapShow::MapClock() { return t - at.walk0; }

void MapShow::Look(const Vec3& focus, float zoom, float rate) {
    MapWorld& world = World();
    world.hold = true;
    world.focus = focus;
    world.focusZoom = zoom;
    world.camRate = rate;
}

void MapShow::LookAtIsle() {
    const MapIsle& isle = MapWorld::Isles()[hud.map.page];
    // An upright screen shows only a part of it.
    Look({World().Portrait() ? mid.x : isle.MidX(), 0, isle.MidZ() + 3}, 1, 1.9f);
}

void MapShow::FollowKaiju() { World().focus = mid + 0.45f * (Monster().pos - mid); }

// Of a town.
static Vec3 Middle(int pick) {
    const Vec2 at = MapWorld::SlotOf(pick)->ToW(0, 0);
    return {at.x, 0, at.y};
}

// The beginning ------------------------------------------------------------------------------------------------------

void MapShow::Build() {
    taps = &Rect::Make("show taps", *hud.map.card);
    taps->Stretch();
    Img(*taps, nullptr, White, false, true);
    taps->MakeButton([this] { End(); }).tints = false;
    taps->active = false;
    hint = &Rect::Make("hint", *taps).Place(BC, BC, {0, 30}, {240, 14});
    Txt(*hint, hud.fType, 9, Ink, L::T("Tap to skip"), Align::Bottom, 6, true).material =
        Underlay(hud.fType, {0, 0, 0, 0.75f}, 0.8f, -0.5f);
    for (Rect*& star : flyStar) {
        star = &Rect::Make("star", *hud.map.pins.layer).Place(MID, MID, {0, 0}, {54, 54});
        Img(*star, starOn, Glint);
        star->active = false;
    }
}

// What it opened, and where the kaiju goes.
void MapShow::ReadVictory() {
    const int region = Progress::RegionOf(c.pick);
    const int before = Progress::StarMask(c.pick) & ~c.newMask;
    conquered = c.pick == City::Regions()[region].Capital() && before == 0;
    daily =
        conquered && Progress::DailyOpensAfter(region) == c.pick && Progress::IsUnlocked(Progress::EndlessOf(region));
    if (c.opened >= 0 && !Progress::IsEndless(c.opened)) {
        if (Progress::RegionOf(c.opened) == region)
            next = c.opened;
        else if (conquered)
            nextRegion = c.opened;
    }
    const int frontier = Progress::Frontier();
    const bool here = frontier >= 0 && !Progress::IsEndless(frontier) && Progress::RegionOf(frontier) == region;
    if (next < 0 && !conquered && here && frontier != c.pick) home = frontier;
    for (int i = 0; i < 3; ++i)
        if (c.newMask >> i & 1) stars.push_back(i);
}

// The map shows the campaign as it was before.
void MapShow::Untell() const {
    ToldCampaign& told = hud.map.told;
    told = {
        .pick = c.pick, .mask = Progress::StarMask(c.pick) & ~c.newMask, .unlanded = static_cast<int>(stars.size())};
    for (const int pick : {next, nextRegion, daily ? Progress::EndlessOf(Progress::RegionOf(c.pick)) : -1})
        if (pick >= 0) told.shut.push_back(pick);
}

void MapShow::PlaceKaiju() {
    Monster().Settle();
    if (o && o->walk.size() >= 2) {
        const Vec3 &from = o->walk[0], &to = o->walk[1];
        Monster().pos = from;
        Monster().wade = World().SeaDepth(from);
        Monster().heading = std::atan2(to.x - from.x, to.z - from.z);
    } else {
        Monster().pos = MapWorld::Gate(c.pick);
        Monster().wade = 0;
    }
    Monster().Show(true);
}

// The town -----------------------------------------------------------------------------------------------------------

void MapShow::Walk() {
    if (t < at.walk0 || t > at.walkEnd + 0.05f || o->walk.empty()) return;
    const float u = M3::Clamp01((t - at.walk0) / std::max(at.walkEnd - at.walk0, 0.01f));
    Monster().Step(MapGeo::On(o->walk, u * MapGeo::Length(o->walk)));
    Monster().wade = World().SeaDepth(Monster().pos);
}

void MapShow::SoundFalls() {
    for (; burst < falls.size() && falls[burst].w <= MapClock(); ++burst) {
        const float size = falls[burst].z;
        if (size <= 0.9f) continue;
        sim.sound.Sfx("crumble", std::clamp(0.18f + 0.12f * size, 0.2f, 0.45f));
        Haptics::Impact(0.15f);
    }
}

// Stars --------------------------------------------------------------------------------------------------------------

void MapShow::Landed(int slot) {
    ToldCampaign& told = hud.map.told;
    const bool first = told.mask == 0;
    told.mask |= 1 << slot;
    --told.unlanded;
    if (MapPin* pin = hud.map.pins.Of(told.pick)) {
        pin->starPopT[slot] = hud.uiNow;
        if (first) pin->popT = hud.uiNow;
        hud.mapFx.Burst(*hud.map.pins.layer, *pin->badge, first ? 2.6f : 1.6f, Glint, first ? 0.6f : 0.45f);
    }
    static constexpr std::array<const char*, 3> SOUNDS = {"star1", "star2", "star3"};
    sim.sound.Sfx(SOUNDS[std::clamp(Progress::Count(told.mask), 1, 3) - 1], 0.8f);
    Haptics::Impact(0.35f + 0.1f * static_cast<float>(static_cast<int>(stars.size()) - told.unlanded));
    hud.map.Refresh();
}

// From the middle of the screen in a bow to its place on the pin. `u`: seconds since it left.
void MapShow::FlyStar(int j, float u) {
    const int slot = stars[j];
    Rect& star = *flyStar[j];
    const MapPin* pin = hud.map.pins.Of(c.pick);
    const bool landed = hud.map.told.mask >> slot & 1, flies = u >= 0 && u < ShowTimes::STAR_FLY && !landed && pin;
    if (flies && !star.active) {
        star.SetLast();
        sim.sound.Sfx("whoosh", 0.18f);
    }
    star.active = flies;
    if (u >= ShowTimes::STAR_FLY && !landed) Landed(slot);
    if (!flies) return;

    const Rect& layer = *hud.map.pins.layer;
    const float b = M3::Clamp01(u / 0.16f), way = M3::Clamp01((u - 0.12f) / 0.38f), d = way * way * (3 - 2 * way);
    const float aside = static_cast<float>(j) - static_cast<float>(stars.size() - 1) / 2;
    const Vec2 from(70 * aside, 0.14f * layer.Size().y), to = layer.From(pin->stars[slot]->rect, Vec2(0));
    star.position = glm::mix(from, to, d) + Vec2(0, 46 * std::sin(M3::PI * d));
    star.size = Vec2((54 - 45 * d) * (b < 1 ? 1.15f * Ease::OutQ(b) : 1 + 0.15f * (1 - way)));
    star.degrees = 140 * (1 - d);
    star.graphic->color.a = std::min(1.0f, 1.5f * b);
}

// What opens ---------------------------------------------------------------------------------------------------------

void MapShow::Land() {
    World().DustCloud(Monster().pos + Vec3(0, 0.1f, 0), 1.5f, MapClock(), 4);
    sim.sound.Sfx("stomp", 0.5f);
    Haptics::Impact(0.5f);
}

void MapShow::BreakLock(int pick) {
    MapScreen& m = hud.map;
    std::erase(m.told.shut, pick);
    if (Progress::IsEndless(pick)) {
        hud.mapFx.Debris(*m.area, *m.daily.lock, 1.4f);
        hud.mapFx.Burst(*m.area, m.daily.ring->rect, 2.2f, Glint, 0.5f);
        m.daily.Pop();
    } else if (MapPin* pin = m.pins.Of(pick)) {
        hud.mapFx.Debris(*m.pins.layer, *pin->lockIcon, 1);
        hud.mapFx.Burst(*m.pins.layer, *pin->badge, 2.4f, Breath, 0.55f);
        pin->popT = hud.uiNow;
    }
    sim.sound.Sfx("unlock", 0.85f);
    Haptics::Impact(0.7f);
    hud.map.Refresh();
}

void MapShow::Shake(int pick) {
    if (MapPin* pin = hud.map.pins.Of(pick)) pin->shakeT = hud.uiNow;
}

void MapShow::GoHome() {
    if (home < 0) return;
    if (Once(B_LEAP, at.leap0)) Monster().Leap(MapWorld::Gate(home), at.land - at.leap0, 3);
    if (Once(B_BREAK, at.land)) {
        Land();
        Monster().Face(MapWorld::GATE_FACING);
    }
}

void MapShow::GoNext() {
    const Vec3 gate = MapWorld::Gate(next);
    if (Once(B_ROUTE, at.route0)) {
        std::vector<Vec3> way = MapWorld::RoadTo(c.pick);
        way.push_back(gate);
        World().Route(way, MapClock(), 0.55f);
        sim.sound.Sfx("route", 0.7f);
        if (World().Portrait())
            Look(glm::mix(mid, Middle(next), 0.75f), 0.9f, 2.2f);  // both pins
        else
            Look(mid + 0.6f * (gate - mid), 0.6f, 2.2f);
    }
    if (Once(B_LEAP, at.leap0)) {
        Monster().Leap(gate, at.land - at.leap0, 3.4f);
        sim.sound.Sfx("whoosh", 0.35f);
    }
    if (Once(B_SHAKE, at.land - 0.35f)) Shake(next);
    if (Once(B_BREAK, at.land)) {
        Land();
        BreakLock(next);
        World().routeOff = MapClock() + 0.4f;
        Monster().Face(MapWorld::GATE_FACING);
    }
}

// A region is conquered ----------------------------------------------------------------------------------------------

void MapShow::Splash(const Vec3& at, float size, int puffs) {
    World().DustCloud(at + Vec3(0, 0.2f, 0), size, MapClock(), puffs);
}

void MapShow::TurnToNextRegion() {
    hud.map.page = Progress::RegionOf(nextRegion);
    World().SetPage(hud.map.page);
    const bool upright = World().Portrait();
    Look(upright ? Middle(nextRegion) : MapWorld::Gate(nextRegion) + Vec3(-6, 0, 2), upright ? 0.9f : 0.6f, 1.6f);
    hud.map.Refresh();
}

void MapShow::Conquer() {
    if (Once(B_BANNER, at.region0)) {
        hud.mapFx.RegionBanner(c.pick);
        taps->SetLast();
        sim.sound.Sfx("conquer", 0.9f);
        Haptics::Impact(0.6f);
    }
    if (daily && Once(B_SHAKE2, at.region0 + 0.35f)) hud.map.daily.Shake();
    if (daily && Once(B_ENDLESS, at.region0 + 0.7f)) BreakLock(Progress::EndlessOf(Progress::RegionOf(c.pick)));
    if (Once(B_DIVE, at.dive)) {
        Monster().Leap(sea, 0.75f, 3);
        sim.sound.Sfx("whoosh", 0.3f);
    }
    if (Once(B_FLY, at.fly)) {
        Splash(sea, 1.6f, 4);
        sim.sound.Sfx("splash", 0.45f);
        Monster().Show(false);
        if (nextRegion >= 0) TurnToNextRegion();
    }
}

void MapShow::Arrive() {
    if (Once(B_ASHORE, at.ashore)) {
        const MapSlot& slot = *MapWorld::SlotOf(nextRegion);
        Monster().Settle();
        Monster().pos = {MapIsle::X(slot.a + 3), 0, slot.Quay() + 5};
        Monster().wade = World().SeaDepth(Monster().pos);
        Monster().heading = M3::PI;
        Monster().Show(true);
        Splash(Monster().pos, 1.3f, 3);
    }
    if (Once(B_LEAP2, at.ashore + 0.35f)) {
        Monster().wade = 0;
        Monster().Leap(MapWorld::Gate(nextRegion), 0.8f, 3);
    }
    if (Once(B_SHAKE3, at.land2 - 0.35f)) Shake(nextRegion);
    if (Once(B_BREAK2, at.land2)) {
        Land();
        BreakLock(nextRegion);
        Monster().Face(MapWorld::GATE_FACING);
    }
}

// Beats that one slow frame passes come in their order.
void MapShow::PlayBeats() {
    for (int j = 0; j < static_cast<int>(stars.size()); ++j)
        FlyStar(j, t - (at.star0 + ShowTimes::STAR_GAP * static_cast<float>(j)));
    if (next >= 0)
        GoNext();
    else
        GoHome();
    if (conquered) Conquer();
    if (nextRegion >= 0) Arrive();
}

void MapShow::Begin(const Celebration& c) {
    const MapSlot* slot = MapWorld::SlotOf(c.pick);
    if (!slot) return;
    if (!taps) Build();
    static_cast<MapStory&>(*this) = {.c = c};
    MapScreen& m = hud.map;
    m.page = Progress::RegionOf(c.pick);
    m.selected = c.pick;
    m.town.on = m.town.goalsOn = false;
    m.world->Show(true, m.page, c.pick);

    ReadVictory();
    Untell();
    o = m.world->BeginWreck(c.pick, c.from, c.to);
    if (o) {
        falls = o->bursts;
        std::ranges::stable_sort(falls, {}, [](const Vec4& fall) { return fall.w; });
    }
    at = ShowTimes({.walk = o ? o->walkSecs : -1,
                    .stars = static_cast<int>(stars.size()),
                    .next = next >= 0,
                    .home = home >= 0,
                    .conquered = conquered,
                    .nextRegion = nextRegion >= 0});
    mid = Middle(c.pick);
    sea = {mid.x + 2.5f, 0, slot->Quay() + 4.5f};

    PlaceKaiju();
    m.world->driven = true;
    LookAtIsle();
    if (o) {
        FollowKaiju();
        m.world->focusZoom = 0.2f;
    }
    m.world->camRate = 2.4f;
    m.pins.layer->alpha = m.safe->alpha = o ? 0 : 1;
    hint->alpha = 0;
    taps->active = true;
    taps->SetLast();
    on = true;
    hud.map.Refresh();
}

void MapShow::Update() {
    if (!on) return;
    const float dt = hud.showDt;
    const bool covered = hud.frozen.stage != 0 && hud.frozen.alpha >= 0.999f;  // by the last frame of the run
    if (!covered) t += dt;
    hint->position.y = hud.Portrait() ? 96 : 30;  // above the daily city's panel
    hint->alpha = 0.85f * M3::Clamp01((t - 1) / 0.4f);
    World().ShowClock(MapClock());
    if (o) {
        Walk();
        SoundFalls();
        if (Once(B_ROAR, at.walkEnd)) {
            Monster().Roar();
            sim.sound.Sfx("roar", 0.32f);
        }
    }
    Monster().Update(dt, static_cast<float>(Clock::Real()));
    if (Once(B_PULL, at.pull))
        LookAtIsle();
    else if (o && t < at.pull)
        FollowKaiju();
    hud.map.pins.layer->alpha = hud.map.safe->alpha = o ? M3::SmoothStep(at.pull - 0.1f, at.pull + 0.7f, t) : 1;
    PlayBeats();
    if (t >= at.end) End();
}

void MapShow::End() {
    if (!on) return;
    on = false;
    MapScreen& m = hud.map;
    taps->active = false;
    for (Rect* star : flyStar) star->active = false;
    o.reset();
    m.told = {};
    hud.mapFx.Clear();
    if (hud.mapFx.banner) hud.mapFx.banner->active = false;
    if (hud.frozen.stage != 0) hud.frozen.Drop();

    int town = nextRegion >= 0 ? nextRegion : next >= 0 ? next : c.next;
    if (town < 0) town = hud.map.PageTown(m.page);
    hud.map.GiveBack();
    hud.map.ShowTown(town);
    m.reviewAt = hud.uiNow + 1.2f;
    if (c.skin) hud.mapFx.SkinToast(*c.skin);
    if (RivalShow::Pending()) hud.rivalShow.Begin();
}

}  // namespace vantorel
