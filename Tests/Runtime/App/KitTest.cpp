// The small pure parts of the base kit.
#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>
#include <limits>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/App/Track.h"
#include "Runtime/App/W.h"

using namespace vantorel;

static void ExpectSameTurn(const Quat& q, const Mat4& m) {
    for (const Vec3& v : {Vec3(1, 0, 0), Vec3(0, 1, 0), Vec3(0, 0, 1)})
        EXPECT_LT(glm::distance(q * v, Vec3(m * Vec4(v, 0))), 1e-6f);
}

TEST(M3, EulerOrders) {
    Mat4 x = glm::rotate(Mat4(1), 0.3f, {1, 0, 0}), y = glm::rotate(Mat4(1), 1.1f, {0, 1, 0}),
         z = glm::rotate(Mat4(1), -0.7f, {0, 0, 1});
    ExpectSameTurn(M3::EulerXYZ(0.3f, 1.1f, -0.7f), x * y * z);
    ExpectSameTurn(M3::EulerYXZ(0.3f, 1.1f, -0.7f), y * x * z);
}

TEST(M3, FromToTurnsEvenOntoTheOpposite) {
    Vec3 up(0, 1, 0), far = glm::normalize(Vec3(0.2f, -0.4f, 0.9f));
    for (auto [a, b] : {std::pair(up, far), {far, -far}, {up, -up}, {Vec3(1, 0, 0), Vec3(-1, 0, 0)}})
        EXPECT_LT(glm::distance(M3::FromTo(a, b) * a, b), 1e-5f);
}

TEST(M3, RoundingAndAngles) {
    EXPECT_EQ(M3::RoundHalfUp(0.5f), 1);
    EXPECT_EQ(M3::RoundHalfUp(-0.5f), 0);
    EXPECT_EQ(M3::RoundHalfUp(-2.5f), -2);
    EXPECT_EQ(M3::WrapA(M3::PI), -M3::PI);
    EXPECT_EQ(M3::WrapA(-M3::PI), -M3::PI);
    EXPECT_NEAR(M3::WrapA(-7), -7 + M3::TAU, 1e-6f);
    EXPECT_EQ(M3::WrapA(std::numeric_limits<float>::infinity()), 0);
}

TEST(Track, TheLaterKeyShapesTheStretch) {
    const Key keys[] = {{1, 10, Ease::InC}, {3, 20, Ease::InQ}, {4, 0}};
    const std::pair<float, float> cases[] = {{0, 10}, {1, 10}, {2, 12.5f}, {3, 20}, {3.5f, 10}, {4, 0}, {9, 0}};
    for (auto [time, value] : cases) EXPECT_FLOAT_EQ(Track::Eval(time, keys), value) << time;
}

TEST(Col, HexAndHSL) {
    Color orange = Col::Hex("#ffb56a");
    EXPECT_EQ(orange.r, 1);
    EXPECT_NEAR(orange.g, 0.4621f, 1e-4f);
    EXPECT_NEAR(orange.b, 0.1441f, 1e-4f);
    EXPECT_EQ(Col::Hex("ffffff"), Color(1, 1, 1, 1));
    EXPECT_EQ(Col::Hex("fff").r, 0);  // a number, not a short form

    for (const char* hex : {"204060", "604020", "20ff60", "777777"}) {
        Color c = Col::Hex(hex), same = Col::OffsetHSL(c, 1, 0, 0);  // once around the hues
        EXPECT_LT(glm::distance(Vec4(c), Vec4(same)), 1e-5f) << hex;
    }
    EXPECT_LT(glm::distance(Vec4(Col::FromHSL(-0.25f, 2, 0.5f)), Vec4(Col::FromHSL(0.75f, 1, 0.5f))), 1e-6f);
    EXPECT_NEAR(EncodeSrgb(DecodeSrgb(0.37f)), 0.37f, 1e-6f);
}

// The woods, the islands and the castle's crag are counted by these numbers.
TEST(Noise, IsFixed) {
    EXPECT_NEAR(Noise::Perlin(1.5f, 2.25f), 0.802518f, 1e-6f);
    EXPECT_NEAR(Noise::Perlin(-3.7f, 0.4f), 0.270599f, 1e-6f);
    const std::pair<float, double> shares[] = {{0.52f, 44.5}, {0.62f, 21.4}, {0.72f, 7.7}, {0.80f, 2.1}};
    for (auto [level, percent] : shares) {
        int above = 0;
        for (int i = 0; i < 1000; i++)
            for (int j = 0; j < 1000; j++) above += Noise::Perlin(i * 0.256f, j * 0.256f) > level;
        EXPECT_NEAR(above / 1e4, percent, 0.1) << level;
    }
}

TEST(W, GroundFallsTowardTheWater) {
    struct {
        bool beach;
        float z, ground, shore;
    } cases[] = {{false, 160, 0, 0},     {false, 170, -3.2f, 10},       {false, 300, -14, 140},
                 {true, 156, 0, -15},    {true, 163.5f, -0.35f, -7.5f}, {true, 171, -0.7f, 0},
                 {true, 181, -3.9f, 10}, {true, 400, -14, 229}};
    for (auto& c : cases) {
        W::Beach = c.beach;
        EXPECT_FLOAT_EQ(W::GroundY(5, c.z), c.ground) << c.z;
        EXPECT_FLOAT_EQ(W::Shore(5, c.z), c.shore) << c.z;
        EXPECT_EQ(W::InWater(5, c.z), c.shore > 0) << c.z;
    }
    W::Beach = false;
}
