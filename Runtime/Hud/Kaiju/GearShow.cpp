// The frame around the launcher's show on the kaiju's back: bars, a title that slams in, and a line on what it does.
#include <algorithm>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using K = HudKit;
using Kind = Gear::GearShowKind;

struct GearShow {
    struct Ring {
        ImageGraphic* image = nullptr;
        float age = -1;  // seconds
    };
    Rect *root = nullptr, *barTop = nullptr, *barBottom = nullptr, *stamp = nullptr;
    Label *kicker = nullptr, *title = nullptr, *stampText = nullptr, *line = nullptr;
    Ring landRing, roarRing;

    Kind kind = Kind::None;
    float t = 0;         // of the show; stands still when that is over
    float leaving = -1;  // seconds since then
    float land = 0, loaded = 0, roar = 0, salvo = 0;
    float cardFade = 0;
    RectRef card;  // that lies below and has to go
};

namespace {

constexpr float LeaveFor = 0.3f;

void LayShow(const Hud& hud, GearShow& show) {
    const bool tall = hud.Portrait();
    const Vec2 on(0.5f, tall ? 0.8f : 0.79f);
    auto place = [&](Label& text, float size, Vec2 position, Vec2 room) {
        text.size = size;
        text.rect.Place(on, K::MID, position, room);
    };
    if (tall) {
        place(*show.kicker, 12, {0, 36}, {380, 16});
        place(*show.title, 40, {0, 0}, {380, 50});
        show.stamp->Place(on, K::MID, {0, -46}, {160, 38});
        show.stampText->size = 26;
        show.line->rect.Place(K::BC, K::BC, {0, 30}, {360, 20});
        show.line->size = 12;
    } else {
        place(*show.kicker, 12, {0, 58}, {400, 16});
        place(*show.title, 72, {0, 0}, {760, 84});
        show.stamp->Place(on, K::MID, {0, -60}, {200, 44});
        show.stampText->size = 32;
        show.line->rect.Place(K::BC, K::BC, {0, 18}, {680, 20});
        show.line->size = 14;
    }
    show.landRing.image->rect.Place(on, K::MID, show.title->rect.position, {110, 110});
    show.roarRing.image->rect.Place(on, K::MID, show.stamp->position, {110, 110});
}

void BuildShow(Hud& hud) {
    hud.gearCard = std::make_shared<GearShow>();
    GearShow& show = *hud.gearCard;
    auto part = [&](const char* name) -> Rect& { return Rect::Make(name, *show.root); };
    show.root = &Rect::Make("launcher show", *hud.root);
    show.root->Stretch();
    Rect& veil = part("veil");  // a tap anywhere hurries it
    veil.Stretch();
    K::Img(veil, nullptr, K::White, false, true);
    veil.MakeButton([&hud] { hud.HurryGearShow(); });
    auto bar = [&](const char* name, float edge) {
        Rect& r = part(name);
        r.anchorMin = {0, edge};
        r.anchorMax = {1, edge};
        r.pivot = {0.5f, edge};
        r.size = {0, 0};
        K::Img(r, K::white, Color(0, 0, 0));
        return &r;
    };
    show.barTop = bar("bar top", 1);
    show.barBottom = bar("bar bottom", 0);
    for (GearShow::Ring* ring : {&show.landRing, &show.roarRing})
        ring->image = &K::Img(part("ring"), K::ringMed, ring == &show.landRing ? K::Ink : K::Breath);

    show.kicker = &K::Txt(part("kicker"), hud.fType, 12, K::Breath, L::T("Add-on"), Align::Center, 14, true);
    show.title = &K::Txt(part("title"), hud.fBlack, 72, K::Ink, L::T("Spine rockets"), Align::Center, 3, true);
    show.stamp = &part("stamp");
    K::Img(*show.stamp, K::plate, K::Fade(K::Breath, 0.16f), true);
    show.stamp->degrees = -5;
    Rect& stampText = Rect::Make("t", *show.stamp);
    stampText.Stretch();
    show.stampText = &K::Txt(stampText, hud.fBlack, 32, K::Breath, L::T("Armed"), Align::Center, 12, true);
    show.title->material = show.stampText->material = hud.matShadow;
    show.line = &K::Txt(part("line"), hud.fTextB, 14, K::Ink, "", Align::Center);
    show.line->material = K::Underlay(hud.fTextB, {0, 0, 0, 0.85f}, 0.8f, -0.5f);
    for (Label* text : {show.title, show.stampText, show.line}) DuelView::Shrinking(*text, 8);
}

void Release(GearShow& show) {
    if (Rect* card = show.card.Get()) {
        card->alpha = 1;
        card->takesTaps = card->interactable = true;
    }
    show.card = nullptr;
}

void Begin(Hud& hud, Kind kind) {
    if (!hud.gearCard) BuildShow(hud);
    GearShow& show = *hud.gearCard;
    const Sim& sim = hud.sim;
    hud.gsOn = true;
    show.kind = kind;
    show.leaving = show.landRing.age = show.roarRing.age = -1;
    show.land = sim.gear.GsLandAt();
    show.loaded = sim.gear.GsLoadEnd();
    show.roar = sim.gear.GsRoarAt();
    show.salvo = sim.gear.GsSalvoAt();
    show.line->text = kind == Kind::Full ? L::F("Tap its button in a duel: {0} rockets at the tallest building ahead",
                                                sim.gear.gearShowN)
                                         : L::F("Spine rockets: {0} a volley", sim.gear.gearShowN);
    Release(show);
    show.cardFade = kind == Kind::Full && !hud.skinOpen ? 0 : 0.25f;
    show.card = hud.skinOpen ? RectRef(hud.kaiju->card) : RectRef(hud.hubOpen ? hud.hubScreen->hubCard : nullptr);
    if (Rect* card = show.card.Get()) card->takesTaps = card->interactable = false;
    show.root->SetLast();
    show.root->active = true;
}

void End(Hud& hud) {
    hud.gsOn = false;
    Release(*hud.gearCard);
    hud.gearCard->root->active = false;
}

void Spread(const Hud& hud, GearShow::Ring& ring, bool begun, float to, float lasts) {
    if (begun) ring.age = ring.age < 0 ? 0 : ring.age + hud.uiDt;
    const float a = M3::Clamp01(ring.age / lasts);
    ring.image->rect.active = begun && a < 1;
    ring.image->rect.scale = Vec2(0.7f + (to - 0.7f) * Ease::OutC(a));
    ring.image->rect.alpha = (1 - a) * (1 - a);
}

// The title slams in as the launcher lands, its stamp with the roar; both make room for the salvo.
void ShowTitle(const Hud& hud, GearShow& show, float seen) {
    const float t = show.t;
    const bool full = show.kind == Kind::Full;
    if (full) seen *= 1 - M3::SmoothStep(show.salvo + 0.6f, show.salvo + 1, t);
    const float titled = full ? seen * M3::SmoothStep(show.land, show.land + 0.06f, t) : 0;
    show.kicker->rect.alpha = show.title->rect.alpha = titled;
    show.title->rect.scale = Vec2(Hud::Punch(t - show.land, 1.9f));
    show.stamp->alpha = full ? seen * M3::SmoothStep(show.roar, show.roar + 0.05f, t) : 0;
    show.stamp->scale = Vec2(Hud::Punch(t - show.roar, 2.3f));
    Spread(hud, show.landRing, full && t >= show.land, 4.2f, 0.5f);
    Spread(hud, show.roarRing, full && t >= show.roar, 2.6f, 0.4f);
}

}  // namespace

void Hud::HurryGearShow() {
    if (sim.gear.gearShow != Kind::None) sim.gear.GearShowSpeed = 3;
}

void Hud::UpdateGearShowUi() {
    const Kind kind = sim.gear.gearShow;
    const bool runs = kind != Kind::None && kind != Kind::Off;
    if (!runs && !gsOn) return;
    if (runs && (!gsOn || gearCard->leaving >= 0 || gearCard->kind != kind)) Begin(*this, kind);
    GearShow& show = *gearCard;
    if (runs)
        show.t = sim.gear.gearShowT;
    else
        show.leaving = std::max(show.leaving, 0.0f) + uiDt;
    const float left = M3::Clamp01(show.leaving / LeaveFor), t = show.t;
    if (left >= 1) return End(*this);

    LayShow(*this, show);
    const bool full = show.kind == Kind::Full;
    const float bar = full ? 0.1f * root->Size().y * (1 - left) * Ease::OutC(M3::Clamp01(t / 0.35f)) : 0;
    show.barTop->size.y = show.barBottom->size.y = bar;
    if (Rect* card = show.card.Get())
        card->alpha = std::max(left, show.cardFade > 0 ? 1 - M3::Clamp01(t / show.cardFade) : 0);
    ShowTitle(*this, show, 1 - left);
    show.line->rect.alpha = (1 - left) * (full ? M3::SmoothStep(show.salvo + 0.9f, show.salvo + 1.2f, t)
                                               : M3::SmoothStep(show.loaded - 0.25f, show.loaded + 0.05f, t));
}

}  // namespace vantorel
