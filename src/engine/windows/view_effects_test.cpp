/*
 * Checks that press effects start in a button's first frame, respect a size set by other code, and
 * return to the resting size. Each test builds a button from JSON, sends touches and steps the
 * engine far enough for the tweens to end.
 */
#include "engine/windows/view_effects.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/log/log.h"

namespace {

struct ViewEffects : CanvasFixture {};

TEST_F(ViewEffects, AButtonCanBePressedInTheFrameItAppears) {
    LogCapture log;
    SceneObject& button = Make(R"("size": [200, 100], "Button": {}, "Image": {}, "MenuButtonOffset": {})");
    Vector2 finger = CenterOf(button);
    engine.input.Touch(0, ETouchPhase::Down, finger);
    engine.Step(0.01f); // too short for a physics step
    engine.Step(1);
    // The offset takes 0.05 from a scale of 1 within 0.2 seconds, so about 0.95 is left.
    EXPECT_LT(button.GetTransform().LocalScale().x, 0.99f);
    Touch(ETouchPhase::Up, finger);
    engine.Step(1);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(ViewEffects, AButtonKeepsTheSizeThatItGetsWhilePressed) {
    SceneObject& button = Make(R"("size": [200, 100], "Button": {}, "Image": {}, "FlatUiButtonOffset": {})");
    Touch(ETouchPhase::Down, CenterOf(button));
    engine.tweens.KillAll(button.GetTransform());
    button.GetTransform().LocalScale({0.5f, 0.5f, 0.5f});
    Touch(ETouchPhase::Up, CenterOf(button));
    engine.Step(1);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 0.5f);
}

TEST_F(ViewEffects, AButtonKeepsItsSizeAfterPressesWithTwoFingers) {
    SceneObject& button = Make(R"("size": [200, 100], "Button": {}, "Image": {}, "FlatUiButtonOffset": {})");
    // Both fingers go down before either lifts. If the second one stored the size again, 1.05
    // would become the resting size.
    for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up})
        for (int finger : {1, 2}) {
            Touch(phase, CenterOf(button), finger);
            engine.Step(1);
        }
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
}

} // namespace
