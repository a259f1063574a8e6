// Lets the player walk through a ring of enemies.

#include "enemies/ai_service.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "player/motion.h"
#include "player/player_services.h"
#include "world/game_extensions.h"

namespace {

/// Pushes enemies out of the player's way, step by step. Large enemies do not move.
struct PushThroughSystem final : IExecuteSystem {
    void Execute() override {
        constexpr float Reach = 1.1f; // metres
        constexpr float Speed = 1.8f; // metres per second
        GameEntity* player = MovablePlayer(game_);
        if (!player || Lies(*player) || !player->hasPosition()) return;
        Vector3 walk = service_.GetPlayerVelocity(*player, 1, input_.moveVelocity()).Flat();
        // Without this, standing still would leave no direction to normalise.
        if (walk.SqrMagnitude() < 1e-4f) return;
        walk = walk.Normalized();
        for (GameEntity* enemy : enemies_) {
            Vector3 way = enemy->position() - player->position();
            // An enemy more than 1 above or below is on another level and not in the way.
            if (std::abs(way.y) > 1) continue;
            way.y = 0;
            float ahead = way.Dot(walk);
            // A negative projection means that the enemy is behind the player. Squared lengths are
            // compared, which saves a square root.
            if (ahead < 0 || way.SqrMagnitude() > Reach * Reach) continue;
            NavMeshAgent* agent = enemy->navMeshAgent().Get();
            if (!agent || IsLarge(*agent)) continue;
            // Taking away the part along the walk leaves the sideways part. With walk (0, 0, 1)
            // and way (0.3, 0, 0.4), ahead is 0.4 and aside is (0.3, 0, 0).
            Vector3 aside = way - walk * ahead;
            // An enemy straight ahead has no sideways part, so the horizontal perpendicular of the
            // walk is used.
            if (aside.SqrMagnitude() < 1e-4f) aside = {walk.z, 0, -walk.x};
            // Both parts have length 1, so the enemy leaves at 45 degrees. The sum is normalised
            // again to keep the speed exact.
            agent->Move((aside.Normalized() + walk).Normalized() * (Speed * time_.DeltaTime()));
        }
    }

    // Must stay above enemies_, which is built from it: members are initialised in order of
    // declaration.
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    IPlayerMoveService& service_ = Need();
    ITimeProvider& time_ = Need();
    Group<GameEntity> enemies_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::NavMeshAgent(), GameMatcher::Position())
                           .NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(PushThroughSystem)

} // namespace
