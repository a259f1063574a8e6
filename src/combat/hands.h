// What the player holds.
#pragma once

#include "engine/data/enums.h"
#include "engine/scene/ref.h"

class ItemInHand;
class Transform;
struct RigVo;

ENUM(EItemPlace, Hands)

/// The canvas has item handlers of its own.
namespace Hands {

/// Where things hang on the player's body.
class IItemHandler {
public:
    virtual ~IItemHandler() = default;
    virtual void AddItemPlace(EItemPlace place, Transform& transform) = 0;
    /// An error for a place that was never added.
    virtual void HandleAttachItem(ItemInHand& item, EItemPlace place) = 0;
    /// Null if nothing hangs there.
    virtual ItemInHand* GetAttachedItem(EItemPlace place) const = 0;
    /// The thing itself stays where it is: it goes with its entity.
    virtual void HandleDetachItem(EItemPlace place) = 0;
};

} // namespace Hands

class IItemInHandHandler {
public:
    virtual ~IItemInHandHandler() = default;
    virtual void SetItemService(Hands::IItemHandler& itemHandler) = 0;
    virtual void HandleEquip(ItemInHand& item) = 0;
    virtual void HandleDisarm() = 0;
};

/// Kicks a weapon back when it fires.
class IItemRecoilHandler {
public:
    virtual ~IItemRecoilHandler() = default;
    virtual void SetTarget(Transform* target) = 0;
    /// Null for what has no recoil.
    virtual void DoRecoil(const RigVo* rig) = 0;
};

// What hears of the moments of an animation, if the thing in hand cares.
struct IMeleeAttackEventHandler {
    virtual ~IMeleeAttackEventHandler() = default;
    virtual void OnMeleeAttackEvent() = 0;
};
struct IThrowableAttackEventHandler {
    virtual ~IThrowableAttackEventHandler() = default;
    virtual void OnThrowableAttackEvent() = 0;
};
struct IUseToolEventHandler {
    virtual ~IUseToolEventHandler() = default;
    virtual void OnUseToolEvent() = 0;
};
