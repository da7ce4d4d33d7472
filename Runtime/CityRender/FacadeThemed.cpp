// The walls of the themed regions and of their set pieces.
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/CityRender/FacadeAtlas.h"

namespace vantorel {

void FacadeAtlas::DrawThemed(Fam kind, float ox, float y, int v, int f) {
    switch (kind) {
        case Fam::Adobe:
            Adobe(ox, y, v, f);
            break;
        case Fam::Painted:
            Painted(ox, y, v);
            break;
        case Fam::Neon:
            Neon(ox, y, v);
            break;
        case Fam::Chalet:
            Chalet(ox, y, v, f);
            break;
        case Fam::Stone:
            Stone(ox, y, v, f);
            break;
        case Fam::Sand:
            Sand(ox, y);
            break;
        case Fam::Lattice:
            Lattice(ox, y);
            break;
        case Fam::Steel:
            Steel(ox, y);
            break;
        case Fam::Hull:
            Hull(ox, y, v, f);
            break;
        case Fam::Box:
            Box(ox, y, v);
            break;
        case Fam::Rock:
            Rock(ox, y);
            break;
        default:
            break;
    }
}

void FacadeAtlas::Adobe(float ox, float y, int v, int f) {
    RectHex(ox, y, 256, 128, "#f4ecdc", RMp(0.92f, 0));
    Blotches(ox, y, 40, 120, 88, 55, 0.03f, 0.09f, 4, 14);
    Rect(ox, y + 120, 256, 8, Solid("#5a422c", 0.14f));
    Rect(ox, y + 118, 256, 2, Solid("#fffaf0", 0.35f));
    for (int x = 14 + 9 * v; x < 250; x += 38) Disc(m, ox + float(x), y + 9, 3.2f, Solid("#7a5a3c"));  // beam ends

    if (v == 3 && f == 1) {  // an arcade of shops
        RectHex(ox, y, 256, 128, "#efe4cf", RMp(0.9f, 0));
        for (int i = 0; i < 3; i++) {
            float x = ox + 14 + 80 * float(i);
            Arch(m, x, y + 18, 70, 110, Solid("#3a2f26"), false);
            Arch(r, x, y + 18, 70, 110, RMp(0.9f, 0), false);
            Lamp(x + 14, y + 72, 42, 44, 0.7f, "#8a6a48");
            Rect(x + 6, y + 112, 58, 16, Rgba(0, 0, 0, 0.25f));
        }
        return;
    }

    float d = float((53 * v + 97 * f) % 90 - 45);  // no two storeys have their openings in one line
    if (v == 1) {                                  // a window behind a wooden grille
        float gx = ox + 102 + 0.6f * d;
        RectHex(gx - 4, y + 18, 60, 80, "#8a5f3c", RMp(0.8f, 0));
        RectHex(gx, y + 22, 52, 72, "#3b2a1c", WIN);
        Paint grille = Solid(Lit(gx, y + 22, 52, 72, 0.35f) ? "#6e4a2c" : "#a47a52");
        for (float x = 0; x < 52; x += 6.5f) Rect(gx + x, y + 22, 2, 72, grille);
        for (float b = 0; b < 72; b += 6.5f) Rect(gx, y + 22 + b, 52, 2, grille);
        RectHex(gx - 6, y + 94, 64, 5, "#7a5234");
        return;
    }
    if (v == 2) {
        float ex = ox + 70 + 0.5f * d;
        for (float x : {ex, ex + 84}) {
            RectHex(x - 3, y + 37, 26, 32, "#e6dac2");
            RectHex(x, y + 40, 20, 26, "#2b2620", WIN);
            if (!Lit(x, y + 40, 20, 26, 0.3f)) RectHex(x + 2, y + 42, 8, 22, "#3d352c");
            RectHex(x - 10, y + 40, 8, 26, "#3f6f9a", RMp(0.7f, 0));
            RectHex(x + 22, y + 40, 8, 26, "#3f6f9a", RMp(0.7f, 0));
        }
        return;
    }
    float ex = ox + 110 + d;
    Arch(m, ex - 5, y + 25, 38, 62, Solid("#e8dcc4"), false);
    ArchRM(ex, y + 30, 28, 52, "#2a2520", WIN, false);
    if (!LitArch(ex, y + 30, 28, 52, 0.3f, false)) Rect(ex + 3, y + 48, 10, 32, Solid("#46403a", 0.8f));
    for (float x : {30, 220}) RectHex(ox + x - 0.3f * d, y + 40, 5, 18, "#4a3c30");  // rain spouts
}

// Clapboard houses with white trim.
void FacadeAtlas::Painted(float ox, float y, int v) {
    static constexpr std::string_view trim = "#fffdf8";
    RectHex(ox, y, 256, 128, "#e3dccf", RMp(0.72f, 0));
    for (int b = 12; b <= 124; b += 8) {
        Rect(ox, y + float(b), 256, 1.4f, Rgba(0, 0, 0, 0.11f));
        Rect(ox, y + float(b) + 1.4f, 256, 1, Rgba(255, 255, 255, 0.14f));
    }
    RectHex(ox, y, 256, 9, trim);
    for (int k = 0; k < 26; k++) RectHex(ox + 2 + 10 * float(k), y + 9, 5, 5, trim);
    Rect(ox, y + 14, 256, 2, Rgba(0, 0, 0, 0.12f));
    RectHex(ox, y, 8, 128, trim);
    RectHex(ox + 248, y, 8, 128, trim);

    if (v % 2 == 1) {
        for (float x : {50, 170}) {
            float cx = ox + x;
            for (int j = 0; j < 12; j++) RectHex(cx - 6 + 2 * float(j), y + 30 - float(j), 50 - 4 * float(j), 1, trim);
            RectHex(cx - 6, y + 28, 50, 5, trim);
            RectHex(cx - 5, y + 34, 48, 72, trim);
            RectHex(cx, y + 38, 38, 64, "#28303a", WIN);
            if (!Lit(cx, y + 38, 38, 64, 0.35f)) RectHex(cx + 2, y + 40, 16, 60, "#3c4854");
            RectHex(cx, y + 68, 38, 3, trim);
        }
        return;
    }
    static constexpr float lights[3][2] = {{0, 28}, {34, 54}, {94, 28}};  // place and width in the frame
    RectHex(ox + 56, y + 22, 144, 84, trim);
    for (auto [place, w] : lights) {
        float x = ox + 64 + place;
        RectHex(x, y + 30, w, 66, "#28303a", WIN);
        if (!Lit(x, y + 30, w, 66, 0.35f)) RectHex(x + 2, y + 32, 0.45f * w, 62, "#3c4854");
        RectHex(x, y + 60, w, 3, trim);
    }
    RectHex(ox + 52, y + 96, 152, 6, trim);
}

void FacadeAtlas::Neon(float ox, float y, int v) {
    RectHex(ox, y, 256, 128, "#bcbfc4", RMp(0.6f, 0.1f));
    if (v == 1)  // tiles
        for (int x = 0; x < 256; x += 8)
            for (int b = 0; b < 112; b += 8)
                Rect(ox + float(x), y + float(b), 7, 7, Rgba(255, 255, 255, R::Range(0.02f, 0.09f)));
    RectHex(ox, y + 112, 256, 16, "#8e9196", RMp(0.7f, 0));
    Rect(ox, y + 112, 256, 3, Rgba(0, 0, 0, 0.18f));
    for (int i = 0; i < 5; i++) {
        float x = ox + 7 + 50 * float(i);
        Rect(x, y + 16, 42, 86, Grad(y + 16, 86, "#46505c", "#2a3038", "#1a1e24"), RMp(0.1f, 0.6f));
        Lit(x, y + 16, 42, 86, 0.42f, NeonLit());
        RectHex(x + 20, y + 16, 2, 86, "#c9ccd0");
        if (v == 3 && R::Chance(0.5f)) {  // an air conditioner
            RectHex(x + 8, y + 80, 26, 18, "#d6d8da", RMp(0.5f, 0.3f));
            for (int s = 12; s <= 32; s += 4) RectHex(x + float(s), y + 83, 1.5f, 12, "#9ea2a6");
        }
    }
    if (v == 2) {
        RectHex(ox, y + 98, 256, 3, "#dfe1e4", RMp(0.4f, 0.6f));
        for (int x = 4; x <= 247; x += 9) RectHex(ox + float(x), y + 101, 1.5f, 11, "#dfe1e4", RMp(0.4f, 0.6f));
    }
}

void FacadeAtlas::Chalet(float ox, float y, int v, int f) {
    if (v >= 2 && f == 1) {  // a ground floor of stone
        RectHex(ox, y, 256, 128, "#dcd7ce", RMp(0.95f, 0));
        Courses(ox, y, 18, 22, 44, "#b4ad9f", 2);
        Blotches(ox, y, 30, 60, 60, 60, 0.03f, 0.09f, 4, 14);
        Arch(m, ox + 102, y + 24, 52, 76, Solid("#c9c2b5"), false);
        ArchRM(ox + 108, y + 30, 40, 64, "#2a2826", WIN, false);
        LitArch(ox + 108, y + 30, 40, 64, 0.4f, false);
        return;
    }
    static constexpr std::string_view timber = "#5b3d28";
    RectHex(ox, y, 256, 128, "#fbf7ef", RMp(0.9f, 0));
    RectHex(ox, y, 256, 8, timber);
    RectHex(ox, y + 120, 256, 8, timber);
    for (int i = 0; i < 5; i++) RectHex(ox + 62 * float(i), y, 8, 128, timber);
    for (int i = 0; i < 4; i++) {
        float x = ox + 62 * float(i) + 8;
        bool window = i == 1 || i == 2 || (i == 0 && v == 1);
        if (!window) {
            Line(m, x + 2, y + 10, x + 52, y + 118, 5, Solid(timber));
            if (v != 3) Line(m, x + 52, y + 10, x + 2, y + 118, 5, Solid(timber));
            continue;
        }
        float wx = x + 11;
        RectHex(wx, y + 30, 32, 42, "#2a2b2e", WIN);
        if (!Lit(wx, y + 30, 32, 42, 0.38f)) {
            RectHex(wx + 15, y + 30, 2, 42, "#f3eee4");
            RectHex(wx, y + 50, 32, 2, "#f3eee4");
        }
        for (float shutter : {wx - 11, wx + 33}) {
            RectHex(shutter, y + 30, 10, 42, v == 2 ? "#8a2e25" : "#3f6b4a");
            for (int b = 33; b <= 68; b += 5) Rect(shutter, y + float(b), 10, 1.2f, Rgba(0, 0, 0, 0.22f));
        }
        RectHex(wx - 3, y + 74, 38, 9, "#7a4a2a");
        for (int j = 0; j < 7; j++)
            Disc(m, wx + 2 + 5 * float(j), y + 73, 2.6f, Solid(j % 2 == 0 ? "#d8433a" : "#f2a0b8"));
        for (int j = 0; j < 7; j++) Disc(m, wx + 1 + 5 * float(j), y + 76, 1.8f, Solid("#4d7a3a"));
    }
}

void FacadeAtlas::Stone(float ox, float y, int v, int f) {
    RectHex(ox, y, 256, 128, "#dcd7ce", RMp(0.93f, 0));
    Courses(ox, y, 16, 28, 46, "#b9b2a5", 1.5f);
    Blotches(ox, y, 34, 70, 66, 60, 0.03f, 0.1f, 4, 14);
    if (v == 0) {
        for (float x : {44, 128, 212}) {  // arrow slits
            RectHex(ox + x - 4, y + 27, 16, 52, "#c7c0b2");
            RectHex(ox + x, y + 30, 8, 46, "#1c1b1a");
            Lamp(ox + x, y + 30, 8, 46, 0.25f, "#caa06c");
        }
    } else if (v == 1) {
        for (float x : {50, 170}) {
            Arch(m, ox + x - 6, y + 14, 48, 86, Solid("#c9c2b4"), true);
            ArchRM(ox + x, y + 20, 36, 76, "#26282c", WIN, true);
            if (!LitArch(ox + x, y + 20, 36, 76, 0.35f, true)) RectHex(ox + x + 17, y + 30, 2, 66, "#8d8a84");
        }
    } else if (v == 2) {
        for (float x : {34, 110, 186}) {
            RectHex(ox + x - 4, y + 27, 40, 7, "#c4bcad");
            RectHex(ox + x, y + 34, 32, 38, "#26282c", WIN);
            Lit(ox + x, y + 34, 32, 38, 0.32f);
            RectHex(ox + x - 3, y + 72, 38, 4, "#c4bcad");
        }
    } else if (f == 1) {
        for (float x : {56, 166}) {
            Arch(m, ox + x - 5, y + 21, 44, 76, Solid("#c9c2b4"), false);
            ArchRM(ox + x, y + 26, 34, 66, "#26282c", WIN, false);
            LitArch(ox + x, y + 26, 34, 66, 0.3f, false);
        }
    } else {  // a rose window
        float cx = ox + 128, cy = y + 64;
        Disc(m, cx, cy, 40, Solid("#c9c2b4"));
        DiscRM(cx, cy, 33, "#26282c", WIN);
        if (R::Chance(0.4f)) {
            Disc(m, cx, cy, 33, Solid("#caa06c"));
            Disc(e, cx, cy, 33, Solid("#ffd9a0"));
        }
        for (int k = 0; k < 8; k++) {
            float a = float(k) * M3::PI / 4;
            Line(m, cx, cy, cx + 33 * std::cos(a), cy + 33 * std::sin(a), 2.5f, Solid("#b8b0a2"));
        }
    }
}

void FacadeAtlas::Sand(float ox, float y) {
    RectHex(ox, y, 256, 128, "#ecdcb6", RMp(0.96f, 0));
    Courses(ox, y, 16, 38, 70, "#cdb98f", 2);
    Blotches(ox, y, 60, 110, 84, 50, 0.03f, 0.1f, 6, 20);
    Blotches(ox, y, 30, 255, 250, 235, 0.04f, 0.1f, 3, 10);
}

// Open steelwork before the dark.
void FacadeAtlas::Lattice(float ox, float y) {
    static constexpr std::string_view member = "#f5f3ef";
    static constexpr float members[][4] = {{0, 0, 11, 128},  {245, 0, 11, 128}, {0, 0, 256, 7},
                                           {0, 121, 256, 7}, {0, 61, 256, 5},   {124, 0, 8, 128}};
    RectHex(ox, y, 256, 128, "#2b2c30", RMp(0.85f, 0.2f));
    for (auto [mx, my, w, h] : members) RectHex(ox + mx, y + my, w, h, member, RMp(0.45f, 0.6f));
    for (float half : {6, 134}) {
        float x0 = ox + half, x1 = x0 + 116;
        for (float top : {6, 66}) {
            Line(m, x0, y + top, x1, y + top + 56, 4.5f, Solid(member));
            Line(m, x1, y + top, x0, y + top + 56, 4.5f, Solid(member));
        }
    }
}

void FacadeAtlas::Steel(float ox, float y) {
    RectHex(ox, y, 256, 128, "#f1ece6", RMp(0.5f, 0.45f));
    for (float x : {28, 92, 156, 220}) {
        RectHex(ox + x, y, 9, 128, "#fbf8f4", RMp(0.45f, 0.5f));
        Rect(ox + x + 9, y, 2, 128, Rgba(0, 0, 0, 0.2f));
        for (int b = 6; b <= 126; b += 12) {
            RectHex(ox + x - 4, y + float(b), 2.2f, 2.2f, "#cfc8bf");
            RectHex(ox + x + 12, y + float(b), 2.2f, 2.2f, "#cfc8bf");
        }
    }
    Rect(ox, y + 63, 256, 2, Rgba(0, 0, 0, 0.18f));
    Rect(ox, y, 256, 2, Rgba(0, 0, 0, 0.18f));
    Blotches(ox, y, 14, 70, 30, 20, 0.02f, 0.06f, 4, 14);
}

void FacadeAtlas::Hull(float ox, float y, int v, int f) {
    if (v == 3) {  // the superstructure
        RectHex(ox, y, 256, 128, "#eceef0", RMp(0.6f, 0.3f));
        Rect(ox, y + 122, 256, 6, Rgba(0, 0, 0, 0.14f));
        for (int i = 0; i < 6; i++) {
            float x = ox + 12 + 40 * float(i);
            RectHex(x, y + 42, 32, 30, "#28303a", WIN);
            if (!Lit(x, y + 42, 32, 30, 0.45f)) RectHex(x + 2, y + 44, 12, 26, "#3c4854");
        }
        return;
    }
    RectHex(ox, y, 256, 128, "#d8dce0", RMp(0.6f, 0.4f));
    for (float b : {0, 32, 64, 96}) Rect(ox, y + b, 256, 1.5f, Rgba(0, 0, 0, 0.16f));
    for (float x : {0, 64, 128, 192}) Rect(ox + x, y, 1.5f, 128, Rgba(0, 0, 0, 0.12f));
    for (int i = 0; i < 10; i++) {  // rust
        float x = R::Range(0, 250);
        float w = R::Range(1, 3);
        float h = R::Range(20, 90);
        float alpha = R::Range(0.08f, 0.2f);
        Rect(ox + x, y, w, h, Solid("#783c1e", alpha));
    }
    if (f == 1) {  // the paint below the water line
        RectHex(ox, y + 88, 256, 40, "#b8352d", RMp(0.7f, 0.2f));
        Rect(ox, y + 86, 256, 3, Rgba(255, 255, 255, 0.7f));
    } else if (v < 2) {
        for (int k = 0; k < 8; k++) {
            float cx = ox + 16 + 32 * float(k);
            Disc(m, cx, y + 44, 7, Solid("#e6e8ea"));
            DiscRM(cx, y + 44, 5, "#20262e", WIN);
        }
    }
}

// Shipping containers.
void FacadeAtlas::Box(float ox, float y, int v) {
    RectHex(ox, y, 256, 128, "#ebebeb", RMp(0.55f, 0.3f));
    for (int x = 0; x <= 250; x += 10) {
        Rect(ox + float(x), y, 5, 128, Rgba(0, 0, 0, 0.1f));
        Rect(ox + float(x) + 5, y, 1, 128, Rgba(255, 255, 255, 0.25f));
    }
    RectHex(ox, y, 256, 7, "#c9c9c9", RMp(0.5f, 0.5f));
    RectHex(ox, y + 121, 256, 7, "#c9c9c9", RMp(0.5f, 0.5f));
    if (v == 2) {  // a label
        Rect(ox + 40, y + 40, 176, 44, Rgba(255, 255, 255, 0.5f));
        Rect(ox + 52, y + 52, 152, 20, Rgba(0, 0, 0, 0.18f));
    } else if (v == 0) {  // doors with their lock bars
        RectHex(ox + 127, y, 2, 128, "#9a9a9a");
        for (float x : {100, 118, 136, 154}) RectHex(ox + x, y + 8, 2.5f, 112, "#b0b0b0");
    }
    Blotches(ox, y, 10, 110, 60, 30, 0.04f, 0.1f, 4, 14);
}

void FacadeAtlas::Rock(float ox, float y) {
    RectHex(ox, y, 256, 128, "#c3bcaf", RMp(0.98f, 0));
    Blotches(ox, y, 90, 40, 38, 34, 0.04f, 0.14f, 6, 26);
    Blotches(ox, y, 40, 255, 250, 240, 0.04f, 0.1f, 4, 16);
    for (int i = 0; i < 7; i++) {  // cracks
        float x0 = R::Range(0, 256);
        float y0 = R::Range(0, 128);
        float dx = R::Range(-40, 40);
        float dy = R::Range(10, 50);
        Line(m, ox + x0, y + y0, ox + x0 + dx, y + y0 + dy, 1.5f, Solid("#1e1c19", 0.35f));
    }
}

}  // namespace vantorel
