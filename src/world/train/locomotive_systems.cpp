// The throttle moves the train, the train carries the player, and past the border the map opens.

#include "engine/ecs/interval_execute_system.h"
#include "model/dolly_entity_extensions.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/train/locomotive_service.h"

namespace {

/// Works as soon as there is a locomotive with its throttle lever.
class ALocomotiveSystem : public IExecuteSystem {
public:
    using Interfaces = TypeList<ISystem>;
    // Both entities are looked up anew in each run, so a subclass gets valid references and does
    // nothing while either is missing.
    void Execute() final {
        GameEntity* locomotive = locomotive_.LocomotiveEntity();
        GameEntity* throttle = locomotive_.LocomotiveThrottleHandle();
        if (locomotive && throttle) Update(*locomotive, *throttle);
    }

protected:
    explicit ALocomotiveSystem(ILocomotiveService& locomotive) : locomotive_(locomotive) {}
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;

private:
    ILocomotiveService& locomotive_;
};

// Advances the train by its throttle setting and makes the player a child of the train for as long
// as it moves. The setting is the speed of the throttle entity, which the lever view changes
// gradually between 0 and 1.
class MoveLocomotiveSystem final : public ALocomotiveSystem {
public:
    MoveLocomotiveSystem(GameContext& game, ILocomotiveService& locomotive, ITimeProvider& time)
        : ALocomotiveSystem(locomotive), game_(game), time_(time) {}

protected:
    void Update(GameEntity& locomotive, GameEntity& throttle) override {
        Uid train = locomotive.uid().Value;
        float setting = throttle.hasSpeed() ? throttle.speed().Value : 0;
        GameEntity* player = game_.playerEntity();
        bool carried = player && player->hasParent() && player->parent().Uid == train;
        // A setting below 0.001 counts as standing still. The player is then let go, but only if
        // the parent is this train, so that another parent is kept.
        if (setting < 0.001f) {
            if (carried) player->RemoveParent();
            return;
        }
        // Replaces whatever parent the player had, without asking where the player stands.
        if (player && !carried) player->ReplaceParent(train);
        if (!locomotive.hasDollyPosition()) return;
        auto& position = locomotive.dollyPosition();
        // With a setting of 0.5, a train speed of 4 and a frame of 0.02 seconds, the position
        // grows by 0.5 * 4 * 0.02 = 0.04, counted in the unit that the position already has.
        DollyEntityExtensions::SilentReplaceDollyPositionImmediate(
            locomotive, position.Position + setting * locomotive.speed().Value * time_.DeltaTime(), position.PositionUnit);
    }

private:
    GameContext& game_;
    ITimeProvider& time_;
};

class SimpleTransitionLocomotiveSystem final : public ALocomotiveSystem {
public:
    SimpleTransitionLocomotiveSystem(ILocomotiveService& locomotive, ILocomotiveTransitionService& transition)
        : ALocomotiveSystem(locomotive), transition_(transition) {}

protected:
    // Passed on even while the throttle is at rest, so whether the setting matters is left to the
    // service.
    void Update(GameEntity& locomotive, GameEntity& throttle) override { transition_.Update(locomotive, throttle); }

private:
    ILocomotiveTransitionService& transition_;
};

} // namespace

REGISTER_GAME_SYSTEM(MoveLocomotiveSystem)
REGISTER_GAME_SYSTEM(SimpleTransitionLocomotiveSystem)
