// Trips of the train, from the map to the next location.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/journey.h"

#include "engine/data/time_texts.h"
#include "engine/scene/camera.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/input.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/travel.h"
#include "train/locomotive_service.h"
#include "train/train_ride.h"
#include "ui/items/player_panels.h"
#include "ui/menu/project_windows.h"
#include "ui/popups/popups.h"
#include "ui/store/purchase_windows.h"
#include "ui/train/map_window.h"
#include "world/camera_holders.h"
#include "world/fx_view.h"
#include "world/view_pools.h"

namespace {

// Many trips here follow the same order: StartMatch puts the player on the train, OpenMap shows
// the map, Choose picks a place, and Press(Travel) sets out. Arrive then waits at the other end.
class TravelScenario : public JourneyTest {
protected:
    static constexpr auto Travel = "[TravelView] - ButtonTravel", Close = "[MapView] - ButtonClose",
                          Cancel = "[TravelStatusView] - ButtonCancelTravel";

    static Contexts& World() { return Contexts::sharedInstance(); }
    // Looked up anew on each call, so a test can use it on both sides of a Restart without holding
    // an old entity.
    static TravelEntity& Traveler() { return *World().travel().travelerEntity(); }
    static AttributeEntity& Purse() { return *World().attribute().playerEntity(); }

    /// Begins a match on the train in the village.
    void StartMatch(int fuel) {
        GoOn();
        // Set after GoOn, so that it replaces whatever fuel the match came with.
        Purse().ReplaceTrainFuel(fuel);
        StepOnTrain();
    }
};

TEST_F(TravelScenario, ATripCostsFuelAndTakesTime) {
    StartMatch(30);
    OpenMap();
    Picture("map");
    Choose(Village);
    ObjectInactive(Travel); // the train is already there
    Choose(Station);
    AssertLabel("[TravelView] - TextHeader", "Railway station");
    AssertLabel("[TravelView] - TextTravelTime", "12 s");
    AssertLabel("[TravelView] - TextFuelCost", "3");
    Picture("map_question");

    Press(Travel);
    WaitUntil([&] { return Traveler().isTraveling(); }, 2, "the start of the trip");
    // During a trip the player can neither set out again nor close the map; cancelling is the way
    // out.
    AssertObjectArrayInactive({Travel, Close});
    AssertLabel("[TravelStatusView] - TextTargetLocation", "Railway station");
    // The cost of 3 is taken at the start: 30 - 3 = 27.
    AssertLabel("[FuelView] - TextFuel", "27");
    Pause(3);
    // The expected text is built from the countdown at this moment, so the check does not depend
    // on how long the steps before it took.
    AssertLabel("[TravelStatusView] - TextRemainingTime",
                TimeUtils::SecondsToString(static_cast<int64_t>(Traveler().countdown().CurrentTimeS)) + " s");
    Picture("map_trip");

    auto* ride = InScenes().FindFirst<TrainRide>();
    ASSERT_TRUE(ride) << "the trip is not shown";
    EXPECT_TRUE(ride->GetObject().Find("Train/Chest")) << "the chest is missing on the train";
    auto& rolling = *ride->GetObject().Get<AudioSource>();
    EXPECT_TRUE(rolling.IsPlaying()) << "the train makes no sound";
    EXPECT_LE(rolling.volume, 0.5f);
    // The land moves past the train. In 0.1 seconds each thing must shift by more than 0.5 along
    // z, which means a speed above 5 units per second. The absolute value also accepts a thing
    // that is set back to the other end to pass by again.
    for (const char* thing : {"Track", "Pole", "Field"}) {
        const Transform& place = ride->GetObject().Find(Format("Land/{0}", thing))->GetTransform();
        Vector3 before = place.Position();
        Pause(0.1f);
        EXPECT_GT(std::abs(place.Position().z - before.z), 0.5f) << thing << " does not pass by";
        EXPECT_TRUE(place.GetObject().ActiveSelf()) << thing;
    }
    EXPECT_FALSE(ride->GetObject().Find("Land/Boat")->ActiveSelf()) << "a boat is shown far from the lake";

    // The train on the map must be as far along the rails as the trip.
    MapView& map = SceneServices().Resolve<MapView>();
    Rect rails = map.Rails->ScreenRect();
    // Both sides are shares of the way, from 0 to 1. With 9 of the 12 seconds left, the train must
    // stand at 1 - 9 / 12 = 0.25 of the width of the rails. The tolerance of 0.05 equals 0.6
    // seconds of the trip.
    EXPECT_NEAR((map.TrainOnRails->ScreenRect().Center().x - rails.x) / rails.width,
                1 - Traveler().countdown().CurrentTimeS / 12, 0.05f);

    Press(Cancel);
    ObjectActive("[MoveView] - Stick");
    EXPECT_FALSE(Traveler().isTraveling());
    EXPECT_EQ(Purse().trainFuel(), 27); // the fuel is used up
}

TEST_F(TravelScenario, AFireDoesNotTravelAlong) {
    StartMatch(30);
    // Looks through all effects in the scenes at the moment of the call, so it can be asked before
    // and after the change of location.
    auto burns = [&] {
        return std::ranges::any_of(InScenes().FindAll<FxView>(),
                                   [](auto* effect) { return effect->ApplyFxType() == FxType::FireExplosion; });
    };
    SetOut(Station);
    WaitUntil([&] { return AssertUiViewActive<LoadingView>(true).IsActive(); }, 5, "the loading screen");
    // The fire is taken from the pool while the loading screen is up, so it is lit just before the
    // old location goes away. The first check makes sure that it really burns; without it, the
    // second could pass for want of a fire.
    SceneServices().Resolve<IFxRepository>().GetItem(FxType::FireExplosion);
    EXPECT_TRUE(burns());
    WaitUntil([&] { return Here() == Station; }, 8, "the station");
    EXPECT_FALSE(burns());
    Arrive(Station);
}

/// Otherwise the weapon would be between the camera and the train, and look as large as a house.
TEST_F(TravelScenario, TheHeldWeaponTravelsWithThePlayer) {
    StartMatch(30);
    World().input().isTogglePerson(true);
    Pause(1);
    // The weapon is found by its part named Cheek. Less than 3 units from the player counts as
    // being with him, and this is checked before the map opens, on the map and during the trip.
    auto isWithHim = [&] {
        return Distance(InScenes().FindObject("Cheek")->GetTransform().Position(), Player().position()) < 3;
    };
    EXPECT_TRUE(isWithHim());
    OpenMap();
    EXPECT_TRUE(isWithHim());
    Choose(Station);
    Press(Travel);
    Pause(2);
    EXPECT_TRUE(isWithHim());
    Picture("trip_first_person");
}

TEST_F(TravelScenario, TheTrainDoesNotDriveWithoutThePlayer) {
    StartMatch(30);
    auto& trains = SceneServices().Resolve<ILocomotiveService>();
    GameEntity& lever = *trains.LocomotiveThrottleHandle();
    // Tells whether the lever is in use half a second later. Without a pull, it only observes
    // whether the train is still being driven.
    auto isDrivenAfter = [&](bool pull) {
        if (pull) lever.isInteracted(true);
        Pause(0.5f);
        return lever.isUsed();
    };
    // The point is given relative to the locomotive, so it lies beside the cab even after the
    // train has moved. That is why it is worked out again for the second call.
    auto standOnTheGround = [&] {
        SetPlayerPosition(trains.LocomotiveEntity()->transform()->TransformPoint({2.4f, 0, -2.2f}));
    };
    standOnTheGround();
    EXPECT_FALSE(isDrivenAfter(true)) << "the player can pull the lever from beside the cab";
    StepOnTrain();
    EXPECT_TRUE(isDrivenAfter(true));
    standOnTheGround();
    EXPECT_FALSE(isDrivenAfter(false)) << "the train goes on after the player has fallen off";
}

/// The player opens the map before the train reaches the border, where it opens by itself. An offer may cover it by
/// then.
TEST_F(TravelScenario, TheMapDoesNotOpenTwice) {
    // The trip costs 3, so 2 units are too few. The second round needs this to bring up the offer
    // of fuel.
    StartMatch(2);
    auto& trains = SceneServices().Resolve<ILocomotiveService>();
    MapView& map = SceneServices().Resolve<MapView>();
    // In the first round only the map is open when the train gets to the border. In the second,
    // the question and the offer lie over it.
    for (bool lacksFuel : {false, true}) {
        StepOnTrain();
        trains.LocomotiveThrottleHandle()->isInteracted(true);
        Pause(1);
        Press("[InteractView] - ButtonMap");
        if (lacksFuel) {
            Choose(Station);
            Press(Travel);
        }
        // The map has to be open before the border is reached, or the test would only see it open
        // by itself.
        EXPECT_TRUE(trains.IsInLocationBorder());
        WaitUntil([&] { return !trains.IsInLocationBorder(); }, 60, "the border");
        Pause(1);
        // Each press of Escape closes the topmost window, so two presses uncover the map in the
        // second round and none are needed in the first.
        for (int covers = lacksFuel ? 2 : 0; covers > 0; covers--) PressKey(EKey::Escape); // the offer and the question
        EXPECT_TRUE(map.IsShow());
        Press(Close);
        Pause(0.5f);
        // One press of Close must be enough. If the border had opened the map a second time, it
        // would still be shown here.
        EXPECT_FALSE(map.IsShow()) << lacksFuel;
    }
}

/// The loading screen fades in over the place outside the village.
TEST_F(TravelScenario, ThePlayerIsNotMovedBackWhileTheLoadingScreenAppears) {
    StartMatch(30);
    // The fast trip is paid with coins, so the player needs some before the button is pressed.
    Purse().ReplaceCoins(50);
    auto& trains = SceneServices().Resolve<ILocomotiveService>();
    trains.LocomotiveThrottleHandle()->isInteracted(true);
    MapView& map = SceneServices().Resolve<MapView>();
    WaitUntil([&] { return map.IsShow(); }, 60, "the map at the border");
    Pause(1);
    // The train has carried the player to the border by now, and this is the place where he must
    // stay.
    Vector3 outside = Player().position();
    Choose(Station);
    Pause(1);
    UiTest::Press(*InScenes().FindObject("[TravelView] - ButtonFastTravel"));
    // Only a few frames pass, so the position is read while the loading screen is still appearing.
    // The 3 units allowed leave room for a small shift, but not for a return to the village.
    Frames(10);
    AssertUiViewActive<LoadingView>(true);
    EXPECT_LT(Distance(Player().position(), outside), 3);
    Arrive(Station);
}

TEST_F(TravelScenario, TheTrainStaysWithoutFuelAndFuelIsOffered) {
    StartMatch(2);
    // Collects signals from here on, so it must exist before the button is pressed, or the offer
    // could be missed.
    Collector offers(World().signal(), SignalMatcher::SignalFrictionPurchase().Added());
    OpenMap();
    Choose(Station);
    AssertLabel("[TravelView] - TextMissingFuel",
                "2 of 3 fuel. Old cars have some, and the workbench makes it from wood.");
    Picture("map_no_fuel");
    Press(Travel);
    WaitUntil([&] { return !offers.IsEmpty(); }, 2, "the offer of fuel");
    EXPECT_FALSE(Traveler().isTraveling());
    Picture("map_no_fuel");
    // The question stays open behind the offer, so the player can try again once he has fuel.
    ObjectActive(Travel);
}

/// The store takes its time. Meanwhile the player may leave, wait or die.
TEST_F(TravelScenario, BoughtFuelStartsTheTripOnlyIfThePlayerStillWaits) {
    // Each case names what happens between the purchase and the delivery of the fuel, and whether
    // the trip must start once it is delivered.
    struct {
        const char* what;
        std::function<void()> meanwhile;
        bool setsOut;
    } cases[] = {
        {"leaves",
         [this] {
             BackToMenu();
             GoOn();
         },
         false},
        {"waits", [] {}, true},
        {"dies", [] { Purse().ReplaceHealth(0); }, false},
    };
    for (auto& [what, meanwhile, setsOut] : cases) {
        SCOPED_TRACE(what);
        StartMatch(2);
        OpenMap();
        Choose(Station);
        Press(Travel);
        auto& offer = AssertUiViewActive<FrictionlessIapPurchaseView>();
        Picture("map_fuel_offered");
        Click(*offer.ButtonBuy);
        // The purchase is under way but the fuel has not come yet, which is the gap in which the
        // case plays out.
        Pause(0.5f);
        meanwhile();
        // The pack adds 120 to the 2 in the tank. The bound of 100 is met whether the trip has
        // already taken its 3 or not.
        WaitUntil([] { return Purse().trainFuel() > 100; }, 10, "the fuel");
        Pause(0.5f);
        EXPECT_EQ(Traveler().isTraveling(), setsOut);
        // The fuel is kept in all cases: 122 if the player stays, or 119 if the trip has started
        // and been paid for.
        EXPECT_EQ(Purse().trainFuel(), 2 + 120 - (setsOut ? 3 : 0));
        // Ends the trip of the player who waited, so that the next case begins with a standing
        // train.
        World().travel().CreateEntity().isCancelTravel(true);
        Pause(0.1f);
        BackToMenu();
    }
}

TEST_F(TravelScenario, FuelCansFillUpTheTank) {
    StartMatch(2);
    Uid inventory = World().container().inventoryEntity()->uid();
    ContainerActionExtensions::CreateAddItemInContainer(
        World().containerAction(), {.ObjectType = EObjectType::Gasoline, .Count = 5, .ContainerUid = inventory});
    OpenMap();
    AssertLabel("[FuelView] - TextCans", "and 5 on you");
    Picture("map_cans");
    Choose(Station);
    Press(Travel);
    WaitUntil([&] { return Traveler().isTraveling(); }, 2, "the start of the trip");
    // The trip costs 3. The 2 in the tank and one can cover it with nothing left over, so one of
    // the five cans is gone.
    EXPECT_EQ(Purse().trainFuel(), 0);
    AssertLabel("[FuelView] - TextCans", "and 4 on you");
    EXPECT_EQ(SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Gasoline), 4);
}

TEST_F(TravelScenario, WindowsCanBeOpenedDuringATrip) {
    StartMatch(30);
    OpenMap();
    Choose(Station);
    Press(Travel);
    for (const char* button : {"ButtonDiary", "ButtonCraft", "ButtonInventory"}) {
        ObjectActive(Cancel);
        Press(Format("[TravelStatusView] - {0}", button));
        Pause(1);
        Picture(Format("trip_{0}", button));
        // An open window hides the trip's own buttons, and closing it must bring them back for the
        // next pass.
        ObjectInactive(Cancel);
        // The comparison needs a std::string, since two const char pointers would be compared by
        // address. The inventory is left open on purpose, because the arrival has to close it.
        if (button != std::string("ButtonInventory")) Press("[CloseView] Button - Close");
    }
    Arrive(Station);
    AssertUiViewInactive<InventoryView>();
    ObjectActive("[MoveView] - Stick");
}

/// Arriving closes the inventory, but not while an item is dragged. The click that drops it must not reach the game
/// below.
TEST_F(TravelScenario, TheArrivalWaitsUntilADraggedItemIsDropped) {
    // The first round drags by touch on the way to the station, the second with the mouse on the
    // way back. The 60 units of fuel from the first round pay for both trips.
    for (bool isAtDesk : {false, true}) {
        if (!isAtDesk) StartMatch(60);
        else StepOnTrain();
        ELocationType next = isAtDesk ? Village : Station;
        OpenMap();
        Choose(next);
        Press(Travel);
        Press("[TravelStatusView] - ButtonInventory");
        Pause(1);
        InventoryView& bag = AssertUiViewActive<InventoryView>();
        const auto& apples = *bag.GetSlotOfType(EObjectType::Apple);
        Uid moved = apples.EntityUid();
        // The first round leaves the apples in cell 11, so the second needs another cell for the
        // move to show.
        int cell = isAtDesk ? 12 : 11;
        auto cells = bag.GetObject().GetAllInChildren<ContainerItemExpandableSlot>();
        Vector2 from = Reach(apples.BackgroundImage->GetObject()),
                to = Reach(cells.at(static_cast<size_t>(cell))->BackgroundImage->GetObject());
        // The drag begins in the last half second of the trip. The pause of 1.5 seconds below then
        // lasts beyond its end, with the item still held.
        WaitUntil([&] { return Traveler().hasCountdown() && Traveler().countdown().CurrentTimeS < 0.5f; }, 60,
                  "the end of the trip");
        Input& input = Game().engine.input;
        if (isAtDesk) {
            input.MouseMove(from, {1, 0});
            input.MouseButton(EMouseButton::Left, true);
            // The press must be seen at the slot before the pointer moves on, or the drag would
            // not start on the apples.
            Frame();
            input.MouseMove(to, to - from);
        } else {
            Touch(ETouchPhase::Down, from);
            Touch(ETouchPhase::Move, to);
        }
        Pause(1.5f);
        EXPECT_TRUE(bag.IsShow()) << "the inventory has closed during the drag";
        if (isAtDesk) input.MouseButton(EMouseButton::Left, false);
        else Touch(ETouchPhase::Up, to);
        Frames(5);
        // The item is looked up by the identity it had before, so this also shows that the same
        // item was moved and not a copy.
        EXPECT_EQ(World().containerItem().GetEntityWithUid(moved)->index(), cell);
        EXPECT_FALSE(bag.IsShow());
        for (int click = 0; click < 20; click++) { // further clicks
            // Even numbers press and odd ones release, which makes ten clicks and ends with the
            // button up. None of them may count as a held interaction in the game.
            input.MouseButton(EMouseButton::Left, click % 2 == 0);
            Frames(2);
            EXPECT_FALSE(World().input().isInteractHeld()) << click;
        }
        Arrive(next);
        ObjectActive("[MoveView] - Stick");
    }
}

TEST_F(TravelScenario, TheCameraStaysWithAPlayerWhoDiesDuringATrip) {
    StartMatch(30);
    OpenMap();
    Choose(Station);
    Press(Travel);
    Press("[TravelStatusView] - ButtonInventory");
    Pause(1);
    Purse().ReplaceHealth(0);
    // Waits for death first and for the revival after it. Waiting for the revival alone would pass
    // at once, before the player has died.
    WaitUntil([&] { return Player().isPlayerDead(); }, 2, "death");
    WaitWhile([&] { return Player().isPlayerDead(); }, 10, "death");
    Pause(1);
    Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
    // A camera left behind at the place of death would be much farther away than 8 units.
    EXPECT_LT(Distance(eye, Player().position()), 8);
    Arrive(Station);
}

/// After the restart, the player is no longer aboard.
TEST_F(TravelScenario, ATripContinuesAfterARestart) {
    StartMatch(30);
    OpenMap();
    Choose(Station);
    Press(Travel);
    WaitUntil([&] { return Traveler().isTraveling(); }, 2, "the start of the trip");
    // The map is not opened after this. The status of the trip must come up by itself when the
    // match goes on.
    Restart();
    GoOn();
    AssertLabel("[TravelStatusView] - TextTargetLocation", "Railway station");
    ObjectActive(Cancel);
    Picture("map_trip_goes_on");
    Purse().ReplaceCoins(50);
    Press("[TravelStatusView] - ButtonFastTravel");
    Arrive(Station);
    // The test leaves the price open and asks only that some coins were spent.
    EXPECT_LT(Purse().coins(), 50);
    ObjectActive("[MoveView] - Stick");
}

TEST_F(TravelScenario, ATripEndsEvenWhileTheGameIsClosed) {
    StartMatch(30);
    OpenMap();
    Choose(Station);
    Press(Travel);
    WaitUntil([&] { return Traveler().isTraveling(); }, 2, "the start of the trip");
    // Taken before the restart and set after it, so that the hour passes while the game is closed.
    // The trip of 12 seconds is then long over when GoOn loads the match.
    auto later = Game().engine.clock.UtcNow() + std::chrono::hours(1);
    Restart();
    Game().engine.clock.UtcNow(later);
    GoOn(); // until everything is loaded
    EXPECT_EQ(Here(), Station);
    EXPECT_FALSE(Traveler().isTraveling());
    ObjectActive("[MoveView] - Stick");
}

TEST_F(TravelScenario, APlayerWhoDiesDuringATripRevivesAtItsEnd) {
    GoOn();
    // The counts spread the death over the trip, from its first frame to well after the start. The
    // destination alternates, since each round begins where the last one ended.
    for (int frames : {1, 5, 10, 30, 70, 100, 130}) {
        ELocationType next = Here() == Station ? Village : Station;
        SetOut(next);
        Frames(frames);
        World().attribute().playerEntity()->ReplaceHealth(0);
        Arrive(next);
        Picture(Format("dead_on_arrival_{0}", frames));
        WaitWhile([&] { return Player().isPlayerDead(); }, 10, "death");
        ObjectActive("[MoveView] - Stick");
        Vector3 before = Player().position();
        // Being alive is not enough: the player must also be able to walk, so he has to cover more
        // than 0.5 units in half a second.
        FakeMoveForward();
        Pause(0.5f);
        FakeMoveStop();
        EXPECT_GT(Distance(Player().position(), before), 0.5f) << frames;
        Picture(Format("alive_again_{0}", frames));
    }
}

TEST_F(TravelScenario, AMessageShownDuringATripIsReadableAfterwards) {
    GoOn();
    SetOut(Station);
    AssertUiViewActive<LoadingView>(true);
    auto& bus = SceneServices().Resolve<SignalBus>();
    // The signal carries the text, while the window is opened separately in the project layer.
    // Both happen while the loading screen is up, and the alert must outlast it.
    bus.Fire(SignalAlert{"There is no connection"});
    OpenWindow(bus, "Alert", EWindowLayer::Project);
    Frames(10);
    Picture("alert_on_the_way");
    Arrive(Station);
    AssertUiViewInactive<LoadingView>();
    Picture("alert_after_the_trip");
    Click(*AssertUiViewActive<AlertView>(true).CloseButton);
    AssertUiViewInactive<AlertView>();
    ObjectActive("[MoveView] - Stick");
}

TEST_F(TravelScenario, APlayerWhoLeavesTheMatchDuringATripStillArrives) {
    GoOn();
    // Taken once before all rounds, so a thing lost in one of them also shows in those that
    // follow.
    SavedThings owned = Owned();
    // With 0 frames the player leaves right after setting out; the larger counts let the trip get
    // further first.
    for (int frames : {0, 1, 2, 5, 20, 70, 100}) {
        ELocationType next = Here() == Station ? Village : Station;
        SetOut(next);
        Frames(frames);
        BackToMenu();
        GoOn();
        EXPECT_EQ(Here(), next) << frames;
        EXPECT_TRUE(Same(Owned(), owned)) << frames;
    }
}

TEST_F(TravelScenario, ATripPaidWithCoinsEndsAtOnceAndLosesNoItems) {
    StartMatch(30);
    Purse().ReplaceCoins(50);
    auto& containers = SceneServices().Resolve<IContainerService>();
    for (ContainerEntity* container :
         World()
             .container()
             .GetGroup(ContainerMatcher::AnyOf(ContainerMatcher::Chest(), ContainerMatcher::Inventory()))
             .GetEntities())
        containers.AddItem(EObjectType::Wood, 7, 50, container->uid(), {});
    // Owned is compared after both trips because it comes along. Left belongs to the village, so
    // it is compared only once the player is back there.
    SavedThings owned = Owned(), left = Left();

    OpenMap();
    Choose(Station);
    Press("[TravelView] - ButtonFastTravel");
    Arrive(Station);
    // A fast trip takes 3 coins on top of the usual 3 units of fuel: 50 - 3 = 47 and 30 - 3 = 27.
    // The way back takes the fuel to 24.
    EXPECT_EQ(Purse().coins(), 47);
    EXPECT_EQ(Purse().trainFuel(), 27);
    EXPECT_FALSE(Traveler().isTraveling());
    EXPECT_TRUE(Same(Owned(), owned));

    ObjectActive("[MoveView] - Stick"); // then back to the village
    StepOnTrain();
    OpenMap();
    Choose(Station);
    ObjectInactive(Travel);
    Choose(Village);
    AssertLabel("[TravelView] - TextHeader", "Fishermen's village");
    Press("[TravelView] - ButtonFastTravel");
    Arrive(Village);
    EXPECT_EQ(Purse().trainFuel(), 24);
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), left));
}

/// Uses all shipped locations.
class LineScenario : public TravelScenario {
protected:
    void SubstituteResources() override { StartUndisturbed(); }
};

TEST_F(LineScenario, TheTrainCanReachEachLocationOnTheMap) {
    StartMatch(300);
    // The usual screen is kept so that it can be put back before the pictures and the trips.
    ScreenInfo usual = Game().engine.device.Screen(), tablet = usual;
    // A screen of 4 to 3 leaves little width for the line, so the outermost markers are the first
    // to fall outside. The map is opened after the change so that it is laid out for this size.
    tablet.width = 1024;
    tablet.height = 768;
    Game().engine.device.Screen(tablet);
    OpenMap();
    for (const MapMarkerView* marker : *SceneServices().Resolve<MapView>().MarkerCollection) {
        Rect icon = marker->icon->Rectangle().ScreenRect();
        EXPECT_TRUE(icon.x > 0 && icon.x + icon.width < 1024) << NameOf(marker->LocationType) << " is outside the map";
    }
    Press(Close);
    Game().engine.device.Screen(usual);
    Pause(0.5f);
    OpenMap();
    Picture("line");
    // The places are copied first, so the loop of trips does not walk the map's own markers while
    // the map closes and opens. The village is left out because the train starts there.
    std::vector<ELocationType> places;
    for (const MapMarkerView* marker : *SceneServices().Resolve<MapView>().MarkerCollection)
        if (marker->LocationType != Village) places.push_back(marker->LocationType);
    EXPECT_GE(places.size(), 6u);
    Press(Close);
    for (ELocationType place : places) {
        Step step(*this, NameOf(place));
        StepOnTrain();
        OpenMap();
        Choose(place);
        Press(Travel);
        WaitUntil([&] { return Traveler().isTraveling(); }, 2, "the start of the trip");
        // Trips to distant places last longer than the 12 seconds to the station, hence the
        // generous limit.
        WaitUntil([&] { return Here() == place; }, 150, "the end of the trip");
        Arrive(place);
        Picture(NameOf(place));
    }
}

} // namespace
