/*
 * Tests the input inside a whole engine. Events are reported to `Input` directly or passed as
 * window events through `HandOn`, and take effect when `Frame()` steps the engine. The tests then
 * read keys, buttons, touches and the screen size, so a missing `Frame()` would show the state of
 * the frame before.
 */
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/input/window_input.h"

#include <gtest/gtest.h>

namespace {

struct InputTest : testing::Test {
    Engine engine;
    Input& input = engine.input;
    void Frame() { engine.Step(0.02f); }
};

TEST_F(InputTest, KeysArePressedInOneFrameAndHeldInSeveral) {
    input.Key(EKey::W, true);
    EXPECT_FALSE(input.IsHeld(EKey::W)); // takes effect in the next frame
    Frame();
    EXPECT_TRUE(input.IsHeld(EKey::W) && input.WasPressed(EKey::W));
    input.Key(EKey::W, true); // the keyboard repeats a held key
    Frame();
    // `Switch::Turn` sets `pressed` only if the key was not held, so a repeated report is no new
    // press.
    EXPECT_TRUE(input.IsHeld(EKey::W) && !input.WasPressed(EKey::W));
    input.Key(EKey::W, false);
    Frame();
    EXPECT_FALSE(input.IsHeld(EKey::W));

    input.Key(EKey::Tab, true); // pressed for less than a frame
    input.Key(EKey::Tab, false);
    input.MouseButton(EMouseButton::Right, true);
    Frame();
    // Tab is already up again, but `IsHeld` includes `WasPressed`; otherwise a short tap would be
    // missed by code that asks only for held keys.
    EXPECT_TRUE(input.IsHeld(EKey::Tab) && input.WasPressed(EKey::Tab) && input.IsHeld(EMouseButton::Right));
    input.LetGo();
    Frame();
    EXPECT_FALSE(input.IsHeld(EKey::Tab) || input.IsHeld(EMouseButton::Right));
}

TEST_F(InputTest, TheMouseActsAsAFingerUnlessItIsLocked) {
    // Steps one frame and writes each touch as finger, phase and x.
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
    // The first move leaves no touch, as no button is down yet. The moves to 20 and 30 follow each
    // other and are joined into one.
    EXPECT_EQ(touches(), "-1 Down 10, -1 Move 30, ");
    // Joining touches loses no movement: 4 + 10 + 10 = 24 to the right, 1 up.
    EXPECT_EQ(input.MouseMoved(), (Vector2{24, 1}));
    input.CursorLocked(true);
    input.MouseButton(EMouseButton::Left, false);
    EXPECT_EQ(touches(), "-1 Up 30, "); // ends the touch that began before the lock
    EXPECT_EQ(input.MouseMoved(), Vector2());
    input.MouseButton(EMouseButton::Left, true);
    // While the cursor is locked, a click starts no touch, though the button itself still counts
    // as pressed.
    EXPECT_EQ(touches(), "");
    EXPECT_TRUE(input.WasPressed(EMouseButton::Left));
}

/// When a call begins, only some systems report that the fingers were lifted.
TEST_F(InputTest, APhoneCallEndsAllTouches) {
    using enum DisplayEvent::Kind;
    for (bool isTold : {false, true}) {
        std::vector<DisplayEvent> events{{FingerDown, {5, 6}, {}, 3}, {FingerDown, {7, 8}, {}, 4}, {FocusLost}};
        // After the loss of focus, finger 3 is no longer known, so its late move and release are
        // dropped and both rounds give the same list.
        if (isTold) events.insert(events.end(), {{FingerMoved, {5, 7}, {}, 3}, {FingerUp, {5, 7}, {}, 3}});
        HandOn(events, input, engine.device);
        Frame();
        std::string all;
        for (auto& touch : input.Touches()) all += Format("{0} {1}, ", touch.finger, touch.phase);
        EXPECT_EQ(all, "3 Down, 4 Down, 3 Lost, 4 Lost, ");
    }
}

TEST_F(InputTest, WindowEventsReachTheInput) {
    using enum DisplayEvent::Kind;
    std::pair<const char*, EKey> keys[] = {{"W", EKey::W},          {"1", EKey::Digit1}, {"Left Shift", EKey::Shift},
                                           {"Return", EKey::Enter}, {"F5", EKey::F5},    {"Left", EKey::Left}};
    // "Insert" has no `EKey`; it must be passed over without disturbing the keys after it.
    std::vector<DisplayEvent> events{
        {Resized, {800, 600}}, {FingerDown, {5, 6}, {}, 3}, {KeyDown, {}, {}, 0, "Insert"}};
    for (auto& [name, key] : keys) events.push_back({KeyDown, {}, {}, 0, name});
    EXPECT_TRUE(HandOn(events, input, engine.device));
    Frame();
    for (auto& [name, key] : keys) EXPECT_TRUE(input.WasPressed(key)) << name;
    EXPECT_EQ(engine.device.Screen().height, 600);
    EXPECT_EQ(input.Touches().at(0).finger, 3);
    // No names have been reported yet, so the keys are spelled as in `EKey`. After the report for
    // W below, S still keeps that spelling.
    EXPECT_EQ(input.Spell("Walk with {W} and {S}"), "Walk with W and S");
    HandOn(std::vector<DisplayEvent>{{.kind = KeyNamed, .key = "W", .name = "Z"}}, input, engine.device);
    EXPECT_EQ(input.Spell("Walk with {W} and {S}"), "Walk with Z and S");
    events = {{Quit}};
    EXPECT_FALSE(HandOn(events, input, engine.device));
}

} // namespace
