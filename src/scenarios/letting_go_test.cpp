// After a death or a trip, the player can move and act again, whatever was going on before.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/journey.h"

#include "engine/canvas/canvas.h"
#include "engine/windows/windows_controller.h"
#include "interaction/interact_parameters.h"
#include "items/container_service.h"
#include "model/attribute.h"
#include "model/components/interact_info.h"
#include "model/container.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "train/locomotive_service.h"
#include "ui/hud/danger_panels.h"
#include "ui/hud/interact_view.h"
#include "ui/items/player_panels.h"

namespace {

// The parameter is an index into Activities(). A test begins that activity, interrupts it by a
// death, a trip or a restart, and then checks with ExpectFree() that nothing of it is left.
class LettingGoScenario : public JourneyTest, public testing::WithParamInterface<int> {
protected:
    /// The journey starts in the test location, which has a ladder, a door and everything else that is needed.
    void SubstituteResources() override {
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
                "table": "LocationSceneBase", "startLocation": "TestLocation", "locationScenes": [
                    ["FishermanVillage", "TestLocation"], ["Station", "Station"]] })")));
    }

    // `goesOn` is checked right after `begin`, so a test cannot pass merely because its activity
    // did not start.
    struct Activity {
        const char* name;
        std::function<void()> begin;
        std::function<bool()> goesOn;
    };
    // The order matters, since the test suites choose activities by position: 0 is nothing, 6 is
    // the crate and 9 is crafting. A new entry in the middle shifts the numbers used by
    // FallingScenario, and one at the end needs a wider range.
    std::vector<Activity> Activities() {
        auto mode = [](GameMode mode) { return [mode] { return GameWorld().gameMode() == mode; }; };
        auto isShown = [this](const char* name) { return [this, name] { return InScenes().FindObject(name); }; };
        // Takes a pointer to a member instead of a button, so the view is looked up at the moment
        // of the click and not when the list is built.
        auto click = [this](Ref<Button> InteractView::*button) {
            return [this, button] { Click(*(AssertUiViewActive<InteractView>().*button)); };
        };
        return {
            {"nothing", [] {}, [] { return true; }},
            {"builds", click(&InteractView::buttonFastBuilding), mode(GameMode::Placement)},
            {"is about to move an object", [this] { Press("[InteractView] Button - EditPlacement"); },
             mode(GameMode::PreEditPlacement)},
            {"swims",
             [this] {
                 SetPlayerPosition({-20, 0.2f, -30});
                 // Puts water right where the player stands, so the activity does not depend on a
                 // lake in the scene.
                 GameWorld().CreateEntity().AddWater(Bounds{Player().position(), {6, 6, 6}});
                 Pause(1);
             },
             mode(GameMode::Swimming)},
            {"climbs",
             [this] {
                 SetPlayerPosition({30, 0.2f, 12.8f});
                 LookAt({30, 1.5f, 14});
                 Pause(0.5f);
                 Interact();
                 Pause(0.5f);
             },
             [this] { return Player().hasOnLadder(); }},
            {"drives the train",
             [this] {
                 StepOnTrain();
                 SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->isUsed(true);
                 // The throttle needs time to take effect, because the activity counts as begun
                 // only once the speed is above 0.
                 Pause(2);
             },
             [this] { return SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->speed() > 0; }},
            {"searches a crate",
             [this] {
                 SetPlayerPosition({-6, 0.2f, 12.5f});
                 LookAt({-6, 0.5f, 14});
                 Pause(0.5f);
                 Interact();
                 Pause(0.5f);
             },
             [] { return GameWorld().GetGroup(GameMatcher::BeingInspected()).Count() == 1; }},
            {"drags an item",
             [this] {
                 OpenInventory();
                 // Begin() has put apples into the inventory before, so a missing slot means that
                 // the inventory does not show them.
                 auto* slot = AssertUiViewActive<InventoryView>().GetSlotOfType(EObjectType::Apple);
                 if (!slot) Fail("There is no apple");
                 Vector2 at = slot->Rectangle().ScreenRect().Center();
                 Touch(ETouchPhase::Down, at);
                 // No release follows. The finger stays down, so the item is still being dragged
                 // when the death or the trip comes.
                 Touch(ETouchPhase::Move, at + Vector2{90, 90});
                 Frames(2);
             },
             [this] { return IsDragging(); }},
            {"reads the diary", click(&InteractView::ButtonDiary), isShown("DiaryNavigationView")},
            {"crafts", click(&InteractView::ButtonCraft), isShown("BlueprintCraftContainerView")},
        };
    }

    bool IsDragging() { return SceneServices().Resolve<DragView>().Slot->GetObject().ActiveSelf(); }

    void Begin() {
        auto activity = Activities().at(static_cast<size_t>(GetParam()));
        // Every activity gets the apples, though only dragging needs them, so all runs start with
        // the same inventory.
        SceneServices().Resolve<IContainerService>().AddItem(
            EObjectType::Apple, 3, 50, Contexts::sharedInstance().container().inventoryEntity()->uid(), {});
        Step step(*this, activity.name);
        activity.begin();
        if (!activity.goesOn()) Fail("The activity has not begun");
    }

    // Expects the state of a player who is doing nothing: only the HUD is open, the mode is the
    // normal one and the train stands still. It finishes with a short walk, since correct flags
    // alone do not prove that the controls respond.
    void ExpectFree() {
        ObjectActive("[MoveView] - Stick");
        EXPECT_EQ(SceneServices().Resolve<IWindowsController>().Windows().size(), 1u)
            << "a window other than the HUD is open";
        EXPECT_EQ(GameWorld().gameMode(), GameMode::Game);
        EXPECT_FALSE(IsDragging());
        EXPECT_EQ(SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->speed(), 0);
        // Having no offer is fine. If there is one, its object must still exist in the world,
        // because an offer from before the death or trip could point to something that is gone.
        auto& offer = GameWorld().interactInfo();
        EXPECT_TRUE(!offer || GameWorld().GetEntityWithUid(offer->Parameters->GetInteractedObjectUid()))
            << "the use button offers an object that is gone";
        Vector3 before = Player().position();
        FakeMoveForward();
        Pause(0.5f);
        FakeMoveStop();
        EXPECT_GT(Distance(Player().position(), before), 0.5f) << "the player cannot walk";
    }
    // The coordinates belong to the test location, so this check is only used by tests that stay
    // there.
    void ExpectToOpenADoor() {
        SetPlayerPosition({6, 0.2f, 12.3f});
        LookAt({6, 1.2f, 14});
        Pause(0.5f);
        auto opened = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Door(), GameMatcher::Opened()));
        size_t before = opened.Count();
        Interact();
        Pause(1);
        // The door may have been open before, in which case the interaction closes it. Any change
        // in the number of open doors therefore counts.
        EXPECT_NE(opened.Count(), before) << "the player cannot open a door";
    }

    void Die() { Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0); }
    // The first frames let the game turn a health of 0 into a death. Without them, the wait could
    // end at once, because the player would not be dead yet.
    void LiveAgain() {
        Frames(3);
        WaitWhile([&] { return Player().isPlayerDead(); }, 10, "death");
        Pause(1);
    }
};

// The end of the range is excluded, so this covers the indices 0 to 9, which are all the
// activities.
INSTANTIATE_TEST_SUITE_P(While, LettingGoScenario, testing::Range(0, 10));

TEST_P(LettingGoScenario, ThePlayerCanMoveAndActAfterADeath) {
    GoOn();
    Begin();
    Die();
    LiveAgain();
    ExpectFree();
    ExpectToOpenADoor();
}

TEST_P(LettingGoScenario, ThePlayerCanMoveAndActAfterATrip) {
    GoOn();
    Begin();
    TravelTo(Station);
    ExpectFree();
}

/// The player closes the game right after dying.
TEST_P(LettingGoScenario, ThePlayerCanMoveAndActAfterADeathAndARestart) {
    GoOn();
    Begin();
    Die();
    // Enough for the game to notice the death, but the player has not got up again when the
    // program closes. That has to happen after the restart.
    Frames(2);
    Restart();
    GoOn();
    LiveAgain();
    ExpectFree();
}

TEST_P(LettingGoScenario, ThePlayerCanMoveAndActAfterADeathAtTheEndOfATrip) {
    GoOn();
    Begin();
    Die();
    // No frame passes between the death and the departure, so both are handled together, and the
    // player gets up at the station.
    SetOut(Station);
    Arrive(Station);
    LiveAgain();
    ExpectFree();
}

/// Tests only activities on open ground. Elsewhere, the player gets up in the same place and goes on.
class FallingScenario : public LettingGoScenario {};
// Nothing, building, moving an object and searching a crate. The tests of the base class are not
// run again for this suite, as they are registered for LettingGoScenario only.
INSTANTIATE_TEST_SUITE_P(While, FallingScenario, testing::Values(0, 1, 2, 6));

TEST_P(FallingScenario, ThePlayerCanMoveAndActAfterAFall) {
    GoOn();
    Begin();
    Player().isPlayerKnocked(true);
    Pause(3);
    // Three seconds after the fall, the panel must be fully opaque. The flag is then cleared by
    // hand, which takes the place of whatever helps the player up.
    if (AssertUiViewActive<KnockedView>().canvas->Alpha() < 1) Fail("The screen does not say how to get up");
    Player().isPlayerKnocked(false);
    Pause(1);
    ExpectFree();
    ExpectToOpenADoor();
}

} // namespace
