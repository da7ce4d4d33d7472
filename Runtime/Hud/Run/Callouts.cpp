#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void CalloutView::Build() {
    for (Co& co : all) {
        co.rect = &Rect::Make("co", *hud.calloutRoot).Place(BL, MID, {0, 0}, {360, 30});
        co.rect->active = false;
        co.rect->takesTaps = false;
        co.frame = &Rect::Make("frame", *co.rect).Place(MID, MID, {0, 0}, {100, 30}).Show<StampFrame>(Ink);
        co.t = &hud.Typed(Rect::Make("t", *co.rect).Place(MID, MID, {0, 0}, {360, 30}), 15, Ink, "", Align::Center, 2);
        co.t->lineSpacing = -22;
    }
}

// A free one in turn, or the oldest of its size where there are enough.
CalloutView::Co& CalloutView::Take(bool big) {
    int alive = 0;
    Co* oldest = nullptr;
    for (Co& co : all) {
        if (co.age >= LIFE || co.big != big) continue;
        ++alive;
        if (!oldest || co.age > oldest->age) oldest = &co;
    }
    if (alive >= (big ? BIG_MAX : SMALL_MAX)) return *oldest;
    Co& free = all[next];
    next = (next + 1) % static_cast<int>(all.size());
    return free;
}

RoomView::Box CalloutView::BoxOf(const Co& co) {
    const Vec2 half = co.frame->rect.size / 2.0f + 2.0f;  // it is a little tilted
    return {co.to - half, co.to + half + Vec2(0, RISE)};
}

static constexpr float FADES = 0.72f;  // from that part of its life on

// One that fades leaps no more.
void CalloutView::GiveWay(Co& co) {
    constexpr float LEAP = 90;
    const Vec2 way = hud.room.Way(BoxOf(co), RoomView::Who::Stamp, co.rect, 4);
    if (co.age < FADES * LIFE || glm::length(way) < LEAP) co.to += way;
    hud.room.Settle(co.rect, BoxOf(co));
}

// The oldest but this one makes room for it.
void CalloutView::RetireOldest(const Co& but) {
    Co* oldest = nullptr;
    for (Co& co : all)
        if (&co != &but && co.age < READ && (!oldest || co.age > oldest->age)) oldest = &co;
    if (oldest) oldest->age = READ;
}

static constexpr float WIDEST = 0.4f;  // part of the picture, so that it has room beside what it praises

void CalloutView::Show(const std::string& text, const Vec3& p, const std::string& cls) {
    if (sim.G.state != GS::Play || !sim.camera) return;
    const Vec3 seen = sim.camera->ToViewport(p);
    if (seen.z <= 0 || std::min(seen.x, seen.y) < -0.05f || std::max(seen.x, seen.y) > 1.05f) return;
    const bool big = cls == "big";
    Co& co = Take(big);
    co.t->text = StampText(text, cls == "unit" ? "#ff9ec0" : "#9cf3ff");

    co.t->size = big ? 21 : 15;
    const float most = WIDEST * hud.canvas.Size().x - 18;
    co.t->size *= std::min(1.0f, most / std::max(co.t->Preferred(0).x, 1.0f));
    const Vec2 size = co.t->Preferred(0);
    co.frame->rect.size = size + (big ? Vec2(18, 9) : Vec2(13, 6));
    co.age = 0;
    auto place = [&] {
        co.to = Vec2(seen) * hud.canvas.Size();
        hud.room.Measure();
        GiveWay(co);
        return hud.room.Free(BoxOf(co), RoomView::Who::Stamp, co.rect);
    };
    if (!place()) {
        RetireOldest(co);
        place();
    }
    co.at = co.to;
    co.frame->outer = big ? 2.0f : 1.3f;
    co.frame->inner = big ? 0.9f : 0.7f;
    co.frame->gap = big ? 1.6f : 1.2f;
    co.frame->Rebuild();
    const auto slot = static_cast<float>(&co - all.data() + next);
    co.tilt = (big ? 7.0f : 9.0f) * (M3::Hash01(slot + static_cast<float>(text.size())) - 0.5f);
    co.big = big;
    co.rect->active = true;
    co.rect->alpha = 0;
}

// A stamp slams in, settles, holds, and rises as it fades.
void CalloutView::Update(float dt) {
    for (Co& co : all) {
        if (co.age >= LIFE) continue;
        GiveWay(co);
        co.at += (co.to - co.at) * (1 - std::exp(-50 * dt));
        co.age += dt;
        const float life = co.age / LIFE, gone = std::max(0.0f, (life - FADES) / (1 - FADES));
        co.rect->active = life < 1;
        co.rect->alpha = std::min(life / 0.06f, 1 - gone);
        co.frame->color = Fade(co.big ? Glint : Ink, 0.85f);
        co.rect->scale =
            Vec2(life < 0.09f ? 1.7f - 0.74f * life / 0.09f : std::min(1.0f, 0.96f + 0.04f * (life - 0.09f) / 0.06f));
        co.rect->degrees = co.tilt;
        const Vec2 half = co.rect->scale * co.frame->rect.size / 2.0f;
        co.rect->position = glm::clamp(co.at + Vec2(0, RISE * gone), half, glm::max(hud.canvas.Size() - half, half));
    }
}

}  // namespace vantorel
