#include "engine/data/text.h"
#include "engine/engine.h"

#include <gtest/gtest.h>

namespace {

struct InputTest : testing::Test {
    Engine engine;
    Input& input = engine.input;
    void Frame() { engine.Step(0.02f); }
};

TEST_F(InputTest, KeysArePressedInOneFrameAndHeldInSeveral) {
    input.Key(EKey::W, true);
    EXPECT_FALSE(input.IsHeld(EKey::W)); // from the next frame on
    Frame();
    EXPECT_TRUE(input.IsHeld(EKey::W) && input.WasPressed(EKey::W));
    input.Key(EKey::W, true); // the keyboard repeats it
    Frame();
    EXPECT_TRUE(input.IsHeld(EKey::W) && !input.WasPressed(EKey::W));
    input.Key(EKey::W, false);
    Frame();
    EXPECT_FALSE(input.IsHeld(EKey::W));

    input.Key(EKey::Tab, true); // shorter than a frame
    input.Key(EKey::Tab, false);
    input.MouseButton(EMouseButton::Right, true);
    Frame();
    EXPECT_TRUE(input.IsHeld(EKey::Tab) && input.WasPressed(EKey::Tab) && input.IsHeld(EMouseButton::Right));
    input.LetGo();
    Frame();
    EXPECT_FALSE(input.IsHeld(EKey::Tab) || input.IsHeld(EMouseButton::Right));
}

TEST_F(InputTest, TheMouseIsAFingerUnlessItsCursorIsLocked) {
    auto touches = [&] {
        Frame();
        std::string all;
        for (auto& touch : input.Touches()) all += Format("{0} {1} {2}, ", touch.finger, touch.phase, touch.position.x);
        return all;
    };
    input.MouseMove({10, 0}, {4, 1});
    input.MouseButton(EMouseButton::Left, true);
    input.MouseMove({20, 0}, {10, 0});
    input.MouseMove({30, 0}, {10, 0});
    EXPECT_EQ(touches(), "-1 Down 10, -1 Move 30, ");
    EXPECT_EQ(input.MouseMoved(), (Vector2{24, 1}));
    input.CursorLocked(true);
    input.MouseButton(EMouseButton::Left, false);
    EXPECT_EQ(touches(), "-1 Up 30, "); // ends what it began
    EXPECT_EQ(input.MouseMoved(), Vector2());
    input.MouseButton(EMouseButton::Left, true);
    EXPECT_EQ(touches(), "");
    EXPECT_TRUE(input.WasPressed(EMouseButton::Left));
}

} // namespace
