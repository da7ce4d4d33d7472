// The campaign map: where the next town is chosen.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

constexpr float REVIEW_AFTER = 1.5f;  // seconds on the map

bool MapScreen::Playing() const { return hud.mapShow.on || hud.rivalShow.on || diving >= 0; }

// Keys belong to what lies above the map.
bool MapScreen::Covered() const { return hud.pause.mapSettings || hud.gems.IsOpen() || hud.reveal.IsOpen(); }

void MapScreen::OpenTown() {
    town.Open();
    world->LookAt(selected);
    Refresh();
}

// A town that was just lost shows what it asks.
void MapScreen::Select(int pick) {
    selected = pick;
    town.goalsOn = pick == hud.choice.retryPick;
}

void MapScreen::Opaque() { pins.layer->alpha = safe->alpha = town.card->alpha = 1; }

void MapScreen::Build() {
    card = &Rect::Make("map", *hud.root);
    card->Stretch();
    card->active = false;
    WireTouch();
    pins.Build(*touch);
    BuildHeader();
    daily.Build(*area);
    town.Build(*area);
}

// Open and closed -----------------------------------------------------------------------------------------------------

void MapScreen::Open() {
    hud.Go(Menu::Map);
    card->active = true;
    if (!world) world = std::make_unique<MapWorld>(sim.camera.Get(), sim.sun.Get());
    Opaque();

    const std::optional<Celebration> won = std::exchange(MapShow::Celebrate, std::nullopt);
    if (won && (won->newMask != 0 || won->skin)) {
        hud.mapShow.Begin(*won);
        if (hud.mapShow.on) return Update();
    }
    const int left = std::exchange(backTo, -1);
    Select(!won ? (left >= 0 ? left : hud.choice.pick) : won->next >= 0 ? won->next : won->pick);
    if (won || (Review::Pending() && reviewAt < 0)) reviewAt = hud.uiNow + REVIEW_AFTER;
    page = Progress::RegionOf(selected);
    world->Show(true, page, selected);
    OpenTown();
    Update();
    if (RivalShow::Pending()) hud.rivalShow.Begin();
}

void MapScreen::Hide() {
    hud.mapShow.End();
    hud.rivalShow.End(false);
    if (hud.mapFx.toast) hud.mapFx.toast->active = false;
    told = {};
    diving = -1;
    Opaque();
    town.on = card->active = false;
    if (world) world->Show(false, page);
}

// Every frame ---------------------------------------------------------------------------------------------------------

// The close-up on which the title screen opened the map lasts until the camera stands.
void MapScreen::ReleaseCloseUp() {
    if (pullOut <= 0 || --pullOut > 0 || Playing()) return;
    world->hold = false;
    world->zoom = 1;
    world->pan = world->panZ = 0;
    world->LookAt(selected);
}

void MapScreen::GiveBack() {
    MapWorld& map = *world;
    map.EndWreck();
    map.Route({});
    map.RivalOff();
    map.hold = map.driven = false;
    map.zoom = 1;
    map.pan = map.panZ = 0;
    map.PlaceKaiju();
    Opaque();
}

void MapScreen::AskForReview() {
    const Rect* toast = hud.mapFx.toast;
    if (reviewAt < 0 || hud.uiNow < reviewAt || Playing() || Ads::Showing() || (toast && toast->active)) return;
    reviewAt = -1;
    Review::Ask();
}

void MapScreen::RefreshDay() {
    daily.Refresh();
    if (town.on && Progress::IsEndless(selected)) town.Refresh();
}

void MapScreen::Update() {
    if (!hud.At(Menu::Map)) return;
    card->active = !hud.pause.mapSettings;
    Pinch();
    hud.mapShow.Update();
    hud.rivalShow.Update();
    UpdateDive();
    if (!hud.At(Menu::Map)) return;

    ReleaseCloseUp();
    AskForReview();
    if (!Playing()) {
        hud.crates.MaybeLeftPrize();
        leftNote.Update();
    }
    if (daily.Behind()) RefreshDay();
    world->Update(hud.uiDt);
    hud.rivalShow.ShakeCamera();
    hud.mapFx.Update();
    town.Update();
    daily.Update();
    pins.Update();
}

void MapScreen::Refresh() {
    RefreshHeader();
    pins.Refresh();
    daily.Refresh();
    town.Refresh();
    const bool there = town.on && !Progress::IsEndless(selected) && Progress::RegionOf(selected) == page;
    ambience = SimSound::AmbKey(City::Cities()[there ? selected : City::Regions()[page].Capital()]);
}

// Choosing ------------------------------------------------------------------------------------------------------------

void MapScreen::Tap(int pick) {
    if (Playing() || (town.on && selected == pick)) return;
    Select(pick);
    OpenTown();
}

void MapScreen::ShowTown(int pick) {
    Select(pick);
    if (const int region = Progress::RegionOf(pick); region != page) {
        page = region;
        world->SetPage(region);
    }
    OpenTown();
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

void MapScreen::Step(int d) {
    if (Playing() || Covered()) return;
    const std::vector<int>& order = MapOrder();
    const int count = static_cast<int>(order.size());
    const int at = static_cast<int>(std::find(order.begin(), order.end(), selected) - order.begin());
    ShowTown(order[((at + d) % count + count) % count]);
}

void MapScreen::TurnPage(int d) {
    if (Playing()) return;
    const int next = std::clamp(page + d, 0, static_cast<int>(City::Regions().size()) - 1);
    if (next == std::exchange(page, next)) return;
    world->SetPage(page);
    if (Progress::RegionOf(selected) != page) {
        selected = PageTown(page);
        town.goalsOn = false;
    }
    OpenTown();
}

int MapScreen::PageTown(int region) const {
    if (const int next = told.NextTown(region); next >= 0) return next;
    const RegionDef& home = City::Regions()[region];
    return Progress::Beaten(home.Capital()) ? home.Capital() : home.first;
}

void MapScreen::Press() {
    if (hud.mapShow.on) return hud.mapShow.End();
    if (hud.rivalShow.on) return hud.rivalShow.Press();
    if (diving >= 0 || Covered()) return;
    if (town.on) return Go();
    OpenTown();
}

void MapScreen::Go() {
    if (Playing() || !Progress::IsUnlocked(selected) || sim.warmFrames > 0 || Ads::Showing()) return;
    BeginDive(selected);
}

// Ways out ------------------------------------------------------------------------------------------------------------

void MapScreen::Home() {
    if (!hud.At(Menu::Map) || Playing()) return;
    Hud::HomeIsMap = false;
    const TextureRef seen = world->Capture(FrozenWidth(), FrozenHeight());
    if (hud.choice.pick == Level::CityIndex) return hud.frozen.FadeInto(seen, [this] { hud.Leave(Menu::Map); });
    // The hub stands before that city: its scene takes the picture over.
    Hud::Carry = seen;
    hud.frozen.ShowCarry(true);
    Level::LoadCity(hud.choice.pick, false, true);
}

}  // namespace vantorel
