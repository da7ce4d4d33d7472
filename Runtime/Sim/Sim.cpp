#include "Runtime/Sim/Sim.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Screen.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Render/Warmup.h"

namespace vantorel {

Sim::Sim(City& city, CityRender& render, Camera& camera, Light&, Node& root)
    : city(city), render(render), camera(&camera), root(&root), world_(city, &root) {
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

    if (city.def.endless) StreamStep(p);
    world_.Update(p);
    TreeLod::Eye = p;
    VantPostFeature::TiltAmount = Look::PlayTilt();
    DrawCenter::Follow = city.def.endless;
    DrawCenter::At = p;
}

void Sim::StreamStep(const Vec3& eye) {
    constexpr int REACH = 2;
    const int column = static_cast<int>(std::floor(eye.x / City::TILE + 0.5f));
    const int row = std::min(0, static_cast<int>(std::floor(eye.z / City::TILE + 0.5f)));
    auto near = [&](int tx, int tz, int reach) {
        return std::abs(tx - column) <= reach && std::abs(tz - row) <= reach;
    };
    bool changed = !render.far;
    std::erase_if(tiles_, [&](auto& entry) {
        auto& [place, tile] = entry;
        if (near(place.first, place.second, REACH + 1)) return false;
        render.RemoveTile(*tile);
        city.RemoveTile(tile);
        return changed = true;
    });

    std::optional<std::pair<int, int>> next;  // the nearest that is missing
    for (int reach = 0; reach <= REACH && !next; reach++)
        for (int tz = row - reach; tz <= std::min(0, row + reach); tz++)
            for (int tx = column - reach; tx <= column + reach; tx++)
                if (!next && !tiles_.contains({tx, tz})) next = {tx, tz};
    if (next) {
        std::shared_ptr<CityTile> tile = city.MakeTile(next->first, next->second);
        city.AddTile(tile);
        const R::Words before = R::State();
        R::Seed(city.TileSeed(next->first, next->second));
        render.AddTile(*tile);
        R::State(before);
        tiles_[*next] = tile;
        changed = true;
    }
    if (changed) render.UpdateFar(column, row, [&](int tx, int tz) { return tiles_.contains({tx, tz}); });
}

void Sim::Draw() { render.Draw(); }

void Sim::WarmupBegin() { Warmup::On = true; }

void Sim::WarmupEnd() {
    Warmup::On = false;
    Log::Info(Format("[boot] shader warm-up done, title visible {0:F2} s since launch", Clock::Real()));
    LoadClock::End("visible");
}

}  // namespace vantorel
