// The player picks up loot from the ground.
#include "engine/audio/sound_player.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/screen/equipment_windows.h"
#include "model/systems/player_actions.h"

namespace {

struct InteractingLootFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        // Mark runs only for loot, so other objects are refused without being touched.
        return object.isLoot() && Mark<LootInteractParameters>(object, InteractType::Loot, TypeOf(object));
    }
};
REGISTER_GAME_SYSTEM(InteractingLootFilterSystem)

/// Puts the item on at once if its equipment slot is free, or else into the inventory. If there is no room, the item
/// stays on the ground.
struct CollectItemInteractedSystem final : AInteractedSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.hasObjectType() && object.isLoot(); }
    bool WorksWhileSwimming() const override { return true; }
    void Execute(std::span<GameEntity* const> things) override {
        for (GameEntity* thing : things) {
            // Requested for each thing before the attempt to collect it, and so even if there
            // turns out to be no room.
            action_.CreateEntity().AddRemoveInteractingFromItem(thing->uid());
            Collect(*thing);
        }
    }

    void Collect(const GameEntity& thing) {
        EObjectType type = thing.objectType();
        AddItemToContainerData data{.ObjectType = type, .Count = 1, .Source = ItemToContainerSource::Loot};
        // Runs once the item has been stored, by which time the thing may be gone. The callback
        // therefore keeps the uid and looks the entity up again instead of holding a reference.
        // The object on the ground is destroyed only here, which is why it stays when storing
        // fails.
        data.SuccessAction = [this, uid = thing.uid()](Uid item) {
            if (GameEntity* taken = game_.GetEntityWithUid(uid)) {
                taken->isTemp(true);
                taken->isDestroyed(true);
            }
            if (audio_) audio_->PlayFx("Take");
            PlayerActionExtensions::CreateCollectItem(playerAction_, item);
        };

        EEquipmentType equipment = objects_.GetObject(type).equipmentType;
        ContainerEntity* worn = container_.equipmentEntity();
        // All of these must hold to wear the item at once: it is equipment, the worn container
        // exists, there is a slot of its type, and nothing fills that slot. A second item of a
        // type already worn goes to the inventory.
        if (equipment != EEquipmentType::None && worn && equipmentView_.HasSlotOfType(equipment) &&
            !EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, equipment)) {
            data.ContainerUid = worn->uid();
            // A worn slot takes a single piece, whatever the limit in the object's settings.
            data.MaxItemCountInSlot = 1;
            data.SlotIndex = equipmentView_.GetItem(equipment).Index;
        } else {
            data.ContainerUid = container_.inventoryEntity()->uid();
        }
        // Must come before the next line, which moves data away together with its callback. Coins
        // form no stack, so the Uid passed is empty.
        if (type == EObjectType::Coin) data.SuccessAction({}); // called here, as no system calls it for coins
        containerAction_.CreateEntity().AddAddItemToContainer(std::move(data));
    }

    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ContainerActionContext& containerAction_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IEquipmentView& equipmentView_ = Need();
    IVzAudio* audio_ = Need();
};
REGISTER_GAME_SYSTEM(CollectItemInteractedSystem)

} // namespace
