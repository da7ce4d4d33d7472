/*
 * Pins down the conventions of the vector and rotation helpers: x is right, y is up, z is forward,
 * and angles are in degrees. Rotations are judged by where they carry these axes, since two
 * quaternions of opposite sign mean the same turn.
 */
#include "Engine/Math.h"

#include <gtest/gtest.h>

using namespace vantorel;

namespace {

void ExpectNear(const Vec3& actual, const Vec3& expected) {
    EXPECT_LT(glm::length(actual - expected), 1e-5f)
        << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", " << expected.y
        << ", " << expected.z;
}

const Vec3 Right(1, 0, 0), Up(0, 1, 0), Forward(0, 0, 1);

}  // namespace

TEST(Math, NormalizedSurvivesZero) {
    // Dividing by the length 0 would give NaN, which spreads through whatever is computed from it.
    EXPECT_EQ(Normalized(Vec3(0)), Vec3(0));
    EXPECT_EQ(Normalized(Vec3(0, 3, 0)), Vec3(0, 1, 0));
}

TEST(Math, LookRotationTurnsForwardAndKeepsUp) {
    // Up and -Up are the hard cases: they are parallel to the up axis, so a cross product with it
    // is zero.
    for (Vec3 direction : {Vec3(0, 0, 2), Vec3(3, 0, 0), Vec3(0, 0, -1), Vec3(1, 1, -1), Up, -Up})
        ExpectNear(LookRotation(direction) * Forward, Normalized(direction));
    ExpectNear(LookRotation(Right) * Right, -Forward);  // looking right, the right hand points backwards
    ExpectNear(LookRotation(Vec3(0)) * Right, Right);
}

TEST(Math, EulerDegreesTurnsAboutZThenXThenY) {
    ExpectNear(EulerDegrees(0, 90, 0) * Forward, Right);
    ExpectNear(EulerDegrees(90, 0, 0) * Forward, -Up);
    ExpectNear(EulerDegrees(0, 0, 90) * Right, Up);
    ExpectNear(EulerDegrees(0, 90, 90) * Right, Up);       // z first: right goes up, and stays there
    ExpectNear(EulerDegrees(90, 90, 0) * Forward, -Up);    // x before y
    ExpectNear(EulerDegrees(90, 0, 90) * Right, Forward);  // z before x
}

TEST(Math, SlerpTakesTheShortArc) {
    Quat from = EulerDegrees(0, 10, 0), to = EulerDegrees(0, 50, 0);
    // Both signs of the end are the same rotation; blending towards -to unchanged would go the
    // long way round and miss 30 degrees.
    for (const Quat& end : {to, -to}) ExpectNear(Slerp(from, end, 0.5f) * Forward, EulerDegrees(0, 30, 0) * Forward);
    // A factor beyond 1 stops at the end.
    ExpectNear(Slerp(from, to, 7) * Forward, to * Forward);
}
