// What the player looks at: things to use, enemies, places to build on.

#include "building/placement_service.h"
#include "engine/ecs/reactive_system.h"
#include "engine/scene/camera.h"
#include "interaction/detect_services.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/marker.h"
#include "model/systems/game_modes.h"
#include "world/camera_holders.h"

namespace {

/// What can be used goes before what can be attacked.
class DetectObjectSystem final : public IExecuteSystem {
public:
    DetectObjectSystem(IDetectInteractableService& interactables, IPlayerCameraHolder& camera, IDetectTargetService& targets)
        : interactables_(interactables), camera_(camera), targets_(targets) {}

    void Execute() override {
        Camera* camera = camera_.GetCamera();
        if (!camera) return;
        const Transform& eye = camera->GetTransform();
        if (interactables_.Detect(eye.Position(), eye.Forward())) targets_.RemoveFocusing();
        else targets_.Detect(eye.Position(), eye.Forward());
    }

private:
    IDetectInteractableService& interactables_;
    IPlayerCameraHolder& camera_;
    IDetectTargetService& targets_;
};
REGISTER_GAME_SYSTEM(DetectObjectSystem)

bool IsBuilding(const GameContext& game) { return IsIn(game, {GameMode::Placement, GameMode::EditPlacement, GameMode::PreviewPlacement}); }

class DetectPlacementForObjectSystem final : public IExecuteSystem {
public:
    DetectPlacementForObjectSystem(GameContext& game, IConstructionPreviewService& preview, IPlacementService& placement)
        : game_(game), preview_(preview), placement_(placement) {}

    void Execute() override {
        if (game_.hasGameMode() && !IsBuilding(game_)) return;
        if (auto moved = placement_.ChangePlaceObjectUid()) {
            GameEntity* object = game_.GetEntityWithUid(*moved);
            if (object && object->hasObjectType() && object->hasRotation()) preview_.Show(object->objectType().Value, object->rotation().Value, moved);
        } else if (EObjectType placed = placement_.PlacementObject(); placed != EObjectType::None) {
            preview_.Show(placed, {}, {});
        }
    }

private:
    GameContext& game_;
    IConstructionPreviewService& preview_;
    IPlacementService& placement_;
};
REGISTER_GAME_SYSTEM(DetectPlacementForObjectSystem)

class DetectPlacementModeEndSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    DetectPlacementModeEndSystem(GameContext& game, InputContext& input) : AReactiveSystemWithPool(game), game_(game), input_(input) {}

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
REGISTER_GAME_SYSTEM(DetectPlacementModeEndSystem)

/// The markers of the object in focus would only be in the way.
class AMarkersOfInteractingObjectSystem : public AReactiveSystemWithPool<GameEntity> {
public:
    AMarkersOfInteractingObjectSystem(GameContext& game, MarkerContext& marker) : AReactiveSystemWithPool(game), marker_(marker) {}

protected:
    void SetVisible(std::span<GameEntity* const> objects, bool isVisible) {
        for (GameEntity* object : objects) marker_.CreateEntity().AddSetMarkerVisible(object->uid().Value, isVisible);
    }

private:
    MarkerContext& marker_;
};

class RemoveSpriteFromMarkerForInteractingObjectSystem final : public AMarkersOfInteractingObjectSystem {
public:
    using AMarkersOfInteractingObjectSystem::AMarkersOfInteractingObjectSystem;

protected:
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isInteracting() && entity.hasUid() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> objects) override { SetVisible(objects, false); }
};
REGISTER_GAME_SYSTEM(RemoveSpriteFromMarkerForInteractingObjectSystem)

class AddSpriteFromMarkerForInteractingObjectSystem final : public AMarkersOfInteractingObjectSystem {
public:
    using AMarkersOfInteractingObjectSystem::AMarkersOfInteractingObjectSystem;

protected:
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Removed(); }
    bool Filter(const GameEntity& entity) const override { return !entity.isInteracting() && entity.hasUid() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> objects) override { SetVisible(objects, true); }
};
REGISTER_GAME_SYSTEM(AddSpriteFromMarkerForInteractingObjectSystem)

} // namespace
