#include "Tests/Support/SampleScreen.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Screen.h"
#include "Runtime/App/InterfaceFonts.h"
#include "Runtime/App/LocFonts.h"

namespace vantorel::test {

namespace {

constexpr Color INK{0.933f, 0.957f, 0.969f}, DIM{0.663f, 0.733f, 0.773f}, BREATH{0.49f, 0.941f, 1},
    PLASMA{1, 0.31f, 0.545f};

SpriteRef MakeSprite(const char* name, int size, float pixelsPerUnit, float border,
                     const std::function<Color(float, float)>& colorAt) {
    std::vector<uint8_t> pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Color c = colorAt(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            for (float channel : {c.r, c.g, c.b, c.a})
                pixels.push_back(static_cast<uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f));
        }
    return Sprite::Make(Texture::Make(name, size, size, {}, pixels), pixelsPerUnit, border);
}

SpriteRef RingSprite(int size, float from, float to) {
    auto half = static_cast<float>(size) * 0.5f;
    return MakeSprite("ring", size, 100, 0, [=](float x, float y) {
        float r = std::hypot(x - half, y - half);
        return Color(1, 1, 1, std::clamp(std::min(r - from, to - r) + 0.5f, 0.0f, 1.0f));
    });
}

FontRef Named(std::string_view name) {
    for (const FontRef& font : InterfaceFonts::All())
        if (font->name == name) return font;
    return nullptr;
}

}  // namespace

SpriteRef RoundedSprite(int size, float radius, float pixelsPerUnit, float border) {
    auto side = static_cast<float>(size);
    return MakeSprite("rounded", size, pixelsPerUnit, border, [=](float x, float y) {
        float dx = std::max({radius - x, x - (side - radius), 0.0f}),
              dy = std::max({radius - y, y - (side - radius), 0.0f});
        return Color(1, 1, 1, std::clamp(radius - std::hypot(dx, dy) + 0.5f, 0.0f, 1.0f));
    });
}

SampleScreen::SampleScreen() {
    black = Named("BigShouldersDisplay-Black SDF");
    extraBold = Named("BigShouldersDisplay-ExtraBold SDF");
    type = Named("Courier10Pitch-Bold SDF");
    body = Named("LibreFranklin-Medium SDF");
    bodyBold = Named("LibreFranklin-SemiBold SDF");
    // A dark glass plate with a pale rim.
    plate = MakeSprite("plate", 64, 400, 20, [](float x, float y) {
        float dx = std::max({14 - x, x - 50, 0.0f}), dy = std::max({14 - y, y - 50, 0.0f});
        float in = dx > 0 && dy > 0 ? 14 - std::hypot(dx, dy) : std::min({x, 64 - x, y, 64 - y});
        float rim = 1 - std::clamp(in - 3.5f, 0.0f, 1.0f), shape = std::clamp(in + 0.5f, 0.0f, 1.0f);
        auto mix = [rim](float a, float b) { return a + (b - a) * rim; };
        return Color(mix(0.047f, 0.686f), mix(0.078f, 0.871f), mix(0.129f, 1), shape * mix(0.82f, 0.1f));
    });
    solid = RoundedSprite(64, 14, 400, 20);
    disc = RoundedSprite(128, 64, 100, 0);
    ring = RingSprite(256, 112.5f, 126);

    for (int i = 0; i < 4; ++i) pages[i] = &Rect::Make("page " + std::to_string(i), canvas.Root());
    BuildTitle();
    BuildLanguages();
    BuildSizes();
    BuildPictures();
    Fit();
}

Rect& SampleScreen::Plate(const char* name, Rect& parent, Vec2 anchor, Vec2 position, Vec2 size) {
    Rect& rect = Rect::Make(name, parent).Place(anchor, anchor, position, size);
    rect.Show<ImageGraphic>(plate, Color(1, 1, 1), true).takesTaps = true;
    return rect;
}

Label& SampleScreen::Text(Rect& parent, const FontRef& font, float size, std::string text, Vec2 position, Vec2 area,
                          Align align) {
    Rect& rect = Rect::Make("t", parent).Place({0, 1}, {0, 1}, position, area);
    Label& label = rect.Show<Label>(font, size, INK, std::move(text));
    label.align = align;
    return label;
}

void SampleScreen::BuildTitle() {
    Rect& page = *pages[0];
    Label& kicker = Text(page, type, 9.5f, "Everything a screen can show", {2, 0}, {300, 12});
    kicker.spacing = 6;
    kicker.upper = true;
    kicker.material = std::make_shared<TextMaterial>(*type->material);
    *kicker.material = {.name = "halo",
                        .underlay = true,
                        .underlayColor = {0.03f, 0.02f, 0.02f, 0.92f},
                        .underlayOffset = {0, -0.2f},
                        .underlayDilate = 0.62f,
                        .underlaySoftness = 0.3f};
    Label& title = Text(page, black, 88, "Vantorel", {0, -8}, {380, 100});
    title.material = std::make_shared<TextMaterial>();
    *title.material = {.name = "shadow",
                       .underlay = true,
                       .underlayColor = {0, 0, 0, 0.5f},
                       .underlayOffset = {0, -0.6f},
                       .underlayDilate = 0.2f,
                       .underlaySoftness = 0.8f};

    Rect& go = Rect::Make("go", page).Place({0, 1}, {0, 1}, {2, -116}, {108, 46});
    go.Show<ImageGraphic>(solid, BREATH, true).takesTaps = true;
    button = &go.MakeButton([this] { ++clicks; });
    Label& goText = Rect::Make("t", go).Show<Label>(black, 23.0f, Color(0.063f, 0.153f, 0.169f), "Play");
    goText.rect.Stretch();
    goText.align = Align::Center;
    goText.spacing = 8;
    goText.upper = true;

    Rect& other = Plate("settings", page, {0, 1}, {120, -116}, {120, 46});
    other.MakeButton();
    Label& otherText = Rect::Make("t", other).Show<Label>(extraBold, 17.0f, INK, "Settings");
    otherText.rect.Stretch();
    otherText.align = Align::Center;
    otherText.spacing = 8;
    otherText.upper = true;

    Rect& off = Plate("off", page, {0, 1}, {250, -116}, {100, 46});
    off.MakeButton().interactable = false;
    Label& offText = Rect::Make("t", off).Show<Label>(extraBold, 17.0f, DIM, "Locked");
    offText.rect.Stretch();
    offText.align = Align::Center;
}

void SampleScreen::BuildLanguages() {
    LocFonts::Apply("ja");
    Rect& page = Plate("languages", *pages[1], {0, 1}, {0, 0}, {360, 168});
    Rect& column = Rect::Make("card", page).Place({0, 1}, {0, 1}, {12, -8}, {336, 100});
    column.column = std::make_unique<VerticalGroup>();
    column.column->spacing = 2;
    column.fitsHeight = true;
    const char* rows[] = {
        "<b>English</b>  Wreck <color=#7df0ff>the whole city</color>, then <size=125%>grow</size> <size=8>huge</size>",
        "<color=#a9bbc5>日本語</color><pos=64>街を壊して、もっと大きくなれ。<nobr>コイン</nobr>「五千」",
        "<color=#a9bbc5>한국어</color><pos=64>도시를 부수고 거대해지세요",
        "<color=#a9bbc5>繁體中文</color><pos=64>摧毀城市，變得無比巨大！",
        "<color=#a9bbc5>Español</color><pos=64>¡Destruye la ciudad, pequeñín!",
        "<color=#a9bbc5>Português</color><pos=64>Destrua a cidade. Não pare: ação!",
        "<color=#a9bbc5>Deutsch</color><pos=64>Größer werden, Straßen zertrümmern",
        "<color=#a9bbc5>Français</color><pos=64>Écrasez la ville, même le château – ça ira",
    };
    for (const char* row : rows) Rect::Make("row", column).Show<Label>(body, 12.5f, INK, row).wrap = true;
}

void SampleScreen::BuildSizes() {
    Rect& page = Plate("sizes", *pages[2], {0, 1}, {0, 0}, {360, 150});
    float y = -8;
    for (float pixels : {8.0f, 10.0f, 12.0f, 16.0f, 24.0f, 40.0f}) {
        float size = pixels / canvas.Scale();
        Text(page, body, size,
             std::to_string(static_cast<int>(pixels)) +
                 (pixels < 30 ? " px: Hamburgefonstiv 0123456789" : " px: Hamburg"),
             {12, y}, {200, size * 1.3f});
        Text(page, extraBold, size, "MAGNITUDE 7.4 – Größe", {212, y}, {140, size * 1.3f});
        y -= size * 1.3f + 1;
    }
    Label& wrapped =
        Text(page, bodyBold, 10,
             "Wrapped and cut: the kaiju wades ashore, the sirens howl and nobody will read all of this text, "
             "which ends in dots.",
             {12, y - 2}, {160, 40});
    wrapped.wrap = true;
    wrapped.overflow = Label::Overflow::Ellipsis;
    Label& japanese = Text(page, bodyBold, 10, "折り返し：街を壊して、もっと大きくなれ。サイレンが鳴り響く。",
                           {186, y - 2}, {76, 52});
    japanese.wrap = true;
    Label& shrunk = Text(page, extraBold, 22, "Shrinks until it fits", {272, y - 2}, {76, 26}, Align::Center);
    shrunk.autoSize = true;
    shrunk.smallest = 6;
    Text(page, body, 9, "<broken <color=#12>tags</color> < are text>", {272, y - 30}, {76, 12}).wrap = true;
}

void SampleScreen::BuildPictures() {
    Rect& page = Plate("pictures", *pages[3], {0, 1}, {0, 0}, {360, 150});
    Rect& dial = Rect::Make("dial", page).Place({0, 1}, {0, 1}, {14, -12}, {64, 64});
    dial.Show<ImageGraphic>(ring, Color(1, 1, 1, 0.12f));
    Rect& charge = Rect::Make("charge", dial);
    charge.Stretch();
    gauge = &charge.Show<ImageGraphic>(ring, PLASMA);
    gauge->kind = ImageGraphic::Kind::Radial;
    gauge->fill = 0.68f;
    Label& percent = Rect::Make("t", dial).Show<Label>(black, 18.0f, INK, "68");
    percent.rect.Stretch();
    percent.align = Align::Center;

    // A picture in a round mask.
    Rect& mask = Rect::Make("mask", page).Place({0, 1}, {0, 1}, {92, -12}, {64, 64});
    mask.Show<ImageGraphic>(disc);
    mask.masks = true;
    Rect& sky = Rect::Make("sky", mask);
    sky.Stretch();
    sky.Show<ImageGraphic>(MakeSprite("sky", 64, 100, 0, [](float, float y) {
        return Color(0.95f - y * 0.008f, 0.5f + y * 0.002f, 0.35f + y * 0.008f);
    }));
    Rect& sign = Rect::Make("sign", mask).Place({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {90, 22});
    sign.degrees = 30;
    sign.Show<ImageGraphic>(Sprite::Make(Texture::White()), Color(0.1f, 0.12f, 0.2f));
    Label& danger = Rect::Make("t", sign).Show<Label>(extraBold, 17.0f, INK, "DANGER");
    danger.rect.Stretch();
    danger.align = Align::Center;

    // Bars, filled from both sides.
    for (int i = 0; i < 3; ++i) {
        auto n = static_cast<float>(i);
        Rect& bar = Rect::Make("bar", page).Place({0, 1}, {0, 1}, {172, -16 - 12 * n}, {170, 6});
        bar.Show<ImageGraphic>(Sprite::Make(Texture::White()), Color(INK.r, INK.g, INK.b, 0.16f));
        Rect& fill = Rect::Make("fill", bar);
        fill.Stretch();
        ImageGraphic& image = fill.Show<ImageGraphic>(Sprite::Make(Texture::White()), BREATH);
        image.kind = i == 1 ? ImageGraphic::Kind::FromRight : ImageGraphic::Kind::FromLeft;
        image.fill = 0.3f + 0.25f * n;
    }
    struct Ticks : MeshGraphic {
        using MeshGraphic::MeshGraphic;
        void Fill(MeshFill& mesh) const override {
            PixelRect a = rect.Area();
            mesh.Quad(a.x, a.y, a.x + a.width, a.y + 1, color);
            for (int i = 0; i <= 20; ++i) {
                float x = a.x + (a.width - 1) * static_cast<float>(i) / 20;
                mesh.Quad(x, a.y, x + 1, a.y + (i % 5 == 0 ? 6.0f : 3.0f), color);
            }
        }
    };
    Rect::Make("ruler", page).Place({0, 1}, {0, 1}, {172, -52}, {170, 8}).Show<Ticks>(INK);
    struct Arrow : MeshGraphic {
        using MeshGraphic::MeshGraphic;
        void Fill(MeshFill& mesh) const override {
            PixelRect a = rect.Area();
            float middle = a.y + a.height / 2;
            mesh.Vertex({a.x + a.width, middle}, color);
            mesh.Vertex({a.x, a.y + a.height}, color);
            mesh.Vertex({a.x + 0.3f * a.width, middle}, color);
            mesh.Vertex({a.x, a.y}, color);
            mesh.Triangle(0, 1, 2);
            mesh.Triangle(0, 2, 3);
        }
    };
    for (int i = 0; i < 5; ++i) {
        Rect& arrow =
            Rect::Make("arrow", page).Place({0, 1}, {0.5f, 0.5f}, {182 + 22 * static_cast<float>(i), -74}, {11, 14});
        arrow.degrees = 45 * static_cast<float>(i);
        arrow.Show<Arrow>(INK);
    }

    // A strip that scrolls below its window.
    Rect& view = Rect::Make("view", page).Place({0, 1}, {0, 1}, {12, -86}, {336, 56});
    view.clips = true;
    view.Show<ImageGraphic>(nullptr, Color(0, 0, 0, 0.001f)).takesTaps = true;
    strip = &Rect::Make("tiers", view).Place({0, 1}, {0, 1}, {-30, 0}, {30 * 60, 56});
    view.MakeScroller(*strip).deceleration = 0.12f;
    for (int i = 0; i < 30; ++i) {
        Rect& tier = Rect::Make("tier", *strip).Place({0, 1}, {0, 1}, {60 * static_cast<float>(i), 0}, {54, 56});
        tier.Show<ImageGraphic>(plate, i < 7 ? Color(0.62f, 1, 1) : Color(1, 1, 1), true);
        Label& number =
            Rect::Make("n", tier).Show<Label>(extraBold, 12.0f, i < 7 ? BREATH : DIM, std::to_string(i + 1));
        number.rect.Stretch({0, 0, 6, 0});
        number.align = Align::Top;
        Label& prize = Rect::Make("t", tier).Show<Label>(body, 9.0f, INK, std::to_string(100 * (i + 1)) + " coins");
        prize.rect.Stretch({0, 0, 26, 0});
        prize.align = Align::Top;
    }
}

void SampleScreen::Fit() {
    auto width = static_cast<float>(Screen::Width), height = static_cast<float>(Screen::Height);
    bool upright = width < height;
    float tall = std::max(390.0f, 750 * height / width);
    canvas.reference = upright ? Vec2(390, 844) : Vec2(width / height * tall, tall);
    canvas.match = upright ? 0 : 1;
    const Vec2 across[] = {{16, -12}, {384, -12}, {384, -192}, {16, -192}};
    const Vec2 down[] = {{15, -30}, {15, -210}, {15, -390}, {15, -560}};
    for (int i = 0; i < 4; ++i) pages[i]->Place({0, 1}, {0, 1}, upright ? down[i] : across[i], {360, 170});
}

}  // namespace vantorel::test
