/*
 * Checks that an enemy in the way is pushed while the player can walk and stays put once the
 * player is knocked down. Both runs share one lambda, which puts the enemy 0.9 ahead, inside the
 * reach of 1.1, and holds the stick forward for three steps.
 */
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "player/yard_harness.h"

#include <gtest/gtest.h>

TEST(PushThrough, OnlyPlayersWhoCanWalkPushEnemiesAside) {
    PlayerYard yard({}, {"PushThroughSystem"});
    yard.engine.scenes.Create("Location").Add<NavMeshSurface>();
    yard.engine.navigation.Finish();
    SceneObject& body = yard.engine.scenes.Create("Enemy");
    GameEntity& enemy = yard.contexts.game().CreateEntity();
    enemy.isAi(true);
    enemy.AddPosition({});
    enemy.AddNavMeshAgent(body.Add<NavMeshAgent>());
    YardHud& hud = yard.container->Resolve<YardHud>();
    auto pushed = [&] { // how far the enemy moves while the player tries to walk into it
        constexpr Vector3 place{0, 0, 0.9f};
        body.GetTransform().Position(place);
        // The system reads this component, while the distance is measured on the transform, so
        // both must start at the same place.
        enemy.ReplacePosition(place);
        yard.Place({});
        hud.stick = {0, 1};
        yard.Step(3);
        hud.stick = {};
        return Distance(body.GetTransform().Position(), place);
    };
    EXPECT_GT(pushed(), 0.1f);
    yard.player->isPlayerKnocked(true);
    EXPECT_LT(pushed(), 0.01f);
}
