#include "Engine/Image.h"

#include <gtest/gtest.h>

using namespace vantorel;

// Left half red, right half blue, with a green bottom row: every way of turning it over shows.
static Image Flag() {
    Image image(32, 16, {200, 30, 30, 255});
    for (int y = 0; y < 16; y++) {
        for (int x = 16; x < 32; x++) image.Set(x, y, {30, 30, 200, 128});
    }
    for (int x = 0; x < 32; x++) image.Set(x, 0, {0, 255, 0, 255});
    return image;
}

TEST(Image, PngKeepsEveryPixel) {
    std::optional<Image> back = Image::Decode(Flag().Png());
    ASSERT_TRUE(back);
    EXPECT_EQ(back->width, 32);
    EXPECT_EQ(back->pixels, Flag().pixels);
}

TEST(Image, JpegKeepsTheLook) {
    std::optional<Image> back = Image::Decode(Flag().Jpeg(95));
    ASSERT_TRUE(back);
    ASSERT_EQ(back->height, 16);
    for (auto [x, y] : {std::pair(4, 12), {27, 12}}) {
        for (int c = 0; c < 3; c++) EXPECT_NEAR(back->At(x, y)[c], Flag().At(x, y)[c], 12);
        EXPECT_EQ(back->At(x, y)[3], 255);
    }
    EXPECT_GT(back->At(4, 0)[1], 120);
    EXPECT_LT(Flag().Jpeg(10).size(), Flag().Jpeg(95).size());
}

TEST(Image, DamagedFilesGiveNothing) {
    for (const Bytes& file : {Flag().Png(), Flag().Jpeg(90)}) {
        EXPECT_FALSE(Image::Decode(ByteView(file).first(file.size() / 2)));
        EXPECT_FALSE(Image::Decode(ByteView(file).first(12)));
    }
    EXPECT_FALSE(Image::Decode({}));
    EXPECT_FALSE(Image::Decode(ViewOf("GIF89a, say")));
}
