// The map under the player's fingers, and the way from it into a town.

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Screen.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// Fingers and mouse -----------------------------------------------------------------------------------------------

static constexpr float FOLLOWS = 12;  // the rate at which the camera keeps up with the hand

bool MapScreen::Fixed() const { return !world || hud.mapShow.on || diving >= 0; }

// So far out a swipe turns the page.
static bool WholeIsle(const MapWorld& map) { return map.zoom >= 0.9f && !map.Portrait(); }

// The middle between the fingers, or the mouse.
static Vec2 Aim() {
    const auto touches = Input::Touches();
    if (touches.empty()) return Input::MousePosition();
    Vec2 sum(0);
    for (const Touch& touch : touches) sum += touch.position;
    return sum / static_cast<float>(touches.size());
}

// What lies there on the map.
static Vec3 GroundAt(const MapWorld& map, Vec2 pixels) {
    const Vec3 eye = map.cam->GetNode().Position();
    const Vec3 ray = map.cam->Ray(pixels / Vec2(std::max(1, Screen::Width), std::max(1, Screen::Height)));
    return eye + ray * (eye.y / std::max(-ray.y, 0.05f));
}

void MapScreen::WireTouch() {
    touch = &Rect::Make("touch", *card);
    touch->Stretch();
    Img(*touch, nullptr, White, false, true);
    DragHandlers& drag = touch->MakeDraggable();
    drag.onBegin = [this](const PointerEvent&) { dragSum = Vec2(0); };
    drag.onDrag = [this](const PointerEvent& e) { Drag(e.delta); };
    drag.onEnd = [this](const PointerEvent& e) { DragEnd(e.position - e.pressedAt); };
    drag.onScroll = [this](Vec2 notches) { Zoom(std::exp(-0.12f * std::clamp(notches.y, -3.0f, 3.0f))); };
}

void MapScreen::Drag(Vec2 pixels) {
    if (Fixed() || Input::Touches().size() > 1) return;
    MapWorld& map = *world;
    const Vec2 sum = dragSum += pixels;
    if (WholeIsle(map)) {
        const bool upright = std::abs(sum.y) > 12 && std::abs(sum.y) > std::abs(sum.x);
        if (upright) map.pitch = std::clamp(map.pitch - 0.002f * pixels.y, -0.2f, 0.25f);
        return;
    }
    const Vec3 way = GroundAt(map, Aim() - pixels) - GroundAt(map, Aim());
    map.pan -= way.x;
    map.panZ += way.z;
    map.ClampPan();
    map.camRate = FOLLOWS;
}

void MapScreen::DragEnd(Vec2 pixels) {
    if (Fixed() || Input::Touches().size() > 1 || !WholeIsle(*world)) return;
    const float across = std::abs(pixels.x);
    if (across > 0.08f * static_cast<float>(Screen::Width) && across > 1.5f * std::abs(pixels.y))
        TurnPage(pixels.x < 0 ? 1 : -1);
}

// What lies below the mouse or between the fingers stays there.
void MapScreen::Zoom(float factor) {
    if (Fixed()) return;
    MapWorld& map = *world;
    const Vec3 aside = GroundAt(map, Aim()) - GroundAt(map, Vec2(Screen::Width, Screen::Height) / 2.0f);
    const float before = std::exchange(map.zoom, std::clamp(map.zoom * factor, 0.3f, 1.0f));
    const float nearer = (before - map.zoom) * MapWorld::FitDist(MapWorld::Isles()[map.page], map.cam->Aspect()) /
                         std::max(map.ViewDist(), 1.0f);
    map.pan -= aside.x * nearer;
    map.panZ += aside.z * nearer;
    if (map.zoom > 0.97f) map.panZ = 0;
    if (map.zoom > 0.97f && !map.Portrait()) map.pan = 0;
    map.ClampPan();
    map.camRate = FOLLOWS;
}

void MapScreen::Pinch() {
    const auto touches = Input::Touches();
    const float apart = touches.size() < 2 ? 0 : glm::distance(touches[0].position, touches[1].position);
    if (apart > 1 && pinchD > 0) Zoom(pinchD / apart);
    pinchD = apart;
}

// The dive --------------------------------------------------------------------------------------------------------

void MapScreen::HoldOver(const MapSlot& town, float rate) {
    MapWorld& map = *world;
    const Vec2 middle = town.ToW(0, 0);
    map.focus = {middle.x, 0, middle.y};
    map.focusZoom = 0.145f;
    map.divePitch = 0.18f;
    map.camRate = rate;
    map.hold = true;
}

// The kaiju leaps to the sea before the town. Answers how long that takes.
static float LeapTo(const MapWorld& map, const MapSlot& town) {
    MapKaiju& kaiju = *map.kaiju;
    const Vec2 shore = town.ToW(0, 190);
    const Vec3 at(shore.x, 0, shore.y);
    const float wade = map.SeaDepth(at), far = glm::distance(kaiju.pos, at);
    if (far > 60) {
        kaiju.Settle();
        kaiju.pos = at;
        kaiju.wade = wade;
        kaiju.heading = M3::PI;
    }
    if (far > 60 || far <= 0.5f) return 0;
    const float seconds = std::clamp(0.35f + 0.01f * far, 0.45f, 0.65f);
    kaiju.Leap(at, seconds, 1.5f + 0.08f * far, M3::PI, wade);
    return seconds;
}

void MapScreen::BeginDive(int p) {
    diving = p;
    diveT = diveLand = 0;
    if (const MapSlot* town = MapWorld::SlotOf(p)) {  // a daily city has none
        HoldOver(*town, 6.5f);
        if (world->kaiju) diveLand = LeapTo(*world, *town);
    }
    sim.sound.Sfx("whoosh", 0.4f);
}

// The loaded city is that pick. Yesterday's daily city isn't today's.
static bool Stands(const Sim& sim, int pick) {
    const int day = sim.city.def.day;
    return pick == Level::CityIndex && !sim.duel.InDuel() && (day < 0 || day == Daily::Today());
}

void MapScreen::UpdateDive() {
    if (diving < 0) return;
    MapWorld& map = *world;
    const float dt = hud.showDt;
    diveT += dt;
    if (map.kaiju && map.hold) map.kaiju->Update(dt, static_cast<float>(Clock::Real()));
    pins.layer->alpha = safe->alpha = std::min(safe->alpha, 1 - M3::Clamp01(diveT / 0.3f));
    if (diveT < std::max(0.5f, diveLand + 0.05f)) return;

    hud.choice.pick = std::exchange(diving, -1);
    hud.choice.retryPick = -1;
    Hud::Carry = map.Capture(FrozenWidth(), FrozenHeight());
    if (Stands(sim, hud.choice.pick)) {
        hud.Leave(Menu::Map);
        hud.frozen.ShowCarry(false);
        sim.StartGame(true);
    } else {
        hud.frozen.ShowCarry(true);
        Level::LoadCity(hud.choice.pick, true, false);
    }
}

}  // namespace vantorel
