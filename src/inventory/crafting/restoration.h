// Broken things that work again once they got what they lack. Their entity has the `Uid` of the thing in the world.
#pragma once

#include "engine/container/service.h"
#include "inventory/items/upkeep_settings.h"
#include "model/uid.h"

class ContainerItemEntity;

/// What a thing can do again once it is whole.
class IRestoreStrategy {
public:
    virtual ~IRestoreStrategy() = default;
    virtual void Restore(Uid restorableUid) = 0;
};

class IRestorableFactory {
public:
    virtual ~IRestorableFactory() = default;
    /// A kind without settings counts as whole.
    virtual void CreateOrInitExisting(Uid uid, Uid ownerUid, EObjectType type, std::shared_ptr<IRestoreStrategy> strategy) = 0;
};

class IRestorableService {
public:
    virtual ~IRestorableService() = default;
    /// Null for a thing that cannot be restored.
    virtual const RestorableSettings* GetSettings(Uid restorableUid) const = 0;
    /// Whether it has all that it lacked.
    virtual bool CanBeRestored(Uid restorableUid) const = 0;
    /// As much as there is room for, if it is of the right kind.
    virtual void TryAddItemToRestorationSlot(ContainerItemEntity& sourceSlot, ContainerItemEntity& targetSlot) = 0;
};

class IRestorableDestructor {
public:
    virtual ~IRestorableDestructor() = default;
    virtual void OnGameEntityDestroyed(Uid uid) = 0;
    virtual void DestroyRestorableSlots(Uid uid) = 0;
};
