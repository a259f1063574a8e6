/*
 * Runs the marker layer in a real engine with a canvas and a container, and checks what ends up on
 * the screen. The fixture binds and shows the layer, and Link takes a view from the controller and
 * ties it to an entity. Several tests then set a value on the entity and call the view's listener
 * method themselves, so that the result can be checked without waiting for the event. Time passes
 * just through engine.Step.
 */
#include "ui/hud/markers.h"

#include "engine/canvas/controls.h"
#include "engine/engine.h"
#include "engine/windows/bind_ui.h"
#include "model/components/standard.h"

#include <gtest/gtest.h>

namespace {

struct MarkerViewsTest : testing::Test {
    MarkerContext context; // outlives the scene
    // Members are destroyed in reverse order, so the engine outlives the container, which holds a
    // reference to its scenes.
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
    MarkerView* layer;
    IMarkerViewController* controller;

    MarkerViewsTest() {
        SceneObject& canvas = engine.scenes.Create("Canvas");
        canvas.Add<Canvas>();
        container->Bind<Scenes>().FromInstance(engine.scenes);
        // The view must be bound before Start and can be resolved after it.
        BindUiView<MarkerViewController, MarkerView>(*container, "ui/MarkerView", &canvas);
        container->Start(engine.clock, engine.loop);
        layer = &container->Resolve<MarkerView>();
        layer->Show();
        controller = &container->Resolve<IMarkerViewController>();
        engine.Step(0.1f);
    }
    template <class TView>
    TView& Link(MarkerEntity& marker, EMarkerType type) {
        // The cast to a reference throws if the controller hands out a view of another type, which
        // fails the test.
        auto& view = dynamic_cast<TView&>(controller->CreateMarker(type));
        view.Link(static_cast<Entity&>(marker), context);
        return view;
    }
    static std::string TextOf(const Component& view) {
        // Texts on inactive objects are not found, so a hidden distance gives an empty string even
        // though its old value is still set.
        auto texts = view.GetObject().GetAllInChildren<Text>();
        return texts.empty() ? "" : texts.front()->Value();
    }
};

TEST_F(MarkerViewsTest, MarkerPositionsStartAtTheMiddleOfTheScreen) {
    EXPECT_EQ(layer->CenterPosition(), Vector2());
    EXPECT_EQ(layer->HideOutEllipse(), Ellipse(0, 0, 1920, 1080));
    EXPECT_LT(layer->VisibilityEllipse().width, 1920);
}

TEST_F(MarkerViewsTest, TheLayerFindsTheTextsOnTheScreen) {
    SceneObject& panel = layer->GetObject().Parent()->AddChild("Panel");
    RectTransform::Of(panel).Size({400, 100});
    // The panel now covers x from 300 to 700 and y from 150 to 250: (310, 160) is just inside its
    // corner and (290, 200) just outside.
    RectTransform::Of(panel).AnchoredPosition({500, 200});
    panel.Add<Image>();
    SceneObject& line = panel.AddChild("Line");
    RectTransform::Of(line).Size({400, 100});
    auto& text = line.Add<Text>();
    auto isWritten = [&](Vector2 at) {
        // One step lets the layer take in the changes made since the last question.
        engine.Step(0.1f);
        return std::ranges::any_of(layer->Texts(), [&](const Rect& place) { return place.Contains(at); });
    };
    // A panel whose text is empty does not count.
    EXPECT_FALSE(isWritten({500, 200}));
    text.Value("Wave 2");
    EXPECT_TRUE(isWritten({500, 200}));
    EXPECT_TRUE(isWritten({310, 160})) << "the panel behind the text is missing";
    EXPECT_FALSE(isWritten({290, 200}));
    panel.Get<Image>()->Color({0, 0, 0, 0});
    EXPECT_FALSE(isWritten({310, 160}));
    panel.Add<Button>();
    EXPECT_TRUE(isWritten({310, 160})) << "the invisible button is missing";
    // Alpha 0 on the group hides the panel with everything in it, the button included.
    panel.Add<CanvasGroup>().Alpha(0);
    EXPECT_FALSE(isWritten({500, 200}));

    SceneObject& stick = layer->GetObject().Parent()->AddChild("Stick");
    RectTransform::Of(stick).Size({200, 200});
    // The object reaches 100 to each side of the middle, so (50, 50) lies inside it, but a bare
    // rectangle does not count.
    EXPECT_FALSE(isWritten({50, 50}));
    stick.Add<KeptFree>();
    EXPECT_TRUE(isWritten({50, 50}));
}

TEST_F(MarkerViewsTest, AQuestMarkerShowsTheDistanceOrTheWay) {
    MarkerEntity& marker = context.CreateEntity();
    marker.isActive(true);
    marker.isVisible(true);
    auto& view = Link<QuestLinkableItemMarkerView>(marker, EMarkerType::Quest);
    SceneObject& arrow = *view.GetObject().Find("Root/Pointer");
    struct {
        float distance;
        Vector2 direction;
        const char* text;
        // The expected z angle of the arrow, or -1 if it must be hidden. A turn of -90 is read
        // back as 270.
        float turn;
    } cases[] = {{0.5f, {0, -1}, "0 m", -1},
                 {1.5f, {0, -1}, "2 m", -1},
                 {7, {1, 0}, "", 90},
                 {7, {-1, 0}, "", 270},
                 {7, {0, 1}, "", 180}};
    for (auto& c : cases) {
        // Needed besides OnDirection, because OnDistance reads the direction from the entity.
        marker.ReplaceDirection(c.direction);
        view.OnDirection(marker, c.direction);
        view.OnDistance(marker, c.distance);
        EXPECT_EQ(TextOf(view), c.text);
        EXPECT_EQ(arrow.ActiveInHierarchy(), c.turn >= 0);
        if (c.turn >= 0) {
            EXPECT_NEAR(arrow.GetTransform().LocalEulerAngles().z, c.turn, 0.01f);
        }
    }
}

TEST_F(MarkerViewsTest, ATapIsReportedOnceAndHiddenMarkersAreReused) {
    MarkerEntity& first = context.CreateEntity();
    first.isActive(true);
    auto& view = Link<CircleLinkableItemMarkerView>(first, EMarkerType::Circle);
    // Destroying the entity frees the view, so the next Take finds it instead of creating another.
    first.Destroy();
    EXPECT_FALSE(view.IsActiveSelf());

    MarkerEntity& second = context.CreateEntity();
    second.isActive(true);
    second.isVisible(true);
    EXPECT_EQ(&Link<CircleLinkableItemMarkerView>(second, EMarkerType::Circle), &view);
    engine.Step(0.1f);
    Vector2 middle = engine.scenes.FindObject("Back")->GetTransform().Rectangle()->ScreenRect().Center();
    engine.input.Touch(0, ETouchPhase::Down, middle);
    engine.Step(0.1f);
    engine.input.Touch(0, ETouchPhase::Up, middle);
    engine.Step(0.1f);
    EXPECT_TRUE(second.isPressed());
    // The view now belongs to the second marker, so a different one must come back.
    EXPECT_NE(&controller->CreateMarker(EMarkerType::Circle), &static_cast<ILinkable&>(view));
    EXPECT_THROW(controller->CreateMarker(static_cast<EMarkerType>(9)), std::out_of_range);
}

TEST_F(MarkerViewsTest, MarkersOfUsableObjectsPopUpAndFade) {
    MarkerEntity& marker = context.CreateEntity();
    marker.isActive(true);
    // Added before the link, so the icon has to come from Listen and not from an event.
    marker.AddInteractableType(EInteractableType::Container);
    auto& view = Link<InteractableMarkerLinkableItemView>(marker, EMarkerType::Interactable);
    auto& group = *view.GetObject().Get<CanvasGroup>();
    auto& icon = *view.GetObject().Find("Root/Icon");
    EXPECT_EQ(icon.Get<Image>()->Sprite()->Name(), "chest");
    EXPECT_EQ(group.Alpha(), 0);

    marker.isVisible(true);
    view.OnVisible(marker);
    view.OnHideLerp(marker, 0.5f); // has no effect while the marker appears
    // Had the value been used, the alpha would no longer be 0.
    EXPECT_EQ(group.Alpha(), 0);
    // Ten steps make one second, enough for the pop-up to finish.
    for (int i = 0; i < 10; i++) engine.Step(0.1f);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_EQ(icon.GetTransform().LocalScale(), Vector3::One());
    // Far below the range, so the values must stop at the low end.
    view.OnHideLerp(marker, -3);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_EQ(icon.GetTransform().LocalScale().x, 0.5f);
}

} // namespace
