/*
 * Checks the layout, drawing and touch handling of a canvas: small windows are built from template
 * text, and their places, hits and reported values are compared with worked-out results. `Make`
 * lays an object out at once; later changes are read back directly, or after a layout or a step.
 * Places are strings of x, y, width and height in pixels, with y counted up from the bottom of the
 * screen. On the fixture's screen of 1920 × 1080 one unit is one pixel, but tests that set another
 * screen must include the scale in their numbers.
 */
#include "engine/canvas/canvas_fixture.h"

namespace {

struct CanvasTest : CanvasFixture {};

// Without attributes an element fills its parent. Four inset numbers mean left, bottom, right and
// top, so [0, 100, 0, 30] leaves a height of 1080 - 130 = 950; two mean horizontal and vertical.
// An anchor name also sets the pivot: "top right" with inset 16 puts the left edge at 1920 - 300 -
// 16 = 1604, and scaling at "bottom left" leaves that corner in place. An explicit pivot overrides
// this, which is why the case with [0, 0] ends up above the screen.
TEST_F(CanvasTest, ElementsKeepTheirPlaceInTheirParent) {
    struct {
        const char* attributes;
        const char* place;
    } cases[] = {
        {R"()", "0 0 1920 1080"},
        {R"("inset": 20)", "20 20 1880 1040"},
        {R"("inset": [0, 100, 0, 30])", "0 100 1920 950"},
        {R"("size": 100)", "910 490 100 100"},
        {R"("size": [300, 80], "anchor": "top")", "810 1000 300 80"},
        {R"("size": [300, 80], "anchor": "top right", "inset": 16)", "1604 984 300 80"},
        {R"("size": ["fill", 80], "anchor": "bottom", "inset": [16, 8])", "16 8 1888 80"},
        {R"("size": [300, 80], "anchor": "left", "at": [10, -5])", "10 495 300 80"},
        {R"("anchor": [0.5, 0, 1, 0.5])", "960 0 960 540"},
        {R"("size": 100, "anchor": "top", "pivot": [0, 0])", "960 1080 100 100"},
        {R"("size": 100, "anchor": "bottom left", "scale": 2)", "0 0 200 200"},
    };
    for (auto& c : cases) EXPECT_EQ(PlaceOf(Make(c.attributes)), c.place) << c.attributes;
}

TEST_F(CanvasTest, WindowsFitEveryScreenShape) {
    SceneObject& panel = Make(R"({
        "/Window": {"size": [1800, 1000]},
        "/Map": {"size": 200, "anchor": "top right"},
        "/Bar": {"size": ["fill", 100], "anchor": "bottom"}})");
    // The scale is the smaller of width / 1920 and height / 1080. For 1024 × 768 that is 0.533, so
    // the window becomes 960 × 533 and is centred at y = (768 - 533) / 2 = 117. For 2400 × 1080 it
    // is 1, and the extra width goes to the sides: (2400 - 1800) / 2 = 300.
    struct {
        int width, height;
        const char *window, *map, *bar;
    } cases[] = {
        {1280, 720, "40 27 1200 667", "1147 587 133 133", "0 0 1280 67"},
        {2400, 1080, "300 40 1800 1000", "2200 880 200 200", "0 0 2400 100"}, // 20:9 shows more at the sides
        {1024, 768, "32 117 960 533", "917 661 107 107", "0 0 1024 53"},
    };
    for (auto& c : cases) {
        Screen(c.width, c.height);
        engine.Step(0.02f);
        EXPECT_EQ(PlaceOf(*panel.Find("Window")), c.window);
        EXPECT_EQ(PlaceOf(*panel.Find("Map")), c.map);
        EXPECT_EQ(PlaceOf(*panel.Find("Bar")), c.bar);
    }
}

TEST_F(CanvasTest, TheExampleInTheDocumentationWorks) {
    UseShippedParts();
    std::ifstream file(Resources::ShippedData().parent_path() / "docs" / "canvas.md");
    std::string page(std::istreambuf_iterator<char>(file), {});
    // 9 is the length of the opening fence with its line break. The first such block of the page
    // is used, so the places below depend on that example and must change together with it.
    size_t begin = page.find("```jsonc\n") + 9;
    SceneObject& window = Make(page.substr(begin, page.find("```", begin) - begin));
    EXPECT_EQ(PlaceOf(window), "510 160 900 760");
    // The buttons keep 24 units from the window's edge and 16 from each other: 534 + 752 + 16 =
    // 1302. The recipes begin 16 above them, at 184 + 84 + 16 = 284.
    EXPECT_EQ(PlaceOf(*window.Find("Buttons/Close")), "1302 184 84 84");
    EXPECT_EQ(PlaceOf(*window.Find("Buttons/Craft")), "534 184 752 84");
    Rect recipes = RectTransform::Of(*window.Find("Recipes")).ScreenRect(),
         title = RectTransform::Of(*window.Find("Title")).ScreenRect();
    EXPECT_FLOAT_EQ(recipes.y, 284);
    EXPECT_NEAR(recipes.y + recipes.height, title.y - 16, 0.01f);
    EXPECT_EQ(PlaceOf(*window.Find("New")), "1350 860 40 40");
}

// A view whose template names no child objects, so its parts must come from the fields alone. The
// label of `buttonStop` then shows the name of the field with a capital letter.
class BareView final : public Widget {
public:
    Ref<Button> buttonStart, buttonStop;
    Ref<Toggle> toggleSound;
    Ref<Slider> sliderAmount;
    Ref<ScrollList> listItems;
    DERIVED_FIELDS(BareView, Widget, (buttonStart, Part()), (buttonStop, Part()), (toggleSound, Part()),
                   (sliderAmount, Part()), (listItems, Part()))
};
REGISTER_COMPONENT(BareView)

TEST_F(CanvasTest, AWindowWorksWithoutALayout) {
    UseShippedParts();
    BareView& view = *Make(R"("BareView": {})").Get<BareView>();
    int changes = 0;
    Subscriptions subscriptions;
    subscriptions += view.buttonStart->onClick.Add([&] { changes++; });
    subscriptions += view.buttonStop->onClick.Add([&] { changes++; });
    subscriptions += view.toggleSound->onChange.Add([&](bool) { changes++; });
    subscriptions += view.sliderAmount->onChange.Add([&](float) { changes++; });
    // Every `Touch` takes a frame of its own, so down and up arrive one after the other. The total
    // of 4 leaves one change per control: the slider is pressed and released at the same point and
    // must not report twice.
    for (const Component* part : std::initializer_list<const Component*>{
             view.buttonStart.Get(), view.buttonStop.Get(), view.toggleSound.Get(), view.sliderAmount.Get()}) {
        Touch(ETouchPhase::Down, CenterOf(part->GetObject()));
        Touch(ETouchPhase::Up, CenterOf(part->GetObject()));
    }
    EXPECT_EQ(changes, 4);
    EXPECT_EQ(view.buttonStop->GetObject().Find("Label")->Get<Text>()->Value(), "ButtonStop");
}

// The expected text lists name, alpha, green and clipping in drawing order. Alphas of nested
// groups multiply, 0.5 * 0.5 = 0.25 for "own", and a group with alpha 0 drops its content. The
// list is 100 high with rows of 60: the second row is cut at 100 but still drawn, while the third
// starts at 120 and is left out.
TEST_F(CanvasTest, OnlyVisibleElementsAreDrawn) {
    SceneObject& window = Make(R"(
        "/Icon": {"size": 100, "anchor": "bottom left", "Image": {"sprite": "axe", "color": "#FF0000"}},
        "/Faded": {"CanvasGroup": {"alpha": 0.5}, "/Name": {"size": 100, "Text": {"text": "<b>Axe</b>"}},
                   "/Own": {"size": 100, "Image": {"sprite": "own"}, "CanvasGroup": {"alpha": 0.5}},
                   "/Gone": {"CanvasGroup": {"alpha": 0}, "/Image": {"Image": {}}}},
        "/Rows": {"size": 100, "ScrollList": {}, "/Content": {"Column": {}, "/Row": [
            {"size": 60, "Image": {"sprite": "first"}}, {"size": 60, "Image": {"sprite": "second"}}, {"size": 60, "Image": {"sprite": "third"}}]}})");
    Picture picture;
    engine.canvases.Draw(picture);
    std::string seen;
    for (auto& element : picture.canvas)
        seen += Format("{0} {1} {2}{3}, ", element.text ? element.text->text : element.image.name, element.color.a,
                       element.color.g, element.clip ? " clipped" : "");
    EXPECT_EQ(seen, "axe 1 0, <b>Axe</b> 0.5 1, own 0.25 1, first 1 1 clipped, second 1 1 clipped, ");
    auto& icon = picture.canvas[0];
    // `rect` is in the element's own coordinates, and `placing` takes them to the screen: the
    // lower right corner of the icon lands at (100, 0).
    EXPECT_EQ(icon.placing.Point({icon.rect.x + icon.rect.width, icon.rect.y}), (Vector2{100, 0}));
    EXPECT_EQ(window.Find("Faded/Name")->Get<Text>()->Plain(), "Axe");
}

// The safe area reaches from y = 66 to 2274 on a screen 2340 high. A side that is switched off
// extends to the screen's edge: without `yMin` the height is 2274 from 0, without `yMax` it is
// 2340 - 66 = 2274 from 66. With `all` off, the setting for the current orientation counts, the
// first for Portrait and the third for LandscapeLeft; AutoRotation has none, so the panel fills
// the screen.
TEST_F(CanvasTest, PanelsStayInTheSafeAreaOfTheScreen) {
    struct {
        const char* fields;
        EScreenOrientation orientation;
        const char* place;
    } cases[] = {
        {R"()", EScreenOrientation::Portrait, "0 66 1080 2208"},
        {R"("sides": {"yMin": false})", EScreenOrientation::LandscapeLeft, "0 0 1080 2274"},
        {R"("all": false, "orientationSettings": [{}, {}, {"enabled": false}, {}])", EScreenOrientation::LandscapeLeft,
         "0 0 1080 2340"},
        {R"("all": false, "orientationSettings": [{"sides": {"yMax": false}}, {}, {}, {}])",
         EScreenOrientation::Portrait, "0 66 1080 2274"},
        {R"("all": false)", EScreenOrientation::AutoRotation, "0 0 1080 2340"},
    };
    for (auto& c : cases) {
        // The panel is made before the screen is set, so the first case also shows that an
        // existing panel follows a new safe area.
        SceneObject& panel = Make(std::string(R"("SafeAreaUI": {)") + c.fields + "}");
        ScreenInfo screen{
            .width = 1080, .height = 2340, .orientation = c.orientation, .safeArea = Rect{0, 66, 1080, 2208}};
        engine.device.Screen(screen);
        engine.Step(0.02f);
        EXPECT_EQ(PlaceOf(panel), c.place) << c.fields;
    }
}

// The group is 600 × 400 in the lower left corner, so places on the screen equal places in the
// group. In the first case B takes what is left: it starts at 20 + 100 + 10 = 130 and is 600 - 20
// - 130 = 450 wide. An element with its own anchor is not arranged, and an inactive one takes no
// space. A size of "content" includes the padding: 40 + 30 + 2 * 5 = 80. A grid cell of width 0
// fills its column, here 600 - 2 * 50 = 500.
TEST_F(CanvasTest, RowsColumnsAndGridsArrangeTheirElements) {
    struct {
        const char* group;
        const char* first;
        const char* second;
    } cases[] = {
        {R"("Row": {"gap": 10, "pad": 20}, "/A": {"size": 100}, "/B": {})", "20 150 100 100", "130 20 450 360"},
        {R"("Row": {}, "/A": {"size": ["fill", 50]}, "/B": {"size": ["fill", "fill"]})", "0 175 300 50",
         "300 0 300 400"},
        {R"("Row": {"align": "top right"}, "/A": {"size": 100}, "/B": {"size": 50})", "450 300 100 100",
         "550 350 50 50"},
        {R"("Column": {"gap": 10}, "/A": {"size": [200, 100]}, "/B": {"size": ["fill", 90]})", "200 200 200 100",
         "0 100 600 90"},
        {R"("Column": {"align": "top"}, "/A": {"size": 100}, "/B": {"size": 50, "anchor": "bottom left"})",
         "250 300 100 100", "0 0 50 50"},
        {R"("Column": {"align": "top"}, "/A": {"active": false, "size": 100}, "/B": {"size": 50})", "",
         "275 350 50 50"},
        {R"("Column": {"align": "top left"}, "/A": {"size": "content", "Row": {"pad": 5}, "/X": {"size": 40}, "/Y": {"size": 30}}, "/B": {"size": 50})",
         "0 350 80 50", "0 300 50 50"},
        {R"("Grid": {"cell": [100, 80], "gap": 20, "align": "top left"}, "/A": {}, "/B": [{}, {}, {}, {}, {}])",
         "0 320 100 80", "120 320 100 80"},
        {R"("Grid": {"columns": 1, "cell": [0, 80], "pad": [50, 0]}, "/A": {}, "/B": {})", "50 200 500 80",
         "50 120 500 80"},
    };
    for (auto& c : cases) {
        SceneObject& group = Make(std::string(R"("size": [600, 400], "anchor": "bottom left", )") + c.group);
        // An inactive A has no place to compare, so its case expects an empty string. `Find("B")`
        // returns the first of several objects with that name.
        EXPECT_EQ(group.Find("A")->ActiveSelf() ? PlaceOf(*group.Find("A")) : "", c.first) << c.group;
        EXPECT_EQ(PlaceOf(*group.Find("B")), c.second) << c.group;
    }
}

TEST_F(CanvasTest, AColumnFollowsItsContentInTheSameFrame) {
    SceneObject& list = Make(R"({"size": [400, "content"], "anchor": "top left", "Column": {"gap": 10},
        "/Title": {"Text": {"text": "A"}}, "/Body": {"Text": {"text": "B"}}, "/Button": {"size": 50}})");
    auto heightOf = [&](const char* name) { return RectTransform::Of(*list.Find(name)).Size().y; };
    float line = heightOf("Title");
    EXPECT_GT(line, 30);
    // Two lines, the button of 50 and two gaps of 10.
    EXPECT_FLOAT_EQ(RectTransform::Of(list).Size().y, 2 * line + 70);

    // Three changes of different kinds are made before a single step, which must bring them all
    // into the layout. The hidden title loses its gap as well, so the list is as high as the body
    // + 50 + 10, and the button, now first, moves to the top at 1080 - 50 = 1030.
    list.Find("Body")->Get<Text>()->Value("many words that need more than one line of this column");
    list.Find("Title")->SetActive(false);
    list.Find("Button")->SiblingIndex(0);
    engine.Step(0.02f);
    EXPECT_GE(heightOf("Body"), 2 * line);
    EXPECT_FLOAT_EQ(RectTransform::Of(list).Size().y, heightOf("Body") + 60);
    EXPECT_EQ(PlaceOf(*list.Find("Button")), "175 1030 50 50");

    list.Find("Button")->Destroy();
    engine.Step(0.02f);
    EXPECT_FLOAT_EQ(RectTransform::Of(list).Size().y, heightOf("Body"));
}

// `widest` limits the text to 300, and the padding of 20 on both sides makes that 340 for the
// panel. Subtracting 40 from the heights leaves the bare lines, so three lines are compared with
// one.
TEST_F(CanvasTest, APanelGrowsWithItsText) {
    SceneObject& panel = Make(R"({"size": ["content", "content"], "Row": {"pad": 20},
        "/Words": {"size": ["content", "content"], "Text": {"text": "few", "widest": 300}}})");
    Vector2 few = RectTransform::Of(panel).Size();
    EXPECT_LT(few.x, 140);
    panel.Find("Words")->Get<Text>()->Value("so many words that they need more than one line");
    engine.Step(0.02f);
    Vector2 many = RectTransform::Of(panel).Size();
    EXPECT_LE(many.x, 340);
    EXPECT_NEAR(many.y - 40, 3 * (few.y - 40), 1);
    panel.Find("Words")->Get<Text>()->Value("as many words as fit, and one");
    engine.Step(0.02f);
    // After a line break the panel takes the width of the longest line rather than the full limit
    // of 340.
    EXPECT_LT(RectTransform::Of(panel).Size().x, 290) << "the last word is alone in its line";
    panel.Find("Words")->Get<Text>()->Value("7");
    engine.Step(0.02f);
    EXPECT_LT(RectTransform::Of(panel).Size().x, few.x);
}

// No layout or step follows the changes here, so the getters must give current values on their
// own. `LocalPosition` counts from the parent's pivot, here its centre, and `AnchoredPosition`
// from the anchor. When the window grows to 800, the top left anchor moves to (-400, 200), and the
// kept distance of (300, -200) gives (-100, 0).
TEST_F(CanvasTest, MovingATransformMovesItsElement) {
    SceneObject& window =
        Make(R"({"size": [600, 400], "/Knob": {"size": 100, "anchor": "top left"}, "/Other": {"size": [60, 40]}})");
    RectTransform& knob = RectTransform::Of(*window.Find("Knob"));
    EXPECT_EQ(knob.GetTransform().LocalPosition(), (Vector3{-300, 200, 0}));
    knob.GetTransform().LocalPosition({0, 0, 0});
    EXPECT_EQ(knob.AnchoredPosition(), (Vector2{300, -200}));
    RectTransform::Of(window).Size({800, 400});
    EXPECT_EQ(knob.GetTransform().LocalPosition(), (Vector3{-100, 0, 0}));

    // With a new parent, the knob keeps either its place on the screen or its place in the parent.
    std::string before = PlaceOf(knob.GetObject());
    knob.GetObject().Parent(window.Find("Other"));
    EXPECT_EQ(PlaceOf(knob.GetObject()), before);
    knob.AnchoredPosition({5, 0});
    // `false` keeps the anchored position instead of the place on the screen. The window's left
    // edge is at 560 and its top at 740, so the knob goes to 560 + 5 and 740 - 100.
    knob.GetObject().Parent(&window, false);
    EXPECT_EQ(PlaceOf(knob.GetObject()), "565 640 100 100");
}

TEST_F(CanvasTest, ScreenPointsConvertToElementPointsAndBack) {
    Screen(960, 540);
    SceneObject& element =
        Make(R"({"size": 100, "anchor": "bottom left", "pivot": [0, 0], "at": [100, 0], "turn": 90})");
    RectTransform& rectangle = RectTransform::Of(element);
    // The scale is 0.5, so pixel (40, 10) is (80, 20) in units, or (-20, 20) from the pivot at
    // (100, 0). Turning that back by 90 degrees gives (20, 20). Pixel (60, 10) would give (20,
    // -20), which is outside.
    auto local = rectangle.FromScreen({40, 10});
    ASSERT_TRUE(local);
    EXPECT_NEAR(local->x, 20, 1e-3f);
    EXPECT_NEAR(local->y, 20, 1e-3f);
    EXPECT_NEAR(rectangle.ToScreen(*local).x, 40, 1e-3f);
    EXPECT_TRUE(rectangle.ContainsScreen({40, 10}));
    EXPECT_FALSE(rectangle.ContainsScreen({60, 10}));
    // With a scale of zero the conversion cannot be inverted, so the result is empty.
    element.GetTransform().LocalScale({});
    EXPECT_FALSE(rectangle.FromScreen({40, 10}));
}

TEST_F(CanvasTest, AListScrollsToARow) {
    SceneObject& window = Make(R"({"/List": {"size": [100, 100], "ScrollList": {}, "/Rows": {"Column": {}, "/Row": [
        {"size": 60}, {"size": 60}, {"size": 60}, {"size": 60}]}}})");
    auto& list = *window.Find("List")->Get<ScrollList>();
    auto& rows = window.Find("List/Rows")->Children();
    // The order matters, since each scroll starts from the offset before it. Row 2 ends at 180,
    // and the list shows 100, so 80 is enough. Row 1 begins at 60, above the visible part, and
    // moves to the upper edge.
    for (auto [row, offset] : {std::pair{2, 80.f}, {1, 60.f}, {3, 140.f}, {0, 0.f}}) { // no further than needed
        list.BringIntoSight(RectTransform::Of(*rows[static_cast<size_t>(row)]));
        engine.canvases.Layout();
        EXPECT_EQ(list.Offset(), offset) << row;
    }
}

TEST_F(CanvasTest, ATouchHitsTheTopmostElementThatAcceptsTouches) {
    SceneObject& window = Make(R"({
        "/Back": {"Image": {}},
        "/Group": {"CanvasGroup": {}, "/Front": {"size": 100, "Image": {}}},
        "/Label": {"size": 400, "Text": {"text": "X"}},
        "/List": {"size": [100, 100], "anchor": "bottom left", "ScrollList": {}, "/Rows": {"size": 300, "Image": {}}}})");
    auto hit = [&](Vector2 at) {
        SceneObject* object = engine.canvases.HitTest(at);
        return object ? object->Name() : "";
    };
    EXPECT_EQ(hit({960, 540}), "Front"); // texts let touches through
    EXPECT_EQ(hit({1100, 540}), "Back");
    EXPECT_EQ(hit({50, 50}), "Rows");
    EXPECT_EQ(hit({50, 150}), "Back"); // rows outside the list cannot be touched
    window.Find("Group")->Get<CanvasGroup>()->BlocksInput(false);
    EXPECT_EQ(hit({960, 540}), "Back");
    window.Find("Group")->Get<CanvasGroup>()->BlocksInput(true);
    // Behind the list but in front of the group and the label, so the centre now belongs to
    // "Back".
    window.Find("Back")->SiblingIndex(2);
    EXPECT_EQ(hit({960, 540}), "Back");
    window.Find("Back")->SetActive(false);
    EXPECT_EQ(hit({960, 540}), "Front");
    window.Find("Group/Front")->Destroy();
    EXPECT_EQ(hit({960, 540}), "");

    SceneObject& above = engine.scenes.Create("Above");
    above.Add<Canvas>().Order(1);
    above.AddChild("Veil").Add<Image>();
    // Added to the first canvas after the veil, but the canvas order counts more than the age of
    // an element.
    Make(R"({"Image": {}})");
    EXPECT_EQ(hit({960, 540}), "Veil");
}

// Accepts the listed objects; with an empty list nothing on the canvas can be touched.
struct OnlyThese final : Component, ITouchFilter {
    std::set<int64_t> ids;
    bool CanTouch(const SceneObject& element) const override { return ids.contains(element.InstanceId()); }
};

TEST_F(CanvasTest, AFilterDecidesWhichElementsCanBeTouched) {
    SceneObject& window = Make(R"({"/Back": {"Image": {}}, "/Front": {"Image": {}}})");
    canvas.Add<OnlyThese>();
    EXPECT_FALSE(engine.canvases.HitTest({5, 5}));
    canvas.Get<OnlyThese>()->ids = {window.Find("Back")->InstanceId()};
    // "Front" is on top but refused, so the touch goes on to the element behind it.
    EXPECT_EQ(engine.canvases.HitTest({5, 5}), window.Find("Back"));
}

// Values are compared after they are adjusted, and a repeated value stays silent. Switching b on
// switches a off first, which is why "-a" comes before "+b".
TEST_F(CanvasTest, ControlsReportAValueOnlyWhenItChanges) {
    SceneObject& window = Make(R"({
        "ToggleGroup": {}, "/A": {"Toggle": {"on": true, "mark": "Mark"}, "/Mark": {}}, "/B": {"Toggle": {}},
        "/Amount": {"Slider": {"min": 1, "max": 10, "value": 3, "whole": true, "fill": "Fill"}, "/Fill": {}}})");
    std::string heard;
    Toggle &a = *window.Find("A")->Get<Toggle>(), &b = *window.Find("B")->Get<Toggle>();
    Slider& slider = *window.Find("Amount")->Get<Slider>();
    Subscriptions subscriptions;
    subscriptions += a.onChange.Add([&](bool on) { heard += on ? "+a " : "-a "; });
    subscriptions += b.onChange.Add([&](bool on) { heard += on ? "+b " : "-b "; });
    subscriptions += slider.onChange.Add([&](float value) { heard += Format("{0} ", value); });

    a.IsOn(true);
    a.IsOn(false); // one of a group stays on
    b.IsOn(true);
    b.IsOn(true);
    EXPECT_EQ(heard, "-a +b ");
    EXPECT_FALSE(a.GetObject().Find("Mark")->ActiveSelf());

    heard.clear();
    // From 3, the value 3.2 rounds to 3 and is not reported. 25 is limited to 10, 99 gives 10
    // again, and a value that is not a number becomes the minimum of 1.
    for (float value : {3.f, 3.2f, 4.f, 25.f, 99.f, std::nanf("")}) slider.Value(value);
    EXPECT_EQ(heard, "4 10 1 ");
    slider.Value(4);
    // The fill covers the share of the range, not of the maximum: (4 - 1) / (10 - 1) = 1/3 of
    // 1920.
    EXPECT_EQ(PlaceOf(*slider.GetObject().Find("Fill")), "0 0 640 1080");
}

} // namespace
