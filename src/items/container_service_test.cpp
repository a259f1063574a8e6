/*
 * Tests the container service and the item factory against an `ItemWorld`, which supplies the
 * contexts, the tables and the player's containers. Most cases place stacks with `Put`, call the
 * service and compare the text that `In` returns, which lists slot, count and type. Removing and
 * moving are checked by the commands they create, because these tests run no frames that would
 * carry them out. The last two tests compare a newly created item with one that is loaded from a
 * save and completed by a system.
 */
#include "items/container_service.h"
#include "items/item_harness.h"
#include "model/container_action.h"
#include "model/records/object_type.h"

#include <gmock/gmock.h>

using enum EObjectType;

namespace {

struct ContainerServiceTest : testing::Test {
    ItemWorld world;
    // Must stay below `world`, because members are initialized in the order of their declaration.
    IContainerService& service = world.Service<IContainerService>();

    // The stack size is fixed at 10 here and does not come from the item's table row.
    AddItemResponse Add(EObjectType type, int count, std::optional<int> slot = {}) {
        return service.AddItem(type, count, 10, world.inventory, slot);
    }
    /// Returns the commands that remove items, such as "3 of Wood;".
    std::string Removals() {
        // The commands name only the uid of a stack, so its type is looked up. This works as long
        // as the stacks still exist, that is, before the commands are carried out.
        std::string text;
        for (const ContainerActionEntity* command :
             world.contexts.containerAction().GetGroup(ContainerActionMatcher::RemoveItemFromContainer()))
            text += Format("{0} of {1};", command->removeItemFromContainer().RemovedCount,
                           world.contexts.containerItem()
                               .GetEntityWithUid(command->removeItemFromContainer().ItemUid)
                               ->objectType());
        return text;
    }
};

} // namespace

// Of the 25, 3 fill the stack in slot 1, and 10, 10 and 2 go to slots 0, 2 and 3. The response
// names the stack that was filled last, hence the count of 2.
TEST_F(ContainerServiceTest, FillsStacksAndThenTheLowestFreeSlots) {
    world.Put(Wood, 7, world.inventory, 1);
    auto response = Add(Wood, 25);
    EXPECT_TRUE(response.Success);
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 10 Wood, 2: 10 Wood, 3: 2 Wood");
    EXPECT_EQ(world.contexts.containerItem().GetEntityWithUid(response.CreateOrUpdateItemUid)->count(), 2);

    EXPECT_TRUE(Add(Wood, 8).Success); // no free slot is needed
    // Adding nothing succeeds even in a full inventory.
    EXPECT_TRUE(Add(Stone, 0).Success);
    EXPECT_FALSE(Add(Wood, 1).Success);
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 10 Wood, 2: 10 Wood, 3: 10 Wood");
}

TEST_F(ContainerServiceTest, AddsNoItemsIfTheyDoNotAllFit) {
    world.Put(Wood, 7, world.inventory, 0);
    world.Put(Stone, 1, world.inventory, 1);
    // There is room for 3 + 10 + 10 = 23, so one item too many makes the whole addition fail.
    auto response = Add(Wood, 24);
    EXPECT_FALSE(response.Success);
    EXPECT_EQ(response.Error, AddItemResponse::ErrorType::NoFreeSlots);
    EXPECT_FALSE(service.AddItem(Wood, 1, 0, world.inventory).Success); // stacks of size 0
    EXPECT_FALSE(service.AddItem(Wood, -1, 10, world.inventory).Success);
    EXPECT_FALSE(service.AddItem(Wood, 1, 10, Uid{999}).Success); // no such container
    // The sums are larger than an `int`.
    EXPECT_FALSE(service.AddItem(Nail, std::numeric_limits<int>::max(), 1000, world.inventory).Success);
    EXPECT_EQ(world.In(world.inventory), "0: 7 Wood, 1: 1 Stone");
}

TEST_F(ContainerServiceTest, ItemsThatDoNotFitIntoTheInventoryGoToTheBackpack) {
    world.Put(Wood, 7, world.inventory, 0);
    for (int slot : {1, 2, 3}) world.Put(Stone, 10, world.inventory, slot);
    Uid backpack = world.Backpack(3);
    // The inventory could take 3 of the 25, but an addition is not split: all of them go to the
    // backpack, and the 7 Wood stay as they are.
    EXPECT_TRUE(Add(Wood, 25, 3).Success); // the slot with that index was in the inventory
    EXPECT_EQ(world.In(backpack), "0: 10 Wood, 1: 10 Wood, 2: 5 Wood");
    EXPECT_FALSE(Add(Stone, 1).Success);
    EXPECT_EQ(world.In(world.inventory), "0: 7 Wood, 1: 10 Stone, 2: 10 Stone, 3: 10 Stone");
}

// An existing stack in the backpack is preferred to a free slot in the inventory, but not to a
// stack there.
TEST_F(ContainerServiceTest, ItemsJoinTheirStackInTheBackpack) {
    Uid backpack = world.Backpack(3);
    world.Put(Nail, 5, backpack, 0);
    EXPECT_TRUE(Add(Nail, 3).Success);
    EXPECT_EQ(world.In(backpack), "0: 8 Nail");
    EXPECT_EQ(world.In(world.inventory), "");
    world.Put(Nail, 1, world.inventory, 2);
    Add(Nail, 3);
    EXPECT_EQ(world.In(world.inventory), "2: 4 Nail") << "the stack in the inventory comes first";
}

TEST_F(ContainerServiceTest, AGivenSlotIsUsedIfItIsFree) {
    EXPECT_TRUE(Add(Wood, 3, 2).Success);
    // Slot 3 is free, so it is binding: the 11 items are not spread over other free slots. If the
    // chosen slot is taken, as in the next line, the lowest free one is used.
    EXPECT_FALSE(Add(Stone, 11, 3).Success); // does not fit into one slot
    EXPECT_TRUE(Add(Stone, 1, 2).Success);   // the chosen slot is already taken
    EXPECT_EQ(world.In(world.inventory), "0: 1 Stone, 2: 3 Wood");

    world.Put(FootballHelmet, 1, world.equipment, 1);
    EXPECT_FALSE(service.AddItem(FootballHelmet, 1, 1, world.equipment, 1).Success); // other slots are not for heads
}

TEST_F(ContainerServiceTest, SaysHowManySlotsAreMissing) {
    world.Put(Wood, 8, world.inventory, 0);
    for (int slot : {1, 2}) world.Put(Stone, 9, world.inventory, slot);
    struct Case {
        EObjectType type;
        int count, missing;
    };
    // The inventory has one free slot. 12 Wood are 2 for the first stack and 10 for that slot, and
    // one more needs another slot. 301 Nail make four stacks of up to 100, so three slots are
    // missing.
    for (auto [type, count, missing] :
         {Case{Wood, 12, 0}, Case{Wood, 13, 1}, Case{Stone, 12, 0}, Case{Ak47, 1, 0}, Case{Ak47, 3, 2},
          Case{Nail, 100, 0}, Case{Nail, 301, 3}, Case{Coin, 5000, 0}}) {
        SCOPED_TRACE(Format("{0} {1}", count, type));
        EXPECT_EQ(service.GetMissingSlots(type, count, world.inventory), missing);
    }
    world.Backpack(2); // takes all of the items or none
    EXPECT_EQ(service.GetMissingSlots(Ak47, 2, world.inventory), 0);
    // Three rifles fit into neither container. The answer counts the slots missing in the
    // inventory, 3 − 1 = 2, and not the one missing in the backpack.
    EXPECT_EQ(service.GetMissingSlots(Ak47, 3, world.inventory), 2);
    EXPECT_EQ(world.In(world.inventory), "0: 8 Wood, 1: 9 Stone, 2: 9 Stone") << "nothing was added";
}

TEST_F(ContainerServiceTest, SaysWhetherThePlayerHasRoom) {
    for (int slot = 0; slot < 4; slot++) world.Put(Wood, 8, world.inventory, slot);
    EXPECT_EQ(service.GetFreeSlotIndex(world.inventory), -1);
    EXPECT_FALSE(service.CanEquipItemOrAddToPlayer(Stone, 1));
    auto& last = *service.GetFirstItemByTypeFromContainer(Wood, world.inventory);
    // A stack with a count of 0 no longer occupies its slot, although the entity still has its
    // index.
    last.ReplaceCount(0); // it exists until the end of the frame
    EXPECT_EQ(service.GetFreeSlotIndex(world.inventory), last.index());
    EXPECT_TRUE(service.CanEquipItemOrAddToPlayer(Stone, 1));
    last.ReplaceCount(8);
    // The inventory is full again, but no helmet is worn yet, so this one would be put on. Once
    // one is worn, a second needs a slot.
    EXPECT_TRUE(service.CanEquipItemOrAddToPlayer(FootballHelmet, 1));
    world.Put(FootballHelmet, 1, world.equipment, 1);
    EXPECT_FALSE(service.CanEquipItemOrAddToPlayer(FootballHelmet, 1));
    world.Backpack(1);
    EXPECT_TRUE(service.CanEquipItemOrAddToPlayer(FootballHelmet, 1));

    EXPECT_FALSE(service.OfferSlots(4, {})); // three more can be bought
    auto offers = world.contexts.containerAction().GetGroup(ContainerActionMatcher::ExpandContainer());
    EXPECT_EQ(offers.Count(), 0);
    EXPECT_TRUE(service.OfferSlots(3, {}));
    EXPECT_EQ(offers.GetSingleEntity()->expandContainer().AddNewSlots, 3);
    // The offer above left the capacity at 4; only this call raises it. The first new slot has
    // index 4.
    EXPECT_EQ(service.AddNewSlots(world.inventory, 3), 7);
    EXPECT_EQ(service.GetFreeSlotIndex(world.inventory), 4);
}

TEST_F(ContainerServiceTest, UsesItemsOfTheInventoryBeforeTheBackpack) {
    world.Put(Wood, 10, world.inventory, 0);
    world.Put(Wood, 0, world.inventory, 1); // just used up: gives nothing
    world.Put(Wood, 5, world.inventory, 2);
    Uid backpack = world.Backpack(3);
    world.Put(Wood, 4, backpack, 0);
    EXPECT_EQ(service.GetCurrentPlayerCountByType(Wood), 19);
    EXPECT_EQ(service.GetCurrentItemCountInContainerByType(Wood, world.inventory), 15);
    service.RemoveItemsFromPlayer({{Wood, 17}, {Stone, 1}}, ItemFromContainerSource::Craft);
    // The smaller stack goes first within a container, but the inventory goes before the backpack,
    // although the stack of 4 there is the smallest. Stone is not carried and gives no command.
    EXPECT_EQ(Removals(), "5 of Wood;10 of Wood;2 of Wood;");
}

TEST_F(ContainerServiceTest, MovingAllItemsSendsOneCommandForEachStack) {
    world.Put(Wood, 5, world.inventory, 0);
    world.Put(Nail, 5, world.inventory, 1);
    service.MoveItemsFromOneContainerToAnother(world.inventory, world.equipment, ItemToContainerSource::OtherContainer,
                                               {}, 2);
    auto moves = world.contexts.containerAction().GetGroup(ContainerActionMatcher::MoveItemToAnotherContainer());
    EXPECT_EQ(moves.Count(), 2);

    LogCapture log;
    service.MoveItemToAnotherContainer(Uid{999}, world.inventory, ItemToContainerSource::Default, {});
    EXPECT_THAT(log.Errors(), testing::ElementsAre("[ContainerService] Item is null"));
    EXPECT_EQ(moves.Count(), 2);
}

// A value that the tables do not give is absent rather than 0, as with the health of the apple. An
// item with slots for modules is also a container under the same uid.
TEST(ContainerItemFactory, AnItemHasThePropertiesOfItsTables) {
    ItemWorld world;
    auto& items = world.Service<IContainerItemFactory>();
    ContainerItemEntity& apple = items.Create(Apple);
    EXPECT_TRUE(apple.isConsumable());
    EXPECT_EQ(apple.hunger(), 15);
    EXPECT_FALSE(apple.hasHealth());
    ContainerItemEntity& rifle = items.Create(Ak47);
    EXPECT_EQ(rifle.equippable(), EEquipmentType::Weapon);
    EXPECT_EQ(rifle.durability(), 100);
    EXPECT_EQ(rifle.quality(), 0);
    EXPECT_EQ(world.contexts.container().GetEntityWithUid(rifle.uid())->capacity(),
              4); // one slot for each module
    EXPECT_EQ(items.Create(Workbench).station().Type, EStationType::BasicWorkbench);
    int before = world.contexts.containerItem().Count();
    // The type is rejected without leaving a half-made entity behind, which the count before and
    // after shows.
    EXPECT_THROW(items.Create(DropContainer), std::logic_error);
    EXPECT_EQ(world.contexts.containerItem().Count(), before);
}

TEST(ContainerItemFactory, ASavedStackGetsItsPropertiesBack) {
    ItemWorld world({"InitializeLoadedItemSystem"});
    // Builds a stack as a save leaves it: it knows its type and place, but none of the properties
    // that follow from the type.
    auto load = [&](EObjectType type) -> ContainerItemEntity& {
        ContainerItemEntity& item = world.contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.AddInContainer(world.inventory);
        item.isLoaded(true);
        return item;
    };
    load(Door); // is no longer in any table
    ContainerItemEntity &rifle = load(Ak47), &spare = load(Ak47);
    rifle.AddQuality(2);
    rifle.AddDurability(30);
    LogCapture log;
    world.Frames();
    // The one unknown type costs one error and does not keep the others from being completed.
    EXPECT_EQ(log.Errors().size(), 1u);
    // Saved values win over the table, which fills in only what is missing: the worn rifle keeps
    // 30 of 100, and the spare one gets quality 0.
    EXPECT_EQ(rifle.quality(), 2);
    EXPECT_EQ(rifle.durability(), 30);
    EXPECT_EQ(rifle.maxDurability(), 100);
    EXPECT_TRUE(rifle.hasWeapon());
    EXPECT_EQ(spare.quality(), 0);
}
