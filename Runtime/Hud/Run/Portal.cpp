#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Camera.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void PortalView::Build() {
    rect = &Rect::Make("portal pointer", *hud.runRoot).Place(MID, MID, {0, 0}, {46, 46});
    rect->active = false;
    rect->takesTaps = false;
    Img(*rect, circle, {0.07f, 0.04f, 0.12f, DarkA(0.5f)});
    Rect& edge = Rect::Make("ring", *rect);
    edge.Stretch();
    Img(edge, ring, Violet);
    tri = &Rect::Make("tri", *rect).Place(MID, MID, {0, 0}, {15, 18});
    tri->Show<TriGraphic>(Violet);
    Rect& t = Rect::Make("t", *rect).Place(MID, MID, {0, 0}, {120, 12});
    tName = &hud.Typed(t, 10, Ink, L::T("Portal"), Align::Center, 8);  // violet can't be read on its light
    t.size.x = tName->PreferredWidth();
}

// Over the portal where that is in view, else at the rim in its direction; never on a plate, a button or the kaiju.
void PortalView::Update() {
    const Camera* camera = sim.camera.Get();
    const bool shown = std::exchange(rect->active, sim.portal.PortalOpen && sim.G.state == GS::Play && camera);
    if (!rect->active) return;

    const Vec3 portal(sim.portal.PortalPos.x, 16, sim.portal.PortalPos.z);
    const Vec3 v = camera->ToViewport(portal);
    const Vec2 low = hud.safeMin * hud.canvas.Size(), size = hud.safeUnits, seen = Vec2(v) * hud.canvas.Size() - low;
    const Vec2 middle = size / 2.0f + Vec2(0, 20), radii = size / 2.0f - Vec2(40, 45);
    Vec2 way = seen - middle;
    inView = v.z > 0 && glm::length(way / radii) <= (shown && inView ? 1 : 0.85f);  // once there, it stays longer
    if (v.z <= 0) way = Vec2(camera->GetNode().PointToLocal(portal));
    way = glm::dot(way, way) > 1e-8f ? glm::normalize(way) : Vec2(0, -1);

    const Vec2 label = inView ? Vec2(0, 33) : -36.0f * way, half = tName->rect.size / 2.0f;
    Vec2 at = inView ? seen + Vec2(0, 40) : middle + way / glm::length(way / radii);
    const RoomView::Box box{low + at + glm::min(Vec2(-27), label - half), low + at + glm::max(Vec2(27), label + half)};
    at += hud.room.Way(box, RoomView::Who::Pointer, rect, 12);
    place = shown ? place + (at - place) * (1 - std::exp(-45 * hud.uiDt)) : at;
    if (v.z > 0 && glm::distance(seen, place) > 1) way = glm::normalize(seen - place);

    rect->anchorMin = rect->anchorMax = place / size;
    rect->scale = Vec2(1 + 0.07f * std::sin(6 * hud.uiNow));
    tri->degrees = glm::degrees(std::atan2(way.y, way.x));
    tri->position = 3.0f * way;
    tName->rect.position = label;
}

std::string PortalView::ShortLine(const Sim& sim, float m, float target) {
    const int goal = M3::RoundEven(100 * target), reached = Score::Hundredths(m);
    if (reached < goal)
        return L::F("Portal at <color=#c9a6ff>M {0}</color>   {1} short", Score::TargetText(target),
                    Score::VantText(static_cast<float>(goal - reached) / 100));
    if (const auto& boss = sim.bosses.boss) {
        const std::string name = Bosses::BossName(boss->kind);
        if (boss->dead || boss->dying)
            return L::F("<color=#c9a6ff>The {0} fell.</color> The portal was a moment away.", name);
        const float left = std::ceil(100 * boss->hp / std::max(boss->maxHp, 1.0f));
        return L::F("<color=#c9a6ff>The {0} still stands</color>   {1}% of it left", name,
                    std::clamp(static_cast<int>(left), 1, 100));
    }
    return L::T("<color=#c9a6ff>The portal's vantorel, reached.</color> So close.");
}

}  // namespace vantorel
