/*
 * Gives an entity the components with which a player starts. CreatePlayer makes the entity and its
 * uid, then leaves the rest to InitPlayer, which also works on an entity that exists already.
 */
#include "player/player_entity.h"

#include "model/game.h"
#include "model/records/player_parameters.h"

GameEntity& GameExtensions::CreatePlayer(GameContext& game, Uid player, const IPlayerGameParameters& parameters) {
    GameEntity& entity = game.CreateEntity();
    entity.AddUid(player);
    InitPlayer(entity, parameters);
    return entity;
}

// No uid is added here. Speed is the only value taken from the parameters; the others are fixed
// starting values.
void GameExtensions::InitPlayer(GameEntity& player, const IPlayerGameParameters& parameters) {
    player.AddPrefab("Player");
    player.AddVelocity({});
    player.AddPosition({});
    player.AddRotation({});
    player.AddLookDirection(Vector3::Forward());
    player.AddSpeed(parameters.Speed());
    player.AddGravityTime(0);
    player.AddGravityForce(0);
    player.AddCollisionFlags({});
    player.AddStealth(0);
    player.AddBasicStealth(0);
    player.isLeader(true);
    player.isPlayer(true);
    player.isCanSwim(true);
    player.isInstantiate(true);
}
