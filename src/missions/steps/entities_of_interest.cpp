/*
 * Answers, for a quest step, which game entities it is about right now. A collector names its
 * candidates as an entity group, narrows them with a check on single entities, and hands out the
 * result as a list that is worked out afresh on every call. The collectors that want the nearest
 * match share one search and supply just the group and the check. Others write the search
 * themselves, and some start from a scene object or a helper instead of the group. An empty list
 * means that nothing fits at present, so callers have to cope with it.
 */
#include "missions/steps/entities_of_interest.h"

#include "crafting/station_setup.h"
#include "engine/scene/scenes.h"
#include "model/components/blockage_vo.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/blockage_vo.h"
#include "places/marked_places.h"
#include "world/linkable_view.h"

namespace {

using M = GameMatcher;
using GameEntities = QuestUtils::GameEntities;

struct AllHostilesInLocationEoiCollector final : AEntitiesOfInterestCollector {
    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        // Destroyed entities are kept out by the group itself, so the check below does not have to
        // look for them.
        return game.GetGroup(M::AllOf(M::Ai()).NoneOf(M::Destroyed()));
    }
    // The group also lets in entities that have an AI but no enemy type. They are turned away
    // here.
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override { return entity.hasEnemyType(); }
    GameEntities GetAllEntities(Container& container) const override {
        auto& game = container.Resolve<GameContext>();
        GameEntities all;
        // The list is in the order of the group, not sorted by distance, and has every enemy that
        // passes.
        for (GameEntity* entity : GetGroupForEntities(game))
            if (VerifyEntity(*entity, game)) all.push_back(entity);
        return all;
    }
};
REGISTER_NODE(AllHostilesInLocationEoiCollector)

/// The enemies that `SpawnZombies` has created at the places of an object and its children.
struct ComersEoiCollector final : AEntitiesOfInterestCollector {
    // Name of the scene object under which the places are looked up. It is searched for again on
    // each call.
    std::string placesName;
    DERIVED_FIELDS(ComersEoiCollector, AEntitiesOfInterestCollector, (placesName, Required()))

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        // The search below starts from the places and finds entities by uid, so it does not go
        // through this group.
        return game.GetGroup(M::AllOf(M::Ai()).NoneOf(M::Destroyed()));
    }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override { return entity.hasEnemyType(); }
    GameEntities GetAllEntities(Container& container) const override {
        auto& game = container.Resolve<GameContext>();
        SceneObject* places = container.Resolve<Scenes>().FindObject(placesName);
        GameEntities all;
        // Without an object of that name the list stays empty. A place adds nothing if its uid
        // finds no entity or a destroyed one: of three places, one never filled and one with a
        // destroyed comer, a single enemy is returned.
        if (places)
            for (auto* place : places->GetAllInChildren<ComerPlace>())
                if (GameEntity* comer = game.GetEntityWithUid(place->Comer); comer && !comer->isDestroyed())
                    all.push_back(comer);
        return all;
    }
};
REGISTER_NODE(ComersEoiCollector)

/// Finds only the entity that is nearest to the player.
class ANearestEoiCollector : public AEntitiesOfInterestCollector {
public:
    // Final, because subclasses are meant to differ in their group and check alone. Distance is
    // measured from the player's position at the time of the call, so the answer can change while
    // the player moves.
    GameEntities GetAllEntities(Container& container) const final {
        auto& game = container.Resolve<GameContext>();
        // The check goes into the search instead of being applied to its result. Otherwise a
        // nearer entity of the wrong kind would hide a farther one that fits.
        auto* nearest =
            QuestUtils::GetNearestEntity(game, GetGroupForEntities(game), game.playerEntity()->position(),
                                         [this](auto& entity, auto& game) { return VerifyEntity(entity, game); });
        return nearest ? GameEntities{nearest} : GameEntities();
    }
};

struct BlockageEoiCollector final : ANearestEoiCollector {
    OutValue<EBlockageType> blockageType;
    // The macro names the upper base class, as the class in between adds no fields of its own.
    DERIVED_FIELDS(BlockageEoiCollector, AEntitiesOfInterestCollector, blockageType)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        // Both components are demanded because the check reads the blockage record without asking
        // whether it is there.
        return game.GetGroup(M::AllOf(M::Blockage(), M::BlockageVo()).NoneOf(M::Destroyed()));
    }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override {
        return entity.blockageVo().type == blockageType.value;
    }
};
REGISTER_NODE(BlockageEoiCollector)

/// Anything of a certain type. A felled tree does not count until it has grown back.
struct InteractableEoiCollector final : ANearestEoiCollector {
    OutValue<EObjectType> objectType;
    bool aboard = false; // only things that travel with the player
    DERIVED_FIELDS(InteractableEoiCollector, AEntitiesOfInterestCollector, objectType, aboard)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        // An invisible thing leaves the group without being destroyed, and can be found again as
        // soon as it is visible.
        return game.GetGroup(M::AllOf(M::ObjectType()).NoneOf(M::Destroyed(), M::Invisible()));
    }
    bool VerifyEntity(const GameEntity& entity, GameContext& game) const override {
        if (entity.objectType() != objectType.value) return false;
        // Without `aboard` the type alone decides. With it, the owner must be the player, and a
        // thing that has no owner is refused before its owner is read.
        return !aboard || (entity.hasOwner() && entity.owner().Uid == game.playerEntity()->uid());
    }
};
REGISTER_NODE(InteractableEoiCollector)

/// The station where the player has begun to make the item, or else one that could. If there are several, the nearest.
struct StationWithItemEoiCollector final : AEntitiesOfInterestCollector {
    // The first is the type of the station itself, the second the type that its slot has to hold.
    OutValue<EObjectType> objectType, item;
    DERIVED_FIELDS(StationWithItemEoiCollector, AEntitiesOfInterestCollector, objectType, item)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        return game.GetGroup(M::AllOf(M::ObjectType(), M::Station()).NoneOf(M::Destroyed()));
    }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override {
        return entity.objectType() == objectType.value;
    }
    GameEntities GetAllEntities(Container& container) const override {
        auto& game = container.Resolve<GameContext>();
        auto& slots = container.Resolve<IStationSlotService>();
        GameEntities all, begun;
        for (GameEntity* station : GetGroupForEntities(game)) {
            if (!VerifyEntity(*station, game)) continue;
            // A station may have no slot, or a slot without a type. Both count as not begun, so
            // the station remains a candidate for the second choice.
            const ContainerItemEntity* slot = slots.GetStationSlot(station->uid());
            bool hasItem = slot && slot->hasObjectType() && slot->objectType() == item.value;
            (hasItem ? begun : all).push_back(station);
        }
        // Stations with the item go before all others, whatever the distance. An idle station 2
        // units away loses to one 20 units away that holds the item. The idle ones are compared
        // only if no station holds it.
        GameEntity* nearest =
            QuestUtils::GetNearestEntity(begun.empty() ? all : begun, game.playerEntity()->position());
        return nearest ? GameEntities{nearest} : GameEntities();
    }
};
REGISTER_NODE(StationWithItemEoiCollector)

Group<GameEntity> Loot(GameContext& game) {
    // Demanding the object type here lets the collectors below read it without a check of their
    // own.
    return game.GetGroup(M::AllOf(M::ObjectType(), M::Loot()).NoneOf(M::Destroyed()));
}

struct NearestOneEoiCollector final : ANearestEoiCollector {
    OutValue<EObjectType> objectTypeOutput;
    DERIVED_FIELDS(NearestOneEoiCollector, AEntitiesOfInterestCollector, objectTypeOutput)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override { return Loot(game); }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override {
        return entity.objectType() == objectTypeOutput.value;
    }
};
REGISTER_NODE(NearestOneEoiCollector)

struct FirstNEoiCollector final : AEntitiesOfInterestCollector {
    // An input may be a plain value or come from another node, so it is read through Get() when
    // the entities are asked for.
    InValue<EObjectType> objectTypeInput;
    InValue<int> amount;
    DERIVED_FIELDS(FirstNEoiCollector, AEntitiesOfInterestCollector, objectTypeInput, amount)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override { return Loot(game); }
    // Accepts any loot, as the type is compared in the helper that GetAllEntities calls. The group
    // and this check together do not give the collector's answer.
    bool VerifyEntity(const GameEntity&, GameContext&) const override { return true; }
    GameEntities GetAllEntities(Container& container) const override {
        // Takes matches in the order of the group, regardless of distance. If there are fewer than
        // `amount`, the list is simply shorter.
        return QuestUtils::GetFirstNEntitiesByObjectType(Loot(container.Resolve<GameContext>()), amount.Get(),
                                                         objectTypeInput.Get());
    }
};
REGISTER_NODE(FirstNEoiCollector)

struct LocationEoiCollector final : AEntitiesOfInterestCollector {
    InValue<std::string> locationName;
    DERIVED_FIELDS(LocationEoiCollector, AEntitiesOfInterestCollector, locationName)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        return game.GetGroup(M::AllOf(M::LocationType(), M::Link()).NoneOf(M::Destroyed()));
    }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override {
        // The group does not demand a name, so its presence is tested before it is read.
        return entity.hasName() && entity.name() == locationName.Get();
    }
    GameEntities GetAllEntities(Container& container) const override {
        auto& game = container.Resolve<GameContext>();
        // Stops at the first match. If several locations share the name, the order of the group
        // decides.
        for (GameEntity* entity : GetGroupForEntities(game))
            if (VerifyEntity(*entity, game)) return {entity};
        return {};
    }
};
REGISTER_NODE(LocationEoiCollector)

struct MultipleItemsInDropContainerEoiCollector final : AEntitiesOfInterestCollector {
    InValue<std::string> locationName;
    InValue<std::vector<EObjectType>> objectTypes;
    DERIVED_FIELDS(MultipleItemsInDropContainerEoiCollector, AEntitiesOfInterestCollector, locationName, objectTypes)

    Group<GameEntity> GetGroupForEntities(GameContext& game) const override {
        return QuestUtils::GetDropContainers(game);
    }
    bool VerifyEntity(const GameEntity& entity, GameContext& game) const override {
        return QuestUtils::VerifyDropContainerInOasis(entity, locationName.Get(), game);
    }
    GameEntities GetAllEntities(Container& container) const override {
        // Needs two contexts, because containers are game entities while their contents are
        // entities of the item context.
        return QuestUtils::GetDropContainersWithObjects(container.Resolve<GameContext>(),
                                                        container.Resolve<ContainerItemContext>(), objectTypes.Get(),
                                                        locationName.Get());
    }
};
REGISTER_NODE(MultipleItemsInDropContainerEoiCollector)

struct EntityByViewNameEoiCollector final : AEntitiesOfInterestCollector {
    OutValue<std::string> viewName;
    DERIVED_FIELDS(EntityByViewNameEoiCollector, AEntitiesOfInterestCollector, viewName)

    Group<GameEntity> GetGroupForEntities(GameContext&) const override {
        // The search goes by the name of a scene object, so there is no group to offer. Callers
        // must use GetAllEntities.
        throw std::logic_error("EntityByViewNameEoiCollector, GetGroupForEntities not implemented");
    }
    bool VerifyEntity(const GameEntity& entity, GameContext&) const override {
        return entity.hasLink() && entity.link().View &&
               entity.link().View->LinkTransform()->GetObject().Name() == viewName.value;
    }
    GameEntities GetAllEntities(Container& container) const override {
        // The scene is searched only while no object is held. The reference becomes empty when the
        // object is destroyed, and the next call then finds a new object of the same name.
        if (!object_) object_ = container.Resolve<Scenes>().FindObject(viewName.value);
        // An object without a view, or with a view that is not linked yet, gives an empty list.
        // The object is kept, and its link is looked at again on the next call.
        auto* view = object_ ? object_->Get<LinkableView>() : nullptr;
        GameEntity* entity = view ? view->LinkedEntity() : nullptr;
        return entity ? GameEntities{entity} : GameEntities();
    }

    // Mutable, as the const search fills it. It belongs to the node, so the same node has to be
    // asked again to profit from it.
    mutable Ref<SceneObject> object_;
};
REGISTER_NODE(EntityByViewNameEoiCollector)

} // namespace
