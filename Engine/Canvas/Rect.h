// A node of the interface: a rectangle in its parent, in canvas units. Its fields are plain values and may be written
// at any time; questions about places are answered from them at once, and the canvas notices at the end of the frame
// what has to be drawn anew. Later siblings are drawn above earlier ones and take taps before them.
//
//     Rect& plate = Rect::Make("plate", canvas.Root());
//     plate.Place({0, 1}, {0, 1}, {12, -8}, {200, 40});
//     plate.Show<ImageGraphic>(sprite, Color(1, 1, 1), true);
//     plate.MakeButton([] { … });
#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Button;
class Canvas;
class Graphic;
class Rect;
class Scroller;
struct Pointers;
struct DragHandlers;
using RectRef = Ref<Rect>;

// Distances inward from the four sides.
struct Margins {
    float left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const Margins&) const = default;
};

// One of nine places in a rectangle, for texts and groups.
enum class Align : uint8_t {
    TopLeft = 0,
    Top = 1,
    TopRight = 2,
    Left = 3,
    Center = 4,
    Right = 5,
    BottomLeft = 6,
    Bottom = 7,
    BottomRight = 8,
};

// Stacks the active children of a rectangle from the top down. Each takes its preferred height.
struct VerticalGroup {
    float spacing = 0;
    Margins padding;
    Align align = Align::TopLeft;
    bool controlsWidth = true, controlsHeight = true;
    bool expandsWidth = true;
};

// From a rectangle's own units to another space: a turn, a scale and a shift.
struct Affine {
    Vec2 x{1, 0}, y{0, 1}, origin{0};

    Vec2 operator()(Vec2 p) const { return origin + x * p.x + y * p.y; }
    Affine operator*(const Affine& first) const {
        return {x * first.x.x + y * first.x.y, x * first.y.x + y * first.y.y, (*this)(first.origin)};
    }
    Affine Inverse() const;  // a flat one gives zeros
    bool operator==(const Affine&) const = default;
};

class Rect final : public Mortal {
public:
    // The last child of `parent`, in its middle.
    static Rect& Make(std::string name, Rect& parent);
    ~Rect();
    // With everything below it. References answer none at once; what is running may finish with it.
    void Destroy();

    std::string name;
    bool active = true;

    // Place. The anchors are points of the parent's unit square between which the rectangle is stretched by
    // `size` more than their distance; `position` is the pivot's, from its place between the anchors.
    Vec2 anchorMin{0.5f}, anchorMax{0.5f};
    Vec2 pivot{0.5f};
    Vec2 position{0};
    Vec2 size{100};
    float degrees = 0;  // counter-clockwise about the pivot
    Vec2 scale{1};

    Rect& Place(Vec2 anchor, Vec2 pivot, Vec2 position, Vec2 size);
    // Fills the space between the anchors up to these distances.
    void SetInsets(const Margins& insets);
    Margins Insets() const;
    void Stretch(const Margins& insets = {});  // over the whole parent

    // Together with everything below it.
    float alpha = 1;
    bool takesTaps = true;     // false: taps go to what lies beneath
    bool interactable = true;  // false: buttons are disabled

    // What groups and fitters are told. Negative: the label's, the group's, or 0.
    float preferredWidth = -1, preferredHeight = -1;
    bool ignoresLayout = false;
    // The size follows the preferred one.
    bool fitsWidth = false, fitsHeight = false;
    std::unique_ptr<VerticalGroup> column;
    Vec2 Preferred() const;
    // Brings the rectangle and everything below it into its final place now, not only at the end of the frame.
    void LayOut();

    // What is seen below it: only inside the rectangle, or only where its own graphic has a shape (which then isn't
    // drawn itself).
    bool clips = false, masks = false;

    // Tree.
    Rect* Parent() const { return parent; }
    std::span<const std::unique_ptr<Rect>> Children() const { return children; }
    Rect* Child(std::string_view childName) const;  // a direct one
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);
    void SetFirst() { SetSiblingIndex(0); }
    void SetLast() { SetSiblingIndex(static_cast<std::size_t>(-1)); }
    void SetBefore(const Rect& sibling);
    void SetParent(Rect& newParent);  // as its last child, keeping the fields
    bool IsWithin(const Rect& ancestor) const;
    bool Visible() const;  // active, with all ancestors up to a canvas that is shown

    // Geometry. The rectangle's own space has its origin at the pivot.
    Vec2 Size() const;
    PixelRect Area() const;               // in its own space
    Affine ToParent() const;              // from its own space to that of the parent
    Affine ToScreen() const;              // to pixels from the lower left
    std::array<Vec2, 4> Corners() const;  // in pixels: lower left, upper left, upper right, lower right
    Vec2 FromScreen(Vec2 pixels) const;   // into its own space
    Vec2 From(const Rect& other, Vec2 point) const { return FromScreen(other.ToScreen()(point)); }
    Vec2 WorldScale() const;  // pixels per own unit

    // What it shows, in place of what it showed; Add returns the new graphic.
    template <class T, class... Args>
    T& Show(Args&&... args) {
        auto made = std::make_unique<T>(*this, std::forward<Args>(args)...);
        T& shown = *made;
        SetGraphic(std::move(made));
        return shown;
    }
    template <class T = Graphic>
    T* Get() const {
        return dynamic_cast<T*>(graphic.get());
    }

    // What it does when it is touched (Pointer.h).
    Button& MakeButton(std::function<void()> onClick = {});
    DragHandlers& MakeDraggable();
    Scroller& MakeScroller(Rect& content);

    std::unique_ptr<Graphic> graphic;
    std::unique_ptr<Button> button;
    std::unique_ptr<DragHandlers> drag;
    std::unique_ptr<Scroller> scroller;

private:
    friend class Canvas;
    friend struct Pointers;
    explicit Rect(std::string name);
    void SetGraphic(std::unique_ptr<Graphic> made);
    void ExpireTree();
    std::unique_ptr<Rect> Release();
    // The same as Size, Area and ToParent, for who already knows the parent's.
    Vec2 SizeIn(Vec2 parentSize) const { return (anchorMax - anchorMin) * parentSize + size; }
    PixelRect AreaOf(Vec2 extent) const { return {-pivot.x * extent.x, -pivot.y * extent.y, extent.x, extent.y}; }
    Affine PlaceIn(const PixelRect& parentArea) const;

    Canvas* canvas = nullptr;  // of a root only
    Rect* parent = nullptr;
    std::vector<std::unique_ptr<Rect>> children;
};

}  // namespace vantorel
