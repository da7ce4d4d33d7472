#include <algorithm>
#include <optional>

#include "Engine/Camera.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

static constexpr float RISE = 16;  // units, of a stamp that fades

void CalloutView::BuildCallouts() {
    for (Co& co : callouts) {
        co.rt = &Rect::Make("co", *hud.calloutRoot).Place(BL, MID, {0, 0}, {360, 30});
        co.rt->active = false;
        co.rt->takesTaps = false;
        co.frame = &Rect::Make("frame", *co.rt).Place(MID, MID, {0, 0}, {100, 30}).Show<StampFrame>(Ink);
        co.t = &hud.Typed(Rect::Make("t", *co.rt).Place(MID, MID, {0, 0}, {360, 30}), 15, Ink, "", Align::Center, 2);
        co.t->lineSpacing = -22;
    }
}

// A free one in turn, or the oldest of its size where there are enough.
static CalloutView::Co& Take(CalloutView& view, bool big) {
    int alive = 0;
    CalloutView::Co* oldest = nullptr;
    for (CalloutView::Co& co : view.callouts) {
        if (co.age >= CalloutView::CALLOUT_LIFE || co.big != big) continue;
        ++alive;
        if (!oldest || co.age > oldest->age) oldest = &co;
    }
    if (alive >= (big ? CalloutView::BIG_MAX : CalloutView::SMALL_MAX)) return *oldest;
    CalloutView::Co& next = view.callouts[view.coNext];
    view.coNext = (view.coNext + 1) % static_cast<int>(view.callouts.size());
    return next;
}

void CalloutView::Callout(const std::string& text, const Vec3& p, const std::string& cls) {
    if (sim.G.state != GS::Play || !sim.camera) return;
    const Vec3 seen = sim.camera->ToViewport(p);
    if (seen.z <= 0 || std::min(seen.x, seen.y) < -0.05f || std::max(seen.x, seen.y) > 1.05f) return;
    const bool big = cls == "big";
    Co& co = Take(*this, big);
    co.t->text = StampText(text, cls == "unit" ? "#ff9ec0" : "#9cf3ff");

    co.t->size = big ? 21 : 15;
    const Vec2 size = co.t->Preferred(0);
    co.frame->rect.size = size + (big ? Vec2(18, 9) : Vec2(13, 6));
    co.age = CALLOUT_LIFE;  // not in its own way
    co.vp = FreePlace(Vec2(seen), co.frame->rect.size);
    co.frame->outer = big ? 2.0f : 1.3f;
    co.frame->inner = big ? 0.9f : 0.7f;
    co.frame->gap = big ? 1.6f : 1.2f;
    co.frame->Rebuild();
    const auto slot = static_cast<float>(&co - callouts.data() + coNext);
    co.tilt = (big ? 7.0f : 9.0f) * (M3::Hash01(slot + static_cast<float>(text.size())) - 0.5f);
    co.big = big;
    co.age = 0;
    co.rt->active = true;
    co.rt->alpha = 0;
}

// The nearest place above or below where a stamp of that size hides no plate, text or other stamp.
Vec2 CalloutView::FreePlace(Vec2 vp, Vec2 size) const {
    const Vec2 layer = hud.calloutRoot->Size(), half = size / 2.0f + 4.0f;
    Vec2 p = glm::clamp(vp * layer, half, glm::max(layer - half, half));
    // What lies in the way, or none: its lower and upper edge.
    auto obstacle = [&]() -> std::optional<Vec2> {
        auto hit = [&](Vec2 low, Vec2 high) {
            return p.x + half.x > low.x && p.x - half.x < high.x && p.y + half.y + RISE > low.y &&
                   p.y - half.y < high.y;
        };
        for (const Rect* fixed : hud.plates) {
            if (!fixed->Visible() || fixed->alpha < 0.05f) continue;
            const auto corners = fixed->Corners();
            const Vec2 low = corners[0] / hud.canvas.Scale(), high = corners[2] / hud.canvas.Scale();
            if (hit(low, high)) return Vec2(low.y, high.y);
        }
        for (const Co& co : callouts) {
            const Vec2 middle = co.vp * layer, room = co.frame->rect.size / 2.0f;
            if (co.age < CALLOUT_LIFE && hit(middle - room, middle + room))
                return Vec2(middle.y - room.y, middle.y + room.y);
        }
        return {};
    };
    bool down = false;
    for (int tries = 0; tries < 12; ++tries) {
        const auto edges = obstacle();
        if (!edges) break;
        down |= edges->y + 2 * half.y + RISE > layer.y;
        p.y = down ? edges->x - half.y - RISE : edges->y + half.y;
    }
    return p / layer;
}

// A stamp slams in, settles, holds, and rises as it fades.
void CalloutView::UpdateCallouts(float dt) {
    const Vec2 layer = hud.calloutRoot->Size();
    for (Co& co : callouts) {
        if (co.age >= CALLOUT_LIFE) continue;
        co.age += dt;
        const float life = co.age / CALLOUT_LIFE, gone = std::max(0.0f, (life - 0.72f) / 0.28f);
        co.rt->active = life < 1;
        co.rt->alpha = std::min(life / 0.06f, 1 - gone);
        co.frame->color = Fade(co.big ? Glint : Ink, 0.85f);
        co.rt->scale =
            Vec2(life < 0.09f ? 1.7f - 0.74f * life / 0.09f : std::min(1.0f, 0.96f + 0.04f * (life - 0.09f) / 0.06f));
        co.rt->degrees = co.tilt;
        co.rt->position = co.vp * layer + Vec2(0, RISE * gone);
    }
}

}  // namespace vantorel
