/*
 * Checks the painted walls of the buildings, from single fills up to the finished textures. A
 * canvas holds a row of 1024 by 256 pixels for each family, and the atlas paints the families it
 * is given from the top down. Images and textures keep their lowest row first, so the helpers here
 * flip y. Painting draws from the shared random sequence R, which is why tests seed it first and
 * count the draws through R::Trace.
 */
#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/FacadeAtlas.h"

namespace vantorel {
namespace {

using Paint = FacadeCanvas::Paint;
using Pixel = Image::Pixel;

// (x, y) as painters count: from the top left.
Pixel At(const Image& image, int x, int y) { return image.At(x, image.height - 1 - y); }

TEST(FacadeCanvas, CoversEdgesInPartAndRoundsHalvesToEven) {
    FacadeCanvas canvas(1);
    // The rectangle runs from x = 10.5 to 12.5, so it covers pixel 11 wholly and pixels 10 and 12
    // by half.
    canvas.Fill(canvas.m, 10.5f, 0, 2, 1, FacadeCanvas::Rgba(255, 201, 203, 1));
    EXPECT_EQ(At(canvas.m, 9, 0), (Pixel{0, 0, 0, 255}));
    // Halves go to the even neighbour: 127.5 and 101.5 go up to 128 and 102, but 100.5 goes down
    // to 100.
    EXPECT_EQ(At(canvas.m, 10, 0), (Pixel{128, 100, 102, 255}));  // 127.5, 100.5, 101.5
    EXPECT_EQ(At(canvas.m, 11, 0), (Pixel{255, 201, 203, 255}));
    EXPECT_EQ(At(canvas.m, 12, 0), (Pixel{128, 100, 102, 255}));
    EXPECT_EQ(At(canvas.m, 11, 1), (Pixel{0, 0, 0, 255}));

    // Beyond the images nothing is written.
    canvas.Fill(canvas.m, 1020, -5, 10, 6, FacadeCanvas::Solid("#ffffff"));
    // Of x from -4 to 1 and y from 250 to 340 just column 0 and rows 250 to 255 lie inside. The
    // fill before it is cut down to row 0 in the same way, so row 1 stays black.
    canvas.Fill(canvas.m, -4, 250, 5, 90, FacadeCanvas::Solid("#ffffff"));
    EXPECT_EQ(At(canvas.m, 1023, 0)[0], 255);
    EXPECT_EQ(At(canvas.m, 1023, 1)[0], 0);
    EXPECT_EQ(At(canvas.m, 0, 255)[0], 255);
}

TEST(FacadeCanvas, GradientRunsThroughItsThreeColours) {
    // The middle colour, hex 64 or 100, is reached at 65, not halfway. From 10 to there 37.5 is
    // the middle, which gives 50. Outside the gradient the end colours go on.
    Paint p = FacadeCanvas::Grad(10, 100, "#000000", "#640000", "#c80000");
    EXPECT_EQ(FacadeCanvas::Sample(p, 5).r, 0);
    EXPECT_EQ(FacadeCanvas::Sample(p, 37.5f).r, 50);
    EXPECT_EQ(FacadeCanvas::Sample(p, 65).r, 100);
    EXPECT_EQ(FacadeCanvas::Sample(p, 120).r, 200);
}

// The simulation goes on with the sequence that the painters leave behind, so how often they draw may never change. A
// window draws once, and again when it is lit.
TEST(FacadeAtlas, DrawsFromChanceAsOftenAsEver) {
    // fixed counts the draws that happen whatever the values are; windows counts the windows, at
    // one or two draws apiece.
    struct Case {
        Fam fam;
        int fixed, windows;
    };
    static constexpr Case cases[] = {
        {Fam::Office, 0, 32},         {Fam::Curtain, 32, 32},   {Fam::Metal, 0, 32},   {Fam::Deco, 0, 32},
        {Fam::Brutal, 3600, 24},      {Fam::Res, 0, 24},        {Fam::Brick, 0, 16},   {Fam::Shop, 0, 28},
        {Fam::Civil, 240, 0},         {Fam::Adobe, 1600, 12},   {Fam::Painted, 0, 20}, {Fam::Neon, 906, 40},
        {Fam::Lattice, 0, 0},         {Fam::Steel, 560, 0},     {Fam::Hull, 240, 12},  {Fam::Box, 400, 0},
        {Fam::Rock, 5424, 0},         {Fam::Palazzo, 1320, 33}, {Fam::Kiln, 720, 29},  {Fam::Ducal, 0, 10},
        {Fam::PalazzoBase, 1320, 28},
    };
    for (const Case& c : cases) {
        int draws = 0;
        R::Seed(1);
        R::Trace = [&](float) { draws++; };
        FacadeAtlas atlas({&c.fam, 1});
        R::Trace = nullptr;
        // How many windows are lit depends on the values drawn, so a range is all that can be
        // asked: Curtain with 32 and 32 may draw 64 to 96 times.
        EXPECT_GE(draws, c.fixed + c.windows) << int(c.fam);
        EXPECT_LE(draws, c.fixed + 2 * c.windows) << int(c.fam);
    }

    std::array<Fam, 30> all;
    for (int i = 0; i < 30; i++) all[i] = Fam(i);
    R::Seed(7);
    FacadeAtlas atlas(all);
    // The state after all 30 families pins down what the ranges above leave open: a draw too many
    // or too few for this seed would end elsewhere in the sequence.
    EXPECT_EQ(R::State().first, 0x789f5a5b880fedb5u);
}

TEST(FacadeAtlas, HoldsWhatTheCityIsBuiltOf) {
    City city(City::Cities()[3]);  // Rail Yards
    R::Seed(city.def.seed);
    city.Generate();
    // Known only after Generate. Five families at 256 pixels make the height of 1280 below.
    EXPECT_EQ(city.AtlasFams, (std::vector{Fam::Metal, Fam::Brutal, Fam::Brick, Fam::Civil, Fam::Box}));
    FacadeAtlas atlas(city.AtlasFams);
    EXPECT_EQ(atlas.Map->height, 1280);
}

TEST(FacadeAtlas, TexturesHoldTheRowsFromTheTop) {
    static constexpr Fam rows[] = {Fam::Office, Fam::Ducal};
    R::Seed(1);
    FacadeAtlas atlas(rows);
    EXPECT_EQ(atlas.Map->width, 1024);
    EXPECT_EQ(atlas.Map->height, 512);
    auto at = [](const TextureRef& texture, int x, int y) {
        // Row y from the top is row height - 1 - y in memory, at four bytes a pixel: y = 0 of 512
        // reads row 511.
        const uint8_t* px = &texture->Pixels()[(size_t(texture->height - 1 - y) * texture->width + x) * 4];
        return Pixel{px[0], px[1], px[2], px[3]};
    };
    EXPECT_EQ(at(atlas.Map, 0, 0), (Pixel{222, 222, 222, 255}));
    EXPECT_EQ(at(atlas.RM, 0, 0), (Pixel{0, 204, 0, 255}));
    EXPECT_EQ(at(atlas.Emi, 0, 0), (Pixel{0, 0, 0, 255}));

    // The lattice of a palace wall must not cross the windows of the wall painted before it.
    for (int x = 182; x < 200; x++) EXPECT_EQ(at(atlas.Map, x, 256 + 90), at(atlas.Map, 199, 256 + 90)) << x;
}

}  // namespace
}  // namespace vantorel
