// Adds, counts, moves and removes items in containers.
#pragma once

#include "engine/container/service.h"
#include "model/records/add_item_response.h"
#include "model/records/container_sources.h"
#include "model/records/items.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
struct IAddItemProcessorChainFactory;
struct IObjectsSettingBase;

/// Adding takes effect at once. Removing and moving are commands that are carried out later in the frame.
struct IContainerService : Interface {
    /// Fills stacks of that type first, then free slots. What does not fit into the inventory goes to the worn
    /// backpack. `capacity` is the size of a stack. If the slot with that index is taken, any other is used, except in
    /// the equipment. If an existing stack moves, `moved` is that stack.
    virtual AddItemResponse AddItem(EObjectType objectType, int count, int capacity, Uid containerUid,
                                    std::optional<int> slotIndex = {}, const ContainerItemEntity* moved = nullptr) = 0;
    /// If the container is the inventory, the worn backpack is searched too. Null if there is none.
    virtual ContainerItemEntity* GetFirstItemByTypeFromContainer(EObjectType objectType, Uid containerUid) = 0;
    virtual void RemoveItem(EObjectType objectType, int countToRemove, Uid containerUid,
                            ItemFromContainerSource fromSource) = 0;
    /// Returns −1 if no slot is free.
    virtual int GetFreeSlotIndex(Uid containerUid) = 0;
    /// Returns how many more slots `AddItem` would need there to place everything; 0 if it all fits.
    virtual int GetMissingSlots(EObjectType objectType, int count, Uid containerUid) = 0;
    /// Returns how many more slots the player's inventory would need. If the player wears nothing of the item's
    /// equipment type, returns 0, as one piece is put on. If the player has everything in `spent`, that is paid first
    /// and frees its slots.
    virtual int GetMissingSlotsOfPlayer(EObjectType objectType, int count, const std::vector<ItemVo>& spent = {}) = 0;
    bool CanAddItem(EObjectType objectType, int count, Uid containerUid) {
        return GetMissingSlots(objectType, count, containerUid) == 0;
    }
    bool CanEquipItemOrAddToPlayer(EObjectType objectType, int count) {
        return GetMissingSlotsOfPlayer(objectType, count) == 0;
    }
    /// Returns the new capacity.
    virtual int AddNewSlots(Uid containerUid, int addNewSlots) = 0;
    virtual int GetCurrentItemCountInContainerByType(EObjectType objectType, Uid containerUid) = 0;
    virtual void MoveItemToAnotherContainer(Uid itemUid, Uid targetContainerUid, ItemToContainerSource source,
                                            std::function<void()> successAction) = 0;
    /// `successAction` runs once for each stack.
    virtual void MoveItemsFromOneContainerToAnother(Uid sourceContainerUid, Uid targetContainerUid,
                                                    ItemToContainerSource source, std::function<void()> successAction,
                                                    int multiplier) = 0;
    // These three look into the inventory and the worn backpack.
    virtual void RemoveItemFromPlayer(EObjectType objectType, int countToRemove,
                                      ItemFromContainerSource fromSource) = 0;
    virtual int GetCurrentPlayerCountByType(EObjectType objectType) = 0;
    virtual void RemoveItemsFromPlayer(const std::vector<ItemVo>& items, ItemFromContainerSource fromSource) = 0;
    /// Offers the player that many more slots for the inventory, all or none. `next` runs once they are paid for.
    /// Returns false if the inventory cannot grow that much.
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
    /// Returns how many items were missing.
    int Remove(EObjectType objectType, int countToRemove, Uid containerUid, ItemFromContainerSource fromSource);
    void Move(const ContainerItemEntity& item, Uid target, ItemToContainerSource source,
              std::function<void()> successAction, int multiplier);
    /// Returns the stacks from which to take that many items, and how many from each.
    std::vector<std::pair<ContainerItemEntity*, int>> StacksFor(EObjectType objectType, int count,
                                                                Uid containerUid) const;
    /// Returns the player's stacks that the payment uses up; none if the player cannot pay it all.
    std::vector<const ContainerItemEntity*> EmptiedBy(const std::vector<ItemVo>& spent) const;
    int MissingSlots(EObjectType objectType, int count, Uid containerUid,
                     std::vector<const ContainerItemEntity*> leaving) const;
    std::optional<Uid> Backpack() const;
    /// Returns the inventory, then the worn backpack.
    std::vector<Uid> CarriedIn() const;

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IAddItemProcessorChainFactory& chains_ = Need();
};
