// Handles objects that the player starts or stops looking at, if no other system has done so.
#include "engine/ecs/reactive_system.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/game_extensions.h"

namespace {

/// Offers nothing, because no system handles the object.
struct InteractingClearFilterSystem final : AEachReactiveSystem<ActionEntity> {
    Trigger GetTrigger() const override { return ActionMatcher::InteractingWithItem().Added(); }
    void ExecuteOne(ActionEntity& command) override { command.isDestroyed(true); }
};
REGISTER_GAME_SYSTEM(InteractingClearFilterSystem)

struct RemoveInteractingFromItemSystem final : ALookAwaySystem {
    void LookAway(ActionEntity& command, Uid uid, GameEntity* object) override {
        command.isDestroyed(true);
        if (object) {
            object->isInteracting(false);
            if (GameEntity* owner = OwnerOf(game_, *object)) owner->isInteracting(false);
        }
        if (OfferedThing(game_) == uid) game_.ReplaceInteractInfo(std::nullopt);
    }
};
REGISTER_GAME_SYSTEM(RemoveInteractingFromItemSystem)

} // namespace
