// The throttle moves the train, the train carries the player, and past the border the map opens.
#include "train/locomotive_systems.h"

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/system.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "train/dolly_entity_extensions.h"
#include "world/dolly_path.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"

void ALocomotiveSystem::Execute() {
    GameEntity* locomotive = locomotive_.LocomotiveEntity();
    GameEntity* throttle = locomotive_.LocomotiveThrottleHandle();
    // Derived systems get references and need no checks for null.
    if (locomotive && throttle) Update(*locomotive, *throttle);
}

float ALocomotiveSystem::SettingOf(const GameEntity& throttle) {
    float setting = throttle.hasSpeed() ? throttle.speed() : 0;
    // Values below 0.001, negative ones included, become exactly 0, so callers can compare with 0.
    // A setting of 0.0005 is closed, while 0.25 stays as it is.
    return setting >= 0.001f ? setting : 0;
}

void ALocomotiveSystem::CarryPlayer(const GameEntity& locomotive, bool isMoving) {
    GameEntity* player = game_.playerEntity();
    bool isCarried = player && player->hasParent() && player->parent().Uid == locomotive.uid();
    // Only the tie to this locomotive is cut, so a player with another parent keeps it while the
    // train stands.
    if (isCarried && !isMoving) player->RemoveParent();
    if (player && !isCarried && isMoving) player->ReplaceParent(locomotive.uid());
}

namespace {

struct MoveLocomotiveSystem final : ALocomotiveSystem {
    void Update(GameEntity& locomotive, GameEntity& throttle) override {
        float setting = SettingOf(throttle);
        // Must come before the return below, or a player would stay tied to a train that has
        // stopped.
        CarryPlayer(locomotive, setting > 0);
        if (setting == 0 || !locomotive.hasDollyPosition()) return;
        auto& position = locomotive.dollyPosition();
        // With the throttle at 0.5, a speed of 10 and a frame of 0.02 s, the position grows by
        // 0.1. The unit stays the same.
        DollyEntityExtensions::SilentReplaceDollyPositionImmediate(
            locomotive, position.Position + setting * locomotive.speed() * time_.DeltaTime(), position.PositionUnit);
    }

    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(MoveLocomotiveSystem)

struct SimpleTransitionLocomotiveSystem final : ALocomotiveSystem {
    // Passes the call on in every frame, also while the train stands, so the strategy has to
    // decide for itself whether there is anything to do.
    void Update(GameEntity& locomotive, GameEntity& throttle) override { transition_.Update(locomotive, throttle); }

    ILocomotiveTransitionService& transition_ = Need();
};
REGISTER_GAME_SYSTEM(SimpleTransitionLocomotiveSystem)

struct LocomotiveInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        GameEntity* locomotive = game_.locomotiveEntity();
        // A locomotive that exists already is used again, so there is no second one.
        if (!locomotive) locomotive = &GameExtensions::CreateLocomotive(game_);
        if (auto train = trainView_.Value()) {
            // The path goes first, as the position only has a meaning along it. Without a view
            // both are left for later.
            DollyEntityExtensions::ReplaceDollyPathImmediate(*locomotive, train->LocomotivePath());
            if (auto point = train->LocomotivePoint())
                DollyEntityExtensions::ReplaceDollyPositionImmediate(*locomotive, point->Position(),
                                                                     point->PositionUnit());
        }
        // Needs the uid of the locomotive, so it comes after the creation. It does not depend on
        // the view.
        GameExtensions::CreateCarriage(game_, locomotive->uid());
    }

    GameContext& game_ = Need();
    ITrainViewHolder& trainView_ = Need();
};
REGISTER_GAME_SYSTEM(LocomotiveInitializeSystem)

} // namespace
