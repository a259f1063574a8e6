/*
 * Tests what follows once an object is marked as interacted: loot, harvesting, stations, chests,
 * notes, searched containers and handles that stay in use. The fixture runs the named systems in a
 * small world with hand-written services, and each test builds its objects from components and
 * lets frames pass. The systems answer with command and signal entities, which the helpers read
 * and then destroy, so each check sees only what is new. Tests change the fakes between frames,
 * for instance the room in the containers or the lever's permission, to drive the next outcome.
 */
#include "interaction/detect_services.h"
#include "items/fake_containers.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/components/item_commands.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/records/game_mode.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/screen/equipment_windows.h"
#include "model/screen/hud_panels.h"
#include "model/signal.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "places/location_view.h"
#include "train/use_handler.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

// Knows just a head slot and gives the same answer whether or not something is worn there. The 2
// is the slot index that the clothes test expects back.
struct EquipmentView : IEquipmentView {
    int EquipmentSlotsCount() const override { return 4; }
    bool HasSlotOfType(EEquipmentType type) const override { return type == EEquipmentType::Head; }
    EquipmentSlotInfo GetItem(EEquipmentType) const override { return {2, {}}; }
};

// Records each container it is told to show, so a test can check both which one it was and that it
// was shown once.
struct Inspection : IInspectionController {
    std::vector<Uid> shown;
    void Show(Uid container) override { shown.push_back(container); }
    void Hide() override {}
};

// Never detects anything. Focus in these tests comes from flags set on the entities, and only the
// call to `KeepTo` is remembered.
struct Sight : IDetectInteractableService {
    Uid kept;
    float RayCastDistance() const override { return 0; }
    void RayCastDistance(float) override {}
    bool Detect(const Vector3&, const Vector3&) override { return false; }
    void KeepTo(Uid thing) override { kept = thing; }
};

/// Everything in focus reacts to a tap.
struct InteractedTest : testing::Test {
    WorldHarness game{{"HarvestInteractedSystem", "OpenRestorableInteractedSystem", "OpenStationInteractedSystem",
                       "OpenChestInteractedSystem", "OpenDropContainerInteractedSystem", "NoteInteractedSystem",
                       "CollectItemInteractedSystem", "RemoveInteractedSystem", "ShowInspectionSystem",
                       "CompleteInspectionSystem", "OpenContainerAfterInspectionSystem", "UsableInteractedSystem",
                       "UpdateUsableSystem", "CompleteUseSystem", "DestroyStaticEntitiesSystem"}};
    EquipmentView equipmentView;
    Inspection inspection;
    Sight sight;
    FakeContainers containers;
    Uid inventory, equipment;

    // Holds no view until a test assigns one. `Value` reads the field at each call, so the view
    // can be set long after the holder was bound.
    struct Holder : ILocationViewHolder {
        Ref<ILocationView> view;
        Ref<ILocationView> Value() const override { return view; }
    } location;

    InteractedTest() {
        Container& container = *game.container;
        container.Bind<IEquipmentView>().FromInstance(equipmentView);
        container.Bind<IInspectionController>().FromInstance(inspection);
        container.Bind<IDetectInteractableService>().FromInstance(sight);
        container.Bind<ILocationViewHolder>().FromInstance(location);
        container.Bind<IContainerService>().FromInstance(containers);
        Tables::Bind<IObjectsSettingBase>(container);
        Tables::Bind<ILocationSettingsBase>(container);
        // The bag and the worn equipment are two containers that differ by their flag. Their uids
        // are kept so that tests can tell where a found item was sent.
        ContainerContext& context = game.contexts.container();
        ContainerEntity& bag = context.CreateEntity();
        bag.AddUid(inventory = UidGenerator::Next());
        bag.isInventory(true);
        ContainerEntity& worn = context.CreateEntity();
        worn.AddUid(equipment = UidGenerator::Next());
        worn.isEquipment(true);
        // Interacted objects pass the filter of their systems only in this mode, or while swimming
        // if the system allows it. Without this line a tap would do nothing.
        game.game.ReplaceGameMode(GameMode::Game);
        game.Frames();
    }
    // The object has a uid and no type, so a test must add each component that decides which
    // system reacts.
    GameEntity& Thing() {
        GameEntity& thing = game.game.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        return thing;
    }
    // Sets the flag directly, without focus or a press, and returns the requests to store an item.
    // An empty result means that no item was requested.
    std::vector<AddItemToContainerData> Tap(GameEntity& thing) {
        thing.isInteracted(true);
        game.Frames();
        std::vector<AddItemToContainerData> added;
        for (auto* command :
             game.contexts.containerAction().GetGroup(ContainerActionMatcher::AddItemToContainer()).GetEntities()) {
            // The data is copied before its command is destroyed, so callers can still use it,
            // including its `SuccessAction`, after the command is gone.
            added.push_back(command->addItemToContainer().Data);
            command->Destroy();
        }
        return added;
    }
    /// Returns the windows that were requested since the last call.
    std::string Signals() {
        std::string opened;
        for (SignalEntity* signal : game.contexts.signal()
                                        .GetGroup(SignalMatcher::AnyOf(
                                            SignalMatcher::SignalOpenChest(), SignalMatcher::SignalOpenStation(),
                                            SignalMatcher::SingalOpenRestorable(),
                                            SignalMatcher::SignalOpenDropContainer(), SignalMatcher::SignalIOpenNote()))
                                        .GetEntities()) {
            // These are separate checks, so an entity that carried two signals would add both
            // words.
            if (signal->hasSignalOpenChest()) opened += "chest ";
            if (signal->hasSignalOpenStation()) opened += "station ";
            if (signal->hasSingalOpenRestorable()) opened += "repair ";
            if (signal->hasSignalOpenDropContainer()) opened += "container ";
            if (signal->hasSignalIOpenNote()) opened += "note ";
            signal->Destroy();
        }
        return opened;
    }
};

// The view gives the same answer both times, so the worn item created in between is what sends the
// second helmet to the inventory. There it gets no fixed slot.
TEST_F(InteractedTest, FoundClothesAreWornIfPossible) {
    GameEntity& helmet = Thing();
    helmet.AddObjectType(EObjectType::FootballHelmet);
    helmet.isLoot(true);
    auto added = Tap(helmet);
    ASSERT_EQ(added.size(), 1u);
    EXPECT_EQ(added[0].ContainerUid, equipment);
    EXPECT_EQ(added[0].SlotIndex, 2);
    EXPECT_EQ(added[0].MaxItemCountInSlot, 1);
    // The flag has to be gone after a tap, so that the next tap adds it anew and triggers the
    // systems again.
    EXPECT_FALSE(helmet.isInteracted());
    EXPECT_TRUE(helmet.Exists()); // nobody has taken it yet

    ContainerItemEntity& worn = game.contexts.containerItem().CreateEntity();
    worn.AddInContainer(equipment);
    worn.AddEquippable(EEquipmentType::Head);
    added = Tap(helmet);
    EXPECT_EQ(added.at(0).ContainerUid, inventory);
    EXPECT_FALSE(added[0].SlotIndex);
    // Calls by hand what runs once the item is stored. Only then is the helmet marked as
    // destroyed, so it is not lost if no container takes it.
    added[0].SuccessAction(worn.hasUid() ? worn.uid() : Uid{77});
    EXPECT_TRUE(helmet.isTemp() && helmet.isDestroyed());
    added[0].SuccessAction(Uid{77}); // the item is gone, which does not matter
}

// Unlike the helmet, coins vanish in the same tap that requests them, without waiting for
// `SuccessAction`. A second tap has nothing left to take.
TEST_F(InteractedTest, CoinsCanBeTakenOnlyOnce) {
    GameEntity& coins = Thing();
    coins.AddObjectType(EObjectType::Coin);
    coins.isLoot(true);
    EXPECT_EQ(Tap(coins).size(), 1u);
    EXPECT_FALSE(coins.Exists());
}

// Durability starts at 5. The first tap does nothing, the second gives wood and leaves 4, and the
// third finds no room and leaves 4.
TEST_F(InteractedTest, ABlowWearsOutTheTreeAndTheTool) {
    location.view = game.engine.scenes.Create("Village").Add<LocationView>();
    GameEntity &player = Thing(), &axe = Thing(), &tree = Thing();
    player.isPlayer(true);
    player.AddItemInHands(axe.uid());
    tree.AddObjectType(EObjectType::Tree);
    tree.isResource(true);
    tree.AddOwner(Uid{1000});
    tree.AddDurability(5);
    EXPECT_TRUE(Tap(tree).empty()); // the item in hand is not a tool
    axe.isTool(true);
    auto added = Tap(tree);
    ASSERT_EQ(added.size(), 1u);
    EXPECT_EQ(added[0].ObjectType, EObjectType::Wood);
    EXPECT_EQ(tree.durability(), 4);
    EXPECT_EQ(sight.kept, tree.uid());
    // The group stays live and `Tap` does not destroy these commands. A count that is still 1 at
    // the end shows that the failed blow did not wear out the axe.
    auto worn = game.contexts.containerAction().GetGroup(ContainerActionMatcher::ChangeItemDurability());
    EXPECT_EQ(worn.Count(), 1);

    containers.hasRoom = false;
    EXPECT_EQ(Tap(tree).size(), 1u); // tells the player that there is no room
    EXPECT_EQ(tree.durability(), 4);
    EXPECT_EQ(worn.Count(), 1);
}

// The station and its repair state are entities in two contexts, linked by the same uid. Setting
// `isRestored` on the second one is enough to change which window opens.
TEST_F(InteractedTest, ABrokenStationOpensTheRepairWindow) {
    GameEntity& station = Thing();
    station.AddStation(EStationType::BasicWorkbench);
    RestorableEntity& broken = game.contexts.restorable().CreateEntity();
    broken.AddUid(station.uid());
    Tap(station);
    EXPECT_EQ(Signals(), "repair ");
    broken.isRestored(true);
    Tap(station);
    EXPECT_EQ(Signals(), "station ");
}

TEST_F(InteractedTest, ASwimmerCanOpenNotesAndContainersButNoChest) {
    GameEntity &chest = Thing(), &other = Thing(), &note = Thing(), &container = Thing();
    chest.isChest(true);
    other.isChest(true);
    note.isNote(true);
    container.isDropContainer(true);
    // Both chests are interacted in the same frame, but such a system opens only the last object
    // of the batch, so one window is expected.
    other.isInteracted(true);
    Tap(chest);
    EXPECT_EQ(Signals(), "chest ");
    game.game.ReplaceGameMode(GameMode::Swimming);
    // The chest is tapped as well, and its missing word shows that its system ignores taps while
    // the player swims.
    for (GameEntity* thing : {&chest, &note, &container}) Tap(*thing);
    EXPECT_EQ(Signals(), "note container ");
    EXPECT_TRUE(note.isOpened());
}

TEST_F(InteractedTest, ASearchOpensTheContainerUnlessInterrupted) {
    GameEntity& container = Thing();
    container.isDropContainer(true);
    container.AddInspectionTime(3);
    // Plays one search without waiting: the countdown is set, then removed as if it had run out.
    // The result counts all commands so far, so 0 and then 1 means that the second search added
    // one.
    auto search = [&] {
        container.isBeingInspected(true);
        container.ReplaceCountdown(3);
        game.Frames();
        container.RemoveCountdown();
        game.Frames(2);
        return game.contexts.action().GetGroup(ActionMatcher::InteractedWithDropContainer()).Count();
    };
    container.isInteracting(true);
    game.Frames();
    EXPECT_EQ(inspection.shown, std::vector{container.uid()});
    container.isInspectionInterrupted(true);
    EXPECT_EQ(search(), 0);
    EXPECT_FALSE(container.isInspected() || container.isBeingInspected());
    // The test does not clear the interruption itself. This search succeeds only because the first
    // one used it up.
    EXPECT_EQ(search(), 1);
    EXPECT_TRUE(container.isInspected());
}

// Writes down the calls in order. `Reset` is left out, so it never shows in the expected strings.
struct Lever : IUseHandler {
    bool allowed = true;
    std::string calls;
    bool CanBeUsed(GameEntity&, GameEntity*) override { return allowed; }
    void PreHandleUseBegin(GameEntity&, GameEntity*) override { calls += "pre "; }
    void HandleUseBegin(GameEntity&, GameEntity*) override { calls += "begin "; }
    void HandleUseExecute(GameEntity&, GameEntity*) override { calls += "use "; }
    void HandleUseComplete(GameEntity&, GameEntity*) override { calls += "end "; }
    void Reset(GameEntity&) override {}
};

TEST_F(InteractedTest, ALeverIsInUseUntilItIsTouchedAgainOrBlocked) {
    Lever lever;
    GameEntity &train = Thing(), &handle = Thing();
    handle.AddOwner(train.uid());
    handle.AddUseHandle(&lever);
    handle.isUsable(true);
    // Clears the record first, so the result covers this tap and the frame after it.
    auto tap = [&] {
        lever.calls.clear();
        Tap(handle);
        game.Frames();
        return lever.calls;
    };
    lever.allowed = false;
    EXPECT_EQ(tap(), "pre ");
    lever.allowed = true;
    EXPECT_EQ(tap(), "pre begin use ");
    EXPECT_EQ(tap(), "use end ");
    // Starts the use again, so that the block below hits a lever that is in use.
    tap();
    lever.allowed = false;
    lever.calls.clear();
    game.Frames(3);
    // Three frames pass but the use ends once, and no further use is carried out after the block.
    EXPECT_EQ(lever.calls, "end ");
    // A locked handle does not even get the `pre` call, which a handle that is merely not allowed
    // still gets.
    handle.isLocked(true);
    EXPECT_EQ(tap(), "");
}

} // namespace
