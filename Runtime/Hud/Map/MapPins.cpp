#include "Runtime/Hud/Map/MapPins.h"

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

using K = HudKit;

constexpr float STEM = 11;

static ImageGraphic& Layer(Rect& badge, const char* name, float size, const SpriteRef& sprite, const Color& c) {
    return K::Img(Rect::Make(name, badge).Place(K::MID, K::MID, {0, 0}, Vec2(size)), sprite, c);
}

void MapPins::BuildBadge(MapPin& pin) {
    const float d = pin.d;
    pin.badge = &Rect::Make("badge", *pin.rect).Place(BC, MID, {0, d / 2 + STEM}, Vec2(d + 14));
    Img(*pin.badge, nullptr, White, false, true);
    pin.badge->MakeButton([this, pick = pin.pick] { hud.map.Tap(pick); }).tints = false;

    pin.pulse = &Layer(*pin.badge, "pulse", d, ringMed, Breath);
    pin.halo = &Layer(*pin.badge, "halo", d + 12, ringMed, Ink);
    pin.ring = &Layer(*pin.badge, "ring", d, circle, Ink);
    Layer(*pin.badge, "fill", d - 4.5f, circle, PinFill);
    if (pin.cap) {
        pin.mark = &Layer(*pin.badge, "cap", 15, starOn, Ink);
    } else {
        Rect& n = Rect::Make("n", *pin.badge).Place(MID, MID, {0, 0}, Vec2(d));
        pin.mark = &Txt(n, hud.fBlack, 13, Ink, ToText(Progress::Slot(pin.pick) + 1), Align::Center);
    }
    pin.mark->rect.position = {0, 0.5f};
    pin.lockIcon = &Rect::Make("lock", *pin.badge).Place(MID, MID, {0, 0}, {10, 12});
    Padlock(*pin.lockIcon, {0, -1}, 0.55f, InkDim);
}

void MapPins::BuildPin(int pick) {
    const bool cap = Progress::Slot(pick) == Progress::CAPITAL;
    MapPin& pin = all.emplace_back(MapPin{.pick = pick, .cap = cap, .d = cap ? 31.0f : 26.0f});
    const float d = pin.d;
    pin.rect = &Rect::Make("pin " + Progress::Key(pick), *layer).Place(BL, BC, {0, 0}, {d + 16, d + 44});
    Img(Rect::Make("stem", *pin.rect).Place(BC, BC, {0, 0}, {1.6f, STEM}), white, Fade(Ink, 0.8f));
    BuildBadge(pin);

    pin.starsRect = &Rect::Make("stars", *pin.rect).Place(BC, BC, {0, d + 13.5f}, {34, 11});
    Img(*pin.starsRect, pill, PinFill, true);
    for (int i = 0; i < 3; ++i) {
        Rect& star = Rect::Make("s", *pin.starsRect);
        star.Place(MID, MID, {9 * static_cast<float>(i - 1), 0}, Vec2(8.5f));
        pin.stars[i] = &Img(star, starOff, StarDim);
    }
    pin.nameRect = &Rect::Make("name", *pin.rect).Place(BC, BC, {0, d + 24.5f}, {0, 14});
    Img(*pin.nameRect, pill, PinFill, true);
    Rect& name = Rect::Make("t", *pin.nameRect);
    name.Stretch();
    const Label& text = Txt(name, hud.fXBold, 10.5f, Ink, Progress::Name(pick), Align::Center, 8, true);
    pin.nameRect->size.x = std::ceil(text.PreferredWidth()) + 12;
}

void MapPins::Refresh(MapPin& pin, bool next) const {
    const ToldCampaign& told = hud.map.told;
    const bool open = told.Open(pin.pick), beaten = told.Beaten(pin.pick);
    pin.ring->color = !open ? Fade(Ink, 0.45f) : beaten ? Glint : next ? Breath : Fade(Ink, 0.8f);
    pin.mark->rect.active = open;
    pin.mark->color = beaten ? Glint : next ? Breath : Ink;
    pin.lockIcon->active = !open;
    pin.starsRect->active = beaten;
    GoalLine::ShowStars(pin.stars, told.StarMask(pin.pick));
    const bool chosen = hud.map.town.on && hud.map.selected == pin.pick;
    pin.halo->rect.active = chosen;
    const float above = pin.d + (chosen ? 19 : 13.5f);  // what lies within the halo
    pin.starsRect->position.y = above;
    pin.nameRect->position.y = above + (beaten ? 12 : 2);
    pin.pulse->rect.active = next;
}

// 1 at its ends, where `seconds` since `start` are over or haven't begun.
static float Swell(float now, float start, float seconds) {
    const float a = (now - start) / seconds;
    return a < 1 ? 1 + 0.35f * (1 - a) * std::sin(M3::PI * a) : 1;
}

static void Animate(MapPin& pin, float now) {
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
void MapPins::Place(MapPin& pin) const {
    const Vec3 at = hud.map.world->cam->ToViewport(MapWorld::PinAt(pin.pick));
    const bool seen = at.z > 0 && std::abs(at.x - 0.5f) < 0.7f && std::abs(at.y - 0.5f) < 0.7f;
    const Vec2 size = layer->Size();
    pin.rect->position = {static_cast<float>(M3::RoundEven(2 * size.x * at.x)) / 2,
                          static_cast<float>(M3::RoundEven(2 * size.y * at.y)) / 2};
    const float header = hud.Portrait() ? 170 : 78, top = size.y * hud.safeMax.y - header;
    const float over = size.y * at.y + STEM + pin.d + 26 - top;
    pin.rect->alpha = seen ? 1 - M3::Clamp01(over / 34) : 0;
    pin.rect->takesTaps = pin.rect->alpha > 0.4f;
}

void Padlock(Rect& parent, Vec2 at, float k, const Color& c) {
    auto piece = [&](const char* name, float up, Vec2 size, const SpriteRef& sprite) {
        K::Img(Rect::Make(name, parent).Place(K::MID, K::MID, at + Vec2(0, up * k), size * k), sprite, c);
    };
    piece("shackle", 5, {10, 12}, K::ringThick);
    piece("body", -1.5f, {14, 10}, K::white);
}

void MapPins::Build(Rect& touch) {
    layer = &Rect::Make("pins", touch);
    layer->Stretch();
    for (int pick = 0; pick < static_cast<int>(City::Cities().size()); ++pick) BuildPin(pick);
}

void MapPins::Refresh() {
    const int next = hud.map.told.NextTown(hud.map.page);
    for (MapPin& pin : all) {
        pin.rect->active = Progress::RegionOf(pin.pick) == hud.map.page;
        if (pin.rect->active) Refresh(pin, pin.pick == next);
    }
}

void MapPins::Update() {
    const Rect* top = Platform::TouchUI() ? nullptr : Pointers::Top(Input::MousePosition());
    for (MapPin& pin : all) {
        if (!pin.rect->active) continue;
        pin.under = Ease::Toward(pin.under, top == pin.badge ? 1 : 0, 10 * hud.uiDt);
        Place(pin);
        Animate(pin, hud.uiNow);
    }
}

}  // namespace vantorel
