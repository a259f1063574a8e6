/*
 * Plays the player's drags and drops through the item systems and checks where the stacks end up.
 * The fixture stands in for the drag picture, the backpack view and the canvas, and writes the
 * calls that matter into one string. Tests put stacks into the inventory, the equipment, a
 * backpack or a crate, create commands and run frames, since commands take effect only there.
 * Contents are then compared as text: "1: 4 Wood" means four Wood in slot 1.
 */
#include "items/container_actions.h"
#include "items/drop_slot_strategy.h"
#include "items/item_harness.h"
#include "model/action.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/screen/equipment_windows.h"
#include "model/signal.h"
#include "world/camera_holders.h"

#include <gmock/gmock.h>

using enum EObjectType;

namespace {

struct SlotsTest : testing::Test, IDragSlotHandler, IBackpackViewController, ICanvasHolder {
    // Besides the systems of slots.cpp, the tests need those that add items and destroy used-up
    // ones, because a drop relies on them to finish its work.
    ItemWorld world{{"slots.cpp", "AddItemInContainerSystem", "DestroyItemInContainerSystem"}};
    Contexts& contexts = world.contexts;
    // Members are initialized in the order of declaration, so this has to stay below contexts,
    // which Make uses.
    Uid crate = Make([](auto& container) { container.isDropContainer(true); });
    std::string shown; // recorded by the windows

    SlotsTest() {
        // The fixture binds itself before the first frame, so that the systems get it as their
        // windows.
        world.container->Bind<IDragSlotHandler>().FromInstance(*this);
        world.container->Bind<IBackpackViewController>().FromInstance(*this);
        world.container->Bind<ICanvasHolder>().FromInstance(*this);
        world.Frames();
    }
    Uid Make(auto setUp) {
        ContainerEntity& made = contexts.container().CreateEntity();
        made.AddUid(UidGenerator::Next());
        made.AddCapacity(3);
        // Runs last, so a test can add to or replace the defaults.
        setUp(made);
        return made.uid();
    }
    void DrawSlot(const ContainerItemEntity& item, const Vector3& position) override {
        shown += Format("{0} at {1};", item.objectType(), position.x);
    }
    void HideSlot() override { shown += "hidden;"; }
    void BlinkNonEmptySlots() override { shown += "blink;"; }
    void OnBackpackEquipped(Uid) override {}
    void OnBackpackUnequipped() override {}
    Rect GetRect() const override { return {}; }
    // Halving makes the conversion visible: Drop drags to x = 20, and the picture has to be drawn
    // at 10.
    Vector3 GetPositionFromScreenPosition(const Vector2& position) const override {
        return {position.x / 2, position.y / 2, 0};
    }
    bool ScreenPointToLocalPointInRectangle(const Vector2&, Vector2&) const override { return false; }

    std::shared_ptr<IDropSlotStrategy> OnContainer() {
        return std::make_shared<ContainerDropSlotStrategy>(contexts.container(), contexts.containerItem(),
                                                           contexts.game(), contexts.containerAction(),
                                                           contexts.signal(), world.Service<ILocationViewHolder>());
    }
    std::shared_ptr<IDropSlotStrategy> OnEquipment(EEquipmentType type) {
        return std::make_shared<EquipmentDropStrategy>(contexts.containerAction(), contexts.containerItem(), type,
                                                       world.bus);
    }
    // Creates the commands of a whole gesture in the order a finger causes them: select, drag,
    // drop, end. The drop needs the marks that the first two set.
    void Drop(ContainerItemEntity& item, Uid container, int slot, std::shared_ptr<IDropSlotStrategy> strategy) {
        auto& action = contexts.containerAction();
        ContainerActionExtensions::CreateSelectSlot(action, item.uid());
        ContainerActionExtensions::CreateDragSlot(action, item.uid(), {20, 0, 0});
        // Stays empty if the slot has no stack. The uid is looked up before any frame runs, so it
        // is what the player sees at the time of the drop.
        Uid target;
        for (auto* other : contexts.containerItem().GetEntitiesWithInContainer(container))
            if (other->index() == slot) target = other->uid();
        ContainerActionExtensions::CreateDropContainerSlot(action, container, target, slot, std::move(strategy));
        ContainerActionExtensions::CreateEndDragContainerSlot(action);
        // The second frame is for commands that are created while the drop is being carried out.
        world.Frames(2);
    }
    void Drop(ContainerItemEntity& item, Uid container, int slot) { Drop(item, container, slot, OnContainer()); }
};

} // namespace

TEST_F(SlotsTest, AStackMovesMergesOrSwaps) {
    auto& wood = world.Put(Wood, 4, world.inventory, 0);
    auto& axe = world.Put(Axe, 1, world.inventory, 1);
    Drop(wood, world.inventory, 3);
    EXPECT_EQ(shown, "Wood at 10;hidden;");
    EXPECT_TRUE(wood.isSelectedItem());
    // Slot 3 holds the wood by now, so the two stacks change places and the wood gets slot 1,
    // where the axe was. Selecting the axe also takes the selection from the wood.
    Drop(axe, world.inventory, 3);
    EXPECT_EQ(world.In(world.inventory), "1: 4 Wood, 3: 1 Axe");
    EXPECT_FALSE(wood.isSelectedItem());

    // A stack of Wood holds 10. Of these 8, 6 join the 4 in slot 1 and 2 stay in the crate.
    auto& more = world.Put(Wood, 8, crate, 0);
    Drop(more, world.inventory, 1);
    EXPECT_EQ(world.In(world.inventory) + " | " + world.In(crate), "1: 10 Wood, 3: 1 Axe | 0: 2 Wood");
    Drop(more, world.inventory, 3); // nothing goes into a crate in exchange, so the stack goes to a free slot
    EXPECT_EQ(world.In(crate), "");
    EXPECT_EQ(world.In(world.inventory), "0: 2 Wood, 1: 10 Wood, 3: 1 Axe");
    // Two of the four drops brought wood from the crate. Moves within the inventory do not count
    // as added items.
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalAddItemInContainer()).Count(), 2);
}

TEST_F(SlotsTest, AddedItemsFillUpTheirStack) {
    world.Put(Wood, 7, world.inventory, 0);
    auto& axe = world.Put(Axe, 1, world.inventory, 1);
    // Slot 2 is free, yet the 2 Wood join the 7 in slot 0.
    Drop(world.Put(Wood, 2, crate, 0), world.inventory, 2);
    EXPECT_EQ(world.In(world.inventory) + " | " + world.In(crate), "0: 9 Wood, 1: 1 Axe | ");
    // Now 9 + 4 makes 13: slot 0 is filled up to 10, and the other 3 go to the chosen slot.
    Drop(world.Put(Wood, 4, crate, 0), world.inventory, 2);
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 1 Axe, 2: 3 Wood");
    Drop(axe, world.inventory, 3);
    // The axe has just left slot 1, so the new stack can lie there. It is dropped on itself, which
    // must not merge it with the 3 Wood in slot 2.
    Drop(world.Put(Wood, 2, world.inventory, 1), world.inventory, 1); // the player may sort stacks and keep them apart
    EXPECT_EQ(world.In(world.inventory), "0: 10 Wood, 1: 2 Wood, 2: 3 Wood, 3: 1 Axe");
}

/// The player has seen another stack in that slot, or none.
TEST_F(SlotsTest, AStackDroppedOnAFilledSlotIsKept) {
    auto& wood = world.Put(Wood, 4, world.inventory, 0);
    // Sets the marks directly and takes the seen uid as given, because Drop would look up the
    // stack that is really there.
    auto drop = [&](Uid seen, int slot) {
        wood.isSelectedItem(true);
        wood.isTemp(true);
        ContainerActionExtensions::CreateDropContainerSlot(contexts.containerAction(), world.inventory, seen, slot,
                                                           OnContainer());
        world.Frames();
    };
    auto& stone = world.Put(Stone, 1, world.inventory, 2);
    // The command claims that slot 2 is empty. The stone there must change places with the wood
    // and not be lost or share its slot.
    drop(Uid::Empty(), 2);
    EXPECT_EQ(world.In(world.inventory), "0: 1 Stone, 2: 4 Wood");

    // The stone is used up but its uid is still sent, while nails lie in its slot. The wood has to
    // change places with the nails.
    stone.ReplaceCount(0);
    world.Put(Nail, 5, world.inventory, 0);
    drop(stone.uid(), 0);
    EXPECT_EQ(world.In(world.inventory), "0: 4 Wood, 2: 5 Nail");
}

TEST_F(SlotsTest, AnItemTakenByAnotherFingerIsNotWorn) {
    auto& rifle = world.Put(Ak47, 1, crate, 0);
    rifle.isSelectedItem(true);
    rifle.isTemp(true);
    ContainerActionExtensions::CreateDropContainerSlot(contexts.containerAction(), world.equipment, Uid::Empty(), 0,
                                                       OnEquipment(EEquipmentType::Weapon));
    // Set after the command is created but before the frame, so the drop meets a stack with a
    // count of 0.
    rifle.ReplaceCount(0); // as "Take all" does in the same frame
    world.Frames();
    EXPECT_EQ(world.In(world.equipment), "");
}

TEST_F(SlotsTest, OnlyOneWeaponOfAStackIsEquipped) {
    auto& bats = world.Put(BaseballBat, 3, crate, 1);
    Drop(bats, world.equipment, 1, OnEquipment(EEquipmentType::Head)); // not on the head
    EXPECT_EQ(world.In(crate), "1: 3 BaseballBat");
    Drop(bats, world.equipment, 0, OnEquipment(EEquipmentType::Weapon));
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(crate), "0: 1 BaseballBat | 1: 2 BaseballBat");
    // The rifle comes from inventory slot 2, so the bat it replaces goes there and not back to the
    // crate.
    auto& rifle = world.Put(Ak47, 1, world.inventory, 2);
    Drop(rifle, world.equipment, 0, OnEquipment(EEquipmentType::Weapon));
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(world.inventory), "0: 1 Ak47 | 2: 1 BaseballBat");
}

TEST_F(SlotsTest, CoinsAreAddedToTheBalanceWhereverTheyAreDropped) {
    // The slot and the strategy do not fit coins, but neither is consulted for them.
    Drop(world.Put(Coin, 25, crate, 0), world.equipment, 1);
    EXPECT_EQ(world.Coins(), "25 DropSlot ;");
    EXPECT_EQ(world.In(crate), "");
}

TEST_F(SlotsTest, OnlyEmptyBackpacksCanBeMoved) {
    // The same uid serves as the item to drag and as the container for the apple.
    Uid worn = world.Backpack(2);
    auto& backpack = *contexts.containerItem().GetEntityWithUid(worn);
    auto& apple = world.Put(Apple, 1, worn, 0);
    Drop(backpack, world.inventory, 0);
    // The target is the backpack's own container. The earlier drop was refused because of the
    // apple, and that one made the slots blink.
    Drop(backpack, worn, 1); // never into itself
    EXPECT_EQ(world.In(world.inventory), "");
    EXPECT_THAT(shown, testing::HasSubstr("blink;"));

    auto& other = world.Put(TouristBackpack, 1, world.inventory, 1);
    // The container needs the uid of its item, or the check of the drop throws. This backpack is
    // empty, so the refusal below comes from the apple in the worn one.
    ContainerExtensions::CreateBackpack(contexts.container(), other.uid());
    Drop(other, world.equipment, 4, OnEquipment(EEquipmentType::Backpack)); // the worn backpack is in use
    EXPECT_EQ(other.inContainer().Uid, world.inventory);

    // With the apple out, the same backpack may be taken off. It goes to slot 2, as the apple and
    // the other backpack fill slots 0 and 1.
    Drop(apple, world.inventory, 0);
    Drop(backpack, world.inventory, 2);
    EXPECT_EQ(backpack.inContainer().Uid, world.inventory);
}

TEST_F(SlotsTest, OnlyOneStackIsSelectedAtATime) {
    auto& wood = world.Put(Wood, 4, world.inventory, 0);
    contexts.containerAction().CreateEntity().AddSelectItemInContainer(Wood, world.inventory);
    // Two frames, because the first command only creates a SelectSlot command.
    world.Frames(2);
    EXPECT_TRUE(wood.isSelectedItem());
    auto& lost = contexts.containerItem().CreateEntity();
    lost.AddUid(UidGenerator::Next());
    ContainerActionExtensions::CreateSelectSlot(contexts.containerAction(), lost.uid()); // is in no container
    world.Frames();
    // The refused selection must not have cleared the earlier one.
    EXPECT_TRUE(wood.isSelectedItem());
    ContainerActionExtensions::CreateUnselectSlot(contexts.containerAction(), wood.uid());
    world.Frames();
    EXPECT_FALSE(wood.isSelectedItem());
}
