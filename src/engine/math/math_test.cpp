/*
 * Checks the maths types against known results: turns of 90 degrees, angles and matrices converted
 * there and back, and colours as text. Vectors are compared by distance, so small rounding errors
 * pass.
 */
#include "engine/math/math.h"

#include <gtest/gtest.h>

namespace {

void ExpectNear(const Vector3& a, const Vector3& b, float tolerance = 1e-4f) {
    EXPECT_LT(Distance(a, b), tolerance) << a.x << " " << a.y << " " << a.z << " / " << b.x << " " << b.y << " " << b.z;
}

TEST(Math, RotationsAreLeftHanded) {
    ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3::Forward(), Vector3::Right());
    ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3::Forward(), -Vector3::Up());
    ExpectNear(Quaternion::Euler(0, 0, 90) * Vector3::Right(), Vector3::Up());
}

TEST(Math, EulerAnglesAreBetweenZeroAnd360Degrees) {
    for (Vector3 e : {Vector3{10, 20, 30}, {350, 200, 5}, {300, 359, 180}, {0, 0, 0}, {89, 1, 2}})
        ExpectNear(Quaternion::Euler(e).EulerAngles(), e, 0.05f);
}

TEST(Math, LookRotationPointsInItsDirection) {
    // Straight up and straight down are included because such a direction alone leaves the turn
    // around it open.
    for (Vector3 d : {Vector3{1, 0, 0}, {0, 0, -1}, {1, 2, 3}, {0, 1, 0}, {0, -1, 0}, {-1, -2, 0.5f}})
        ExpectNear(Quaternion::LookRotation(d) * Vector3::Forward(), d.Normalized());
}

TEST(Math, AnInverseMatrixUndoesItsMatrix) {
    // The scale differs by axis, so treating the matrix as a pure rotation when inverting it would
    // fail here.
    Matrix34 m = Matrix34::Trs({1, 2, 3}, Quaternion::Euler(20, 130, 40), {1, 2, 0.5f});
    ExpectNear((m.Inverse() * m).Point({4, 5, 6}), {4, 5, 6});
    ExpectNear(m.Inverse().Point(m.Point({4, 5, 6})), {4, 5, 6});
}

TEST(Math, ColoursAreReadAndWrittenAsText) {
    EXPECT_EQ(Color::Parse("#FF8000")->ToHex(), "#FF8000");
    EXPECT_EQ(Color::Parse("#ff800080")->ToHex(), "#FF800080");
    // `G` is not a hexadecimal digit, and the next text lacks its `#`.
    EXPECT_FALSE(Color::Parse("#FF80G0"));
    EXPECT_FALSE(Color::Parse("FF8000"));
}

} // namespace
