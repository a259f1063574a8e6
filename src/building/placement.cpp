// Putting up what the player builds, from the choice of a piece until it stands.
#include "building/construction_settings.h"
#include "building/constructions_service.h"
#include "building/placement_service.h"
#include "crafting/receipts.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/container_item_factory.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/components/craft_request.h"
#include "model/components/standard.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/container_sources.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "world/game_extensions.h"
#include "world/scene_views.h"

namespace {

bool IsBuilding(const GameContext& game) {
    return IsIn(game, {GameMode::Placement, GameMode::EditPlacement, GameMode::PreviewPlacement});
}

using M = SignalMatcher;

/// Puts up one piece, which may have to be made first. When there is nothing left to put up, building ends.
class DoPlacementSystem final : public ACommandSystem<ActionMatcher::DoPlacement> {
public:
    DoPlacementSystem(ActionContext& action, GameContext& game, InputContext& input,
                      ContainerActionContext& containerAction, CraftStationContext& stations,
                      CraftStationActionContext& crafts, IPlacementService& placement, IContainerItemService& items,
                      IBlueprintReceiptService& receipts)
        : ACommandSystem(action), action_(action), game_(game), input_(input), containerAction_(containerAction),
          stations_(stations), crafts_(crafts), placement_(placement), items_(items), receipts_(receipts) {}

protected:
    bool Filter(const ActionEntity& command) const override {
        return ACommandSystem::Filter(command) && IsIn(game_, {GameMode::Placement});
    }
    void CarryOut(ActionEntity& command) override {
        EObjectType type = placement_.PlacementObject();
        if (type == EObjectType::None || !placement_.CanPlace()) return;
        if (command.doPlacement().ObjectType.value_or(type) != type)
            return; // was made to be put up, but the player builds something else by now
        if (ContainerItemEntity* item = items_.GetFirstItemFromInventoryOrChests(type)) {
            if (placement_.DoPlacement().Success)
                containerAction_.CreateEntity().AddRemoveItemFromContainer(
                    item->uid().Value, 1, item->inContainer().Uid, ItemFromContainerSource::Placement);
        } else if (receipts_.CanStationCraftItem(type)) {
            Craft(type);
        } else if (input_.hasPlacementMode()) {
            input_.RemovePlacementMode();
        }
    }

private:
    void Craft(EObjectType type) {
        CraftStationEntity* blueprints = stations_.blueprintEntity();
        if (!blueprints) return;
        auto place = [&action = action_, type] { action.CreateEntity().AddDoPlacement(type); };
        crafts_.CreateEntity().AddCraft(CraftRequest::Blueprint(blueprints->uid().Value, type, place));
    }

    ActionContext& action_;
    GameContext& game_;
    InputContext& input_;
    ContainerActionContext& containerAction_;
    CraftStationContext& stations_;
    CraftStationActionContext& crafts_;
    IPlacementService& placement_;
    IContainerItemService& items_;
    IBlueprintReceiptService& receipts_;
};

/// Puts down what was moved.
class EditPlacementSystem final : public ACommandSystem<ActionMatcher::EditPlacement> {
public:
    EditPlacementSystem(ActionContext& action, InputContext& input, IPlacementService& placement)
        : ACommandSystem(action), input_(input), placement_(placement) {}

protected:
    void CarryOut(ActionEntity&) override {
        if (placement_.CanPlace() && placement_.DoPlacement().Success && input_.hasPlacementMode())
            input_.RemovePlacementMode();
    }

private:
    InputContext& input_;
    IPlacementService& placement_;
};

// --- blockages ---

/// The player can build on the ground of a location. What he built there stands there again.
class ConfigureBuildingGroundOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureBuildingGroundOnLocationSystem(EnvironmentContext& environment, GameContext& game,
                                            ILinkedEntityRepository& linkedEntities, IDefaultStructureBase& structures,
                                            IFurnitureFactory& factory)
        : ASceneObjectsSystem(environment, game, linkedEntities), structures_(structures), factory_(factory) {}

protected:
    void InitializeLocation() override {
        GameEntity& ground = GameExtensions::CreateConstructionContainer(game_, {}, true);
        ground.AddOwner(Location());
        for (GameEntity* built :
             game_
                 .GetGroup(
                     GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Loaded()).NoneOf(GameMatcher::Parent()))
                 .GetEntities())
            factory_.Restore(ground, *built);
        if (game_.isGameLoaded()) return;
        for (const DefaultStructureVo& structure : structures_.Structures())
            factory_.Create(ground, structure.type, structure.Place,
                            Quaternion::Euler({0, static_cast<float>(structure.Angle), 0}));
    }

private:
    IDefaultStructureBase& structures_;
    IFurnitureFactory& factory_;
};

class EnableBuildingSystem final : public AReactiveSystemWithPool<InputEntity> {
public:
    EnableBuildingSystem(InputContext& input, GameContext& game, IPlacementService& placement, SignalBus& bus)
        : AReactiveSystemWithPool(input), game_(game), placement_(placement), bus_(bus) {}

protected:
    Trigger GetTrigger() const override { return InputMatcher::PlacementMode().Added(); }
    bool Filter(const InputEntity& entity) const override { return entity.hasPlacementMode() && !entity.isDestroyed(); }
    void Execute(std::span<InputEntity* const> modes) override {
        auto mode = modes.front()->placementMode();
        if (mode.ChangePlaceObjectUid) {
            placement_.BeginPlacementItemById(*mode.ChangePlaceObjectUid);
            game_.ReplaceGameMode(GameMode::EditPlacement);
        } else {
            if (mode.PlaceObjectType != EObjectType::None) placement_.BeginPlacementItem(mode.PlaceObjectType);
            game_.ReplaceGameMode(GameMode::Placement);
        }
        OpenWindow(bus_, "Placement", EWindowLayer::Local);
    }

private:
    GameContext& game_;
    IPlacementService& placement_;
    SignalBus& bus_;
};

class DisableBuildingSystem final : public AReactiveSystemWithPool<InputEntity> {
public:
    DisableBuildingSystem(InputContext& input, GameContext& game, IPlacementService& placement, SignalBus& bus)
        : AReactiveSystemWithPool(input), game_(game),
          hidden_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Hidden()))),
          placement_(placement), bus_(bus) {}

protected:
    Trigger GetTrigger() const override { return InputMatcher::PlacementMode().Removed(); }
    bool Filter(const InputEntity& entity) const override {
        return !entity.hasPlacementMode() && !entity.isDestroyed();
    }
    void Execute(std::span<InputEntity* const>) override {
        placement_.EndPlacement();
        BackWindow(bus_, EWindowLayer::Local);
        for (GameEntity* object : hidden_.GetEntities()) object->isHidden(false);
        if (IsIn(game_, {GameMode::Placement, GameMode::EditPlacement}))
            game_.ReplaceGameMode(GameMode::Game); // else nothing could be used any more
    }

private:
    GameContext& game_;
    Group<GameEntity> hidden_;
    IPlacementService& placement_;
    SignalBus& bus_;
};

class DetectPlacementForObjectSystem final : public IExecuteSystem {
public:
    DetectPlacementForObjectSystem(GameContext& game, IConstructionPreviewService& preview,
                                   IPlacementService& placement)
        : game_(game), preview_(preview), placement_(placement) {}

    void Execute() override {
        if (game_.hasGameMode() && !IsBuilding(game_)) return;
        if (auto moved = placement_.ChangePlaceObjectUid()) {
            GameEntity* object = game_.GetEntityWithUid(*moved);
            if (object && object->hasObjectType() && object->hasRotation())
                preview_.Show(object->objectType().Value, object->rotation().Value, moved);
        } else if (EObjectType placed = placement_.PlacementObject(); placed != EObjectType::None) {
            preview_.Show(placed, {}, {});
        }
    }

private:
    GameContext& game_;
    IConstructionPreviewService& preview_;
    IPlacementService& placement_;
};

class DetectPlacementModeEndSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    DetectPlacementModeEndSystem(GameContext& game, InputContext& input)
        : AReactiveSystemWithPool(game), game_(game), input_(input) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::GameMode().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.hasGameMode(); }
    void Execute(std::span<GameEntity* const>) override {
        if (!IsBuilding(game_) && input_.hasPlacementMode()) input_.RemovePlacementMode();
    }

private:
    GameContext& game_;
    InputContext& input_;
};

/// While something is being built there is nothing else to do.
class InteractingPlacementFilterSystem final : public AInteractingFilterSystem {
    using AInteractingFilterSystem::AInteractingFilterSystem;
    bool Offer(GameEntity& object) override {
        return IsIn(game_, {GameMode::Placement}) &&
               Mark<PlacementInteractParameters>(object, InteractType::Placement, TypeOf(object));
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

class RemoveEditingPlacementSystem final : public ICleanupSystem {
public:
    explicit RemoveEditingPlacementSystem(GameContext& game) : group_(game.GetGroup(GameMatcher::EditingPlacement())) {}
    void Cleanup() override {
        for (GameEntity* object : group_.GetEntities()) object->isEditingPlacement(false);
    }

private:
    Group<GameEntity> group_;
};

/// What was built or moved takes its cell; whoever moved it freed the old one.
class AddBuildingSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    explicit AddBuildingSystem(GameContext& game) : AReactiveSystemWithPool(game), game_(game) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Place().Added(); }
    bool Filter(const GameEntity& entity) const override {
        return entity.hasPlace() && entity.hasParent() && !entity.isDestroyed();
    }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* entity : entities) {
            GameEntity* container = game_.GetEntityWithUid(entity->parent().Uid);
            if (container && container->hasConstructionsMap())
                Silently(container->constructionsMap()).Value.Add(entity->place().Value, entity->uid().Value);
        }
    }

private:
    GameContext& game_;
};

class SignalPlaceObjectSystem final : public ACommandSystem<M::SignalPlaceObject> {
public:
    SignalPlaceObjectSystem(SignalContext& signals, SignalBus& bus) : ACommandSystem(signals), bus_(bus) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        auto& [type, place] = signal.signalPlaceObject();
        bus_.Fire(SignalPlaceObject{type, place});
    }

private:
    SignalBus& bus_;
};

} // namespace

REGISTER_GAME_SYSTEM(DoPlacementSystem)
REGISTER_GAME_SYSTEM(EditPlacementSystem)
REGISTER_GAME_SYSTEM(ConfigureBuildingGroundOnLocationSystem)
REGISTER_GAME_SYSTEM(EnableBuildingSystem)
REGISTER_GAME_SYSTEM(DisableBuildingSystem)
REGISTER_GAME_SYSTEM(DetectPlacementForObjectSystem)
REGISTER_GAME_SYSTEM(DetectPlacementModeEndSystem)
REGISTER_GAME_SYSTEM(InteractingPlacementFilterSystem)
REGISTER_GAME_SYSTEM(InteractingPlacedObjectFilterSystem)
REGISTER_GAME_SYSTEM(RemoveEditingPlacementSystem)
REGISTER_GAME_SYSTEM(AddBuildingSystem)
REGISTER_GAME_SYSTEM(SignalPlaceObjectSystem)
