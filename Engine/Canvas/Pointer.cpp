#include "Engine/Canvas/Pointer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Canvas/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Guard.h"
#include "Engine/Input.h"
#include "Engine/Renderer.h"

namespace vantorel {

// Finding -------------------------------------------------------------------------------------------------------------

// From the last child to the rectangle itself, so the topmost come first. True when one was enough.
bool Pointers::Collect(Rect& rect, const Affine& toScreen, const PixelRect& area, Vec2 pixels, std::vector<Rect*>& hits,
                       bool one) {
    bool target = rect.graphic && rect.graphic->enabled && rect.graphic->takesTaps, inside = false;
    if (target || rect.clips) {
        bool flat = toScreen.x.x * toScreen.y.y == toScreen.x.y * toScreen.y.x;
        inside = !flat && area.Contains(toScreen.Inverse()(pixels));
        if (rect.clips && !inside) return false;
    }
    for (std::size_t i = rect.children.size(); i-- > 0;) {
        Rect& child = *rect.children[i];
        if (!child.active || !child.takesTaps) continue;
        PixelRect own = child.AreaOf(child.SizeIn({area.width, area.height}));
        if (Collect(child, toScreen * child.PlaceIn(area), own, pixels, hits, one)) return true;
    }
    if (!target || !inside) return false;
    hits.push_back(&rect);
    return one;
}

void Pointers::Find(Vec2 pixels, std::vector<Rect*>& hits, bool one) {
    hits.clear();
    const std::vector<Canvas*>& canvases = Canvas::Shown();
    for (std::size_t i = canvases.size(); i-- > 0;) {
        Rect& root = canvases[i]->Root();
        if (!canvases[i]->shown || !root.active || !root.takesTaps) continue;
        if (Collect(root, root.ToScreen(), root.Area(), pixels, hits, one)) return;
    }
}

void Pointers::All(Vec2 pixels, std::vector<Rect*>& hits) { Find(pixels, hits, false); }

Rect* Pointers::Top(Vec2 pixels) {
    static std::vector<Rect*> hits;
    Find(pixels, hits, true);
    return hits.empty() ? nullptr : hits.front();
}

// Buttons -------------------------------------------------------------------------------------------------------------

bool Button::Enabled() const {
    if (!interactable) return false;
    for (const Rect* around = &rect; around; around = around->Parent())
        if (!around->interactable) return false;
    return true;
}

static Ref<Button> underMouse;

void Button::ShowTint(bool enabled) {
    Graphic* shown = target ? target.Get() : rect.graphic.get();
    if (!tints || !shown) return;
    const Color lit(1.3f * normal.r, 1.3f * normal.g, 1.3f * normal.b, normal.a);
    const Color& wanted = !enabled || !interactable  ? disabled
                          : holds > 0                ? pressed
                          : underMouse.Get() == this ? lit
                                                     : normal;
    auto now = [this] {
        float t = std::min(faded, 1.0f);
        return Color(from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
                     from.a + (to.a - from.a) * t);
    };
    bool justSeen = frame < Clock::Frame - 1;
    if (!(wanted == to)) {
        from = now();
        to = wanted;
        faded = 0;
    }
    if (justSeen)
        faded = 1;
    else if (frame != Clock::Frame && faded < 1)
        faded += fade > 0 ? Clock::UnscaledStep / fade : 1;
    frame = Clock::Frame;
    shown->tint = now();
}

// Scrollers -----------------------------------------------------------------------------------------------------------

static std::vector<Scroller*>& Scrollers() {
    static std::vector<Scroller*> all;
    return all;
}

Scroller::Scroller(Rect& view, Rect& content) : view(view), content(&content) { Scrollers().push_back(this); }
Scroller::~Scroller() { std::erase(Scrollers(), this); }

void Scroller::Clamp() {
    if (!content) return;
    PixelRect around = view.Area(), area = content->Area();
    float left = content->ToParent()({area.x, area.y}).x - around.x;
    float most = std::min(0.0f, around.width - area.width * content->scale.x);
    float wanted = std::clamp(left, most, 0.0f);
    if (wanted != left) velocity = 0;
    content->position.x += wanted - left;
}

void Scroller::MoveBy(float units) {
    if (!content) return;
    content->position.x += units;
    Clamp();
}

// Presses -------------------------------------------------------------------------------------------------------------

namespace {

constexpr float DRAG_FROM = 10;    // pixels
constexpr float SAME_PLACE = 30;   // pixels; a finger that taps twice comes down that near
constexpr float WHEEL_UNITS = 48;  // a notch moves a scroller by

struct Press {
    int id;
    Vec2 start, last;
    RectRef hit, dragged;
    Ref<Button> button;
    Vec2 spot{0};  // of the button, in its own space
    bool dragging = false;
};
std::vector<Press> presses;

// The latest press, which a quick second one repeats.
struct Latest {
    Vec2 place{0};
    Ref<Button> button;  // that it pressed, or none
    float ago = 9;       // seconds since it began or ended
};
Latest latest;

template <class Wanted>
Rect* Nearest(Rect* from, Wanted wanted) {
    while (from && !wanted(*from)) from = from->Parent();
    return from;
}
Rect* NearestButton(Rect* from) {
    return Nearest(from, [](const Rect& rect) { return rect.button != nullptr; });
}

void LetGo(Press& press) {
    if (press.button) --press.button->holds;
    press.button = nullptr;
}

void Tell(const Press& press, std::function<void(const PointerEvent&)> DragHandlers::*which, Vec2 position,
          Vec2 delta) {
    if (!press.dragged || !press.dragged->drag) return;
    auto handler = (*press.dragged->drag).*which;  // a copy: it may take down its rectangle
    if (handler) Guarded("drag", [&] { handler({press.id, position, delta, press.start}); });
}

void Begin(int id, Vec2 position) {
    Rect* hit = Pointers::Top(position);
    Rect* holder = NearestButton(hit);
    const bool again = holder && holder->button.get() == latest.button.Get();
    const bool meant = !Pointers::Deaf && (again || !Pointers::Repeats(position));
    latest.button = meant && holder ? holder->button.get() : nullptr;
    latest.place = position;
    latest.ago = 0;
    if (!hit) return;
    Press press{id, position, position, hit, {}, {}};
    if (holder && meant && holder->button->Enabled()) {
        press.button = holder->button.get();
        press.spot = holder->FromScreen(position);
        ++press.button->holds;
    }
    press.dragged = Nearest(hit, [](const Rect& rect) {
        const DragHandlers* drag = rect.drag.get();
        return rect.scroller || (drag && (drag->onBegin || drag->onDrag || drag->onEnd));
    });
    if (press.dragged && press.dragged->scroller) press.dragged->scroller->velocity = 0;
    presses.push_back(press);
}

void Move(Press& press, Vec2 position) {
    Vec2 delta = position - press.last;
    if (delta == Vec2(0)) return;
    if (!press.dragging && press.dragged && glm::length(position - press.start) >= DRAG_FROM) {
        press.dragging = true;
        LetGo(press);
        Tell(press, &DragHandlers::onBegin, position, Vec2(0));
    }
    press.last = position;
    if (!press.dragging || !press.dragged) return;
    if (Scroller* scroller = press.dragged->scroller.get()) {
        float units = delta.x / std::max(press.dragged->WorldScale().x, 1e-6f);
        float speed = units / std::max(Clock::UnscaledStep, 1e-3f);
        scroller->velocity += (speed - scroller->velocity) * 0.5f;
        scroller->MoveBy(units);
    }
    Tell(press, &DragHandlers::onDrag, position, delta);
}

void End(Press press, Vec2 position, bool cancelled) {
    Ref<Button> button = press.button;
    LetGo(press);
    latest.ago = 0;
    if (Pointers::Deaf) latest.button = nullptr;  // who goes on hammering presses nothing
    if (press.dragging) {
        Tell(press, &DragHandlers::onEnd, position, Vec2(0));
        return;
    }
    if (cancelled || Pointers::Deaf || !button || !button->rect.Visible() || !button->Enabled()) return;
    // One that moves away below a resting hand was pressed all the same.
    const bool rests = glm::distance(position, press.start) < DRAG_FROM;
    Rect* over = NearestButton(Pointers::Top(rests ? button->rect.ToScreen()(press.spot) : position));
    if (!over || over->button.get() != button.Get()) return;
    auto action = button->onClick;
    if (action) Guarded("click", action);
}

void Step(int id, Vec2 position, bool began, bool ended, bool cancelled) {
    auto find = [id] { return std::find_if(presses.begin(), presses.end(), [id](auto& p) { return p.id == id; }); };
    if (began) {
        if (auto old = find(); old != presses.end()) {
            Press left = *old;
            presses.erase(old);
            End(left, left.last, true);
        }
        Begin(id, position);
    }
    auto press = find();
    if (press == presses.end()) return;
    Press held = *press;  // handlers may begin and end others
    if (!cancelled) Move(held, position);
    press = find();
    if (press == presses.end()) return;
    if (!ended) {
        *press = held;
        return;
    }
    presses.erase(press);
    End(held, position, cancelled);
}

// Scrollers roll out, unless a finger holds them.
void Roll() {
    for (Scroller* scroller : Scrollers()) {
        bool held = std::any_of(presses.begin(), presses.end(),
                                [&](const Press& press) { return press.dragging && press.dragged == &scroller->view; });
        if (held) {
            // A finger that rests lets go of what it had thrown.
            scroller->velocity *= std::pow(0.001f, Clock::UnscaledStep);
            continue;
        }
        if (scroller->velocity == 0) continue;
        scroller->velocity *= std::pow(scroller->deceleration, Clock::UnscaledStep);
        if (std::abs(scroller->velocity) < 1) scroller->velocity = 0;
        scroller->MoveBy(scroller->velocity * Clock::UnscaledStep);
    }
}

void Wheel(Vec2 notches) {
    Rect* rect = Nearest(Pointers::Top(Input::MousePosition()),
                         [](const Rect& one) { return one.scroller || (one.drag && one.drag->onScroll); });
    if (!rect) return;
    if (rect->scroller) {
        rect->scroller->velocity = 0;
        rect->scroller->MoveBy((notches.y + notches.x) * WHEEL_UNITS);
        return;
    }
    auto handler = rect->drag->onScroll;
    Guarded("scroll", [&] { handler(notches); });
}

}  // namespace

bool Pointers::Repeats(Vec2 pixels) {
    constexpr float DOUBLE = 0.2f;  // seconds from a click to the next press
    return latest.ago < DOUBLE && glm::distance(pixels, latest.place) < SAME_PLACE;
}

void Pointers::Step() {
    latest.ago += std::min(Clock::UnscaledStep, 0.1f);  // what was clicked while a frame hung comes with the next one
    Canvas::CollectDestroyed();
    // Without pictures nobody else brings things into their places.
    if (!Renderer::Running())
        for (Canvas* canvas : Canvas::Shown()) canvas->Root().LayOut();
    for (const Touch& touch : Input::Touches()) {
        bool cancelled = touch.phase == TouchPhase::Cancelled;
        vantorel::Step(touch.id, touch.position, touch.phase == TouchPhase::Down,
                       cancelled || touch.phase == TouchPhase::Up, cancelled);
    }
    Vec2 mouse = Input::MousePosition();
    bool pressed = Input::MousePressed(MouseButton::Left), released = Input::MouseReleased(MouseButton::Left);
    vantorel::Step(PointerEvent::MOUSE, mouse, pressed, released || !Input::MouseHeld(MouseButton::Left), false);
    const Rect* under = NearestButton(Top(mouse));
    underMouse = under ? under->button.get() : nullptr;
    if (Input::Wheel() != Vec2(0)) Wheel(Input::Wheel());
    Roll();
}

void Pointers::Cancel() {
    std::vector<Press> all = std::exchange(presses, {});
    for (const Press& press : all) End(press, press.last, true);
}

}  // namespace vantorel
