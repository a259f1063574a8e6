/*
 * Turns presses of the action buttons beside the inventory into changes to the selected stack. A
 * handler pairs a button with Suits(), which decides whether the button fits the stack, and Act(),
 * which runs on a press. The stack is found again through the shared slot getter at the press, so
 * no handler keeps a pointer to an item. Use, split and drop create container actions that name
 * the stack by its uid; placement switches the input and closes the inventory; equip works through
 * a drop strategy and may first empty the worn backpack into the new one.
 */
#include "ui/items/item_handlers.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "model/components/standard.h"
#include "model/signals/prompts.h"
#include "model/systems/player_actions.h"
#include "ui/items/player_panels.h"
#include "ui/items/use_in_vain.h"
#include "ui/popups/popups.h"

namespace {

struct MultiContainerItemSlotGetter final : Implements<IMultiContainerItemSlotGetter> {
    // Null until a panel has been handed to CurrentGetter(). The handlers take null as "nothing
    // selected".
    IItemSlot* ItemSlot() const override { return getter_ ? getter_->ItemSlot() : nullptr; }
    void CurrentGetter(IItemSlotGetter* getter) override { getter_ = getter; }

    // Borrowed, not owned. A panel set here must stay alive until another call replaces it,
    // because ItemSlot() calls through this pointer.
    IItemSlotGetter* getter_ = nullptr;
};
REGISTER_SERVICE(MultiContainerItemSlotGetter)

struct InventoryItemHandlerMediator final : Implements<IHandlersMediator> {
    void ActivateHandlers() override {
        for (IItemHandler* handler : handlers_) handler->Activate();
    }
    void DeactivateHandlers() override {
        for (IItemHandler* handler : handlers_) handler->Deactivate();
    }

    std::vector<IItemHandler*> handlers_ = Need();
};
REGISTER_SERVICE(InventoryItemHandlerMediator)

class AItemHandler : public Implements<IItemHandler, IInitializable> {
public:
    void Initialize() override {
        // The press looks up the stack itself, so Act() gets a live entity. If the selection is
        // empty or the entity is gone, the press does nothing.
        pressed_ = button_->onClick.Add([this] {
            if (ContainerItemEntity* item = Item()) Act(*item);
        });
        // The button starts hidden. The call is virtual, so a handler with its own Deactivate()
        // also gets its state reset here.
        Deactivate();
    }
    void Activate() override {
        // The choice holds for this moment only. If the stack or the selection changes, Activate()
        // has to run again to correct the button.
        ContainerItemEntity* item = Item();
        Show(item && Suits(*item));
    }
    void Deactivate() override { Show(false); }

protected:
    explicit AItemHandler(Ref<Button> button) : button_(std::move(button)) {}
    virtual bool Suits(const ContainerItemEntity& item) const = 0;
    virtual void Act(ContainerItemEntity& item) = 0;

    ContainerItemEntity* Item() const {
        // The way leads from the last touched panel to its slot, then by the slot's uid to the
        // entity. The result is null if either step finds nothing, and callers must check for
        // that.
        IItemSlot* slot = slots_.ItemSlot();
        return slot ? containerItem_.GetEntityWithUid(slot->EntityUid()) : nullptr;
    }
    void Show(bool shown) { button_->GetObject().SetActive(shown); }

    ContainerItemContext& containerItem_ = Need();

private:
    Ref<Button> button_;
    IMultiContainerItemSlotGetter& slots_ = Need();
    Subscription pressed_;
};

template <class TView>
class UseItemContainerHandler final : public AItemHandler {
public:
    explicit UseItemContainerHandler(TView& view) : AItemHandler(view.ButtonUse) {}

protected:
    bool Suits(const ContainerItemEntity& item) const override { return item.isConsumable(); }
    void Act(ContainerItemEntity& item) override {
        // Repeats the test of Suits(), because the button was shown earlier and the item may have
        // changed since then.
        if (!item.isConsumable()) return;
        // A reason not to use the item ends the action here, before anything is consumed or
        // removed, and the player sees that reason.
        if (std::string why = inVain_.Why(item.objectType()); !why.empty()) return ShowAlert(bus_, why);
        PlayerActionExtensions::CreateConsumeFood(playerAction_, item.uid());
        // Eating and removing are two separate requests for the same uid. The amount is 1, so a
        // stack of 5 is asked to give up one unit and keep 4.
        containerAction_.CreateEntity().AddRemoveItemFromContainer(item.uid(), 1, item.inContainer().Uid,
                                                                   ItemFromContainerSource::Use);
    }

private:
    ContainerActionContext& containerAction_ = Need();
    PlayerActionContext& playerAction_ = Need();
    SignalBus& bus_ = Need();
    UseInVain inVain_;
};

/// Closes the window so that the player can choose a place in the world.
class PlacementContainerHandler final : public AItemHandler {
public:
    explicit PlacementContainerHandler(InventoryView& view) : AItemHandler(view.ButtonPlacement) {}

protected:
    bool Suits(const ContainerItemEntity& item) const override { return item.isFurniture(); }
    void Act(ContainerItemEntity& item) override {
        // Placement mode gets the object type, not the uid of this stack. Nothing is taken out of
        // the container at this point.
        input_.ReplacePlacementMode(item.objectType(), std::nullopt);
        inventory_->CloseWindow(bus_, EWindowLayer::Local);
    }

private:
    InputContext& input_ = Need();
    Lazy<InventoryViewController> inventory_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_SERVICE(PlacementContainerHandler)

template <class TView>
class EquipContainerHandler final : public AItemHandler {
public:
    explicit EquipContainerHandler(TView& view) : AItemHandler(view.ButtonPutOn) {}

protected:
    bool Suits(const ContainerItemEntity& item) const override {
        // The order matters: equippable() is read only after hasEquippable() has confirmed that it
        // exists.
        return item.hasEquippable() && equipment_.HasSlotOfType(item.equippable());
    }
    /// Works like dragging the item to its equipment slot.
    void Act(ContainerItemEntity& item) override {
        EEquipmentType type = item.equippable();
        // Null if the slot is empty. The uid passed on as the other item is then a default Uid().
        const ContainerItemEntity* worn = EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, type);
        if (worn == &item) return; // another finger has already equipped it
        Uid equipment = container_.equipmentEntity()->uid(), other = worn ? worn->uid() : Uid();
        int slot = equipment_.GetItem(type).Index;
        // The strategy is shared so that it can go along with the drop action and outlive this
        // call. In the test that follows, Repack() must stay last: it moves things when it
        // succeeds, so the other conditions have to hold before it runs. A backpack of the same
        // type as the worn one takes the ordinary path.
        auto strategy = std::make_shared<EquipmentDropStrategy>(containerAction_, containerItem_, type, bus_);
        // Moves the item at once. Otherwise, an item that arrives in this frame could go into the old backpack, and
        // only an empty backpack can be taken off.
        if (worn && item.isBackpack() && worn->objectType() != item.objectType() && Repack(*worn, item))
            return strategy->MoveItemToSlot(item, equipment, other, slot);
        item.isTemp(true);
        ContainerActionExtensions::CreateDropContainerSlot(containerAction_, equipment, other, slot, strategy);
    }

private:
    /// Only an empty backpack can be taken off. Its contents move to the new one if they all fit.
    bool Repack(const ContainerItemEntity& from, const ContainerItemEntity& to) {
        // A backpack is an item and a container under one uid, so the item's uid also finds its
        // container.
        const ContainerEntity* other = container_.GetEntityWithUid(to.uid());
        // The things are gathered before the loop, since moving one changes which items belong to
        // the old backpack.
        auto things = containerItem_.GetEntitiesWithInContainer(from.uid()).GetEntities();
        bool isEmpty = containerItem_.GetEntitiesWithInContainer(to.uid()).Count() == 0;
        // The checks come before the first move, so a refusal leaves both backpacks as they were.
        // Stacks are counted, not merged: 6 stacks fit a capacity of 6 and take cells 0 to 5,
        // while 7 stacks are refused.
        if (!other || !isEmpty || static_cast<int>(things.size()) > other->capacity()) return false;
        int cell = 0;
        for (ContainerItemEntity* thing : things) {
            // Cells are numbered anew from 0, so gaps close: stacks from cells 0, 3 and 7 end up
            // in 0, 1 and 2. The index is set before the container, so a stack already has its new
            // cell when it enters the new backpack.
            thing->ReplaceIndex(cell++);
            thing->ReplaceInContainer(to.uid());
        }
        return true;
    }

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IEquipmentView& equipment_ = Need();
    SignalBus& bus_ = Need();
};

template <class TView>
class SplitContainerHandler final : public AItemHandler {
public:
    explicit SplitContainerHandler(TView& view) : AItemHandler(view.ButtonSplit) {}

protected:
    bool Suits(const ContainerItemEntity& item) const override {
        // A single unit cannot be divided. The container test also protects the reads of
        // inContainer() that follow.
        if (!item.hasInContainer() || item.count() < 2) return false;
        ContainerEntity* container = container_.GetEntityWithUid(item.inContainer().Uid);
        if (!container) return false;
        auto others = containerItem_.GetEntitiesWithInContainer(item.inContainer().Uid);
        // A free cell is enough for the new stack: 9 stacks in a container for 10 pass here.
        if (others.Count() < container->capacity()) return true;
        // A full container still allows a split if another stack of the same type has room. With a
        // capacity of 20 for each stack, a neighbour of 15 qualifies and one of 20 does not. The
        // item itself is skipped, or it would count as its own target.
        for (const ContainerItemEntity* other : others)
            if (other != &item && other->objectType() == item.objectType() && other->count() < other->capacity())
                return true;
        return false;
    }
    void Act(ContainerItemEntity& item) override {
        containerAction_.CreateEntity().AddSplitItemInContainer(item.uid(), item.inContainer().Uid);
    }

private:
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
};

/// Destroys the item, after the player has confirmed.
template <class TView>
class DropContainerHandler final : public Extends<AItemHandler, ITutorialRelatedObject> {
public:
    explicit DropContainerHandler(TView& view) : Extends<AItemHandler, ITutorialRelatedObject>(view.ButtonDrop) {}
    // Replaces the base version, which asks Suits(). Here the button depends on the two flags
    // alone, and a press without a selected stack is stopped by the base class.
    void Activate() override { Set(isActive_, true); }
    void Deactivate() override { Set(isActive_, false); }
    // The tutorial has its own flag, so its end brings the button back if the handler was
    // activated in the meantime.
    void HandleStartTutorial() override { Set(isTutorial_, true); }
    void HandleCompleteTutorial() override { Set(isTutorial_, false); }

protected:
    bool Suits(const ContainerItemEntity&) const override { return true; }
    void Act(ContainerItemEntity&) override {
        if (!isActive_ || isTutorial_) return;
        // Nothing is removed yet. The callback carries no item, and Drop() runs when the player
        // confirms.
        bus_.Fire(SignalConfirmation{.Message = "Are you sure you want to drop the item? It cannot be undone.",
                                     .ExecuteAction = [this] { Drop(); },
                                     .ButtonColor = SignalConfirmation::Color::Red});
        OpenWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
    }

private:
    void Set(bool& state, bool value) {
        state = value;
        this->Show(isActive_ && !isTutorial_);
    }
    void Drop() {
        // The stack is looked up again, because the entity given to Act() may be gone by the time
        // of the confirmation. The selection at that later moment counts.
        ContainerItemEntity* item = this->Item();
        Log::Info("[DropContainerHandler] _itemSlotGetter.ItemSlot != null: {0}", item ? "True" : "False");
        if (!item) return;
        Log::Info("[DropContainerHandler]  item slot uid: {0}", ToText(item->uid()));
        // The full count is passed, so the whole stack goes, unlike a use, which takes one unit.
        containerAction_.CreateEntity().AddRemoveItemFromContainer(item->uid(), item->count(), item->inContainer().Uid,
                                                                   ItemFromContainerSource::Drop);
    }

    ContainerActionContext& containerAction_ = Need();
    SignalBus& bus_ = Need();
    bool isActive_ = false, isTutorial_ = false;
};

// The templates accept a view that has the matching button. They are registered here for the
// inventory, and another view needs its own registrations.
REGISTER_SERVICE(UseItemContainerHandler<InventoryView>)
REGISTER_SERVICE(EquipContainerHandler<InventoryView>)
REGISTER_SERVICE(SplitContainerHandler<InventoryView>)
REGISTER_SERVICE(DropContainerHandler<InventoryView>)

} // namespace
