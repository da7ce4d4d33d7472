// The frame around the launcher's show on the kaiju's back: bars, a title that slams in, and a line on what it does.
#include <algorithm>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using Kind = Gear::GearShowKind;

constexpr float LEAVE_FOR = 0.3f;

void GearShow::Lay() {
    const bool tall = hud.Portrait();
    const Vec2 on(0.5f, tall ? 0.8f : 0.79f);
    auto place = [&](Label& text, float size, Vec2 position, Vec2 room) {
        text.size = size;
        text.rect.Place(on, MID, position, room);
    };
    if (tall) {
        place(*kicker, 12, {0, 36}, {380, 16});
        place(*title, 40, {0, 0}, {380, 50});
        stamp->Place(on, MID, {0, -46}, {160, 38});
        stampText->size = 26;
        line->rect.Place(BC, BC, {0, 30}, {360, 20});
        line->size = 12;
    } else {
        place(*kicker, 12, {0, 58}, {400, 16});
        place(*title, 72, {0, 0}, {760, 84});
        stamp->Place(on, MID, {0, -60}, {200, 44});
        stampText->size = 32;
        line->rect.Place(BC, BC, {0, 18}, {680, 20});
        line->size = 14;
    }
    landRing.image->rect.Place(on, MID, title->rect.position, {110, 110});
    roarRing.image->rect.Place(on, MID, stamp->position, {110, 110});
}

void GearShow::Build() {
    auto part = [&](const char* name) -> Rect& { return Rect::Make(name, *root); };
    root = &Rect::Make("launcher show", *hud.root);
    root->Stretch();
    Rect& veil = part("veil");  // a tap anywhere hurries it
    veil.Stretch();
    Img(veil, nullptr, White, false, true);
    veil.MakeButton([this] { Hurry(); });
    auto bar = [&](const char* name, float edge) {
        Rect& r = part(name);
        r.anchorMin = {0, edge};
        r.anchorMax = {1, edge};
        r.pivot = {0.5f, edge};
        r.size = {0, 0};
        Img(r, white, Color(0, 0, 0));
        return &r;
    };
    barTop = bar("bar top", 1);
    barBottom = bar("bar bottom", 0);
    for (Ring* ring : {&landRing, &roarRing})
        ring->image = &Img(part("ring"), ringMed, ring == &landRing ? Ink : Breath);

    kicker = &Txt(part("kicker"), hud.fType, 12, Breath, L::T("Add-on"), Align::Center, 14, true);
    title = &Txt(part("title"), hud.fBlack, 72, Ink, L::T("Spine rockets"), Align::Center, 3, true);
    stamp = &part("stamp");
    Img(*stamp, plate, Fade(Breath, 0.16f), true);
    stamp->degrees = -5;
    Rect& stamped = Rect::Make("t", *stamp);
    stamped.Stretch();
    stampText = &Txt(stamped, hud.fBlack, 32, Breath, L::T("Armed"), Align::Center, 12, true);
    title->material = stampText->material = hud.matShadow;
    line = &Txt(part("line"), hud.fTextB, 14, Ink, "", Align::Center);
    line->material = Underlay(hud.fTextB, {0, 0, 0, 0.85f}, 0.8f, -0.5f);
    for (Label* text : {title, stampText, line}) DuelView::Shrinking(*text, 8);
}

void GearShow::Release() {
    if (Rect* below = card.Get()) {
        below->alpha = 1;
        below->takesTaps = below->interactable = true;
    }
    card = nullptr;
}

void GearShow::Begin(Kind next) {
    if (!root) Build();
    on = true;
    kind = next;
    leaving = landRing.age = roarRing.age = -1;
    land = sim.gear.GsLandAt();
    loaded = sim.gear.GsLoadEnd();
    roar = sim.gear.GsRoarAt();
    salvo = sim.gear.GsSalvoAt();
    line->text = kind == Kind::Full
                     ? L::F("Tap its button in a duel: {0} rockets at the tallest building ahead", sim.gear.gearShowN)
                     : L::F("Spine rockets: {0} a volley", sim.gear.gearShowN);
    Release();
    cardFade = kind == Kind::Full && !hud.At(Menu::Kaiju) ? 0 : 0.25f;
    card = hud.At(Menu::Kaiju) ? RectRef(hud.kaiju.card) : RectRef(hud.At(Menu::Hub) ? hud.hub.card : nullptr);
    if (Rect* below = card.Get()) below->takesTaps = below->interactable = false;
    root->SetLast();
    root->active = true;
}

void GearShow::End() {
    on = false;
    Release();
    root->active = false;
}

void GearShow::Spread(Ring& ring, bool begun, float to, float lasts) const {
    if (begun) ring.age = ring.age < 0 ? 0 : ring.age + hud.uiDt;
    const float a = M3::Clamp01(ring.age / lasts);
    ring.image->rect.active = begun && a < 1;
    ring.image->rect.scale = Vec2(0.7f + (to - 0.7f) * Ease::OutC(a));
    ring.image->rect.alpha = (1 - a) * (1 - a);
}

// The title slams in as the launcher lands, its stamp with the roar; both make room for the salvo.
void GearShow::ShowTitle(float seen) {
    const bool full = kind == Kind::Full;
    if (full) seen *= 1 - M3::SmoothStep(salvo + 0.6f, salvo + 1, t);
    const float titled = full ? seen * M3::SmoothStep(land, land + 0.06f, t) : 0;
    kicker->rect.alpha = title->rect.alpha = titled;
    title->rect.scale = Vec2(Punch(t - land, 1.9f));
    stamp->alpha = full ? seen * M3::SmoothStep(roar, roar + 0.05f, t) : 0;
    stamp->scale = Vec2(Punch(t - roar, 2.3f));
    Spread(landRing, full && t >= land, 4.2f, 0.5f);
    Spread(roarRing, full && t >= roar, 2.6f, 0.4f);
}

void GearShow::Hurry() {
    if (sim.gear.gearShow != Kind::None) sim.gear.GearShowSpeed = 3;
}

void GearShow::Update() {
    const Kind now = sim.gear.gearShow;
    const bool runs = now != Kind::None && now != Kind::Off;
    if (!runs && !on) return;
    if (runs && (!on || leaving >= 0 || kind != now)) Begin(now);
    if (runs)
        t = sim.gear.gearShowT;
    else
        leaving = std::max(leaving, 0.0f) + hud.uiDt;
    const float left = M3::Clamp01(leaving / LEAVE_FOR);
    if (left >= 1) return End();

    Lay();
    const bool full = kind == Kind::Full;
    const float bar = full ? 0.1f * hud.root->Size().y * (1 - left) * Ease::OutC(M3::Clamp01(t / 0.35f)) : 0;
    barTop->size.y = barBottom->size.y = bar;
    if (Rect* below = card.Get()) below->alpha = std::max(left, cardFade > 0 ? 1 - M3::Clamp01(t / cardFade) : 0);
    ShowTitle(1 - left);
    line->rect.alpha = (1 - left) * (full ? M3::SmoothStep(salvo + 0.9f, salvo + 1.2f, t)
                                          : M3::SmoothStep(loaded - 0.25f, loaded + 0.05f, t));
}

}  // namespace vantorel
