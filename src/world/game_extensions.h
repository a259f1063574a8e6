// How each kind of thing in the world begins. Those that want a view of their own are flagged `Instantiate`; the others
// are linked to what stands in the scene already.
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

/// Gets its view when its set-up is through.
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
/// Is there only to carry a marker.
GameEntity& CreateEmptyMarker(GameContext& game, const Vector3& point, const MarkerInfo& markerInfo, Uid location);

} // namespace GameExtensions

namespace GameEntityExtensions {

/// Where it is in the world. Throws for what was never placed.
Vector3 GetPosition(const GameEntity& entity);
void EnableInteractable(GameEntity& entity);
/// The player's look passes over it from now on.
void DisableInteractable(GameEntity& entity);

} // namespace GameEntityExtensions

namespace GameTweenExtensions {

/// Every step is a change that listeners hear of. It ends with the target, such as the entity's view.
Tween DoSpeed(Tweens& tweens, const Object& target, GameEntity& entity, float endValue, float duration);

} // namespace GameTweenExtensions

/// What a thing belongs to, or is part of; null for nothing, and for what is gone.
GameEntity* OwnerOf(const GameContext& game, const GameEntity& thing);
GameEntity* OwnerOf(const GameContext& game, const ContainerEntity& container);
GameEntity* ParentOf(const GameContext& game, const GameEntity& thing);
/// Null while the player's hands are empty, or their thing has not come yet.
GameEntity* ThingInHands(GameContext& game);
/// Whether the player has read it here or taken something out of it, on whatever day.
bool IsKnownHere(const GameContext& game, const Component& thing);
/// On his back: the player has to get up first.
bool Lies(const GameEntity& player);
