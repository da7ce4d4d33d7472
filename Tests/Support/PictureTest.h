// Base of the tests that look at pictures. They draw one sample a pixel, which is faster, and are left out under the
// sanitizers, where the graphics driver would be tested more than the game.
#pragma once

#include <gtest/gtest.h>

#include "Engine/RenderSettings.h"

namespace vantorel::test {

class PictureTest : public testing::Test {
protected:
    void SetUp() override {
#ifdef __SANITIZE_ADDRESS__
        GTEST_SKIP() << "pictures are left out under the sanitizers";
#endif
        RenderSettings::samples = 1;
    }
};

}  // namespace vantorel::test
