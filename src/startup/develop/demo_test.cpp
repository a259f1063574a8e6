/*
 * Plays the demo scene for 300 frames, or ten seconds of game time, with two taps on the screen,
 * and checks where things end up. It then plays the scene again and requires an identical result,
 * so anything that depends on real time or chance would make it fail.
 */
#include "engine/canvas/canvases.h"
#include "engine/canvas/graphics.h"
#include "engine/engine.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct End {
    Vector3 walker, box;
    float door;
    std::string label;
    // Compares the numbers exactly, without a tolerance, as the last check of the test needs.
    bool operator==(const End&) const = default;
};

End PlayDemo() {
    Engine engine;
    engine.scenes.LoadAsync("Demo");
    auto find = [&](const char* name) -> SceneObject& { return *engine.scenes.FindObject(name); };
    for (int frame = 0; frame < 300; frame++) {
        engine.Step(1 / 30.f);
        // Two taps of two frames each. The finger is lifted in between, so that they count as two
        // presses of the button.
        if (frame == 100 || frame == 120) engine.input.Touch(0, ETouchPhase::Down, {640, 70});
        if (frame == 102 || frame == 122) engine.input.Touch(0, ETouchPhase::Up, {640, 70});
    }
    return {find("Walker").GetTransform().Position(), find("Box").GetTransform().Position(),
            find("Door").GetTransform().EulerAngles().y, find("Label").Get<Text>()->Value()};
}

TEST(Demo, EndsTheSameWayEachTime) {
    // Set up before the scene is played, so that errors during loading are caught too.
    LogCapture log;
    End end = PlayDemo();
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
    EXPECT_LT(Distance(end.walker, {-3, 0, 6}), 0.2f) << end.walker.x << " " << end.walker.y << " " << end.walker.z;
    EXPECT_NEAR(end.box.y, 0.5f, 0.05f);
    EXPECT_NEAR(end.door, 265, 0.1f);
    EXPECT_EQ(end.label, "Pressed 2");
    EXPECT_TRUE(PlayDemo() == end); // exactly the same, bit for bit
}

} // namespace
