// A pin over each town of the region shown, with its number, its stars or its padlock.
#include <algorithm>
#include <cmath>

#include "Engine/Format.h"
#include "Engine/Input.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Platform.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

using K = HudKit;

constexpr float STEM = 11;

ImageGraphic& Layer(Rect& badge, const char* name, float size, const SpriteRef& sprite, const Color& c) {
    return K::Img(Rect::Make(name, badge).Place(K::MID, K::MID, {0, 0}, Vec2(size)), sprite, c);
}

void BuildBadge(Hud& hud, MapPin& pin) {
    const float d = pin.d;
    pin.badge = &Rect::Make("badge", *pin.rt).Place(K::BC, K::MID, {0, d / 2 + STEM}, Vec2(d + 14));
    K::Img(*pin.badge, nullptr, K::White, false, true);
    pin.badge->MakeButton([&hud, pick = pin.pick] { hud.MapTap(pick); }).tints = false;

    pin.pulse = &Layer(*pin.badge, "pulse", d, K::ringMed, K::Breath);
    pin.halo = &Layer(*pin.badge, "halo", d + 12, K::ringMed, K::Ink);
    pin.ring = &Layer(*pin.badge, "ring", d, K::circle, K::Ink);
    Layer(*pin.badge, "fill", d - 4.5f, K::circle, K::PinFill);
    if (pin.cap) {
        pin.mark = &Layer(*pin.badge, "cap", 15, K::starOn, K::Ink);
    } else {
        Rect& n = Rect::Make("n", *pin.badge).Place(K::MID, K::MID, {0, 0}, Vec2(d));
        pin.mark = &K::Txt(n, hud.fBlack, 13, K::Ink, ToText(Progress::Slot(pin.pick) + 1), Align::Center);
    }
    pin.mark->rect.position = {0, 0.5f};
    pin.lockIcon = &Rect::Make("lock", *pin.badge).Place(K::MID, K::MID, {0, 0}, {10, 12});
    Padlock(*pin.lockIcon, {0, -1}, 0.55f, K::InkDim);
}

void BuildPin(Hud& hud, int pick) {
    const bool cap = Progress::Slot(pick) == Progress::CAPITAL;
    MapPin& pin = hud.map->pins.emplace_back(MapPin{.pick = pick, .cap = cap, .d = cap ? 31.0f : 26.0f});
    const float d = pin.d;
    pin.rt = &Rect::Make("pin " + Progress::Key(pick), *hud.map->pinsRT).Place(K::BL, K::BC, {0, 0}, {d + 16, d + 44});
    K::Img(Rect::Make("stem", *pin.rt).Place(K::BC, K::BC, {0, 0}, {1.6f, STEM}), K::white, K::Fade(K::Ink, 0.8f));
    BuildBadge(hud, pin);

    pin.starsRT = &Rect::Make("stars", *pin.rt).Place(K::BC, K::BC, {0, d + 13.5f}, {34, 11});
    K::Img(*pin.starsRT, K::pill, K::PinFill, true);
    for (int i = 0; i < 3; ++i) {
        Rect& star = Rect::Make("s", *pin.starsRT);
        star.Place(K::MID, K::MID, {9 * static_cast<float>(i - 1), 0}, Vec2(8.5f));
        pin.stars[i] = &K::Img(star, K::starOff, K::StarDim);
    }
    pin.nameRT = &Rect::Make("name", *pin.rt).Place(K::BC, K::BC, {0, d + 24.5f}, {0, 14});
    K::Img(*pin.nameRT, K::pill, K::PinFill, true);
    Rect& name = Rect::Make("t", *pin.nameRT);
    name.Stretch();
    const Label& text = K::Txt(name, hud.fXBold, 10.5f, K::Ink, Progress::Name(pick), Align::Center, 8, true);
    pin.nameRT->size.x = std::ceil(text.PreferredWidth()) + 12;
}

void Refresh(const Hud& hud, MapPin& pin, bool next) {
    const MapScreen& m = *hud.map;
    const bool open = Progress::IsUnlocked(pin.pick) && !Shut(hud, pin.pick), beaten = ShownBeaten(hud, pin.pick);
    pin.ring->color = !open ? K::Fade(K::Ink, 0.45f) : beaten ? K::Glint : next ? K::Breath : K::Fade(K::Ink, 0.8f);
    pin.mark->rect.active = open;
    pin.mark->color = beaten ? K::Glint : next ? K::Breath : K::Ink;
    pin.lockIcon->active = !open;
    pin.starsRT->active = beaten;
    Hud::ShowStars(pin.stars, ShownMask(hud, pin.pick));
    const bool chosen = m.popOpen && m.mapSel == pin.pick;
    pin.halo->rect.active = chosen;
    const float above = pin.d + (chosen ? 19 : 13.5f);  // what lies within the halo
    pin.starsRT->position.y = above;
    pin.nameRT->position.y = above + (beaten ? 12 : 2);
    pin.pulse->rect.active = next;
}

// 1 at its ends, where `seconds` since `start` are over or haven't begun.
float Swell(float now, float start, float seconds) {
    const float a = (now - start) / seconds;
    return a < 1 ? 1 + 0.35f * (1 - a) * std::sin(M3::PI * a) : 1;
}

void Animate(MapPin& pin, float now) {
    pin.badge->scale = Vec2((1 + 0.14f * pin.under) * Swell(now, pin.popT, 0.45f));
    const float shaken = now - pin.shakeT;
    pin.lockIcon->degrees = shaken < 0.35f ? 16 * (1 - shaken / 0.35f) * std::sin(70 * shaken) : 0;
    for (int i = 0; i < 3; ++i) {
        const float a = now - pin.starPopT[i];
        pin.stars[i]->rect.scale = Vec2(a < 0.4f ? 1 + 1.3f * std::exp(-9 * a) : 1);
    }
    if (pin.halo->rect.active) pin.halo->rect.scale = Vec2(1 + 0.1f * std::sin(4.2f * now));
    if (pin.pulse->rect.active) {
        const float p = std::min(std::fmod(now, 1.8f) / 1.44f, 1.0f);  // then it rests
        pin.pulse->rect.scale = Vec2(1 + 0.8f * p);
        pin.pulse->color.a = 0.6f * (1 - p);
    }
}

// On half units, so that it doesn't shimmer, and faded where the header begins.
void Place(const Hud& hud, MapPin& pin) {
    const MapScreen& m = *hud.map;
    const Vec3 at = m.map3d->cam->ToViewport(MapWorld::PinAt(pin.pick));
    const bool seen = at.z > 0 && std::abs(at.x - 0.5f) < 0.7f && std::abs(at.y - 0.5f) < 0.7f;
    const Vec2 layer = m.pinsRT->Size();
    pin.rt->position = {static_cast<float>(M3::RoundEven(2 * layer.x * at.x)) / 2,
                        static_cast<float>(M3::RoundEven(2 * layer.y * at.y)) / 2};
    const float header = hud.Portrait() ? 170 : 78, top = layer.y * hud.safeMax.y - header;
    const float over = layer.y * at.y + STEM + pin.d + 26 - top;
    pin.rt->alpha = seen ? 1 - M3::Clamp01(over / 34) : 0;
    pin.rt->takesTaps = pin.rt->alpha > 0.4f;
}

}  // namespace

void Padlock(Rect& parent, Vec2 at, float k, const Color& c) {
    auto piece = [&](const char* name, float up, Vec2 size, const SpriteRef& sprite) {
        K::Img(Rect::Make(name, parent).Place(K::MID, K::MID, at + Vec2(0, up * k), size * k), sprite, c);
    };
    piece("shackle", 5, {10, 12}, K::ringThick);
    piece("body", -1.5f, {14, 10}, K::white);
}

void BuildPins(Hud& hud) {
    MapScreen& m = *hud.map;
    m.pinsRT = &Rect::Make("pins", *m.touch);  // a drag or the wheel may begin on one
    m.pinsRT->Stretch();
    for (int pick = 0; pick < static_cast<int>(City::Cities().size()); ++pick) BuildPin(hud, pick);
}

void RefreshPins(Hud& hud) {
    const int next = NextTown(hud, hud.map->mapPage);
    for (MapPin& pin : hud.map->pins) {
        pin.rt->active = Progress::RegionOf(pin.pick) == hud.map->mapPage;
        if (pin.rt->active) Refresh(hud, pin, pin.pick == next);
    }
}

void UpdatePins(Hud& hud) {
    const Rect* top = Platform::TouchUI() ? nullptr : Pointers::Top(Input::MousePosition());
    for (MapPin& pin : hud.map->pins) {
        if (!pin.rt->active) continue;
        pin.under = Ease::Toward(pin.under, top == pin.badge ? 1 : 0, 10 * hud.uiDt);
        Place(hud, pin);
        Animate(pin, hud.uiNow);
    }
}

}  // namespace vantorel
