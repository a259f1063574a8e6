// The HUD, played with fingers, keys and a mouse.

#include "scenarios/harness/scripted_play.h"

#include "engine/signals/signal_bus.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "player/motion.h"
#include "scenarios/harness/doubles.h"
#include "ui/hud/interact_info_views.h"

namespace {

// Plays a match through synthetic touches, keys and mouse events and checks how the player, the
// view and the windows answer. Every test calls StartMatch before it looks at the HUD, since the
// helpers dereference the player entity and the scene objects without a check. Input goes in
// through the touch and key helpers or straight into the engine's input object. It takes effect as
// frames run, so raw events are followed by Frames or Pause before a result is read. Results come
// from the shared contexts (position, camera rotation) and from named objects in the loaded
// scenes.
class HudScenario : public UiTest {
protected:
    // Both are names for FindObject. The stick also serves as the sign that the HUD has been
    // loaded.
    static constexpr auto Stick = "[MoveView] - Stick", Interact = "[InteractView] Button - Interact";

    /// Turns off offers and requests for a review.
    void SubstituteResources() override {
        ResourceSubstitute::AddSubstitute<IStartOffersService>(std::make_shared<Mock::StartOffersService>());
        ResourceSubstitute::AddSubstitute<IAppReviewService>(std::make_shared<Mock::AppReviewService>());
    }
    // Waits in stages: for the stick, for the end of loading, then for a player entity with a
    // position. PlayerPosition reads both without asking, so the last wait is its precondition.
    void StartMatch() {
        Game().Start("TestLocation");
        WaitUntil([&] { return InScenes().FindObject(Stick); }, 30, "the HUD");
        LoadingEnds();
        WaitUntil([&] { return GameWorld().playerEntity() && GameWorld().playerEntity()->hasPosition(); }, 10,
                  "a player");
        Pause(1);
    }
    static GameContext& GameWorld() { return Contexts::sharedInstance().game(); }
    static Vector3 PlayerPosition() { return GameWorld().playerEntity()->position(); }
    // In degrees around the vertical axis. The value can wrap, so callers compare two readings
    // through std::remainder with 360.
    float CameraTurn() const { return Contexts::sharedInstance().input().rotation().EulerAngles().y; }
    // Screen position of the middle of an object, which must exist at the time of the call and
    // have a rectangle.
    Vector2 MiddleOf(const std::string& name) {
        return InScenes().FindObject(name)->GetTransform().Rectangle()->ScreenRect().Center();
    }
};

TEST_F(HudScenario, FingersMoveThePlayerAndTheView) {
    StartMatch();
    Vector3 start = PlayerPosition();
    Vector2 stick = MiddleOf(Stick);
    Touch(ETouchPhase::Down, stick);
    // The finger stays down, 200 units from the middle of the stick, for the whole second in which
    // the player has to move.
    Touch(ETouchPhase::Move, stick + Vector2{0, 200});
    Pause(1);
    EXPECT_GT(Distance(PlayerPosition(), start), 2);
    Touch(ETouchPhase::Up, stick);
    Frames(3);
    // The start is read again a few frames after the finger was lifted, so that the last step of
    // the walk does not count as movement without input.
    start = PlayerPosition();
    Pause(0.5f);
    EXPECT_LT(Distance(PlayerPosition(), start), 0.1f);

    float turn = CameraTurn();
    Stroke({{1100, 500}, {1400, 500}}, 1);
    Frames(5);
    // The remainder gives the shortest turn: from 350 to 10 degrees the difference is -340, and
    // the remainder 20.
    EXPECT_GT(std::abs(std::remainder(CameraTurn() - turn, 360)), 10);
}

/// On a phone of 6 inches, buttons for a fight must be at least 7 mm wide, and a double tap must not hit the button
/// that buys coins.
TEST_F(HudScenario, ButtonsAreWideEnoughForAThumb) {
    StartMatch();
    Engine& engine = Game().engine;
    auto placeOf = [&](const std::string& name) {
        return InScenes().FindObject(name)->GetTransform().Rectangle()->ScreenRect();
    };
    for (auto [width, height] : {std::pair{1280, 720}, {2340, 1080}}) {
        ScreenInfo screen = engine.device.Screen();
        screen.width = width;
        screen.height = height;
        // The diagonal in pixels divided by 6 inches: about 245 dpi for 1280 x 720 and 430 for
        // 2340 x 1080. So 7 mm are about 67 pixels on the first screen and 118 on the second.
        screen.dpi = std::hypot(static_cast<float>(width), static_cast<float>(height)) / 6;
        engine.device.Screen(screen);
        Touch(ETouchPhase::Down, {600, 600}); // shows the HUD for fingers
        Touch(ETouchPhase::Up, {600, 600});
        Pause(1);
        auto millimetres = [&](const std::string& name) { return placeOf(name).width / screen.dpi * 25.4f; };
        for (const char* name :
             {"[InteractView] Button - Attack", "[InteractView] - ButtonJump", "[InteractView] Button - StealthMode",
              "[InteractView] Button - TogglePerson", "[InteractView] Button - Inventory",
              "[InteractView] - ButtonCraft", "[InteractView] - ButtonInGameMenu"})
            EXPECT_GE(millimetres(name), 7) << name << " " << width;

        Vector2 fire = MiddleOf("[InteractView] Button - Attack");
        float before = CameraTurn();
        Touch(ETouchPhase::Down, fire);
        // The same finger slides from the button to the right edge without being lifted, so a
        // button that keeps the touch to itself would fail the check below.
        Touch(ETouchPhase::Move, {static_cast<float>(width), fire.y});
        Frames(5);
        EXPECT_GT(std::abs(std::remainder(CameraTurn() - before, 360)), 30)
            << "a finger on the attack button cannot turn the view";
        Touch(ETouchPhase::Up, {static_cast<float>(width), fire.y});
        Pause(1);

        // The rectangles are copied before the inventory opens, because a second tap lands where a
        // button of the HUD was, not where one is now.
        std::vector<Rect> buttons;
        for (const Button* button : InScenes().FindAll<Button>()) buttons.push_back(button->Rectangle().ScreenRect());
        PressTwice("[InteractView] Button - Inventory");
        Pause(1);
        ObjectActive("EquipmentView");
        Rect buy = placeOf("[CoinsView] - ButtonAddCoins");
        // Two rectangles are apart if one begins where the other ends or beyond it, on either
        // axis. Touching edges pass: a button from 100 to 150 and a purchase button from 150 on do
        // not overlap.
        for (const Rect& button : buttons)
            EXPECT_TRUE(buy.x >= button.x + button.width || button.x >= buy.x + buy.width ||
                        buy.y >= button.y + button.height || button.y >= buy.y + buy.height)
                << width;
        PressEscape();
    }
}

TEST_F(HudScenario, TheUseButtonOpensADoor) {
    StartMatch();
    ObjectInactive(Interact);
    PlaceNow(*GameWorld().playerEntity(), {6.3f, 0, 12.5f});
    ObjectActive(Interact);
    auto word = [&] {
        return InScenes().FindObject(Interact)->GetInParent<InteractLinkableButton>()->TextInteract->Value();
    };
    EXPECT_EQ(word(), "Open");
    Press(Interact);
    // The button may be missing for a moment while the door changes, and word() dereferences it,
    // so its existence is asked first.
    WaitUntil([&] { return InScenes().FindObject(Interact) && word() == "Close"; }, 3, "the open door");
}

TEST_F(HudScenario, KeysMoveThePlayerTurnTheViewAndOpenTheMenu) {
    Input& input = Game().engine.input;
    // Set before the match starts, so the HUD has to pick up a name that was there before it. The
    // loop near the end covers a change while the HUD is shown.
    input.Name(EKey::V, "K"); // the label of the key on this keyboard
    StartMatch();
    Vector3 start = PlayerPosition();
    input.MouseMove({640, 360}, {1, 0});
    Frames(3);
    EXPECT_TRUE(input.CursorLocked()); // locked from the start
    input.Key(EKey::W, true);
    Pause(1);
    EXPECT_GT(Distance(PlayerPosition(), start), 2);
    EXPECT_TRUE(input.CursorLocked());
    input.Key(EKey::W, false);

    float turn = CameraTurn();
    input.MouseMove({800, 500}, {300, 0});
    Frames(5);
    EXPECT_GT(std::abs(std::remainder(CameraTurn() - turn, 360)), 10);

    PressKey(EKey::Escape);
    ObjectActive("[InGameMenuView] - ButtonToMenu");
    EXPECT_FALSE(input.CursorLocked());
    PressKey(EKey::Escape);
    ObjectInactive("[InGameMenuView] - ButtonToMenu");
    Frames(3);
    EXPECT_TRUE(input.CursorLocked());

    // The window is left once with its own key and once with Escape. The description is opened by
    // a signal, without a click on an item, and one key press must close both.
    for (EKey leave : {EKey::I, EKey::Escape}) {
        PressKey(EKey::I);
        ObjectActive("EquipmentView");
        EXPECT_FALSE(input.CursorLocked());
        SceneServices().Resolve<SignalBus>().Fire(SignalShowItemInfo{{}, EObjectType::Wood, {}});
        ObjectActive("ResourceItemInfoView");
        PressKey(leave); // closes the description of the item as well
        ObjectInactive("EquipmentView");
        ObjectInactive("ResourceItemInfoView");
    }
    PressKey(EKey::I);
    ObjectActive("EquipmentView");
    PressKey(EKey::K); // changes from one window to another
    ObjectActive("BlueprintCraftStartView");
    ObjectInactive("EquipmentView");
    PressKey(EKey::K);
    ObjectInactive("BlueprintCraftStartView");
    PressKey(EKey::J);
    ObjectActive("DiaryNavigationView");
    PressKey(EKey::J);
    ObjectInactive("DiaryNavigationView");
    PressKey(EKey::P);
    ObjectActive("StoreView");
    PressKey(EKey::P);
    ObjectInactive("StoreView");
    PressKey(EKey::B);
    ObjectActive("PlacementView");
    for (int i = 0; i < 40; i++) { // each piece has other materials, and the panel is rebuilt for each of them
        // Digits alternate while the wait goes from 0 to 4 frames. As 2 and 5 have no common
        // divisor, each of the 10 combinations of key and wait comes up four times, and presses
        // meet the panel at different stages of its rebuilding.
        PressKey(i % 2 ? EKey::Digit1 : EKey::Digit2);
        Frames(i % 5);
    }
    PressKey(EKey::B);
    ObjectInactive("PlacementView");

    auto namesItsKey = [&] {
        SceneObject* cap = InScenes().FindObject("[InteractView] Button - TogglePerson")->Find("KeyCap");
        return cap && cap->ActiveInHierarchy();
    };
    WaitUntil(namesItsKey, 2, "the label of the key");
    for (const char* letter : {"K", "X"}) {
        input.Name(EKey::V, letter); // X: the player changes the keyboard layout during the match
        Pause(0.5f);
        const SceneObject& cap = *InScenes().FindObject("[InteractView] Button - TogglePerson")->Find("KeyCap");
        EXPECT_EQ(cap.GetAllInChildren<Text>().front()->Value(), letter);
    }
    Stroke({{1400, 500}}); // a touch hides the labels of keys
    WaitWhile(namesItsKey, 2, "the label of the key");
}

/// The player cannot have seen the new window yet.
TEST_F(HudScenario, AWindowIgnoresInputFromBeforeItOpened) {
    StartMatch();
    Input& input = Game().engine.input;
    // In the first two cases `other` has a window of its own, and that one must remain. In the
    // last two the window of `opens` must remain although `other` went down.
    struct {
        EKey opens, other; // `other` goes down in the frame in which `opens` is released
        const char* stays;
    } cases[] = {{EKey::Escape, EKey::I, "EquipmentView"},
                 {EKey::I, EKey::K, "BlueprintCraftStartView"},
                 {EKey::Escape, EKey::C, "InGameMenuView"},
                 {EKey::B, EKey::V, "PlacementView"}};
    for (auto& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.opens, c.other));
        input.Key(c.opens, true);
        Frames(3);
        input.Key(c.opens, false);
        // No frame runs between the release and this press, so the game sees both in the same
        // frame.
        input.Key(c.other, true);
        Frames(3);
        input.Key(c.other, false);
        Pause(1);
        ObjectActive(c.stays);
        PressEscape();
        ObjectInactive(c.stays);
        Pause(0.5f);
    }

    // Press and release each get a frame of their own, so that the game sees both states.
    auto click = [&] {
        for (bool isDown : {true, false}) {
            input.MouseButton(EMouseButton::Left, isDown);
            Frame();
        }
    };
    PressKey(EKey::I);
    // The inventory was opened just to learn where its close button is. The mouse keeps this
    // position when the window is closed again, ready for the loop.
    input.MouseMove(MiddleOf("[CloseView] Button - Close"), {1, 0});
    PressKey(EKey::I);
    Pause(0.5f);
    for (float frame : {FrameSeconds, 1 / 3.f}) { // the first frame of a window may take long
        input.Key(EKey::I, true);
        Frames(2);
        input.Key(EKey::I, false);
        Frame();
        input.MouseButton(EMouseButton::Left, true); // the mouse is free again, and above the close button
        // Step is called directly to choose the length of the frame. The click falls into the
        // first moments of the window and must be ignored; the later click() at the same place
        // closes it, which proves that the mouse was on the button.
        Game().engine.Step(frame);
        input.MouseButton(EMouseButton::Left, false);
        Pause(0.3f);
        ObjectActive("EquipmentView");
        click();
        ObjectInactive("EquipmentView");
        Pause(0.5f);
    }

    input.MouseButton(EMouseButton::Left, true); // in the game, without a window
    Frame();
    // The alert appears while the mouse button is held down. The release that follows belongs to
    // the press before it and must not dismiss the alert.
    ShowAlert(SceneServices().Resolve<SignalBus>(), "That is so.");
    Frame();
    input.MouseButton(EMouseButton::Left, false);
    Pause(1);
    ObjectActive("AlertView");
}

/// A click into the game locks the mouse again, unless the player uses it like a finger.
TEST_F(HudScenario, AClickIntoTheGameLocksTheMouseAgain) {
    StartMatch();
    Input& input = Game().engine.input;
    // Alpha of the stick's base: 0 is hidden, 1 is visible.
    auto stick = [&] { return InScenes().FindObject("[MoveView] - Stick")->Find("Base")->Get<CanvasGroup>()->Alpha(); };
    input.MouseMove({640, 360}, {1, 0});
    Frames(3);
    EXPECT_EQ(stick(), 0) << "the stick is visible although the player uses keys";

    PressKey(EKey::Tab);
    EXPECT_FALSE(input.CursorLocked());
    EXPECT_EQ(stick(), 1) << "the stick is hidden although the mouse is free";
    Stroke({{700, 500}}, Mouse);
    EXPECT_TRUE(input.CursorLocked()) << "a click into the game does not lock the mouse";

    // Tab has freed the mouse, yet closing a window locks it again. After a drag with the mouse,
    // further down, the same keys must leave it free.
    PressKey(EKey::Tab);
    PressKey(EKey::I);
    PressKey(EKey::Escape);
    EXPECT_TRUE(input.CursorLocked()) << "a closed window does not lock the mouse";

    for (EKey key : {EKey::Tab, EKey::I, EKey::K}) PressKey(key);
    Pause(0.5f);
    ObjectActive("BlueprintCraftStartView");
    PressKey(EKey::Escape);

    PressKey(EKey::Tab);
    // A drag marks the mouse as being used like a finger. From then on neither a click nor a
    // closed window locks it, until a key is pressed.
    Stroke({{700, 500}, {900, 500}}, Mouse);
    Stroke({{700, 500}}, Mouse);
    PressKey(EKey::I);
    PressKey(EKey::Escape);
    EXPECT_FALSE(input.CursorLocked()) << "the mouse is locked although it is used like a finger";
    PressKey(EKey::W);
    EXPECT_TRUE(input.CursorLocked()) << "a key does not lock the mouse";

    // The key before has put the HUD into its form for keys. The stick stays hidden while this
    // finger is down and comes back when it is lifted.
    Touch(ETouchPhase::Down, {1000, 500});
    EXPECT_EQ(stick(), 0) << "the stick is visible although the finger is elsewhere";
    Touch(ETouchPhase::Up, {1000, 500});
    Frames(3);
    EXPECT_EQ(stick(), 1);
}

} // namespace
