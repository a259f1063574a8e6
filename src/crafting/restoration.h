// Broken objects that work again once the player has added the missing items. The `RestorableEntity` has the same `Uid`
// as the object's `GameEntity`.
#pragma once

#include "engine/container/service.h"
#include "items/drop_slot_strategy.h"
#include "items/upkeep_settings.h"
#include "model/uid.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
struct IStationSlotService;
class RestorableContext;

/// Makes a restored thing work again.
struct IRestoreStrategy : Interface {
    virtual void Restore(Uid restorableUid) = 0;
};

/// Gives a station the slot for its products.
class StationRestoreStrategy final : public IRestoreStrategy {
public:
    explicit StationRestoreStrategy(IStationSlotService& slots) : slots_(slots) {}
    void Restore(Uid restorableUid) override;

private:
    IStationSlotService& slots_;
};

struct IRestorableFactory : Interface {
    /// A type without settings counts as restored.
    virtual void CreateOrInitExisting(Uid uid, Uid ownerUid, EObjectType type,
                                      std::shared_ptr<IRestoreStrategy> strategy) = 0;
};

class RestorableFactory final : public Implements<IRestorableFactory> {
public:
    void CreateOrInitExisting(Uid uid, Uid ownerUid, EObjectType type,
                              std::shared_ptr<IRestoreStrategy> strategy) override;

private:
    void InitSlots(Uid uid, const RestorableSettings& settings);

    RestorableContext& restorable_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IRestorableBase& settings_ = Need();
};

struct IRestorableService : Interface {
    /// Null if the thing cannot be restored.
    virtual const RestorableSettings* GetSettings(Uid restorableUid) const = 0;
    /// Whether nothing is missing any more.
    virtual bool CanBeRestored(Uid restorableUid) const = 0;
    /// Adds as much as there is room for, if the item is of the right type.
    virtual void TryAddItemToRestorationSlot(ContainerItemEntity& sourceSlot, ContainerItemEntity& targetSlot) = 0;
};

class RestorableService final : public Implements<IRestorableService> {
public:
    const RestorableSettings* GetSettings(Uid restorableUid) const override;
    bool CanBeRestored(Uid restorableUid) const override;
    void TryAddItemToRestorationSlot(ContainerItemEntity& sourceSlot, ContainerItemEntity& targetSlot) override;

private:
    GameContext& game_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IRestorableBase& settings_ = Need();
};

struct IRestorableDestructor : Interface {
    virtual void OnGameEntityDestroyed(Uid uid) = 0;
    virtual void DestroyRestorableSlots(Uid uid) = 0;
};

class RestorableDestructor final : public Implements<IRestorableDestructor> {
public:
    void OnGameEntityDestroyed(Uid uid) override;
    void DestroyRestorableSlots(Uid uid) override;

private:
    RestorableContext& restorable_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};

/// Adds items to a broken thing.
class RestorableDropStrategy final : public IDropSlotStrategy {
public:
    RestorableDropStrategy(ContainerItemContext& containerItem, IRestorableService& restorables)
        : containerItem_(containerItem), restorables_(restorables) {}
    void MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid, int slotIndex) override;

private:
    ContainerItemContext& containerItem_;
    IRestorableService& restorables_;
};
