// The walls of the lagoon's city. Palaces, island houses and arcades come in two forms: the base one has the storey
// that stands at the street or in the water.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/CityRender/FacadeAtlas.h"

namespace vantorel {
namespace {

// Paints one storey of one wall variant, 256 by 128 pixels, from plain shapes: a dispatcher picks
// the family, whose painter lays the ground colour and joints first, then openings, then what
// stands in front of them. Later shapes cover earlier ones, so the order of the calls is the order
// of depth. In the painters, `ox` and `y` are the left and top edge of the storey, `v` the variant
// and `f` the storey, where 1 is the one that can have doors. Windows, lamps and stains draw from
// `R` as they are painted, so an added, dropped or moved draw changes what later shapes receive.
constexpr int RECT = -1, ROUND = 0, POINTED = 1;  // shapes of stone windows

}  // namespace

// The families in two forms share one painter, and the base form passes `ground` as true. A family
// that is not listed leaves the images as they are.
void FacadeAtlas::DrawLagoon(Fam kind, float ox, float y, int v, int f) {
    switch (kind) {
        case Fam::Palazzo:
            Palazzo(ox, y, v, f, false);
            break;
        case Fam::PalazzoBase:
            Palazzo(ox, y, v, f, true);
            break;
        case Fam::Isle:
            IsleHouse(ox, y, v, f, false);
            break;
        case Fam::IsleBase:
            IsleHouse(ox, y, v, f, true);
            break;
        case Fam::Kiln:
            Kiln(ox, y, v, f);
            break;
        case Fam::Ducal:
            Ducal(ox, y, v, f);
            break;
        case Fam::Arcade:
            ArcadeRange(ox, y, v, f, false);
            break;
        case Fam::ArcadeBase:
            ArcadeRange(ox, y, v, f, true);
            break;
        case Fam::Tower:
            TowerShaft(ox, y, v, f);
            break;
        case Fam::Masonry:
            Masonry(ox, y, v, f);
            break;
        default:
            break;
    }
}

// The base form differs from the plain one in its openings only where `f` is 1: there
// `PalazzoWater` replaces `PalazzoUpper`. With `f` at 0 both forms get the noble storey. The
// plaster goes on before all of them because it covers the whole ground.
void FacadeAtlas::Palazzo(float ox, float y, int v, int f, bool ground) {
    Plaster(ox, y, f, "#efe7dc", ground, 30);
    if (f == 1 && !ground)
        PalazzoUpper(ox, y, v);
    else if (f == 1)
        PalazzoWater(ox, y, v);
    else
        PalazzoNoble(ox, y, v);
}

// The storey with the loggia.
void FacadeAtlas::PalazzoNoble(float ox, float y, int v) {
    // Four arches, 22 wide at a pitch of 26, leave gaps of 4 pixels. The small discs at 102, 128
    // and 154 sit on the middle of these gaps: the first arch ends at 100 and the second begins at
    // 104.
    if (v == 0) {
        RectHex(ox + 70, y + 14, 116, 84, STONE);
        for (int k = 0; k < 4; k++) {
            float x = ox + 78 + 26 * float(k);
            ArchRM(x, y + 20, 22, 70, "#262a2e", WIN, true);
            LitArch(x, y + 20, 22, 70, 0.32f, true);
        }
        for (float x : {102, 128, 154}) Disc(m, ox + x, y + 20, 4, Solid("#d9d2c6"));
        // The railing comes after the arches to stand in front of the slab. Its posts end at y +
        // 109 and the lower rail, painted last, begins at y + 108, so it hides their feet.
        RectHex(ox + 66, y + 94, 124, 5, STONE);
        for (int x = 70; x <= 184; x += 6) RectHex(ox + float(x), y + 99, 3, 10, "#f2ede4");
        RectHex(ox + 66, y + 108, 124, 3, STONE);
        StoneWindow(ox + 22, y + 26, 22, 62, POINTED, 0.3f, 4);
        StoneWindow(ox + 212, y + 26, 22, 62, POINTED, 0.3f, 4);
    } else if (v == 1) {
        // Windows in pairs, 6 pixels apart, since 22 + 21 = 43 and the second begins at 49. The
        // pairs repeat every 80 pixels.
        for (int k = 0; k < 3; k++) {
            float x = ox + 80 * float(k);
            StoneWindow(x + 22, y + 24, 21, 64, ROUND, 0.3f, 3);
            StoneWindow(x + 49, y + 24, 21, 64, ROUND, 0.3f, 3);
        }
    } else if (v == 2) {
        for (float x : {36, 112, 188}) ShutteredWindow(ox + x, y);
    } else {
        // The two discs share the middle of the window, x + 12, and make a ring 3 pixels wide. The
        // dark one has to come second, or the stone would cover it.
        for (float x : {22, 82, 142, 202}) {
            StoneWindow(ox + x, y + 30, 24, 62, POINTED, 0.3f, 4);
            Disc(m, ox + x + 12, y + 16, 6, Solid(STONE));
            Disc(m, ox + x + 12, y + 16, 3, Solid("#3a3632"));
        }
    }
}

// The storey at the water.
void FacadeAtlas::PalazzoWater(float ox, float y, int v) {
    // The stone arch is 6 pixels larger than the door at the sides and the top, which leaves a
    // frame. Both end at y + 128, the foot of the storey, so there is no frame below.
    if (v == 0) {  // a gate for boats
        StoneWindow(ox + 30, y + 30, 24, 56, POINTED, 0.28f, 4);
        StoneWindow(ox + 202, y + 30, 24, 56, POINTED, 0.28f, 4);
        Arch(m, ox + 94, y + 38, 68, 90, Solid(STONE), false);
        ArchRM(ox + 100, y + 44, 56, 84, DOOR, RMp(0.85f, 0), false);
        for (int x = 104; x <= 152; x += 8) Rect(ox + float(x), y + 72, 2, 56, Solid("#5a5046", 0.8f));
    } else if (v == 1) {
        BarredWindow(ox + 34, y);
        RectHex(ox + 104, y + 36, 48, 92, STONE);
        RectHex(ox + 110, y + 42, 36, 86, DOOR, RMp(0.85f, 0));
        BarredWindow(ox + 194, y);
    } else if (v == 2) {
        ShutteredWindow(ox + 36, y);
        RectHex(ox + 109, y + 50, 36, 78, STONE);
        RectHex(ox + 113, y + 54, 28, 74, DOOR, RMp(0.85f, 0));
        ShutteredWindow(ox + 188, y);
    } else {  // arches under which boats lie
        // The lamp is centred in the opening, 18 + 32 / 2 = 34, half the arch's 68, and comes
        // after the dark fill, which would otherwise cover it. Each arch decides by itself, at
        // 0.5, whether its light burns.
        for (float x : {14, 94, 174}) {
            Arch(m, ox + x, y + 26, 68, 102, Solid(STONE), false);
            ArchRM(ox + x + 5, y + 31, 58, 97, "#2e2a26", RMp(0.95f, 0), false);
            Lamp(ox + x + 18, y + 84, 32, 36, 0.5f, "#7a6248");
        }
    }
}

void FacadeAtlas::PalazzoUpper(float ox, float y, int v) {
    // The row is symmetrical about the middle of the cell at 128: the outer windows leave 30
    // pixels at both sides, and the inner ones end at 122 and begin at 134.
    static constexpr float row[4][2] = {{30, 24}, {100, 22}, {134, 22}, {202, 24}};  // place and width
    if (v == 0)
        for (auto [x, w] : row) StoneWindow(ox + x, y + 30, w, 60, POINTED, 0.3f, 4);
    else if (v == 1)
        for (float x : {36, 116, 196}) StoneWindow(ox + x, y + 28, 24, 60, ROUND, 0.3f, 3);
    else if (v == 2)
        for (float x : {36, 112, 188}) ShutteredWindow(ox + x, y);
    else
        for (float x : {22, 82, 142, 202}) StoneWindow(ox + x, y + 30, 24, 60, POINTED, 0.3f, 4);
}

// `x` is the left edge of the glass, not its middle. The shutters take the box of the window grown
// by 3 pixels on each side, the same 3 that are passed as its frame; a change to one size needs
// the other.
void FacadeAtlas::ShutteredWindow(float x, float y) {
    StoneWindow(x, y + 30, 26, 48, RECT, 0.3f, 3);
    Shutters(x - 3, y + 27, 32, 54, "#3f6b4a");
}

// The bars follow the window so that they stand before the glass, lit or not. They begin at 4, 10,
// 16, 22 and 28; the last ends at 29.5, inside the width of 30.
void FacadeAtlas::BarredWindow(float x, float y) {
    StoneWindow(x, y + 44, 30, 38, RECT, 0.22f, 3);
    for (int b = 4; b <= 28; b += 6) RectHex(x + float(b), y + 44, 1.5f, 38, "#4a4540", RMp(0.4f, 0.7f));
}

void FacadeAtlas::IsleHouse(float ox, float y, int v, int f, bool ground) {
    RectHex(ox, y, 256, 128, "#f5f3ef", RMp(0.82f, 0));
    // The drips take 80 values from `R`, five for each of 16, before any window is decided. Left
    // edge and width add up to 255 at most, so they stay inside the cell sideways.
    Patches(ox, y, 16, Solid("#5a5046"), {0, 250}, {0, 110}, {2, 5}, {12, 40}, {0.03f, 0.07f});  // drips
    RectHex(ox, y, 256, 6, "#ffffff");
    Rect(ox, y + 6, 256, 1.5f, Rgba(0, 0, 0, 0.12f));

    // −1 matches no window, so the loop below paints no door. Otherwise the door takes the place
    // of one window: 61 * v % 3 gives 0, 1, 2, 0 for variants 0 to 3, each below the number of
    // openings `n`, which is 3, 2, 3, 2.
    int door = -1;
    if (ground && f == 1) {
        RectHex(ox, y + 114, 256, 14, "#ffffff");
        Rect(ox, y + 113, 256, 1.5f, Rgba(0, 0, 0, 0.12f));
        door = 61 * v % 3;
    }
    int n = v % 2 == 1 ? 2 : 3;
    float e = v == 1 ? 34 : 28, h = v == 2 ? 50 : 44;  // size of the windows
    for (int i = 0; i < n; i++) {
        // The wall is split into `n` equal bays with an opening in the middle of each: at 64 and
        // 192 for two, at about 43, 128 and 213 for three.
        float cx = ox + 256 * (float(i) + 0.5f) / float(n), l = cx - e / 2;
        if (i == door) {
            // The door reaches down to y + 118, over the top 4 pixels of the plinth, which is why
            // the plinth is painted before the loop. The `continue` leaves out glass and shutters,
            // so this bay takes no draw for a light.
            RectHex(cx - 19, y + 48, 38, 70, "#ffffff");
            RectHex(cx - 15, y + 52, 30, 66, "#3a2f28", RMp(0.85f, 0));
            if (v % 2 == 0) RectHex(cx - 15, y + 52, 30, 3, "#e8e0d6");
            continue;
        }
        RectHex(l - 4, y + 28, e + 8, h + 8, "#ffffff");
        if (v == 2) {
            ArchRM(l, y + 32, e, h, "#262a2e", WIN, false);
            LitArch(l, y + 32, e, h, 0.34f, false);
        } else {
            RectHex(l, y + 32, e, h, "#262a2e", WIN);
            // The glazing bars appear on dark panes alone; a lit window keeps the plain surface
            // that `Lit` has painted. The arched windows of variant 2 have no bars in either case.
            if (!Lit(l, y + 32, e, h, 0.34f)) {
                RectHex(l + e / 2 - 1, y + 32, 2, h, "#f0ede8");
                RectHex(l, y + 31 + h / 2, e, 2, "#f0ede8");
            }
        }
        Shutters(l - 4, y + 28, e + 8, h + 8, "#2f6a3f");
        // The flower box hangs directly under the frame, whose lower edge is y + 28 + h + 8. The
        // six blossoms are spread evenly: with `e` at 34 they stand 40 / 5 = 8 pixels apart, from
        // l − 3 to l + 37.
        if (v == 1 && f == 0) {
            RectHex(l - 6, y + 36 + h, e + 12, 7, "#7a4a2a");
            for (int j = 0; j < 6; j++)
                Disc(m, l - 3 + (e + 6) * float(j) / 5, y + 35 + h, 3, Solid(j % 2 == 0 ? "#e0343a" : "#f28ab0"));
        }
    }

    if (v == 3 && f == 0) {  // a washing line
        static constexpr std::string_view cloth[] = {"#f2f2f2", "#e04a4a", "#3a78c8", "#f2c230", "#8ac850", "#ffffff"};
        Line(m, ox + 6, y + 20, ox + 250, y + 24, 1.2f, Solid("#3c3c3c", 0.9f));
        // The slope 0.016 follows the line, which falls 4 pixels over 244, so the pieces hang just
        // under it. For values from 0 to 1 a piece is at most 12 wide and the step at least 14, so
        // two never overlap, and the last ends before 252. The number of pieces, and so of draws,
        // varies.
        for (float t = 18; t < 240;) {
            // Each value is drawn in a statement of its own: C++ leaves the order in which
            // arguments are evaluated open, and calls to `R` inside the argument list could swap
            // width and height from one compiler to another.
            float w = R::Value();
            float g = R::Value();
            Paint colour = Solid(R::Pick(cloth));
            Rect(ox + t, y + 21 + 0.016f * t, 7 + 5 * w, 9 + 7 * g, colour);
            t += 14 + 12 * R::Value();
        }
    }
}

// Glass furnaces.
void FacadeAtlas::Kiln(float ox, float y, int v, int f) {
    RectHex(ox, y, 256, 128, "#e6dcd4", RMp(0.92f, 0));
    BrickJoints(ox, y, "#cfc3b9", 1.4f, 22);
    Blotches(ox, y, 18, 40, 34, 30, 0.04f, 0.12f, 4, 14);

    if (f == 1 && v == 3) {  // the mouth of the furnace
        RectHex(ox + 78, y + 24, 100, 104, STONE);
        RectHex(ox + 84, y + 30, 88, 98, "#2a1c14", RMp(0.9f, 0));
        // The glow is painted twice over the same rectangle, once in the colour image and once in
        // the emission image; the second makes it shine. It takes no draw, so this mouth burns in
        // every case.
        RectHex(ox + 96, y + 70, 64, 58, "#c06a30");
        Fill(e, ox + 96, y + 70, 64, 58, Solid("#ff8a2a"));
        StoneWindow(ox + 22, y + 36, 26, 56, ROUND, 0.4f, 3);
        StoneWindow(ox + 208, y + 36, 26, 56, ROUND, 0.4f, 3);
        return;
    }
    if (f == 0) Rect(ox, y, 256, 18, Solid("#1e1a16", 0.16f));  // soot
    if (v == 2) {
        if (f == 0) {  // the sign of the house
            RectHex(ox + 20, y + 14, 216, 24, "#f4efe6");
            for (int i = 0; i < 7; i++)
                RectHex(ox + 30 + 29 * float(i), y + 20, 18, 12, i % 2 == 0 ? "#2a5a8a" : "#b8352d");
        }
        // With the sign, which ends at y + 38, the windows move down by 14 pixels to keep clear of
        // it.
        float top = y + (f == 0 ? 52 : 38);
        for (int i = 0; i < 5; i++) {
            float x = ox + 16 + 48 * float(i);
            RectHex(x, top, 28, 34, "#2a2622", WIN);
            Lit(x, top, 28, 34, 0.55f, FurnaceLit());
        }
        return;
    }
    int n = v == 1 ? 4 : 3;
    float b = v == 1 ? 38 : 46;
    for (int i = 0; i < n; i++) {
        float d = ox + 256 * (float(i) + 0.5f) / float(n) - b / 2;
        Arch(m, d - 5, y + 13, b + 10, 104, Solid("#f0e8e0"), false);
        ArchRM(d, y + 18, b, 94, "#2a2420", WIN, false);
        // `LitArch` takes no palette, so the furnace light is done by hand: the same arch in both
        // images, a fixed colour in one and a colour picked from `FurnaceLit` in the other. The
        // pick is drawn only if the window is lit.
        if (R::Chance(0.6f)) {
            Colors glow = FurnaceLit();
            Arch(m, d, y + 18, b, 94, Solid("#b8784a"), false);
            Arch(e, d, y + 18, b, 94, Solid(R::Pick(glow)), false);
        }
        Paint bar = Solid("#28221e", 0.8f);
        // A round arch of width `b` becomes straight b / 2 below its top. The crossbars begin 8
        // pixels lower, where the opening has its full width, and would stick out of the curve any
        // higher. For b = 46 the arch is straight from y + 41, and the bars lie at 49, 63, 77, 91
        // and 105.
        for (float t = 26 + b / 2; t < 112; t += 14) Rect(d, y + t, b, 1.6f, bar);
        Rect(d + b / 2 - 1, y + 18 + b / 2, 2, 94 - b / 2, bar);
    }
}

// The palace of the doges: a pink lattice above white arcades.
void FacadeAtlas::Ducal(float ox, float y, int v, int f) {
    if (v == 3) {
        RectHex(ox, y, 256, 128, "#f6f1ea", RMp(0.85f, 0));
        if (f == 1) {
            for (float x : {6, 68, 130, 192}) {
                ArchRM(ox + x, y + 18, 52, 110, "#2e2a27", RMp(0.95f, 0), true);
                RectHex(ox + x + 52, y + 18, 10, 110, "#ffffff");
                Lamp(ox + x + 14, y + 90, 24, 30, 0.4f, "#7a6248");
            }
            return;
        }
        for (int i = 0; i < 8; i++) {
            float x = ox + 5 + 31 * float(i);
            ArchRM(x, y + 40, 24, 80, "#2e2a27", RMp(0.95f, 0), true);
            // A roundel sits over every second gap. Leaving out the odd ones also keeps the last
            // from the next cell: for i = 7 it would reach 222 + 27 + 9 = 258, beyond the width of
            // 256.
            if (i % 2 == 1) continue;
            Disc(m, x + 27, y + 24, 9, Solid("#ffffff"));
            Disc(m, x + 27, y + 24, 5, Solid("#3a3430"));
        }
        RectHex(ox, y + 116, 256, 12, "#ffffff");
        for (int x = 2; x <= 254; x += 7) RectHex(ox + float(x), y + 106, 3, 10, "#f2eee6");
        return;
    }
    RectHex(ox, y, 256, 128, "#f3d9d0", RMp(0.88f, 0));
    // The lattice ends at the edges of the storey: it must not run over the windows of the cell beside it.
    constexpr float width = 2.6f, edge = width / 2;
    Paint line = Solid("#fcf4ef");
    for (int a = -128; a <= 382; a += 18) {
        // Along a diagonal x and y grow together, so one pair of limits cuts it at all four edges,
        // half a line's width inside. For a = −110 it begins at 111.3, where x is 1.3; for a = 142
        // it ends at 112.7, where x is 254.7.
        float from = std::max(edge, edge - float(a)), to = std::min(128 - edge, 256 - edge - float(a));
        // Diagonals that miss the storey come out with their limits reversed: for a = −128 `from`
        // is 129.3 and `to` 126.7. Drawn anyway, they would leave marks outside the limits.
        if (from >= to) continue;
        float x = ox + float(a);
        Line(m, x + from, y + from, x + to, y + to, width, line);
        // The second line is the first turned upside down. Its x values are the same, so the same
        // limits hold.
        Line(m, x + from, y + 128 - from, x + to, y + 128 - to, width, line);
    }
    // The squares have the pitch of the lattice, 18, and sit on its crossings: the first covers 7
    // to 11 both ways, and the lines with a = −2 and a = −110 cross at 8, 10. Moving one pattern
    // means moving the other.
    for (int i = 0; i < 14; i++)
        for (int j = 0; j < 7; j++) Rect(ox + 7 + 18 * float(i), y + 7 + 18 * float(j), 4, 4, Solid("#c8786e", 0.35f));
    if (v == 0) {
        StoneWindow(ox + 58, y + 24, 36, 84, POINTED, 0.32f, 5);
        StoneWindow(ox + 164, y + 24, 36, 84, POINTED, 0.32f, 5);
    } else if (v == 1) {
        StoneWindow(ox + 104, y + 16, 48, 92, POINTED, 0.38f, 6);
        RectHex(ox + 92, y + 108, 72, 6, "#ffffff");
        for (int x = 94; x <= 160; x += 6) RectHex(ox + float(x), y + 114, 3, 10, "#f2eee6");
    } else {
        Disc(m, ox + 128, y + 60, 20, Solid(STONE));
        DiscRM(ox + 128, y + 60, 14, "#262a2e", WIN);
    }
}

void FacadeAtlas::ArcadeRange(float ox, float y, int v, int f, bool ground) {
    static constexpr std::string_view pier = "#fbf9f5";
    RectHex(ox, y, 256, 128, "#f0ece5", RMp(0.86f, 0));
    Courses(ox, y, 32, 90, 140, "#e2ddd4", 1.2f);
    RectHex(ox, y, 256, 5, "#ffffff");
    Rect(ox, y + 5, 256, 1.5f, Rgba(0, 0, 0, 0.1f));

    // This test comes first, so in the base form variants 0, 1 and 3 share one arcade at the
    // street. Variant 2 passes on to the last branches: round windows for `f` 0 in both forms, and
    // below them three windows with `ground`, four without.
    if (ground && f == 1 && v != 2) {
        // Arch and pier together make the pitch, 48 + 14 = 62, and the last pier ends at 194 + 62
        // = 256, exactly the edge of the cell.
        for (float x : {8, 70, 132, 194}) {
            ArchRM(ox + x, y + 18, 48, 110, "#34302b", RMp(0.95f, 0), false);
            RectHex(ox + x + 48, y + 14, 14, 114, pier);
            Lamp(ox + x + 10, y + 80, 28, 40, 0.6f, "#8a6c4c");
        }
    } else if (v == 0) {
        for (int k = 0; k < 5; k++) {
            float x = ox + 51 * float(k);
            RectHex(x, y + 6, 6, 122, pier);
            StoneWindow(x + 14, y + 26, 26, 66, ROUND, 0.3f, 3);
        }
    } else if (v == 1) {
        for (float x : {22, 84, 146, 208}) {
            // A gable built from eight rows one pixel high: each lies one higher, begins 2 further
            // in and is 4 narrower, from 42 wide down to 14. All stay centred on x + 15, the
            // middle of the window.
            for (int j = 0; j < 8; j++)
                RectHex(ox + x - 6 + 2 * float(j), y + 30 - float(j), 42 - 4 * float(j), 1, pier);
            StoneWindow(ox + x, y + 36, 30, 56, RECT, 0.3f, 3);
        }
    } else if (v == 3) {
        for (int k = 0; k < 7; k++) ArchRM(ox + 6 + 36 * float(k), y + 24, 26, 96, "#34302b", RMp(0.95f, 0), false);
    } else if (f == 0) {
        for (int k = 0; k < 4; k++) {
            float cx = ox + 32 + 64 * float(k);
            Disc(m, cx, y + 44, 16, Solid(STONE));
            DiscRM(cx, y + 44, 11, "#262a2e", WIN);
        }
        RectHex(ox, y + 90, 256, 5, pier);
        Balusters(ox, y + 95, 16, "#f4f1ea");
        RectHex(ox, y + 111, 256, 4, pier);
    } else if (ground) {
        // A second, closer set of joints goes over the one painted for all variants above, so the
        // wall shows both. The windows follow it, or the joints would run across them.
        Courses(ox, y, 16, 40, 60, "#d4cec4", 2);
        for (int k = 0; k < 3; k++) StoneWindow(ox + 40 + 76 * float(k), y + 44, 30, 46, RECT, 0.25f, 3);
    } else {
        for (int k = 0; k < 4; k++) StoneWindow(ox + 22 + 62 * float(k), y + 36, 30, 56, RECT, 0.3f, 3);
    }
}

void FacadeAtlas::TowerShaft(float ox, float y, int v, int f) {
    Paint gilt = RMp(0.3f, 0.9f), hollow = RMp(0.95f, 0);
    if (v == 3) {
        RectHex(ox, y, 256, 128, "#f1ede6", RMp(0.85f, 0));
        if (f == 1) {  // the portal
            Arch(m, ox + 96, y + 28, 64, 100, Solid("#f8f5ef"), false);
            ArchRM(ox + 102, y + 34, 52, 94, "#2a2622", hollow, false);
            return;
        }
        float cx = ox + 128, cy = y + 64;  // the clock
        Paint gold = Solid("#f0d27a");
        DiscRM(cx, cy, 52, "#d6ae4a", gilt);
        DiscRM(cx, cy, 46, "#27427a", RMp(0.4f, 0.2f));
        // Twelve marks in steps of 30 degrees. They reach 38 + 3.4 = 41.4 from the centre and so
        // stay on the blue face with its radius of 46. The hub comes after the hands to cover the
        // place where they meet.
        for (int i = 0; i < 12; i++) {
            float a = float(i) * M3::PI / 6;
            Disc(m, cx + 38 * std::cos(a), cy + 38 * std::sin(a), 3.4f, gold);
        }
        Line(m, cx, cy, ox + 148, y + 46, 3, gold);
        Line(m, cx, cy, ox + 122, y + 30, 2.2f, gold);
        Disc(m, cx, cy, 4, gold);
    } else if (v == 2) {
        RectHex(ox, y, 256, 128, "#f1ede6", RMp(0.85f, 0));
        RectHex(ox + 40, y + 20, 176, 88, "#f8f5ef");
        Rect(ox + 40, y + 106, 176, 2, Rgba(0, 0, 0, 0.14f));
        DiscRM(ox + 128, y + 64, 26, "#d6ae4a", gilt);
        Disc(m, ox + 128, y + 64, 18, Solid("#e8c86a"));
    } else if (v == 1) {
        RectHex(ox, y, 256, 128, "#f3f0ea", RMp(0.85f, 0));
        if (f == 1) {
            RectHex(ox, y + 100, 256, 6, "#ffffff");
            Balusters(ox, y + 106, 14, "#f6f3ee");
            RectHex(ox, y + 120, 256, 8, "#ffffff");
            Courses(ox, y, 18, 50, 80, "#e2ddd4", 1.5f);
            return;
        }
        for (float x : {10, 72, 134, 196}) {  // the belfry
            ArchRM(ox + x, y + 14, 46, 106, "#262320", hollow, false);
            RectHex(ox + x + 46, y + 10, 16, 118, "#ffffff");
        }
    } else {
        RectHex(ox, y, 256, 128, "#e5d6cc", RMp(0.93f, 0));
        BrickJoints(ox, y, "#d2c3b8", 1.3f, 20);
        // The plain strips cover the brick joints beneath them, and the stains come afterwards so
        // that they run over brick and strips alike. Both storeys go through this; only the slits
        // are left out where `f` is 1.
        for (float x : {4, 124, 244}) RectHex(ox + x, y, 12, 128, "#efe4db");
        Blotches(ox, y, 14, 60, 40, 30, 0.04f, 0.1f, 4, 14);
        if (f == 1) return;
        for (float x : {59, 179}) {
            RectHex(ox + x, y + 33, 14, 54, "#efe4db");
            RectHex(ox + x + 3, y + 36, 8, 48, "#1e1c1a");
        }
    }
}

void FacadeAtlas::Masonry(float ox, float y, int v, int f) {
    Paint gilt = RMp(0.3f, 0.9f);
    if (v == 0) {
        RectHex(ox, y, 256, 128, "#f0ece4", RMp(0.8f, 0));
        Courses(ox, y, 21.3f, 60, 110, "#ddd7cc", 1.2f);
        Blotches(ox, y, 10, 150, 140, 125, 0.03f, 0.07f, 4, 14);
    } else if (v == 1) {  // rusticated
        RectHex(ox, y, 256, 128, "#e9e4da", RMp(0.85f, 0));
        // Eight courses of 16 fill the 128 pixels. Each has a dark joint with a light edge below
        // it, which makes the stone seem to stand out. The upright joints start at 0 or 32, half
        // of their distance of 64, so they alternate from course to course.
        for (int i = 0; i < 8; i++) {
            float b = y + 16 * float(i);
            Rect(ox, b, 256, 3.5f, Solid("#5a544a", 0.5f));
            Rect(ox, b + 3.5f, 256, 1.5f, Rgba(255, 255, 255, 0.35f));
            for (int x = i % 2 * 32; x < 256; x += 64) Rect(ox + float(x), b, 3, 16, Solid("#5a544a", 0.42f));
        }
    } else if (v == 2) {  // panels of coloured marble
        static constexpr std::string_view marble[] = {"#d6b9a8", "#c3c9bb", "#cfc9bf", "#e0cfb8"};
        RectHex(ox, y, 256, 128, "#f2eadb", RMp(0.7f, 0));
        for (int b = 0; b < 4; b++) {
            float x = ox + 62 * float(b);
            RectHex(x + 10, y + 18, 50, 88, "#fcf8f0");
            // Adding `f` shifts the stones by one place between the storeys, so no slab has its
            // own colour directly above or below it: the first is `marble[0]` with `f` at 0 and
            // `marble[1]` with `f` at 1.
            RectHex(x + 15, y + 23, 40, 78, marble[(b + f) % 4], RMp(0.3f, 0));
            for (int i = 0; i < 5; i++) {  // veins
                // The ranges are the size of the slab, 40 by 78, so both ends of a vein lie on it.
                // The four draws are separate statements to fix their order.
                float x0 = R::Range(0, 40);
                float y0 = R::Range(0, 78);
                float x1 = R::Range(0, 40);
                float y1 = R::Range(0, 78);
                Line(m, x + 15 + x0, y + 23 + y0, x + 15 + x1, y + 23 + y1, 1, Rgba(255, 255, 255, 0.25f));
            }
        }
        // The gilded band lies near the border of the two storeys: close to the foot where `f` is
        // 0, close to the top where it is 1.
        RectHex(ox, y + (f == 1 ? 4 : 112), 256, 7, "#d6ae4a", gilt);
    } else {
        RectHex(ox, y, 256, 128, "#f4ecdc", RMp(0.75f, 0));
        // Both forms of the bay are centred on b + 49, arch, frame and the dark field of 70 alike.
        // The frame is the larger arch beneath, so it has to be painted before the gold.
        for (float bay : {16, 142}) {
            float b = ox + bay;
            if (f == 1) {  // a portal under gold mosaic
                Arch(m, b - 7, y + 4, 112, 124, Solid("#e0d3bb"), false);
                ArchRM(b, y + 11, 98, 117, "#d6ae4a", gilt, false);
                for (int k = 0; k < 7; k++)
                    Disc(m, b + 13 + 12 * float(k), y + (k % 2 == 0 ? 34 : 41), 3, Solid("#96602c", 0.55f));
                RectHex(b + 14, y + 64, 70, 64, "#2a2420", RMp(0.95f, 0));
            } else {
                Arch(m, b - 4, y + 6, 106, 106, Solid("#fcf8f0"), true);
                ArchRM(b + 2, y + 12, 94, 100, "#d6ae4a", gilt, true);
                RectHex(b + 14, y + 62, 70, 50, "#34302b");
            }
        }
        if (f == 0) {
            RectHex(ox, y + 113, 256, 5, "#fcf8f0");
            Balusters(ox, y + 118, 10, "#f4f1ea");
        }
    }
}

// Sixteen courses of 8 pixels fill a storey. Every second one starts half a brick in: for a length
// of 22 at 11. The division is in whole numbers, so an odd length rounds down. `length` must be
// above zero, or the inner loop never ends.
void FacadeAtlas::BrickJoints(float ox, float y, std::string_view mortar, float width, int length) {
    Paint joint = Solid(mortar);
    for (int course = 0; course < 16; course++) {
        float b = y + 8 * float(course);
        Rect(ox, b, 256, width, joint);
        for (int x = course % 2 * length / 2; x < 256; x += length) Rect(ox + float(x), b, width, 8, joint);
    }
}

// Paints the posts alone; the caller adds the rails and chooses `h` to meet them. In `ArcadeRange`
// the posts run from y + 95 over 16 pixels to y + 111, where the lower rail begins.
void FacadeAtlas::Balusters(float ox, float y, float h, std::string_view colour) {
    for (int x = 3; x <= 255; x += 7) RectHex(ox + float(x), y, 3, h, colour);
}

}  // namespace vantorel
