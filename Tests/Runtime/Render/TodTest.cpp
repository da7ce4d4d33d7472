#include "Runtime/Render/Tod.h"

#include <gtest/gtest.h>

#include "Engine/Clock.h"
#include "Engine/DateTime.h"
#include "Runtime/Render/Lighting.h"

using namespace vantorel;

TEST(Tod, HoursBlendThePresets) {
    struct {
        float hour;
        int preset;
        float win;  // glow of windows, one number of the look
    } cases[] = {{12, 1, 0.08f}, {8, 1, 0.55f + (0.08f - 0.55f) * 0.75f}, {2, 3, 1.9f}, {4.6f, 3, 1.9f}, {19, 2, 1.25f},
                 {24, 3, 1.9f}};
    for (auto& c : cases) {
        TodState look;
        EXPECT_EQ(Tod::Eval(c.hour, look), c.preset) << c.hour;
        EXPECT_NEAR(look.win, c.win, 1e-4f) << c.hour;
        EXPECT_NEAR(glm::length(look.sun), 1, 1e-5f) << c.hour;
    }
}

TEST(Tod, ClockRuns) {
    Tod::ResetStatics();
    Tod::Begin(20);
    Tod::Update(30, false);
    EXPECT_EQ(Tod::Hour, 20);
    Tod::Update(30, true);
    EXPECT_FLOAT_EQ(Tod::Hour, 20.5f);
    Tod::Begin(23.5f);
    Tod::Update(30, true);  // twice as fast at night, past midnight
    EXPECT_NEAR(Tod::Hour, 0.5f, 1e-4f);

    // A day an hour, in step with the wall clock.
    Clock::SetUtc(DateTime::Of(2026, 12, 22, 10, 30));
    Tod::Begin(-1);
    EXPECT_FLOAT_EQ(Tod::Hour, 12);
    Tod::Update(150, true);
    EXPECT_FLOAT_EQ(Tod::Hour, 13);
    Clock::Release();

    Tod::Set(3, false);
    Tod::Update(1.1f, true);
    EXPECT_GT(Tod::Now().night, 0.3f);
    Tod::Update(1.2f, true);
    EXPECT_EQ(Tod::Now().night, 1);
    Tod::ResetStatics();
}

TEST(Lighting, AnEvenSkyLightsEvenly) {
    TodState even = Tod::Presets()[1];
    even.top = even.hor = even.ground = {0.5f, 0.5f, 0.5f};
    even.sunC = {0, 0, 0};
    auto sh = Lighting::EnvIrradianceSH(even);
    // What a surface facing anywhere receives: the colour of the sky.
    EXPECT_NEAR(sh[0].x * 0.282095f, 0.5f, 1e-3f);
    for (int i = 1; i < 9; i++) EXPECT_NEAR(sh[i].x, 0, 1e-3f) << i;

    sh = Lighting::EnvIrradianceSH(Tod::Presets()[1]);
    auto toward = [&](const Vec3& d) { return sh[1].x * d.z + sh[2].x * d.y + sh[3].x * d.x; };
    EXPECT_GT(toward(Tod::Presets()[1].sun), toward(-Tod::Presets()[1].sun));
}
