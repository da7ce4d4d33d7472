#include "Runtime/Sim/Sim.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Screen.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Render/Warmup.h"

namespace vantorel {

Sim::Sim(City& city, CityRender& render, Camera& camera, Light&, Node& root)
    : city(city), render(render), camera(&camera), world_(city, &root) {
    I = this;
    Fly({-95, 62, 205}, 2.65f, 0.26f);
}

Sim::~Sim() {
    if (I == this) I = nullptr;
}

void Sim::Fly(const Vec3& position, float yaw, float pitch) {
    camera->GetNode().SetPosition(position);
    yaw_ = yaw;
    pitch_ = pitch;
    velocity_ = Vec3(0);
    Step(0, true);
}

void Sim::PollInput(float dt) {
    static Vec2 last;
    Vec2 mouse = Input::MousePosition();
    if (Input::MouseHeld(MouseButton::Left) || Input::MouseHeld(MouseButton::Right)) {
        Vec2 turn = (mouse - last) * (1.8f / static_cast<float>(Screen::Height));
        yaw_ += turn.x;
        pitch_ = std::clamp(pitch_ - turn.y, -1.5f, 1.5f);
    }
    last = mouse;
    speed_ = std::clamp(speed_ * std::pow(1.2f, Input::Wheel().y), 3.0f, 600.0f);

    auto axis = [](KeyCode more, KeyCode less) {
        return static_cast<float>(Input::KeyHeld(more)) - static_cast<float>(Input::KeyHeld(less));
    };
    Vec3 wish(axis(KeyCode::D, KeyCode::A), 0, axis(KeyCode::W, KeyCode::S));
    wish = M3::EulerYXZ(pitch_, yaw_, 0) * wish + Vec3(0, axis(KeyCode::E, KeyCode::Q), 0);
    float speed = speed_ * (Input::KeyHeld(KeyCode::Shift) ? 4.0f : 1.0f);
    velocity_ += (Normalized(wish) * speed - velocity_) * M3::Damp(9, dt);
}

void Sim::Step(float dt, bool) {
    dt = std::clamp(dt, 0.0f, 0.05f);
    Tod::Update(dt, G.state != GS::Title);
    if (!camera) return;
    Node& node = camera->GetNode();
    Vec3 p = node.Position() + velocity_ * dt;
    p.y = std::max(p.y, W::GroundY(p.x, p.z) + 1.7f);
    node.SetPose(p, M3::EulerYXZ(pitch_, yaw_, 0));

    world_.Update(p);
    TreeLod::Eye = p;
    VantPostFeature::TiltAmount = Look::PlayTilt();
    DrawCenter::Follow = city.def.endless;
    DrawCenter::At = p;
}

void Sim::Draw() { render.Draw(); }

void Sim::WarmupBegin() { Warmup::On = true; }

void Sim::WarmupEnd() {
    Warmup::On = false;
    Log::Info(Format("[boot] shader warm-up done, title visible {0:F2} s since launch", Clock::Real()));
    LoadClock::End("visible");
}

}  // namespace vantorel
