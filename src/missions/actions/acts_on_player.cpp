// What quests do to the player: their view, their money, the weapon in their hands, and what they may use.
#include "engine/log/log.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "missions/steps/entities_of_interest.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/container_sources.h"
#include "model/records/object_type.h"
#include "world/game_extensions.h"

namespace {

// --- the view ---

struct RotatePlayerTowardsObjectPreSa final : APreStepAction {
    Vector3 offset;
    DERIVED_FIELDS(RotatePlayerTowardsObjectPreSa, APreStepAction, offset)
    std::string TaskName() const override { return "RotatePlayerTowardsObject"; }

    void Run(QuestEntity&, ActionContext& action, Container& container) {
        // A missing step and a step without such a collector both end as null here, so the one
        // check below covers both.
        auto* collector = Step() ? Step()->GetEoiCollector<AEntitiesOfInterestCollector>() : nullptr;
        if (!collector) return Log::Error("[RotatePlayerTowardsObjectPreSa] Collector is null");
        auto entities = collector->GetAllEntities(container);
        // This also guards front() below, which must not be called on an empty list.
        if (entities.empty())
            return Log::Error(Format("[RotatePlayerTowardsObjectPreSa] Position not found {0}", Name()));
        // If the collector returns several entities, the first one is the target. It is passed by
        // uid, so the point stays empty.
        action.ReplaceLookTo(entities.front()->uid(), {}, offset);
    }
};
REGISTER_QUEST_NODE(RotatePlayerTowardsObjectPreSa)

struct RotatePlayerTowardsPointPostSa final : APostStepAction {
    Vector3 point;
    DERIVED_FIELDS(RotatePlayerTowardsPointPostSa, APostStepAction, point)
    bool IsOnlyToWatch() const override { return true; }

    // The reverse of RotatePlayerTowardsObjectPreSa: the uid is empty and the point is filled, so
    // no entity is named as the target.
    void Run(QuestEntity&, ActionContext& action) { action.ReplaceLookTo(Uid::Empty(), point, {}); }
};
REGISTER_QUEST_NODE(RotatePlayerTowardsPointPostSa)

// --- items and money ---

struct ChangeCoinsToPlayerPreSa final : APreStepAction {
    int coins = 0; // a negative number is taken away
    DERIVED_FIELDS(ChangeCoinsToPlayerPreSa, APreStepAction, coins)

    void Run(QuestEntity&, AttributeContext& attributes, AttributeActionContext& commands) {
        // The balance is not changed here. The action creates a command entity addressed to the
        // player's uid and passes the number on with its sign, so -50 goes out as -50 with no
        // check of what the player has.
        commands.CreateEntity().AddChangeCoins({"ChangeCoinsToPlayerPreSa", ""}, attributes.playerEntity()->uid(),
                                               coins);
    }
};
REGISTER_QUEST_NODE(ChangeCoinsToPlayerPreSa)

/// Changes the weapon in the player's hands. Waits until there is one.
void ChangeWeaponInHand(std::string task, const GraphNode& node, TreeBuilder& tree, ContainerContext& containers,
                        ContainerItemContext& items, void (*change)(ContainerItemEntity&)) {
    // The task can run after this function has returned, so the node, containers and items
    // captured by reference must outlive it. The pointer `change` is a parameter of this function
    // and is therefore captured by value.
    tree.Until(std::move(task), [&node, &containers, &items, change] {
        // The search is repeated on each attempt, so a weapon equipped during the wait is found.
        ContainerItemEntity* weapon = EcsEquipmentUtils::FindEquippedItem(containers, items, EEquipmentType::Weapon);
        if (weapon) change(*weapon);
        else Log::Error(Format("[{0}] Weapon is null", node.Kind()));
        // False keeps the task waiting. True ends it right after the change, so one weapon is
        // changed once.
        return weapon != nullptr;
    });
}

// The weapon is only marked as destroyed here. The lambda captures nothing, which lets it convert
// to the plain function pointer that ChangeWeaponInHand takes.
struct DestroyEquippedItemPostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, ContainerItemContext& items) {
        ChangeWeaponInHand("Destroy equipped item", *this, tree, containers, items,
                           [](auto& weapon) { weapon.isDestroyed(true); });
    }
};
REGISTER_QUEST_NODE(DestroyEquippedItemPostSa)

struct MakeEquippedItemNonDestroyablePostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, ContainerItemContext& items) {
        ChangeWeaponInHand("Make equipped item non destroyable", *this, tree, containers, items,
                           [](auto& weapon) { weapon.isNonDestroyable(true); });
    }
};
REGISTER_QUEST_NODE(MakeEquippedItemNonDestroyablePostSa)

/// Removes the item that the player has just used.
struct TakeItemPostSa final : APostStepAction {
    EObjectType objectType{};
    DERIVED_FIELDS(TakeItemPostSa, APostStepAction, objectType)

    void Run(QuestEntity&, IContainerService& containers) {
        // One piece is taken per run, whatever the size of the stack.
        containers.RemoveItemsFromPlayer({{objectType, 1}}, ItemFromContainerSource::Use);
    }
};
REGISTER_QUEST_NODE(TakeItemPostSa)

// --- what the player may use ---

template <class Action>
class SetInteractableAvailable : public Action {
public:
    InPort collector;
    // With the default the action switches the entities off; a quest has to set true to enable
    // them.
    bool available = false;
    DERIVED_FIELDS(SetInteractableAvailable, Action, collector, available)

    void Fill(TreeBuilder& tree, QuestEntity&, Container& container) {
        auto* entities = collector.First<AEntitiesOfInterestCollector>();
        // Returning here adds no task to the tree, so nothing waits for a collector that is not
        // connected.
        if (!entities) return Log::Error("[{0}] Collector is null", this->Kind());
        // The collector is resolved when the tree is filled, but its entities are read when the
        // task runs, so those that appear in between are included. An empty list changes nothing.
        tree.Once("SetInteractableAvailable", [this, entities, &container] {
            for (GameEntity* entity : entities->GetAllEntities(container))
                if (available) GameEntityExtensions::EnableInteractable(*entity);
                else GameEntityExtensions::DisableInteractable(*entity);
        });
    }
};
// The two variants differ only in their base, before or after the step. Each is a type of its own
// so that it can be registered as a node.
struct SetInteractableAvailablePreSa final : SetInteractableAvailable<APreStepAction> {};
REGISTER_QUEST_NODE(SetInteractableAvailablePreSa)
struct SetInteractableAvailablePostSa final : SetInteractableAvailable<APostStepAction> {};
REGISTER_QUEST_NODE(SetInteractableAvailablePostSa)

} // namespace
