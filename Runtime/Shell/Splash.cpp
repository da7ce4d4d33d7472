#include "Runtime/Shell/Splash.h"

#include <algorithm>
#include <cmath>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Image.h"
#include "Engine/Screen.h"
#include "Engine/Text/FontFace.h"
#include "Runtime/App/Brand.h"
#include "Runtime/App/InterfaceFonts.h"

namespace vantorel {

namespace {

constexpr int STEPS = 60;  // until the first level is built
int step = 0;
double shown = -1;

constexpr Image::Pixel NIGHT = {7, 11, 18, 255}, INK = {238, 244, 247, 255}, DONE = {127, 242, 255, 255},
                       OPEN = {31, 41, 55, 255};

Image::Pixel Mix(const Image::Pixel& a, const Image::Pixel& b, float part) {
    Image::Pixel mixed;
    for (int i = 0; i < 4; ++i) mixed[i] = static_cast<uint8_t>(std::lround(a[i] + (b[i] - a[i]) * part));
    return mixed;
}

// How much of a pixel a letter covers; `at` in em from its origin.
float Cover(const GlyphField& field, Vec2 at, float em) {
    const Vec2 uv = field.uvMin + (field.uvMax - field.uvMin) * (at - field.min) / (field.max - field.min);
    const auto size = static_cast<float>(field.page->width);
    const Vec2 texel = glm::clamp(uv * size - 0.5f, Vec2(0), Vec2(size - 2)), low = glm::floor(texel),
               part = texel - low;
    const uint8_t* bytes =
        field.page->Pixels().data() + static_cast<int>(low.y) * field.page->width + static_cast<int>(low.x);
    const float below = std::lerp(bytes[0], bytes[1], part.x);
    const float above = std::lerp(bytes[field.page->width], bytes[field.page->width + 1], part.x);
    const float inside = std::lerp(below, above, part.y) / 127.5f - 1;
    return std::clamp(inside * FontAsset::SPREAD * em + 0.5f, 0.0f, 1.0f);
}

void Write(Image& picture, std::string_view text, Vec2 middle, float em) {
    const std::vector<FontRef>& fonts = InterfaceFonts::All();
    if (fonts.empty()) return;
    FontFace& face = *fonts.front()->FirstFace();
    std::vector<ShapedGlyph> glyphs;
    face.Shape(std::u32string(text.begin(), text.end()), 0, glyphs);
    float width = 0;
    for (const ShapedGlyph& glyph : glyphs) width += glyph.advance;
    Vec2 origin = middle - Vec2(width, face.capHeight) * em / 2.0f;
    for (const ShapedGlyph& glyph : glyphs) {
        const GlyphField& field = face.Field(glyph.glyph, true);
        const Vec2 low = glm::max(glm::floor(origin + field.min * em), Vec2(0));
        const Vec2 high = glm::min(origin + field.max * em, Vec2(picture.width, picture.height));
        for (int y = static_cast<int>(low.y); field.page && y < static_cast<int>(high.y); ++y)
            for (int x = static_cast<int>(low.x); x < static_cast<int>(high.x); ++x) {
                const float cover = Cover(field, (Vec2(x, y) + 0.5f - origin) / em, em);
                picture.Set(x, y, Mix(picture.At(x, y), INK, cover));
            }
        origin.x += glyph.advance * em;
    }
}

}  // namespace

void Splash::Step() {
    ++step;
    if (step > STEPS || (step < STEPS && Clock::Real() < shown + 0.05)) return;
    Show();
}

void Splash::Show() {
    shown = Clock::Real();

    static Image picture;
    const int width = Screen::Width, height = Screen::Height;
    if (picture.width != width || picture.height != height) {
        picture = Image(width, height, NIGHT);
        Write(picture, Brand::NAME, Vec2(width, 1.06f * height) / 2.0f, 0.2f * height);
    }
    const int left = width / 2 - height / 3, right = width - left;
    const int end = left + (right - left) * std::min(step, STEPS) / STEPS;
    for (int y = height * 38 / 100; y < height * 38 / 100 + std::max(height / 180, 2); ++y)
        for (int x = left; x < right; ++x) picture.Set(x, y, x < end ? DONE : OPEN);
    App::ShowImage(picture);
}

}  // namespace vantorel
