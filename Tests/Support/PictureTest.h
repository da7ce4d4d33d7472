// Base of the tests that look at pictures. They draw one sample a pixel, which is faster.
#pragma once

#include <gtest/gtest.h>

#include "Engine/RenderSettings.h"

namespace vantorel::test {

class PictureTest : public testing::Test {
protected:
    void SetUp() override { RenderSettings::samples = 1; }
};

}  // namespace vantorel::test
