// The base classes of all container panels: stacks in slots that can be selected, dragged and dropped. Panels never
// change the containers themselves: they send commands, and events tell them the results.
#pragma once

#include "engine/interface.h"
#include "engine/windows/window.h"
#include "items/drop_slot_strategy.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/events/container.h"
#include "model/signal.h"
#include "ui/items/item_slot.h"

class GameContext;
class ILocationViewHolder;

struct IItemSlotGetter : Interface {
    /// The selected slot, or null.
    virtual IItemSlot* ItemSlot() const = 0;
};

class LinkableContainerItems final : public UiLinkableMonoCollectionBase<ContainerItemLinkableItemSlot> {};
class StaticLinkableContainerItems final : public UiStaticLinkableMonoCollectionBase<ContainerItemLinkableItemSlot> {
public:
    void Resize(int) {}
};

/// The contexts that every panel needs.
struct ContainerContexts {
    GameContext& game = Need();
    ContainerContext& containers = Need();
    ContainerActionContext& actions = Need();
    ContainerItemContext& items = Need();
    SignalContext& signal = Need();
    ILocationViewHolder& location = Need();
};

class AContainerPanel : public Object,
                        public IItemSlotGetter,
                        public IInContainerListener,
                        public IInContainerRemovedListener,
                        public IContainerCapacityListener {
public:
    IItemSlot* ItemSlot() const override { return selected_; }
    void OnInContainer(ContainerItemEntity& item, Uid containerUid) override;
    void OnInContainerRemoved(ContainerItemEntity& item) override;
    void OnCapacity(ContainerEntity& container, int capacity) override;

protected:
    using Slot = ContainerItemLinkableItemSlot;
    virtual ~AContainerPanel() = default;

    /// Shows an empty panel if there is no such container.
    void Open(Uid containerUid, std::function<void()> onSelect, std::function<void()> onUnselect);
    void CloseContainer();
    Slot* GetSlot(Uid item) const;

    virtual std::vector<Slot*> Slots() const = 0;
    virtual void Resize(const ContainerEntity& container) = 0;
    virtual bool CanDragAndDrop(int /*index*/) const { return true; }
    virtual void SelectSlot(Slot& slot);
    virtual void DragSlot(Slot& slot, const PointerEvent& event);
    virtual void DropSlot(int index, Slot& slot);

    ContainerContexts contexts_;

private:
    void LinkEntityToSlot(ContainerItemEntity& item);
    void SubscribeSlots();
    void ForgetDrag();

    ContainerEntity* container_ = nullptr;
    ContainerItemEntity* ears_ = nullptr; // notified when any item is moved
    Slot* selected_ = nullptr;
    std::function<void()> onSelect_, onUnselect_;
    Subscriptions listening_, slots_;
};

/// A controller of a container panel. `TView` has a list `linkableContainerItems`.
template <class TView, class... I>
class ALinkableContainerViewController : public Extends<UiController<TView>, I...>, public AContainerPanel {
protected:
    std::vector<Slot*> Slots() const override {
        std::vector<Slot*> slots;
        for (auto& slot : *this->View().linkableContainerItems) slots.push_back(&*slot);
        return slots;
    }
    void Resize(const ContainerEntity& container) override {
        this->View().linkableContainerItems->Resize(container.capacity());
    }
};

/// For containers that can grow: the first slot after the capacity has a plus, and the player can buy it.
template <class TView, class... I>
class AExpandableViewController : public ALinkableContainerViewController<TView, I...> {
protected:
    using Slot = ContainerItemLinkableItemSlot;
    virtual Uid ExpandableUid() const = 0;

    void Resize(const ContainerEntity& container) override {
        const ContainerSettings& settings = container.containerSettings();
        int capacity = container.capacity(), index = 0;
        this->View().linkableContainerItems->Resize(
            std::max(settings.startCapacity + settings.maxExpandSlots, capacity)); // clothes can have more slots
        for (Slot* each : this->Slots()) {
            auto& slot = dynamic_cast<ContainerItemExpandableSlot&>(*each);
            slot.InventorySlot = index < capacity;
            slot.SetPlusVisible(index == capacity);
            slot.LockedImageFrame->GetObject().SetActive(index >= capacity);
            index++;
        }
    }
    bool CanDragAndDrop(int index) const override {
        ContainerEntity* container = this->contexts_.containers.GetEntityWithUid(ExpandableUid());
        return container && index < container->capacity();
    }
    void SelectSlot(Slot& slot) override {
        if (dynamic_cast<ContainerItemExpandableSlot&>(slot).IsPlus())
            this->contexts_.actions.CreateEntity().AddExpandContainer(ExpandableUid(), 1, nullptr);
        else AContainerPanel::SelectSlot(slot);
    }
};
