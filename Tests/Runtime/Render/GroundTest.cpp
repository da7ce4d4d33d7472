// The textures that are painted when the game is built.
#include <gtest/gtest.h>

#include "Engine/Math.h"
#include "Engine/Resources.h"
#include "Engine/Store.h"
#include "Runtime/Render/Look.h"

using namespace vantorel;

// The ground's shader divides by the mean, so a wrong one tints whole cities.
TEST(Ground, MeansAreThoseOfTheTable) {
    for (const char* key : {"land", "track", "field", "asphalt", "slab0", "slab2", "beach", "snowland"}) {
        const Look::Surface* surface = Look::SurfaceOf(key);
        auto picture = Resources::Picture("Ground/" + surface->tex);
        ASSERT_TRUE(picture) << key;
        for (int c = 0; c < 3; c++) {
            double sum = 0;
            for (size_t i = c; i < picture->pixels.size(); i += 4) sum += DecodeSrgb(picture->pixels[i] / 255.0f);
            EXPECT_NEAR(sum / (picture->width * picture->height) / surface->mean[c], 1, 0.004) << key << " " << c;
        }
    }
}

TEST(Look, RegionsHaveTheirOwnGround) {
    Look::Region = "alpine";
    EXPECT_EQ(Look::Variant("land"), "snowland");
    EXPECT_EQ(Look::Variant("slab1"), "snowpark");
    Look::Region = "desert";
    EXPECT_EQ(Look::Variant("rim"), "dunerim");
    EXPECT_EQ(Look::Variant("slab1"), "slab1");
    MaterialRef land = Look::Ground("land", 0.9f);
    ASSERT_TRUE(land);
    EXPECT_EQ(land->name, "ground:duneland");
    EXPECT_EQ(land, Look::Ground("land", 0.1f));
    EXPECT_FALSE(Look::Ground("no ground", 0.9f));

    Store::SetInt("vantorel.realistic", 0);
    EXPECT_FALSE(Look::Ground("land", 0.9f));
    EXPECT_EQ(Look::PlayTilt(), 1);
    Store::Close();
    Look::Region.clear();
}
