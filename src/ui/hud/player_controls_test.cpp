// Touches the controls of the HUD, without a match.

#include "engine/canvas/canvas_fixture.h"
#include "engine/container/named_services.h"
#include "engine/ecs/events.h"
#include "engine/windows/bind_ui.h"
#include "interaction/interact_parameters.h"
#include "items/fake_titles.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/input.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "ui/hud/desk_controls.h"
#include "ui/hud/interact_info_views.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/markers.h"
#include "ui/hud/stick.h"
#include "ui/hud/touchpad.h"

namespace {

/// Uses the shipped layouts, on a screen where one unit is one pixel.
struct PlayerControls : testing::Test {
    InputContext input; // contexts outlive the scene
    GameContext game;
    ContainerItemContext items;
    MarkerContext markers;
    Engine engine;
    SceneObject& canvas = engine.scenes.Create("Canvas");
    std::shared_ptr<Container> container = std::make_shared<Container>("test");

    PlayerControls() {
        ScreenInfo screen = engine.device.Screen();
        screen.width = 1920;
        screen.height = 1080;
        engine.device.Screen(screen);
        canvas.Add<Canvas>();
        container->Bind<Scenes>().FromInstance(engine.scenes);
        container->Bind<InputContext>().FromInstance(input);
        container->Bind<GameContext>().FromInstance(game);
    }
    // Called after the views and services of a test have been bound. The extra step lets the first
    // frame pass before anything is touched.
    void Start() {
        container->Start(engine.clock, engine.loop);
        engine.Step(0.02f);
    }
    // Each phase gets a frame of its own, so a press and its release never fall into the same
    // frame. The finger number keeps simultaneous touches apart.
    void Touch(ETouchPhase phase, Vector2 at, int finger = 0) {
        engine.input.Touch(finger, phase, at);
        engine.Step(0.02f);
    }
};

TEST_F(PlayerControls, TheStickFollowsTheFingerUpToItsRim) {
    BindUiView<MoveViewController, MoveView>(*container, "ui/MoveView", &canvas);
    Start();
    auto& controller = container->Resolve<MoveViewController>();
    auto& view = container->Resolve<MoveView>();
    view.Show();
    engine.Step(0.02f);
    Transform& base = view.Stick().Touch();
    // Taken before the first touch, because the base leaves this place as soon as a finger lands.
    Vector3 rest = base.LocalPosition();
    float radius = 110;

    // The base moves under the finger, so the movements below are measured from (300, 300) and not
    // from where the stick rests.
    Touch(ETouchPhase::Down, {300, 300});
    EXPECT_NEAR(base.Position().x, 300, 0.1f);
    struct {
        Vector2 moved, value;
    } cases[] = {{{0, radius}, {0, 1}}, {{4 * radius, 0}, {1, 0}}, {{0.3f * radius, 0.4f * radius}, {0.3f, 0.4f}}};
    for (auto& c : cases) {
        Touch(ETouchPhase::Move, Vector2{300, 300} + c.moved);
        EXPECT_NEAR(Distance(controller.Velocity(), c.value), 0, 1e-3f);
    }

    Vector2 way = controller.Velocity(); // a second touch beside the first changes nothing
    Touch(ETouchPhase::Down, {200, 350}, 1);
    Touch(ETouchPhase::Move, {150, 350}, 1);
    EXPECT_EQ(controller.Velocity(), way);
    Touch(ETouchPhase::Up, {150, 350}, 1);
    EXPECT_EQ(controller.Velocity(), way);

    Touch(ETouchPhase::Up, {300, 300});
    // The velocity drops to zero in the same frame, although the base needs up to 0.3 s to return.
    // The player must not walk on while it glides.
    EXPECT_EQ(controller.Velocity(), Vector2());
    EXPECT_GT(Distance(base.LocalPosition(), rest), 1); // it glides back
    engine.Step(0.3f);
    engine.Step(0.02f);
    EXPECT_NEAR(Distance(base.LocalPosition(), rest), 0, 0.01f);

    Touch(ETouchPhase::Down, {300, 300}); // the thumb lifts while a palm drifts beside it
    Touch(ETouchPhase::Move, {300, 300 + radius});
    Touch(ETouchPhase::Down, {200, 350}, 1);
    Touch(ETouchPhase::Move, {240, 350}, 1);
    // The palm is still down when the thumb lifts. The stick must not pass to it, so its later
    // movement from 240 to 241 gives no velocity.
    Touch(ETouchPhase::Up, {300, 300 + radius});
    engine.Step(0.3f);
    Touch(ETouchPhase::Move, {241, 350}, 1);
    EXPECT_EQ(controller.Velocity(), Vector2());
    Touch(ETouchPhase::Up, {241, 350}, 1);

    Touch(ETouchPhase::Down, {200, 350}, 1); // a palm on the screen, which moves a little
    Touch(ETouchPhase::Move, {240, 350}, 1);
    // Here the palm came first and has already moved by 40. The thumb that lands later still gets
    // the stick, and lifting the palm must not stop the walk.
    Touch(ETouchPhase::Down, {300, 300});
    Touch(ETouchPhase::Move, {300, 300 + radius});
    Touch(ETouchPhase::Up, {240, 350}, 1);
    EXPECT_NEAR(Distance(controller.Velocity(), {0, 1}), 0, 1e-3f);
    Touch(ETouchPhase::Up, {300, 300 + radius});

    Touch(ETouchPhase::Down, {300, 300}); // a player who walks slowly, and then puts the palm down
    // The reverse case: the thumb steers by just 33 units, a velocity of 0.3, when the palm lands.
    // A small deflection must not cost the thumb its hold on the stick.
    Touch(ETouchPhase::Move, {300, 300 + 0.3f * radius});
    Touch(ETouchPhase::Down, {200, 350}, 1);
    Touch(ETouchPhase::Move, {210, 350}, 1);
    EXPECT_NEAR(Distance(controller.Velocity(), {0, 0.3f}), 0, 1e-3f);
    Touch(ETouchPhase::Up, {300, 300 + 0.3f * radius});
    Touch(ETouchPhase::Up, {210, 350}, 1);

    Touch(ETouchPhase::Down, {300, 300});
    // The handler is exchanged while a finger is down. The new handler has not seen that finger
    // land, so it has no starting point for it and must ignore it until the next touch.
    view.Stick().SetStickHandler(std::make_unique<ForwardStickHandler>(std::make_unique<StickHandler>(rest)));
    Touch(ETouchPhase::Move, {300, 900}); // the finger landed before the handler changed
    EXPECT_EQ(controller.Velocity(), Vector2());
    Touch(ETouchPhase::Up, {300, 900});
    Touch(ETouchPhase::Down, {300, 300});
    // The forward handler lets nothing through for a backward pull: (0.8, -0.6) gives zero, not
    // even the sideways part.
    Touch(ETouchPhase::Move, Vector2{300, 300} + Vector2{0.8f, -0.6f} * radius);
    EXPECT_EQ(controller.Velocity(), Vector2());
    // For a forward pull the sideways part is dropped and the rest is kept as it is: (-0.3, 0.9)
    // gives (0, 0.9).
    Touch(ETouchPhase::Move, Vector2{300, 300} + Vector2{-0.3f, 0.9f} * radius);
    EXPECT_NEAR(Distance(controller.Velocity(), {0, 0.9f}), 0, 1e-3f);
    // The finger is still down when the view hides. Without a reset here the player would keep
    // walking with no stick to let go of.
    view.Hide();
    EXPECT_EQ(controller.Velocity(), Vector2());
}

TEST_F(PlayerControls, TheTouchpadReportsDragsAndTaps) {
    BindUiView<TouchpadViewController, TouchpadView>(*container, "ui/TouchpadView", &canvas);
    Start();
    container->Resolve<TouchpadView>().Show();
    engine.Step(0.02f);
    auto turns = input.GetGroup(InputMatcher::RotateVelocity()), taps = input.GetGroup(InputMatcher::TouchScreen());

    Touch(ETouchPhase::Down, {1200, 600});
    // A finger that slips by 3 pixels still taps. The tap is reported at the place where the
    // finger lifts, 1203, and not where it landed.
    Touch(ETouchPhase::Move, {1203, 600});
    Touch(ETouchPhase::Up, {1203, 600});
    ASSERT_EQ(taps.Count(), 1);
    EXPECT_EQ(taps.GetSingleEntity()->touchScreen().TouchPosition, (Vector2{1203, 600}));

    // No system consumes the input entities in this fixture, so those of the earlier touches have
    // to be removed before counting again.
    input.Reset();
    Touch(ETouchPhase::Down, {1200, 600});
    Touch(ETouchPhase::Move, {1200, 640});
    Touch(ETouchPhase::Up, {1200, 640});
    EXPECT_EQ(taps.Count(), 0);
    // The vertical direction is reversed: a finger that moves up by 40 turns the view by -40.
    EXPECT_EQ(turns.GetSingleEntity()->rotateVelocity(), (Vector2{0, -40}));

    Touch(ETouchPhase::Down, {1200, 600});
    Touch(ETouchPhase::Move, {1200, 640});
    // The finger returns to its starting point, so comparing the start with the end would take it
    // for a tap. What it did in between has to count. The short touch of the second finger is
    // still a tap of its own.
    Touch(ETouchPhase::Move, {1200, 600});
    Touch(ETouchPhase::Down, {1400, 600}, 1);
    Touch(ETouchPhase::Up, {1400, 600}, 1);
    EXPECT_EQ(taps.Count(), 1);
    Touch(ETouchPhase::Up, {1200, 600});
    EXPECT_EQ(taps.Count(), 1) << "the finger that turned the view has also tapped";

    input.Reset();
    Touch(ETouchPhase::Down, {1200, 600});
    engine.input.LetGo(); // as during a phone call
    engine.Step(0.02f);
    // A new finger goes down after the interruption, and this time the view hides before it lifts.
    // Neither the touch that was let go nor this one may leave a tap behind.
    Touch(ETouchPhase::Down, {1200, 600});
    container->Resolve<TouchpadView>().Hide(); // behind a window
    engine.Step(0.02f);
    Touch(ETouchPhase::Up, {1200, 600});
    EXPECT_EQ(taps.Count(), 0) << "a finger that was there before the window opened has tapped";
}

TEST_F(PlayerControls, ADragThatStartsOnAMarkerTurnsTheView) {
    BindUiView<TouchpadViewController, TouchpadView>(*container, "ui/TouchpadView", &canvas);
    BindUiView<MarkerViewController, MarkerView>(*container, "ui/MarkerView", &canvas);
    Start();
    container->Resolve<TouchpadView>().Show();
    container->Resolve<MarkerView>().Show();
    MarkerEntity& marker = markers.CreateEntity();
    marker.isActive(true);
    marker.isVisible(true);
    auto& view = container->Resolve<IMarkerViewController>().CreateMarker(EMarkerType::Quest);
    // The marker entity is active and visible before it is linked, and the step of a whole second
    // gives the view time to appear before it is touched.
    view.Link(static_cast<Entity&>(marker), markers);
    engine.Step(1);
    auto turns = input.GetGroup(InputMatcher::RotateVelocity());
    // The centre of the 1920 by 1080 screen, where the marker lies above the touchpad.
    Vector2 middle{960, 540};
    Touch(ETouchPhase::Down, middle);
    // A movement of 80 pixels makes this a drag. It must reach the touchpad through the marker and
    // must not press the marker as well; the touch without movement below does press it.
    Touch(ETouchPhase::Move, middle + Vector2{80, 0});
    Touch(ETouchPhase::Up, middle + Vector2{80, 0});
    EXPECT_EQ(turns.Count(), 1);
    EXPECT_FALSE(marker.isPressed());
    Touch(ETouchPhase::Down, middle);
    Touch(ETouchPhase::Up, middle);
    EXPECT_TRUE(marker.isPressed());
}

// Builds the shipped interaction view with its processors and tables, but without the systems that
// find things to interact with. Tests hand the interaction info to the parts of the view
// themselves and read what these show.
struct InteractViews : PlayerControls {
    FakeTitles titles;
    GameEntity &info = game.CreateEntity(), &player = game.CreateEntity();
    InteractView* view = nullptr;

    InteractViews() {
        player.isPlayer(true);
        container->Bind<Resources>().FromInstance(engine.resources);
        container->Bind<ContainerItemContext>().FromInstance(items);
        container->Bind<IObjectLocalizer>().FromInstance(titles);
        Tables::Bind<IInteractingIconBase>(*container);
        Tables::Bind<IIconsDatabase>(*container);
        // The processors are bound by name, and this has to be done before the view is created,
        // since its parts take what they need from the container.
        for (auto processor : {"LootProcessor", "ResourceProcessor", "DoorProcessor", "DropContainerProcessor",
                               "LadderProcessor", "UsableProcessor", "LootOrResourceProcessor", "DoorTextProcessor"})
            BindService(*container, processor).AsTransient();
        Start();
        view = container->InstantiateTemplate("ui/InteractView", {.parent = &canvas}).Get<InteractView>();
        view->interactLinkableButton->Link(info);
        view->InteractObjectText->Link(info);
        engine.Step(0.02f);
    }
    /// "Open* Door": the button's text, * if it can be pressed, and the name.
    std::string Look(const std::optional<InteractInfo>& at) {
        // The button and the name are separate listeners, so both are told, as one change of the
        // info concerns both.
        view->interactLinkableButton->OnInteractInfo(info, at);
        view->InteractObjectText->OnInteractInfo(info, at);
        return Shown();
    }
    std::string Shown() const {
        auto& button = *view->interactLinkableButton;
        // "-" means that the label is hidden, while an empty string means that it is visible
        // without text. A chest that is being searched gives the latter.
        std::string shown = button.ShadowTextInteract->ActiveSelf() ? button.TextInteract->Value() : "-";
        if (button.ButtonInteract->GetObject().ActiveSelf()) shown += "*";
        if (view->InteractObjectText->ShadowText->ActiveSelf()) shown += " " + view->InteractObjectText->Text->Value();
        return shown;
    }
};

TEST_F(InteractViews, TheButtonNamesItsAction) {
    Uid thing{7};
    auto door = [&](bool locked, bool opened) {
        return InteractInfo{InteractType::Door, std::make_shared<DoorInteractParameters>(thing, locked, opened)};
    };
    auto tree = [&](bool tool) {
        return InteractInfo{
            InteractType::Resource,
            std::make_shared<ResourceInteractParameters>(thing, EObjectType::Tree, EObjectType::Axe, 1.f), tool};
    };
    auto chest = [&](bool searching, bool searched, bool empty = false) {
        return InteractInfo{InteractType::DropContainer,
                            std::make_shared<DropContainerInteractParameters>(thing, searching, searched, empty)};
    };
    // The rows run one after another on the same view, so each also checks that nothing remains of
    // the row before. An empty info in between must hide the button and the name. A tree has no
    // star, with or without the tool, as it is not harvested with this button.
    struct {
        std::optional<InteractInfo> at;
        const char* shown;
    } cases[] = {
        {door(false, false), "Open* Door"},
        {door(false, true), "Close* Door"},
        {door(true, false), "Unlock* Door"},
        {std::nullopt, "-"},
        {tree(true), "Harvest Tree"},
        {std::nullopt, "-"},
        {tree(false), "No Tool Tree"},
        {InteractInfo{InteractType::Loot, std::make_shared<LootInteractParameters>(thing, EObjectType::Wood)},
         "Collect* Wood"},
        {chest(false, false), "Inspect*"},
        {chest(true, false), ""},
        {chest(false, true), "Open*"},
        {chest(false, true, true), "Empty"},
        {InteractInfo{InteractType::Usable, std::make_shared<UsableInteractParameters>(thing)}, "Use*"},
        {InteractInfo{InteractType::Usable, std::make_shared<UsableInteractParameters>(thing, true)}, "Stop*"}};
    for (auto& c : cases) EXPECT_EQ(Look(c.at), c.shown);
}

/// With the mouse, the name is beside the crosshair.
TEST_F(InteractViews, ALongNameDoesNotCoverTheCrosshair) {
    constexpr float Middle = 960, Crosshair = 46;
    InteractLinkableText& name = *view->InteractObjectText;
    name.GetObject().Get<DeskLook>()->Show(true);
    name.ShadowText->SetActive(true);
    name.Text->Value("Small child on the bridge");
    // The text is laid out during a step, so its written area is measured afterwards.
    engine.Step(0.02f);
    Rect written = name.Text->Written();
    // The left edge of the letters themselves is compared, not that of the text box, which may be
    // wider. It must lie to the right of 960 + 46 = 1006.
    EXPECT_GT(name.Text->Rectangle().ToScreen({written.x, written.y}).x, Middle + Crosshair);
}

TEST_F(InteractViews, TheLabelOfALadderChangesWhileClimbing) {
    Uid thing{7};
    EXPECT_EQ(Look(InteractInfo{InteractType::Ladder, std::make_shared<UsableInteractParameters>(thing)}), "Climb*");
    player.AddOnLadder(thing);
    // No event system runs here, so the test calls the listeners after it has changed the
    // component.
    EachListener<IOnLadderListener>(player, GameComponentsLookup::OnLadderListener,
                                    [&](auto& listener) { listener.OnOnLadder(player, thing); });
    EXPECT_EQ(Shown(), "Drop*");
    EXPECT_TRUE(view->interactLinkableButton->HowToClimb->ActiveSelf());
    // The player looks at a door while still on the ladder. After the climb the button must show
    // this latest info and not return to the label of the ladder.
    Look(InteractInfo{InteractType::Door, std::make_shared<DoorInteractParameters>(thing, false, false)});
    EachListener<IOnLadderRemovedListener>(player, GameComponentsLookup::OnLadderRemovedListener,
                                           [&](auto& listener) { listener.OnOnLadderRemoved(player); });
    EXPECT_EQ(Shown(), "Open* Door");
    EXPECT_FALSE(view->interactLinkableButton->HowToClimb->ActiveSelf());
}

TEST_F(InteractViews, TheAttackButtonShowsTheWeapon) {
    AttackLinkableButton& button = *view->attackLinkableButton;
    button.Link(info);
    EXPECT_FALSE(button.ImageIcon->GetObject().ActiveSelf());
    button.OnWeaponInteractInfo(
        info, InteractInfo{InteractType::Weapon, std::make_shared<WeaponInteractParameters>(
                                                     1.f, EObjectType::Axe, 0.25f, EWeaponAttackType::Melee)});
    EXPECT_TRUE(button.ImageIcon->GetObject().ActiveSelf());
    // The sprite has the name of the object type, which shows that the icon was looked up for this
    // very weapon.
    EXPECT_EQ(button.ImageIcon->Sprite()->Name(), "Axe");
    EXPECT_EQ(button.ImageFillDurability->Amount(), 0.25f);
    EXPECT_EQ(button.ImageFillReload->Amount(), 1);
    // With no weapon, the reload ring must be emptied and the durability hidden. Otherwise the
    // values of the last weapon would remain on the button.
    button.OnWeaponInteractInfo(info, std::nullopt);
    EXPECT_EQ(button.ImageFillReload->Amount(), 0);
    EXPECT_FALSE(button.DurabilityElements->ActiveSelf());
}

TEST_F(InteractViews, TheAttackButtonShowsTheToolForAResource) {
    // `look` calls the listeners of the entity that holds the interaction info, so this entity
    // must exist before the button is linked.
    game.ReplaceInteractInfo({});
    AttackLinkableButton& button = *view->attackLinkableButton;
    button.Link(info);
    auto look = [&](const std::optional<InteractInfo>& at) {
        GameEntity& focus = *game.interactInfoEntity();
        EachListener<IInteractInfoListener>(focus, GameComponentsLookup::InteractInfoListener,
                                            [&](auto& listener) { listener.OnInteractInfo(focus, at); });
        return button.ImageIcon->GetObject().ActiveSelf() ? button.ImageIcon->Sprite()->Name() : "";
    };
    auto rock =
        std::make_shared<ResourceInteractParameters>(Uid{7}, EObjectType::StoneBoulder, EObjectType::Hammer, 0.5f);
    EXPECT_EQ(look(InteractInfo{InteractType::Resource, rock}), "Hammer");
    EXPECT_EQ(button.ImageFillDurability->Amount(), 0.5f);
    EXPECT_EQ(look(InteractInfo{InteractType::Resource, rock, false}), "") << "the player does not have this tool";
    // The tool appears again after it was missing, which shows that hiding the icon does not lose
    // it for good.
    EXPECT_EQ(look(InteractInfo{InteractType::Resource, rock}), "Hammer");
    EXPECT_EQ(look(std::nullopt), "");
}

TEST_F(InteractViews, TheStealthButtonReactsOnlyWhileAvailable) {
    StealthButtonView& button = *view->ButtonStealth;
    int presses = 0;
    auto pressed = button.SubscribeOnPressed([&] { presses++; });
    SceneObject& outline = *button.GetObject().Find("Outline");
    PointerEvent event;
    button.SetAvailable(false);
    // The pressed state is set while the button is unavailable. It must not light the outline, and
    // a touch must not reach the subscriber.
    button.SetPressed(true);
    SendPointer(button.GetButton().GetObject(), EPointerEvent::Down, event);
    EXPECT_EQ(presses, 0);
    EXPECT_FALSE(outline.ActiveSelf());
    button.SetAvailable(true);
    SendPointer(button.GetButton().GetObject(), EPointerEvent::Down, event);
    EXPECT_EQ(presses, 1);
    EXPECT_TRUE(outline.ActiveSelf());
}

TEST_F(InteractViews, TheCrosshairShrinksOnATarget) {
    WeaponCrosshairHandler handler(game);
    InteractLinkableCrosshair& crosshair = *view->InteractCrosshair;
    handler.Initialize(crosshair);
    auto after = [&](float seconds) {
        // Runs in steps of 0.05 s. The margin of 0.001 s keeps rounding errors in the clock from
        // adding one step too many.
        for (float end = engine.clock.Time() + seconds; engine.clock.Time() < end - 0.001f;) engine.Step(0.05f);
        return crosshair.Aim();
    };
    EXPECT_NEAR(after(2.05f), 0.6f, 0.05f);
    handler.OnTarget(player, Uid{7});
    after(1);
    // The target changes after 1 s, and the aim is read 1.05 s later, 2.05 s after the first
    // target. If the change restarted the animation, the aim would be only about halfway to 1.
    handler.OnTarget(player, Uid{8}); // the animation does not start again
    EXPECT_NEAR(after(1.05f), 1, 0.05f);
    handler.OnShoot();
    // A shot disturbs the aim for a short time: 0.2 s later it has gone from 1 to about 0.8.
    EXPECT_NEAR(after(0.2f), 0.8f, 0.03f);
    handler.OnTargetRemoved(player);
    EXPECT_NEAR(after(2.05f), 0.2f, 0.05f);
    handler.OnHit();
    // The comma first lets the time pass, drops the returned aim, and then reads the transparency
    // of the hit indicator. It is nearly opaque after 0.2 s and gone after another 0.4 s.
    EXPECT_NEAR((after(0.2f), crosshair.HitIndicatorGroup().Alpha()), 1, 0.2f);
    after(0.4f);
    EXPECT_EQ(crosshair.HitIndicatorGroup().Alpha(), 0);
}

} // namespace
