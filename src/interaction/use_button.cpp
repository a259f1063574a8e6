// The use button, whatever the player looks at.

#include "engine/log/log.h"
#include "engine/scene/camera.h"
#include "engine/signals/signal_bus.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/action.h"
#include "model/components/hits.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

Uid OfferedThing(GameContext& game) {
    if (!game.hasInteractInfo()) return Uid::Empty();
    auto& info = game.interactInfo();
    return info && info->Parameters ? info->Parameters->GetInteractedObjectUid() : Uid::Empty();
}

GameEntity* ToolForFocus(GameContext& game) {
    if (!game.hasInteractInfo()) return nullptr;
    auto& info = game.interactInfo();
    if (!info || info->Type != InteractType::Resource || !info->Success) return nullptr;
    auto* resource = dynamic_cast<const ResourceInteractParameters*>(info->Parameters.get());
    GameEntity* thing = ThingInHands(game);
    bool isIt = resource && thing && thing->hasObjectType() && thing->objectType() == resource->ToolTypeRequired;
    return isIt ? thing : nullptr;
}

namespace {

/// On a ladder the player can use nothing else, and while lying down nothing at all.
struct PreventInteractSystem final : AInteractSystem {
    bool TakePress() override {
        GameEntity* player = game_.playerEntity();
        return player && (player->hasOnLadder() || Lies(*player));
    }
};
REGISTER_GAME_SYSTEM(PreventInteractSystem)

/// A tap on an object presses the use button.
struct TouchScreenToInteractSystem final : ACommandSystem<InputMatcher::TouchScreen> {
    void CarryOut(InputEntity& tap) override {
        Camera* camera = camera_.GetCamera();
        auto ray = camera ? camera->ScreenToRay(tap.touchScreen().TouchPosition) : std::nullopt;
        RaycastHit hit;
        static const uint32_t visible = Physics::DefaultLayers() & ~Layers::Mask({"Zone"});
        if (ray && rays_.Raycast(ray->origin, ray->direction, hit, Physics::Far, visible, Triggers::Collide) &&
            hit.object->Layer() == Layers::InteractableLayer)
            input_.CreateEntity().isInteract(true);
    }

    InputContext& input_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IRayCastProvider& rays_ = Need();
};
REGISTER_GAME_SYSTEM(TouchScreenToInteractSystem)

/// Handles the presses that no system for a certain type of object has handled.
struct InteractWithItemSystem final : AInteractSystem {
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

    void UseTool() {
        if (GameEntity* tool = ToolForFocus(game_)) tool->isInteracting(true);
    }
    void MoveObject(bool canBeMoved) {
        GameEntity* object = ObjectInFocus();
        if (canBeMoved && object) {
            input_.ReplacePlacementMode(object->objectType(), object->uid());
            action_.CreateEntity().isInteractedWithItem(true);
        } else {
            ShowAlert(bus_, "Cannot move this object.\nPerhaps then another object above it.");
        }
    }

    InputContext& input_ = Need();
    ActionContext& action_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(InteractWithItemSystem)

/// Removes a press that no system has handled, as a press lasts one frame.
struct DestroyInputSystem final : AInteractSystem {
    bool Filter(const InputEntity& entity) const override { return entity.isInteract() && !entity.isDestroyed(); }
    bool TakePress() override { return true; }
};
REGISTER_GAME_SYSTEM(DestroyInputSystem)

// --- using the objects in focus ---

/// Uses everything in focus, at the point where the player looks. If they look past the object, its own position is
/// used. Loot containers are left out: they have their own command, because they may have to be searched and unlocked
/// first.
struct InteractedWithItemSystem final : ACommandSystem<ActionMatcher::InteractedWithItem> {
    void CarryOut(ActionEntity&) override {
        RayCastHitPoint hit = rays_.GetHitPoint(LayerMasks::Interactable);
        const GameEntity* tooNew = InFocusSinceThePress();
        for (GameEntity* object : inFocus_) {
            if (object == tooNew) continue;
            object->isInteracted(true);
            bool isHit = hit.normal != Vector3();
            object->ReplaceInteractedInfo({{isHit ? hit.point : GameEntityExtensions::GetPosition(*object),
                                            isHit ? hit.normal : Vector3::Up(),
                                            hit.distance,
                                            {}}});
        }
    }

    /// Returns the object that the player has turned to in this frame, or null. The object before it, which the press
    /// was for, stays in focus until the end of the frame.
    const GameEntity* InFocusSinceThePress() const {
        const GameEntity* offered = game_.GetEntityWithUid(OfferedThing(game_));
        for (const ActionEntity* command : lookAway_) {
            const GameEntity* before = game_.GetEntityWithUid(command->removeInteractingFromItem().ItemUid);
            if (before && before != offered && before->isInteracting()) return offered;
        }
        return nullptr;
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    Group<ActionEntity> lookAway_ = action_.GetGroup(
        ActionMatcher::AllOf(ActionMatcher::RemoveInteractingFromItem()).NoneOf(ActionMatcher::Destroyed()));
    Group<GameEntity> inFocus_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::Interacting()).NoneOf(GameMatcher::DropContainer(), GameMatcher::Destroyed()));
    IRayCastProvider& rays_ = Need();
};
REGISTER_GAME_SYSTEM(InteractedWithItemSystem)

struct RemoveInteractedSystem final : ICleanupSystem {
    void Cleanup() override {
        for (GameEntity* object : group_.GetEntities()) {
            object->isInteracted(false);
            if (object->hasInteractedInfo()) object->RemoveInteractedInfo();
        }
    }

    GameContext& game_ = Need();
    Group<GameEntity> group_ = game_.GetGroup(
        GameMatcher::AnyOf(GameMatcher::Interacted(), GameMatcher::InteractedInfo()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(RemoveInteractedSystem)

} // namespace
