#include "Runtime/CityRender/FacadeCanvas.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "Runtime/App/R.h"

namespace vantorel {
namespace {

using Paint = FacadeCanvas::Paint;

// Rounds halves to even: adding 1.5 · 2^23 leaves the whole part of a small number in the lowest bits.
uint8_t RoundToByte(float v) { return uint8_t(std::bit_cast<uint32_t>(v + 12582912.0f)); }

// One row of pixels that the shape covers from side to side.
void Span(uint8_t* px, int count, Rgb8 c, float a) {
    if (a >= 0.999f) {
        const uint8_t pixel[4] = {c.r, c.g, c.b, 255};
        for (uint8_t* end = px + 4 * count; px < end; px += 4) std::memcpy(px, pixel, 4);
        return;
    }
    const float colour[3] = {float(c.r), float(c.g), float(c.b)};
    for (uint8_t* end = px + 4 * count; px < end; px += 4)
        for (int i = 0; i < 3; i++) px[i] = RoundToByte(a * (colour[i] - float(px[i])) + float(px[i]));
}

uint8_t Mix(uint8_t a, uint8_t b, float t) { return uint8_t(float(a) + (float(b) - float(a)) * t); }

Rgb8 Mix(Rgb8 a, Rgb8 b, float t) { return {Mix(a.r, b.r, t), Mix(a.g, b.g, t), Mix(a.b, b.b, t)}; }

}  // namespace

const Paint FacadeCanvas::WIN = RMp(0.16f, 0.55f);

FacadeCanvas::FacadeCanvas(int rows) : H(rows * CELL), m(W, H), e(W, H), r(W, H, {0, 217, 0, 255}) {}

// --- Brushes ---

Rgb8 FacadeCanvas::C(std::string_view hex) {
    unsigned n = 0;
    for (char c : hex)
        if (c != '#') n = n * 16 + unsigned(c <= '9' ? c - '0' : (c | 32) - 'a' + 10);
    return {uint8_t(n >> 16), uint8_t(n >> 8), uint8_t(n)};
}

Paint FacadeCanvas::Solid(std::string_view hex, float alpha) { return {.a = C(hex), .alpha = alpha}; }

Paint FacadeCanvas::Rgba(int r, int g, int b, float a) {
    return {.a = {uint8_t(r), uint8_t(g), uint8_t(b)}, .alpha = a};
}

Paint FacadeCanvas::Grad(float y, float h, std::string_view a, std::string_view b, std::string_view c) {
    return {.grad = true, .a = C(a), .b = C(b), .c = C(c), .gy = y, .gh = h};
}

Paint FacadeCanvas::RMp(float rough, float metal) {
    return {.a = {0, uint8_t(rough * 255 + 0.5f), uint8_t(metal * 255 + 0.5f)}};
}

Rgb8 FacadeCanvas::Sample(const Paint& p, float py) {
    if (!p.grad) return p.a;
    float t = (py - p.gy) / p.gh;
    if (t < 0) return p.a;
    if (t > 1) return p.c;
    return t < 0.55f ? Mix(p.a, p.b, t / 0.55f) : Mix(p.b, p.c, (t - 0.55f) / 0.45f);
}

// --- Plain shapes ---

void FacadeCanvas::Fill(Image& buf, float x, float y, float w, float h, const Paint& p) {
    if (!(w > 0 && h > 0)) return;
    float top = float(oy) + y, bottom = top + h, right = x + w;
    int firstRow = std::max(0, int(std::floor(top))), lastRow = std::min(H - 1, int(std::ceil(bottom)) - 1);
    int first = std::max(0, int(std::floor(x))), last = std::min(W - 1, int(std::ceil(right)) - 1);
    if (first > last) return;
    // Only the outermost columns can be covered in part.
    float coverFirst = std::min(right, float(first + 1)) - std::max(x, float(first));
    float coverLast = std::min(right, float(last + 1)) - std::max(x, float(last));
    for (int i = firstRow; i <= lastRow; i++) {
        float cover = std::min(bottom, float(i + 1)) - std::max(top, float(i));
        if (cover <= 0) continue;
        Rgb8 c = Sample(p, float(i) + 0.5f - float(oy));
        uint8_t* row = &buf.pixels[size_t(H - 1 - i) * W * 4];
        if (coverFirst > 0) Span(row + 4 * first, 1, c, cover * coverFirst * p.alpha);
        if (last == first) continue;
        Span(row + 4 * (first + 1), last - first - 1, c, cover * p.alpha);
        if (coverLast > 0) Span(row + 4 * last, 1, c, cover * coverLast * p.alpha);
    }
}

void FacadeCanvas::Rect(float x, float y, float w, float h, const Paint& col) { Fill(m, x, y, w, h, col); }

void FacadeCanvas::Rect(float x, float y, float w, float h, const Paint& col, const Paint& rm) {
    Fill(m, x, y, w, h, col);
    Fill(r, x, y, w, h, rm);
}

void FacadeCanvas::RectHex(float x, float y, float w, float h, std::string_view hex) { Rect(x, y, w, h, Solid(hex)); }

void FacadeCanvas::RectHex(float x, float y, float w, float h, std::string_view hex, const Paint& rm) {
    Rect(x, y, w, h, Solid(hex), rm);
}

void FacadeCanvas::Arch(Image& buf, float x, float y, float w, float h, const Paint& p, bool pointed) {
    float s = w / 2;
    for (int b = 0; float(b) < s; b++) {
        float rise = float(b) + 0.5f, c;
        if (pointed)
            c = s * std::pow(std::clamp(rise / s, 0.0f, 1.0f), 0.62f);
        else
            c = std::sqrt(std::max(0.0f, s * s - (s - rise) * (s - rise)));
        Fill(buf, x + s - c, y + float(b), 2 * c, 1, p);
    }
    Fill(buf, x, y + s, w, h - s, p);
}

void FacadeCanvas::Disc(Image& buf, float cx, float cy, float rad, const Paint& p) {
    for (float a = -rad; a < rad; a++) {
        float q = std::sqrt(std::max(0.0f, rad * rad - (a + 0.5f) * (a + 0.5f)));
        Fill(buf, cx - q, cy + a, 2 * q, 1, p);
    }
}

void FacadeCanvas::ArchRM(float x, float y, float w, float h, std::string_view hex, const Paint& rm, bool pointed) {
    Arch(m, x, y, w, h, Solid(hex), pointed);
    Arch(r, x, y, w, h, rm, pointed);
}

void FacadeCanvas::DiscRM(float cx, float cy, float rad, std::string_view hex, const Paint& rm) {
    Disc(m, cx, cy, rad, Solid(hex));
    Disc(r, cx, cy, rad, rm);
}

void FacadeCanvas::Line(Image& buf, float x0, float y0, float x1, float y1, float width, const Paint& p) {
    int n = int(std::ceil(2 * std::max(std::abs(x1 - x0), std::abs(y1 - y0))));
    for (int i = 0; i <= n; i++) {
        float t = n > 0 ? float(i) / float(n) : 0;
        Fill(buf, x0 + (x1 - x0) * t - width / 2, y0 + (y1 - y0) * t - width / 2, width, width, p);
    }
}

// --- Windows ---

FacadeCanvas::Colors FacadeCanvas::LitCols() {
    static constexpr std::string_view cols[] = {"#ffcf8a", "#ffe0ae", "#ffbb66", "#ffd9a0", "#fff0d0"};
    return cols;
}

FacadeCanvas::Colors FacadeCanvas::FurnaceLit() {
    static constexpr std::string_view cols[] = {"#ff8a2a", "#ff9f3a", "#ffb04a", "#ff7a1a", "#ffc070"};
    return cols;
}

FacadeCanvas::Colors FacadeCanvas::NeonLit() {
    static constexpr std::string_view cols[] = {"#eaf4ff", "#dcecff", "#f4f8ff", "#d2e6ff",
                                                "#eaf4ff", "#ffc9ea", "#c4fff0", "#fff0d0"};
    return cols;
}

// The window lies in the wall: shade under the lintel and at the left reveal, light on the sill.
void FacadeCanvas::Inset(float x, float y, float w, float h, float k) {
    Rect(x, y, w, std::max(3.0f, 0.15f * h), Rgba(0, 0, 0, 0.34f * k));
    Rect(x, y, std::max(2.0f, 0.1f * w), h, Rgba(0, 0, 0, 0.2f * k));
    Rect(x - 2, y + h, w + 4, 3, Rgba(255, 255, 255, 0.4f * k));
}

bool FacadeCanvas::Lit(float x, float y, float w, float h, float p, Colors cols) {
    if (!R::Chance(p)) return false;
    Fill(m, x, y, w, h, Solid("#caa06c"));
    Fill(e, x, y, w, h, Solid(R::Pick(cols)));
    Fill(r, x, y, w, h, RMp(0.6f, 0));
    return true;
}

bool FacadeCanvas::LitArch(float x, float y, float w, float h, float p, bool pointed) {
    if (!R::Chance(p)) return false;
    Colors cols = LitCols();
    Arch(m, x, y, w, h, Solid("#caa06c"), pointed);
    Arch(e, x, y, w, h, Solid(R::Pick(cols)), pointed);
    Arch(r, x, y, w, h, RMp(0.6f, 0), pointed);
    return true;
}

void FacadeCanvas::Lamp(float x, float y, float w, float h, float p, std::string_view hex) {
    if (!R::Chance(p)) return;
    Colors cols = LitCols();
    Fill(e, x, y, w, h, Solid(R::Pick(cols)));
    Rect(x, y, w, h, Solid(hex));
}

void FacadeCanvas::Shutters(float x, float yy, float w, float h, std::string_view col) {
    float s = std::min(12.0f, 0.45f * w);
    float left = x - s - 1, right = x + w + 1;
    RectHex(left, yy, s, h, col, RMp(0.75f, 0));
    RectHex(right, yy, s, h, col, RMp(0.75f, 0));
    for (int b = 3; float(b) < h; b += 5)
        for (float leaf : {left, right}) Rect(leaf, yy + float(b), s, 1.2f, Rgba(0, 0, 0, 0.2f));
}

void FacadeCanvas::StoneWindow(float x, float yy, float w, float h, int arch, float p, float frame) {
    if (arch < 0) {
        RectHex(x - frame, yy - frame, w + 2 * frame, h + 2 * frame, STONE);
        RectHex(x, yy, w, h, "#262a2e", WIN);
        if (!Lit(x, yy, w, h, p)) RectHex(x + 2, yy + 2, 0.42f * w, h - 4, "#3a444c");
        RectHex(x - frame - 2, yy + h + frame - 1, w + 2 * frame + 4, 3, STONE);
        return;
    }
    bool pointed = arch == 1;
    Arch(m, x - frame, yy - frame, w + 2 * frame, h + 2 * frame, Solid(STONE), pointed);
    Arch(m, x, yy, w, h, Solid("#262a2e"), pointed);
    Arch(r, x, yy, w, h, WIN, pointed);
    if (!LitArch(x, yy, w, h, p, pointed)) RectHex(x + 2, yy + w / 2 + 2, 0.4f * w, h - w / 2 - 4, "#3a444c");
}

// --- Walls ---

void FacadeCanvas::Patches(float ox, float y, int n, Paint colour, Between left, Between top, Between w, Between h,
                           Between alpha) {
    for (int i = 0; i < n; i++) {
        float px = R::Range(left.from, left.to);
        float py = R::Range(top.from, top.to);
        float width = R::Range(w.from, w.to);
        float height = R::Range(h.from, h.to);
        colour.alpha = R::Range(alpha.from, alpha.to);
        Rect(ox + px, y + py, width, height, colour);
    }
}

void FacadeCanvas::Blotches(float ox, float y, int n, int r0, int g0, int b0, float a0, float a1, float s0, float s1) {
    Patches(ox, y, n, Rgba(r0, g0, b0, 1), {0, 250}, {0, 124}, {s0, s1}, {0.7f * s0, 0.7f * s1}, {a0, a1});
}

void FacadeCanvas::Courses(float ox, float y, float ch, float w0, float w1, std::string_view mortar, float mw) {
    Paint joint = Solid(mortar);
    for (int c = 0; float(c) * ch < 128; c++) {
        float d = float(c) * ch;
        Rect(ox, y + d, 256, mw, joint);
        for (float p = w0 / 2 * float(c % 2); p < 256; p += R::Range(w0, w1))
            Rect(ox + p, y + d, mw, std::min(ch, 128 - d), joint);
    }
}

void FacadeCanvas::Plaster(float ox, float y, int f, std::string_view baseHex, bool ground, int blotches) {
    RectHex(ox, y, 256, 128, baseHex, RMp(0.9f, 0));
    Blotches(ox, y, blotches, 120, 92, 72, 0.03f, 0.08f, 4, 14);
    Patches(ox, y, 3, Solid("#a0543e"), {0, 220}, {12, 100}, {12, 28}, {7, 15}, {0.12f, 0.22f});  // bare brick
    RectHex(ox, y, 256, 4, "#fbf8f2");
    Rect(ox, y + 4, 256, 1.5f, Rgba(0, 0, 0, 0.1f));
    if (f == 1 && ground) {
        Rect(ox, y + 108, 256, 20, Solid("#464c3a", 0.2f));  // damp
        Rect(ox, y + 122, 256, 6, Solid("#38543c", 0.3f));   // weed at the water line
    }
}

}  // namespace vantorel
