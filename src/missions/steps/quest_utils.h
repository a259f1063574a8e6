// Finds the things in the world that quests are about.
#pragma once

#include "engine/ecs/group.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

class ContainerItemContext;
class GameContext;
class GameEntity;
class QuestEntity;
class QuestStepNode;
struct IConstructionsBase;

namespace QuestUtils {

using GameEntities = std::vector<GameEntity*>;

GameEntities GetFirstNEntitiesByObjectType(const Group<GameEntity>& group, int firstN, EObjectType objectType);
/// Only considers entities with a position. If two are equally near, returns the first. Null if there is none.
GameEntity* GetNearestEntity(const GameEntities& entities, const Vector3& point);
GameEntity* GetNearestEntity(GameContext& game, const Group<GameEntity>& group, const Vector3& point,
                             const std::function<bool(const GameEntity&, GameContext&)>& verification);

/// Returns the pieces on the deck of the player's train that can serve as `piece`: for example, a door is a wall too.
/// With `above`, returns those one storey higher, where a floor is a roof.
GameEntities GetBuiltAboard(GameContext& game, const IConstructionsBase& constructions, EObjectType piece,
                            bool above = false);

/// Marks the places where the player finds what a step needs. Removes these markers while the player carries enough.
void MarkSources(const QuestStepNode& step, const QuestEntity& quest, const GameEntities& sources, bool isNeeded);

// Drop containers belong to a house or another named place, or to the enemy that carries them.

/// Returns the containers that the player can see.
Group<GameEntity> GetDropContainers(GameContext& game);
/// Returns the name of the place where the container is. Empty if the place has no name.
std::string GetLocationName(const GameEntity& dropContainer, GameContext& game);
/// An empty name matches any place.
bool VerifyDropContainerInOasis(const GameEntity& dropContainer, const std::string& oasisName, GameContext& game);
/// Returns the nearest container that is not an enemy's, or null.
GameEntity* GetNearestDropContainerInOasis(GameContext& game, const Group<GameEntity>& dropContainers,
                                           const Vector3& point, const std::string& locationName);
inline GameEntity* GetNearestDropContainerInOasis(GameContext& game, const Vector3& point,
                                                  const std::string& locationName) {
    return GetNearestDropContainerInOasis(game, GetDropContainers(game), point, locationName);
}
/// Returns the first container of that place that is not an enemy's and has as many stacks of these types as there are
/// types. Empty if there is none.
GameEntities GetDropContainersWithObjects(GameContext& game, ContainerItemContext& items,
                                          const std::vector<EObjectType>& objectTypes, const std::string& locationName);

} // namespace QuestUtils
