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

using K = HudKit;

// What lies in a layer at the place of something else.
static Rect& MakeAt(Rect& layer, const char* name, const Rect& place, Vec2 size) {
    const PixelRect area = place.Area();
    const Vec2 middle(area.x + area.width / 2, area.y + area.height / 2);
    return Rect::Make(name, layer).Place(layer.pivot, K::MID, layer.From(place, middle), size);
}

// False when it is over.
static bool Animate(MapFx::Fx& fx, float now, float dt) {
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

void MapFx::BuildBanner() {
    banner = &Rect::Make("conquered", *hud.map.card).Place({0.5f, 0.3f}, MID, {0, -14}, {700, 110});
    banner->takesTaps = false;
    Label& kicker =
        TxtAt(*banner, "kicker", TC, {0, 0}, {700, 14}, hud.fType, 11, Glint, L::T("Region conquered"), 14, true);
    kicker.material = hud.matType;
    tBanName = &TxtAt(*banner, "name", TC, {0, -18}, {700, 64}, hud.fBlack, 58, Ink, "", 2, true);
    tBanName->material = hud.matShadow;
    Fit(*tBanName, 0.5f);
    bannerRule = &Rect::Make("rule", *banner).Place(TC, TC, {0, -88}, {220, 2});
    Img(*bannerRule, white, Glint);
}

void MapFx::AnimateBanner(float now) {
    if (!banner || !banner->active) return;
    const float a = now - banAt, in = Ease::OutQ(M3::Clamp01(a / 0.3f));
    banner->alpha = a < 2.1f ? in : 1 - M3::Clamp01((a - 2.1f) / 0.4f);
    banner->scale = Vec2(1.18f - 0.18f * in);
    bannerRule->size.x = 220 * Ease::OutQ(M3::Clamp01(2 * (a - 0.1f)));
    banner->active = a <= 2.5f;
}

// A new skin ---------------------------------------------------------------------------------------------------------

void MapFx::WearSkin() {
    toast->active = false;
    if (!toastSkin || !Skins::Wear(toastSkin)) return;
    sim.kaiju.SetSkin(toastSkin);
    MapWorld& world = *hud.map.world;
    world.PlaceKaiju();
    world.DustCloud(world.kaiju->pos + Vec3(0, 0.2f, 0), 1.6f, world.showT, 4);
    sim.sound.Sfx("growup", 0.5f);
    Haptics::Impact(0.5f);
}

void MapFx::BuildToast() {
    toast = &Rect::Make("new skin", *hud.map.area);
    Rect& panel = toast->Place(BC, BC, {40, 20}, {262, 76});
    Img(panel, plate, White, true, true);
    Fill(panel);
    panel.Child("fill")->graphic->color = Fade(VeilC, 0.97f);
    TxtAt(panel, "kicker", TL, {14, -12}, {160, 12}, hud.fType, 9, Glint, L::T("New kaiju"), 10, true);
    tToastName = &TxtAt(panel, "name", TL, {13, -27}, {160, 26}, hud.fXBold, 23, Ink, "", 3, true);
    Fit(*tToastName, 0.5f);
    Primary(hud.Btn(panel, L::T("Wear"), TR, {-10, -9}, {76, 32}, hud.fBlack, 17, 8, [this] { WearSkin(); }), Glint);
    hud.Btn(panel, L::T("Later"), TR, {-10, -45}, {76, 23}, hud.fXBold, 11, 6, [this] { toast->active = false; });
}

// Above the chosen town's card where the screen stands upright, and else above the daily city where that reaches so
// far.
void MapFx::PlaceToast() const {
    const MapScreen& m = hud.map;
    const bool above = hud.Portrait() && m.town.card->active;
    const float room = m.area->Size().x / 2 - 40 - toast->size.x / 2;
    const Vec2 lying(40, room < m.daily.rect->size.x + 24 ? 82 : 20);
    toast->position = hud.Portrait() ? Vec2(0, above ? m.town.card->position.y + 10 : 82) : lying;
}

void MapFx::Burst(Rect& layer, Rect& on, float scale, const Color& c, float dur) {
    Rect& ring = MakeAt(layer, "burst", on, {30, 30});
    Img(ring, ringMed, c);
    all.push_back(
        {.kind = Fx::Ring, .node = RectRef(&ring), .t0 = hud.uiNow, .dur = dur, .grown = scale, .on = RectRef(&on)});
}

void MapFx::Debris(Rect& layer, const Rect& lock, float k) {
    const float scale = lock.WorldScale().x / std::max(layer.WorldScale().x, 0.001f);
    bool first = true;
    for (const auto& child : lock.Children()) {
        const auto* image = child->Get<ImageGraphic>();
        if (!image) continue;
        Rect& piece = MakeAt(layer, "piece", *child, child->Size() * scale);
        Img(piece, image->sprite, image->color);
        all.push_back({.kind = Fx::Piece,
                       .node = RectRef(&piece),
                       .t0 = hud.uiNow,
                       .dur = 0.6f,
                       .v = k * (first ? Vec2(-38, 120) : Vec2(42, 40)),
                       .w = first ? 420.0f : -260.0f});
        first = false;
    }
}

void MapFx::Clear() {
    for (Fx& fx : all)
        if (fx.node) fx.node->Destroy();
    all.clear();
}

void MapFx::RegionBanner(int capital) {
    if (!banner) BuildBanner();
    tBanName->text = L::T(City::Regions()[Progress::RegionOf(capital)].name);
    banAt = hud.uiNow;
    banner->active = true;
    banner->SetLast();
}

void MapFx::SkinToast(const SkinDef& skin) {
    if (!toast) BuildToast();
    toastSkin = &skin;
    tToastName->text = L::T(skin.name);
    toastAt = hud.uiNow;
    toast->active = true;
    toast->SetLast();
    sim.sound.Sfx("skin", 0.8f);
}

void MapFx::Update() {
    const float dt = hud.showDt;
    std::erase_if(all, [&](Fx& fx) {
        if (Animate(fx, hud.uiNow, dt)) return false;
        if (fx.node) fx.node->Destroy();
        return true;
    });
    AnimateBanner(hud.uiNow);
    if (toast && toast->active) {
        toast->active = hud.uiNow - toastAt <= 14;
        PlaceToast();
    }
}

}  // namespace vantorel
