// Each location is found as it was left, and leaves nothing behind in the next one.

#include "crafting/craft_services.h"
#include "crafting/restoration.h"
#include "items/container_service.h"
#include "items/game_object_factory.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/marker.h"
#include "model/records/enemy_spawn_point.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/tables/tables.h"
#include "places/location_objects.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/journey.h"
#include "scenarios/harness/shipped_places.h"
#include "ui/crafting/restorable_window.h"
#include "world/layer_masks.h"

namespace {

// The scenarios share one method: LeaveTraces changes the current location, Left() and Owned() are
// kept as snapshots, and after a journey, a restart or a visit to the menu Same() compares new
// snapshots with the old ones. CountOnTheWay covers the moment between two locations, when neither
// snapshot would show entities left over from the old one.
class PlacesScenario : public JourneyTest {
protected:
    // Needs a loaded location, because its uid becomes the apple's owner. All apples dropped this
    // way lie at the same point.
    void DropApple() {
        GameEntity& apple = SceneServices().Resolve<IGameObjectFactory>().Create(EObjectType::Apple);
        apple.AddOwner(GameWorld().locationEntity()->uid());
        apple.AddPosition({2, 0, 3});
        apple.isInstantiate(true);
    }

    /// Changes everything that a location saves.
    void LeaveTraces() {
        for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) {
            door->isLocked(false);
            door->isOpened(true);
        }
        for (GameEntity* blockage : GameWorld().GetGroup(GameMatcher::Blockage()).GetEntities())
            blockage->isInvisible(true);
        // Post-increment gives the resources 0, 1, 2 and so on, so no two share a durability.
        float strokes = 0; // the first resource is used up
        for (GameEntity* resource : GameWorld().GetGroup(GameMatcher::Resource()).GetEntities())
            resource->ReplaceDurability(strokes++);

        Uid place = GameWorld().locationEntity()->uid();
        DropApple();

        // Starts work on all benches that can make nails.
        for (CraftStationEntity* station :
             Contexts::sharedInstance().craftStation().GetEntitiesWithOwner(place).GetEntities()) {
            // A station's uid is also the container uid of its slots, so this one value finds the
            // slots and starts the work.
            Uid uid = station->uid();
            for (ContainerItemEntity* slot :
                 Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(uid).GetEntities())
                slot->ReplaceCount(1);
            // The result is ignored: a station that refuses the order still keeps its changed slot
            // counts as a trace.
            if (station->station().Type != EStationType::Campfire) // cannot make nails
                SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(uid, EObjectType::Nail, {}, 0, 50);
        }
        // Gives the game a few frames to react to the changes before a test takes its snapshot.
        Frames(5);
    }

    /// Counts all entities between two locations, where only those that travel with the player may exist.
    std::map<std::string_view, int> CountOnTheWay() {
        // Here() is empty between two locations. Counting earlier would include entities that the
        // old location still has to remove.
        WaitUntil([&] { return !Here(); }, 10, "the end of the old location");
        GameWorld().isGameLoaded(false); // also an entity, which the next location sets again
        if (GameWorld().hasCameraCenteringTimer()) GameWorld().RemoveCameraCenteringTimer(); // may run out at any time
        // The keys are views of the context names and own no text, so they are valid only as long
        // as those names are.
        std::map<std::string_view, int> counts;
        for (AContext* context : Contexts::sharedInstance().allContexts())
            if (!context->Name().ends_with("Action"))
                counts[context->Name()] = context->Count(); // commands exist only briefly
        return counts;
    }
};

TEST_F(PlacesScenario, LocationsStayAsThePlayerLeftThem) {
    GoOn();
    SavedThings owned = Owned();
    std::map<ELocationType, SavedThings> left;
    std::map<std::string_view, int> onTheWay;
    // From Village, the rounds check Village, Station and Shelter, then the same three again. The
    // first round in each place leaves traces, the second compares. The arrival after the last
    // round is not compared.
    for (ELocationType next : {Station, Shelter, Village, Station, Shelter, Village}) {
        ELocationType here = Here().value();
        SCOPED_TRACE(NameOf(here));
        if (left.contains(here)) {
            EXPECT_TRUE(Same(Left(), left[here]));
        } else {
            LeaveTraces();
            left[here] = Left();
        }
        // Checked in each round, also right after LeaveTraces, so neither the changes to a
        // location nor the journeys may alter what the player owns.
        EXPECT_TRUE(Same(Owned(), owned));
        SetOut(next);
        auto counts = CountOnTheWay();
        // The first journey sets the standard for the later ones. An entity that survives each
        // departure would raise a count from one journey to the next and fail here.
        if (onTheWay.empty()) onTheWay = counts;
        EXPECT_EQ(counts, onTheWay);
        Arrive(next);
    }
    // Two empty snapshots would also be the same, so the comparison above proves something only if
    // each kind of thing was really recorded.
    for (const char* kind :
         {"ContainerItems", "Doors", "Loots", "Resources", "Blockages", "GameStations", "CraftStations", "Restorables"})
        EXPECT_TRUE(std::ranges::any_of(left[Shelter], [&](auto& thing) { return thing.starts_with(kind); })) << kind;
}

/// The game goes on while the loading window opens.
TEST_F(PlacesScenario, ItemsPickedUpWhileLeavingAreNotFoundAgain) {
    GoOn();
    // The group is live: an apple leaves it as soon as it is marked as destroyed, which both the
    // loop below and the final count rely on.
    auto apples = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Loot()).NoneOf(GameMatcher::Destroyed()));
    // Clears away the loot that was already there, so that from here on the group counts only the
    // dropped apples.
    for (GameEntity* other : apples.GetEntities()) other->isDestroyed(true);
    constexpr int All = 40;
    for (int i = 0; i < All; i++) DropApple();
    Frames(2);
    auto& containers = SceneServices().Resolve<IContainerService>();
    Uid inventory = Contexts::sharedInstance().container().inventoryEntity()->uid();
    // The player may already carry apples, so the final sum uses only the increase over this
    // number.
    int before = containers.GetCurrentPlayerCountByType(EObjectType::Apple);
    SetOut(Station);
    // Picks up one apple per frame while the departure is under way. The loop ends when the group
    // is empty, either because all were taken or because the old location is gone.
    while (apples.Count() > 0) {
        (*apples.begin())->isDestroyed(true);
        // Follows the removal within the same frame, so each apple is either on the ground or in
        // the bag. A frame between the two steps could save it in neither.
        containers.AddItem(EObjectType::Apple, 1, 50, inventory, {});
        Frame();
    }
    Arrive(Station);
    TravelTo(Village);
    // If 12 apples were picked up before the location closed, 28 must lie there on the return: 12
    // + 28 = 40. A larger sum means that some were saved as lying there although they had been
    // taken.
    EXPECT_EQ(containers.GetCurrentPlayerCountByType(EObjectType::Apple) - before + apples.Count(), All);
    EXPECT_GT(apples.Count(), 0) << "all apples were picked up in time, so this tests nothing";
}

TEST_F(PlacesScenario, ARestartAtEachStopChangesNothing) {
    GoOn();
    SavedThings owned = Owned();
    std::map<ELocationType, SavedThings> left;
    // From Village, the rounds restart in Village, Shelter and Village again. The last journey
    // ends in Shelter, whose second visit is compared after the loop.
    for (ELocationType next : {Shelter, Village, Shelter}) {
        ELocationType here = Here().value();
        SCOPED_TRACE(NameOf(here));
        // Traces are left only on the first visit. On a later one the snapshot from then must
        // still hold, both after the journey and after the restart.
        if (!left.contains(here)) {
            LeaveTraces();
            left[here] = Left();
        }
        Restart(); // without asking for a save
        GoOn();
        EXPECT_EQ(Here(), here);
        EXPECT_TRUE(Same(Owned(), owned));
        EXPECT_TRUE(Same(Left(), left[here]));
        TravelTo(next);
    }
    EXPECT_TRUE(Same(Left(), left[Shelter]));
}

TEST_F(PlacesScenario, AVisitToTheMenuChangesNothing) {
    GoOn();
    TravelTo(Shelter);
    LeaveTraces();
    // Taken after the traces and before the menu, so the comparison covers the changed state and
    // not the one the location started with.
    SavedThings owned = Owned(), left = Left();
    BackToMenu();
    GoOn();
    EXPECT_EQ(Here(), Shelter);
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), left));
}

TEST_F(PlacesScenario, ARepairEndsWhileThePlayerIsAway) {
    GoOn();
    TravelTo(Shelter);
    DestroyZombies();
    auto& world = Contexts::sharedInstance();
    // Looks the object up anew on each call, because the return to the menu and the loading come
    // between its uses and a kept reference might not outlive them.
    auto broken = [&] { return *world.restorable().GetGroup(RestorableMatcher::Uid()).begin(); };
    // Puts everything the repair asks for into the bag, so that the fill button has enough to work
    // with.
    for (const ItemVo& item :
         SceneServices().Resolve<IRestorableBase>().GetNullable(broken()->objectType())->itemsToRestore)
        SceneServices().Resolve<IContainerService>().AddItem(item.Type, item.Count, 99,
                                                             world.container().inventoryEntity()->uid());
    // The restorable, its object in the world and its craft station share one uid, which links the
    // three contexts here and in the last check.
    const Transform& bench = *GameWorld().GetEntityWithUid(broken()->uid())->transform();
    // Stands a little over a metre from the bench and looks at a point half a metre above its
    // base, so that Interact() has the bench as its target.
    SetPlayerPosition(bench.Position() + Vector3{0, 0.1f, -1.2f});
    LookAt(bench.Position() + Vector3{0, 0.5f, 0});
    Pause(0.5f);
    Interact();
    auto& page = AssertUiViewActive<RestorableItemsView>();
    Click(page.FillButton->GetButton());
    Click(page.RestoreButton->GetButton());
    EXPECT_TRUE(broken()->isRestoring());
    Close();

    BackToMenu();
    // The hour passes while no location is loaded, so no frame of the location can count it down.
    // The end of the repair has to be worked out from the clock on loading.
    Game().engine.clock.UtcNow(Game().engine.clock.UtcNow() + std::chrono::hours(1));
    GoOn();
    Pause(0.5f);
    EXPECT_TRUE(broken()->isRestored());
    EXPECT_TRUE(world.craftStation().GetEntityWithUid(broken()->uid())->hasOutcomeSlot());
}

/// The time in the background must also count if the player closes the game without returning to it.
TEST_F(PlacesScenario, StationsContinueWhileTheGameIsInTheBackground) {
    GoOn();
    TravelTo(Shelter);
    auto& stations = Contexts::sharedInstance().craftStation();
    auto& crafts = SceneServices().Resolve<IStationCraftService>();
    Uid bench;
    // Each bench that accepts the order starts to work, and the last of them is the one observed.
    for (CraftStationEntity* station : stations.GetEntitiesWithOwner(GameWorld().locationEntity()->uid()))
        if (crafts.FrictionlessCraft(station->uid(), EObjectType::Nail, {}, 0, 50).Success) bench = station->uid();
    Frames(2);
    auto left = [&] { return stations.GetEntityWithUid(bench)->countdown().CurrentTimeS; };
    float before = left();
    // The test misses 500 s in all. With less than 600 s left, the work could end on the way and
    // the differences would mean nothing.
    ASSERT_GT(before, 600);
    Game().engine.clock.Miss(200);
    Frames(2);
    EXPECT_NEAR(left(), before - 200, 2);
    // No frame runs between this gap and the restart, so the running game gets no chance to
    // subtract it. From 1000 s, the first check expects about 800 and the last about 500.
    Game().engine.clock.Miss(300); // then the game is closed at once
    Restart();
    GoOn();
    // The margin is wider than before, as time may also pass during the restart and the loading.
    EXPECT_NEAR(left(), before - 500, 30);
}

TEST_F(PlacesScenario, FurnitureThatCanBeTakenIsMarkedAtEachVisit) {
    GoOn();
    for (int visit : {1, 2}) {
        DestroyZombies();
        // Searched for again on each visit, since the journey between them unloads the location.
        GameEntity* wire = nullptr;
        for (GameEntity* thing : GameWorld().GetGroup(GameMatcher::Loot()))
            if (thing->objectType() == EObjectType::BarbedWire) wire = thing;
        ASSERT_TRUE(wire) << "the barbed wire in the corner of the storehouse is missing";
        SetPlayerPosition(wire->position() + Vector3{1, 0.1f, 0});
        LookAt(wire->position());
        Pause(1);
        auto signs = Contexts::sharedInstance().marker().GetEntitiesWithOwner(wire->uid());
        // Exactly one sign is allowed, so a second one made on the return fails as well as a
        // missing one. The count is tested first, which keeps begin() from being read on an empty
        // group.
        EXPECT_TRUE(signs.Count() == 1 && (*signs.begin())->isVisible()) << visit;
        Picture(Format("wire {0}", visit));
        if (visit == 2) break;
        TravelTo(Station);
        TravelTo(Village);
    }
}

TEST_F(PlacesScenario, AResourceDueToGrowBackIsThereAfterARestart) {
    GoOn();
    GameEntity& tree = **GameWorld().GetGroup(GameMatcher::Resource()).begin();
    Uid uid = tree.uid();
    SetPlayerPosition(tree.position() + Vector3{2, 0.2f, 0}); // nothing grows back beside the player
    Pause(1);
    tree.ReplaceDurability(0);
    Frames(3);
    // Makes the regrowth due at once. With the player two metres away it has to wait, so the tree
    // is saved while still pending.
    tree.ReplaceCountdown(0);
    Frames(5);
    EXPECT_TRUE(tree.isPendingRespawn());
    Restart();
    GoOn();
    // Found by uid, because the reference to the tree belongs to the game before the restart.
    EXPECT_GT(GameWorld().GetEntityWithUid(uid)->durability(), 0);
}

/// All shipped locations except that of wave mode, and the one for tests.
class LocationScenario : public JourneyTest, public testing::WithParamInterface<std::string> {};
// The location's name becomes part of the test's name, so it may hold only letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Places, LocationScenario, testing::ValuesIn(ShippedPlaces({ELocationType::WaveModeLocation})),
                         [](auto& scene) { return scene.param; });
INSTANTIATE_TEST_SUITE_P(Scripts, LocationScenario, testing::Values("TestLocation"),
                         [](auto& scene) { return scene.param; });

TEST_P(LocationScenario, EachObjectOfALocationHasAnEntity) {
    // Must come before GoOn(), which loads the location that this provider names.
    ResourceSubstitute::AddSubstitute<ILocationSceneNameProvider>(
        std::make_shared<Mock::GameSceneNameProvider>(GetParam()));
    GoOn();
    // Checks both directions: first that each entity of the location has an object or is an empty
    // marker, then that each object has an entity.
    for (GameEntity* entity : GameWorld().GetEntitiesWithOwner(GameWorld().locationEntity()->uid()))
        EXPECT_TRUE(entity->hasTransform() || entity->isEmptyMarker()) << ToText(*entity);
    for (LinkableView* view : InScenes().FindAll<LinkableView>()) {
        SceneObject& object = view->GetObject();
        bool isEmpty = object.Layer() == Layers::IgnoreRaycastLayer || dynamic_cast<MapGroundView*>(view);
        std::string path = object.Path();
        bool isKept = path.find("/Missions/") != path.npos ||
                      path.find("/Lessons/") != path.npos; // hidden until a quest needs it
        // The search covers all open scenes, so views from other scenes are passed over here.
        if (object.GetScene().Name() != GetParam() || isEmpty || isKept) continue;
        EXPECT_TRUE(view->LinkedEntity()) << path;
    }
}

/// The place where the player arrives, and wakes up after a death.
class BeginningScenario : public JourneyTest, public testing::WithParamInterface<std::string> {
protected:
    /// The train may be out of view: the map button tells players to go back to it.
    void IsNearTheTrain(const char* when) {
        EXPECT_LT(Distance(Player().position(), GameWorld().locomotiveEntity()->transform()->Position()), 25) << when;
        ObjectActive("[InteractView] - ButtonMap");
        Picture(Format("{0} {1}", GetParam(), when));
    }
    // The point may be at most 0.3 from walkable ground. A path can also be found that stops short
    // of the player, hence the check that it is complete.
    bool CanWalkFrom(const Vector3& point) {
        Navigation& navigation = Game().engine.navigation;
        NavMeshHit ground;
        NavMeshPath way;
        return navigation.SamplePosition(point, ground, 0.3f) &&
               navigation.CalculatePath(ground.position, Player().position(), way) &&
               way.status == NavMeshPathStatus::Complete;
    }
};
INSTANTIATE_TEST_SUITE_P(Places, BeginningScenario,
                         testing::ValuesIn(ShippedPlaces({ELocationType::WaveModeLocation, // starts among the enemies
                                                          ELocationType::StartingZone})),  // the lessons begin there
                         [](auto& scene) { return scene.param; });

TEST_P(BeginningScenario, ThePlayerArrivesInSafetyNearTheTrain) {
    ResourceSubstitute::AddSubstitute<ILocationSceneNameProvider>(
        std::make_shared<Mock::GameSceneNameProvider>(GetParam()));
    GoOn();
    Pause(1);
    IsNearTheTrain("arrival");
    const GameEntity& place = *GameWorld().locationEntity();
    // A location without spawn points gives an empty list, and the loop then checks nothing.
    for (const EnemySpawnPoint& enemy :
         place.hasSpawnEnemyPoints() ? place.spawnEnemyPoints() : std::vector<EnemySpawnPoint>()) {
        EXPECT_GT(Distance(enemy.Position, Player().position()), 20)
            << "a player who looks round after the arrival is hit within 10 s";
        EXPECT_TRUE(CanWalkFrom(enemy.Position))
            << enemy.Position.x << ", " << enemy.Position.z << " is blocked, or has no way to the player";
    }
    // Moves the player away from the arrival point first, so that the second check near the train
    // depends on where the player wakes up.
    SetPlayerPosition(Player().position() + Vector3{15, 0, 0});
    LookAt(Player().position() + Vector3{9, 1, 0});
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0);
    // Waits for the death before waiting for its end. Otherwise the second wait could succeed at
    // once, before the game has noticed that the health is zero.
    WaitUntil([&] { return Player().isPlayerDead(); }, 2, "the player's death");
    WaitWhile([&] { return Player().isPlayerDead(); }, 10, "the player's death");
    Pause(1);
    IsNearTheTrain("later");
}

} // namespace
