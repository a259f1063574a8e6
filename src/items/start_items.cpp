// The items that the player carries when a match begins, unless they came from a save.
#include "engine/ecs/system.h"
#include "items/container_actions.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/attribute_point.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/screen/equipment_windows.h"
#include "world/tutorial_service.h"

namespace {

class InventoryRegularInitializeSystem : public IInitializeSystem {
public:
    void Initialize() override {
        const ContainerSettings& settings = settings_.ContainerSettings();
        // An inventory that exists already came from a save. Its capacity is raised but not
        // lowered: with 10 starting slots, a saved 8 becomes 10, while a saved 12 keeps the slots
        // that were added.
        ContainerEntity* inventory = container_.inventoryEntity();
        // The player's uid makes the player the owner, so the player entity has to exist before
        // this system runs.
        if (!inventory) ContainerExtensions::CreateInventory(container_, game_.playerEntity()->uid(), settings);
        else if (inventory->capacity() < settings.startCapacity) // saved when there were fewer slots
            inventory->ReplaceCapacity(settings.startCapacity);
    }

private:
    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    IInventorySettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(InventoryRegularInitializeSystem)

/// The wave mode always begins with a new inventory, as nothing is restored there.
struct InventoryWavesInitializeSystem final : InventoryRegularInitializeSystem {};
REGISTER_GAME_SYSTEM(InventoryWavesInitializeSystem)

struct ConfigureEquipmentInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        ContainerEntity* equipment = container_.equipmentEntity();
        if (!equipment) equipment = &ContainerExtensions::CreateEquipment(container_, game_.playerEntity()->uid());
        // Applies to saved equipment as well as new, so the number of slots follows the view and
        // not the save.
        ContainerExtensions::SetCapacity(container_, containerItem_, *equipment, view_.EquipmentSlotsCount());
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IEquipmentView& view_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureEquipmentInitializeSystem)

struct ConfigureInboxInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        // An inbox that is there already is left as it is, with its contents.
        if (!container_.inboxEntity()) ContainerExtensions::CreateInbox(container_, game_.playerEntity()->uid());
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureInboxInitializeSystem)

/// Gives items to players without a save. They wear or hold the first item of each equipment type.
struct DefaultItemsSystem final : IInitializeSystem {
    void Initialize() override {
        // The containers are dereferenced below without a check, so the systems that create the
        // inventory and the equipment have to run before this one.
        if (attributePoint_.playerEntity()->isLoaded()) return;
        // A copy, because the items from the lessons are appended to it and must not end up in the
        // settings. They come last, so the regular items have the first claim on the equipment
        // slots.
        auto items = items_.Items();
        if (tutorialService_.IsTutorialCompleted()) std::ranges::copy(items_.FromLessons(), std::back_inserter(items));
        std::set<EEquipmentType> worn;
        for (const ItemVo& item : items) {
            int count = item.Count;
            EEquipmentType type = objects_.GetObject(item.Type).equipmentType;
            // The insertion succeeds once for each type, and None is ruled out before it. With
            // Jeans 2 and later Jeans 1, one of the first two is worn, the other goes to the
            // inventory, and so does the later one.
            if (type != EEquipmentType::None && worn.insert(type).second) {
                Add(item.Type, 1, *container_.equipmentEntity(), equipment_.GetItem(type).Index);
                count--;
            }
            // A single item that is worn leaves a count of 0, and then no command is created. No
            // slot is named for the inventory.
            if (count > 0) Add(item.Type, count, *container_.inventoryEntity(), {});
        }
    }

    // Only creates a command. The item is not in the container until that command is carried out,
    // so nothing in the loop may expect to find it there.
    void Add(EObjectType type, int count, const ContainerEntity& container, std::optional<int> slot) {
        AddItemToContainerData data;
        data.ObjectType = type;
        data.Count = count;
        data.ContainerUid = container.uid();
        data.Source = ItemToContainerSource::Default;
        data.SlotIndex = slot;
        ContainerActionExtensions::CreateAddItemInContainer(containerAction_, std::move(data));
    }

    AttributePointContext& attributePoint_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IDefaultItemsBase& items_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IEquipmentView& equipment_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(DefaultItemsSystem)

} // namespace
