// Creates each type of entity in the world. Entities that need a new view are flagged `Instantiate`; the others are
// linked to views that are in the scene already.
#pragma once

#include "engine/math/math.h"
#include "engine/tween/tween.h"
#include "model/records/drop_containers.h"
#include "model/records/keys.h"
#include "model/uid.h"

class Component;
class ContainerEntity;
class GameContext;
class GameEntity;
struct MarkerInfo;

namespace GameExtensions {

/// The enemy gets its view when its set-up is complete.
GameEntity& CreateAi(GameContext& game, EEnemyType enemyType, const Vector3& position);
GameEntity& CreateNavMeshBaker(GameContext& game, int areaMask);
GameEntity& CreateFollower(GameContext& game, const Vector3& position);
GameEntity& CreateCamera(GameContext& game);
GameEntity& CreateVirtualCamera(GameContext& game);
GameEntity& CreateCrosshair(GameContext& game);
GameEntity& CreateDropContainerForLink(GameContext& game, EDropContainerType containerType);
GameEntity& CreateDropContainer(GameContext& game, const Vector3& position, const Quaternion& rotation,
                                EDropContainerType containerType);
GameEntity& CreateChest(GameContext& game, EObjectType type);
GameEntity& CreateStation(GameContext& game, int index, EStationType type, Uid location);
GameEntity& CreateNote(GameContext& game, Uid location);
GameEntity& CreateDoor(GameContext& game, int index, Uid location);
GameEntity& CreateLadder(GameContext& game, Uid location);
GameEntity& CreateBlockage(GameContext& game, int index, Uid location);
GameEntity& CreateLocation(GameContext& game);
GameEntity& CreateNoiseSource(GameContext& game, const Vector3& position, ENoiseType noiseType, EObjectType objectType);
GameEntity& CreateConstructionContainer(GameContext& game, const Vector3& position, bool isOnGround);
GameEntity& CreateLocomotive(GameContext& game);
GameEntity& CreateCarriage(GameContext& game, Uid locomotive);
GameEntity& CreateEnvironment(GameContext& game, std::string prefab, const Vector3& position,
                              const Quaternion& rotation);
GameEntity& CreateSun(GameContext& game);
/// Creates an entity that only carries a marker.
GameEntity& CreateEmptyMarker(GameContext& game, const Vector3& point, const MarkerInfo& markerInfo, Uid location);

} // namespace GameExtensions

namespace GameEntityExtensions {

/// Returns where the entity is in the world. Throws if it was never placed.
Vector3 GetPosition(const GameEntity& entity);
void EnableInteractable(GameEntity& entity);
/// Makes the player's line of sight ignore the entity, so that it cannot be used.
void DisableInteractable(GameEntity& entity);

} // namespace GameEntityExtensions

namespace GameTweenExtensions {

/// Changes the entity's speed over time, and calls its listeners at each step. The tween ends when `target` is
/// destroyed, such as the entity's view.
Tween DoSpeed(Tweens& tweens, const Object& target, GameEntity& entity, float endValue, float duration);

} // namespace GameTweenExtensions

/// These functions return the owner or the parent, or null if there is none or if it has been destroyed.
GameEntity* OwnerOf(const GameContext& game, const GameEntity& thing);
GameEntity* OwnerOf(const GameContext& game, const ContainerEntity& container);
GameEntity* ParentOf(const GameContext& game, const GameEntity& thing);
/// Returns null while the player's hands are empty, or while the item in them has no entity yet.
GameEntity* ThingInHands(GameContext& game);
/// Whether the player has ever read this thing in this location, or taken something out of it.
bool IsKnownHere(const GameContext& game, const Component& thing);
/// Whether the player is knocked down or dead, and has to get up first.
bool Lies(const GameEntity& player);
