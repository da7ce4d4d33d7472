#include "Runtime/Render/Quality.h"

#include <gtest/gtest.h>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/RenderSettings.h"
#include "Engine/Store.h"
#include "Runtime/Render/VantPostFeature.h"

using namespace vantorel;

namespace {

struct Qualities : testing::Test {
    Qualities() {
        Clock::SetReal(100);
        Quality::ResetStatics();
        Quality::WorkMs = 3;
        Quality::Init();
        Windows(4, 60);  // these are not judged
    }
    ~Qualities() override {
        Quality::WorkMs = Quality::Thermal = 0;
        Quality::Set(QTier::High, false);
        Clock::Release();
        Store::Close();
    }
    // Half seconds at a steady rate.
    static void Windows(int n, int rate) {
        for (int i = 0; i < n; i++)
            for (int frame = 0; frame < rate / 2; frame++) Quality::Update(1.0001f / rate);
    }
};

}  // namespace

TEST_F(Qualities, GivesUpTheTierFirstAndTheResolutionSecond) {
    EXPECT_TRUE(VantPostFeature::AO);
    Windows(1, 30);
    EXPECT_EQ(Quality::Tier, QTier::High);
    Windows(1, 30);
    EXPECT_EQ(Quality::Tier, QTier::Low);
    EXPECT_FALSE(VantPostFeature::AO);
    EXPECT_EQ(RenderSettings::scale, 1);
    Windows(4, 30);
    EXPECT_FLOAT_EQ(RenderSettings::scale, 0.95f);
    Windows(80, 30);
    EXPECT_FLOAT_EQ(RenderSettings::scale, 0.5f);

    Windows(2 + 20, 60);  // back up, slowly
    EXPECT_FLOAT_EQ(RenderSettings::scale, 0.53f);
    Quality::Thermal = 2;
    Windows(60, 60);
    EXPECT_FLOAT_EQ(RenderSettings::scale, 0.53f);
    Quality::Thermal = 0;
    Windows(22 * 20, 60);
    EXPECT_EQ(RenderSettings::scale, 1);
    EXPECT_EQ(Quality::Tier, QTier::High);
}

TEST_F(Qualities, HoldsWhenTheGameItselfIsSlow) {
    Quality::WorkMs = 14;
    Windows(20, 30);
    EXPECT_EQ(Quality::StepsDown, 0);
}

TEST_F(Qualities, AnUnluckyStepUpDoublesTheWait) {
    Windows(2, 30);
    Windows(2 + 20, 60);
    EXPECT_EQ(Quality::Tier, QTier::High);
    Windows(2 + 2, 30);
    EXPECT_EQ(Quality::Tier, QTier::Low);
    Windows(2 + 39, 60);
    EXPECT_EQ(Quality::Tier, QTier::Low);
    Windows(1, 60);
    EXPECT_EQ(Quality::Tier, QTier::High);
}

TEST_F(Qualities, TheChoiceIsKept) {
    Quality::Set(QTier::Low, true);
    EXPECT_EQ(RenderSettings::scale, 0.75f);
    Quality::ResetStatics();
    Quality::Init();
    EXPECT_EQ(Quality::Chosen, QTier::Low);
    Quality::SetTitle(true);
    EXPECT_EQ(RenderSettings::shadowDistance, 430);
    Quality::SetMap(true);
    EXPECT_EQ(RenderSettings::shadowDistance, 380);
    Quality::SetMap(false);
    Quality::SetTitle(false);
    EXPECT_EQ(RenderSettings::shadowDistance, 220);
}
