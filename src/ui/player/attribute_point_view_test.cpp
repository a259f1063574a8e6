/*
 * Checks that the gain text on the four attribute upgrade buttons keeps its distance from the
 * button's edge. The test builds the view under a canvas, writes the gain for one point into the
 * text of each button, steps the engine, and then compares the place where the text was written
 * with the corner of the button.
 */
#include "ui/player/attribute_point_view.h"

#include "engine/canvas/canvas.h"
#include "engine/engine.h"
#include "model/tables/tables.h"
#include "player/progress/point_settings.h"

#include <gtest/gtest.h>

TEST(AttributePointsView, EachGainHasRoomInItsFrame) {
    Engine engine;
    ScreenInfo screen = engine.device.Screen();
    screen.width = 1920; // one unit is one pixel
    screen.height = 1080;
    engine.device.Screen(screen);
    SceneObject& canvas = engine.scenes.Create("Canvas");
    canvas.Add<Canvas>();
    auto& view = *engine.scenes.Instantiate("ui/AttributePointsView", {.parent = &canvas}).Get<AttributePointsView>();
    auto upgrades = Tables::Load<IAttributePointSettingsBase>(engine.resources);
    for (AttributeUpgradeButtonView* skill :
         {view.strength.Get(), view.stamina.Get(), view.vitality.Get(), view.stealth.Get()}) {
        Text& gain = *skill->textGain;
        gain.Value(GainOf(skill->attribute, upgrades->GetAttributeValueByPoints(skill->attribute, 1)));
        engine.Step(0.02f);
        Rect written = gain.Written(), frame = RectTransform::Of(skill->GetObject()).ScreenRect();
        // Both corners are in screen coordinates before the subtraction, so the result is the gap
        // between them.
        Vector2 room = gain.Rectangle().ToScreen({written.x, written.y}) - Vector2{frame.x, frame.y};
        constexpr float Line = 4; // the width of the frame
        EXPECT_GE(room.x, Line + 8) << gain.Value();
        EXPECT_GE(room.y, Line + 4) << gain.Value();
    }
}
