/*
 * Turns the buffs configured for an object type into buffs on the player while an item of that
 * type is equipped. The two systems at the end react to items being equipped, unequipped or
 * destroyed, look up the buffs of the item's type in the settings and offer them to the registered
 * handlers. A handler builds a model whose apply and remove actions change armour, stamina,
 * stealth or inventory capacity. The remove action must undo what the apply action did, because
 * nothing stores the state from before.
 */
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "items/containers.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/systems/action_commands.h"
#include "vitals/equipment_buff_handlers.h"
#include "vitals/vitals.h"

// The result is empty while there is no player entity, so callers must check it before using the
// uid.
template <class TBuff>
std::optional<Uid> AEquipmentBuffHandler<TBuff>::Player() const {
    AttributeEntity* player = attribute_.playerEntity();
    return player ? std::optional(player->uid()) : std::nullopt;
}
// The body of `Player` is visible in this file only, so each buff type needs its instantiation
// here, or the linker will not find the method.
template class AEquipmentBuffHandler<DamageProtectionEquipmentBuff>;
template class AEquipmentBuffHandler<StaminaRegEquipmentBuff>;
template class AEquipmentBuffHandler<StealthEquipmentBuff>;
template class AEquipmentBuffHandler<IncreaseCapacityEquipmentBuff>;

std::shared_ptr<BuffModel> DamageProtectionBuffHandler::CreateModel(const DamageProtectionEquipmentBuff& buff,
                                                                    Uid player) {
    auto model = std::make_shared<BuffModel>(buff.name);
    // Keeps the uid instead of a pointer to the entity and looks it up on each run, since the
    // entity may be gone by the time the buff is removed.
    auto change = [&attribute = attribute_, player](float delta) { // changes the maxima too, as armour is never used up
        AttributeEntity* entity = attribute.GetEntityWithUid(player);
        // One number goes into the value and both maxima: armour 20 with a delta of 10 makes all
        // three 30. The lower bound keeps armour from going negative: 5 with a delta of -10 gives
        // 0.
        if (entity && entity->hasArmor()) ArmorVital::All(*entity, std::max(entity->armor() + delta, 0.f));
    };
    // The delta is copied, as `buff` is only a reference for the duration of this call while the
    // action lives on in the model.
    model->ApplyAction = [change, delta = buff.armorDelta](Uid) { change(delta); };
    model->RemoveAction = [change, delta = buff.armorDelta](Uid) { change(-delta); };
    return model;
}

std::shared_ptr<BuffModel> StaminaRegenerationBuffHandler::CreateModel(const StaminaRegEquipmentBuff& buff,
                                                                       Uid player) {
    // The equipment borrows the interval and the multiplier of the natural recovery, so a change
    // to those settings changes this buff too.
    auto& natural = attributes_.StaminaSettings().restoreStaminaCurrentFromActiveMaxBuff;
    // With a delta of 0.5 and a natural multiplier of 0.02, the share is 0.01, which is 1 point
    // per interval at an active maximum of 100. The share is fixed here, but the active maximum is
    // read anew each time.
    return factory_.Create(player, buff.name, natural.intervalSec,
                           [&attribute = attribute_, player, share = buff.delta * natural.multiplier] {
                               AttributeEntity* entity = attribute.GetEntityWithUid(player);
                               return entity ? entity->activeMaxStamina() * share : 0;
                           });
}

std::shared_ptr<BuffModel> StealthBuffHandler::CreateModel(const StealthEquipmentBuff& buff, Uid) {
    auto model = std::make_shared<StealthBuffModel>(buff.name, buff.delta);
    // Both actions are the same because stealth is recalculated as a whole, not added and
    // subtracted. The amount itself is held by the model.
    model->ApplyAction =
        model->RemoveAction = [&action = action_](Uid) { ActionExtensions::RecalculateStealth(action); };
    return model;
}

std::shared_ptr<BuffModel> IncreaseCapacityBuffHandler::CreateModel(const IncreaseCapacityEquipmentBuff& buff, Uid) {
    auto model = std::make_shared<IncreaseCapacityBuffModel>(buff.name);
    // Holding a `shared_ptr` here would make the model own itself through its actions, and it
    // would never be freed. The handler is captured as well, so it has to outlive the model.
    auto change = [this, model = model.get()](int slots) { // `model` is safe: the model owns the actions
        ContainerEntity* inventory = container_.inventoryEntity();
        // Without an inventory neither the capacity nor `AddedSlots` changes, which keeps the two
        // in step.
        if (!inventory) return;
        ContainerExtensions::SetCapacity(container_, containerItem_, *inventory, inventory->capacity() + slots);
        // Counts what this model has really added: 4 slots add 4 when it is applied and take 4
        // away when it is removed.
        model->AddedSlots += slots;
    };
    model->ApplyAction = [change, slots = buff.additionalSlots](Uid) { change(slots); };
    model->RemoveAction = [change, slots = buff.additionalSlots](Uid) { change(-slots); };
    return model;
}

namespace {

// Shares the way from an item to its buffs; subclasses choose which items count and whether a buff
// is applied or removed.
class AEquipmentBuffSystem : public AEachReactiveSystem<ContainerItemEntity> {
protected:
    virtual void Step(IEquipmentBuffHandler& handler, const AEquipmentBuff& buff) = 0;

    // Reads the object type without a check, so the trigger, filter or group that supplies the
    // item must ensure that it has one.
    void HandleBuffsOf(const ContainerItemEntity& item) {
        const EquipmentBuffs* buffs = settings_.TryGet(item.objectType());
        if (!buffs) return;
        // Which handler a buff belongs to is not decided here: 4 handlers and 2 buffs make 8 calls
        // of `Step`.
        for (IEquipmentBuffHandler* handler : handlers_)
            for (auto& buff : *buffs) Step(*handler, *buff);
    }
    void ExecuteOne(ContainerItemEntity& item) final { HandleBuffsOf(item); }

private:
    IEquipmentBuffsSettingsBase& settings_ = Need();
    std::vector<IEquipmentBuffHandler*> handlers_ = Need();
};

struct EquippedBuffSystem final : AEquipmentBuffSystem {
    Trigger GetTrigger() const override {
        // Items without an object type are left out, because their buffs could not be looked up.
        return ContainerItemMatcher::Equipped().Added().If(ContainerItemMatcher::ObjectType());
    }
    void Step(IEquipmentBuffHandler& handler, const AEquipmentBuff& buff) override { handler.TryApply(buff); }
};
REGISTER_GAME_SYSTEM(EquippedBuffSystem)

/// Also handles items that break or are used up while they are worn.
struct UnequippedBuffSystem final : AEquipmentBuffSystem, ICleanupSystem {
    /// The last chance to read items that are removed in this frame.
    void Cleanup() override {
        // Deals with unequipped items first, then with items destroyed while still equipped.
        // `Filter` wants items that are not equipped and the group wants equipped ones, so no item
        // passes both at the same moment.
        React();
        for (ContainerItemEntity* item : destroyed_) HandleBuffsOf(*item);
    }

    Trigger GetTrigger() const override { return ContainerItemMatcher::Equipped().Removed(); }
    // The item may have been equipped again since the trigger collected it; its buffs must then
    // stay.
    bool Filter(const ContainerItemEntity& item) const override { return item.hasObjectType() && !item.isEquipped(); }
    void Step(IEquipmentBuffHandler& handler, const AEquipmentBuff& buff) override { handler.TryRemove(buff); }

    ContainerItemContext& containerItem_ = Need();
    // `Equipped` is part of the group so that destroying an item that was merely carried takes no
    // buff away.
    Group<ContainerItemEntity> destroyed_ = containerItem_.GetGroup(ContainerItemMatcher::AllOf(
        ContainerItemMatcher::Equipped(), ContainerItemMatcher::ObjectType(), ContainerItemMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(UnequippedBuffSystem)

} // namespace

REGISTER_SERVICE(DamageProtectionBuffHandler)
REGISTER_SERVICE(StaminaRegenerationBuffHandler)
REGISTER_SERVICE(StealthBuffHandler)
REGISTER_SERVICE(IncreaseCapacityBuffHandler)
