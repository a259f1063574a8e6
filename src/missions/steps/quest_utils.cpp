#include "missions/steps/quest_utils.h"

#include "building/construction_settings.h"
#include "items/containers.h"
#include "model/components/constructions_map.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/game.h"
#include "world/game_extensions.h"

namespace QuestUtils {

GameEntities GetFirstNEntitiesByObjectType(const Group<GameEntity>& group, int firstN, EObjectType objectType) {
    GameEntities found;
    for (GameEntity* entity : group) {
        if (static_cast<int>(found.size()) >= firstN) break;
        if (entity->objectType() == objectType) found.push_back(entity);
    }
    return found;
}

GameEntity* GetNearestEntity(const GameEntities& entities, const Vector3& point) {
    GameEntity* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (GameEntity* entity : entities) {
        if (!entity->hasTransform() && !entity->hasPosition() && !entity->hasLink()) continue;
        float distance = (GameEntityExtensions::GetPosition(*entity) - point).SqrMagnitude();
        if (distance >= least) continue;
        least = distance;
        nearest = entity;
    }
    return nearest;
}

GameEntity* GetNearestEntity(GameContext& game, const Group<GameEntity>& group, const Vector3& point,
                             const std::function<bool(const GameEntity&, GameContext&)>& verification) {
    GameEntities verified;
    for (GameEntity* entity : group)
        if (verification(*entity, game)) verified.push_back(entity);
    return GetNearestEntity(verified, point);
}

GameEntities GetBuiltAboard(GameContext& game, const IConstructionsBase& constructions, EObjectType piece, bool above) {
    constexpr int Above = 2; // a storey
    using M = GameMatcher;
    auto use = [&](EObjectType type) {
        const ConstructionSettingVo& setting = constructions.Get(type);
        return std::pair(setting.constructionType, setting.sectionType);
    };
    GameEntities aboard;
    for (GameEntity* built : game.GetGroup(M::AllOf(M::Place(), M::ObjectType(), M::Owner()).NoneOf(M::Destroyed())))
        if (use(built->objectType()) == use(piece) && built->owner().Uid == game.playerEntity()->uid() &&
            (built->place().y >= Above) == above)
            aboard.push_back(built);
    return aboard;
}

static constexpr std::array<ConstructionPlace, 4> ToEdges{{{3, 0, 0}, {-3, 0, 0}, {0, 0, 3}, {0, 0, -3}}};

bool IsWallOf(const std::set<ConstructionPlace>& rooms, const ConstructionPlace& wall) {
    return std::ranges::any_of(ToEdges, [&](auto& edge) { return rooms.contains(wall + edge); });
}

/// Whatever can be reached from outside is no room.
std::set<ConstructionPlace> GetRooms(const std::set<ConstructionPlace>& walls) {
    std::set<ConstructionPlace> inside;
    for (const ConstructionPlace& wall : walls)
        for (const ConstructionPlace& edge : ToEdges)
            if (ConstructionPlace tile = wall + edge; tile.IsFloor()) inside.insert(tile);
    if (inside.empty()) return {};
    ConstructionPlace least = *inside.begin(), most = least;
    for (const ConstructionPlace& tile : inside) {
        least = {std::min(least.x, tile.x), least.y, std::min(least.z, tile.z)};
        most = {std::max(most.x, tile.x), most.y, std::max(most.z, tile.z)};
    }
    for (int x = least.x; x <= most.x; x += 6)
        for (int z = least.z; z <= most.z; z += 6) inside.insert({x, least.y, z}); // also the middle of a large one
    std::vector<ConstructionPlace> open{least + ConstructionPlace{-6, 0, -6}};
    std::set<ConstructionPlace> outside{open.front()};
    while (!open.empty()) {
        ConstructionPlace tile = open.back();
        open.pop_back();
        inside.erase(tile);
        for (const ConstructionPlace& edge : ToEdges) {
            ConstructionPlace next = tile + edge * 2;
            bool isNear =
                next.x >= least.x - 6 && next.x <= most.x + 6 && next.z >= least.z - 6 && next.z <= most.z + 6;
            if (isNear && !walls.contains(tile + edge) && outside.insert(next).second) open.push_back(next);
        }
    }
    return inside;
}

std::vector<ConstructionPlace> GetMissingWalls(const std::set<ConstructionPlace>& walls, int rooms, int lastTile) {
    constexpr int Tile = 6;
    std::optional<std::set<ConstructionPlace>> least;
    for (int first = -lastTile; first + (rooms - 1) * Tile <= lastTile; first += Tile) {
        std::set<ConstructionPlace> missing;
        for (int room = 0; room < rooms; room++)
            for (const ConstructionPlace& edge : ToEdges)
                missing.insert(ConstructionPlace{0, 0, first + room * Tile} + edge);
        std::erase_if(missing, [&](const ConstructionPlace& wall) { return walls.contains(wall); });
        if (!least || missing.size() < least->size()) least = std::move(missing);
    }
    return least ? std::vector(least->begin(), least->end()) : std::vector<ConstructionPlace>();
}

Group<GameEntity> GetDropContainers(GameContext& game) {
    return game.GetGroup(GameMatcher::AllOf(GameMatcher::DropContainer(), GameMatcher::ParentTransform())
                             .NoneOf(GameMatcher::Invisible(), GameMatcher::Destroyed()));
}

std::string GetLocationName(const GameEntity& dropContainer, GameContext& game) {
    GameEntity* place = dropContainer.hasParent() ? game.GetEntityWithUid(dropContainer.parent().Uid) : nullptr;
    return place && place->hasName() ? place->name() : "";
}

bool VerifyDropContainerInOasis(const GameEntity& dropContainer, const std::string& oasisName, GameContext& game) {
    return oasisName.empty() || GetLocationName(dropContainer, game) == oasisName;
}

GameEntity* GetNearestDropContainerInOasis(GameContext& game, const Group<GameEntity>& dropContainers,
                                           const Vector3& point, const std::string& locationName) {
    return GetNearestEntity(game, dropContainers, point, [&](const GameEntity& container, GameContext&) {
        return VerifyDropContainerInOasis(container, locationName, game) && !ContainerExtensions::IsOfEnemy(container);
    });
}

GameEntities GetDropContainersWithObjects(GameContext& game, ContainerItemContext& items,
                                          const std::vector<EObjectType>& objectTypes,
                                          const std::string& locationName) {
    for (GameEntity* container : GetDropContainers(game)) {
        if (!VerifyDropContainerInOasis(*container, locationName, game) || ContainerExtensions::IsOfEnemy(*container))
            continue;
        size_t held = 0;
        for (ContainerItemEntity* item : items.GetEntitiesWithInContainer(container->uid()))
            held += std::count(objectTypes.begin(), objectTypes.end(), item->objectType()) > 0;
        if (held == objectTypes.size()) return {container};
    }
    return {};
}

} // namespace QuestUtils
