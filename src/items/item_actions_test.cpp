/*
 * Tests equipping, unlocking and giving rewards by creating action entities in an ItemWorld,
 * running frames and reading the components that result. Signals and callbacks append to one
 * string, so a single comparison covers what was reported, how often and in which order.
 */
#include "items/item_harness.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/reward_vo.h"
#include "model/game.h"
#include "model/records/object_type.h"

#include <gtest/gtest.h>

using enum EObjectType;

namespace {

struct ItemActionsTest : testing::Test {
    ItemWorld world{{"EquipItemSystem", "UnlockDoorSystem", "UnlockDropContainerSystem", "UnlockInnerContainerSystem",
                     "AddAllRewardsInContainerSystem"}};
    ActionContext& action = world.contexts.action();
    GameEntity& player = *world.contexts.game().playerEntity();
    // Must stay above the subscriptions, whose callbacks write to it: members are destroyed in
    // reverse order, so it outlives them.
    std::string heard;
    Subscription equips =
        world.bus.Subscribe<SignalEquipItem>([this](const SignalEquipItem& s) { heard += Format("{0};", s.ItemType); });
    Subscription unlocks;

    ItemActionsTest() {
        // The harness does not declare this signal, so it is declared here before the
        // subscription. That is why unlocks is set in the constructor body, while equips has an
        // initializer.
        DeclareSignals<SignalUnlockDropContainer>(*world.container, {.subscriberNeeded = false});
        unlocks = world.bus.Subscribe<SignalUnlockDropContainer>(
            [this](const SignalUnlockDropContainer& s) { heard += Format("{0} {1};", s.SourceType, s.Price); });
        world.Frames();
    }
};

} // namespace

TEST_F(ItemActionsTest, WeaponsAndToolsAreEquipped) {
    auto equip = [&](ContainerItemEntity& item) {
        action.CreateEntity().AddEquipItem(item.uid());
        world.Frames();
    };
    ContainerItemEntity &bat = world.Put(BaseballBat, 1, world.equipment, 0),
                        &axe = world.Put(Axe, 1, world.inventory, 1),
                        &helmet = world.Put(FootballHelmet, 1, world.equipment, 1);
    equip(bat);
    EXPECT_EQ(player.itemInHands().ItemUid, bat.uid());
    // A helmet is worn, not held: the signal names it, but the bat stays in the hands.
    equip(helmet);
    EXPECT_EQ(player.itemInHands().ItemUid, bat.uid());
    // The axe is taken in hand straight from the inventory, without a place in the equipment.
    equip(axe);
    EXPECT_EQ(player.itemInHands().ItemUid, axe.uid());
    EXPECT_EQ(heard, "BaseballBat;FootballHelmet;Axe;");
}

TEST_F(ItemActionsTest, DoorsAndContainersOpenAfterPayment) {
    GameEntity& door = world.contexts.game().CreateEntity();
    door.AddUid(UidGenerator::Next());
    door.isLocked(true);
    action.CreateEntity().AddUnlockDoor(door.uid(), [this] { heard += "door;"; });
    GameEntity& chest = world.contexts.game().CreateEntity();
    chest.AddUid(UidGenerator::Next());
    chest.isDropContainer(true);
    chest.isLocked(true);
    chest.AddKeys(3);
    chest.AddCoins(200);
    // Two equal requests wait in the same frame, yet "Keys 3" is expected once: a chest that is
    // already open must not be reported again.
    for (int i = 0; i < 2; i++)
        action.CreateEntity().AddUnlockDropContainer(chest.uid(), CompleteActionSourceType::Keys);
    ContainerEntity& inner = ContainerExtensions::CreateInnerContainer(world.contexts.container(), chest.uid(), 2);
    inner.isDropContainer(true);
    inner.isLocked(true);
    inner.AddCoins(50);
    // The source decides the reported price: keys give the chest's 3 and not its 200 coins, and an
    // advertisement gives 0 although 50 coins are set.
    action.CreateEntity().AddUnlockInnerContainer(inner.uid(), CompleteActionSourceType::Ads);
    world.Frames();
    EXPECT_TRUE(!door.isLocked() && door.isOpened());
    EXPECT_TRUE(!chest.isLocked() && chest.isInteracted());
    EXPECT_FALSE(inner.isLocked());
    // The door's callback comes last although its action was created first, so the order does not
    // follow the creation of the actions.
    EXPECT_EQ(heard, "Keys 3;Ads 0;door;");
}

TEST_F(ItemActionsTest, RewardsAreAddedOnlyIfThereIsRoomForAll) {
    auto give = [&](std::deque<RewardVo> rewards) {
        // Stays empty if the callback does not run, so a missing answer is not mistaken for false.
        std::optional<bool> fits;
        action.CreateEntity().AddAddAllRewardsInContainer(std::move(rewards), world.inventory, ItemToContainerSource{},
                                                          ItemFromContainerSource{}, [&](bool all) { fits = all; });
        world.Frames();
        return fits;
    };
    world.Put(Wood, 8, world.inventory, 0);
    world.Put(Axe, 1, world.inventory, 1);
    auto& attributes = *world.contexts.attribute().playerEntity();
    const RewardVo coins{ERewardType::Object, Coin, 40}, wood{ERewardType::Object, Wood, 5};
    // Two of the four slots are free. Of 5 wood, 2 fill the old stack and 3 need a slot; two
    // rifles, which do not stack, need two more. That makes three.
    EXPECT_EQ(give({coins, wood, {ERewardType::Object, Ak47, 2}}), false);
    EXPECT_EQ(world.In(world.inventory), "0: 8 Wood, 1: 1 Axe");
    // Coins take no slot, but they are held back too when another reward does not fit.
    EXPECT_EQ(attributes.coins(), 0);
    // With one rifle, the 3 wood take slot 2 and the rifle takes slot 3.
    EXPECT_EQ(give({coins, wood, {ERewardType::Object, Ak47, 1}}), true);
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 1 Axe, 2: 3 Wood, 3: 1 Ak47");
    EXPECT_EQ(attributes.coins(), 40);
}
