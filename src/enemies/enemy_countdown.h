#pragma once

#include "engine/ecs/interval_execute_system.h"
#include "world/bodies_rest.h"

/// Counts down the seconds in a component, and removes the component at zero. Waits while a window is open, or all
/// enemies would strike as soon as it closes. `Timer` is the matcher of the component, and the other parameters are its
/// accessors.
template <class TContext, auto Timer, auto Read, auto Replace, auto Remove>
class AEnemyCountdownSystem : public IExecuteSystem {
public:
    void Execute() final {
        if (BodiesRest(game_)) return;
        for (auto* entity : running_.GetEntities()) {
            float left = Seconds((entity->*Read)()) - time_.DeltaTime();
            if (left > 0) (entity->*Replace)(left);
            else (entity->*Remove)();
        }
    }

private:
    static float Seconds(float timer) { return timer; }
    static float Seconds(const auto& timer) {
        auto& [seconds] = timer;
        return seconds;
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
    TContext& context_ = Need();
    Group<EntityOf<TContext>> running_ = context_.GetGroup(Timer().NoneOf(TContext::Matcher::Destroyed()));
};
