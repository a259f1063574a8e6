// Things to find: quests put items into containers, and turn objects of a location into containers.
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "missions/actions/scene_lookup.h"
#include "missions/steps/entities_of_interest.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/object_type.h"

namespace {

/// Puts everything into one slot, however much it is.
AddItemToContainerData InOneSlot(Uid container, const ItemVo& item) {
    // The slot limit is raised to the largest int, so 500 pieces stay one stack instead of being
    // split by a smaller limit.
    return {.ObjectType = item.Type,
            .Count = item.Count,
            .ContainerUid = container,
            .Source = ItemToContainerSource::Mission,
            .MaxItemCountInSlot = std::numeric_limits<int>::max()};
}
// AbstractAddObjectInNearestDropContainerPreSa has a member of the same name that hides this
// function, so it has to call `::Add`.
void Add(ContainerActionContext& commands, Uid container, const ItemVo& item) {
    ContainerActionExtensions::CreateAddItemInContainer(commands, InOneSlot(container, item));
}

// --- items for the nearest container ---

class AbstractAddObjectInNearestDropContainerPreSa : public APreStepAction {
public:
    InValue<std::string> locationName; // empty: any location
    DERIVED_FIELDS(AbstractAddObjectInNearestDropContainerPreSa, APreStepAction, locationName)

protected:
    /// Does nothing if a container there already has a stack of exactly that type and size.
    void Add(const ItemVo& item, GameContext& game, ContainerActionContext& commands,
             ContainerItemContext& items) const {
        std::string location = locationName.Get();
        // All matching containers are searched before anything is added, not just the nearest one,
        // because the player may have moved since the stack was placed and another container may
        // now be nearest.
        for (GameEntity* container : QuestUtils::GetDropContainers(game)) {
            if (ContainerExtensions::IsOfEnemy(*container) || QuestUtils::GetLocationName(*container, game) != location)
                continue;
            // Type and count must both match. For 5 pieces, a stack of 5 ends the action, while a
            // stack of 4 does not count and 5 more are added.
            for (ContainerItemEntity* held : items.GetEntitiesWithInContainer(container->uid()))
                if (held->objectType() == item.Type && held->count() == item.Count) return;
        }

        // The distance is measured from the player, so without a player there is no nearest
        // container.
        GameEntity* player = game.playerEntity();
        GameEntity* nearest =
            player ? QuestUtils::GetNearestDropContainerInOasis(game, player->position(), location) : nullptr;
        // Without a player or a container the action ends with nothing added and no message.
        if (!nearest) return;
        Log::Info(Format("[AbstractAddObjectInNearestDropContainerPsa] add item: ObjectType: {0}, Amount: {1}",
                         NameOf(item.Type), item.Count));
        ::Add(commands, nearest->uid(), item);
    }
};

// Supplies only the item; the choice of container and the test for an equal stack are in the base.
struct AddItemInNearestDropContainerPreSa final : AbstractAddObjectInNearestDropContainerPreSa {
    EObjectType objectType{};
    int amount = 0;
    DERIVED_FIELDS(AddItemInNearestDropContainerPreSa, AbstractAddObjectInNearestDropContainerPreSa, objectType, amount)
    std::string TaskName() const override { return "AddItemInNearestDropContainer"; }

    void Run(QuestEntity&, GameContext& game, ContainerActionContext& commands, ContainerItemContext& items) {
        Add({objectType, amount}, game, commands, items);
    }
};
REGISTER_QUEST_NODE(AddItemInNearestDropContainerPreSa)

struct AddNoteInNearestDropContainerPreSa final : AbstractAddObjectInNearestDropContainerPreSa {
    std::string TaskName() const override { return "AddNoteInNearestDropContainer"; }
    void Run(QuestEntity&, GameContext& game, ContainerActionContext& commands, ContainerItemContext& items) {
        // The count is fixed at 1, so a single note already lying in a matching container stops a
        // second one, whereas a stack of two notes would not.
        Add({EObjectType::Note, 1}, game, commands, items);
    }
};
REGISTER_QUEST_NODE(AddNoteInNearestDropContainerPreSa)

struct AddItemInDropContainerNearPointPostSa final : APostStepAction {
    EObjectType objectType{};
    int amount = 0;
    std::string spawnPoint; // the name of an object at that place
    DERIVED_FIELDS(AddItemInDropContainerNearPointPostSa, APostStepAction, objectType, amount, (spawnPoint, Required()))
    std::string TaskName() const override { return "AddItemInDropContainerNearPoint"; }

    void Run(QuestEntity&, Scenes& scenes, GameContext& game, ContainerActionContext& commands) {
        // The distance is measured from the named object and not from the player, who may be
        // elsewhere.
        auto point = Prepare<Transform>(scenes, spawnPoint);
        GameEntity* nearest = point ? QuestUtils::GetNearestDropContainerInOasis(game, point->Position(), "") : nullptr;
        // There is no search for an equal stack here, so each run that finds a container adds the
        // items again.
        if (nearest) Add(commands, nearest->uid(), {objectType, amount});
    }
};
REGISTER_QUEST_NODE(AddItemInDropContainerNearPointPostSa)

// --- items for a certain container ---

struct AddItemsInDropContainerPreSa final : APreStepAction {
    std::vector<ItemVo> items;
    bool clearContainer = false;
    std::string dropContainerName;
    DERIVED_FIELDS(AddItemsInDropContainerPreSa, APreStepAction, items, clearContainer, (dropContainerName, Required()))

    bool Run(QuestEntity&, Scenes& scenes, ContainerActionContext& commands, ContainerItemContext& containerItems) {
        auto* view = FindNamed<AInspectedView>(scenes, dropContainerName);
        GameEntity* container = view ? view->LinkedEntity() : nullptr;
        // The view can exist before it has an entity. False is returned before any command is
        // created, so the container is neither emptied nor filled by halves.
        if (!container) return false;

        Uid uid = container->uid();
        // The removals are created before the additions, from the items held at this moment, so
        // the new items are not among them. Each stack is removed with its full count: 30 pieces
        // give one command for 30.
        if (clearContainer)
            for (ContainerItemEntity* item : containerItems.GetEntitiesWithInContainer(uid))
                commands.CreateEntity().AddRemoveItemFromContainer(item->uid(), item->count(), uid, std::nullopt);
        for (const ItemVo& item : items) Add(commands, uid, item);
        return true;
    }
};
REGISTER_QUEST_NODE(AddItemsInDropContainerPreSa)

/// Waits until there is a container.
struct AddItemsInContainerPostSa final : APostStepAction {
    InPort collector;
    std::vector<ItemVo> items, ifHeHasNone; // the second list: only what the player neither carries nor wears
    DERIVED_FIELDS(AddItemsInContainerPostSa, APostStepAction, collector, items, ifHeHasNone)

    void Fill(TreeBuilder& tree, QuestEntity&, Container& container, ContainerActionContext& commands,
              ContainerContext& containers, ContainerItemContext& things) {
        auto* entities = collector.First<AEntitiesOfInterestCollector>();
        if (!entities) return Log::Error("[AddItemsInContainerPostSa] Collector is null");
        // Only the collector pointer and references are kept, so the entities and the player's
        // belongings are read afresh on each attempt.
        tree.Until("AddItemsInContainerPostSa", [this, entities, &container, &commands, &containers, &things] {
            auto found = entities->GetAllEntities(container);
            // Nothing has been given yet at this point, so waiting and trying again cannot give
            // items twice.
            if (found.empty()) return false;
            auto give = [&](const ItemVo& item) {
                ContainerActionExtensions::Give(commands, containers, InOneSlot(found.front()->uid(), item));
            };
            // This list is given whatever the player already has.
            for (const ItemVo& item : items) give(item);
            // Null when no backpack is worn; the search below then skips that place.
            const ContainerItemEntity* backpack = EcsEquipmentUtils::WornBackpack(containers, things);
            auto has = [&](EObjectType type) {
                // Looks in the inventory, the equipment and the worn backpack, whose container is
                // found by the uid of the backpack item. Places that do not exist are null and are
                // skipped.
                return std::ranges::any_of(
                    std::array{containers.inventoryEntity(), containers.equipmentEntity(),
                               backpack ? containers.GetEntityWithUid(backpack->uid()) : nullptr},
                    [&](auto* of) { return of && ContainerItemExtensions::FindStack(things, of->uid(), type); });
            };
            // Only the type decides, not the amount: if 10 pieces are listed and the player has 1,
            // none are given. What already lies in the container is not considered.
            for (const ItemVo& item : ifHeHasNone)
                if (!has(item.Type)) give(item);
            return true;
        });
    }
};
REGISTER_QUEST_NODE(AddItemsInContainerPostSa)

// --- views that become containers ---

/// Makes the view a container that the player can use. Before that it cannot be used, unless it already has its entity.
template <class Action>
class InitDropContainerFromView : public Action {
public:
    std::string dropContainerName;
    DERIVED_FIELDS(InitDropContainerFromView, Action, (dropContainerName, Required()))

    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes, IDropContainerFactory& factory, GameContext& game) {
        auto view = Prepare<DropContainerInQuestView>(scenes, dropContainerName);
        // This happens while the tree is filled, before the task runs, so the player cannot use a
        // view that has no entity behind it yet.
        if (view && !view->LinkedEntity()) view->collider->Enabled(false);
        tree.Condition(std::string(this->Kind()), [view, &factory, &game] {
            // The view is tested again inside the task; without it the condition is not met.
            if (!view) return false;
            // An entity that is already linked is kept, so a repeated run does not create a second
            // container. After this line the view must have an entity, since the next one uses it
            // unchecked.
            if (!view->LinkedEntity()) CreateInQuest(*view, factory, game);
            view->LinkedEntity()->isLocked(false);
            // The collider comes last, when the container exists and is unlocked, so it cannot be
            // reached half prepared.
            view->collider->Enabled(true);
            return true;
        });
    }
};
// Both variants share the whole behaviour of the template and differ in whether they belong before
// or after the step.
struct InitDropContainerFromViewPreSa final : InitDropContainerFromView<APreStepAction> {};
REGISTER_QUEST_NODE(InitDropContainerFromViewPreSa)
struct InitDropContainerFromViewPostSa final : InitDropContainerFromView<APostStepAction> {};
REGISTER_QUEST_NODE(InitDropContainerFromViewPostSa)

} // namespace
