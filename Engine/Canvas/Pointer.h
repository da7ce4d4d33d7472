// Taps, drags and the wheel on the interface. The frame loop delivers them before the game's own updates. Each finger,
// and the mouse, has its own press; what it pressed keeps it until it lifts.
#pragma once

#include <functional>
#include <vector>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Rect.h"

namespace vantorel {

// A press and a release on the same button is a click. A press on a rectangle without a button goes to the nearest one
// around it.
class Button : public Mortal {
public:
    explicit Button(Rect& rect) : rect(rect) {}

    Rect& rect;
    std::function<void()> onClick;
    bool interactable = true;
    bool Enabled() const;  // together with everything around it

    // The picture of its rectangle takes these tints, unless there is another target or none is wanted.
    bool tints = true;
    Ref<Graphic> target;
    Color normal{1, 1, 1, 1}, pressed{0.78f, 0.78f, 0.78f, 1}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float fade = 0.06f;  // seconds

    int holds = 0;  // fingers on it now

private:
    friend class Canvas;
    void ShowTint(bool enabled);
    Color from{1, 1, 1, 1}, to{1, 1, 1, 1};
    float faded = 1;
    int64_t frame = -2;  // in which it was last seen
};

struct PointerEvent {
    static constexpr int MOUSE = -1;
    int id;         // of the touch
    Vec2 position;  // pixels
    Vec2 delta;     // since the last event of this drag
    Vec2 pressedAt;
};

// A rectangle with these is dragged by what begins on it or below it. A press becomes a drag after 10 pixels, and no
// click any more.
struct DragHandlers {
    std::function<void(const PointerEvent&)> onBegin, onDrag, onEnd;
    std::function<void(Vec2 notches)> onScroll;
};

// Moves its content sideways below a finger or the wheel, no further than its ends, and lets it roll out.
class Scroller : public Mortal {
public:
    Scroller(Rect& view, Rect& content);
    ~Scroller();

    Rect& view;
    RectRef content;
    float deceleration = 0.135f;  // of the speed, what is left after a second
    float velocity = 0;           // units a second
    void Clamp();                 // brings the content back between its ends
    void MoveBy(float units);
};

struct Pointers {
    // What lies there and takes taps, the topmost first.
    static void All(Vec2 pixels, std::vector<Rect*>& hits);
    static Rect* Top(Vec2 pixels);
    static bool Over(Vec2 pixels) { return Top(pixels) != nullptr; }

    // For the frame loop, after the input was taken.
    static void Step();
    // Ends all presses without a click.
    static void Cancel();
    // Presses that begin or end meanwhile are no clicks. They may drag.
    inline static bool Deaf = false;
    // A press there would be the second one of a double click. It counts on what the first one pressed, not on what
    // lies there by now.
    static bool Repeats(Vec2 pixels);

private:
    static void Find(Vec2 pixels, std::vector<Rect*>& hits, bool one);
    static bool Collect(Rect& rect, const Affine& toScreen, const PixelRect& area, Vec2 pixels,
                        std::vector<Rect*>& hits, bool one);
};

}  // namespace vantorel
