// Measures a frame of a match in the village, alone and with 40 more enemies around the player.
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/navigation/navigation.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "player/motion.h"
#include "startup/program.h"
#include "world/game_extensions.h"

#include <benchmark/benchmark.h>

namespace {

enum Crowd {
    Nobody,
    Wandering,
    Hunting,   // all follow the player
    Striking,  // all have reached the player, who cannot die
    Besieging, // all want to reach the player on a roof, but cannot
    Outside,   // all are around a closed hut, with the player on a bed at the wall
};

Vector3 Roof(Navigation& navigation) {
    for (float x = -40; x < 30; x++)
        for (float z = -40; z < 40; z++)
            if (NavMeshHit roof; navigation.SamplePosition({x, 4, z}, roof, 0.6f)) return roof.position;
    throw std::logic_error("There is no roof");
}

void Village(benchmark::State& state) {
    auto crowd = static_cast<Crowd>(state.range(0));
    LogCapture silence;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("FishermanVillage");
    auto frames = [&](int count) {
        while (count--) {
            AttributeEntity* body = Contexts::sharedInstance().attribute().playerEntity();
            if (body) body->ReplaceHealth(body->permanentMaxHealth());
            program.engine.Step(1 / 30.f);
        }
    };
    frames(300);
    GameContext& game = Contexts::sharedInstance().game();
    game.isPlayerStartMove(true);
    game.isWindowOpened(false);
    GameEntity& player = *game.playerEntity();
    for (int i = 0; crowd != Nobody && i < 40; i++) {
        Vector3 way =
            Quaternion::Euler(0, static_cast<float>(i) * 9, 0) * Vector3{0, 0, static_cast<float>(18 + i % 4)};
        GameExtensions::CreateAi(game, EEnemyType::T1_Zombie_simple, player.position() + way);
    }
    frames(30);
    if (crowd >= Hunting)
        for (GameEntity* enemy : game.GetGroup(GameMatcher::BTree())) {
            enemy->ReplaceAiPassiveRadius(100);
            enemy->ReplaceAiAggressiveRadius(60);
            enemy->ReplaceTarget(player.uid());
        }
    if (crowd == Besieging) PlaceNow(player, Roof(program.engine.navigation));
    if (crowd == Outside) PlaceNow(player, {2, 0.5f, -6.9f});
    frames(crowd == Striking || crowd == Outside ? 500 : 30);
    for (auto _ : state) frames(1);
}
BENCHMARK(Village)
    ->Arg(Nobody)
    ->Arg(Wandering)
    ->Arg(Hunting)
    ->Arg(Striking)
    ->Arg(Besieging)
    ->Arg(Outside)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(150);

} // namespace
