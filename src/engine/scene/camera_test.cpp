/*
 * Checks how the camera converts points between world, screen and viewport, using a camera at (10,
 * 2, 0) that looks along x. With a field of view of 90 degrees, half the picture is as high as the
 * depth, so at depth 5 the 360 pixels above the middle cover 5 metres, or 72 pixels a metre.
 */
#include "engine/engine.h"
#include "engine/scene/camera.h"

#include <gtest/gtest.h>

namespace {

struct CameraTest : testing::Test {
    Engine engine;
    Camera& camera = engine.scenes.Create("Camera").Add<Camera>();

    CameraTest() {
        camera.GetTransform().Place({10, 2, 0}, Quaternion::Euler(0, 90, 0)); // looks along x
        camera.fieldOfView = 90;
    }
    void Expect(std::optional<Vector3> point, const Vector3& expected) {
        ASSERT_TRUE(point);
        EXPECT_LT(Distance(*point, expected), 1e-2f) << point->x << " " << point->y << " " << point->z;
    }
};

TEST_F(CameraTest, WorldPointsMatchScreenPoints) {
    Expect(camera.WorldToScreen({15, 2, 0}), {640, 360, 5});
    Expect(camera.WorldToScreen({15, 7, 0}), {640, 720, 5});
    Expect(camera.WorldToScreen({15, 2, -5}), {1000, 360, 5}); // −z is to its right
    Expect(camera.WorldToViewport({15, -3, 0}), {0.5f, 0, 5});
    // 2.5 m above the middle would be 180 pixels up; the negative depth turns that into 360 - 180
    // = 180.
    Expect(camera.WorldToScreen({5, 4.5f, 0}), {640, 180, -5}); // behind the camera, everything is reversed
    // This point lies in the camera's own plane, at depth 0, where nothing can be projected.
    EXPECT_FALSE(camera.WorldToScreen({10, 7, 3}));

    Expect(camera.ScreenToWorld({1000, 360, 5}), {15, 2, -5});
    auto ray = camera.ScreenToRay({640, 720});
    ASSERT_TRUE(ray);
    Expect(ray->direction, Vector3{1, 1, 0}.Normalized());
}

TEST_F(CameraTest, WorldAndScreenPointsAreEqualOnACanvas) {
    camera.ofCanvas = true;
    Expect(camera.WorldToScreen({15, 70, 0}), {15, 70, 0});
    Expect(camera.ScreenToWorld({15, 70, 0}), {15, 70, 0});
}

} // namespace
