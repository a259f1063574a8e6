/*
 * Queries over the game's entities that quest steps share, plus the switching of quest markers. No
 * function keeps state: each call walks its groups again, so steps that poll get the present
 * situation. The drop container helpers build on each other: GetDropContainers yields the
 * candidates, GetLocationName finds a container's place through its parent, and
 * VerifyDropContainerInOasis compares that name. The two searches add the test for enemies.
 */
#include "missions/steps/quest_utils.h"

#include "building/construction_settings.h"
#include "items/containers.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/constructions_map.h"
#include "model/components/marker_info.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/quest.h"
#include "world/game_extensions.h"

namespace QuestUtils {

GameEntities GetFirstNEntitiesByObjectType(const Group<GameEntity>& group, int firstN, EObjectType objectType) {
    GameEntities found;
    for (GameEntity* entity : group) {
        // Tested before adding, so a firstN of 0 returns nothing. The cast to int lets a negative
        // firstN mean the same; compared as unsigned, it would be a huge limit.
        if (static_cast<int>(found.size()) >= firstN) break;
        if (entity->objectType() == objectType) found.push_back(entity);
    }
    return found;
}

GameEntity* GetNearestEntity(const GameEntities& entities, const Vector3& point) {
    GameEntity* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (GameEntity* entity : entities) {
        // GetPosition is only asked about entities that have at least one of these three
        // components.
        if (!entity->hasTransform() && !entity->hasPosition() && !entity->hasLink()) continue;
        // Squared distances sort the same way as real ones and save the square root.
        float distance = (GameEntityExtensions::GetPosition(*entity) - point).SqrMagnitude();
        if (distance >= least) continue;
        least = distance;
        nearest = entity;
    }
    return nearest;
}

GameEntity* GetNearestEntity(GameContext& game, const Group<GameEntity>& group, const Vector3& point,
                             const std::function<bool(const GameEntity&, GameContext&)>& verification) {
    // The verification runs before the check for a position, so it also sees entities that have
    // none.
    GameEntities verified;
    for (GameEntity* entity : group)
        if (verification(*entity, game)) verified.push_back(entity);
    return GetNearestEntity(verified, point);
}

GameEntities GetBuiltAboard(GameContext& game, const IConstructionsBase& constructions, EObjectType piece, bool above) {
    constexpr int Above = 2; // one storey, in cells
    using M = GameMatcher;
    // Two types are interchangeable if both their construction type and their section type agree.
    auto use = [&](EObjectType type) {
        const ConstructionSettingVo& setting = constructions.Get(type);
        return std::pair(setting.constructionType, setting.sectionType);
    };
    GameEntities aboard;
    // Without `above` this accepts y 0 and 1, with it everything from y 2 upwards. Pieces of other
    // owners are left out.
    for (GameEntity* built : game.GetGroup(M::AllOf(M::Place(), M::Parent(), M::Owner()).NoneOf(M::Destroyed())))
        if (use(built->objectType()) == use(piece) && built->owner().Uid == game.playerEntity()->uid() &&
            (built->place().y >= Above) == above)
            aboard.push_back(built);
    return aboard;
}

void MarkSources(const QuestStepNode& step, const QuestEntity& quest, const GameEntities& sources, bool isNeeded) {
    auto* marker = step.GetProperty<MarkerProperty>();
    if (!marker) return;
    for (GameEntity* source : sources) {
        // Only this quest's marker counts. A marker of another quest is replaced while the source
        // is needed, but is not removed when it is not.
        bool isMarked = source->hasMarked() && source->marked().Info.QuestUid == quest.uid();
        if (isNeeded && !isMarked) source->ReplaceMarked(marker->InfoFor(quest));
        else if (!isNeeded && isMarked) source->RemoveMarked();
    }
}

Group<GameEntity> GetDropContainers(GameContext& game) {
    return game.GetGroup(GameMatcher::AllOf(GameMatcher::DropContainer(), GameMatcher::ParentTransform())
                             .NoneOf(GameMatcher::Invisible(), GameMatcher::Destroyed()));
}

std::string GetLocationName(const GameEntity& dropContainer, GameContext& game) {
    // The parent's uid may no longer lead to an entity, so the result of the lookup is checked as
    // well.
    GameEntity* place = dropContainer.hasParent() ? game.GetEntityWithUid(dropContainer.parent().Uid) : nullptr;
    return place && place->hasName() ? place->name() : "";
}

bool VerifyDropContainerInOasis(const GameEntity& dropContainer, const std::string& oasisName, GameContext& game) {
    // An empty name skips the lookup. A container in a nameless place yields "" and so fails any
    // name that is asked for.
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
        // Counts stacks, not distinct types. The `> 0` makes a stack count once even if its type
        // is listed twice.
        size_t held = 0;
        for (ContainerItemEntity* item : items.GetEntitiesWithInContainer(container->uid()))
            held += std::count(objectTypes.begin(), objectTypes.end(), item->objectType()) > 0;
        if (held == objectTypes.size()) return {container};
    }
    return {};
}

} // namespace QuestUtils
