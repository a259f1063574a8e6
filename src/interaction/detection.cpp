// Finds what the player looks at: things to use, and enemies.

#include "engine/ecs/reactive_system.h"
#include "engine/scene/camera.h"
#include "interaction/detect_services.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/marker.h"
#include "world/camera_holders.h"
#include "world/line_of_sight.h"

namespace {

/// Things to use come before enemies.
struct DetectObjectSystem final : IExecuteSystem {
    void Execute() override {
        Camera* camera = camera_.GetCamera();
        // Without a camera neither service runs, so the focus and the target stay as the last
        // frame left them.
        if (!camera) return;
        Vector3 from = StartOfSight(camera_), forward = camera->GetTransform().Forward();
        // A target found in an earlier frame would stay while a thing to use is in focus, because
        // the search for targets is skipped then, so it is removed here. For a note that is
        // offered while the player aims at an enemy, the first call returns false, and the target
        // is still updated.
        if (interactables_.Detect(from, forward)) targets_.RemoveFocusing();
        else targets_.Detect(from, forward);
    }

    IDetectInteractableService& interactables_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IDetectTargetService& targets_ = Need();
};
REGISTER_GAME_SYSTEM(DetectObjectSystem)

/// Hides the markers of the object in focus, as they would be in the way.
class AMarkersOfInteractingObjectSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    void SetVisible(std::span<GameEntity* const> objects, bool isVisible) {
        // Each request names the object by its uid. Reading uid() requires that component, which
        // is why the triggers of both derived systems filter by GameMatcher::Uid().
        for (GameEntity* object : objects) marker_.CreateEntity().AddSetMarkerVisible(object->uid(), isVisible);
    }

private:
    MarkerContext& marker_ = Need();
};

struct RemoveSpriteFromMarkerForInteractingObjectSystem final : AMarkersOfInteractingObjectSystem {
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Added().If(GameMatcher::Uid()); }
    void Execute(std::span<GameEntity* const> objects) override { SetVisible(objects, false); }
};
REGISTER_GAME_SYSTEM(RemoveSpriteFromMarkerForInteractingObjectSystem)

struct AddSpriteFromMarkerForInteractingObjectSystem final : AMarkersOfInteractingObjectSystem {
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Removed().If(GameMatcher::Uid()); }
    void Execute(std::span<GameEntity* const> objects) override { SetVisible(objects, true); }
};
REGISTER_GAME_SYSTEM(AddSpriteFromMarkerForInteractingObjectSystem)

} // namespace
