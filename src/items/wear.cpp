// Items wear out and are repaired. The entity in the player's hands gets the same durability.
#include "engine/log/log.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "model/components/standard.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"

namespace {

using Items = std::span<ContainerItemEntity* const>;

// An item and its entity in the game share a uid, which is how the second is found. Both must be
// written together, or the one in the hands would show another state than the stored one. With
// nothing in the hands only the item changes.
void SetDurability(ContainerItemEntity& item, GameContext& game, float durability) {
    item.ReplaceDurability(durability);
    if (GameEntity* inHand = game.GetEntityWithUid(item.uid())) inHand->ReplaceDurability(durability);
}

struct ChangeItemDurabilitySystem final : ACommandSystem<ContainerActionMatcher::ChangeItemDurability> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& [itemUid, delta] = command.changeItemDurability();
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(itemUid);
        // A non-destroyable item ignores gains as well as losses.
        if (!item || item->isNonDestroyable() || !item->hasDurability()) return;
        // Without a maximum the current value is the limit, so such an item can wear but not
        // recover here.
        float durability = item->durability(), most = item->hasMaxDurability() ? item->maxDurability() : durability;
        // With a durability of 5 and a maximum of 10, a delta of -8 gives 0 and one of 20 gives
        // 10. The inner `max` keeps the upper bound from falling below the lower one, which
        // `std::clamp` does not allow.
        SetDurability(*item, game_, std::clamp(durability + delta, 0.f, std::max(most, 0.f)));
    }

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeItemDurabilitySystem)

struct RestoreItemDurabilitySystem final : ACommandSystem<ContainerActionMatcher::RestoreItemDurability> {
    void CarryOut(ContainerActionEntity& command) override {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.restoreItemDurability().ItemUid);
        if (!item) return;
        // Sets the maximum directly, so the outcome does not depend on how worn the item was.
        if (item->hasMaxDurability()) SetDurability(*item, game_, item->maxDurability());
        else
            Log::Error("{0} doesn't have durability:{1} or max durability:{2}", ToText(*item), item->hasDurability(),
                       item->hasMaxDurability());
    }

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(RestoreItemDurabilitySystem)

/// Removes one piece from a stack when it is worn out.
struct DurabilityContainerItemDestroySystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Durability().Added(); }
    // `Execute` reads the container's uid, so an item outside a container must be kept out here.
    bool Filter(const ContainerItemEntity& item) const override {
        return ContainerItemExtensions::IsWornOut(item) && item.hasInContainer() && !item.isNonDestroyable() &&
               !item.isDestroyed();
    }
    void Execute(Items items) override {
        for (const ContainerItemEntity* item : items)
            containerAction_.CreateEntity().AddRemoveItemFromContainer(item->uid(), 1, item->inContainer().Uid,
                                                                       ItemFromContainerSource::DestroyByDurability);
    }

    ContainerActionContext& containerAction_ = Need();
};
REGISTER_GAME_SYSTEM(DurabilityContainerItemDestroySystem)

/// Makes the next piece of the stack as good as new.
struct RestoreEquippedItemDurabilityWhenCountChangedSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    // Reacts to the count and not to the durability: the system above asks for the removal of the
    // worn piece, and the changed count then leads here.
    Trigger GetTrigger() const override { return ContainerItemMatcher::Count().Added(); }
    bool Filter(const ContainerItemEntity& item) const override {
        // A count of 0 means that the last piece is gone and there is nothing left to renew.
        bool hasNext = item.hasInContainer() && item.hasCount() && item.count() > 0;
        return (item.isEquipped() || item.isTool()) && hasNext && ContainerItemExtensions::IsWornOut(item) &&
               !item.isDestroyed();
    }
    void Execute(Items items) override {
        // The largest float stands for "as much as possible", since the durability command clamps
        // the result to the item's maximum.
        for (const ContainerItemEntity* item : items)
            ContainerActionExtensions::ChangeItemDurability(containerAction_, item->uid(),
                                                            std::numeric_limits<float>::max());
    }

    ContainerActionContext& containerAction_ = Need();
};
REGISTER_GAME_SYSTEM(RestoreEquippedItemDurabilityWhenCountChangedSystem)

} // namespace
