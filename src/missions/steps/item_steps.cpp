// Steps about what the player gets, holds, wears and uses.
#include "engine/container/container.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "missions/steps/entities_of_interest.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/player_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/signals/items.h"
#include "world/linkable.h"

namespace {

/// Each arrival counts in the progress of the quest. As long as it is not enough the quest begins the step again, so
/// that markers go to what is nearest now.
class ObtainItemsOfSameTypeStepNode final : public QuestStepNode {
public:
    InValue<EObjectType> objectType;
    InValue<int> amount;
    ItemToContainerSource source{};
    OutPort eachObtainPostActions;
    DERIVED_FIELDS(ObtainItemsOfSameTypeStepNode, QuestStepNode, objectType, amount, source, eachObtainPostActions)

    void FillBody(TreeBuilder& tree, QuestEntity& quest, SignalBus& bus, QuestActionContext& questAction,
                  Lazy<IQuestTaskBuildersLibrary> builders) {
        struct Count {
            int current = 0, reported = 0;
            std::optional<Subscription> listening; // from the first start on, also between two turns
        };
        auto count = std::make_shared<Count>();
        int needed = amount.Get();
        EObjectType type = objectType.Get();

        tree.Sequence();
        tree.Do(
            Format("Obtain {0} {1}", needed, type),
            [this, &bus, type, count] {
                if (count->listening) return;
                count->listening = bus.Subscribe<SignalAddItemInContainer>(
                    [this, type, count = count.get()](const SignalAddItemInContainer& added) {
                        if (added.IsInventoryOrInbox && added.Source == source && added.ObjectType == type)
                            count->current += added.AddedCount;
                    });
            },
            [count] { return count->current > count->reported ? ETaskStatus::Success : ETaskStatus::Continue; });
        tree.Once("UpdateQuestProgress", [&quest, &questAction, count] {
            int added = count->current - std::exchange(count->reported, count->current);
            questAction.CreateEntity().AddUpdateQuestProgress(quest.uid(), added, nullptr);
        });
        for (auto* action : eachObtainPostActions.All<APostStepAction>()) builders->Fill(tree, quest, *action);
        tree.Condition("AllItemsObtained", [needed, count] {
            if (count->current < needed) return false;
            count->listening->End();
            return true;
        });
        tree.End();
    }
};

class ObtainItemsFromDropContainerStepNode final : public QuestStepNode {
public:
    std::string dropContainerName; // its scene object
    InValue<EObjectType> objectType;
    int amount = 0;
    DERIVED_FIELDS(ObtainItemsFromDropContainerStepNode, QuestStepNode, dropContainerName, objectType, amount)

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game, SignalBus& bus) {
        EObjectType type = objectType.Get();
        auto count = std::make_shared<int>(0);
        tree.Listen(Format("Obtain {0} {1}", amount, type), [this, &game, &bus, type, count](auto done) {
            return bus.Subscribe<SignalAddItemInContainer>(
                [this, &game, type, count, done](const SignalAddItemInContainer& added) {
                    if (added.ObjectType != type || !IsFromThere(added, game)) return;
                    *count += added.AddedCount;
                    if (*count >= amount) done();
                });
        });
    }

private:
    bool IsFromThere(const SignalAddItemInContainer& added, GameContext& game) const {
        GameEntity* from = game.GetEntityWithUid(added.FromContainerUid);
        if (!from || !from->hasLink() || !from->link().View) return false;
        Transform* view = from->link().View->LinkTransform();
        return view && view->GetObject().Name() == dropContainerName;
    }
};

/// All that lies in the containers.
class CollectAllItemsStepNode final : public QuestStepNode {
public:
    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, ContainerItemContext& items,
                  Container& container) {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        if (!collector) return Log::Error("[{0}] Collector is null", Kind());
        tree.Until("Collect all items", [collector, &containers, &items, &container] {
            for (GameEntity* entity : collector->GetAllEntities(container)) {
                if (!containers.GetEntityWithUid(entity->uid()))
                    Log::Error("[CollectAllItemsStepNode] Container is null");
                else if (items.GetEntitiesWithInContainer(entity->uid()).Count() > 0) return false;
            }
            return true;
        });
    }
};

class EquipItemOfSameTypeStepNode final : public QuestStepNode {
public:
    InValue<EObjectType> objectType;
    DERIVED_FIELDS(EquipItemOfSameTypeStepNode, QuestStepNode, objectType)

    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        EObjectType type = objectType.Get();
        tree.Listen(Format("Equip {0}", type), [&bus, type](auto done) {
            return bus.Subscribe<SignalItemEquipped>([type, done](const SignalItemEquipped& equipped) {
                if (equipped.ObjectType == type) done();
            });
        });
    }
};

/// Also if it was put on before.
class EquipItemStepNode final : public QuestStepNode {
public:
    InValue<EObjectType> itemToEquip;
    DERIVED_FIELDS(EquipItemStepNode, QuestStepNode, itemToEquip)

    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerItemContext& items) {
        EObjectType type = itemToEquip.Get();
        auto worn = items.GetGroup(
            ContainerItemMatcher::AllOf(ContainerItemMatcher::Equipped(), ContainerItemMatcher::ObjectType()));
        tree.Until(Format("Equip item {0}", type), [worn, type] {
            for (ContainerItemEntity* item : worn)
                if (item->objectType() == type) return true;
            return false;
        });
    }
};

/// Eats, drinks or applies it. The command for it lasts as long as the frame.
class UseItemStepNode final : public QuestStepNode {
public:
    InValue<EObjectType> itemToUse;
    DERIVED_FIELDS(UseItemStepNode, QuestStepNode, itemToUse)

    void FillBody(TreeBuilder& tree, QuestEntity&, PlayerActionContext& playerAction, ContainerItemContext& items) {
        EObjectType type = itemToUse.Get();
        auto commands = playerAction.GetGroup(PlayerActionMatcher::ConsumeFood());
        tree.Until(Format("Use item {0}", type), Latched([&items, commands, type] {
                       for (PlayerActionEntity* command : commands) {
                           ContainerItemEntity* item = items.GetEntityWithUid(command->consumeFood().ItemUid);
                           if (item && item->hasObjectType() && item->objectType() == type) return true;
                       }
                       return false;
                   }));
    }
};

class SelectInventoryItemStepNode final : public QuestStepNode {
public:
    InValue<EObjectType> itemToConsume;
    DERIVED_FIELDS(SelectInventoryItemStepNode, QuestStepNode, itemToConsume)

    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerItemContext& items) {
        EObjectType type = itemToConsume.Get();
        using M = ContainerItemMatcher;
        auto selected = items.GetGroup(M::AllOf(M::SelectedItem(), M::ObjectType()).NoneOf(M::Destroyed()));
        tree.Until(Format("SelectItem {0}", type), Latched([selected, type] {
                       for (ContainerItemEntity* item : selected)
                           if (item->objectType() == type) return true;
                       return false;
                   }));
    }
};

} // namespace

REGISTER_QUEST_NODE(ObtainItemsOfSameTypeStepNode)
REGISTER_QUEST_NODE(ObtainItemsFromDropContainerStepNode)
REGISTER_QUEST_NODE(CollectAllItemsStepNode)
REGISTER_QUEST_NODE(EquipItemOfSameTypeStepNode)
REGISTER_QUEST_NODE(EquipItemStepNode)
REGISTER_QUEST_NODE(UseItemStepNode)
REGISTER_QUEST_NODE(SelectInventoryItemStepNode)
