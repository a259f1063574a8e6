// Draws how far enemies notice the player, and how far noises reach.

#include "engine/ecs/system.h"
#include "engine/render/gizmos.h"
#include "model/components/noise.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/noise.h"
#include "world/game_extensions.h"

namespace {

// Draws two spheres for each enemy, a yellow one for the passive radius and a red one for the
// aggressive radius. The two have separate centres, so they need not be concentric.
struct DebugAiRadiusesSystem final : IGizmoSystem {
    void Gizmo() override {
        for (GameEntity* enemy : enemies_) {
            gizmos_.WireSphere(enemy->aiPassiveRadiusCenter(), enemy->aiPassiveRadius(),
                               {1, 0.92156863f, 0.015686275f});
            gizmos_.WireSphere(enemy->aiAggressiveRadiusCenter(), enemy->aiAggressiveRadius(), {1, 0, 0});
        }
    }

    GameContext& game_ = Need();
    // Members are initialized in the order of their declaration, so game_ must stay above the
    // group. The matcher asks for each component that Gizmo reads, which is why Gizmo needs no
    // checks of its own.
    Group<GameEntity> enemies_ = game_.GetGroup(GameMatcher::AllOf(
        GameMatcher::Ai(), GameMatcher::AiPassiveRadiusCenter(), GameMatcher::AiAggressiveRadiusCenter(),
        GameMatcher::AiPassiveRadius(), GameMatcher::AiAggressiveRadius()));
    Gizmos& gizmos_ = Need();
};
REGISTER_GAME_SYSTEM(DebugAiRadiusesSystem)

struct DebugNoiseSystem final : IGizmoSystem {
    void Gizmo() override {
        for (GameEntity* noise : noises_)
            gizmos_.WireSphere(GameEntityExtensions::GetPosition(*noise), noise->noise().Radius(), {});
    }

    GameContext& game_ = Need();
    // This group also needs game_ to be declared before it.
    Group<GameEntity> noises_ = game_.GetGroup(GameMatcher::Noise());
    Gizmos& gizmos_ = Need();
};
REGISTER_GAME_SYSTEM(DebugNoiseSystem)

} // namespace
