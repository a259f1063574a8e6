// Constructions collapse when they lose their support, one storey after another. The panel that shows their health is
// here too.
#include "building/constructions_service.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/scene/camera.h"
#include "engine/signals/signal_bus.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/prompts.h"
#include "model/systems/linked_entity_repository.h"
#include "world/camera_holders.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/scene_link.h"
#include "world/screen_positions.h"

namespace {

struct ConstructionDestroySystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* entity : destroyed_.GetEntities())
            if (entity->isFurniture() && entity->hasPlace() && entity->hasLink())
                constructions_.ConstructionDestroyed(*entity);
    }

    IConstructionsService& constructions_ = Need();
    GameContext& game_ = Need();
    Group<GameEntity> destroyed_ = game_.GetGroup(GameMatcher::Destroyed());
};
REGISTER_GAME_SYSTEM(ConstructionDestroySystem)

/// Continues a collapse that the end of a match interrupted. Runs when a loaded piece gets its view: by then, all
/// pieces are on the grid, and the grid has its borders.
struct RestoredConstructionSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::Link().Added().If(GameMatcher::Furniture(), GameMatcher::Place(), GameMatcher::Loaded());
    }
    void ExecuteOne(GameEntity& entity) override {
        if (missing_.Count() == 0 && !constructions_.StaysUp(entity)) entity.isNoSupport(true);
    }

    IConstructionsService& constructions_ = Need();
    GameContext& game_ = Need();
    /// Saved pieces that could not be built again. While there are any, nothing collapses, as they may have supported
    /// other pieces.
    Group<GameEntity> missing_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Loaded()).NoneOf(GameMatcher::Parent()));
};
REGISTER_GAME_SYSTEM(RestoredConstructionSystem)

struct ConstructionNoSupportSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::NoSupport().Added().If(GameMatcher::Furniture(), GameMatcher::Place());
    }
    void ExecuteOne(GameEntity& entity) override { entity.ReplaceDestroyAfterTime(time_.Time() + 0.2f); }

    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(ConstructionNoSupportSystem)

struct ConstructionHealthInfoSystem final : ILateSystem {
    void Late() override {
        Camera* camera = camera_.GetCamera();
        if (!camera) return;
        if (GameEntity* construction = InSight(camera->GetTransform())) {
            isShown_ = true;
            Vector2 position = markers_.GetMarkerScreenPositionClampByEllipse(construction->pivot()->Position()).Value;
            bus_.Fire(SignalShowConstructionInfo{construction->uid(),
                                                 construction->health(),
                                                 construction->permanentMaxHealth(),
                                                 {position.x, position.y, 0}});
        } else if (std::exchange(isShown_, false)) {
            bus_.Fire(SignalHideConstructionInfo());
        }
    }

    GameEntity* InSight(const Transform& eye) {
        RaycastHit hit;
        if (!rays_.Raycast(eye.Position(), eye.Forward(), hit, 6, LayerMasks::All, Triggers::Ignore)) return nullptr;
        GameEntity* entity = LinkedEntityOf(linkedEntities_, &hit.object->GetTransform());
        return entity && entity->hasPlace() && !entity->isDestroyed() ? entity : nullptr;
    }

    IRayCastProvider& rays_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
    IMarkerService& markers_ = Need();
    SignalBus& bus_ = Need();
    bool isShown_ = false;
};
REGISTER_GAME_SYSTEM(ConstructionHealthInfoSystem)

} // namespace
