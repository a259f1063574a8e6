// What the use button does depends on what the player looks at. The order of the systems decides who takes a request.

#include "building/placement_service.h"
#include "combat/item_in_hand.h"
#include "engine/log/log.h"
#include "engine/scene/camera.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/craft_station.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/signal.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/game_modes.h"
#include "services/purchases/revenue_targeting.h"
#include "world/camera_holders.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

namespace {

/// On a ladder nothing else can be used.
class PreventInteractSystem final : public AInteractSystem {
public:
    using AInteractSystem::AInteractSystem;

protected:
    bool TakePress() override {
        GameEntity* player = game_.playerEntity();
        return player && player->hasOnLadder();
    }
};
REGISTER_GAME_SYSTEM(PreventInteractSystem)

/// Offers the tool that is missing.
class InteractNoToolSystem final : public AInteractSystem {
public:
    InteractNoToolSystem(InputContext& input, GameContext& game, ContainerContext& container, ContainerActionContext& containerAction, SignalBus& bus,
                         IContainerService& containers, IObjectsSettingBase& objects, IRevenueTargetingHolder& revenue)
        : AInteractSystem(input, game), container_(container), containerAction_(containerAction), bus_(bus), containers_(containers), objects_(objects),
          revenue_(revenue) {}

protected:
    bool TakePress() override {
        const InteractInfo* info = Info();
        if (!info || info->Success || info->Type != InteractType::Resource) return false;
        auto* resource = dynamic_cast<const ResourceInteractParameters*>(info->Parameters.get());
        if (!resource) return false;
        if (resource->ToolTypeRequired != EObjectType::None) Offer(resource->ToolTypeRequired);
        return true;
    }

private:
    void Offer(EObjectType tool) {
        bus_.Fire(SignalToolRequired{tool});
        ContainerEntity* inventory = container_.inventoryEntity();
        if (!inventory || !containers_.CanAddItem(tool, 1, inventory->uid().Value)) return;

        auto& texts = HintTexts::GetTexts(EHintType::AddRequiredTool);
        SignalDisplayHint hint{Format(texts.Message, tool), texts.ButtonText, EHintType::AddRequiredTool};
        hint.CompleteActionSourceType = revenue_.Type() == ERevenueTargetingType::Paying ? CompleteActionSourceType::Coins : CompleteActionSourceType::Ads;
        hint.CoinPrice = objects_.GetObject(tool).coinsEquivalentPerOne;
        hint.ObjectType = tool;
        hint.ExecuteAction = [&commands = containerAction_, tool, uid = inventory->uid().Value] {
            commands.CreateEntity().AddAddItemToContainer({.ObjectType = tool, .Count = 1, .ContainerUid = uid, .Source = ItemToContainerSource::Hint});
        };
        bus_.Fire(hint);
    }

    ContainerContext& container_;
    ContainerActionContext& containerAction_;
    SignalBus& bus_;
    IContainerService& containers_;
    IObjectsSettingBase& objects_;
    IRevenueTargetingHolder& revenue_;
};
REGISTER_GAME_SYSTEM(InteractNoToolSystem)

/// A tap on a thing is a press of the use button.
class TouchScreenToInteractSystem final : public AReactiveSystemWithPool<InputEntity> {
public:
    TouchScreenToInteractSystem(InputContext& input, IPlayerCameraHolder& camera, IRayCastProvider& rays)
        : AReactiveSystemWithPool(input), input_(input), camera_(camera), rays_(rays) {}

protected:
    Trigger GetTrigger() const override { return InputMatcher::TouchScreen().Added(); }
    bool Filter(const InputEntity& entity) const override { return entity.hasTouchScreen() && !entity.isDestroyed(); }
    void Execute(std::span<InputEntity* const> taps) override {
        for (InputEntity* tap : taps) {
            tap->isDestroyed(true);
            Camera* camera = camera_.GetCamera();
            auto ray = camera ? camera->ScreenToRay(tap->touchScreen().TouchPosition) : std::nullopt;
            RaycastHit hit;
            if (ray && rays_.Raycast(ray->origin, ray->direction, hit, Physics::Far, Physics::DefaultLayers(), Triggers::Collide) &&
                hit.object->Layer() == Layers::InteractableLayer)
                input_.CreateEntity().isInteract(true);
        }
    }

private:
    InputContext& input_;
    IPlayerCameraHolder& camera_;
    IRayCastProvider& rays_;
};
REGISTER_GAME_SYSTEM(TouchScreenToInteractSystem)

/// Kinds of objects that have a command of their own.
class AInteractWithObjectSystem : public AInteractSystem {
public:
    AInteractWithObjectSystem(InputContext& input, GameContext& game, ActionContext& action) : AInteractSystem(input, game), action_(action) {}

protected:
    virtual bool IsOfKind(const GameEntity& object) const = 0;
    virtual void Command(ActionEntity& action, Uid object) = 0;

    bool TakePress() final {
        GameEntity* object = ObjectInFocus();
        if (!object || !IsOfKind(*object)) return false;
        Command(action_.CreateEntity(), object->uid().Value);
        return true;
    }

private:
    ActionContext& action_;
};

class InteractWithBlockageSystem final : public AInteractWithObjectSystem {
public:
    using AInteractWithObjectSystem::AInteractWithObjectSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.isBlockage() && object.hasBlockageVo(); }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithBlockage(object); }
};
REGISTER_GAME_SYSTEM(InteractWithBlockageSystem)

class InteractWithDropContainerSystem final : public AInteractWithObjectSystem {
public:
    using AInteractWithObjectSystem::AInteractWithObjectSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.hasObjectType() && object.objectType().Value == EObjectType::DropContainer; }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithDropContainer(object); }
};
REGISTER_GAME_SYSTEM(InteractWithDropContainerSystem)

class InteractWithNoiseSourceSystem final : public AInteractWithObjectSystem {
public:
    using AInteractWithObjectSystem::AInteractWithObjectSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.hasNoiseSource(); }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithNoiseSource(object); }
};
REGISTER_GAME_SYSTEM(InteractWithNoiseSourceSystem)

class InteractWithDoorSystem final : public AInteractWithObjectSystem {
public:
    using AInteractWithObjectSystem::AInteractWithObjectSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.hasObjectType() && object.objectType().Value == EObjectType::Door; }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithDoor(object); }
};
REGISTER_GAME_SYSTEM(InteractWithDoorSystem)

/// Everything else.
class InteractWithItemSystem final : public AInteractSystem {
public:
    InteractWithItemSystem(InputContext& input, GameContext& game, ActionContext& action, SignalBus& bus)
        : AInteractSystem(input, game), input_(input), action_(action), bus_(bus) {}

protected:
    bool TakePress() override {
        const InteractInfo* info = Info();
        if (!info) return false;
        switch (info->Type) {
        case InteractType::None:
        case InteractType::Weapon: break;
        case InteractType::Loot:
        case InteractType::Station:
        case InteractType::Placement:
        case InteractType::Usable:
        case InteractType::Note:
        case InteractType::Ladder:
        case InteractType::DropContainer:
        case InteractType::Chest: action_.CreateEntity().isInteractedWithItem(true); break;
        case InteractType::Resource: UseTool(); break;
        case InteractType::PlacedObject: MoveObject(info->Success); break;
        default: Log::Error("[InteractWithItemSystem] Unhandled InteractType.{0}", info->Type);
        }
        return true;
    }

private:
    void UseTool() {
        if (GameEntity* tool = ThingInHands(game_)) tool->isInteracting(true);
    }
    void MoveObject(bool canBeMoved) {
        GameEntity* object = ObjectInFocus();
        if (canBeMoved && object) {
            input_.ReplacePlacementMode(object->objectType().Value, object->uid().Value);
            action_.CreateEntity().isInteractedWithItem(true);
        } else {
            bus_.Fire(SignalAlert{"Cannot move this object.\nPerhaps then another object above it."});
            OpenWindow(bus_, "Alert", EWindowLayer::Project);
        }
    }

    InputContext& input_;
    ActionContext& action_;
    SignalBus& bus_;
};
REGISTER_GAME_SYSTEM(InteractWithItemSystem)

/// Nobody's business: a press lasts one frame.
class DestroyInputSystem final : public AInteractSystem {
public:
    using AInteractSystem::AInteractSystem;

protected:
    bool Filter(const InputEntity& entity) const override { return entity.isInteract() && !entity.isDestroyed(); }
    bool TakePress() override { return true; }
};
REGISTER_GAME_SYSTEM(DestroyInputSystem)

class OpenBlueprintSystem final : public AReactiveSystemWithPool<InputEntity> {
public:
    OpenBlueprintSystem(InputContext& input, CraftStationContext& stations, SignalContext& signal) : AReactiveSystemWithPool(input), stations_(stations), signal_(signal) {}

protected:
    Trigger GetTrigger() const override { return InputMatcher::OpenBlueprints().Added(); }
    bool Filter(const InputEntity& entity) const override { return entity.hasOpenBlueprints() && !entity.isDestroyed(); }
    void Execute(std::span<InputEntity* const> requests) override {
        for (InputEntity* request : requests) {
            request->isDestroyed(true);
            if (CraftStationEntity* station = stations_.blueprintEntity())
                signal_.CreateEntity().AddSignalOpenStation(station->uid().Value, station->station().Type, request->openBlueprints().Action);
        }
    }

private:
    CraftStationContext& stations_;
    SignalContext& signal_;
};
REGISTER_GAME_SYSTEM(OpenBlueprintSystem)

// --- building mode ---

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
REGISTER_GAME_SYSTEM(EnableBuildingSystem)

class DisableBuildingSystem final : public AReactiveSystemWithPool<InputEntity> {
public:
    DisableBuildingSystem(InputContext& input, GameContext& game, IPlacementService& placement, SignalBus& bus)
        : AReactiveSystemWithPool(input), game_(game), hidden_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Hidden()))), placement_(placement), bus_(bus) {}

protected:
    Trigger GetTrigger() const override { return InputMatcher::PlacementMode().Removed(); }
    bool Filter(const InputEntity& entity) const override { return !entity.hasPlacementMode() && !entity.isDestroyed(); }
    void Execute(std::span<InputEntity* const>) override {
        placement_.EndPlacement();
        BackWindow(bus_, EWindowLayer::Local);
        for (GameEntity* object : hidden_.GetEntities()) object->isHidden(false);
        if (IsIn(game_, {GameMode::Placement, GameMode::EditPlacement})) game_.ReplaceGameMode(GameMode::Game); // else nothing could be used any more
    }

private:
    GameContext& game_;
    Group<GameEntity> hidden_;
    IPlacementService& placement_;
    SignalBus& bus_;
};
REGISTER_GAME_SYSTEM(DisableBuildingSystem)

} // namespace
