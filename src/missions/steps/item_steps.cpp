// Steps about items that the player gets, holds, wears and uses.
#include "engine/container/container.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "missions/actions/scene_lookup.h"
#include "missions/mission_entities.h"
#include "missions/mission_localizer.h"
#include "missions/steps/entities_of_interest.h"
#include "missions/steps/quest_utils.h"
#include "model/components/item_commands.h"
#include "model/components/marker_info.h"
#include "model/components/quest_types.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/player_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/object_type.h"
#include "model/signals/items.h"
#include "world/linkable_view.h"

namespace {

// False if no piece is named or there are no constructions to ask, so a step without this shortcut
// can pass its empty optional straight in.
bool IsBuilt(std::optional<EObjectType> piece, GameContext& game, const IConstructionsBase* constructions) {
    return piece && constructions && !QuestUtils::GetBuiltAboard(game, *constructions, *piece).empty();
}

/// Each item that arrives counts permanently towards the progress of the quest. With `carried`, all items that the
/// player carries count, wherever they came from. The nearest source of the items has the marker, even while the player
/// moves. The step is done if the player has already built on the train what the items are for.
struct ObtainItemsOfSameTypeStepNode final : QuestStepNode {
    InValue<EObjectType> objectType;
    InValue<int> amount;
    // Compared with the source of each arrival, unless `carried` makes the source irrelevant.
    ItemToContainerSource source{};
    bool carried = false;
    // Left unset, the step can be finished by its items alone.
    std::optional<EObjectType> unlessBuilt;
    // These run after each arrival that the tree handles, not just after the last one.
    OutPort eachObtainPostActions;
    DERIVED_FIELDS(ObtainItemsOfSameTypeStepNode, QuestStepNode, objectType, amount, source, carried, unlessBuilt,
                   eachObtainPostActions)

    void FillBody(TreeBuilder& tree, QuestEntity& quest, SignalBus& bus, QuestActionContext& questAction,
                  IQuestNodeResolver& nodes, IContainerService& containers, Lazy<IQuestTaskBuildersLibrary> builders,
                  GameContext& game, IConstructionsBase* constructions, Container& container) {
        EObjectType type = objectType.Get();
        // All steps of this type share one progress value in the quest, and each owns a stretch of
        // it. If the earlier steps need 5 and this one 3, it begins at 5 and is done at 8.
        int begin = BeginIn(nodes), end = begin + amount.Get();           // of this step in the quest's progress
        // Shared, because the signal handler adds to it and the tree empties it, both long after
        // FillBody has returned.
        auto arrived = std::make_shared<int>(0);                          // items that are not reported yet
        auto listening = std::make_shared<std::optional<Subscription>>(); // lasts until the step is done
        // Reads the stored progress and not the player's bags, so items that were counted and then
        // used up still count.
        auto isEnough = [this, &quest, &game, constructions, end] {
            return (quest.hasProgress() && quest.progress().CurrentValue >= end) ||
                   IsBuilt(unlessBuilt, game, constructions);
        };

        // Raises the progress, never beyond `end`. With a stretch from 5 to 8 and a value of 6, an
        // arrival of 4 makes 10 and is stored as 8. With `carried`, the number added is ignored
        // and the carried total is used. The maximum with the earlier value keeps progress from
        // falling when the player drops something.
        auto count = [=, this, &quest, &containers](int added) {
            QuestProgress progress = quest.hasProgress() ? quest.progress() : QuestProgress();
            int before = std::max(progress.CurrentValue, begin);
            int now = carried ? std::max(before, begin + containers.GetCurrentPlayerCountByType(type)) : before + added;
            // With `carried` this runs in each frame, so an unchanged value is not written again.
            // A quest that has no progress yet does get one, even if nothing was gained.
            if (quest.hasProgress() && progress.CurrentValue == std::min(now, end)) return;
            progress.CurrentValue = std::min(now, end);
            quest.ReplaceProgress(progress); // at once, so that no save has the items without the count
        };
        // One pass waits for an arrival, reports it, runs the actions and then asks whether that
        // was enough.
        tree.Sequence();
        tree.Do(
            Format("Obtain {0} {1}", amount.Get(), type),
            [=, this, &bus] {
                // The subscription outlives a single pass, so this start may run while it exists.
                // A second subscription would count every item twice.
                if (*listening) return;
                *listening = bus.Subscribe<SignalAddItemInContainer>([=, this](const SignalAddItemInContainer& added) {
                    // Items that reach any container other than the inventory or inbox are
                    // ignored, even with `carried`.
                    bool counts = added.IsInventoryOrInbox && (carried || added.Source == source);
                    if (!counts || added.ObjectType != type) return;
                    *arrived += added.AddedCount;
                    // The progress is raised here in the handler, while `arrived` waits for the
                    // tree to report it.
                    count(added.AddedCount);
                });
            },
            [=, this, &quest, &game, &container] {
                if (carried) count(0); // in each frame, as no signal announces stacks that are dropped on others
                // One arrival is enough to move on, even if more are needed, so that the report
                // and the actions follow each of them. The condition at the end decides about the
                // step.
                if (*arrived > 0 || isEnough()) return ETaskStatus::Success;
                // Reached in each frame of waiting, which is how the marker follows the nearest
                // source.
                MarkNearest(quest, game, container);
                return ETaskStatus::Continue;
            });
        // Takes the number and sets it to zero in one go, so that no arrival is reported twice.
        // Several arrivals before this point are reported as one sum. If the step was already
        // satisfied, the sum may be 0.
        tree.Once("UpdateQuestProgress", [&quest, &questAction, arrived] {
            questAction.CreateEntity().AddUpdateQuestProgress(quest.uid(), std::exchange(*arrived, 0), nullptr);
        });
        // The actions are added while the tree is being built, between report and condition, so
        // they also run for the arrival that completes the step.
        for (auto* action : eachObtainPostActions.All<APostStepAction>()) builders->Fill(tree, quest, *action);
        // Listening ends only on success. While items are missing, the handler goes on counting
        // between passes.
        tree.Condition("AllItemsObtained", [isEnough, listening] {
            if (!isEnough()) return false;
            (*listening)->End();
            return true;
        });
        tree.End();
    }

    // Does nothing if the step lacks a marker or a collector, as the list is then empty.
    void MarkNearest(const QuestEntity& quest, GameContext& game, Container& container) const {
        auto* marker = GetProperty<MarkerProperty>();
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        auto things = marker && collector ? collector->GetAllEntities(container) : std::vector<GameEntity*>();
        // Exactly one thing is expected, which is what the nearest-type collectors give. With none
        // or several, the markers stay where they are.
        if (things.size() != 1) return;
        GameEntity& nearest = *things.front();
        // Without this, the marker would be taken off and put back in every frame.
        if (nearest.hasMarked() && nearest.marked().Info.QuestUid == quest.uid()) return;
        // The old marker has to go first. In the opposite order, this call would remove the new
        // one as well.
        QuestExtensions::RemoveMarkers(game, quest.uid());
        nearest.ReplaceMarked(marker->InfoFor(quest));
    }
    /// Returns how many items the earlier steps of this type need together.
    int BeginIn(const IQuestNodeResolver& nodes) const {
        // Adds up steps of this type with a lower index and skips other kinds. With amounts of 2,
        // 3 and 4, the third step begins at 5.
        int begin = 0;
        for (QuestStepNode* step : nodes.ResolveSteps(*nodes.ResolveQuest(*this)))
            if (auto* counting = dynamic_cast<const ObtainItemsOfSameTypeStepNode*>(step))
                if (counting->index < index) begin += counting->amount.Get();
        return begin;
    }
};
REGISTER_QUEST_NODE(ObtainItemsOfSameTypeStepNode)

/// The player carries the items, wherever they came from, or has already built on the train what the items are for.
struct CarryItemsStepNode final : QuestStepNode {
    InValue<EObjectType> objectType;
    InValue<int> amount;
    std::optional<EObjectType> unlessBuilt;
    DERIVED_FIELDS(CarryItemsStepNode, QuestStepNode, objectType, amount, unlessBuilt)
    bool IsDoneAtItsThings() const override { return false; }

    void FillBody(TreeBuilder& tree, QuestEntity&, IContainerService& containers, GameContext& game,
                  IConstructionsBase* constructions) {
        // Looks at what the player carries at the moment and stores nothing: if items are dropped
        // before the amount is reached, they are missing again. The type and amount are read once,
        // when the tree is built.
        tree.Until(Format("Carry {0} {1}", amount.Get(), objectType.Get()),
                   [this, &containers, &game, constructions, type = objectType.Get(), amount = amount.Get()] {
                       return containers.GetCurrentPlayerCountByType(type) >= amount ||
                              IsBuilt(unlessBuilt, game, constructions);
                   });
    }
};
REGISTER_QUEST_NODE(CarryItemsStepNode)

/// Also done if the player took the items before the step began, even if they have used them up. With `carried`, the
/// same items from elsewhere will do too.
struct ObtainItemsFromDropContainerStepNode final : QuestStepNode {
    std::string dropContainerName; // the name of its scene object
    InValue<EObjectType> objectType;
    int amount = 0;
    bool carried = false;
    DERIVED_FIELDS(ObtainItemsFromDropContainerStepNode, QuestStepNode, dropContainerName, objectType, amount, carried)

    void FillBody(TreeBuilder& tree, QuestEntity&, Scenes& scenes, GameContext& game, ContainerItemContext& items,
                  ContainerActionContext& commands, IContainerService& containers, SignalBus& bus) {
        EObjectType type = objectType.Get();
        // Lives in memory only and starts at 0 with a new tree. Items taken before that are
        // covered by the look into the container.
        auto count = std::make_shared<int>(0);
        auto listening = std::make_shared<Subscription>();
        // The three functions start listening, check the state and stop listening. The last one
        // ends the subscription that the first one made.
        tree.Do(
            Format("Obtain {0} {1}", amount, type),
            [this, &game, &bus, type, count, listening] {
                *listening =
                    bus.Subscribe<SignalAddItemInContainer>([=, this, &game](const SignalAddItemInContainer& added) {
                        if (added.ObjectType == type && IsFromThere(added, game)) *count += added.AddedCount;
                    });
            },
            [this, &scenes, &items, &commands, &containers, type, count] {
                // Three ways to finish. With an amount of 3, two items taken and one still in the
                // box, the step waits. If the box was emptied before the step began, the count is
                // 0 but the second test succeeds.
                bool isDone = *count >= amount || IsAllTaken(type, scenes, items, commands) ||
                              (carried && containers.GetCurrentPlayerCountByType(type) >= amount);
                return isDone ? ETaskStatus::Success : ETaskStatus::Continue;
            },
            [listening] { listening->End(); });
    }

    // Recognises the container by the name of the scene object behind its view. An unknown source,
    // or one without a view, does not count.
    bool IsFromThere(const SignalAddItemInContainer& added, GameContext& game) const {
        GameEntity* from = game.GetEntityWithUid(added.FromContainerUid);
        if (!from || !from->hasLink() || !from->link().View) return false;
        Transform* view = from->link().View->LinkTransform();
        return view && view->GetObject().Name() == dropContainerName;
    }
    /// Whether the container has no item of that type, and none is about to be added.
    bool IsAllTaken(EObjectType type, const Scenes& scenes, ContainerItemContext& items,
                    ContainerActionContext& commands) const {
        auto* view = FindNamed<LinkableView>(scenes, dropContainerName);
        const GameEntity* box = view ? view->LinkedEntity() : nullptr;
        // A box that cannot be found must not pass for an emptied one, or the step would end
        // before the box is there.
        if (!box) return false;
        for (ContainerItemEntity* item : items.GetEntitiesWithInContainer(box->uid()))
            if (item->objectType() == type) return false;
        // Items may be on their way into the box as commands that are still to be carried out.
        // Without this look, a box that is just being filled would seem to have been emptied.
        for (auto* command : commands.GetGroup(ContainerActionMatcher::AddItemToContainer()))
            if (auto& data = command->addItemToContainer().Data;
                data.ContainerUid == box->uid() && data.ObjectType == type)
                return false;
        return true;
    }
};
REGISTER_QUEST_NODE(ObtainItemsFromDropContainerStepNode)

/// The player takes everything that is in the containers.
struct CollectAllItemsStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, ContainerItemContext& items,
                  Container& container) {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        // Only logs and adds nothing to the tree, as there would be no containers to watch.
        if (!collector) return Log::Error("[{0}] Collector is null", Kind());
        tree.Until("Collect all items", [collector, &containers, &items, &container] {
            // The collector is asked at every check, so containers that appear or vanish are taken
            // into account. If it finds none, nothing holds the step back and it is done.
            for (GameEntity* entity : collector->GetAllEntities(container)) {
                // An entity that is not a container is logged and passed over, so it cannot block
                // the step for good.
                if (!containers.GetEntityWithUid(entity->uid()))
                    Log::Error("[CollectAllItemsStepNode] Container is null");
                else if (items.GetEntitiesWithInContainer(entity->uid()).Count() > 0) return false;
            }
            return true;
        });
    }
};
REGISTER_QUEST_NODE(CollectAllItemsStepNode)

/// Also done if the player already wears the item.
void UntilEquipped(TreeBuilder& tree, std::string name, EObjectType type, ContainerItemContext& items) {
    // The group is fetched once and follows the items as they are put on and taken off. Its demand
    // for an object type lets the loop read the type without a check.
    auto worn = items.GetGroup(
        ContainerItemMatcher::AllOf(ContainerItemMatcher::Equipped(), ContainerItemMatcher::ObjectType()));
    tree.Until(std::move(name), [worn, type] {
        for (ContainerItemEntity* item : worn)
            if (item->objectType() == type) return true;
        return false;
    });
}

struct EquipItemOfSameTypeStepNode final : QuestStepNode {
    InValue<EObjectType> objectType;
    DERIVED_FIELDS(EquipItemOfSameTypeStepNode, QuestStepNode, objectType)
    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerItemContext& items) {
        UntilEquipped(tree, Format("Equip {0}", objectType.Get()), objectType.Get(), items);
    }
};
REGISTER_QUEST_NODE(EquipItemOfSameTypeStepNode)

struct EquipItemStepNode final : QuestStepNode {
    InValue<EObjectType> itemToEquip;
    DERIVED_FIELDS(EquipItemStepNode, QuestStepNode, itemToEquip)
    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerItemContext& items) {
        // Same test as in the step above. The two nodes differ in the name of their field and in
        // the label of the task.
        UntilEquipped(tree, Format("Equip item {0}", itemToEquip.Get()), itemToEquip.Get(), items);
    }
};
REGISTER_QUEST_NODE(EquipItemStepNode)

/// Any weapon will do, or any backpack. Players who have thrown theirs away are not asked for it.
struct WearStepNode final : QuestStepNode {
    EEquipmentType equipmentType{};
    DERIVED_FIELDS(WearStepNode, QuestStepNode, equipmentType)
    void FillBody(TreeBuilder& tree, QuestEntity& quest, ContainerItemContext& items, IObjectsSettingBase& objects,
                  IContainerService& containers, Container& container) {
        // Covers items in any container, not just the player's, because the step has to know
        // whether such a thing still exists at all.
        auto all = items.GetGroup(
            ContainerItemMatcher::AllOf(ContainerItemMatcher::ObjectType()).NoneOf(ContainerItemMatcher::Destroyed()));
        tree.Until(Format("Wear {0}", equipmentType), [this, all, &quest, &objects, &containers, &container] {
            // The first tells whether an item of this kind exists anywhere, the second whether the
            // player has one but does not wear it.
            bool isThere = false, isCarried = false;
            for (ContainerItemEntity* item : all) {
                EObjectType type = item->objectType();
                // Items of type None are skipped before their settings are looked up.
                if (type == EObjectType::None || objects.GetObject(type).equipmentType != equipmentType) continue;
                if (item->isEquipped()) return true;
                isThere = true;
                isCarried = isCarried || containers.GetCurrentPlayerCountByType(type) > 0;
            }
            // The sources are marked only for a player who carries nothing of the kind. Once a
            // backpack is in the inventory, it just has to be put on, and the flag passed here
            // turns false.
            if (auto* boxes = GetEoiCollector<AEntitiesOfInterestCollector>())
                QuestUtils::MarkSources(*this, quest, boxes->GetAllEntities(container), !isCarried);
            // Waits as long as an item of the kind exists somewhere, for instance in a crate. If
            // none is left, the step is done although nothing is worn.
            return !isThere;
        });
    }
};
REGISTER_QUEST_NODE(WearStepNode)

/// The player eats, drinks or applies the item. The command for that lasts until the end of the frame.
struct UseItemStepNode final : QuestStepNode {
    InValue<EObjectType> itemToUse;
    DERIVED_FIELDS(UseItemStepNode, QuestStepNode, itemToUse)
    bool IsToUse(EObjectType type) const override { return itemToUse.Get() == type; }

    void FillBody(TreeBuilder& tree, QuestEntity&, PlayerActionContext& playerAction, ContainerItemContext& items) {
        EObjectType type = itemToUse.Get();
        auto commands = playerAction.GetGroup(PlayerActionMatcher::ConsumeFood());
        // The check can be true for a single frame, hence the Latched around it. The steps for
        // worn items look at a lasting state and do without.
        tree.Until(Format("Use item {0}", type), Latched([&items, commands, type] {
                       for (PlayerActionEntity* command : commands) {
                           // The command holds only the uid of the item. The item may no longer
                           // exist or have no type, and then this command is passed over.
                           ContainerItemEntity* item = items.GetEntityWithUid(command->consumeFood().ItemUid);
                           if (item && item->hasObjectType() && item->objectType() == type) return true;
                       }
                       return false;
                   }));
    }
};
REGISTER_QUEST_NODE(UseItemStepNode)

struct SelectInventoryItemStepNode final : QuestStepNode {
    // Despite the name, nothing has to be consumed: it is enough that an item of this type is
    // selected.
    InValue<EObjectType> itemToConsume;
    DERIVED_FIELDS(SelectInventoryItemStepNode, QuestStepNode, itemToConsume)

    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerItemContext& items) {
        EObjectType type = itemToConsume.Get();
        using M = ContainerItemMatcher;
        // The type is demanded because the loop reads it unchecked, and destroyed items are left
        // out even if they are still marked as selected.
        auto selected = items.GetGroup(M::AllOf(M::SelectedItem(), M::ObjectType()).NoneOf(M::Destroyed()));
        // Latched, as with the use of items, since the player may select something else a moment
        // later.
        tree.Until(Format("SelectItem {0}", type), Latched([selected, type] {
                       for (ContainerItemEntity* item : selected)
                           if (item->objectType() == type) return true;
                       return false;
                   }));
    }
};
REGISTER_QUEST_NODE(SelectInventoryItemStepNode)

} // namespace
