// Finds the things in the world that quests speak of.
#pragma once

#include "engine/ecs/group.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

class ContainerItemContext;
class GameContext;
class GameEntity;
class IConstructionsBase;

namespace QuestUtils {

using GameEntities = std::vector<GameEntity*>;

/// The first so many of that kind.
GameEntities GetFirstNEntitiesByObjectType(const Group<GameEntity>& group, int firstN, EObjectType objectType);
/// Of those with a place in the world; of two as near the one that comes first. Null if there is none.
GameEntity* GetNearestEntity(const GameEntities& entities, const Vector3& point);
GameEntity* GetNearestEntity(GameContext& game, const Group<GameEntity>& group, const Vector3& point,
                             const std::function<bool(const GameEntity&, GameContext&)>& verification);

/// The pieces on the deck of the player's train that do what this one does: a door is a wall too. Or those above it,
/// where a floor is a roof.
GameEntities GetBuiltAboard(GameContext& game, const IConstructionsBase& constructions, EObjectType piece,
                            bool above = false);

// Drop containers belong to a house or another place that has a name, or to an enemy who carries them.

/// Those that the player can see.
Group<GameEntity> GetDropContainers(GameContext& game);
/// The name of the place where it stands; empty if it stands nowhere in particular.
std::string GetLocationName(const GameEntity& dropContainer, GameContext& game);
/// An empty name is any place.
bool VerifyDropContainerInOasis(const GameEntity& dropContainer, const std::string& oasisName, GameContext& game);
/// The nearest one that is no enemy's. Null if there is none.
GameEntity* GetNearestDropContainerInOasis(GameContext& game, const Group<GameEntity>& dropContainers,
                                           const Vector3& point, const std::string& locationName);
inline GameEntity* GetNearestDropContainerInOasis(GameContext& game, const Vector3& point,
                                                  const std::string& locationName) {
    return GetNearestDropContainerInOasis(game, GetDropContainers(game), point, locationName);
}
/// The first one of that place, and no enemy's, with as many stacks of these kinds as there are kinds. Empty if there
/// is none.
GameEntities GetDropContainersWithObjects(GameContext& game, ContainerItemContext& items,
                                          const std::vector<EObjectType>& objectTypes, const std::string& locationName);

} // namespace QuestUtils
