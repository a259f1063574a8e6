// Everything that puts items into containers, counts them or takes them out goes through here.
#pragma once

#include "engine/container/service.h"
#include "model/records/add_item_response.h"
#include "model/records/container_sources.h"
#include "model/records/items.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class IAddItemProcessorChainFactory;
class IObjectsSettingBase;

/// Adding happens at once, within the call. Taking out and moving are commands, carried out later in the frame.
class IContainerService {
public:
    virtual ~IContainerService() = default;
    /// Into stacks of the kind first, then into free slots; into the worn backpack if the inventory has no room for all
    /// of it. `capacity` is the size of a stack. A named slot must be free. What is no new stack says which one is
    /// `moved`.
    virtual AddItemResponse AddItem(EObjectType objectType, int count, int capacity, Uid containerUid,
                                    std::optional<int> slotIndex = {}, const ContainerItemEntity* moved = nullptr) = 0;
    /// The inventory goes on into the worn backpack. None if there is none.
    virtual ContainerItemEntity* GetFirstItemByTypeFromContainer(EObjectType objectType, Uid containerUid) = 0;
    virtual void RemoveItem(EObjectType objectType, int countToRemove, Uid containerUid,
                            ItemFromContainerSource fromSource) = 0;
    /// −1 if all are taken.
    virtual int GetFreeSlotIndex(Uid containerUid) = 0;
    /// How many more slots `AddItem` would need there to find room for all of it; 0 if it fits.
    virtual int GetMissingSlots(EObjectType objectType, int count, Uid containerUid) = 0;
    /// The same for the inventory. Where the player wears nothing of its type he takes it at once: one piece is put on.
    /// If he has all that is `spent` for it, that goes first and leaves its places.
    virtual int GetMissingSlotsOfPlayer(EObjectType objectType, int count, const std::vector<ItemVo>& spent = {}) = 0;
    bool CanAddItem(EObjectType objectType, int count, Uid containerUid) {
        return GetMissingSlots(objectType, count, containerUid) == 0;
    }
    bool CanEquipItemOrAddToPlayer(EObjectType objectType, int count) {
        return GetMissingSlotsOfPlayer(objectType, count) == 0;
    }
    /// Gives the new capacity.
    virtual int AddNewSlots(Uid containerUid, int addNewSlots) = 0;
    virtual int GetCurrentItemCountInContainerByType(EObjectType objectType, Uid containerUid) = 0;
    virtual void MoveItemToAnotherContainer(Uid itemUid, Uid targetContainerUid, ItemToContainerSource source,
                                            std::function<void()> successAction) = 0;
    /// `successAction` runs once for each stack.
    virtual void MoveItemsFromOneContainerToAnother(Uid sourceContainerUid, Uid targetContainerUid,
                                                    ItemToContainerSource source, std::function<void()> successAction,
                                                    int multiplier) = 0;
    // Of the inventory and the worn backpack.
    virtual void RemoveItemFromPlayer(EObjectType objectType, int countToRemove,
                                      ItemFromContainerSource fromSource) = 0;
    virtual int GetCurrentPlayerCountByType(EObjectType objectType) = 0;
    virtual void RemoveItemsFromPlayer(const std::vector<ItemVo>& items, ItemFromContainerSource fromSource) = 0;
    /// So many slots of the inventory, all or none; what waits for them comes once they are paid. False if the
    /// inventory cannot grow that much.
    virtual bool OfferSlots(int count, std::function<void()> next) = 0;
};

class ContainerService final : public Implements<IContainerService> {
public:
    AddItemResponse AddItem(EObjectType objectType, int count, int capacity, Uid containerUid,
                            std::optional<int> slotIndex, const ContainerItemEntity* moved) override;
    ContainerItemEntity* GetFirstItemByTypeFromContainer(EObjectType objectType, Uid containerUid) override;
    void RemoveItem(EObjectType objectType, int countToRemove, Uid containerUid,
                    ItemFromContainerSource fromSource) override;
    int GetFreeSlotIndex(Uid containerUid) override;
    int GetMissingSlots(EObjectType objectType, int count, Uid containerUid) override;
    int GetMissingSlotsOfPlayer(EObjectType objectType, int count, const std::vector<ItemVo>& spent) override;
    int AddNewSlots(Uid containerUid, int addNewSlots) override;
    int GetCurrentItemCountInContainerByType(EObjectType objectType, Uid containerUid) override;
    void MoveItemToAnotherContainer(Uid itemUid, Uid targetContainerUid, ItemToContainerSource source,
                                    std::function<void()> successAction) override;
    void MoveItemsFromOneContainerToAnother(Uid sourceContainerUid, Uid targetContainerUid,
                                            ItemToContainerSource source, std::function<void()> successAction,
                                            int multiplier) override;
    void RemoveItemFromPlayer(EObjectType objectType, int countToRemove, ItemFromContainerSource fromSource) override;
    int GetCurrentPlayerCountByType(EObjectType objectType) override;
    void RemoveItemsFromPlayer(const std::vector<ItemVo>& items, ItemFromContainerSource fromSource) override;
    bool OfferSlots(int count, std::function<void()> next) override;

private:
    int64_t CountOf(EObjectType objectType, Uid containerUid) const;
    /// Gives what was not there.
    int Remove(EObjectType objectType, int countToRemove, Uid containerUid, ItemFromContainerSource fromSource);
    void Move(const ContainerItemEntity& item, Uid target, ItemToContainerSource source,
              std::function<void()> successAction, int multiplier);
    /// Which stacks that many are taken out of, and how many of each.
    std::vector<std::pair<ContainerItemEntity*, int>> StacksFor(EObjectType objectType, int count,
                                                                Uid containerUid) const;
    /// The player's stacks that are used up; none if he lacks some of it.
    std::vector<const ContainerItemEntity*> EmptiedBy(const std::vector<ItemVo>& spent) const;
    int MissingSlots(EObjectType objectType, int count, Uid containerUid,
                     std::vector<const ContainerItemEntity*> leaving) const;
    /// None if the player wears no backpack.
    std::optional<Uid> Backpack() const;
    /// The inventory, then the worn backpack.
    std::vector<Uid> CarriedIn() const;

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IAddItemProcessorChainFactory& chains_ = Need();
};
