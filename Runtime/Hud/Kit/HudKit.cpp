#include "Runtime/Hud/Kit/HudKit.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Unicode.h"
#include "Runtime/App/L.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/LocFonts.h"

namespace vantorel {

// Fonts ---------------------------------------------------------------------------------------------------------------

HudKit::HudKit(std::shared_ptr<const VantAssets> assets) : assets(std::move(assets)) {
    fBlack = Font("BigShouldersDisplay-Black SDF");
    fXBold = Font("BigShouldersDisplay-ExtraBold SDF");
    fType = Font("Courier10Pitch-Bold SDF");
    fText = Font("LibreFranklin-Medium SDF");
    fTextB = Font("LibreFranklin-SemiBold SDF");
    LocFonts::Apply(L::Lang);
    LoadClock::Mark("hud: fonts loaded");
    PrewarmGlyphs();
    LoadClock::Mark("hud: glyphs prewarmed");
    MakeSprites();
    MakeGlassSprites();
    LoadIcons();
    LoadClock::Mark("hud: sprites and icons");

    matType = Halo(fType);
    matTypeGlow = Underlay(fType, {1, 0.36f, 0.12f, 0.75f}, 0.75f, 0);
    matText = Halo(fText, 0.8f, 0.4f, 0.45f);
    matTextB = Halo(fTextB, 0.8f, 0.4f, 0.45f);
    matShadow = Underlay(fBlack, {0, 0, 0, 0.5f}, 0.8f, -0.6f);
    matCallout = Underlay(fXBold, {0, 0, 0, 0.6f}, 0.7f, -0.5f);
}

FontRef HudKit::Font(const char* name) const { return assets ? assets->Extra<FontAsset>(name) : nullptr; }

// So that no letter has to be drawn in play.
void HudKit::PrewarmGlyphs() const {
    std::string glyphs;
    for (char c = ' '; c <= '~'; ++c) glyphs += c;
    glyphs += "·—×" + L::Latin();
    for (const FontRef& font : {fBlack, fXBold, fType, fText, fTextB})
        if (font) font->AddCharacters(glyphs);
}

TextMaterialRef HudWidgets::Halo(const FontRef& font, float a, float dilate, float soft) {
    TextMaterialRef made = Underlay(font, {0.03f, 0.02f, 0.02f, a}, soft, -0.2f);
    if (!made) return nullptr;
    made->name = font->name + " halo";
    made->underlayOffset.x = 0;
    made->underlayDilate = dilate;
    return made;
}

TextMaterialRef HudWidgets::Underlay(const FontRef& font, const Color& c, float softness, float offY) {
    if (!font) return nullptr;
    auto made = font->material ? std::make_shared<TextMaterial>(*font->material) : std::make_shared<TextMaterial>();
    made->name = font->name + " underlay";
    made->underlay = true;
    made->underlayColor = c;
    made->underlaySoftness = softness;
    made->underlayOffset.y = offY;
    made->underlayDilate = 0.2f;
    return made;
}

// Pictures and texts --------------------------------------------------------------------------------------------------

ImageGraphic& HudWidgets::Img(Rect& r, const SpriteRef& sprite, const Color& c, bool sliced, bool ray) {
    ImageGraphic& image = r.Show<ImageGraphic>(sprite, c, sliced);
    image.takesTaps = ray;
    return image;
}

Label& HudWidgets::Txt(Rect& r, const FontRef& font, float size, const Color& c, std::string s, Align align,
                       float spacing, bool upper, bool wrap) {
    Label& label = r.Show<Label>(font, size, c, std::move(s));
    label.align = align;
    label.spacing = L::CJK() ? std::min(spacing, 0.0f) : spacing;
    label.upper = upper;
    label.wrap = wrap;
    return label;
}

Label& HudWidgets::TxtAt(Rect& parent, const char* name, Vec2 anchor, Vec2 pos, Vec2 size, const FontRef& font,
                         float em, const Color& c, std::string s, float spacing, bool upper, bool wrap) {
    const auto align = static_cast<Align>(3 * static_cast<int>(2 - 2 * anchor.y) + static_cast<int>(2 * anchor.x));
    Rect& r = Rect::Make(name, parent).Place(anchor, anchor, pos, size);
    return Txt(r, font, em, c, std::move(s), align, spacing, upper, wrap);
}

Label& HudKit::Typed(Rect& r, float size, const Color& c, std::string s, Align align, float spacing, bool upper) const {
    Label& label = Txt(r, fType, size, c, std::move(s), align, spacing, upper);
    label.material = matType;
    return label;
}

Label& HudWidgets::Fit(Label& t, float k) {
    t.autoSize = true;
    t.smallest = std::floor(t.size * k * 10) / 10;
    if (L::Lang == "en") return t;
    if (L::CJK()) t.smallest = std::max(t.smallest, std::min(t.size, 8.0f));
    if (!t.wrap && t.overflow == Label::Overflow::Run) t.overflow = Label::Overflow::Ellipsis;
    Rect& r = t.rect;
    const bool top = static_cast<int>(t.align) < static_cast<int>(Align::Left);
    // A box as high as the English letters would cut accents.
    if (r.anchorMin == r.anchorMax && r.pivot.y > 0.99f && top) r.size.y = std::max(r.size.y, 1.32f * t.size);
    return t;
}

Label& HudWidgets::Below(Label& t) {
    if (L::Lang == "en") return t;
    t.rect.position.y -= 0.1f * t.size;
    t.size *= 0.9f;
    return t;
}

void HudWidgets::Fill(Rect& plateRect) {
    Rect& fill = Rect::Make("fill", plateRect);
    fill.SetFirst();
    fill.Stretch({1, 1, 1, 1});
    fill.ignoresLayout = true;
    Img(fill, white, Fade(VeilC, 0.86f));
}

void HudWidgets::Ground(const Label& t) {
    constexpr Vec2 PAD(18, 11);
    const Rect& rect = t.rect;
    const std::string name = rect.name + " ground";
    Rect* ground = rect.Parent()->Child(name);
    if (!ground) {
        ground = &Rect::Make(name, *rect.Parent());
        ground->SetFirst();
        ground->ignoresLayout = true;
        Img(*ground, softRect, Fade(GlassC, 0.8f), true);
    }
    const PixelRect ink = t.Ink(), around = rect.Parent()->Area();
    const Vec2 anchor = Vec2(around.x, around.y) + rect.anchorMin * Vec2(around.width, around.height);
    ground->Place(rect.anchorMin, BL, rect.ToParent()({ink.x, ink.y}) - anchor - PAD,
                  Vec2(ink.width, ink.height) + 2.0f * PAD);
    ground->alpha = rect.alpha * t.color.a;
    ground->active = rect.active && ink.width > 0;
}

ImageGraphic& HudKit::Shade(Rect& group, float pad) {
    Rect& shade = Rect::Make("shade", group);
    shade.SetFirst();
    shade.Stretch({-pad, -pad, -pad, -pad});
    shade.ignoresLayout = true;
    shades.push_back(&Img(shade, softRect, Fade(GlassC, 0), true));
    return *shades.back();
}

std::string HudWidgets::StampText(const std::string& text, const std::string& color) {
    auto trim = [](std::string s) {
        size_t first = s.find_first_not_of(" \n"), last = s.find_last_not_of(" \n");
        return first == std::string::npos ? std::string() : s.substr(first, last - first + 1);
    };
    const size_t at = text.find("<em>");
    if (at == std::string::npos) return text;
    std::string head = trim(text.substr(0, at)), em = text.substr(at + 4);
    for (size_t end; (end = em.find("</em>")) != std::string::npos;) em.erase(end, 5);
    em = "<color=" + color + ">" + trim(em) + "</color>";
    return head.empty() ? em : "<size=62%>" + head + "</size>\n" + em;
}

// Columns and cards ---------------------------------------------------------------------------------------------------

Rect& HudWidgets::Box(Rect& column, const char* name, float h) {
    Rect& box = Rect::Make(name, column);
    box.preferredHeight = h;
    return box;
}

Rect& HudWidgets::Column(Rect& parent, const char* name, float spacing, const Margins& pad) {
    Rect& column = Rect::Make(name, parent).Place(BL, BL, {30, 22}, {400, 300});
    column.column =
        std::make_unique<VerticalGroup>(VerticalGroup{.spacing = spacing, .padding = pad, .align = Align::BottomLeft});
    column.fitsHeight = true;
    return column;
}

Label& HudWidgets::Row(Rect& column, const FontRef& font, float size, const Color& c, std::string s, float spacing,
                       bool upper, bool wrap) {
    return Txt(Rect::Make("row", column), font, size, c, std::move(s), Align::TopLeft, spacing, upper, wrap);
}

Label& HudKit::Lab(Rect& parent, std::string s, Vec2 anchor, Vec2 pos, float w, float size, Align align) const {
    Rect& r = Rect::Make("lab", parent).Place(anchor, anchor, pos, {w, size + 3});
    return Fit(Txt(r, fType, size, Kick, std::move(s), align, 6, true), 0.7f);
}

Rect& HudKit::Veiled(const char* name, bool takesTaps) {
    if (!veilH) {
        veilH = Veil(VeilC, false, VeilH);
        veilV = Veil(VeilC, true, VeilV);
    }
    Rect& card = Rect::Make(name, *root);
    card.Stretch();
    Rect& shade = Rect::Make("shade", card);
    shade.Stretch();
    veils.push_back(&Img(shade, veilH, White, false, takesTaps));
    Rect::Make("safe", card).Stretch();
    return card;
}

Rect& HudKit::Card(const char* name, Rect*& inner) {
    Rect& card = Veiled(name, true);
    inner = &Column(*card.Child("safe"), "card", 9);
    return card;
}

void HudWidgets::FitHeight(Rect& column, float room) {
    column.LayOut();
    column.scale = Vec2(std::min(1.0f, room / std::max(column.size.y, 1.0f)));
}

// Buttons -------------------------------------------------------------------------------------------------------------

Button& HudKit::Btn(Rect& parent, const std::string& text, Vec2 anchor, Vec2 pos, Vec2 size, const FontRef& font,
                    float fs, float spacing, Action onClick) const {
    Rect& r = Rect::Make("btn " + text, parent).Place(anchor, anchor, pos, size);
    Img(r, plate, White, true, true);
    Rect& t = Rect::Make("t", r);
    t.Stretch();
    Fit(Txt(t, font, fs, InkDim, text, Align::Center, spacing, true), 0.6f);
    return r.MakeButton(std::move(onClick));
}

Label* HudWidgets::LabelOf(const Button& b) {
    Rect* t = b.rect.Child("t");
    return t ? t->Get<Label>() : nullptr;
}

static void Dress(const Button& b, const SpriteRef& sprite, const Color& color, const Color& text) {
    auto* image = b.rect.Get<ImageGraphic>();
    image->sprite = sprite;
    image->color = color;
    if (Label* label = HudKit::LabelOf(b)) label->color = text;
}

void HudWidgets::Primary(const Button& b, const Color& plateColor, const Color& text) {
    Dress(b, solid, plateColor, text);
}

void HudWidgets::Plain(const Button& b, const Color& text) { Dress(b, plate, White, text); }

Button& HudKit::Go(Rect& column, const std::string& label, Action onClick) const {
    const float width = 14 * static_cast<float>(Unicode::Utf16Length(label)) + 52;
    Button& b = Btn(Box(column, "go", 46), label, TL, {0, 0}, {width, 46}, fBlack, 23, 8, std::move(onClick));
    Primary(b);
    return b;
}

Label& HudKit::MenuBtn(Rect& column, const std::string& label, bool primary, Action onClick) const {
    Button& b = Btn(Box(column, "mb", 34), label, TL, {0, 0}, {100, 34}, primary ? fBlack : fXBold, primary ? 22 : 16,
                    8, std::move(onClick));
    b.rect.Stretch();
    LabelOf(b)->color = Ink;
    if (primary) Primary(b);
    return *LabelOf(b);
}

Button& HudKit::TabBtn(Rect& parent, const std::string& label, Vec2 pos, float w, Action onClick) const {
    Button& b = Btn(parent, label, TL, pos, {w, 30}, fTextB, 11, 0, std::move(onClick));
    b.rect.Get<ImageGraphic>()->sprite = pill;
    LabelOf(b)->upper = false;
    return b;
}

Button& HudKit::Arrow(Rect& parent, Vec2 anchor, Vec2 pos, float angle, Action onClick) const {
    Button& b = Btn(parent, "", anchor, pos, {36, 36}, fXBold, 10, 0, std::move(onClick));
    Rect& tri = Rect::Make("tri", b.rect).Place(MID, MID, {0, 0}, {11, 14});
    tri.degrees = angle;
    tri.Show<TriGraphic>(Ink);
    return b;
}

HudWidgets::RowButton HudKit::RowBtn(Rect& row, const std::string& label, bool primary, Action onClick) const {
    Button& b =
        Btn(row, label, TL, {0, 0}, {100, 46}, primary ? fBlack : fXBold, primary ? 23 : 17, 8, std::move(onClick));
    LabelOf(b)->color = Ink;
    if (primary) Primary(b);
    return {&b.rect, LabelOf(b)};
}

void HudWidgets::LayRow(std::span<const RowButton> buttons) {
    float x = 0;
    for (const RowButton& b : buttons) {
        if (!b.node->active) continue;
        float width = std::ceil(b.label->PreferredWidth()) + 38 + IconExtra(*b.node);
        b.node->position = {x, 0};
        b.node->size.x = width;
        x += width + 10;
    }
    if (buttons.empty()) return;
    Rect& row = *buttons.front().node->Parent();
    const Rect& column = *row.Parent();
    float room = column.Size().x;
    if (column.column) room -= column.column->padding.left + column.column->padding.right;
    row.pivot = BL;
    row.scale = Vec2(std::min(1.0f, room / std::max(x - 10, 1.0f)));
}

ImageGraphic& HudKit::BtnIcon(const Button& b, Ic ic, float size, const Color& c, float left) const {
    ImageGraphic& icon = *Icon(b.rect, ic, size, c, {0, 0.5f}, {left + size / 2, 0}, false).icon;
    if (Rect* t = b.rect.Child("t")) {
        Margins insets = t->Insets();
        t->SetInsets({size + left, left - 5, insets.top, insets.bottom});
    }
    return icon;
}

float HudWidgets::IconExtra(const Rect& button) {
    const Rect* icon = button.Child("ic");
    return icon ? icon->size.x + 3 : 0;
}

// Icons and bars ------------------------------------------------------------------------------------------------------

HudWidgets::IconPair HudWidgets::Icon(Rect& parent, Ic ic, float size, const Color& c, Vec2 anchor, Vec2 pos,
                                      bool halo) {
    Rect& box = Rect::Make("ic", parent).Place(anchor, MID, pos, Vec2(size));
    auto layer = [&](const char* name, const SpriteRef& sprite, const Color& tint) {
        Rect& r = Rect::Make(name, box);
        r.Stretch();
        return &Img(r, sprite, tint);
    };
    ImageGraphic* behind = halo ? layer("halo", iconHalos[static_cast<int>(ic)], HaloC) : nullptr;
    return {layer("i", icons[static_cast<int>(ic)], c), behind};
}

void HudWidgets::IconPair::Set(Ic ic) const {
    icon->sprite = icons[static_cast<int>(ic)];
    if (halo) halo->sprite = iconHalos[static_cast<int>(ic)];
}

Rect& HudKit::Badge(Rect& on, Label*& count) const {
    Rect& badge = Rect::Make("badge", on).Place(TR, MID, {-4, -4}, {18, 18});
    Img(badge, circle, Plasma);
    Rect& n = Rect::Make("n", badge).Place(MID, MID, {0, -0.5f}, {18, 18});
    count = &Txt(n, fBlack, 10, OnPlasma, "", Align::Center);
    return badge;
}

Rect& HudWidgets::Bar(Rect& parent, const char* name, Vec2 anchor, Vec2 pos, Vec2 size, const Color& c) {
    Rect& track = Rect::Make(name, parent).Place(anchor, anchor, pos, size);
    Img(track, white, Fade(Ink, 0.16f));
    Rect& fill = Rect::Make("fill", track).Place({0, 0.5f}, {0, 0.5f}, {0, 0}, {0, size.y});
    Img(fill, white, c);
    return fill;
}

float HudWidgets::Tw(FillTw& w, float target, float dt) {
    if (w.to < 0) {
        w = {target, target, 1};
    } else if (std::abs(target - w.to) > 0.0001f) {
        w = {w.from + (w.to - w.from) * std::clamp(w.t, 0.0f, 1.0f), target, 0};
    }
    w.t = std::min(1.0f, w.t + dt / 0.12f);
    return w.from + (w.to - w.from) * std::max(w.t, 0.0f);
}

}  // namespace vantorel
