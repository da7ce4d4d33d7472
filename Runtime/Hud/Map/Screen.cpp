// The campaign map: where the next town is chosen.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr float REVIEW_AFTER = 1.5f;  // seconds on the map

bool Playing(const Hud& hud) { return hud.showOn || hud.rshowOn || hud.diving >= 0; }

// Keys belong to what lies above the map.
bool Covered(const Hud& hud) {
    const Rect* cards[] = {hud.gemCard, hud.reveal};
    return hud.pause.mapSettings ||
           std::any_of(std::begin(cards), std::end(cards), [](const Rect* c) { return c && c->active; });
}

void OpenPop(Hud& hud) {
    hud.map->popOpen = true;
    hud.map->popInAt = hud.uiNow;
    hud.map->map3d->LookAt(hud.map->mapSel);
    hud.RefreshMap();
}

// A town that was just lost shows what it asks.
void Select(Hud& hud, int pick) {
    hud.map->mapSel = pick;
    hud.map->popGoalsOn = pick == hud.retryPick;
}

void Opaque(MapScreen& m) { m.pinsRT->alpha = m.mapSafe->alpha = m.pop->alpha = 1; }

void WireTouch(Hud& hud) {
    MapScreen& m = *hud.map;
    m.touch = &Rect::Make("touch", *m.mapCard);
    m.touch->Stretch();
    HudKit::Img(*m.touch, nullptr, HudKit::White, false, true);
    DragHandlers& drag = m.touch->MakeDraggable();
    drag.onBegin = [&m](const PointerEvent&) { m.dragSum = Vec2(0); };
    drag.onDrag = [&hud](const PointerEvent& e) { hud.MapDrag(e.delta); };
    drag.onEnd = [&hud](const PointerEvent& e) { hud.MapDragEnd(e.position - e.pressedAt); };
    drag.onScroll = [&hud](Vec2 notches) { hud.MapZoom(std::exp(-0.12f * std::clamp(notches.y, -3.0f, 3.0f))); };
}

}  // namespace

void Hud::BuildMap() {
    map = std::make_shared<MapScreen>();
    mapFx = std::make_shared<MapFx>();
    MapScreen& m = *map;
    m.mapCard = &Rect::Make("map", *root);
    m.mapCard->Stretch();
    m.mapCard->active = false;
    WireTouch(*this);
    BuildPins(*this);
    BuildHeader(*this);
    BuildDaily(*this);
    BuildPop(*this);
}

// Open and closed -----------------------------------------------------------------------------------------------------

void Hud::ShowMap(bool on) {
    if (!on) {
        CloseMap();
        return ShowPick();
    }
    MapScreen& m = *map;
    mapOpen = m.mapCard->active = true;
    if (!m.map3d) m.map3d = std::make_unique<MapWorld>(sim.camera.Get(), sim.sun.Get());
    Opaque(m);

    const std::optional<Celebration> won = std::exchange(Celebrate, std::nullopt);
    if (won && (won->newMask != 0 || won->skin)) {
        BeginShow(*won);
        if (showOn) return UpdateMap();
    }
    const int left = std::exchange(m.backTo, -1);
    Select(*this, !won ? (left >= 0 ? left : pick) : won->next >= 0 ? won->next : won->pick);
    if (won || (Review::Pending() && m.reviewAt < 0)) m.reviewAt = uiNow + REVIEW_AFTER;
    m.mapPage = Progress::RegionOf(m.mapSel);
    m.map3d->Show(true, m.mapPage, m.mapSel);
    OpenPop(*this);
    UpdateMap();
    if (DuelUnlockPending()) BeginRivalShow();
}

void Hud::CloseMap() {
    EndShow();
    EndRivalShow(false);
    MapScreen& m = *map;
    if (m.toast) m.toast->active = false;
    m.told = {};
    diving = -1;
    Opaque(m);
    mapOpen = m.popOpen = m.mapCard->active = false;
    if (m.map3d) m.map3d->Show(false, m.mapPage);
}

// Every frame ---------------------------------------------------------------------------------------------------------

// The close-up on which the title screen opened the map lasts until the camera stands.
static void ReleaseCloseUp(Hud& hud) {
    MapScreen& m = *hud.map;
    if (m.pullOut <= 0 || --m.pullOut > 0 || Playing(hud)) return;
    m.map3d->hold = false;
    m.map3d->zoom = 1;
    m.map3d->pan = m.map3d->panZ = 0;
    m.map3d->LookAt(m.mapSel);
}

void FreeMap(Hud& hud) {
    MapScreen& m = *hud.map;
    MapWorld& world = *m.map3d;
    world.EndWreck();
    world.Route({});
    world.RivalOff();
    world.hold = world.driven = false;
    world.zoom = 1;
    world.pan = world.panZ = 0;
    world.PlaceKaiju();
    Opaque(m);
}

static void AskForReview(Hud& hud) {
    float& at = hud.map->reviewAt;
    const Rect* toast = hud.map->toast;
    if (at < 0 || hud.uiNow < at || Playing(hud) || Ads::Showing() || (toast && toast->active)) return;
    at = -1;
    Review::Ask();
}

// What shows the time that is left of the day.
static void RefreshClocks(Hud& hud) {
    MapScreen& m = *hud.map;
    if (static_cast<int>(Daily::Left().TotalMinutes()) == m.dailyMinute) return;
    RefreshDaily(hud);
    if (m.popOpen && Progress::IsEndless(m.mapSel)) RefreshPop(hud);
}

void Hud::UpdateMap() {
    MapScreen& m = *map;
    if (!m.map3d) return;
    m.mapCard->active = !pause.mapSettings;
    MapPinch();
    UpdateShow();
    UpdateRivalShow();
    UpdateDive();
    if (!mapOpen) return;

    ReleaseCloseUp(*this);
    AskForReview(*this);
    if (!Playing(*this)) {
        MaybeLeftPrize();
        MaybeLeftNote();
    }
    RefreshClocks(*this);
    m.map3d->Update(uiDt);
    RivalShakeCam();
    UpdateFx();
    UpdatePins(*this);
}

void Hud::RefreshMap() {
    MapScreen& m = *map;
    RefreshHeader(*this);
    RefreshPins(*this);
    RefreshDaily(*this);
    RefreshPop(*this);
    const bool town = m.popOpen && !Progress::IsEndless(m.mapSel) && Progress::RegionOf(m.mapSel) == m.mapPage;
    m.ambience = SimSound::AmbKey(City::Cities()[town ? m.mapSel : City::Regions()[m.mapPage].Capital()]);
}

const char* Hud::MapAmbience() const { return map->ambience.c_str(); }

void Hud::BoardsChanged() {
    if (mapOpen) {
        RefreshDaily(*this);
        if (map->popOpen && Progress::IsEndless(map->mapSel)) RefreshPop(*this);
    }
    if (end.endCard->active && sim.city.def.day >= 0) end.ShowEndPortal(Score::VantOf(sim.G.damage));
}

// Choosing ------------------------------------------------------------------------------------------------------------

void Hud::MapTap(int p) {
    if (Playing(*this) || (map->popOpen && map->mapSel == p)) return;
    Select(*this, p);
    OpenPop(*this);
}

void ShowTown(Hud& hud, int pick) {
    MapScreen& m = *hud.map;
    Select(hud, pick);
    if (const int region = Progress::RegionOf(pick); region != m.mapPage) {
        m.mapPage = region;
        m.map3d->SetPage(region);
    }
    OpenPop(hud);
}

// Region by region, each with its daily city at the end.
static const std::vector<int>& MapOrder() {
    static const std::vector<int> order = [] {
        std::vector<int> all;
        for (int region = 0; region < static_cast<int>(City::Regions().size()); ++region) {
            for (int slot = 0; slot <= Progress::CAPITAL; ++slot) all.push_back(City::Regions()[region].first + slot);
            all.push_back(Progress::EndlessOf(region));
        }
        return all;
    }();
    return order;
}

void Hud::MapStep(int d) {
    if (Playing(*this) || Covered(*this)) return;
    const std::vector<int>& order = MapOrder();
    const int count = static_cast<int>(order.size());
    const int at = static_cast<int>(std::find(order.begin(), order.end(), map->mapSel) - order.begin());
    ShowTown(*this, order[((at + d) % count + count) % count]);
}

void Hud::TurnPage(int d) {
    if (Playing(*this)) return;
    MapScreen& m = *map;
    const int page = std::clamp(m.mapPage + d, 0, static_cast<int>(City::Regions().size()) - 1);
    if (page == std::exchange(m.mapPage, page)) return;
    m.map3d->SetPage(page);
    if (Progress::RegionOf(m.mapSel) != page) {
        m.mapSel = PageTown(page);
        m.popGoalsOn = false;
    }
    OpenPop(*this);
}

int Hud::PageTown(int region) const {
    if (const int next = NextTown(*this, region); next >= 0) return next;
    const RegionDef& home = City::Regions()[region];
    return Progress::Beaten(home.Capital()) ? home.Capital() : home.first;
}

void Hud::MapEnter() {
    if (showOn) return EndShow();
    if (rshowOn) return RivalEnter(*this);
    if (diving >= 0 || Covered(*this)) return;
    if (map->popOpen) return MapGo();
    OpenPop(*this);
}

void Hud::MapGo() {
    if (Playing(*this) || !Progress::IsUnlocked(map->mapSel) || sim.warmFrames > 0 || Ads::Showing()) return;
    BeginDive(map->mapSel);
}

// Ways out ------------------------------------------------------------------------------------------------------------

void Hud::MapHome() {
    if (!mapOpen || Playing(*this)) return;
    HomeIsMap = false;
    const TextureRef seen = map->map3d->Capture(FrozenWidth(), FrozenHeight());
    if (pick == Level::CityIndex) return FadeInto(*this, seen, [this] { CloseMap(); });
    // The hub stands before that city: its scene takes the picture over.
    Carry = seen;
    ShowCarry(true);
    Level::LoadCity(pick, false, true);
}

void Hud::MapSettings() {
    if (sim.G.state != GS::Title || !(titleOn || mapOpen || hubOpen) || Playing(*this)) return;
    pause.mapSettings = true;
    pause.ShowSettings(true);
}

// The campaign as the map tells it ------------------------------------------------------------------------------------

int ShownMask(const Hud& hud, int pick) {
    return pick == hud.map->told.pick ? hud.map->told.mask : Progress::StarMask(pick);
}

bool ShownBeaten(const Hud& hud, int pick) {
    return pick == hud.map->told.pick ? hud.map->told.mask != 0 : Progress::Beaten(pick);
}

bool Shut(const Hud& hud, int pick) {
    const std::vector<int>& shut = hud.map->told.shut;
    return std::find(shut.begin(), shut.end(), pick) != shut.end();
}

int NextTown(const Hud& hud, int region) {
    const int first = City::Regions()[region].first;
    for (int pick = first; pick < first + City::PerRegion; ++pick)
        if (Progress::IsUnlocked(pick) && !Shut(hud, pick) && !ShownBeaten(hud, pick)) return pick;
    return -1;
}

}  // namespace vantorel
