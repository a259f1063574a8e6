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
    if (locomotive && throttle) Update(*locomotive, *throttle);
}

float ALocomotiveSystem::CarryPlayer(GameEntity& locomotive, GameEntity& throttle) {
    Uid train = locomotive.uid();
    float setting = throttle.hasSpeed() ? throttle.speed() : 0;
    bool isOpen = setting >= 0.001f;
    GameEntity* player = game_.playerEntity();
    bool isCarried = player && player->hasParent() && player->parent().Uid == train;
    if (isCarried && !isOpen) player->RemoveParent();
    if (player && !isCarried && isOpen) player->ReplaceParent(train);
    return isOpen ? setting : 0;
}

namespace {

struct MoveLocomotiveSystem final : ALocomotiveSystem {
    void Update(GameEntity& locomotive, GameEntity& throttle) override {
        float setting = CarryPlayer(locomotive, throttle);
        if (setting == 0 || !locomotive.hasDollyPosition()) return;
        auto& position = locomotive.dollyPosition();
        DollyEntityExtensions::SilentReplaceDollyPositionImmediate(
            locomotive, position.Position + setting * locomotive.speed() * time_.DeltaTime(), position.PositionUnit);
    }

    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(MoveLocomotiveSystem)

struct SimpleTransitionLocomotiveSystem final : ALocomotiveSystem {
    void Update(GameEntity& locomotive, GameEntity& throttle) override { transition_.Update(locomotive, throttle); }

    ILocomotiveTransitionService& transition_ = Need();
};
REGISTER_GAME_SYSTEM(SimpleTransitionLocomotiveSystem)

struct LocomotiveInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        GameEntity* locomotive = game_.locomotiveEntity();
        if (!locomotive) locomotive = &GameExtensions::CreateLocomotive(game_);
        if (auto train = trainView_.Value()) {
            DollyEntityExtensions::ReplaceDollyPathImmediate(*locomotive, train->LocomotivePath());
            auto point = train->LocomotivePoint();
            if (point)
                DollyEntityExtensions::ReplaceDollyPositionImmediate(*locomotive, point->Position(),
                                                                     point->PositionUnit());
        }
        GameExtensions::CreateCarriage(game_, locomotive->uid());
    }

    GameContext& game_ = Need();
    ITrainViewHolder& trainView_ = Need();
};
REGISTER_GAME_SYSTEM(LocomotiveInitializeSystem)

} // namespace
