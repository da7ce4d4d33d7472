/*
 * Checks that a theme alters a time of day: without one the given state itself comes back, by
 * address, while the bay scales near and far and leaves the sky alone.
 */
#include "Runtime/City/Themes.h"

#include <gtest/gtest.h>

#include "Runtime/App/Col.h"
#include "Runtime/Render/Tod.h"

using namespace vantorel;

TEST(Themes, LeanTheTimeOfDay) {
    const TodState& day = Tod::Presets()[1];
    EXPECT_EQ(&Themes::Tint(day, nullptr), &day);

    const TodState& bay = Themes::Tint(day, Themes::Bay().get());
    EXPECT_EQ(bay.top, day.top);  // the bay has no sky of its own
    EXPECT_FLOAT_EQ(bay.near, 0.8f * day.near);
    EXPECT_FLOAT_EQ(bay.far, 0.9f * day.far);
    EXPECT_FLOAT_EQ(Themes::Lum(bay.fog), Themes::Lum(day.fog));  // another hue, as bright as before
    EXPECT_NE(bay.fog, day.fog);

    Color c(0.2f, 0.4f, 0.6f), red = Col::Hex("#ff0000");
    // A weight of 0 leaves the colour as it is, and a weight above 1 counts as 1.
    EXPECT_EQ(Themes::Lean(c, red, 0), c);
    EXPECT_EQ(Themes::Lean(c, red, 2), Themes::Lean(c, red, 1));
}
