/*
 * Answers the calls of the container service with fixed values: changes do nothing, callbacks are
 * dropped, and just the two queries for missing slots depend on a flag that the test sets.
 */
#pragma once

#include "items/container_service.h"

/// For tests that only check whether there is room.
struct FakeContainers final : IContainerService {
    // Starts as true, so a test clears it to see the case without room. Both queries then report
    // one missing slot, whatever the type and count.
    bool hasRoom = true;
    AddItemResponse AddItem(EObjectType, int, int, Uid, std::optional<int>, const ContainerItemEntity*) override {
        return {};
    }
    ContainerItemEntity* GetFirstItemByTypeFromContainer(EObjectType, Uid) override { return nullptr; }
    void RemoveItem(EObjectType, int, Uid, ItemFromContainerSource) override {}
    // Does not follow hasRoom: slot 0 is the answer even when room is missing.
    int GetFreeSlotIndex(Uid) override { return 0; }
    int GetMissingSlots(EObjectType, int, Uid) override { return hasRoom ? 0 : 1; }
    int GetMissingSlotsOfPlayer(EObjectType, int, const std::vector<ItemVo>&) override { return hasRoom ? 0 : 1; }
    int AddNewSlots(Uid, int) override { return 0; }
    int GetCurrentItemCountInContainerByType(EObjectType, Uid) override { return 0; }
    void MoveItemToAnotherContainer(Uid, Uid, ItemToContainerSource, std::function<void()>) override {}
    void MoveItemsFromOneContainerToAnother(Uid, Uid, ItemToContainerSource, std::function<void()>, int) override {}
    void RemoveItemFromPlayer(EObjectType, int, ItemFromContainerSource) override {}
    int GetCurrentPlayerCountByType(EObjectType) override { return 0; }
    void RemoveItemsFromPlayer(const std::vector<ItemVo>&, ItemFromContainerSource) override {}
    bool OfferSlots(int, std::function<void()>) override { return false; }
};
