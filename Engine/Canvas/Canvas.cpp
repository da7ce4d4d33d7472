#include "Engine/Canvas/Canvas.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Painter.h"
#include "Engine/Canvas/Pointer.h"
#include "Engine/FlatPass.h"
#include "Engine/Material.h"
#include "Engine/Mesh.h"
#include "Engine/Renderer.h"
#include "Engine/Screen.h"

namespace vantorel {

namespace {

std::vector<Canvas*> overlays;
std::vector<const Canvas*> onFrame;  // those that the last frame shows

bool Overlap(const Vec4& a, const Vec4& b) { return a.x < b.z && b.x < a.z && a.y < b.w && b.y < a.w; }
const Vec4 NOWHERE(1e9f, 1e9f, -1e9f, -1e9f);
void Widen(Vec4& box, const Vec4& by) {
    box = Vec4(glm::min(Vec2(box), Vec2(by)), glm::max(Vec2(box.z, box.w), Vec2(by.z, by.w)));
}

// Materials of the four kinds of draws.
const Material& MaterialOf(bool text, bool masked) {
    static const std::array<MaterialRef, 4> all = [] {
        std::array<MaterialRef, 4> made;
        for (size_t i = 0; i < 4; ++i) {
            made[i] = Material::Make(Shader::Find("Vantorel/Canvas"), "canvas");
            made[i]->Keyword("_TEXT", (i & 1) != 0);
            made[i]->Keyword("_MASK", (i & 2) != 0);
        }
        return made;
    }();
    return *all[(text ? 1u : 0u) + (masked ? 2u : 0u)];
}

}  // namespace

// What is on screen, and what it was made from.
struct Canvas::Drawn {
    // One graphic in drawing order; equal lists look equal.
    struct Item {
        Graphic* graphic;
        uint64_t print;
        int clip, mask;
        Vec4 box;      // its pixels: left, bottom, right, top
        bool renewed;  // what it shows may have changed although it is the same
        bool operator==(const Item&) const = default;
    };
    struct Mask {
        TextureRef texture;
        std::array<Vec4, 6> values;  // as the shader wants them
        bool operator==(const Mask&) const = default;
    };
    struct Scene {
        std::vector<Item> items;
        std::vector<PixelRect> clips;
        std::vector<Mask> masks;
        bool operator==(const Scene&) const = default;
        void Clear() {
            items.clear();
            clips.clear();
            masks.clear();
        }
    };
    // Triangles of many graphics in one draw. Its print tells whether the mesh still holds them.
    struct Batch {
        TextureRef texture;
        bool text = false;
        int clip = 0, mask = -1;
        uint64_t print = 0;
        std::vector<const PaintedPart*> parts;
        std::vector<Vec4> boxes;
        Fingerprint content;
        MeshRef mesh;
        Properties values;
    };

    Scene now, before;
    std::vector<Batch> batches;
    size_t used = 0;

    struct Around {
        Affine toPixels;
        PixelRect area;
        float alpha;
        bool interactable;
        int clip, mask;
    };
    void Visit(Rect& rect, const Around& around);
    void Collect();
    void Fill(Batch& batch);
    void Send(FlatPass& pass);
    void AddChanges(Vec4& box) const;  // what looks different than before
    bool ready = false;                // for this frame

private:
    int ClipTo(const Around& own);
    int MaskBy(const Graphic& shape, const Around& own);
    void Paint(Graphic& graphic, const Around& own);
    static void Repaint(Graphic& graphic, const Around& own, bool still);
};

// Life ----------------------------------------------------------------------------------------------------------------

Canvas::Canvas(std::string name, int order) : Canvas(std::move(name), order, true) {
    static Subscription drawing = Renderer::DrawInterface.Subscribe(DrawAll);
    static Subscription changes = Renderer::FindChanges.Subscribe(FindChanges);
    auto place = std::upper_bound(overlays.begin(), overlays.end(), this,
                                  [](const Canvas* a, const Canvas* b) { return a->order < b->order; });
    overlays.insert(place, this);
}

Canvas::Canvas(std::string name, int order, bool overlay)
    : order(order), overlay(overlay), root(new Rect(std::move(name))), drawn(std::make_unique<Drawn>()) {
    root->canvas = this;
    root->pivot = Vec2(0.5f);
}

std::unique_ptr<Canvas> Canvas::ForTextures(std::string name, int width, int height) {
    std::unique_ptr<Canvas> made(new Canvas(std::move(name), 0, false));
    made->textureSize = {width, height};
    return made;
}

Canvas::~Canvas() {
    std::erase(overlays, this);
    std::ranges::replace(onFrame, static_cast<const Canvas*>(this), nullptr);
}

const std::vector<Canvas*>& Canvas::Shown() { return overlays; }

static std::vector<std::unique_ptr<Rect>>& Graves() {
    static auto* graves = new std::vector<std::unique_ptr<Rect>>;
    return *graves;
}
void Canvas::Bury(std::unique_ptr<Rect> rect) { Graves().push_back(std::move(rect)); }
void Canvas::CollectDestroyed() { std::vector<std::unique_ptr<Rect>> gone = std::exchange(Graves(), {}); }

// Size ----------------------------------------------------------------------------------------------------------------

Vec2 Canvas::TargetSize() const {
    if (textureSize != Vec2(0)) return textureSize;
    return {static_cast<float>(std::max(Screen::Width, 1)), static_cast<float>(std::max(Screen::Height, 1))};
}

float Canvas::Scale() const {
    if (!overlay) return 1;
    Vec2 ratio = TargetSize() / glm::max(reference, Vec2(1));
    if (match <= 0) return ratio.x;
    if (match >= 1) return ratio.y;
    return std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
}

Vec2 Canvas::Size() const { return TargetSize() / Scale(); }

// Drawing -------------------------------------------------------------------------------------------------------------

int Canvas::Drawn::ClipTo(const Around& own) {
    const PixelRect& a = own.area;
    Vec2 low(1e9f), high(-1e9f);
    for (Vec2 corner :
         {Vec2(a.x, a.y), Vec2(a.x, a.y + a.height), Vec2(a.x + a.width, a.y), Vec2(a.x + a.width, a.y + a.height)}) {
        Vec2 at = own.toPixels(corner);
        low = glm::min(low, at);
        high = glm::max(high, at);
    }
    PixelRect clip{low.x, low.y, high.x - low.x, high.y - low.y};
    now.clips.push_back(clip.Common(now.clips[static_cast<size_t>(own.clip)]));
    return static_cast<int>(now.clips.size()) - 1;
}

int Canvas::Drawn::MaskBy(const Graphic& shape, const Around& own) {
    auto* image = dynamic_cast<const ImageGraphic*>(&shape);
    if (!image || !image->sprite || !image->sprite->texture) return own.mask;
    SpriteLines lines = SpriteLines::Of(*image->sprite, own.area, image->kind == ImageGraphic::Kind::Sliced);
    Affine back = own.toPixels.Inverse();
    Mask mask;
    mask.texture = image->sprite->texture;
    mask.values = {Vec4(back.x.x, back.y.x, back.origin.x - own.area.x, 0),
                   Vec4(back.x.y, back.y.y, back.origin.y - own.area.y, 0),
                   Vec4(lines.x[1] - lines.x[0], lines.x[2] - lines.x[0], lines.x[3] - lines.x[0], 0),
                   Vec4(lines.y[1] - lines.y[0], lines.y[2] - lines.y[0], lines.y[3] - lines.y[0], 0),
                   Vec4(lines.u[0], lines.u[1], lines.u[2], lines.u[3]),
                   Vec4(lines.v[0], lines.v[1], lines.v[2], lines.v[3])};
    now.masks.push_back(std::move(mask));
    return static_cast<int>(now.masks.size()) - 1;
}

void Canvas::Drawn::Paint(Graphic& graphic, const Around& own) {
    bool first = !graphic.painted;
    if (first) graphic.painted = std::make_unique<Painted>();
    bool still = first || graphic.painted->place == own.toPixels;
    graphic.painted->place = own.toPixels;
    Fingerprint print;
    print.Add(still);
    print.Add(own.toPixels);
    print.Add(own.area);
    print.Add(own.alpha);
    print.Add(graphic.color);
    print.Add(graphic.tint);
    graphic.Describe(print);
    if (graphic.painted->print != print.Value()) {
        graphic.painted->print = print.Value();
        Repaint(graphic, own, still);
    }
    Item item{&graphic, print.Value(), own.clip, own.mask, NOWHERE, false};
    for (size_t i = 0; i < graphic.painted->used; ++i) {
        const PaintedPart& part = graphic.painted->parts[i];
        if (part.indices.empty()) continue;
        Widen(item.box, Vec4(part.min, part.max));
        item.renewed |= part.texture && part.texture->Changes();
    }
    now.items.push_back(item);
}

void Canvas::Drawn::Repaint(Graphic& graphic, const Around& own, bool still) {
    Color tint = ToLinear(graphic.tint), color = ToLinear(graphic.color);
    tint.a *= own.alpha;
    color = {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a};
    Painter painter(*graphic.painted, own.toPixels, own.area, color, tint);
    painter.still = still;
    graphic.Paint(painter);
}

void Canvas::Drawn::Visit(Rect& rect, const Around& around) {
    if (!rect.active || around.alpha * rect.alpha <= 0) return;
    Around own = around;
    if (!rect.canvas) {
        own.area = rect.AreaOf(rect.SizeIn({around.area.width, around.area.height}));
        own.toPixels = around.toPixels * rect.PlaceIn(around.area);
    }
    own.alpha *= rect.alpha;
    own.interactable &= rect.interactable;
    if (rect.button) rect.button->ShowTint(own.interactable);
    if (rect.graphic && rect.graphic->enabled) {
        if (rect.masks)
            own.mask = MaskBy(*rect.graphic, own);
        else if (rect.graphic->color.a > 0 && rect.graphic->tint.a > 0)
            Paint(*rect.graphic, own);
    }
    if (rect.clips) own.clip = ClipTo(own);
    for (const auto& child : rect.children) Visit(*child, own);
}

// Hands each part to the latest draw of its kind, unless something in between would lie above what belongs below it.
void Canvas::Drawn::Collect() {
    for (size_t i = 0; i < used; ++i) {
        batches[i].parts.clear();
        batches[i].boxes.clear();
        batches[i].content = {};
    }
    used = 0;
    for (const Item& item : now.items) {
        const Painted& painted = *item.graphic->painted;
        const PixelRect& clip = now.clips[static_cast<size_t>(item.clip)];
        const Vec4 window(clip.x, clip.y, clip.x + clip.width, clip.y + clip.height);
        for (size_t k = 0; k < painted.used; ++k) {
            const PaintedPart& part = painted.parts[k];
            Vec4 box(part.min, part.max);
            if (part.indices.empty() || !Overlap(box, window)) continue;
            Batch* home = nullptr;
            for (size_t i = used; i-- > 0 && !home;) {
                Batch& batch = batches[i];
                if (batch.texture == part.texture && batch.text == part.text && batch.clip == item.clip &&
                    batch.mask == item.mask)
                    home = &batch;
                else if (std::any_of(batch.boxes.begin(), batch.boxes.end(),
                                     [&](const Vec4& other) { return Overlap(box, other); }))
                    break;
            }
            if (!home) {
                if (used == batches.size()) batches.emplace_back();
                home = &batches[used++];
                home->texture = part.texture;
                home->text = part.text;
                home->clip = item.clip;
                home->mask = item.mask;
            }
            home->parts.push_back(&part);
            home->boxes.push_back(box);
            home->content.Add(item.print);
            home->content.Add(k);
        }
    }
    for (size_t i = 0; i < used; ++i) Fill(batches[i]);
    for (size_t i = used; i < batches.size(); ++i) batches[i].texture.reset();
}

void Canvas::Drawn::Fill(Batch& batch) {
    static const PropertyId texture = "_MainTex", maskTexture = "_MaskTex";
    static const std::array<PropertyId, 6> maskValues{"_MaskX",     "_MaskY",   "_MaskSizeX",
                                                      "_MaskSizeY", "_MaskUvX", "_MaskUvY"};
    if (batch.values.TextureOf(texture) != batch.texture) batch.values.Set(texture, batch.texture);
    if (batch.mask >= 0) {
        const Mask& mask = now.masks[static_cast<size_t>(batch.mask)];
        batch.values.Set(maskTexture, mask.texture);
        for (size_t i = 0; i < mask.values.size(); ++i) batch.values.Set(maskValues[i], mask.values[i]);
    }
    if (batch.mesh && batch.print == batch.content.Value()) return;
    batch.print = batch.content.Value();
    if (!batch.mesh) batch.mesh = Mesh::Make("canvas");

    static PaintedPart all;
    all.Clear();
    for (const PaintedPart* part : batch.parts) {
        auto first = static_cast<uint32_t>(all.positions.size());
        all.positions.insert(all.positions.end(), part->positions.begin(), part->positions.end());
        all.uv.insert(all.uv.end(), part->uv.begin(), part->uv.end());
        all.colors.insert(all.colors.end(), part->colors.begin(), part->colors.end());
        all.data.insert(all.data.end(), part->data.begin(), part->data.end());
        for (uint32_t index : part->indices) all.indices.push_back(first + index);
    }
    batch.mesh->SetPositions(all.positions);
    batch.mesh->SetUv(all.uv);
    batch.mesh->SetColors(all.colors);
    batch.mesh->SetUv1(all.data);
    batch.mesh->SetIndices(all.indices);
}

void Canvas::Drawn::Send(FlatPass& pass) {
    int clip = 0;
    for (size_t i = 0; i < used; ++i) {
        const Batch& batch = batches[i];
        if (batch.clip != clip) {
            clip = batch.clip;
            if (clip == 0)
                pass.Clip({});
            else
                pass.Clip(now.clips[static_cast<size_t>(clip)]);
        }
        pass.Draw(batch.mesh, MaterialOf(batch.text, batch.mask >= 0), &batch.values);
    }
}

void Canvas::Drawn::AddChanges(Vec4& box) const {
    auto same = [this](const Item& a, const Item& b) {
        return a.graphic == b.graphic && a.print == b.print && !a.renewed && (a.mask < 0) == (b.mask < 0) &&
               now.clips[static_cast<size_t>(a.clip)] == before.clips[static_cast<size_t>(b.clip)] &&
               (a.mask < 0 || now.masks[static_cast<size_t>(a.mask)] == before.masks[static_cast<size_t>(b.mask)]);
    };
    auto add = [&box](const Item& item, const Scene& scene) {
        const PixelRect& clip = scene.clips[static_cast<size_t>(item.clip)];
        const Vec4 window(clip.x, clip.y, clip.x + clip.width, clip.y + clip.height);
        if (!Overlap(item.box, window)) return;
        Widen(box, {glm::max(Vec2(item.box), Vec2(window)),
                    glm::min(Vec2(item.box.z, item.box.w), Vec2(window.z, window.w))});
    };
    // What came or went lies between what is the same at both ends.
    size_t first = 0, end = now.items.size(), endBefore = before.items.size();
    while (first < end && first < endBefore && same(now.items[first], before.items[first])) ++first;
    while (end > first && endBefore > first && same(now.items[end - 1], before.items[endBefore - 1]))
        --end, --endBefore;
    for (size_t i = first; i < std::max(end, endBefore); ++i) {
        if (end == endBefore && same(now.items[i], before.items[i])) continue;
        if (i < end) add(now.items[i], now);
        if (i < endBefore) add(before.items[i], before);
    }
}

void Canvas::Prepare(Vec2 size) {
    const Vec2 outside = std::exchange(textureSize, size);
    root->LayOut();

    std::swap(drawn->now, drawn->before);
    drawn->now.Clear();
    drawn->now.clips.push_back({0, 0, size.x, size.y});
    drawn->Visit(*root, {root->ToScreen(), root->Area(), 1, true, 0, -1});
    if (!(drawn->now == drawn->before)) drawn->Collect();
    if (overlay) textureSize = outside;
}

void Canvas::Draw(const TextureRef& target, std::optional<Color> clear) {
    if (!target) return;
    if (target != Renderer::Picture()) std::ranges::replace(onFrame, static_cast<const Canvas*>(this), nullptr);
    if (!std::exchange(drawn->ready, false)) Prepare({target->width, target->height});
    FlatPass pass(target, clear ? std::optional(ToLinear(*clear)) : std::nullopt);
    drawn->Send(pass);
}

void Canvas::DrawAll(const TextureRef& picture) {
    onFrame.clear();
    for (size_t i = 0; i < overlays.size(); ++i) {
        if (!overlays[i]->shown) continue;
        onFrame.push_back(overlays[i]);
        overlays[i]->Draw(picture);
    }
}

void Canvas::FindChanges(PixelRect& area) {
    const TextureRef& picture = Renderer::Picture();
    Vec4 box = NOWHERE;
    bool same = true;
    size_t known = 0;
    for (size_t i = 0; i < overlays.size(); ++i) {
        Canvas& canvas = *overlays[i];
        if (!canvas.shown) continue;
        canvas.Prepare({picture->width, picture->height});
        canvas.drawn->ready = true;
        canvas.drawn->AddChanges(box);
        same &= known < onFrame.size() && onFrame[known++] == &canvas;
    }
    if (!same || known != onFrame.size()) box = {0, 0, picture->width, picture->height};  // one came or went
    if (box.x < box.z)
        area = {box.x, box.y, box.z - box.x, box.w - box.y};
    else
        for (Canvas* canvas : overlays) canvas->drawn->ready = false;  // nobody will draw them
}

}  // namespace vantorel
