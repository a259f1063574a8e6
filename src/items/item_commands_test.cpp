/*
 * Sends commands to add, move, remove and split items through an ItemWorld and compares the
 * containers, printed as text, with what is expected. The helpers only create command entities;
 * the systems act on them in world.Frames, so several commands can meet in one frame. Callbacks
 * are noted in told, and signals are read from their context or the bus. The numbers rest on four
 * slots in the inventory, three in the chest, and stacks of 10 for wood and stone and 100 for
 * nails.
 */
#include "items/container_actions.h"
#include "items/item_harness.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signal.h"

#include <gmock/gmock.h>

using enum EObjectType;
using testing::ElementsAre;

namespace {

struct ItemCommandsTest : testing::Test {
    // Entries ending in .cpp name a source file, the others a single system.
    ItemWorld world{{"add_items.cpp", "move_items.cpp", "PlayerOverloadedSystem", "DestroyItemWithContainerSystem"}};
    Contexts& contexts = world.contexts;
    ContainerEntity& inbox = ContainerExtensions::CreateInbox(contexts.container(), world.player);
    // MakeChest uses contexts, so this member has to stay below it.
    Uid chest = MakeChest();
    std::string told; // recorded by callbacks

    ItemCommandsTest() { world.Frames(); }

    Uid MakeChest() {
        ContainerEntity& made = ContainerExtensions::CreateChest(contexts.container(), UidGenerator::Next(), Chest, {});
        made.AddCapacity(3);
        return made.uid();
    }
    void Add(EObjectType type, int count, Uid to, std::optional<ItemToContainerSource> source = {}) {
        ContainerActionExtensions::CreateAddItemInContainer(
            contexts.containerAction(), {.ObjectType = type,
                                         .Count = count,
                                         .ContainerUid = to,
                                         .Source = source,
                                         .SuccessAction = [this](Uid uid) { told += Format("got {0};", Count(uid)); },
                                         .FailAction = [this] { told += "failed;"; }});
    }
    // The multiplier raises the amount that arrives: 6 wood with 2 arrive as 12.
    void Move(const ContainerItemEntity& item, Uid to, int multiplier = 1) {
        contexts.containerAction().CreateEntity().AddMoveItemToAnotherContainer(
            {item.uid(), item.inContainer().Uid, to, ItemToContainerSource::OtherContainer, multiplier,
             [this] { told += "moved;"; }, [this] { told += "failed;"; }});
    }
    void Remove(const ContainerItemEntity& item, int count) {
        contexts.containerAction().CreateEntity().AddRemoveItemFromContainer(item.uid(), count, item.inContainer().Uid,
                                                                             ItemFromContainerSource::Use);
    }
    // The lookup is not checked, so the uid must belong to an item that exists.
    int Count(Uid item) { return contexts.containerItem().GetEntityWithUid(item)->count(); }
};

} // namespace

TEST_F(ItemCommandsTest, AddingItemsIsReportedToTheCallerAndAsASignal) {
    Add(Wood, 12, world.inventory, ItemToContainerSource::Loot);
    Add(Wood, 3, world.inventory);
    // Adding nothing is neither a success nor a failure: it leaves no text in told and no signal.
    Add(Wood, 0, world.inventory);
    // 31 stones need four stacks, but wood has left two slots. The command fails as a whole, so
    // not even 20 stones are added.
    Add(Stone, 31, world.inventory);
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 5 Wood");
    EXPECT_EQ(told, "got 2;got 5;failed;");

    auto added = contexts.signal().GetGroup(SignalMatcher::SignalAddItemInContainer());
    ASSERT_EQ(added.Count(), 2);
    // The signal gives the whole 12, although they were spread over two stacks.
    const SignalAddItemInContainer& first = (*added.begin())->signalAddItemInContainer();
    EXPECT_EQ(first.AddedCount, 12);
    EXPECT_EQ(first.Source, ItemToContainerSource::Loot);
    EXPECT_TRUE(first.IsInventoryOrInbox);
    EXPECT_EQ(first.ToContainerName, "inventory");
    EXPECT_EQ(first.LocationName, "None");
    const auto& failed = contexts.signal()
                             .GetGroup(SignalMatcher::SignalFailAddItemToContainer())
                             .GetSingleEntity()
                             ->signalFailAddItemToContainer();
    EXPECT_EQ(failed.Count, 31);
    EXPECT_TRUE(failed.IsInventory);

    LogCapture log;
    // No container has this uid. The command ends with a logged error, and the frame goes on.
    Add(Wood, 1, Uid{999});
    world.Frames();
    EXPECT_THAT(log.Errors(), ElementsAre("[AddItemInContainerSystem] No container with uid Uid #999"));
}

TEST_F(ItemCommandsTest, CoinsInTheInventoryAreAddedToTheBalance) {
    Add(Coin, 250, world.inventory, ItemToContainerSource::Loot);
    // Outside the inventory, coins are ordinary items that lie in a slot.
    Add(Coin, 40, chest);
    world.Frames();
    EXPECT_EQ(world.In(chest), "0: 40 Coin");
    // The multiplier counts for coins as well: 40 from the chest become 80 in the balance.
    Move(*world.Service<IContainerService>().GetFirstItemByTypeFromContainer(Coin, chest), world.inventory, 2);
    world.Frames();
    EXPECT_EQ(world.Coins(), "250 AddToInventory Loot;80 MoveToInventory OtherContainer;");
    EXPECT_EQ(world.In(chest) + world.In(world.inventory), "");
    // Only the chest's callback is heard. Coins that go to the balance leave no item whose uid
    // could be passed on, and their move adds no text either.
    EXPECT_EQ(told, "got 40;");
}

TEST_F(ItemCommandsTest, AnOversizedStackKeepsItsUsualCapacity) {
    // The limit of 1000 holds for this command alone. With the usual 10, the wood would take three
    // slots: 10, 10 and 5.
    contexts.containerAction().CreateEntity().AddAddItemToContainer(
        {.ObjectType = Wood, .Count = 25, .ContainerUid = chest, .MaxItemCountInSlot = 1000});
    world.Frames();
    EXPECT_EQ(world.In(chest), "0: 25 Wood");
    EXPECT_EQ(world.Service<IContainerService>().GetFirstItemByTypeFromContainer(Wood, chest)->capacity(), 10);
}

TEST_F(ItemCommandsTest, TheInboxGrowsWithItsItems) {
    Add(Wood, 35, inbox.uid());
    Add(Stone, 1, inbox.uid());
    world.Frames();
    EXPECT_EQ(world.In(inbox.uid()), "0: 10 Wood, 1: 10 Wood, 2: 10 Wood, 3: 5 Wood, 4: 1 Stone");
    // Takes a whole stack, so four of the five stacks remain and the capacity must shrink with
    // them.
    Remove(*world.Service<IContainerService>().GetFirstItemByTypeFromContainer(Wood, inbox.uid()), 10);
    world.Frames();
    EXPECT_EQ(inbox.capacity(), 4);
    Add(Axe, 1, inbox.uid());
    world.Frames();
    EXPECT_EQ(inbox.capacity(), 5);
    // The slot is left open, because the removed stack may have left a gap: only the presence of
    // the axe counts.
    EXPECT_THAT(world.In(inbox.uid()), testing::HasSubstr("1 Axe"));
}

TEST_F(ItemCommandsTest, MovesWholeStacksOrNothing) {
    auto& wood = world.Put(Wood, 6, chest, 0);
    auto& note = world.Put(Note, 1, chest, 1);
    // 6 wood doubled are 12, which are split into stacks of 10 and 2.
    Move(wood, world.inventory, 2);
    Move(note, world.inventory, 2); // never doubled
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 2 Wood, 2: 1 Note");
    EXPECT_EQ(world.In(chest), "");
    EXPECT_EQ(told, "moved;moved;");

    auto& stones = world.Put(Stone, 10, world.inventory, 3);
    // The nails fill all three slots of the chest, so no stone can go there and the stack stays
    // whole where it was.
    for (int slot : {0, 1, 2}) world.Put(Nail, 1, chest, slot);
    Move(stones, chest);
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 2 Wood, 2: 1 Note, 3: 10 Stone");
    EXPECT_EQ(told, "moved;moved;failed;");
}

TEST_F(ItemCommandsTest, ItemsMovedOutOfTheBackpackDoNotReturnToIt) {
    Uid backpack = world.Backpack(2);
    auto &wood = world.Put(Wood, 4, backpack, 0), &nails = world.Put(Nail, 5, backpack, 1);
    // A search for room that includes the backpack would merge the wood with the very stack that
    // is being moved.
    Move(wood, world.inventory); // although its old stack has room for it
    world.Frames();
    EXPECT_EQ(world.In(world.inventory) + " | " + world.In(backpack), "0: 4 Wood | 1: 5 Nail");
    // Leaves the inventory without a free slot. The nails must then fail and keep slot 1 of the
    // backpack, not count the backpack as room.
    for (int slot : {1, 2, 3}) world.Put(Stone, 10, world.inventory, slot);
    Move(nails, world.inventory);
    world.Frames();
    EXPECT_EQ(world.In(backpack), "1: 5 Nail");
    EXPECT_EQ(told, "moved;failed;");
}

/// With two fingers, the player can move both stacks in the same frame.
TEST_F(ItemCommandsTest, TwoStacksCanSwapContainersInOneFrame) {
    auto &his = world.Put(Stone, 2, world.inventory, 0), &kept = world.Put(Stone, 3, chest, 0);
    for (int slot : {1, 2}) world.Put(Wood, 10, chest, slot); // only stacks that leave make room
    Move(kept, world.inventory);
    Move(his, chest);
    // Each move needs what the other changes: the chest is full until its stones leave, so neither
    // may fail just because of the order.
    world.Frames(2);
    EXPECT_EQ(told, "moved;moved;");
    // The stacks do not trade places. All 2 + 3 stones end in the chest, in the slot that was
    // freed, and none is lost or doubled.
    EXPECT_EQ(world.In(world.inventory) + " | " + world.In(chest), " | 0: 5 Stone, 1: 10 Wood, 2: 10 Wood");
}

TEST_F(ItemCommandsTest, AMovedWeaponKeepsItsState) {
    auto& rifle = world.Put(Ak47, 1, chest, 0);
    // Values that differ from those of a new rifle, so a move that just creates a fresh one is
    // noticed.
    rifle.ReplaceDurability(30);
    rifle.ReplaceQuality(2);
    // The modules of a weapon lie in a container that has the uid of the weapon.
    world.Put(Silencer, 1, rifle.uid(), 0);
    // Copied before the move, since the entity behind the reference may be gone afterwards.
    Uid old = rifle.uid();
    Move(rifle, world.inventory);
    world.Frames();
    const ContainerItemEntity& moved = **contexts.containerItem().GetEntitiesWithInContainer(world.inventory).begin();
    EXPECT_EQ(moved.durability(), 30);
    EXPECT_EQ(moved.quality(), 2);
    EXPECT_EQ(world.In(moved.uid()), "0: 1 Silencer");
    // The moved rifle has a new uid, so its modules must be under that one and the old container
    // must not stay behind.
    EXPECT_FALSE(contexts.container().GetEntityWithUid(old));
}

TEST_F(ItemCommandsTest, AnEmptiedStackIsReadableUntilItIsRemoved) {
    auto& apples = world.Put(Apple, 3, world.inventory, 0);
    // A restorable slot outlives its contents: emptied, it stays as "0 Wood", while the emptied
    // stack of apples disappears.
    auto& slot = ContainerItemExtensions::CreateRestorableSlot(contexts.containerItem(), chest, 0, {Wood, 5});
    slot.ReplaceCount(2);
    Remove(apples, 5);
    Remove(slot, 2);
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "");
    EXPECT_EQ(world.In(chest), "0: 0 Wood");
    auto removed = contexts.signal().GetGroup(SignalMatcher::SignalRemoveItemFromContainer());
    ASSERT_EQ(removed.Count(), 2);
    // The signal gives the amount that was asked for, 5, although the stack held 3.
    EXPECT_EQ((*removed.begin())->signalRemoveItemFromContainer().RemovedCount, 5);
    EXPECT_TRUE((*removed.begin())->signalRemoveItemFromContainer().IsInventory);
}

TEST_F(ItemCommandsTest, AStackIsSplitInHalf) {
    auto& wood = world.Put(Wood, 7, world.inventory, 0);
    auto& axe = world.Put(Axe, 1, world.inventory, 1);
    auto split = [&](const ContainerItemEntity& item) {
        contexts.containerAction().CreateEntity().AddSplitItemInContainer(item.uid(), world.inventory);
        world.Frames();
    };
    // Of 7, the larger half of 4 stays and 3 go to the first free slot.
    split(wood);
    split(axe); // cannot be split, and leaves no empty stack
    EXPECT_EQ(world.In(world.inventory), "0: 4 Wood, 1: 1 Axe, 2: 3 Wood");

    // Takes the last free slot, so the next split has no place for its second half and must change
    // nothing.
    world.Put(Nail, 1, world.inventory, 3);
    std::string alert;
    auto subscription = world.bus.Subscribe<SignalAlert>([&](const SignalAlert& signal) { alert = signal.Message; });
    split(wood);
    EXPECT_EQ(alert, "No free space");
    EXPECT_EQ(world.In(world.inventory), "0: 4 Wood, 1: 1 Axe, 2: 3 Wood, 3: 1 Nail");
}

TEST_F(ItemCommandsTest, AnInventoryThatIsMoreThanHalfFullIsOverloaded) {
    auto isOverloaded = [this] { return contexts.game().playerEntity()->isOverloaded(); };
    for (int slot : {0, 1}) world.Put(Wood, 10, world.inventory, slot);
    auto& nails = world.Put(Nail, 1, world.inventory, 2);
    world.Frames();
    // Three of four slots are used, which is more than half.
    EXPECT_TRUE(isOverloaded());

    ContainerEntity& inventory = *contexts.container().inventoryEntity();
    int capacity = inventory.capacity();
    inventory.ReplaceCapacity(capacity + 2); // clothes with pockets
    world.Frames();
    // Three of six is exactly half, which does not count as overloaded. The flag must also follow
    // a change of capacity alone, with no item moved.
    EXPECT_FALSE(isOverloaded());
    inventory.ReplaceCapacity(capacity);
    world.Frames();
    EXPECT_TRUE(isOverloaded());

    Remove(nails, 1);
    world.Frames(2);
    // Two of four slots is half again.
    EXPECT_FALSE(isOverloaded());
}
