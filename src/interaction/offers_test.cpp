/*
 * Tests what the use button offers for an object in focus and what the commands behind a press do.
 * The fixture plays most of the services itself and writes their calls, together with door
 * signals, as short words into one string, so a test can check side effects and their order at
 * once. Tests create action entities for a look, a press or looking away, run a frame, and then
 * check the offer, the flags on the objects or that string. Some put a look and a press into the
 * same frame, because there the order of handling decides which object is used.
 */
#include "building/constructions_service.h"
#include "enemies/noises.h"
#include "interaction/interact_parameters.h"
#include "items/execute_action_service.h"
#include "items/item_harness.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/components/constructions_map.h"
#include "model/components/hits.h"
#include "model/components/interact_info.h"
#include "model/components/noise.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/game_mode.h"
#include "model/records/object_type.h"
#include "model/screen/hud_panels.h"
#include "model/screen/item_windows.h"
#include "model/signals/missions.h"
#include "model/signals/prompts.h"
#include "model/systems/action_commands.h"
#include "places/harvest_tools.h"
#include "world/ray_cast_provider.h"

#include <gtest/gtest.h>

using enum EObjectType;

namespace {

struct InteractionTest : testing::Test,
                         IBlockageRemoveViewController,
                         IInspectionController,
                         IExecuteActionService,
                         INoiseService,
                         IRayCastProvider,
                         IConstructionsService {
    // A filter system that accepts an object destroys the look command, so later ones leave it
    // alone. `InteractingClearFilterSystem` destroys the command whatever the object is, so it has
    // to run after all the filters.
    ItemWorld world{{"InteractedWithBlockageSystem",
                     "InteractedWithDoorSystem",
                     "InteractedWithDropContainerSystem",
                     "InteractedWithItemSystem",
                     "InteractedWithNoiseSourceSystem",
                     "InterruptInspectingSystem",
                     "HideInspectionSystem",
                     "RemoveInteractingFromItemSystem",
                     "InteractingPlacementFilterSystem",
                     "InteractingStationFilterSystem",
                     "InteractingPlacedObjectFilterSystem",
                     "InteractingChestFilterSystem",
                     "InteractingResourceFilterSystem",
                     "InteractingDropContainerFilterSystem",
                     "InteractingBlockageFilterSystem",
                     "InteractingNoteFilterSystem",
                     "InteractingUsableFilterSystem",
                     "InteractingLootFilterSystem",
                     "InteractingDoorFilterSystem",
                     "InteractingLadderFilterSystem",
                     "InteractingClearFilterSystem"}};
    GameContext& game = world.contexts.game();
    ActionContext& action = world.contexts.action();
    // Collects the words in the order of the calls. `Told` reads and empties it.
    std::string told;
    // The payment handed to `Execute`, kept so that a test can choose when to pay, how, and how
    // often.
    PaidAction pay;
    Subscription lockedDoor, door, window;

    InteractionTest() {
        Container& container = *world.container;
        // Makes an axe the tool for trees. The resource tests depend on this pair.
        world.Table<IToolForHarvestBase>(R"({ "toolHarvests": [["Axe", ["Tree"]]] })");
        // The fixture has several interfaces as base classes, so each cast picks the one that is
        // bound.
        container.Bind<IBlockageRemoveViewController>().FromInstance(
            static_cast<IBlockageRemoveViewController&>(*this));
        container.Bind<IInspectionController>().FromInstance(static_cast<IInspectionController&>(*this));
        container.Bind<IExecuteActionService>().FromInstance(static_cast<IExecuteActionService&>(*this));
        container.Bind<INoiseService>().FromInstance(static_cast<INoiseService&>(*this));
        container.Bind<IRayCastProvider>().FromInstance(static_cast<IRayCastProvider&>(*this));
        container.Bind<IConstructionsService>().FromInstance(static_cast<IConstructionsService&>(*this));
        DeclareSignals<SignalShowLockedDoor, SignalDoorInteracted>(container, {.subscriberNeeded = false});
        DeclareSignals<SignalOpenWindow>(container, {.id = EWindowLayer::Local, .subscriberNeeded = false});
        // A locked door and a used door send different signals, so the words show which way the
        // system went.
        lockedDoor =
            world.bus.Subscribe<SignalShowLockedDoor>([this](const SignalShowLockedDoor&) { told += "locked;"; });
        door = world.bus.Subscribe<SignalDoorInteracted>(
            [this](const SignalDoorInteracted& s) { told += s.Open ? "open;" : "shut;"; });
        game.ReplaceGameMode(GameMode::Game);
        world.Frames();
    }
    // The object always has a type, even if it is `None`. Tests therefore change it with
    // `ReplaceObjectType`, and `IsFloor` can read it without a check.
    GameEntity& Object(EObjectType type = None) {
        GameEntity& object = game.CreateEntity();
        object.AddUid(UidGenerator::Next());
        object.AddObjectType(type);
        return object;
    }
    // Empties the record while returning it, so each check covers only what happened since the
    // previous one.
    std::string Told() { return std::exchange(told, {}); }

    void Configure(Uid) override { told += "window;"; }
    // Writes nothing, unlike `Hide`, so starting to look at a container adds no word to the
    // expected strings.
    void Show(Uid) override {}
    void Hide() override { told += "hide;"; }
    // Only notes the price and stores the action. Nothing is paid until the test calls `pay`.
    void Execute(const std::string&, int coinsPrice, const std::string&, PaidAction executeAction,
                 EIapSourceType) override {
        told += Format("{0} coins;", coinsPrice);
        pay = std::move(executeAction);
    }
    GameEntity* GetNoiseInRange(const Vector3&, float) override { return nullptr; }
    void CreateNoise(const Vector3&, ENoiseType) override {}
    void CreateNoiseOnSource(GameEntity&) override { told += "noise;"; }
    void DestroyAllNoise() override {}

    Vector3 GetMapPositionByRayCast(float, float) override { return {}; }
    Vector3 GetMapPositionByLayerAndTag(float, float, bool&) override { return {}; }
    bool IsPlayerStayOnFloorLayer() override { return false; }
    // The one ray cast with a result. Its point {1, 2, 3} is what the last test expects to find on
    // the used object.
    RayCastHitPoint GetHitPoint(uint32_t) override { return {{1, 2, 3}, {0, 1, 0}, 4}; }
    bool Raycast(const Vector3&, const Vector3&, RaycastHit&, float, uint32_t, Triggers) override { return false; }
    bool SphereCast(const Vector3&, float, const Vector3&, RaycastHit&, float, uint32_t, Triggers) override {
        return false;
    }
    int OverlapSphereNonAlloc(const Vector3&, float, std::span<Collider*>, uint32_t, Triggers) override { return 0; }
    int SphereCastNonAlloc(const Vector3&, float, const Vector3&, std::span<RaycastHit>, float, uint32_t,
                           Triggers) override {
        return 0;
    }
    int OverlapBoxNonAlloc(const Vector3&, const Vector3&, std::span<Collider*>, const Quaternion&, uint32_t,
                           Triggers) override {
        return 0;
    }

    GameEntity* GetClosestContainer() const override { return nullptr; }
    bool IsFloor(const GameEntity& entity) const override { return entity.objectType() == WoodenFloor; }
    bool CanBuild(GameEntity&, EObjectType, const ConstructionPlace&, int, FindContainerResult&,
                  std::optional<Uid>) const override {
        return false;
    }
    // Refuses to move floors. This is why the upper floor in the table below gets an offer without
    // success.
    bool CanMove(GameEntity&, EObjectType type, const ConstructionPlace&, const Quaternion&) const override {
        return type != WoodenFloor;
    }
    bool StaysUp(const GameEntity&) const override { return true; }
    void ConstructionDestroyed(GameEntity&) override {}
};

} // namespace

// Runs one look per row and compares the offer as text: the type of interaction, then ", but no"
// if it would fail, or an empty string if nothing is offered.
TEST_F(InteractionTest, EachTypeOfObjectOffersItsAction) {
    struct Case {
        std::string name;
        GameMode mode;
        std::function<void(GameEntity&)> make;
        std::string offer;
    };
    GameEntity& house = Object();
    // Makes the object a part of the house. Height matters for floors: at y = 1 the floor gets a
    // refused offer and at y = 0 none, while a wall at y = 0 can be moved.
    auto place = [&](GameEntity& object, int y) {
        object.AddPlace({0, y, 0});
        object.AddParent(house.uid());
        object.AddRotation({});
    };
    // Some rows differ only in the mode or in one flag. The same station gives "Station" in the
    // game but "Placement" while building, and a tree without `isCanBeInteracted` offers nothing.
    for (auto& [name, mode, make, offer] : std::vector<Case>{
             {"station", GameMode::Game, [](auto& o) { o.AddStation({}); }, "Station"},
             {"station while building", GameMode::Placement, [](auto& o) { o.AddStation({}); }, "Placement"},
             {"wall to move", GameMode::PreEditPlacement, [&](auto& o) { place(o, 0); }, "PlacedObject"},
             {"upper floor that carries something", GameMode::PreEditPlacement,
              [&](auto& o) { o.ReplaceObjectType(WoodenFloor), place(o, 1); }, "PlacedObject, but no"},
             {"ground floor", GameMode::PreEditPlacement,
              [&](auto& o) { o.ReplaceObjectType(WoodenFloor), place(o, 0); }, ""},
             {"chest", GameMode::Game, [](auto& o) { o.isChest(true); }, "Chest"},
             {"resource without the tool", GameMode::Game,
              [](auto& o) { o.isResource(true), o.isCanBeInteracted(true), o.ReplaceObjectType(Tree); },
              "Resource, but no"},
             {"resource that is used up", GameMode::Game,
              [](auto& o) { o.isResource(true), o.ReplaceObjectType(Tree); }, ""},
             {"container", GameMode::Game, [](auto& o) { o.isDropContainer(true); }, "DropContainer"},
             {"blockage", GameMode::Game, [](auto& o) { o.isBlockage(true), o.AddBlockageVo({}); }, "Usable"},
             {"note", GameMode::Game, [](auto& o) { o.isNote(true); }, "Note"},
             {"loot", GameMode::Game, [](auto& o) { o.isLoot(true); }, "Loot"},
             {"door", GameMode::Game, [](auto& o) { o.AddDoor({}); }, "Door"},
             {"ladder", GameMode::Game, [](auto& o) { o.isLadder(true), o.AddBounds({}); }, "Ladder"},
             {"a stone", GameMode::Game, [](auto&) {}, ""},
         }) {
        game.ReplaceGameMode(mode);
        // An object that no filter accepts leaves the current offer as it is. Without this line,
        // rows that expect nothing would see the offer of the row before.
        game.ReplaceInteractInfo(std::nullopt);
        // Every object starts with the type `Chest`, yet the last row offers nothing. For a chest
        // it is the flag that counts, not the type.
        GameEntity& object = Object(Chest);
        make(object);
        action.CreateEntity().AddInteractingWithItem(object.uid());
        world.Frames();
        auto& info = game.interactInfo();
        EXPECT_EQ(info ? Format("{0}", info->Type) + (info->Success ? "" : ", but no") : "", offer) << name;
        // The offer must also carry the uid of this row's object, since a press looks up its
        // target by that uid.
        EXPECT_TRUE(!info || info->Parameters->GetInteractedObjectUid() == object.uid()) << name;
    }
}

// Looking at the tree is enough to request the axe from the inventory; no press is needed. The
// durability of 25 becomes a coefficient of 0.25, as a new axe counts as 100 here.
TEST_F(InteractionTest, TheToolForAResourceIsEquipped) {
    GameEntity& tree = Object(Tree);
    tree.isResource(true);
    tree.isCanBeInteracted(true);
    ContainerItemEntity& axe = world.Put(Axe, 1, world.inventory, 2);
    axe.ReplaceDurability(25);
    action.CreateEntity().AddInteractingWithItem(tree.uid());
    world.Frames();
    ActionEntity* equip = action.GetGroup(ActionMatcher::EquipItem()).GetSingleEntity();
    // Stops the test here if no command was created, because the next line reads from it.
    ASSERT_TRUE(equip);
    EXPECT_EQ(equip->equipItem().ItemUid, axe.uid());
    EXPECT_TRUE(tree.isInteracting());
    // The cast to a reference throws if the offer has parameters of another class, so the test
    // fails instead of reading wrong fields.
    auto& parameters = dynamic_cast<const ResourceInteractParameters&>(*game.interactInfo()->Parameters);
    EXPECT_EQ(parameters.RemainToolDurabilityCoeff, 0.25f);
}

// The door starts shut, so two uses give "open;" and "shut;". The third finds it locked and gives
// "locked;" alone, without moving the door.
TEST_F(InteractionTest, ADoorOpensUnlessItIsLocked) {
    GameEntity& object = Object();
    object.AddDoor({});
    auto use = [&] {
        action.CreateEntity().AddInteractedWithDoor(object.uid());
        world.Frames();
    };
    use();
    use();
    object.isLocked(true);
    use();
    EXPECT_EQ(Told(), "open;shut;locked;");
}

// The same command does three things in turn, depending on the state. The search comes first even
// though the container is locked, then the price is asked, and only an unlocked container becomes
// interacted.
TEST_F(InteractionTest, AContainerIsSearchedThenUnlockedThenOpened) {
    GameEntity& object = Object();
    object.isDropContainer(true);
    object.isLocked(true);
    object.AddCoins(80);
    object.AddInspectionTime(3);
    auto use = [&] {
        action.CreateEntity().AddInteractedWithDropContainer(object.uid());
        world.Frames();
    };
    use();
    EXPECT_TRUE(object.isBeingInspected());
    EXPECT_EQ(object.countdown().CurrentTimeS, 3);
    // Ends the search by hand, since the systems in this world only start or interrupt one.
    object.isInspected(true);
    use();
    EXPECT_EQ(Told(), "80 coins;");
    EXPECT_FALSE(object.isInteracted());
    EXPECT_TRUE(pay(CompleteActionSourceType::Ads));
    // Paying only creates a command to unlock. The lock itself stays until the test removes it
    // below.
    EXPECT_EQ(action.GetGroup(ActionMatcher::UnlockDropContainer()).Count(), 1);
    object.isLocked(false);
    // The stored action can be called after the lock has gone. It must then return false, so that
    // nothing is charged.
    EXPECT_FALSE(pay(CompleteActionSourceType::Coins)) << "the player pays for a container that is already open";
    use();
    EXPECT_TRUE(object.isInteracted());
}

// Looking away has to undo the whole focus: the flags of the object and its owner, the countdown,
// the window and the offer.
TEST_F(InteractionTest, LookingAwayEndsTheSearch) {
    GameEntity &zombie = Object(), &object = Object();
    zombie.isInteracting(true);
    object.isInteracting(true);
    object.AddOwner(zombie.uid());
    object.AddInspectionTime(3);
    object.AddCountdown(2);
    object.isBeingInspected(true);
    // The offer must name this object, because it is cleared only if it belongs to the thing that
    // the player looks away from. The class of the parameters does not matter for that.
    game.ReplaceInteractInfo(
        InteractInfo{InteractType::DropContainer, std::make_shared<UsableInteractParameters>(object.uid())});
    ActionExtensions::CreateRemoveInteracting(action, object.uid());
    world.Frames();
    EXPECT_TRUE(object.isInspectionInterrupted());
    EXPECT_FALSE(object.hasCountdown() || object.isInteracting() || zombie.isInteracting() || game.interactInfo());
    EXPECT_EQ(Told(), "hide;");

    // A countdown is not always a search. The stump is not being inspected, so its 600 must
    // survive the same command.
    GameEntity& stump = Object(); // it grows again
    stump.isResource(true);
    stump.AddCountdown(600);
    ActionExtensions::CreateRemoveInteracting(action, stump.uid());
    world.Frames();
    EXPECT_TRUE(stump.hasCountdown());
}

/// The player may turn to the next object in the frame in which they press the use button.
TEST_F(InteractionTest, APressUsesOnlyTheObjectThatWasInFocus) {
    GameEntity &apple = Object(), &thread = Object();
    for (GameEntity* object : {&apple, &thread}) object->isLoot(true);
    action.CreateEntity().AddInteractingWithItem(apple.uid());
    world.Frames();
    // The press, the look away and the new look all wait for the same frame. If the focus moved to
    // the thread before the press was handled, the press would use the thread instead of the
    // apple.
    action.CreateEntity().isInteractedWithItem(true);
    ActionExtensions::CreateRemoveInteracting(action, apple.uid());
    action.CreateEntity().AddInteractingWithItem(thread.uid());
    world.Frames();
    EXPECT_TRUE(apple.isInteracted());
    EXPECT_TRUE(thread.isInteracting());
    EXPECT_FALSE(thread.isInteracted()) << "one press uses two objects";
}

/// The player may turn to a box in the frame in which they use something else.
TEST_F(InteractionTest, ABoxInFocusIsOpenedOnlyByItsOwnCommand) {
    // Runs once with an ordinary owner and once with an enemy, as a body and its box share the
    // focus only if the owner is an enemy.
    for (bool isOfEnemy : {false, true}) {
        SCOPED_TRACE(isOfEnemy);
        GameEntity &owner = Object(), &box = Object();
        if (isOfEnemy) owner.AddEnemyType(EEnemyType::T1_Zombie_simple);
        box.AddOwner(owner.uid());
        box.isDropContainer(true);
        box.isLocked(true);
        action.CreateEntity().AddInteractingWithItem(box.uid());
        // This general press must leave the locked box alone. Only `InteractedWithDropContainer`
        // may open it, as that command checks the search and the lock first.
        action.CreateEntity().isInteractedWithItem(true);
        world.Frames();
        EXPECT_TRUE(box.isInteracting());
        EXPECT_FALSE(box.isInteracted()) << "the box opens although it is locked";
        EXPECT_EQ(owner.isInteracting(), isOfEnemy);
        // The press still reaches the enemy that owns the box, while an ordinary owner gets
        // neither flag.
        EXPECT_EQ(owner.isInteracted(), isOfEnemy);
    }
}

TEST_F(InteractionTest, TheOfferedObjectIsUsedAtThePointLookedAt) {
    DeclareSignals<SignalInfoMessage>(*world.container, {.subscriberNeeded = false});
    GameEntity &radio = Object(), &blockage = Object(), &other = Object();
    // Only the radio is in focus, so the general press must mark it and leave the other object
    // untouched.
    radio.isInteracting(true);
    action.CreateEntity().isInteractedWithItem(true);
    action.CreateEntity().AddInteractedWithNoiseSource(radio.uid());
    action.CreateEntity().AddInteractedWithBlockage(blockage.uid());
    world.Frames();
    EXPECT_TRUE(radio.isInteracted() && !other.isInteracted());
    EXPECT_EQ(radio.interactedInfo().Info.at(0).HitPoint, (Vector3{1, 2, 3}));
    EXPECT_TRUE(blockage.isOpened());
    // The noise command was created first, yet "window;" comes first. The order follows the
    // systems, not the creation of the commands.
    EXPECT_EQ(Told(), "window;noise;");
}
