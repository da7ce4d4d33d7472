// The drawing surface on which the facades are painted: three images of one layout and the shapes that every wall is
// made of. Coordinates are pixels, x across the whole atlas, y downward from the top of the row being painted (`oy`).
// Shapes are clipped to the images alone: what reaches past a cell paints into its neighbour.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "Engine/Image.h"

namespace vantorel {

// An 8-bit colour as it is written in "#rrggbb": sRGB in the colour and emission images.
struct Rgb8 {
    uint8_t r = 0, g = 0, b = 0;
    bool operator==(const Rgb8&) const = default;
};

class FacadeCanvas {
public:
    static constexpr int W = 1024;    // width of the images
    static constexpr int CELL = 256;  // a cell is one facade variant, two storeys high
    static constexpr std::string_view STONE = "#fbf8f2", DOOR = "#2c2622";

    // A brush: one colour, or a vertical gradient through three (at 0, 0.55 and 1 of its length).
    struct Paint {
        bool grad = false;
        Rgb8 a, b, c;
        float gy = 0, gh = 0;  // where the gradient begins, and its length
        float alpha = 1;
    };
    static const Paint WIN;  // the roughness and metal of window glass
    using Colors = std::span<const std::string_view>;

    int H;       // height of the images
    Image m;     // colour
    Image e;     // emission
    Image r;     // roughness (green) and metal (blue)
    int oy = 0;  // top of the row being painted

    explicit FacadeCanvas(int rows);  // black and dark, roughness 0.85

    // Brushes.
    static Rgb8 C(std::string_view hex);
    static Paint Solid(std::string_view hex, float alpha = 1);
    static Paint Rgba(int r, int g, int b, float a);
    static Paint Grad(float y, float h, std::string_view a, std::string_view b, std::string_view c);
    static Paint RMp(float rough, float metal);
    static Rgb8 Sample(const Paint& p, float py);

    // Plain shapes. `Fill` alone writes pixels; edges are covered in part and blended.
    void Fill(Image& buf, float x, float y, float w, float h, const Paint& p);
    void Rect(float x, float y, float w, float h, const Paint& col);
    void Rect(float x, float y, float w, float h, const Paint& col, const Paint& rm);
    void RectHex(float x, float y, float w, float h, std::string_view hex);
    void RectHex(float x, float y, float w, float h, std::string_view hex, const Paint& rm);
    void Arch(Image& buf, float x, float y, float w, float h, const Paint& p, bool pointed);
    void Disc(Image& buf, float cx, float cy, float rad, const Paint& p);
    void ArchRM(float x, float y, float w, float h, std::string_view hex, const Paint& rm, bool pointed);
    void DiscRM(float cx, float cy, float rad, std::string_view hex, const Paint& rm);
    void Line(Image& buf, float x0, float y0, float x1, float y1, float width, const Paint& p);

    // Windows. `Lit` and `LitArch` draw one value from `R`, and a second for the colour when the window is lit.
    static Colors LitCols();     // ordinary lit windows
    static Colors FurnaceLit();  // glass furnaces
    static Colors NeonLit();     // cool light; its first colour twice as likely
    void Inset(float x, float y, float w, float h, float k);
    bool Lit(float x, float y, float w, float h, float p, Colors cols = LitCols());
    bool LitArch(float x, float y, float w, float h, float p, bool pointed);
    // Light deep inside an opening; `hex` is what it falls on. Draws like `Lit`.
    void Lamp(float x, float y, float w, float h, float p, std::string_view hex);
    void Shutters(float x, float yy, float w, float h, std::string_view col);
    // `arch`: −1 rectangular with a sill, 0 round, 1 pointed.
    void StoneWindow(float x, float yy, float w, float h, int arch, float p, float frame);

    // Walls. `Patches` draws five values from `R` for each, in the order of its ranges: left, top, width, height and
    // opacity. Joints between two stones draw one.
    struct Between {
        float from, to;
    };
    void Patches(float ox, float y, int n, Paint colour, Between left, Between top, Between w, Between h,
                 Between alpha);
    void Blotches(float ox, float y, int n, int r0, int g0, int b0, float a0, float a1, float s0, float s1);
    void Courses(float ox, float y, float ch, float w0, float w1, std::string_view mortar, float mw);
    void Plaster(float ox, float y, int f, std::string_view baseHex, bool ground, int blotches);
};

}  // namespace vantorel
