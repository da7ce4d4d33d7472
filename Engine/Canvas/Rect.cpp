#include "Engine/Canvas/Rect.h"

#include <algorithm>
#include <cassert>
#include <cmath>

#include "Engine/Canvas/Canvas.h"
#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Pointer.h"

namespace vantorel {

Affine Affine::Inverse() const {
    float area = x.x * y.y - x.y * y.x;
    if (area == 0) return {Vec2(0), Vec2(0), Vec2(0)};
    Affine back{{y.y / area, -x.y / area}, {-y.x / area, x.x / area}, Vec2(0)};
    back.origin = -back(origin);
    return back;
}

// Life ----------------------------------------------------------------------------------------------------------------

Rect::Rect(std::string name) : name(std::move(name)) {}
Rect::~Rect() = default;

Rect& Rect::Make(std::string name, Rect& parent) {
    std::unique_ptr<Rect> made(new Rect(std::move(name)));
    made->parent = &parent;
    parent.children.push_back(std::move(made));
    return *parent.children.back();
}

void Rect::ExpireTree() {
    Expire();
    active = false;
    for (const auto& child : children) child->ExpireTree();
}

std::unique_ptr<Rect> Rect::Release() {
    auto place = std::find_if(parent->children.begin(), parent->children.end(),
                              [this](const auto& child) { return child.get() == this; });
    std::unique_ptr<Rect> self = std::move(*place);
    parent->children.erase(place);
    parent = nullptr;
    return self;
}

void Rect::Destroy() {
    if (!parent) return;
    ExpireTree();
    Canvas::Bury(Release());
}

void Rect::SetGraphic(std::unique_ptr<Graphic> made) { graphic = std::move(made); }

// Tree ----------------------------------------------------------------------------------------------------------------

Rect* Rect::Child(std::string_view childName) const {
    for (const auto& child : children)
        if (child->name == childName) return child.get();
    return nullptr;
}

std::size_t Rect::SiblingIndex() const {
    if (!parent) return 0;
    auto place = std::find_if(parent->children.begin(), parent->children.end(),
                              [this](const auto& child) { return child.get() == this; });
    return static_cast<std::size_t>(place - parent->children.begin());
}

void Rect::SetSiblingIndex(std::size_t index) {
    if (!parent) return;
    auto& row = parent->children;
    auto from = row.begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    auto to = row.begin() + static_cast<std::ptrdiff_t>(std::min(index, row.size() - 1));
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}

void Rect::SetBefore(const Rect& sibling) {
    assert(sibling.parent == parent);
    std::size_t from = SiblingIndex(), to = sibling.SiblingIndex();
    SetSiblingIndex(from < to ? to - 1 : to);
}

void Rect::SetParent(Rect& newParent) {
    assert(parent && !newParent.IsWithin(*this));
    std::unique_ptr<Rect> self = Release();
    parent = &newParent;
    newParent.children.push_back(std::move(self));
}

bool Rect::IsWithin(const Rect& ancestor) const {
    for (const Rect* rect = this; rect; rect = rect->parent)
        if (rect == &ancestor) return true;
    return false;
}

bool Rect::Visible() const {
    const Rect* top = this;
    for (const Rect* rect = this; rect; rect = rect->parent) {
        if (!rect->active) return false;
        top = rect;
    }
    return top->canvas && top->canvas->shown;
}

// Geometry ------------------------------------------------------------------------------------------------------------

Rect& Rect::Place(Vec2 anchor, Vec2 newPivot, Vec2 newPosition, Vec2 newSize) {
    anchorMin = anchorMax = anchor;
    pivot = newPivot;
    position = newPosition;
    size = newSize;
    return *this;
}

void Rect::SetInsets(const Margins& insets) {
    Vec2 low(insets.left, insets.bottom), high(-insets.right, -insets.top);
    size = high - low;
    position = low + size * pivot;
}

Margins Rect::Insets() const {
    Vec2 low = position - size * pivot, high = low + size;
    return {low.x, -high.x, -high.y, low.y};
}

void Rect::Stretch(const Margins& insets) {
    anchorMin = Vec2(0);
    anchorMax = Vec2(1);
    SetInsets(insets);
}

Vec2 Rect::Size() const {
    if (canvas) return canvas->Size();
    return !parent || anchorMin == anchorMax ? size : SizeIn(parent->Size());
}

PixelRect Rect::Area() const { return AreaOf(Size()); }
Affine Rect::ToParent() const { return PlaceIn(parent ? parent->Area() : PixelRect()); }

Affine Rect::PlaceIn(const PixelRect& around) const {
    Affine place;
    float angle = glm::radians(degrees);
    float cosine = degrees == 0 ? 1 : std::cos(angle), sine = degrees == 0 ? 0 : std::sin(angle);
    place.x = Vec2(cosine, sine) * scale.x;
    place.y = Vec2(-sine, cosine) * scale.y;
    Vec2 anchor = anchorMin + (anchorMax - anchorMin) * pivot;
    place.origin = Vec2(around.x, around.y) + anchor * Vec2(around.width, around.height) + position;
    return place;
}

Affine Rect::ToScreen() const {
    if (parent) return parent->ToScreen() * ToParent();
    if (!canvas) return {};
    float unit = canvas->Scale();
    return {{unit, 0}, {0, unit}, pivot * canvas->Size() * unit};
}

std::array<Vec2, 4> Rect::Corners() const {
    Affine place = ToScreen();
    PixelRect a = Area();
    return {place({a.x, a.y}), place({a.x, a.y + a.height}), place({a.x + a.width, a.y + a.height}),
            place({a.x + a.width, a.y})};
}

Vec2 Rect::FromScreen(Vec2 pixels) const { return ToScreen().Inverse()(pixels); }

Vec2 Rect::WorldScale() const {
    Affine place = ToScreen();
    return {glm::length(place.x), glm::length(place.y)};
}

// Layout --------------------------------------------------------------------------------------------------------------

static Vec2 PreferredAt(const Rect& rect, float width);

// What the children of a group take at a width, or the graphic; 0 leaves the width open.
static Vec2 ContentSize(const Rect& rect, float width) {
    if (!rect.column) return rect.graphic ? rect.graphic->Preferred(width) : Vec2(0);
    const VerticalGroup& group = *rect.column;
    float across = group.padding.left + group.padding.right;
    Vec2 sum(0, -group.spacing);
    for (const auto& child : rect.Children()) {
        if (!child->active || child->ignoresLayout) continue;
        Vec2 one = child->Size();
        if (group.controlsWidth || group.controlsHeight) {
            Vec2 own = PreferredAt(*child, group.controlsWidth ? std::max(width - across, 0.0f) : one.x);
            if (group.controlsWidth) one.x = own.x;
            if (group.controlsHeight) one.y = own.y;
        }
        sum = Vec2(std::max(sum.x, one.x), sum.y + group.spacing + one.y);
    }
    return Vec2(sum.x + across, std::max(sum.y, 0.0f) + group.padding.top + group.padding.bottom);
}

static Vec2 PreferredAt(const Rect& rect, float width) {
    Vec2 wish(0);
    if (rect.preferredWidth < 0 || rect.preferredHeight < 0) wish = ContentSize(rect, width);
    if (rect.preferredWidth >= 0) wish.x = rect.preferredWidth;
    if (rect.preferredHeight >= 0) wish.y = rect.preferredHeight;
    return wish;
}

Vec2 Rect::Preferred() const { return PreferredAt(*this, fitsWidth ? 0 : Size().x); }

void Rect::LayOut() {
    if (fitsWidth || fitsHeight) {
        Vec2 stretched = parent ? (anchorMax - anchorMin) * parent->Size() : Vec2(0);
        if (fitsWidth) size.x = PreferredAt(*this, 0).x - stretched.x;
        if (fitsHeight) size.y = PreferredAt(*this, Size().x).y - stretched.y;
    }
    if (column) {
        Vec2 room = Size();
        const VerticalGroup& group = *column;
        float inner = std::max(room.x - group.padding.left - group.padding.right, 0.0f);
        int across = static_cast<int>(group.align) % 3, down = static_cast<int>(group.align) / 3;
        float spare = down == 0 ? 0 : room.y - ContentSize(*this, room.x).y;
        float y = group.padding.top + spare * 0.5f * static_cast<float>(down);
        for (const auto& child : children) {
            if (!child->active || child->ignoresLayout) continue;
            Vec2 one = child->Size();
            if (group.controlsWidth) one.x = group.expandsWidth ? inner : std::min(PreferredAt(*child, 0).x, inner);
            if (group.controlsHeight) one.y = PreferredAt(*child, one.x).y;
            float x = group.padding.left + (inner - one.x) * 0.5f * static_cast<float>(across);
            child->Place({0, 1}, child->pivot, {x + child->pivot.x * one.x, -y - (1 - child->pivot.y) * one.y}, one);
            y += one.y + group.spacing;
        }
    }
    for (const auto& child : children)
        if (child->active) child->LayOut();
}

// Touch ---------------------------------------------------------------------------------------------------------------

Button& Rect::MakeButton(std::function<void()> onClick) {
    if (!button) button = std::make_unique<Button>(*this);
    button->onClick = std::move(onClick);
    return *button;
}

DragHandlers& Rect::MakeDraggable() {
    if (!drag) drag = std::make_unique<DragHandlers>();
    return *drag;
}

Scroller& Rect::MakeScroller(Rect& content) {
    scroller = std::make_unique<Scroller>(*this, content);
    return *scroller;
}

}  // namespace vantorel
