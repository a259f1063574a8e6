/*
 * Tests crafting from the player's command to its effect: a test puts items into containers,
 * creates a command entity, runs frames, and compares the slot, the inventory and the payments.
 * The fixture binds the real crafting services to small tables and a fake purse, and collects
 * signals in one string, so that their order is tested too. Nothing happens until frames run, so
 * commands created before the same call are handled together. The last tests use a second fixture,
 * whose station must be repaired before it has a slot to craft in.
 */
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "crafting/restoration.h"
#include "crafting/station_setup.h"
#include "engine/log/log.h"
#include "engine/time/date_time.h"
#include "items/container_actions.h"
#include "items/fake_titles.h"
#include "items/item_harness.h"
#include "items/purse.h"
#include "model/components/craft_request.h"
#include "model/components/reward_vo.h"
#include "model/container_action.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game.h"
#include "model/player_action.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/restorable_action.h"
#include "model/screen/fake_equipment_view.h"
#include "model/signal.h"
#include "model/systems/common_systems.h"
#include "model/systems/engine_time_provider.h"

#include <gmock/gmock.h>

using enum EObjectType;
using testing::ElementsAre;

namespace {

/// The player has what is in the inventory, and always enough points and coins.
struct PurseAndInventory final : Purse {
    explicit PurseAndInventory(ItemWorld& world) : world(world) {}
    ItemWorld& world;

    // Counts what the player has at the moment of the call, one entry at a time.
    bool HasItemsForTransaction(const std::vector<ItemVo>& items) override {
        return std::ranges::all_of(items, [&](auto& item) {
            return world.Service<IContainerService>().GetCurrentPlayerCountByType(item.Type) >= item.Count;
        });
    }
    // Takes the items and runs the action within the same call, without asking whether there are
    // enough. Callers have to use HasItemsForTransaction first.
    void TransactItems(const std::vector<ItemVo>& items, std::function<void()> action) override {
        world.Service<IContainerService>().RemoveItemsFromPlayer(items, ItemFromContainerSource::Use);
        action();
    }
};

// Each test gets a new world with one BasicWorkbench at its first level. The numbers in the tables
// below are the source of the expected values in the tests, so changing one means recalculating
// those.
struct CraftingTest : testing::Test {
    ItemWorld world{{"restoration.cpp", "speed_up.cpp", "craft.cpp", "add_items.cpp", "move_items.cpp",
                     "station_upgrades.cpp", "EngineTimeProvider", "BlueprintInitializeSystem",
                     "FrictionlessCraftSystem", "BlueprintCompleteFrictionlessCraftSystem",
                     "StationCompleteFrictionlessCraftSystem", "BrokenThingSystem"}};
    Contexts& contexts = world.contexts;
    PurseAndInventory purse{world};
    FakeEquipmentView equipment;
    FakeTitles titles;
    Uid station = UidGenerator::Next();
    // What the player would hear of, in order, each entry ending in a semicolon. Tests clear it
    // between steps if they want only the news.
    std::string told;
    Subscriptions listening;

    CraftingTest() {
        Container& container = *world.container;
        container.Bind<Clock>().FromInstance(world.clock);
        container.BindInterfacesTo<DateTimeService>().AsSingle();
        BindCountdownSystems(container);
        container.Bind<ITransactionService>().FromInstance(purse);
        container.Bind<IEquipmentView>().FromInstance(equipment);
        container.Bind<IObjectLocalizer>().FromInstance(titles);
        world.Table<ITransactionBase>(R"({ "survivalPointsPerCoins": 10 })");
        // Nails take time and wood, bats take neither, and the Ak47 needs level 3. The Stove has a
        // recipe but no row in the bonus and upgrade tables below, which one test depends on.
        world.Table<IStationReceiptsBase>(R"({ "receipts": [
            { "stationType": "BasicWorkbench", "watchAdToCountEquivalent": 5, "requiredStationLevel": 1, "processTimeS": 60, "skipTimePrice": 4,
              "income": [["Wood", 2]], "outcome": ["Nail", 2] },
            { "stationType": "BasicWorkbench", "requiredStationLevel": 1, "processTimeS": 0, "income": [], "outcome": ["BaseballBat", 3] },
            { "stationType": "BasicWorkbench", "requiredStationLevel": 3, "processTimeS": 10, "income": [], "outcome": ["Ak47", 1] },
            { "stationType": "Stove", "processTimeS": 30, "outcome": ["Nail", 1] } ] })");
        world.Table<IBlueprintReceiptsBase>(
            R"({ "receipts": [[1, [["Wood", 1]], ["WoodenFloor", 3]], [1, [["Nail", 1]], ["FootballHelmet", 1]]] })");
        // There is no row for level 3, so that level uses the 50 percent of level 2.
        world.Table<IStationLevelBonusBase>(R"({ "values": [["BasicWorkbench", [[1, 0], [2, 50]]]] })");
        // Level 2 costs 3 Stone and level 3 costs 7, and each upgrade takes 600 s.
        world.Table<IStationUpgradeBase>(
            R"({ "values": [["BasicWorkbench", [[2, 600, [["Stone", 3]]], [3, 600, [["Stone", 7]]]]]] })");
        // A repair takes 600 s, costs 30 coins to skip from its start, and needs 3 Wood and 2
        // Stone.
        world.Table<IRestorableBase>(R"({ "settings": [["Workbench", 600, 30, [["Wood", 3], ["Stone", 2]]]] })");
        container.BindInterfacesTo<ContainerItemService>().AsSingle();
        container.BindInterfacesTo<StationReceiptService>().AsSingle();
        container.BindInterfacesTo<BlueprintReceiptService>().AsSingle();
        container.BindInterfacesTo<StationSlotService>().AsSingle();
        container.BindInterfacesTo<StationCraftService>().AsSingle();
        container.BindInterfacesTo<BlueprintCraftService>().AsSingle();
        container.BindInterfacesTo<StationCraftSpeedUpService>().AsSingle();
        container.BindInterfacesTo<StationUpgradeService>().AsSingle();
        container.BindInterfacesTo<RestorableFactory>().AsSingle();
        container.BindInterfacesTo<RestorableService>().AsSingle();
        container.BindInterfacesTo<RestorableDestructor>().AsSingle();
        // SignalInfoMessage has no subscriber in this fixture, so sending it must be allowed
        // without one.
        DeclareSignals<CraftResponse, SpeedUpCraftingItemResponse, SignalInfoMessage>(container,
                                                                                      {.subscriberNeeded = false});
        // The count is that of a single craft, not of the whole order: four crafts of nails are
        // told as 2, while the slot holds 8.
        listening += world.bus.Subscribe<CraftResponse>(
            [this](const CraftResponse& r) { told += Format("made {0} {1};", r.ItemCount, r.ItemType); });
        listening +=
            world.bus.Subscribe<SignalAlert>([this](const SignalAlert& alert) { told += alert.Message + ";"; });
        listening += world.bus.Subscribe<SignalStationUpgraded>([this] { told += "upgraded;"; });
        listening += world.bus.Subscribe<SignalCannotExpandDuringCraft>([this] { told += "full;"; });
        listening += world.bus.Subscribe<SpeedUpCraftingItemResponse>(
            [this](const SpeedUpCraftingItemResponse& r) { told += Format("faster for {0};", r.SurvivalPointsPrice); });
        world.Frames();
        CraftStationExtensions::CreateStation(contexts.craftStation(), station, world.player,
                                              EStationType::BasicWorkbench);
    }

    CraftStationEntity& Station() { return *contexts.craftStation().GetEntityWithUid(station); }
    // The slot is made here and not in the constructor, so that a derived fixture can replace this
    // step and start with a station that has none.
    void SetUp() override { world.Service<IStationSlotService>().InitStationSlot(station); }
    // Needs a station that already has its slot, as the pointer is used unchecked.
    std::string Slot() {
        auto* slot = world.Service<IStationSlotService>().GetStationSlot(station);
        return slot->hasObjectType() ? Format("{0} {1}", slot->count(), slot->objectType()) : "empty";
    }
    CraftStationActionEntity& Command() { return contexts.craftStationAction().CreateEntity(); }
    // Runs one frame, so the command has been handled on return, but a craft that takes time has
    // only begun.
    void Craft(EObjectType type, int amount, std::function<void()> action = {}) {
        Command().AddCraft(CraftRequest::Station(station, type, amount, action));
        world.Frames();
    }
    // Time passes in steps of a quarter of a second, so that countdowns run through many frames as
    // in the game and do not jump to their end.
    void Seconds(int seconds) { world.Frames(seconds * 4, 0.25f); }
};

} // namespace

// With the 50 percent bonus of level 2, a craft takes 60 / 1.5 = 40 s, so four take 160 s. They
// use 8 of the 9 Wood and give 8 Nails.
TEST_F(CraftingTest, CraftingAtAStationTakesTime) {
    world.Put(Wood, 9, world.inventory, 0);
    Station().ReplaceLevel(2);
    Craft(Nail, 4, [this] { told += "acted;"; });
    // The action of the request runs before the response is sent.
    EXPECT_EQ(told + Slot(), "acted;made 2 Nail;8 Nail");
    EXPECT_EQ(world.In(world.inventory), "0: 1 Wood");
    // Four unfinished crafts at 4 coins each. The price falls with each finished craft, so it is 4
    // while the last one is being made.
    EXPECT_EQ(Station().coins(), 16);
    EXPECT_EQ(contexts.playerAction().GetGroup(PlayerActionMatcher::CraftItem()).Count(), 1);

    told.clear();
    // The station is occupied, so the order is refused with an alert and the running craft goes
    // on.
    Craft(Nail, 1);
    EXPECT_EQ(told, "Press take button to collect previous item;");
    // One second before the end of the 160 s, so the station must still be at work.
    Seconds(159); // 40 s for each at this level
    EXPECT_TRUE(Station().isInProcessing());
    EXPECT_EQ(Station().coins(), 4);
    Command().AddTakeCraftedItem(station); // too early
    Seconds(3);
    EXPECT_TRUE(Station().isCompleted());
    EXPECT_FALSE(Station().hasCoins());
    EXPECT_EQ(Slot(), "8 Nail");

    // Two presses in the same frame must hand over the 8 Nails only once.
    for (int press = 0; press < 2; press++) Command().AddTakeCraftedItem(station);
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 1 Wood, 1: 8 Nail");
    EXPECT_EQ(Slot(), "empty");
    EXPECT_FALSE(Station().isCompleted());
}

// Two crafts need 4 Wood and the player has 3. The plain order takes nothing and offers a purchase
// instead; the paid order then takes the 3 Wood that are there and 8 coins for the rest.
TEST_F(CraftingTest, MissingIngredientsCanBePaidFor) {
    world.Put(Wood, 3, world.inventory, 0);
    Craft(Nail, 2);
    EXPECT_EQ(told + Slot(), "empty");
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalFrictionlessCraft()).Count(), 1);
    EXPECT_EQ(world.In(world.inventory), "0: 3 Wood");

    FrictionlessCraftRequest request{.StationUid = station,
                                     .CraftItemType = Nail,
                                     .InitialCraftCount = 2,
                                     .SelectedCraftAmount = 2,
                                     .AddedCountForAd = 5,
                                     .ItemsToRemove = {{Wood, 3}},
                                     .CoinsPrice = 8};
    auto closed = [this] { told += "closed;"; };
    Command().AddFrictionlessCraft(request, CompleteActionSourceType::Coins, closed);
    world.Frames(); // the player has no coins
    // Plays the shop: finds the one open purchase offer and reports that the player has bought
    // this many coins. It fails if no offer is open.
    auto buy = [this](int coins) {
        contexts.signal()
            .GetGroup(SignalMatcher::SignalFrictionPurchase())
            .GetSingleEntity()
            ->signalFrictionPurchase()
            .SuccessAction(coins);
        world.Frames(2);
    };
    buy(7); // one too few
    EXPECT_EQ(told + Slot(), "empty");
    buy(8);
    // The window closes after the craft has been announced.
    EXPECT_EQ(told + Slot(), "made 2 Nail;closed;4 Nail");
    EXPECT_EQ(world.Coins(), "-8 InstantCraft Nail;");
    EXPECT_EQ(world.In(world.inventory), "");

    told.clear();
    // A refused order must still call its closing callback, or the window would stay open. The
    // slot and the coins stay as they are.
    Command().AddFrictionlessCraft(request, CompleteActionSourceType::Ads, closed); // the station is busy now
    world.Frames();
    EXPECT_EQ(told + Slot(), "Press take button to collect previous item;closed;4 Nail");
    EXPECT_EQ(world.Coins(), "-8 InstantCraft Nail;");
}

// One craft gives 2 Nails and the advertisement adds 5, so the slot holds 7. The player has no
// Wood, which shows that no ingredients are asked for.
TEST_F(CraftingTest, AnAdAddsItemsToTheCraftedAmount) {
    Command().AddFrictionlessCraft(
        {.StationUid = station, .CraftItemType = Nail, .SelectedCraftAmount = 1, .AddedCountForAd = 5},
        CompleteActionSourceType::Ads, {});
    world.Frames();
    EXPECT_EQ(Slot(), "7 Nail");
}

// The four stacks of Stone fill the inventory. One craft makes three bats: the first goes into the
// empty weapon slot, and the other two stay at the station until there is room.
TEST_F(CraftingTest, ACraftedWeaponIsEquippedAndTheOthersWaitForRoom) {
    for (int slot = 0; slot < 4; slot++) world.Put(Stone, 10, world.inventory, slot);
    Craft(BaseballBat, 1);
    world.Frames(3);
    Command().AddTakeCraftedItem(station);
    world.Frames();
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat");
    EXPECT_EQ(Slot(), "2 BaseballBat"); // no room for them
    // The new slots are 4, 5 and 6. The weapon slot is taken by now, so both bats go to slot 4 as
    // one stack.
    world.Service<IContainerService>().AddNewSlots(world.inventory, 3);
    Command().AddTakeCraftedItem(station);
    world.Frames();
    EXPECT_THAT(world.In(world.inventory), testing::HasSubstr("4: 2 BaseballBat"));
    EXPECT_EQ(Slot(), "empty");
}

// Each Ak47 needs a slot of its own, and the weapon slot is already taken. Three are made and one
// slot is free, so the offer is for two more, and nothing is taken in the meantime.
TEST_F(CraftingTest, TheGameOffersAsManySlotsAsAreMissing) {
    for (int slot = 0; slot < 3; slot++) world.Put(Stone, 10, world.inventory, slot);
    world.Put(Ak47, 1, world.equipment, 0);
    Station().ReplaceLevel(3);
    Craft(Ak47, 3);
    // Enough for three crafts of 10 s even without the level bonus.
    Seconds(31);
    auto offers = contexts.containerAction().GetGroup(ContainerActionMatcher::ExpandContainer());
    Command().AddTakeCraftedItem(station);
    world.Frames();
    ASSERT_EQ(offers.Count(), 1);
    EXPECT_EQ(offers.GetSingleEntity()->expandContainer().AddNewSlots, 2);
    EXPECT_EQ(Slot(), "3 Ak47");

    world.Put(Stone, 10, world.inventory, 3);
    world.Service<IContainerService>().AddNewSlots(world.inventory, 1);
    world.Put(Stone, 10, world.inventory, 4); // two more can be bought, and three are missing
    Command().AddTakeCraftedItem(station);
    world.Frames();
    // The only offer is still the first one. Since buying slots could not make enough room, the
    // player gets a message instead.
    EXPECT_EQ(offers.Count(), 1);
    EXPECT_EQ(told, "made 1 Ak47;full;");
}

// Nails can be used for building straight from the station's slot. Using the last one must also
// clear the completed state, or the station would wait for the player to take a product that no
// longer exists.
TEST_F(CraftingTest, AStationCanCraftAgainOnceItsLastItemIsTaken) {
    auto& items = world.Service<IContainerItemService>();
    // Uses up one Nail as building does and tells whether there was one. The pointer is only
    // compared with null after the frame, as the item behind it may have been used up.
    auto build = [&] {
        ContainerItemEntity* piece = items.GetFirstItemFromInventoryOrChests(Nail);
        if (piece)
            contexts.containerAction().CreateEntity().AddRemoveItemFromContainer(piece->uid(), 1, station,
                                                                                 ItemFromContainerSource::Placement);
        world.Frames();
        return piece != nullptr;
    };
    world.Put(Wood, 2, world.inventory, 0);
    Craft(Nail, 1);
    EXPECT_FALSE(build()) << "the nails can be used before they are made";
    // Two seconds more than the craft needs at level 1.
    Seconds(62);
    EXPECT_TRUE(build());
    EXPECT_EQ(Slot(), "1 Nail");
    EXPECT_TRUE(Station().isCompleted());
    EXPECT_TRUE(build());
    EXPECT_EQ(Slot(), "empty");
    EXPECT_FALSE(Station().isCompleted());
    EXPECT_FALSE(build());
}

// When a station breaks, finished crafts are paid out as products and unfinished ones as their
// ingredients. Three crafts take 60 s and 2 Wood each, so after 70 s the player gets 2 Nails and 4
// Wood.
TEST_F(CraftingTest, ItemsInADestroyedStationGoToThePlayer) {
    ContainerExtensions::CreateInbox(contexts.container(), world.player);
    GameEntity& ground = contexts.game().CreateEntity();
    ground.AddUid(UidGenerator::Next());
    struct {
        int secondsAtWork;
        bool isGroundGone; // the whole location disappears, so nothing has broken
        std::string his;
    } cases[] = {{0, false, "0: 6 Wood"},
                 {70, false, "0: 4 Wood, 1: 2 Nail"}, // one craft is finished, two are not
                 {190, false, "0: 6 Nail"},
                 {0, true, ""}};
    for (auto& c : cases) {
        world.Put(Wood, 6, world.inventory, 0);
        Craft(Nail, 3);
        Seconds(c.secondsAtWork);
        ground.isDestroyed(c.isGroundGone);
        GameEntity& bench = contexts.game().CreateEntity();
        // The object in the world has the same uid as the crafting station, which is how the two
        // are connected.
        bench.AddUid(station);
        bench.AddObjectType(Workbench);
        bench.AddStation(EStationType::BasicWorkbench);
        bench.AddParent(ground.uid());
        bench.AddPlace({});
        bench.isDestroyed(true);
        world.Frames(2);
        EXPECT_EQ(world.In(world.inventory), c.his) << c.secondsAtWork;

        // The cases share one world, so the inventory is emptied and a station with a new uid is
        // built for the next one.
        bench.Destroy();
        for (ContainerItemEntity* item :
             contexts.containerItem().GetEntitiesWithInContainer(world.inventory).GetEntities())
            item->ReplaceCount(0);
        Station().Destroy();
        station = UidGenerator::Next();
        CraftStationExtensions::CreateStation(contexts.craftStation(), station, world.player,
                                              EStationType::BasicWorkbench);
        SetUp();
        world.Frames();
    }
}

// Builds the state of a station that is marked as completed or busy while its slot holds nothing
// and is no longer linked to it. Initializing the slot again must reset the station, since
// otherwise it would wait for a product that cannot come.
TEST_F(CraftingTest, AStationSavedWithoutItemsCanCraftAgain) {
    for (bool isBusy : {false, true}) {
        Station().isCompleted(!isBusy);
        Station().isInProcessing(isBusy);
        if (isBusy) Station().ReplaceTimestamp(0);
        Uid slot = Station().outcomeSlot().SlotUid;
        contexts.containerItem().GetEntityWithUid(slot)->isOutcomeSlot(false);
        contexts.containerItem().GetEntityWithUid(slot)->ReplaceObjectType(Nail);
        contexts.containerItem().GetEntityWithUid(slot)->ReplaceCount(0);
        Station().RemoveOutcomeSlot();
        world.Service<IStationSlotService>().InitStationSlot(station);
        world.Frames(2);
        EXPECT_EQ(Slot(), "empty");
        EXPECT_TRUE(world.Service<IStationCraftService>().CraftSlotIsEmpty(station));
    }
}

// Two slots are free for the two bats that are not worn. The bats go to different places, but the
// signal must come once with all 3, not once for each place.
TEST_F(CraftingTest, TakenItemsAreAnnouncedOnceEvenIfOneIsEquipped) {
    for (int slot = 0; slot < 2; slot++) world.Put(Stone, 10, world.inventory, slot);
    std::vector<int> taken;
    auto heard = world.bus.Subscribe<SignalTakeCraftedItem>(
        [&](const SignalTakeCraftedItem& signal) { taken.push_back(signal.ItemCount); });
    Craft(BaseballBat, 1);
    world.Frames(3);
    Command().AddTakeCraftedItem(station);
    world.Frames();
    EXPECT_THAT(taken, testing::ElementsAre(3));
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat");
}

// Each craft costs 4 coins to skip, at 10 points per coin. The first of three crafts therefore
// costs 40 points, and the remaining two cost 80.
TEST_F(CraftingTest, SurvivalPointsSpeedUpCrafting) {
    world.Put(Wood, 10, world.inventory, 0);
    Craft(Nail, 3);
    Command().AddSpeedUpSingle(station);
    world.Frames(3);
    EXPECT_EQ(told, "made 2 Nail;faster for 40;");
    // One minute of three is gone at once. The tolerance covers the time that passes in the
    // frames.
    EXPECT_NEAR(Station().countdown().CurrentTimeS, 120, 1);
    Command().AddSpeedUpAll(station);
    world.Frames();
    EXPECT_TRUE(Station().isCompleted());
    EXPECT_EQ(Slot(), "6 Nail");
    EXPECT_EQ(purse.paid, "40 survival CraftStationSpeedUpSingle;80 survival CraftStationSpeedUpAll;");
    Command().AddSpeedUpAll(station); // nothing to speed up
    world.Frames();
    EXPECT_EQ(purse.paid, "40 survival CraftStationSpeedUpSingle;80 survival CraftStationSpeedUpAll;");
}

// The Stove has no bonus row, and the bonus table throws for such a station. The service must cope
// with that and return the 30 s of the recipe itself.
TEST_F(CraftingTest, AStationWithoutLevelsInTheTablesStillWorks) {
    Station().ReplaceStation(EStationType::Stove);
    EXPECT_EQ(world.Service<IStationCraftService>().GetTimeForSingleItem(station, Nail), 30);
}

// Goes from level 1 to 3, once by waiting and once by paying to skip the wait. Level 2 adds no
// recipe, so the next unlocked product is the Ak47 of level 3 from the start.
TEST_F(CraftingTest, StationsCanBeUpgraded) {
    auto& upgrades = world.Service<IStationUpgradeService>();
    EXPECT_FALSE(upgrades.IsUnlocked(station, Ak47));
    EXPECT_EQ(upgrades.GetNextUnlockedReceipt(station), Ak47);
    Command().AddUpgradeForItems(station); // the player has nothing
    world.Frames();
    EXPECT_FALSE(Station().isUpgrading());
    world.Put(Stone, 4, world.inventory, 0);
    Command().AddUpgradeForItems(station);
    world.Frames();
    EXPECT_TRUE(Station().isUpgrading());
    Craft(BaseballBat, 1); // not during the upgrade
    EXPECT_EQ(Slot(), "empty");
    // The upgrade takes 600 s, and the rest allows for the frames around it.
    Seconds(602);
    EXPECT_EQ(Station().level(), 2);

    world.Put(Stone, 7, world.inventory, 1);
    Command().AddUpgradeForItems(station);
    world.Frames();
    Command().AddUpgradeForSurvivalPoints(station); // the player does not want to wait
    world.Frames(2);
    EXPECT_EQ(Station().level(), 3);
    EXPECT_FALSE(Station().hasTimestamp());
    // Only the second upgrade was paid for with points, as the first one ran its full time.
    EXPECT_EQ(purse.paid, "700 survival CraftStationUpgrade;");
    EXPECT_EQ(told, "upgraded;upgraded;");
    EXPECT_FALSE(upgrades.HasNextUpgrade(station));
    EXPECT_TRUE(upgrades.IsUnlocked(station, Ak47));
    // At the highest level there is nothing to upgrade, so this must be ignored.
    Command().AddUpgradeForSurvivalPoints(station);
    world.Frames(2);
    EXPECT_EQ(Station().level(), 3);
}

// Handcraft has no waiting time, so whether the products fit is decided before anything is taken.
// The action of the request runs only for crafts that go through, so "placed;" is missing from the
// refused ones.
TEST_F(CraftingTest, CraftingByHandIsImmediate) {
    Uid hand = contexts.craftStation().blueprintEntity()->uid();
    auto craft = [&] {
        Command().AddCraft(CraftRequest::Blueprint(hand, WoodenFloor, [this] { told += "placed;"; }));
        world.Frames();
    };
    craft();
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalFrictionlessCraft()).Count(), 1);
    world.Put(Wood, 2, world.inventory, 0);
    craft();
    EXPECT_EQ(told, "placed;made 3 WoodenFloor;");
    EXPECT_EQ(world.In(world.inventory), "0: 1 Wood, 1: 3 WoodenFloor");

    // There is no room for three floors, so they would be lost.
    ContainerItemEntity& wood =
        *world.Service<IContainerService>().GetFirstItemByTypeFromContainer(Wood, world.inventory);
    wood.ReplaceCount(2);
    // A stack holds up to 20 floors, so this one takes one more. One of the two pieces of Wood is
    // left after the craft, so its slot does not become free either.
    world.Service<IContainerService>().GetFirstItemByTypeFromContainer(WoodenFloor, world.inventory)->ReplaceCount(19);
    for (int slot : {2, 3}) world.Put(Stone, 10, world.inventory, slot);
    craft();
    EXPECT_EQ(contexts.containerAction().GetGroup(ContainerActionMatcher::ExpandContainer()).Count(), 1);
    world.Service<IContainerService>().AddNewSlots(world.inventory, 3);
    // With all seven slots filled there is nothing more to buy, so the message replaces the offer.
    for (int slot : {4, 5, 6}) world.Put(Stone, 10, world.inventory, slot);
    craft();
    EXPECT_EQ(told, "placed;made 3 WoodenFloor;full;");

    // The craft uses the last Wood. One floor completes the stack of 20, and the other two move
    // into slot 0. The second order finds no Wood and must not make anything.
    wood.ReplaceCount(1); // the floors fit into the slot that the wood leaves
    craft();
    craft(); // before that slot is free
    world.Frames();
    EXPECT_THAT(world.In(world.inventory), testing::StartsWith("0: 2 WoodenFloor, 1: 20 WoodenFloor, 2: 10 Stone"));
    EXPECT_EQ(told, "placed;made 3 WoodenFloor;full;placed;made 3 WoodenFloor;");
}

// Room can disappear between the check and the delivery. A product that has been paid for must
// then go to the inbox and not be lost.
TEST_F(CraftingTest, CraftedItemsWithoutRoomGoToTheInbox) {
    Uid hand = contexts.craftStation().blueprintEntity()->uid(),
        inbox = ContainerExtensions::CreateInbox(contexts.container(), world.player).uid();
    auto make = [&] { Command().AddCraft(CraftRequest::Blueprint(hand, FootballHelmet, {})); };
    world.Put(Nail, 4, world.inventory, 0);
    // Both orders must be carried out with their own product: the first helmet is worn, and the
    // second goes to the inventory.
    make(); // twice in the same frame
    make();
    world.Frames(3);
    EXPECT_EQ(world.In(world.equipment), "1: 1 FootballHelmet");
    EXPECT_EQ(world.In(world.inventory), "0: 2 Nail, 1: 1 FootballHelmet");

    world.Put(Stone, 10, world.inventory, 2);
    // The check for room still sees slot 3 as free, but the Stone gets there first, so the helmet
    // ends up in the inbox.
    ContainerActionExtensions::CreateAddItemInContainer( // takes the last slot in the same frame
        contexts.containerAction(), {.ObjectType = Stone, .Count = 10, .ContainerUid = world.inventory});
    make();
    world.Frames(3);
    EXPECT_EQ(world.In(world.inventory), "0: 1 Nail, 1: 1 FootballHelmet, 2: 10 Stone, 3: 10 Stone");
    EXPECT_EQ(world.In(inbox), "0: 1 FootballHelmet");
    // The slot for handcraft must be free again, or the next craft would be blocked.
    EXPECT_FALSE(contexts.craftStation().blueprintEntity()->isCompleted());
}

namespace {

/// A station that is broken from the start.
struct RestorationTest : CraftingTest {
    GameEntity& broken = contexts.game().CreateEntity();
    // Does not call the base version, so the station has no slot yet. It gets one when the repair
    // ends.
    void SetUp() override {
        broken.AddUid(station);
        broken.AddObjectType(Workbench);
        SetUpAgain();
    }
    // Tests call this a second time to act out loading a saved game, in which the restorable
    // entity already exists.
    void SetUpAgain() {
        world.Service<IRestorableFactory>().CreateOrInitExisting(
            station, world.player, Workbench,
            std::make_shared<StationRestoreStrategy>(world.Service<IStationSlotService>()));
    }
    RestorableEntity& Restorable() { return *contexts.restorable().GetEntityWithUid(station); }
    RestorableActionEntity& Ask() { return contexts.restorableAction().CreateEntity(); }
};

} // namespace

// Covers a whole repair: starting without materials is refused, then they are collected from the
// inventory and backpack, the repair runs for a while, and the rest is skipped for coins.
TEST_F(RestorationTest, ABrokenStationWorksAgainAfterItsRepair) {
    LogCapture log;
    Ask().AddStartRestoration(station);
    world.Frames();
    EXPECT_THAT(log.Errors(), ElementsAre("[IRestorableService] Repair without required items"));

    world.Put(Wood, 2, world.inventory, 0);
    Uid backpack = world.Backpack(2);
    world.Put(Wood, 4, backpack, 0);
    world.Put(Stone, 5, backpack, 1);
    Ask().AddFillRestorationItems(station);
    world.Frames();
    EXPECT_EQ(world.In(station), "0: 3 Wood, 1: 2 Stone");
    // The two strings are joined, and a single "0:" shows that the inventory is empty: its 2 Wood
    // went first, and the backpack gave the third.
    EXPECT_EQ(world.In(world.inventory) + world.In(backpack), "0: 3 Wood, 1: 3 Stone");

    Ask().AddStartRestoration(station);
    world.Frames(2);
    EXPECT_EQ(Restorable().coins(), 30);
    Seconds(150);
    // After 150 of 600 s, three quarters of the 30 coins are left, which is 22.5 and counts as 23.
    EXPECT_EQ(Restorable().coins(), 23);
    EXPECT_FALSE(Station().hasOutcomeSlot());
    Ask().AddSkipRestorationTime(station);
    world.Frames();
    EXPECT_TRUE(Restorable().isRestored());
    EXPECT_EQ(Slot(), "empty");
    EXPECT_EQ(purse.paid, "23 SpeedUpRestoration;");
    // A finished repair must not be paid for again. The log also still holds just the error from
    // the start.
    Ask().AddSkipRestorationTime(station);
    world.Frames(3);
    EXPECT_EQ(purse.paid, "23 SpeedUpRestoration;");
    EXPECT_EQ(log.Errors().size(), 1u);
}

TEST_F(RestorationTest, ASavedRepairContinues) {
    contexts.restorable().GetEntityWithUid(station)->isRestoring(true);
    // The time lies 100 s back, while a repair takes 600 s, and yet it is expected to finish
    // within four frames. The timestamp therefore marks the end of the repair, not its start.
    Restorable().AddTimestamp(world.Service<IDateTimeService>().UtcNow().ToUnixTimeSeconds() - 100);
    // Gives each material slot a piece, so that slots which were replaced or doubled by the second
    // setup would show.
    for (ContainerItemEntity* slot : contexts.containerItem().GetEntitiesWithInContainer(station))
        slot->ReplaceCount(1);
    SetUpAgain();
    EXPECT_EQ(world.In(station), "0: 1 Wood, 1: 1 Stone"); // no second set of slots
    world.Frames(4);
    EXPECT_TRUE(Restorable().isRestored());
    EXPECT_TRUE(Station().hasOutcomeSlot());
}
