// What the player's hands do to the kaiju and the view.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Screen.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr float CONFIRM_AFTER = 1.5f;  // seconds for which an end screen ignores the keys of the run before it

float Held(KeyCode a, KeyCode b) { return Input::KeyHeld(a) || Input::KeyHeld(b) ? 1.0f : 0.0f; }
bool Pressed(KeyCode a, KeyCode b) { return Input::KeyPressed(a) || Input::KeyPressed(b); }

}  // namespace

void Sim::PollInput() {
    float x = Held(KeyCode::D, KeyCode::Right) - Held(KeyCode::A, KeyCode::Left);
    float z = Held(KeyCode::W, KeyCode::Up) - Held(KeyCode::S, KeyCode::Down);
    input.orbitKey = static_cast<float>(Input::KeyHeld(KeyCode::E)) - static_cast<float>(Input::KeyHeld(KeyCode::Q));
    input.breath = input.touchBreath || Held(KeyCode::F, KeyCode::L) > 0;
    if (G.state == GS::Play) {
        if (Pressed(KeyCode::Space, KeyCode::K)) kaiju.QueueAct(Act::Stomp);
        if (Input::KeyPressed(KeyCode::J)) kaiju.QueueAct(Act::Smash);
        if (Input::KeyPressed(KeyCode::R)) kaiju.QueueAct(Act::Leap);
        if (Input::KeyPressed(KeyCode::Digit1)) gear.UseAbility(0);
        if (Input::KeyPressed(KeyCode::Digit2)) gear.UseAbility(1);
        if (Input::KeyPressed(KeyCode::M)) sound.ToggleMute();
    } else if (Pressed(KeyCode::Enter, KeyCode::KeypadEnter) || Input::KeyPressed(KeyCode::Space)) {
        Confirm();
    }

    if (!uiBlocksPointer) {
        input.breath |= Input::MouseHeld(MouseButton::Right);
        if (G.state == GS::Play && Input::MousePressed(MouseButton::Middle)) kaiju.QueueAct(Act::Leap);
        cam.dist = std::clamp(cam.dist * std::pow(0.96f, Input::Wheel().y), 60.0f, 230.0f);
    }

    x += input.touchX;
    z -= input.touchY;
    portal.ArrivalInput(x, z);
    const bool pushed = std::abs(x) + std::abs(z) > 0.1f;
    if (pushed && !input.pushed) bosses.BossCutSkip();
    input.pushed = pushed;
    if (bosses.BossCut()) x = z = 0;
    input.moveX = x;
    input.moveY = z;
}

void Sim::Confirm() {
    const bool ended = G.state == GS::Over || G.state == GS::Won;
    if (G.state != GS::Title && !(ended && Clock::Real() - G.overAt > CONFIRM_AFTER)) return;
    if (MenuGo) {
        MenuGo();
    } else {
        StartGame(false);
    }
}

void Sim::DragBy(const Vec2& d) {
    constexpr float TAP = 6;  // a shorter drag is a tap, and turns nothing
    const float k = unitsPerPixel > 0 ? unitsPerPixel : 390 / std::max(200.0f, static_cast<float>(Screen::Height));
    input.dragMoved += (std::abs(d.x) + std::abs(d.y)) * k;
    if (input.dragMoved <= TAP) return;
    cam.yaw += d.x * 0.006f * k;
    cam.pitch = std::clamp(cam.pitch - d.y * 0.004f * k, 0.12f, 1.15f);
    cam.lastDrag = static_cast<float>(Clock::Real());
}

}  // namespace vantorel
