#include "Runtime/CityRender/FacadeAtlas.h"

#include <algorithm>
#include <utility>

#include "Runtime/App/R.h"

namespace vantorel {

FacadeAtlas::FacadeAtlas(std::span<const Fam> rows) : FacadeCanvas(int(rows.size())) {
    for (Fam kind : rows) {
        Draw(kind);
        oy += CELL;
    }
    for (size_t i = 0; i < m.pixels.size(); i += 4)
        m.pixels[i + 3] = uint8_t(255 - std::max({e.pixels[i], e.pixels[i + 1], e.pixels[i + 2]}));
    Map = Make(m, true, "FacadeMap");
    Emi = Make(e, true, "FacadeEmi");
    RM = Make(r, false, "FacadeRM");
}

TextureRef FacadeAtlas::Make(Image& src, bool srgb, const char* name) const {
    TextureFormat format = srgb ? TextureFormat::Srgb8 : TextureFormat::Rgba8;
    TextureRef texture = Texture::Make(name, W, H, {.format = format, .mipmaps = true}, std::move(src.pixels));
    texture->wrap = TextureWrap::Clamp;
    texture->anisotropy = 8;
    return texture;
}

void FacadeAtlas::Draw(Fam kind) {
    for (int v = 0; v < 4; v++) {
        for (int f = 0; f < 2; f++) {
            float ox = float(v * CELL), y = float(f * CELL / 2);
            switch (kind) {
                case Fam::Office:
                    Office(ox, y);
                    break;
                case Fam::Curtain:
                    Curtain(ox, y, v);
                    break;
                case Fam::Metal:
                    Metal(ox, y);
                    break;
                case Fam::Deco:
                    Deco(ox, y);
                    break;
                case Fam::Brutal:
                    Brutal(ox, y);
                    break;
                case Fam::Res:
                    Res(ox, y, v);
                    break;
                case Fam::Shop:
                    Shop(ox, y, v, f);
                    break;
                case Fam::Civil:
                    Civil(ox, y);
                    break;
                default:
                    if (kind >= Fam::Palazzo && kind <= Fam::Masonry)
                        DrawLagoon(kind, ox, y, v, f);
                    else if (kind >= Fam::Adobe && kind <= Fam::Rock)
                        DrawThemed(kind, ox, y, v, f);
                    else
                        Brick(ox, y);
            }
        }
    }
}

void FacadeAtlas::Office(float ox, float y) {
    RectHex(ox, y, 256, 128, "#dedede", RMp(0.8f, 0));
    RectHex(ox, y + 106, 256, 22, "#c4c4c4", RMp(0.8f, 0));
    for (float x : {5, 67, 129, 191}) {
        Rect(ox + x, y + 6, 58, 98, Grad(y + 6, 98, "#8196a4", "#4a5a66", "#303b45"), RMp(0.12f, 0.6f));
        Lit(ox + x, y + 6, 58, 98, 0.22f);
        Inset(ox + x, y + 6, 58, 98, 0.8f);
    }
}

void FacadeAtlas::Curtain(float ox, float y, int v) {
    static constexpr std::string_view glass[4][3] = {{"#9cc0cc", "#4f7382", "#2b4450"},
                                                     {"#a2c2b8", "#587c73", "#2f4944"},
                                                     {"#adb6c4", "#5e6a7c", "#333c4a"},
                                                     {"#c2b49a", "#7a6a52", "#3f352a"}};
    RectHex(ox, y, 256, 128, "#b9c2c6", RMp(0.35f, 0.85f));
    for (float x : {3, 67, 131, 195}) {
        Rect(ox + x, y + 3, 60, 121, Grad(y + 3, 121, glass[v][0], glass[v][1], glass[v][2]), RMp(0.05f, 0.95f));
        Rect(ox + x, y + 3, 60, 121, Rgba(255, 255, 255, R::Range(0, 0.07f)));
        Lit(ox + x, y + 17, 60, 96, 0.1f);
    }
    RectHex(ox, y + 124, 256, 4, "#8d979c", RMp(0.4f, 0.8f));
}

void FacadeAtlas::Metal(float ox, float y) {
    RectHex(ox, y, 256, 44, "#d9dcdf", RMp(0.3f, 0.9f));
    for (int x = 0; x < 256; x += 32) RectHex(ox + float(x), y, 2, 44, "#b3b8bd", RMp(0.5f, 0.8f));
    RectHex(ox, y + 41, 256, 3, "#9ea3a8", RMp(0.5f, 0.8f));
    Rect(ox, y + 44, 256, 84, Grad(y + 44, 84, "#8499a8", "#3e5260", "#26343e"), RMp(0.06f, 0.9f));
    for (float x : {0, 64, 128, 192}) {
        Lit(ox + x + 3, y + 48, 60, 76, 0.18f);
        RectHex(ox + x, y + 44, 3, 84, "#aab0b5", RMp(0.35f, 0.85f));
    }
    Rect(ox, y + 44, 256, 8, Rgba(0, 0, 0, 0.28f));
}

void FacadeAtlas::Deco(float ox, float y) {
    Paint chevron = Solid("#a88d6a");
    RectHex(ox, y, 256, 128, "#ebe4d6");
    for (int k = 0; k < 5; k++) {
        float pilaster = ox + 52 * float(k);
        RectHex(pilaster, y, 16, 128, "#f6f1e7");
        RectHex(pilaster + 14, y, 2, 128, "#cfc7b8");
        if (k == 4) break;
        float x = pilaster + 16;
        RectHex(x, y + 8, 36, 88, "#2a2c30", WIN);
        Lit(x + 3, y + 10, 30, 84, 0.25f);
        Inset(x, y + 8, 36, 88, 0.8f);
        RectHex(x, y + 98, 36, 28, "#6d5a46", RMp(0.45f, 0.6f));
        Line(m, x + 4, y + 122, x + 18, y + 104, 2, chevron);
        Line(m, x + 18, y + 104, x + 32, y + 122, 2, chevron);
    }
}

void FacadeAtlas::Brutal(float ox, float y) {
    RectHex(ox, y, 256, 128, "#cfccc6");
    Patches(ox, y, 90, Solid("#000000"), {0, 256}, {0, 128}, {1, 4}, {1, 4}, {0.03f, 0.09f});  // pits of the formwork
    RectHex(ox, y + 108, 256, 20, "#bdb9b2");
    for (float x : {16, 98, 180}) {
        RectHex(ox + x - 7, y + 13, 78, 86, "#a8a49d");
        RectHex(ox + x, y + 22, 64, 70, "#262a2e", WIN);
        if (Lit(ox + x, y + 22, 64, 70, 0.25f))
            RectHex(ox + x, y + 22, 64, 8, "#6f5a3e");  // a blind
        else
            RectHex(ox + x, y + 22, 64, 12, "#15181b");
    }
}

void FacadeAtlas::Res(float ox, float y, int v) {
    RectHex(ox, y, 256, 128, "#ececec");
    RectHex(ox, y + 118, 256, 10, "#d4d4d4");
    for (int i = 0; i < 3; i++) {
        float x = ox + 22 + 80 * float(i);
        RectHex(x, y + 26, 50, 66, "#2b3239", WIN);
        if (!Lit(x, y + 26, 50, 66, 0.32f)) RectHex(x + 3, y + 29, 21, 60, "#46525c");
        Inset(x, y + 26, 50, 66, 1);
        if (v % 2 == 0) {
            RectHex(x - 4, y + 92, 58, 6, "#b9b9b9");
            continue;
        }
        RectHex(x - 10, y + 90, 70, 5, "#f6f6f6");
        for (int j = 0; j < 8; j++) RectHex(x - 9 + 9.6f * float(j), y + 72, 2, 18, "#9a9a9a", RMp(0.4f, 0.8f));
        RectHex(x - 10, y + 70, 70, 2, "#9a9a9a", RMp(0.4f, 0.8f));
    }
}

void FacadeAtlas::Brick(float ox, float y) {
    RectHex(ox, y, 256, 128, "#e2e2e2");
    for (int course = 0; course < 15; course++) {
        float cy = y + 9 * float(course);
        RectHex(ox, cy, 256, 1.5f, "#cbcbcb");
        for (int x = course % 2 * 12; x < 256; x += 24) RectHex(ox + float(x), cy, 1.5f, 9, "#cbcbcb");
    }
    for (float x : {46, 164}) {
        RectHex(ox + x - 5, y + 14, 58, 6, "#f0ece4");
        RectHex(ox + x - 5, y + 102, 58, 7, "#f0ece4");
        RectHex(ox + x, y + 20, 48, 82, "#262b30", WIN);
        if (!Lit(ox + x, y + 20, 48, 82, 0.3f)) {
            RectHex(ox + x, y + 60, 48, 2, "#3d4750");
            RectHex(ox + x + 23, y + 20, 2, 82, "#3d4750");
        }
        Inset(ox + x, y + 20, 48, 82, 1);
    }
}

void FacadeAtlas::Shop(float ox, float y, int v, int f) {
    if (f == 0) {
        RectHex(ox, y, 256, 128, "#f4f1ea");
        for (float x : {28, 104, 180}) {
            RectHex(ox + x, y + 18, 48, 52, "#2b3239", WIN);
            Lit(ox + x, y + 18, 48, 52, 0.3f);
            Inset(ox + x, y + 18, 48, 52, 1);
        }
        RectHex(ox, y + 92, 256, 36, "#e7e1d6");
        RectHex(ox, y + 96, 256, 4, "#cfc8bb");
        return;
    }
    RectHex(ox, y, 256, 128, "#ece7dd");
    int door = 20 + 52 * v;
    for (int x : {8, 68, 128, 188}) {  // display windows, but for the one in whose place the door stands
        if (x <= door && door < x + 60) continue;
        float wx = ox + float(x);
        Rect(wx, y + 14, 54, 94, Grad(y + 14, 94, "#9fb4c2", "#5e7382", "#3a4852"), RMp(0.08f, 0.6f));
        Lit(wx, y + 14, 54, 94, 0.7f);
        Inset(wx, y + 14, 54, 94, 0.7f);
    }
    float xd = ox + float(door);
    RectHex(xd, y + 10, 40, 118, "#3b3530");
    RectHex(xd + 5, y + 16, 30, 104, "#2a3440", WIN);
    Lit(xd + 5, y + 16, 30, 104, 0.6f);
    RectHex(ox, y + 112, 256, 16, "#b8b0a3");
}

void FacadeAtlas::Civil(float ox, float y) {
    RectHex(ox, y, 256, 128, "#d4d0c8");
    for (float x : {0, 64, 128, 192}) RectHex(ox + x, y, 2, 128, "#bab5ac");
    RectHex(ox, y + 62, 256, 2, "#c2bdb4");
    Patches(ox, y, 6, Solid("#3c3732"), {0, 250}, {20, 60}, {3, 8}, {20, 60}, {0.04f, 0.1f});  // rain streaks
}

}  // namespace vantorel
