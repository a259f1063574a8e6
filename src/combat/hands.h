// The items that the player holds.
#pragma once

#include "engine/data/enums.h"
#include "engine/interface.h"
#include "engine/scene/ref.h"

class ItemInHand;
class Transform;
struct RigVo;

ENUM(EItemPlace, Hands)

/// In a namespace, as the user interface has item handlers too.
namespace Hands {

/// The places on the player's body where items are attached.
struct IItemHandler : Interface {
    virtual void AddItemPlace(EItemPlace place, Transform& transform) = 0;
    /// Throws if the place was never added.
    virtual void HandleAttachItem(ItemInHand& item, EItemPlace place) = 0;
    virtual ItemInHand* GetAttachedItem(EItemPlace place) const = 0;
    /// The item's object remains: it is destroyed with its entity.
    virtual void HandleDetachItem(EItemPlace place) = 0;
};

} // namespace Hands

struct IItemInHandHandler : Interface {
    virtual void SetItemService(Hands::IItemHandler& itemHandler) = 0;
    virtual void HandleEquip(ItemInHand& item) = 0;
    virtual void HandleDisarm() = 0;
};

/// Moves a weapon back when it fires.
struct IItemRecoilHandler : Interface {
    virtual void SetTarget(Transform* target) = 0;
    /// `rig` is null if the weapon has no recoil.
    virtual void DoRecoil(const RigVo* rig) = 0;
};

// The player's animation calls these at the moment of a blow, a throw or a tool's stroke. `ItemInHand` implements them.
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
