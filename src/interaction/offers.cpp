// What can be done with the object in focus. The first system in order that knows its kind takes the command, so an object of
// several kinds is offered as the first of them.
#include "building/constructions_service.h"
#include "engine/ecs/reactive_system.h"
#include "interaction/interact_parameters.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/components/interact_info.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/systems/action_commands.h"
#include "model/systems/game_modes.h"
#include "places/harvest_tools.h"

namespace {

class AInteractingFilterSystem : public AReactiveSystemWithPool<ActionEntity> {
public:
    AInteractingFilterSystem(ActionContext& action, GameContext& game) : AReactiveSystemWithPool(action), game_(game) {}

protected:
    /// False if it is of another kind.
    virtual bool Offer(GameEntity& object) = 0;

    /// Shows the button for it; always true.
    template <class TParameters>
    bool Show(const GameEntity& object, InteractType type, bool success, const auto&... parameters) {
        game_.ReplaceInteractInfo(InteractInfo{type, std::make_shared<TParameters>(object.uid().Value, parameters...), success});
        return true;
    }
    /// The same for an object that reacts to being looked at.
    template <class TParameters>
    bool Mark(GameEntity& object, InteractType type, const auto&... parameters) {
        object.isInteracting(true);
        return Show<TParameters>(object, type, true, parameters...);
    }
    static EObjectType TypeOf(const auto& object) { return object.hasObjectType() ? object.objectType().Value : EObjectType::None; }

    Trigger GetTrigger() const final { return ActionMatcher::InteractingWithItem().Added(); }
    bool Filter(const ActionEntity& command) const final { return command.hasInteractingWithItem() && !command.isDestroyed(); }
    void Execute(std::span<ActionEntity* const> commands) final {
        for (ActionEntity* command : commands) {
            GameEntity* object = game_.GetEntityWithUid(command->interactingWithItem().ItemUid);
            if (object && Offer(*object)) command->isDestroyed(true);
        }
    }

    GameContext& game_;
};

/// While something is being built there is nothing else to do.
class InteractingPlacementFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return IsIn(game_, {GameMode::Placement}) && Mark<PlacementInteractParameters>(object, InteractType::Placement, TypeOf(object));
    }
};

class InteractingStationFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return object.hasStation() && !IsIn(game_, {GameMode::PreEditPlacement}) &&
               Mark<StationInteractParameters>(object, InteractType::Station, TypeOf(object));
    }
};

/// What was built can be moved, but not the ground floor.
class InteractingPlacedObjectFilterSystem final : public AInteractingFilterSystem {
public:
    InteractingPlacedObjectFilterSystem(ActionContext& action, GameContext& game, IConstructionsService& constructions)
        : AInteractingFilterSystem(action, game), constructions_(constructions) {}

protected:
    bool Offer(GameEntity& object) override {
        if (!object.hasPlace() || !IsIn(game_, {GameMode::PreEditPlacement})) return false;
        const ConstructionPlace& place = object.place().Value;
        GameEntity* container = object.hasParent() ? game_.GetEntityWithUid(object.parent().Uid) : nullptr;
        if (!container || (constructions_.IsFloor(object) && place.y == 0)) return true;
        bool canMove = constructions_.CanMove(*container, TypeOf(object), place, object.rotation().Value);
        object.isEditingPlacement(true);
        return Show<PlaceObjectInteractParameters>(object, InteractType::PlacedObject, canMove, TypeOf(object));
    }

private:
    IConstructionsService& constructions_;
};

class InteractingChestFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return object.isChest() && !IsIn(game_, {GameMode::PreEditPlacement}) && Mark<ChestInteractParameters>(object, InteractType::Chest, TypeOf(object));
    }
};

/// The tool for it comes to hand by itself if the player has one.
class InteractingResourceFilterSystem final : public AInteractingFilterSystem {
public:
    InteractingResourceFilterSystem(ActionContext& action, GameContext& game, ContainerContext& container, ContainerItemContext& items,
                                    IToolForHarvestBase& tools)
        : AInteractingFilterSystem(action, game), action_(action), container_(container), items_(items), tools_(tools) {}

protected:
    bool Offer(GameEntity& object) override {
        if (!object.isResource()) return false;
        EObjectType tool = tools_.GetToolTypeByResource(TypeOf(object));
        std::optional<float> durability = TryEquipToolForCollectResource(tool);
        if (durability) object.isInteracting(true);
        else if (object.isInteracting()) ActionExtensions::CreateRemoveInteracting(action_, object.uid().Value);
        return Show<ResourceInteractParameters>(object, InteractType::Resource, durability.has_value(), TypeOf(object), tool, durability.value_or(-1));
    }

private:
    /// How much of the tool is left, 0 to 1; none if the player has no such tool.
    std::optional<float> TryEquipToolForCollectResource(EObjectType tool) {
        GameEntity* player = game_.playerEntity();
        if (player && player->hasItemInHands()) {
            GameEntity* held = game_.GetEntityWithUid(player->itemInHands().ItemUid);
            if (!held) return {}; // it is just being changed
            if (TypeOf(*held) == tool) return DurabilityOf(*held);
        }
        if (tool == EObjectType::None) return {};
        for (ContainerEntity* container : {container_.inventoryEntity(), container_.equipmentEntity()}) {
            if (!container) continue;
            for (ContainerItemEntity* item : items_.GetEntitiesWithInContainer(container->uid().Value)) {
                if (TypeOf(*item) != tool) continue;
                action_.CreateEntity().AddEquipItem(item->uid().Value);
                return DurabilityOf(*item);
            }
        }
        return {};
    }
    static float DurabilityOf(const auto& tool) {
        return tool.hasDurability() && tool.hasMaxDurability() ? tool.durability().Value / tool.maxDurability().Value : 0;
    }

    ActionContext& action_;
    ContainerContext& container_;
    ContainerItemContext& items_;
    IToolForHarvestBase& tools_;
};

class InteractingDropContainerFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        if (!object.isDropContainer()) return false;
        // It may lie within a dead enemy.
        if (GameEntity* owner = object.hasOwner() ? game_.GetEntityWithUid(object.owner().Uid) : nullptr) owner->isInteracting(true);
        return Mark<DropContainerInteractParameters>(object, InteractType::DropContainer, object.isBeingInspected(),
                                                     object.isInspected() || !object.hasInspectionTime());
    }
};

class InteractingBlockageFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return object.isBlockage() && object.hasBlockageVo() && Mark<UsableInteractParameters>(object, InteractType::Usable);
    }
};

class InteractingNoteFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override { return object.isNote() && Mark<UsableInteractParameters>(object, InteractType::Note); }
};

class InteractingUsableFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override { return object.isUsable() && Mark<UsableInteractParameters>(object, InteractType::Usable); }
};

class InteractingLootFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override { return object.isLoot() && Mark<LootInteractParameters>(object, InteractType::Loot, TypeOf(object)); }
};

class InteractingDoorFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return object.hasDoor() && Mark<DoorInteractParameters>(object, InteractType::Door, object.isLocked(), object.isOpened());
    }
};

class InteractingLadderFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return object.isLadder() && object.hasBounds() && Mark<UsableInteractParameters>(object, InteractType::Ladder);
    }
};

/// There is nothing to do with what is left.
class InteractingClearFilterSystem final : public AReactiveSystemWithPool<ActionEntity> {
public:
    explicit InteractingClearFilterSystem(ActionContext& action) : AReactiveSystemWithPool(action) {}

protected:
    Trigger GetTrigger() const override { return ActionMatcher::InteractingWithItem().Added(); }
    bool Filter(const ActionEntity& command) const override { return command.hasInteractingWithItem() && !command.isDestroyed(); }
    void Execute(std::span<ActionEntity* const> commands) override {
        for (ActionEntity* command : commands) command->isDestroyed(true);
    }
};

} // namespace

REGISTER_GAME_SYSTEM(InteractingPlacementFilterSystem)
REGISTER_GAME_SYSTEM(InteractingStationFilterSystem)
REGISTER_GAME_SYSTEM(InteractingPlacedObjectFilterSystem)
REGISTER_GAME_SYSTEM(InteractingChestFilterSystem)
REGISTER_GAME_SYSTEM(InteractingResourceFilterSystem)
REGISTER_GAME_SYSTEM(InteractingDropContainerFilterSystem)
REGISTER_GAME_SYSTEM(InteractingBlockageFilterSystem)
REGISTER_GAME_SYSTEM(InteractingNoteFilterSystem)
REGISTER_GAME_SYSTEM(InteractingUsableFilterSystem)
REGISTER_GAME_SYSTEM(InteractingLootFilterSystem)
REGISTER_GAME_SYSTEM(InteractingDoorFilterSystem)
REGISTER_GAME_SYSTEM(InteractingLadderFilterSystem)
REGISTER_GAME_SYSTEM(InteractingClearFilterSystem)
