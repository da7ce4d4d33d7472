#include <algorithm>
#include <limits>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

float RoomView::Box::Shared(const Box& other) const {
    const Vec2 shared = glm::max(glm::min(high, other.high) - glm::max(low, other.low), Vec2(0));
    return shared.x * shared.y;
}

float RoomView::Box::Distance(const Box& other) const {
    return glm::length(glm::max(glm::max(other.low - high, low - other.high), Vec2(0)));
}

void RoomView::Build() {
    plates = {hud.meter.rect,         hud.alert.rect, hud.alert.pauseBtn, hud.vitals.rect,
              hud.combo.rect,         hud.boss.rect,  hud.duel.top,       hud.duel.news.rect,
              hud.duel.replayButtons, hud.touch.keys, hud.touch.stickBase};
    std::erase(plates, nullptr);
    for (const TouchView::TBtn& b : hud.touch.buttons) plates.push_back(b.rect);
    for (const PowerUpView::Pill& one : hud.powerUps.pills) plates.push_back(one.node);
}

RoomView::Box RoomView::BoxOf(const Rect& node) const {
    const auto corners = node.Corners();
    const float scale = hud.canvas.Scale();
    return {glm::min(corners[0], corners[2]) / scale, glm::max(corners[0], corners[2]) / scale};
}

void RoomView::Take(const Rect* node, Who who) {
    const bool begins = who == Who::Banner && hud.banner.age < 0.1f;  // soon it can be read
    if (node->Visible() && (begins || node->alpha > 0.05f)) taken.push_back({BoxOf(*node), who, node, node->alpha});
}

void RoomView::TakeSight(const Vec3& p, float metres) {
    const Vec3 v = sim.camera->ToViewport(p);
    if (v.z <= 0) return;
    const Vec2 canvas = hud.canvas.Size();
    taken.push_back({Box::Around(Vec2(v) * canvas, Vec2(metres * sim.camera->Zoom().y / v.z * canvas.y)), Who::Sight});
}

// Its head, which is what of it stands highest, and its weak point while that is open.
void RoomView::TakeBoss(const Boss& boss) {
    Vec3 head(0, -1, 0);
    float radius = 0;
    for (const Boss::Sphere& sphere : boss.body) {
        const Vec3 p = sphere.node ? sphere.node->PointToWorld(sphere.local) : boss.pos;
        if (p.y <= head.y) continue;
        head = p;
        radius = sphere.r * boss.scale;
    }
    TakeSight(head, radius);
    if (boss.stagger > 0 && boss.core) TakeSight(boss.core->Position(), 1.3f * boss.core->Scale().x);
}

void RoomView::Measure() {
    taken.clear();
    if (!sim.camera) return;
    for (const Rect* plate : plates) Take(plate, Who::Plate);
    Take(hud.banner.rect, Who::Banner);

    const Kaiju& kaiju = sim.kaiju;
    if (kaiju.head.t && !sim.portal.kaijuGone) {
        TakeSight(kaiju.head.t->Position(), 5 * sim.M.S);
        TakeSight(kaiju.torso.t->Position(), 6 * sim.M.S);
    }
    if (const Unit* held = sim.gear.grab.u.Get()) TakeSight(held->mesh ? held->mesh->Position() : held->pos, 5);
    if (sim.bosses.BossFight()) TakeBoss(*sim.bosses.boss);

    Take(hud.pointer.rect, Who::Pointer);
    Take(&hud.pointer.tName->rect, Who::Pointer);
    for (const Label* name : hud.powerUps.labels)
        if (name->color.a > 0.05f) Take(&name->rect, Who::Name);
    for (const CalloutView::Co& co : hud.stamps.all)
        if (co.age < CalloutView::READ) taken.push_back({CalloutView::BoxOf(co), Who::Stamp, co.rect});
}

bool RoomView::Minds(Who who, const Rect* self, const Taken& one) const {
    return one.who < who || (who == Who::Stamp && one.rect != self);
}

bool RoomView::Free(const Box& box, Who who, const Rect* self) const {
    const Vec2 canvas = hud.canvas.Size();
    return glm::all(glm::greaterThanEqual(box.low, hud.safeMin * canvas)) &&
           glm::all(glm::lessThanEqual(box.high, hud.safeMax * canvas)) &&
           std::ranges::none_of(taken,
                                [&](const Taken& one) { return Minds(who, self, one) && one.box.Shared(box) > 0; });
}

Vec2 RoomView::Way(const Box& box, Who who, const Rect* self, float margin) const {
    if (Free(box, who, self)) return Vec2(0);
    constexpr float STEP = 12, WORSE = 4;  // units of way for each square unit that is hidden
    const Vec2 canvas = hud.canvas.Size();
    const Vec2 low = hud.safeMin * canvas - box.low, high = hud.safeMax * canvas - box.high;  // how far it may go
    const Vec2 inside = glm::min(glm::max(low, Vec2(0)), high);
    const Vec2 first = glm::ceil((low - inside) / STEP), last = glm::floor((high - inside) / STEP);
    Vec2 best = inside;
    float least = std::numeric_limits<float>::max();
    for (float y = first.y; y <= last.y; ++y) {
        for (float x = first.x; x <= last.x; ++x) {
            const Vec2 way = inside + STEP * Vec2(x, y);
            float cost = glm::length(way);
            for (size_t i = 0; i < taken.size() && cost < least; ++i)
                if (Minds(who, self, taken[i]))
                    cost += WORSE * taken[i].box.Shared({box.low + way - margin, box.high + way + margin});
            if (cost >= least) continue;
            least = cost;
            best = way;
        }
    }
    return best;
}

void RoomView::Settle(const Rect* self, const Box& box) {
    for (Taken& one : taken)
        if (one.rect == self) one.box = box;
}

float RoomView::Pale(const Box& name) const {
    constexpr float GONE = 34, WAY = 30;
    float left = 1;
    for (const Taken& one : taken) {
        if (one.who >= Who::Name) continue;
        const float gone = one.who == Who::Sight ? 4 : GONE;
        const float near = 1 - std::clamp((one.box.Distance(name) - gone) / WAY, 0.0f, 1.0f);
        left = std::min(left, 1 - near * std::min(1.0f, 3 * one.alpha));  // before it shows itself
    }
    return left;
}

}  // namespace vantorel
