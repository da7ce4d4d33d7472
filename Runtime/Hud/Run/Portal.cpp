#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void PortalView::BuildPortalHud() {
    portalPtr = &Rect::Make("portal pointer", *hud.hud).Place(MID, MID, {0, 0}, {46, 46});
    portalPtr->active = false;
    portalPtr->takesTaps = false;
    Img(*portalPtr, circle, {0.07f, 0.04f, 0.12f, DarkA(0.5f)});
    Rect& edge = Rect::Make("ring", *portalPtr);
    edge.Stretch();
    Img(edge, ring, Violet);
    portalTri = &Rect::Make("tri", *portalPtr).Place(MID, MID, {0, 0}, {15, 18});
    portalTri->Show<TriGraphic>(Violet);
    Rect& t = Rect::Make("t", *portalPtr).Place(MID, MID, {0, 0}, {120, 12});
    tPortalPtr = &hud.Typed(t, 9, Violet, L::T("Portal"), Align::Center, 8);
}

namespace {

// A node's box, measured from the lower left of the run's interface.
PixelRect InHud(const Hud& hud, const Rect& node) {
    const PixelRect around = hud.hud->Area();
    const auto corners = node.Corners();
    const Vec2 a = hud.hud->FromScreen(corners[0]), b = hud.hud->FromScreen(corners[2]);
    const Vec2 low = glm::min(a, b) - Vec2(around.x, around.y), size = glm::abs(b - a);
    return {low.x, low.y, size.x, size.y};
}

bool Clear(const Hud& hud, Vec2 q) {
    constexpr float HALF = 27;
    return std::none_of(hud.plates.begin(), hud.plates.end(), [&](const Rect* node) {
        if (!node->Visible() || node->alpha < 0.05f) return false;
        const PixelRect box = InHud(hud, *node);
        return q.x + HALF > box.x && q.x - HALF < box.x + box.width && q.y + HALF > box.y &&
               q.y - HALF < box.y + box.height;
    });
}

}  // namespace

// Over the portal where that is in view, else at the rim in its direction, never on a plate or button.
void PortalView::UpdatePortalPointer() {
    const Camera* camera = sim.camera.Get();
    portalPtr->active = sim.portal.PortalOpen && sim.G.state == GS::Play && camera;
    if (!portalPtr->active) return;

    const Vec3 portal(sim.portal.PortalPos.x, 16, sim.portal.PortalPos.z);
    const Vec3 v = camera->ToViewport(portal);
    const Vec2 room = hud.hud->Size(), middle = room / 2.0f + Vec2(0, 20), radii = room / 2.0f - Vec2(40, 45);
    Vec2 at, way(0, -1);
    bool above = false;
    if (v.z > 0) {
        const Vec2 seen = (Vec2(v) - hud.safeMin) / (hud.safeMax - hud.safeMin) * room, off = (seen - middle) / radii;
        at = seen + Vec2(0, 40);
        above = glm::dot(off, off) <= 0.7f && Clear(hud, at);
        if (!above && seen != middle) way = glm::normalize(seen - middle);
    } else {
        const Vec2 local(camera->GetNode().PointToLocal(portal));
        if (glm::dot(local, local) > 1e-8f) way = glm::normalize(local);
    }
    if (!above) {
        float r = 1 / glm::length(way / radii);
        for (int tries = 0; tries < 14 && !Clear(hud, middle + r * way); ++tries) r *= 0.9f;
        at = middle + r * way;
    }

    portalPtr->anchorMin = portalPtr->anchorMax = at / room;
    portalPtr->scale = Vec2(1 + 0.07f * std::sin(6 * hud.uiNow));
    portalTri->degrees = glm::degrees(std::atan2(way.y, way.x));
    portalTri->position = 3.0f * way;
    tPortalPtr->rect.position = above ? Vec2(0, 33) : -36.0f * way;
}

std::string PortalView::PortalShortLine(const Sim& sim, float m, float target) {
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
