// The signs of the enemies in a wave. Who stands before the player needs none.
#include "engine/ecs/interval_execute_system.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/marker.h"

namespace {

class WaveMarksSystem final : public IExecuteSystem {
public:
    void Execute() override {
        constexpr float Near = 9;
        const GameEntity* player = game_.playerEntity();
        if (!player || !player->hasPosition()) return;
        for (MarkerEntity* marker : markers_) {
            const GameEntity* enemy = game_.GetEntityWithUid(marker->owner().Uid);
            if (!enemy || !enemy->isAi() || !enemy->hasPosition()) continue;
            bool isPlain = marker->isFront() && Distance(enemy->position(), player->position()) < Near;
            if (marker->isVisible() == isPlain) marker->isVisible(!isPlain);
        }
    }

private:
    GameContext& game_ = Need();
    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ =
        marker_.GetGroup(MarkerMatcher::AllOf(MarkerMatcher::Owner()).NoneOf(MarkerMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(WaveMarksSystem)

} // namespace
