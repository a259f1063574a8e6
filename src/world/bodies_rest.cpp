#include "world/bodies_rest.h"

#include "engine/ecs/system.h"
#include "engine/time/timers.h"
#include "model/game_ecs_systems.h"

namespace {

/// A clock that stops while the game is paused or bodies rest. It advances right before the timers run.
struct BodyTime final : IBodyTime, ISystem {
    using Interfaces = TypeList<IBodyTime, ISystem>;

    float Time() const override { return own_.Time(); }
    float DeltaTime() const override { return BodiesRest(game_) ? 0 : own_.DeltaTime(); } // a window may have opened
    Subscription After(float seconds, std::function<void()> callback) override {
        return timers_.After(seconds, std::move(callback));
    }

    void Move() {
        own_.TimeScale(BodiesRest(game_) ? 0 : clock_.TimeScale());
        own_.Advance(clock_.UnscaledDeltaTime());
    }

    GameContext& game_ = Need();
    const Clock& clock_ = Need();
    FrameLoop& loop_ = Need();
    Clock own_;
    Timers timers_{loop_, own_};
    Subscription moving_ = loop_.On(EPhase::Timers, [this] { Move(); });
};
REGISTER_GAME_SYSTEM(BodyTime)

} // namespace
