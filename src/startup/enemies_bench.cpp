// A frame of a match in the village, as it is and with a crowd of enemies near the player.
#include "engine/log/log.h"
#include "foundation/vzutils/loading/loading_progress.h"
#include "model/contexts.h"
#include "model/game.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "characters/player/motion.h"
#include "engine/navigation/navigation.h"
#include "startup/program.h"
#include "world/entities/game_extensions.h"

#include <benchmark/benchmark.h>

namespace {

enum Crowd { None, Wandering, Hunting, Besieging };

void Village(benchmark::State& state) {
    LogCapture silence;
    auto folder = std::filesystem::temp_directory_path() / "enemies_bench";
    std::filesystem::remove_all(folder);
    Program program(folder);
    program.Start("FishermanVillage");
    auto frames = [&](int count) {
        while (count--) program.engine.Step(1 / 30.f);
    };
    frames(300);
    GameContext& game = Contexts::sharedInstance().game();
    game.isPlayerStartMove(true);
    game.isWindowOpened(false);
    Vector3 player = game.playerEntity()->position().Value;
    int crowd = static_cast<int>(state.range(0));
    if (crowd)
        for (int i = 0; i < 40; i++)
            GameExtensions::CreateAi(game, EEnemyType::T1_Zombie_simple, player + Quaternion::Euler(0, static_cast<float>(i) * 9, 0) * Vector3{0, 0, 18 + static_cast<float>(i % 4)});
    frames(30);
    int minds = 0;
    for (GameEntity* enemy : game.GetGroup(GameMatcher::BTree())) {
        minds++;
        if (crowd >= Hunting) {
            enemy->ReplaceAiPassiveRadius(100);
            enemy->ReplaceAiAggressiveRadius(60);
            enemy->ReplaceTarget(game.playerEntity()->uid().Value);
        }
    }
    if (crowd == Besieging) {
        NavMeshHit roof;
        for (float x = -40; x < 30 && !roof.position.y; x += 1)
            for (float z = -40; z < 40 && !roof.position.y; z += 1)
                for (float y : {2.5f, 3.f, 3.5f, 4.f, 5.f})
                    if (program.engine.navigation.SamplePosition({x, y, z}, roof, 0.6f)) break;
        printf("roof %f %f %f\n", roof.position.x, roof.position.y, roof.position.z);
        PlaceNow(*game.playerEntity(), roof.position);
    }
    frames(30);
    for (auto _ : state) frames(1);
    state.counters["minds"] = minds;
    GameEntity* last = nullptr; for (GameEntity* x : game.GetGroup(GameMatcher::BTree())) last = x; GameEntity& e = *last;
    printf("window %d paused %d speed %f desired %d on %d path %d %s\n", game.isWindowOpened(), game.isGamePaused(), e.speed().Value, e.hasAiDesiredPosition(), e.navMeshAgent().Value->IsOnNavMesh(), e.navMeshAgent().Value->HasPath(), ToText(e).c_str());
    int hunters = 0;
    float near = 0;
    for (GameEntity* enemy : game.GetGroup(GameMatcher::BTree())) hunters += enemy->hasTarget(), near += Distance(enemy->position().Value, game.playerEntity()->position().Value) / 45;
    state.counters["hunters"] = hunters;
    state.counters["near"] = near;
}
BENCHMARK(Village)->Arg(None)->Arg(Wandering)->Arg(Hunting)->Arg(Besieging)->Unit(benchmark::kMillisecond)->Iterations(150);

} // namespace
