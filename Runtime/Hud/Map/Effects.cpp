#include <algorithm>
#include <cmath>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

using K = HudKit;

// What lies in a layer at the place of something else.
Rect& MakeAt(Rect& layer, const char* name, const Rect& place, Vec2 size) {
    const PixelRect area = place.Area();
    const Vec2 middle(area.x + area.width / 2, area.y + area.height / 2);
    return Rect::Make(name, layer).Place(layer.pivot, K::MID, layer.From(place, middle), size);
}

// False when it is over.
bool Animate(MapFx::Fx& fx, float now, float dt) {
    const float p = (now - fx.t0) / fx.dur;
    if (p >= 1 || !fx.node) return false;
    Rect& node = *fx.node;
    if (fx.kind == MapFx::Fx::Ring) {
        if (fx.on) node.position = node.Parent()->From(*fx.on, Vec2(0));
        node.scale = Vec2(M3::Lerp(0.7f, fx.grown, Ease::OutQ(p)));
        node.graphic->color.a = 0.9f * (1 - p);
    } else {
        constexpr float GRAVITY = 520;
        fx.v.y -= GRAVITY * dt;
        node.position += fx.v * dt;
        node.degrees += fx.w * dt;
        node.graphic->color.a = 1 - p * p;
    }
    return true;
}

// The region's name over the map -------------------------------------------------------------------------------------

void BuildBanner(Hud& hud) {
    MapFx& fx = *hud.mapFx;
    fx.banMap = &Rect::Make("conquered", *hud.map->mapCard).Place({0.5f, 0.3f}, K::MID, {0, -14}, {700, 110});
    fx.banMap->takesTaps = false;
    Label& kicker = K::TxtAt(*fx.banMap, "kicker", K::TC, {0, 0}, {700, 14}, hud.fType, 11, K::Glint,
                             L::T("Region conquered"), 14, true);
    kicker.material = hud.matType;
    fx.tBanName = &K::TxtAt(*fx.banMap, "name", K::TC, {0, -18}, {700, 64}, hud.fBlack, 58, K::Ink, "", 2, true);
    fx.tBanName->material = hud.matShadow;
    K::Fit(*fx.tBanName, 0.5f);
    fx.banRule = &Rect::Make("rule", *fx.banMap).Place(K::TC, K::TC, {0, -88}, {220, 2});
    K::Img(*fx.banRule, K::white, K::Glint);
}

void AnimateBanner(MapFx& fx, float now) {
    if (!fx.banMap || !fx.banMap->active) return;
    const float a = now - fx.banAt, in = Ease::OutQ(M3::Clamp01(a / 0.3f));
    fx.banMap->alpha = a < 2.1f ? in : 1 - M3::Clamp01((a - 2.1f) / 0.4f);
    fx.banMap->scale = Vec2(1.18f - 0.18f * in);
    fx.banRule->size.x = 220 * Ease::OutQ(M3::Clamp01(2 * (a - 0.1f)));
    fx.banMap->active = a <= 2.5f;
}

// A new skin ---------------------------------------------------------------------------------------------------------

void ToastWear(Hud& hud) {
    MapFx& fx = *hud.mapFx;
    fx.toast->active = false;
    if (!fx.toastSkin || !Skins::Wear(fx.toastSkin)) return;
    hud.sim.kaiju.SetSkin(fx.toastSkin);
    MapWorld& world = *hud.map->map3d;
    world.PlaceKaiju();
    world.DustCloud(world.kaiju->pos + Vec3(0, 0.2f, 0), 1.6f, world.showT, 4);
    hud.sim.sound.Sfx("growup", 0.5f);
    Haptics::Impact(0.5f);
}

void BuildToast(Hud& hud) {
    MapFx& fx = *hud.mapFx;
    fx.toast = hud.map->toast = &Rect::Make("new skin", *hud.map->mapArea);
    Rect& toast = fx.toast->Place(K::BC, K::BC, {40, 20}, {262, 76});
    K::Img(toast, K::plate, K::White, true, true);
    K::Fill(toast);
    toast.Child("fill")->graphic->color = K::Fade(K::VeilC, 0.97f);
    K::TxtAt(toast, "kicker", K::TL, {14, -12}, {160, 12}, hud.fType, 9, K::Glint, L::T("New kaiju"), 10, true);
    fx.tToastName = &K::TxtAt(toast, "name", K::TL, {13, -27}, {160, 26}, hud.fXBold, 23, K::Ink, "", 3, true);
    K::Fit(*fx.tToastName, 0.5f);
    K::Primary(hud.Btn(toast, L::T("Wear"), K::TR, {-10, -9}, {76, 32}, hud.fBlack, 17, 8, [&hud] { ToastWear(hud); }),
               K::Glint);
    hud.Btn(toast, L::T("Later"), K::TR, {-10, -45}, {76, 23}, hud.fXBold, 11, 6, [&toast] { toast.active = false; });
}

// Above the chosen town's card where the screen stands upright, and else above the daily city where that reaches so
// far.
void PlaceToast(const Hud& hud) {
    const MapScreen& m = *hud.map;
    const bool above = hud.Portrait() && m.pop->active;
    const float room = m.mapArea->Size().x / 2 - 40 - m.toast->size.x / 2;
    const Vec2 lying(40, room < m.dailyRT->size.x + 24 ? 82 : 20);
    m.toast->position = hud.Portrait() ? Vec2(0, above ? m.pop->position.y + 10 : 82) : lying;
}

// The daily city's panel ---------------------------------------------------------------------------------------------

void AnimateDaily(const MapScreen& m, float now) {
    const float shaken = now - m.dailyShakeT, popped = now - m.dailyPopT;
    m.dailyLock->degrees = shaken < 0.35f ? 14 * std::sin(70 * shaken) * (1 - shaken / 0.35f) : 0;
    m.dailyRT->scale = Vec2(popped < 0.5f ? 1 + 0.12f * std::sin(M3::TAU * popped) : 1);
}

}  // namespace

void Burst(Hud& hud, Rect& layer, Rect& on, float scale, const Color& c, float dur) {
    Rect& ring = MakeAt(layer, "burst", on, {30, 30});
    K::Img(ring, K::ringMed, c);
    hud.mapFx->fxs.push_back({.kind = MapFx::Fx::Ring,
                              .node = RectRef(&ring),
                              .t0 = hud.uiNow,
                              .dur = dur,
                              .grown = scale,
                              .on = RectRef(&on)});
}

void Debris(Hud& hud, Rect& layer, const Rect& lock, float k) {
    const float scale = lock.WorldScale().x / std::max(layer.WorldScale().x, 0.001f);
    bool first = true;
    for (const auto& child : lock.Children()) {
        const auto* image = child->Get<ImageGraphic>();
        if (!image) continue;
        Rect& piece = MakeAt(layer, "piece", *child, child->Size() * scale);
        K::Img(piece, image->sprite, image->color);
        hud.mapFx->fxs.push_back({.kind = MapFx::Fx::Piece,
                                  .node = RectRef(&piece),
                                  .t0 = hud.uiNow,
                                  .dur = 0.6f,
                                  .v = k * (first ? Vec2(-38, 120) : Vec2(42, 40)),
                                  .w = first ? 420.0f : -260.0f});
        first = false;
    }
}

void ClearFx(Hud& hud) {
    for (MapFx::Fx& fx : hud.mapFx->fxs)
        if (fx.node) fx.node->Destroy();
    hud.mapFx->fxs.clear();
}

void RegionBanner(Hud& hud, int capital) {
    MapFx& fx = *hud.mapFx;
    if (!fx.banMap) BuildBanner(hud);
    fx.tBanName->text = L::T(City::Regions()[Progress::RegionOf(capital)].name);
    fx.banAt = hud.uiNow;
    fx.banMap->active = true;
    fx.banMap->SetLast();
}

void SkinToast(Hud& hud, const SkinDef& skin) {
    MapFx& fx = *hud.mapFx;
    if (!fx.toast) BuildToast(hud);
    fx.toastSkin = &skin;
    fx.tToastName->text = L::T(skin.name);
    fx.toastAt = hud.uiNow;
    fx.toast->active = true;
    fx.toast->SetLast();
    hud.sim.sound.Sfx("skin", 0.8f);
}

void Hud::UpdateFx() {
    const MapScreen& m = *map;
    const float dt = showDt;
    std::erase_if(mapFx->fxs, [&](MapFx::Fx& fx) {
        if (Animate(fx, uiNow, dt)) return false;
        if (fx.node) fx.node->Destroy();
        return true;
    });
    AnimateBanner(*mapFx, uiNow);
    AnimateDaily(m, uiNow);
    if (m.toast && m.toast->active) {
        m.toast->active = uiNow - mapFx->toastAt <= 14;
        PlaceToast(*this);
    }
    if (m.popOpen) {
        const float e = Ease::OutC(M3::Clamp01((uiNow - m.popInAt) / 0.35f));
        m.pop->alpha = e;
        m.pop->scale = Vec2(0.96f + 0.04f * e);
    }
}

// Falls onto its place in a fifth of a second, a little too far, and settles.
float Hud::Punch(float u, float from) {
    if (u <= 0) return from;
    if (u < 0.2f) return from + (0.95f - from) * Ease::InQ(u / 0.2f);
    return 0.95f + 0.05f * Ease::OutC(M3::Clamp01(4 * (u - 0.2f)));
}

}  // namespace vantorel
