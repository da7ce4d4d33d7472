#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

constexpr float TAP = 6;        // units that a finger may stray and still smash
constexpr float KNOB_WAY = 36;  // of the stick's knob
constexpr float CATCH = 1.12f;  // a button catches this much around itself
constexpr Color REFUSED{1, 0.31f, 0.25f};
constexpr Color TICK = HudPalette::H("#def0ff");

Color Mix(const Color& a, const Color& b, float t) { return Color(glm::mix(Vec4(a), Vec4(b), t)); }

// Two blinks in 0.6 seconds.
float Blink(float since) { return since < 0.6f ? 1 - std::abs(std::fmod(since, 0.3f) / 0.15f - 1) : 0; }

}  // namespace

// Building ------------------------------------------------------------------------------------------------------------

void TouchView::BuildStick() {
    Rect& stick = Rect::Make("stick", *rect).Place(BL, MID, {84, 104}, Vec2(2 * STICK_R));
    stickBase = &stick;
    stickDisc = &Img(stick, circle, BtnIdle);
    Rect& ticks = Rect::Make("ring", stick);
    ticks.Stretch();
    Img(ticks, tickRing, Fade(TICK, LightA(0.7f)));
    for (Vec2 size : {Vec2(1, 80.6f), Vec2(80.6f, 1)})
        Img(Rect::Make("cross", stick).Place(MID, MID, {0, 0}, size), white, Fade(TICK, LightA(0.3f)));
    stickKnob = &Rect::Make("knob", stick).Place(MID, MID, {0, 0}, {52, 52});
    Img(*stickKnob, circle, Fade(GlassC, DarkA(0.62f)));
    Rect& edge = Rect::Make("ring", *stickKnob);
    edge.Stretch();
    Img(edge, ring, Fade(Ink, LightA(0.75f)));
    Img(Rect::Make("dot", *stickKnob).Place(MID, MID, {0, 0}, {9, 9}), circle, Red);
}

struct TouchView::ButtonPlan {
    const char* caption;
    HudKit::Ic icon;
    Act act;
    bool hold, charge;
    int ability;
    Vec2 pos;  // from the lower right
    float r;
    Color edge, fg;
};

void TouchView::BuildButton(const ButtonPlan& plan) {
    const Vec2 size(2 * plan.r);
    Rect& b = Rect::Make(std::string("b ") + plan.caption, *rect).Place(BR, MID, plan.pos, size);
    ImageGraphic& disc = Img(b, circle, BtnIdle);
    auto layer = [&](const char* name, const SpriteRef& sprite, const Color& c) {
        Rect& r = Rect::Make(name, b);
        r.Stretch();
        return &Img(r, sprite, c);
    };
    ImageGraphic* ring = nullptr;
    if (plan.charge) {
        layer("track", ringFat, Fade(Ink, LightA(0.34f)));
        ring = layer("charge", ringFat, plan.edge);
        ring->kind = ImageGraphic::Kind::Radial;
    } else {
        layer("ticks", tickRing, Fade(plan.edge, LightA(0.7f)));
    }
    IconPair icon = Icon(b, plan.icon, 1.06f * plan.r, plan.fg, MID, {0, 0});
    Rect& t = Rect::Make("t", b).Place(MID, MID, {0, -0.56f * plan.r}, {1.32f * plan.r, 11});
    Label& caption = hud.Typed(t, 8.5f, plan.fg, gauges ? plan.caption : L::T(plan.caption), Align::Center, 4);
    caption.autoSize = true;
    caption.smallest = 5;
    buttons.push_back({&b, &disc, ring, icon, &caption, plan.act, plan.hold, plan.r, plan.fg, plan.edge, plan.ability});
}

// What the keys do, one below the other.
void TouchView::BuildKeys() {
    keys = &Rect::Make("keys", *hud.runRoot).Place(BL, BL, {14, 12}, {100, 80});
    hud.Shade(*keys, 14);
    const std::string rows[] = {L::T("<b>WASD</b> wade"),   L::T("<b>Click</b> smash"),
                                L::T("<b>Space</b> stomp"), L::T("<b>R</b> super stomp"),
                                L::T("<b>F</b> breath"),    L::T("<b>Drag</b> look around")};
    std::string text;
    for (const std::string& row : rows) text += (text.empty() ? "" : "\n") + row;
    Rect& lines = Rect::Make("t", *keys);
    lines.Stretch();
    Label& t = Txt(lines, hud.fText, 10, Ink, text, Align::BottomLeft);
    t.material = hud.matText;
    keys->size = t.Preferred(0);
}

void TouchView::Build() {
    rect = &Rect::Make("touch", *hud.runRoot);
    rect->Stretch();
    constexpr Color SUPER = H("#ddcbff");
    // clang-format off
    static constexpr const char *ADD_ON = L::N("Add-on");
    const ButtonPlan touch[] = {
        {L::N("Breath"), Ic::Breath, Act::None,  true,  true,  -1, {-62, 62},   44, Breath, Breath},
        {L::N("Super"),  Ic::Super,  Act::Leap,  false, true,  -1, {-160, 54},  36, Violet, SUPER},
        {L::N("Smash"),  Ic::Smash,  Act::Smash, false, false, -1, {-66, 160},  38, TICK,   Ink},
        {L::N("Stomp"),  Ic::Stomp,  Act::Stomp, false, false, -1, {-160, 150}, 36, TICK,   Ink},
        {ADD_ON,         Ic::Rocket, Act::None,  false, true,  0,  {-252, 62},  32, Plasma, Ink},
        {ADD_ON,         Ic::Roar,   Act::None,  false, true,  1,  {-246, 150}, 32, Plasma, Ink},
    };
    const ButtonPlan keyed[] = {
        {"F", Ic::Breath, Act::None, true,  true, -1, {-31, 31},  23, Breath, Breath},
        {"R", Ic::Super,  Act::Leap, false, true, -1, {-85, 31},  23, Violet, SUPER},
        {"1", Ic::Rocket, Act::None, false, true, 0,  {-193, 31}, 23, Plasma, Ink},
        {"2", Ic::Roar,   Act::None, false, true, 1,  {-139, 31}, 23, Plasma, Ink},
    };
    // clang-format on
    if (gauges) {
        BuildKeys();
        for (const ButtonPlan& plan : keyed) BuildButton(plan);
    } else {
        BuildStick();
        for (const ButtonPlan& plan : touch) BuildButton(plan);
    }
    ApplyCaptions();
}

void TouchView::Lay(bool portrait) {
    float room = 2 * (hud.safeUnits.x / 2 - (gauges ? 220.0f : 290.0f));  // between the buttons and as much on the left
    if (!gauges) {
        // Upright, the add-ons would lie on the stick; there they stand beside the vitals.
        buttons[4].rect->position = portrait ? Vec2(-44, 238) : Vec2(-252, 62);
        buttons[5].rect->position = portrait ? Vec2(-346, 238) : Vec2(-246, 150);
    }
    if (portrait) room = PowerUpView::PILL_W;
    hud.powerUps.pillsInRow = std::clamp(
        static_cast<int>((room + PowerUpView::PILL_GAP) / (PowerUpView::PILL_W + PowerUpView::PILL_GAP)), 1, 3);
}

void TouchView::ApplyCaptions() {
    captions = gauges || Store::Int(RUNS, 0) < CAPTION_RUNS;
    for (const TBtn& b : buttons) {
        b.label->rect.active = captions;
        b.icon.icon->rect.Parent()->position = {0, captions ? 4 : 0};
    }
}

// Fingers and mouse ---------------------------------------------------------------------------------------------------

int TouchView::ButtonAt(Vec2 pos) const {
    if (!rect->Visible()) return -1;
    const float scale = hud.canvas.Scale();
    for (size_t i = 0; i < buttons.size(); ++i) {
        const TBtn& b = buttons[i];
        if (b.rect->active && glm::length(pos - b.rect->ToScreen().origin) < CATCH * b.r * scale)
            return static_cast<int>(i);
    }
    return -1;
}

bool TouchView::OnStick(Vec2 pos) const {
    if (!stickBase || !rect->Visible()) return false;
    return glm::length(pos - stickBase->ToScreen().origin) < STICK_HIT * STICK_R * hud.canvas.Scale();
}

// The picture behind which a run begins, or none.
const Rect* TouchView::Picture() const {
    if (hud.cover) return hud.cover.Get();
    const RawGraphic* frozen = hud.frozen.stage >= 2 ? hud.frozen.image : nullptr;
    return frozen && frozen->takesTaps ? &frozen->rect : nullptr;
}

// The first that matches. A button acts at once.
void TouchView::ChooseRole(Ptr& ptr) {
    const bool early = std::exchange(ptr.role, Role::None) == Role::Early;
    if (const Rect* top = Pointers::Top(ptr.last)) {
        const Rect* picture = Picture();
        ptr.role = picture && top->IsWithin(*picture) ? Role::Early : Role::UI;
    } else if (ptr.button = ButtonAt(ptr.last); ptr.button >= 0) {
        ptr.role = Role::Button;
        const TBtn& b = buttons[ptr.button];
        if (early || sim.G.state != GS::Play) return;
        if (b.ability >= 0) {
            if (!sim.gear.UseAbility(b.ability)) AbilityDenied(b.ability);
        } else if (!b.hold) {
            sim.kaiju.QueueAct(b.act);
        }
    } else if (stickId == NO_ID && OnStick(ptr.last)) {
        ptr.role = Role::Stick;
        stickId = ptr.id;
    } else if (camId == NO_ID) {
        ptr.role = Role::Camera;
        camId = ptr.id;
    }
}

void TouchView::MoveStick(Vec2 pos, bool ended) {
    Vec2 v = (pos - stickBase->ToScreen().origin) / (hud.canvas.Scale() * STICK_R);
    if (float length = glm::length(v); length > 1) v /= length;
    if (ended) v = Vec2(0);
    sim.input.touchX = v.x;
    sim.input.touchY = -v.y;
    stickKnob->position = KNOB_WAY * v;
}

void TouchView::MoveCamera(Ptr& ptr, Vec2 pos, bool ended, bool cancelled) {
    Sim& sim = hud.sim;
    const Vec2 way = pos - ptr.last;
    ptr.last = pos;
    if (way != Vec2(0) && !cancelled) {
        sim.input.dragMoved = ptr.moved;
        sim.DragBy(way);
        ptr.moved = sim.input.dragMoved;
    }
    if (ended && !cancelled && sim.G.state == GS::Play && ptr.moved <= TAP) sim.kaiju.QueueAct(Act::Smash);
}

void TouchView::Pointer(int id, Vec2 pos, bool began, bool ended, bool cancelled, bool& breath) {
    auto at = std::find_if(ptrs.begin(), ptrs.end(), [id](const auto& one) { return one.id == id; });
    // One that is held since before the run, or before a pause, counts, too.
    const bool held = !began && !ended && at == ptrs.end();
    if (began || held) {
        if (at == ptrs.end()) at = ptrs.emplace(at);
        *at = {.id = id, .role = held ? Role::Early : Role::None, .last = pos};
        if (began) ChooseRole(*at);
    }
    if (at == ptrs.end()) return;
    if (at->role == Role::Early && !ended && !Picture()) {
        at->last = pos;
        at->moved = 2 * TAP;  // no tap any more
        ChooseRole(*at);
    }
    if (at->role == Role::Camera) MoveCamera(*at, pos, ended, cancelled);
    if (at->role == Role::Stick) MoveStick(pos, ended);
    if (at->role == Role::Button && !ended && buttons[at->button].hold) breath = true;
    if (!ended) return;
    if (camId == id) camId = NO_ID;
    if (stickId == id) stickId = NO_ID;
    ptrs.erase(at);
}

void TouchView::UpdatePointers() {
    bool breath = false;
    for (const Touch& touch : Input::Touches()) {
        const bool cancelled = touch.phase == TouchPhase::Cancelled;
        Pointer(touch.id, touch.position, touch.phase == TouchPhase::Down, cancelled || touch.phase == TouchPhase::Up,
                cancelled, breath);
    }
    const Vec2 mouse = Input::MousePosition();
    sim.uiBlocksPointer = Pointers::Over(mouse) || ButtonAt(mouse) >= 0;
    const bool pressed = Input::MousePressed(MouseButton::Left);
    const bool released = Input::MouseReleased(MouseButton::Left) || !Input::MouseHeld(MouseButton::Left);
    Pointer(MOUSE_ID, mouse, pressed, released, false, breath);
    sim.input.touchBreath = breath;

    if (!gauges || sim.G.state != GS::Play) return;
    for (int slot = 0; slot < 2; ++slot)
        if (Input::KeyPressed(slot == 0 ? KeyCode::Digit1 : KeyCode::Digit2) && sim.gear.AbilityCharge(slot) < 1)
            AbilityDenied(slot);
}

void TouchView::ReleasePointers() {
    ptrs.clear();
    stickId = camId = NO_ID;
    sim.input.touchBreath = false;
    sim.input.touchX = sim.input.touchY = 0;
    if (stickKnob) stickKnob->position = Vec2(0);
}

bool TouchView::AnyPress() {
    for (const Touch& touch : Input::Touches())
        if (touch.phase == TouchPhase::Down) return true;
    return Input::MousePressed(MouseButton::Left) || Input::AnyKeyPressed();
}

// Every frame ---------------------------------------------------------------------------------------------------------

void TouchView::AbilityDenied(int slot) { abilityDenyT[slot] = 0; }

// A ready ring pulses, a refused one blinks red.
static void ShowCharge(const TouchView::TBtn& b, float fill, bool ready, float denied) {
    const float pulse = ready ? 0.5f + 0.5f * std::sin(6 * static_cast<float>(Clock::Real())) : 0;
    b.ring->fill = fill;
    b.ring->color = Mix(Mix(b.edge, HudPalette::White, 0.45f * pulse), REFUSED, denied);
    b.rect->scale = Vec2(1 + 0.035f * pulse);
}

static void Dim(const TouchView::TBtn& b, bool dim) {
    b.icon.icon->color = HudPalette::Fade(b.fg, dim ? 0.42f : 1);
    b.label->color = HudPalette::Fade(b.fg, dim ? 0.5f : 1);
}

void TouchView::ShowAbility(const TBtn& b, float udt) {
    const int slot = b.ability, kind = sim.gear.AbilityKind(slot);
    b.rect->active = kind >= 0;
    if (kind < 0) return;
    const bool spent = sim.gear.AbilitySpent(slot);
    if (int shown = 2 * kind + spent; shown != abilityShown[slot]) {
        abilityShown[slot] = shown;
        b.icon.Set(AddOnIcon(static_cast<AddOn>(kind)));
        if (!gauges) b.label->text = L::T(spent ? L::N("Used") : AddOns::SHORT[kind]);
    }
    const float charge = sim.gear.AbilityCharge(slot), denied = Blink(abilityDenyT[slot]);
    abilityDenyT[slot] += udt;
    const bool ready = charge >= 1 && !sim.duel.Replaying();
    ShowCharge(b, charge, ready, denied);
    Dim(b, !ready);
}

void TouchView::UpdateButtons(float udt) {
    denyT += udt;
    const MState& M = sim.M;
    for (size_t i = 0; i < buttons.size(); ++i) {
        const TBtn& b = buttons[i];
        const bool held = std::any_of(ptrs.begin(), ptrs.end(), [&](const Ptr& p) {
            return p.role == Role::Button && p.button == static_cast<int>(i);
        });
        b.bg->color = held ? BtnHeld : btnIdleNow;
        if (b.ability >= 0) {
            ShowAbility(b, udt);
        } else if (b.act == Act::Leap) {
            const float denied = M3::SmoothStep(0, 1, Blink(denyT));
            ShowCharge(b, Tw(twLeap, M.leapCharge, udt), M.leapCharge >= 1, denied);
            Dim(b, M.leapCharge < 1);
        } else if (b.hold) {
            b.ring->fill = Tw(twEn, M.energy / 100, udt);
            Dim(b, M.energy <= 4 && !M.breath);
            const float tip = sim.BreathTipT > 0 ? std::abs(std::sin(5 * static_cast<float>(Clock::Real()))) : 0;
            b.rect->scale = Vec2(1 + 0.14f * tip);
        }
    }
}

// How much a bright sun over pale ground outshines the glass, 0 to 1.
static float Glare(const Sim& sim) {
    const CityTheme* theme = sim.city.def.theme.get();
    const Color land = HudPalette::H(theme ? theme->land : CityTheme().land);
    const float luma = 0.2126f * land.r + 0.7152f * land.g + 0.0722f * land.b;
    const TodState& now = Tod::Now();
    const float sun = std::clamp((now.sunI - 0.6f) / 2.4f, 0.0f, 1.0f);
    return sun * (1 - now.night) * std::clamp((luma - 0.5f) / 0.42f, 0.0f, 1.0f);
}

void TouchView::UpdateGlare() {
    glare = GlareOverride >= 0 ? GlareOverride : Glare(sim);
    const float g = std::clamp(glare, 0.0f, 1.0f);
    const float dark = DarkA(0.13f + 0.31f * std::max(g, 0.7f * Tod::Now().night));  // lit windows are as restless
    for (ImageGraphic* shade : hud.shades)
        if (std::abs(shade->color.a - dark) > 0.002f) shade->color.a = dark;
    btnIdleNow = Fade(BtnIdle, DarkA(0.2f + 0.26f * g));
    if (stickDisc) stickDisc->color = Fade(BtnIdle, DarkA(0.2f + 0.22f * g));
    hud.alert.pauseDisc->color = Fade(GlassC, DarkA(0.34f + 0.18f * g));
}

}  // namespace vantorel
