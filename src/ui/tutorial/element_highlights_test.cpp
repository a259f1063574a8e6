// What marks single elements of a window, by the names that files give it.

#include "engine/canvas/graphics.h"
#include "engine/engine.h"
#include "engine/windows/ui_view.h"

#include <gtest/gtest.h>

namespace {

struct ElementHighlights : testing::Test {
    Engine engine;
    SceneObject& canvas = engine.scenes.Instantiate("ui/MenuCanvas");
    SceneObject& button = engine.scenes.Instantiate("plain/Button", {.parent = &canvas});

    // Adds the component by its registered name, as a file would. The cast to a reference throws
    // if the type is not a UiElementView. Frames are played before and after highlighting, so that
    // the mark can start and then settle.
    UiElementView& Mark(const char* kind) {
        auto& mark = dynamic_cast<UiElementView&>(button.Add(*ComponentType::Find(kind)));
        Play();
        mark.Highlight();
        Play();
        return mark;
    }
    void Play() {
        // Three steps of 0.1 seconds advance the engine by 0.3 seconds.
        for (int frame = 0; frame < 3; frame++) engine.Step(0.1f);
    }
};

TEST_F(ElementHighlights, AFingerTurnsSoThatItIsInSight) {
    struct Case {
        Vector2 at; // pixels
        float angle;
    };
    // At the same x of 1240, the angle goes from 270 to 180 as y drops from 360 to 40, so both
    // coordinates matter.
    for (const Case& c : {Case{{640, 360}, 0}, Case{{1240, 360}, 270}, Case{{1240, 40}, 180}, Case{{40, 40}, 90}}) {
        button.GetTransform().Position({c.at.x, c.at.y, 0});
        UiElementView& mark = Mark("FingerElementHighlight");
        SceneObject* finger = engine.scenes.FindObject("FingerTutorialView");
        ASSERT_TRUE(finger);
        const Transform& group = finger->Find("Root/Group")->GetTransform();
        EXPECT_LT(Distance(group.Position(), {c.at.x, c.at.y, 0}), 1);
        // Compares angles around the circle: 359.95 against 0 gives -0.05, not 359.95.
        EXPECT_NEAR(std::remainder(group.EulerAngles().z - c.angle, 360), 0, 0.1f) << c.at.x << " " << c.at.y;
        mark.Reset();
        Play();
        EXPECT_FALSE(engine.scenes.FindObject("FingerTutorialView"));
    }
}

TEST_F(ElementHighlights, ATintAndAFrameGoAgain) {
    auto& image = *button.Get<Image>();
    Color before = image.Color();
    UiElementView& tint = Mark("ImageColorHighlight");
    EXPECT_EQ(image.Color(), (Color{0, 1, 0, 1}));
    // The color must be back at once, so no frames are played before the check.
    tint.Reset();
    EXPECT_EQ(image.Color(), before);

    size_t parts = button.Children().size();
    UiElementView& frame = Mark("FrameElementHighlight");
    EXPECT_EQ(button.Children().size(), parts + 1);
    frame.Reset();
    // The added child is only expected to be gone after some frames.
    Play();
    EXPECT_EQ(button.Children().size(), parts);
}

} // namespace
