/*
 * Runs the container systems in an ItemWorld and checks what ends up in the inventory, in the
 * crate and in the text of `told`. A test puts items in place, creates a container action entity
 * as a request, lets frames pass and compares. An offer of more slots lands in the bound Prompt,
 * which keeps the payment callback until the test calls it. The handlers subscribed by the
 * constructor append to `told`, so its text also shows the order of the signals. The expected
 * numbers rest on an inventory that starts with four slots, with each extra one costing 50 coins.
 */
#include "items/execute_action_service.h"
#include "items/item_harness.h"
#include "items/take_items_handler.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/signal.h"

#include <gmock/gmock.h>

using enum EObjectType;

namespace {

/// Asks the player, who pays when the test calls `pay`.
struct Prompt : IExecuteActionService {
    std::string asked;
    // Stays uncalled when a test plays a player who declines.
    PaidAction pay;
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType) override {
        asked = Format("{0} {1} {2}", message, coinsPrice, adPlace);
        pay = std::move(executeAction);
    }
};

// The take requests name only the crate, so whatever leaves the inner container does so through
// its parent.
struct TakeAllTest : testing::Test {
    ItemWorld world{{"take_all.cpp", "expand_container.cpp", "move_items.cpp", "AddItemInContainerSystem",
                     "DestroyAllEnemyEmptyDropContainersSystem", "DestroyContainerWithGameEntitySystem",
                     "DestroyContainerWithOwnerSystem", "DestroyItemWithContainerSystem"}};
    Contexts& contexts = world.contexts;
    Prompt prompt;
    Uid crate = UidGenerator::Next(), inner;
    std::string told;
    // Declared after `world` and `told`, so the subscriptions are destroyed before the bus and the
    // string that they use.
    Subscriptions listening;

    TakeAllTest() {
        world.container->Bind<IExecuteActionService>().FromInstance(prompt);
        world.container->BindInterfacesTo<TakeItemsHandler>().AsSingle();
        listening +=
            world.bus.Subscribe<SignalTakeAllItemsFromContainer>([this](const SignalTakeAllItemsFromContainer& signal) {
                told += signal.RewardX2 ? "taken twice;" : "taken;";
            });
        listening +=
            world.bus.Subscribe<SignalAlert>([this](const SignalAlert& alert) { told += alert.Message + ";"; });
        world.Frames();
        ContainerExtensions::CreateDropContainer(contexts.container(), crate).AddCapacity(5);
        inner = ContainerExtensions::CreateInnerContainer(contexts.container(), crate, 3).uid();
    }
    ContainerEntity& Of(Uid container) { return *contexts.container().GetEntityWithUid(container); }
    void TakeAll() {
        contexts.containerAction().CreateEntity().AddTakeAllItemsFromContainer(crate);
        world.Frames();
    }
    void TakeDouble() {
        contexts.containerAction().CreateEntity().AddTakeDoubleItemsFromContainer(crate);
        world.Frames();
    }
};

} // namespace

// Six slots are needed in the end: two for Stone, one each for Wood, Axe and Apple, and one for 40
// + 10 = 50 nails. Four exist, so two more are offered for 100 coins.
TEST_F(TakeAllTest, TakesItemsThatFitAndOffersRoomForTheRest) {
    for (int slot : {0, 1}) world.Put(Stone, 10, world.inventory, slot);
    world.Put(Wood, 1, crate, 0);
    world.Put(Axe, 1, crate, 1);
    world.Put(Nail, 40, crate, 2);
    world.Put(Nail, 10, inner, 0); // joins the other nails
    world.Put(Apple, 1, inner, 1);
    TakeAll();
    // Wood and Axe go into the last two free slots at once, while the nails and the apple wait for
    // the payment.
    EXPECT_EQ(world.In(world.inventory), "0: 10 Stone, 1: 10 Stone, 2: 1 Wood, 3: 1 Axe");
    world.Frames();
    EXPECT_EQ(prompt.asked, "Do you want to add slots to your inventory? 100 InventoryExpand");
    // Nothing is reported as taken while items still wait for room.
    EXPECT_EQ(told, "");
    prompt.pay(CompleteActionSourceType::Coins);
    world.Frames();
    EXPECT_EQ(world.In(crate) + world.In(inner), "");
    EXPECT_EQ(world.In(world.inventory), "0: 10 Stone, 1: 10 Stone, 2: 1 Wood, 3: 1 Axe, 4: 50 Nail, 5: 1 Apple");
    EXPECT_EQ(told, "taken;taken;");
    auto& grown = contexts.signal()
                      .GetGroup(SignalMatcher::SignalCompleteContainerExpand())
                      .GetSingleEntity()
                      ->signalCompleteContainerExpand();
    EXPECT_EQ(grown.TotalSlots, 6);
    EXPECT_EQ(grown.Price, 100);
}

// The offer is never paid here. The first take asks; the second meets the same four full slots and
// stays quiet, though both report the apples that are left. Once the capacity is 5 and the new
// slot is full too, the offer comes again.
TEST_F(TakeAllTest, ADeclinedOfferOfRoomIsNotRepeated) {
    listening += world.bus.Subscribe<SignalNoRoom>([this](const SignalNoRoom& signal) {
        for (auto& item : signal.Left) told += Format("{0} {1} left;", item.Count, item.Type);
    });
    for (int slot : {0, 1, 2, 3}) world.Put(Stone, 10, world.inventory, slot);
    world.Put(Apple, 3, crate, 0);
    auto offersRoom = [this] {
        // Cleared before the take, so that a text found afterwards must come from a new offer.
        prompt.asked.clear();
        TakeAll();
        world.Frames();
        return !prompt.asked.empty();
    };
    EXPECT_TRUE(offersRoom());
    EXPECT_FALSE(offersRoom());
    EXPECT_EQ(told, "3 Apple left;3 Apple left;");
    Of(world.inventory).ReplaceCapacity(5);
    world.Put(Stone, 10, world.inventory, 4);
    EXPECT_TRUE(offersRoom());
}

TEST_F(TakeAllTest, TheLockedPartOfAContainerKeepsItsItems) {
    Of(inner).isLocked(true);
    world.Put(Wood, 4, crate, 0);
    world.Put(Apple, 1, inner, 0);
    // With only the inner part locked, the wood leaves, the apple stays and one signal is sent.
    TakeAll();
    EXPECT_EQ(told, "taken;");
    EXPECT_EQ(world.In(inner), "0: 1 Apple");
    Of(crate).isLocked(true);
    world.Put(Wood, 4, crate, 0);
    TakeAll();
    EXPECT_EQ(world.In(crate), "0: 4 Wood");
}

// The first request turns 4 Wood into 8. The second is refused with an alert and leaves the new
// wood in the crate instead of handing it over undoubled.
TEST_F(TakeAllTest, ItemsOfAContainerCanBeDoubledOnlyOnce) {
    world.Put(Wood, 4, crate, 0);
    TakeDouble();
    EXPECT_EQ(world.In(world.inventory), "0: 8 Wood");
    world.Put(Wood, 4, crate, 0); // put in by the player, to be doubled
    TakeDouble();
    EXPECT_EQ(world.In(crate), "0: 4 Wood");
    EXPECT_EQ(told, "taken twice;Already obtained double amount of items;");
}

// The doubled wood is split into stacks of 10 and 6. One of them fits, so a single slot is offered
// for 50 coins.
TEST_F(TakeAllTest, AnOfferOfSlotsCountsDoubledStacks) {
    for (int slot : {0, 1, 2}) world.Put(Stone, 10, world.inventory, slot);
    world.Put(Wood, 8, crate, 0); // 16 need two slots, and one is free
    TakeDouble();
    world.Frames();
    EXPECT_EQ(prompt.asked, "Do you want to add slots to your inventory? 50 InventoryExpand");
    prompt.pay(CompleteActionSourceType::Coins);
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 10 Stone, 1: 10 Stone, 2: 10 Stone, 3: 10 Wood, 4: 6 Wood");
}

TEST_F(TakeAllTest, AnInventoryGrowsToItsLimit) {
    auto expand = [&](int slots) {
        contexts.containerAction().CreateEntity().AddExpandContainer(world.inventory, slots, {});
        world.Frames();
    };
    // The capacity is 4 and the limit 7, so the request for 5 slots is cut to 3, which cost 3 * 50
    // = 150 coins.
    expand(5); // only three are left
    EXPECT_EQ(prompt.asked, "Do you want to add slots to your inventory? 150 InventoryExpand");
    prompt.pay(CompleteActionSourceType::Ads);
    world.Frames();
    EXPECT_EQ(Of(world.inventory).capacity(), 7);
    // After payment by ads the signal reports a price of 0, although the offer named 150.
    EXPECT_EQ(contexts.signal()
                  .GetGroup(SignalMatcher::SignalCompleteContainerExpand())
                  .GetSingleEntity()
                  ->signalCompleteContainerExpand()
                  .Price,
              0);
    prompt.asked.clear();
    // At the limit an alert takes the place of the offer.
    expand(1);
    EXPECT_EQ(prompt.asked, "");
    EXPECT_EQ(told, "Cannot add 1 slots. \nThis container  can contain at most 7 slots;");

    for (int slot = 0; slot < 7; slot++) world.Put(Stone, 10, world.inventory, slot);
    world.Put(Apple, 3, crate, 0);
    // Drops the alert of the refused expansion, so that the comparison below sees only what the
    // take reports.
    told.clear();
    TakeAll();
    world.Frames();
    EXPECT_EQ(told, "Inventory is full;") << "the player asked for items, not for slots";
}

// The count covers the inventory and the backpack: 2 + 3 keys less 3 leave 2. Which of the two
// piles pays is not tested.
TEST_F(TakeAllTest, KeysAreUsedUp) {
    world.Put(DropContainerKey, 2, world.inventory, 0);
    world.Put(DropContainerKey, 3, world.Backpack(1), 0);
    contexts.containerAction().CreateEntity().AddSubtractKeys(3);
    world.Frames(2);
    EXPECT_EQ(world.Service<IContainerService>().GetCurrentPlayerCountByType(DropContainerKey), 2);
}

TEST_F(TakeAllTest, ContainersAndTheirItemsAreDestroyedWithTheirOwner) {
    GameEntity& zombie = contexts.game().CreateEntity();
    zombie.AddUid(UidGenerator::Next());
    zombie.AddEnemyType(EEnemyType::T1_Zombie_simple);
    zombie.isInteracting(true);
    GameEntity& body = contexts.game().CreateEntity();
    // The body shares its uid with the crate, which links the game entity to the container.
    body.AddUid(crate);
    auto& apple = world.Put(Apple, 1, inner, 0);
    // Taken before the destruction, because `apple` is still queried by reference at the end.
    Held held(apple);

    Uid pocket = UidGenerator::Next();
    // The pocket is empty and belongs to the zombie, so the request removes it and also ends the
    // interaction of its owner.
    ContainerExtensions::CreateDropContainer(contexts.container(), pocket).AddOwner(zombie.uid());
    contexts.containerAction().CreateEntity().isDestroyAllEnemyEmptyDropContainer(true);
    world.Frames();
    EXPECT_FALSE(contexts.container().GetEntityWithUid(pocket));
    EXPECT_FALSE(zombie.isInteracting());
    EXPECT_TRUE(contexts.container().GetEntityWithUid(crate)); // has no owner

    // Destroying the body must reach the crate, then the inner container and at last the apple
    // inside it.
    body.isDestroyed(true);
    world.Frames();
    EXPECT_FALSE(contexts.container().GetEntityWithUid(crate));
    EXPECT_FALSE(contexts.container().GetEntityWithUid(inner));
    EXPECT_FALSE(apple.Exists());
}
