// Adds items, and adapts the size of the inbox to its contents.
#include "engine/log/log.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/item_commands.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/systems/command_system.h"

namespace {

// A limit given with the command takes precedence over the one in the settings of the type.
int StackSize(const AddItemToContainerData& data, const IObjectsSettingBase& objects) {
    return data.MaxItemCountInSlot ? *data.MaxItemCountInSlot : objects.GetObject(data.ObjectType).maxItemCountInSlot;
}

/// Makes the inbox large enough before the items are added. Leaves the command to the next system.
struct AddItemToInboxSystem final : AEachReactiveSystem<ContainerActionEntity> {
    Trigger GetTrigger() const override { return ContainerActionMatcher::AddItemToContainer().Added(); }
    void ExecuteOne(ContainerActionEntity& command) override {
        const AddItemToContainerData& data = command.addItemToContainer().Data;
        ContainerEntity* container = container_.GetEntityWithUid(data.ContainerUid);
        // Room in stacks already lying in the inbox is not counted, so it may grow by more than is
        // needed. RemoveItemFromInboxSystem later sets the capacity by the number of stacks.
        if (container && container->isInbox())
            container->ReplaceCapacity(container->capacity() + SlotsFor(data, objects_));
    }

    /// Returns at least 1.
    static int SlotsFor(const AddItemToContainerData& data, const IObjectsSettingBase& objects) {
        int stack = std::max(StackSize(data, objects), 1);
        // Rounds up without adding to Count, which could overflow: 25 pieces at 10 to a stack give
        // 2 + 1 = 3 slots.
        return std::max(data.Count / stack + (data.Count % stack > 0), 1);
    }

    ContainerContext& container_ = Need();
    IObjectsSettingBase& objects_ = Need();
};
REGISTER_GAME_SYSTEM(AddItemToInboxSystem)

struct AddItemInContainerSystem final : ACommandSystem<ContainerActionMatcher::AddItemToContainer> {
    // Carries the command out and reports the result three ways: by the success flag on the
    // command, by the callbacks in its data and by a signal.
    void CarryOut(ContainerActionEntity& command) override {
        const AddItemToContainerData& data = command.addItemToContainer().Data;
        // An empty command ends without success, callback or signal.
        if (data.Count == 0) return;
        const ContainerEntity* container = container_.GetEntityWithUid(data.ContainerUid);
        if (!container) return Log::Error("[AddItemInContainerSystem] No container with uid {0}", data.ContainerUid);
        // Coins for the inventory raise an attribute instead of taking a slot. This path ends
        // here, so it runs no SuccessAction and sends no signal for added items. Coins for any
        // other container are added as items.
        if (container->isInventory() && data.ObjectType == EObjectType::Coin) {
            command.isSuccess(true);
            return GainCoins(attributeAction_, attribute_, data.Count, "AddToInventory", NameOfSource(data.Source));
        }

        AddItemResponse response = containers_.AddItem(data.ObjectType, data.Count, StackSize(data, objects_),
                                                       data.ContainerUid, data.SlotIndex);
        if (response.Success) {
            command.isSuccess(true);
            // The stack gets the same capacity as after loading a save.
            if (ContainerItemEntity* item = containerItem_.GetEntityWithUid(response.CreateOrUpdateItemUid))
                item->ReplaceCapacity(objects_.GetObject(data.ObjectType).maxItemCountInSlot);
            // Names the container that the command asked for, together with the whole count, even
            // if the pieces were spread over several stacks.
            signal_.CreateEntity().AddSignalAddItemInContainer(ItemsAdded(
                data.ObjectType, data.Count, data.Source, container_, data.FromContainerUid, *container, location_));
            // Receives the uid of a single stack, the one named in the response, and runs after
            // its capacity has been set.
            if (data.SuccessAction) data.SuccessAction(response.CreateOrUpdateItemUid);
        } else {
            // This is where Give continues: its FailAction creates a second command, aimed at the
            // inbox.
            if (data.FailAction) data.FailAction();
            signal_.CreateEntity().AddSignalFailAddItemToContainer(
                {data.ObjectType, data.Count, response.Error, container->isInventory()});
        }
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(AddItemInContainerSystem)

/// Makes the inbox smaller when the emptied stacks are gone.
struct RemoveItemFromInboxSystem final : AEachReactiveSystem<ContainerActionEntity> {
    Trigger GetTrigger() const override { return ContainerActionMatcher::RemoveItemFromContainer().Added(); }
    // The command may have lost its component since it triggered the system, and ExecuteOne reads
    // it unasked.
    bool Filter(const ContainerActionEntity& command) const override { return command.hasRemoveItemFromContainer(); }
    void ExecuteOne(ContainerActionEntity& command) override {
        Uid uid = command.removeItemFromContainer().ContainerUid;
        ContainerEntity* container = container_.GetEntityWithUid(uid);
        // Other containers keep their size when items are taken out.
        if (!container || !container->isInbox()) return;
        // Counts stacks, not pieces, and skips those whose type is None. An inbox of 5 slots with
        // 3 stacks left gets a capacity of 3, and an empty one gets 0.
        int stacks = 0;
        for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(uid))
            stacks += item->hasObjectType() && item->objectType() != EObjectType::None;
        ContainerExtensions::SetCapacity(container_, containerItem_, *container, stacks);
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveItemFromInboxSystem)

} // namespace
