// Steps about things and enemies in the world: go there, use it, search it, clear it away, kill them.
#include "building/construction_settings.h"
#include "engine/container/container.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/log/log.h"
#include "engine/scene/scenes.h"
#include "engine/signals/signal_bus.h"
#include "items/container_service.h"
#include "items/object_localizer.h"
#include "missions/actions/quest_params.h"
#include "missions/actions/scene_lookup.h"
#include "missions/steps/entities_of_interest.h"
#include "missions/steps/point_steps.h"
#include "missions/steps/quest_utils.h"
#include "missions/taker_view.h"
#include "model/components/blockage_vo.h"
#include "model/components/marker_info.h"
#include "model/components/quest_types.h"
#include "model/container.h"
#include "model/game.h"
#include "model/quest.h"
#include "model/records/blockage_vo.h"
#include "model/records/container_sources.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "model/systems/uid_generator.h"
#include "places/notes.h"
#include "train/locomotive_service.h"
#include "world/game_extensions.h"
#include "world/linkable_view.h"
#include "world/scene_link.h"
#include "world/scheduler.h"

void ReachPointStepNode::FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
    tree.Until("Reach object", [this, &game] {
        Vector3 way = GameEntityExtensions::GetPosition(*game.playerEntity()) - point;
        return way.SqrMagnitude() <= threshold * threshold;
    });
}

REGISTER_COMPONENT(TakerView)

namespace {

/// Done with one press of the use button, at a thing or a character.
class ATakerStepNode : public QuestStepNode {
public:
    std::string taker; // the object's name in the scene
    DERIVED_FIELDS(ATakerStepNode, QuestStepNode, (taker, Required()))

protected:
    /// `holds` must be true when the player presses. `meanwhile` is called in each frame.
    void UntilUsed(TreeBuilder& tree, QuestEntity& quest, GameContext& game, Scenes& scenes,
                   ILinkedEntityRepository& linkedEntities, std::function<bool()> holds,
                   std::function<void()> meanwhile = nullptr) {
        tree.Until("Use " + taker, [this, &quest, &game, &scenes, &linkedEntities, holds = std::move(holds),
                                    meanwhile = std::move(meanwhile), view = Ref<TakerView>()]() mutable {
            if (meanwhile) meanwhile();
            if (!view) view = FindNamed<TakerView>(scenes, taker);
            if (!view) return false;
            if (!view->LinkedEntity()) Offer(*view, quest, game, linkedEntities);
            return view->WasUsed() && holds();
        });
        tree.Once("It is taken", [&quest] { QuestParams::Remove(quest, QuestParams::Taker); });
    }

private:
    void Offer(TakerView& view, QuestEntity& quest, GameContext& game, ILinkedEntityRepository& linkedEntities) const {
        GameEntity& thing = game.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        thing.AddOwner(game.locationEntity()->uid());
        thing.isCanBeInteracted(true);
        thing.isUsable(true);
        thing.isNonSerializable(true);
        view.collider->Enabled(true);
        LinkSceneView(view, thing, game, linkedEntities);
        if (auto* marker = GetProperty<MarkerProperty>()) thing.AddMarked(marker->InfoFor(quest));
        QuestParams::Leave(quest, QuestParams::Taker, [view = Ref(view)] {
            GameEntity* thing = view ? view->LinkedEntity() : nullptr;
            if (!thing) return;
            view->Unlink();
            view->collider->Enabled(false);
            thing->isDestroyed(true);
        });
    }
};

struct UseTakerStepNode final : ATakerStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game, Scenes& scenes,
                  ILinkedEntityRepository& linkedEntities) {
        UntilUsed(tree, quest, game, scenes, linkedEntities, [] { return true; });
    }
};
REGISTER_QUEST_NODE(UseTakerStepNode)

/// The player hands the items over. Items in the backpack count too. The places where the player can get the items are
/// marked only while some are missing.
struct BringItemsStepNode final : ATakerStepNode {
    EObjectType objectType{};
    int amount = 0;
    DERIVED_FIELDS(BringItemsStepNode, ATakerStepNode, objectType, amount)
    std::vector<ItemVo> ToBring() const override { return {{objectType, amount}}; }

    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game, IContainerService& containers,
                  Scenes& scenes, ILinkedEntityRepository& linkedEntities, IObjectLocalizer& texts, SignalBus& bus,
                  Container& container) {
        auto hasEnough = [this, &containers, &texts, &bus] {
            int carried = containers.GetCurrentPlayerCountByType(objectType);
            if (carried < amount)
                bus.Fire(SignalInfoMessage{
                    Format("{0}: you have {1} of {2}", texts.GetLocalization(objectType).title, carried, amount)});
            return carried >= amount;
        };
        UntilUsed(tree, quest, game, scenes, linkedEntities, hasEnough,
                  [this, &quest, &containers, &container] { MarkSources(quest, containers, container); });
        tree.Once("Leave them there", [this, &containers] {
            containers.RemoveItemsFromPlayer({{objectType, amount}}, ItemFromContainerSource::Use);
        });
    }

    void MarkSources(const QuestEntity& quest, IContainerService& containers, Container& container) const {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        bool isNeeded = containers.GetCurrentPlayerCountByType(objectType) < amount;
        if (collector) QuestUtils::MarkSources(*this, quest, collector->GetAllEntities(container), isNeeded);
    }
};
REGISTER_QUEST_NODE(BringItemsStepNode)

/// Done when a piece of that type, or one that can replace it, is on the deck of the player's train.
struct BuildAboardStepNode final : QuestStepNode {
    EObjectType objectType{};
    DERIVED_FIELDS(BuildAboardStepNode, QuestStepNode, objectType)
    bool IsDoneAtItsThings() const override { return false; }

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game, IConstructionsBase& constructions) {
        tree.Until(Format("Build {0} aboard", objectType), [this, &game, &constructions] {
            return !QuestUtils::GetBuiltAboard(game, constructions, objectType).empty();
        });
    }
};
REGISTER_QUEST_NODE(BuildAboardStepNode)

using GameEntities = std::vector<GameEntity*>;

/// Returns the node that finds what the step is about. If there is none, logs an error: the step is done at once.
AEntitiesOfInterestCollector* CollectorOf(const QuestStepNode& step) {
    auto* collector = step.GetEoiCollector<AEntitiesOfInterestCollector>();
    if (!collector) Log::Error("[{0}] Collector is null", step.Kind());
    return collector;
}

/// Done when `holds` is true for any of the collector's entities at that moment.
void UntilAny(TreeBuilder& tree, std::string name, const AEntitiesOfInterestCollector& collector, Container& container,
              std::function<bool(GameEntity&)> holds) {
    tree.Until(std::move(name), [&collector, &container, holds = std::move(holds)] {
        auto entities = collector.GetAllEntities(container);
        return std::any_of(entities.begin(), entities.end(), [&](GameEntity* entity) { return holds(*entity); });
    });
}

/// The player has to stay at the object for some seconds. Time in the inventory or on the map does not count, so that
/// they miss nothing.
struct ReachObjectStepNode final : QuestStepNode {
    float threshold = 0;
    float seconds = 0;
    bool aboard = false;   // whether the player has to be on the train
    std::string meanwhile; // tells the player that they are waiting in the right place
    DERIVED_FIELDS(ReachObjectStepNode, QuestStepNode, threshold, seconds, aboard, meanwhile)

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game, ITimeProvider& time, Container& container,
                  Lazy<ILocomotiveService> train, SignalBus& bus) {
        auto* collector = CollectorOf(*this);
        if (!collector) return;
        tree.Until("Reach object", [this, collector, &game, &time, &container, &bus, train, stayed = 0.f]() mutable {
            bool isThere = IsReached(collector->GetAllEntities(container), game) &&
                           (!aboard || train->IsPlayerStayOverLocomotive());
            if (isThere && !game.isWindowOpened()) {
                if (stayed == 0 && !meanwhile.empty()) bus.Fire(SignalInfoMessage{meanwhile});
                stayed += time.DeltaTime();
            }
            if (!isThere) stayed = 0;
            return isThere && stayed >= seconds;
        });
    }

    bool IsReached(const GameEntities& entities, GameContext& game) const {
        Vector3 here = GameEntityExtensions::GetPosition(*game.playerEntity());
        return std::any_of(entities.begin(), entities.end(), [&](GameEntity* entity) {
            return (entity->hasPosition() || entity->hasTransform()) &&
                   (GameEntityExtensions::GetPosition(*entity) - here).SqrMagnitude() <= threshold * threshold;
        });
    }
};
REGISTER_QUEST_NODE(ReachObjectStepNode)

/// The step can also name places where the player finds the price.
struct RemoveBlockageStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity& quest, IContainerService& containers, Container& container) {
        auto* collector = CollectorOf(*this);
        if (!collector) return;
        UntilAny(tree, "Remove blockage", *collector, container,
                 [=, this, &quest, &containers, &container](auto& blockage) {
                     if (blockage.isInvisible()) return true;
                     bool isNeeded = std::ranges::any_of(blockage.blockageVo().requiredItems, [&](const ItemVo& item) {
                         return containers.GetCurrentPlayerCountByType(item.Type) < item.Count;
                     });
                     for (auto* places : entitiesOfInterest.All<AEntitiesOfInterestCollector>())
                         if (places != collector)
                             QuestUtils::MarkSources(*this, quest, places->GetAllEntities(container), isNeeded);
                     return false;
                 });
    }
};
REGISTER_QUEST_NODE(RemoveBlockageStepNode)

struct DestroyContainerStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, Container& container) {
        if (auto* collector = CollectorOf(*this))
            UntilAny(tree, "Destroy container", *collector, container, [&containers](GameEntity& entity) {
                ContainerEntity* inside = containers.GetEntityWithUid(entity.uid());
                if (!inside) {
                    Log::Error("[DestroyContainerStepNode] Container is null");
                    return false;
                }
                inside->isDestroyed(true);
                entity.isDestroyed(true);
                return true;
            });
    }
};
REGISTER_QUEST_NODE(DestroyContainerStepNode)

struct PlayerKillStepNode final : QuestStepNode {
    bool bodiesStay = false; // so that they can be searched; otherwise they are removed
    DERIVED_FIELDS(PlayerKillStepNode, QuestStepNode, bodiesStay)

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game, SchedulerContext& scheduler,
                  Container& container) {
        auto* collector = CollectorOf(*this);
        if (!collector) return;
        // Only enemies that are there when the step begins count, even if others join them. If an enemy disappears
        // alive, as when the player dies and is revived, it was not killed. The step then begins again with the enemies
        // that are there.
        tree.Do("Kill enemies",
                [this, collector, &game, &scheduler, &container, alive = std::optional<std::set<Uid>>()]() mutable {
                    if (!game.locationEntity()) return ETaskStatus::Continue; // waits until the trip is over
                    if (!alive) {
                        alive.emplace();
                        for (GameEntity* enemy : collector->GetAllEntities(container)) alive->insert(enemy->uid());
                    }
                    bool isGone = false;
                    std::erase_if(*alive, [&](Uid uid) {
                        GameEntity* enemy = game.GetEntityWithUid(uid);
                        if (!enemy) return isGone = true;
                        if (!enemy->isDead()) return false;
                        if (!bodiesStay) TakeAwayLater(uid, game, scheduler);
                        return true;
                    });
                    bool isDone = alive->empty();
                    if (isGone) alive.reset();
                    return isGone ? ETaskStatus::Failure : isDone ? ETaskStatus::Success : ETaskStatus::Continue;
                });
    }

    static void TakeAwayLater(Uid enemy, GameContext& game, SchedulerContext& scheduler) {
        constexpr int Seconds = 2;
        SchedulerExtensions::CreateTimerAction(
            scheduler,
            [&game, enemy] {
                if (GameEntity* body = game.GetEntityWithUid(enemy)) body->isDestroyed(true);
            },
            Seconds);
    }
};
REGISTER_QUEST_NODE(PlayerKillStepNode)

// --- what the player does with a thing ---

struct InteractedListener final : Object, IInteractedListener {
    std::function<void()> call;
    void OnInteracted(GameEntity&) override { call(); }
};
struct ClosedListener final : Object, IOpenedRemovedListener {
    std::function<void()> call;
    void OnOpenedRemoved(GameEntity&) override { call(); }
};

/// Calls the function when the listener's event happens to any of the entities.
template <class Listener>
Subscription Hear(const GameEntities& entities, std::function<void()> call) {
    auto listener = std::make_shared<Listener>();
    listener->call = std::move(call);
    auto listening = std::make_shared<Subscriptions>();
    for (GameEntity* entity : entities) *listening += entity->Listen(*listener);
    return Subscription([listener, listening] { listening->Clear(); });
}

struct InteractWithObjectStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, Container& container) {
        if (auto* collector = CollectorOf(*this))
            tree.Listen("Interact", [collector, &container](auto done) {
                return Hear<InteractedListener>(collector->GetAllEntities(container), done);
            });
    }
};
REGISTER_QUEST_NODE(InteractWithObjectStepNode)

/// Returns the entity of the collector that is nearest to a point of the location, or null.
GameEntity* NearestTo(const Vector3& point, const AEntitiesOfInterestCollector& collector, GameContext& game) {
    return QuestUtils::GetNearestEntity(game, collector.GetGroupForEntities(game), point,
                                        [](const GameEntity& entity, GameContext&) { return entity.hasLink(); });
}

struct InteractWithObjectNearPointStepNode final : QuestStepNode {
    Vector3 point;
    DERIVED_FIELDS(InteractWithObjectNearPointStepNode, QuestStepNode, point)
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        if (auto* collector = CollectorOf(*this))
            tree.Listen("Interact", [this, collector, &game](auto done) {
                GameEntity* nearest = NearestTo(point, *collector, game);
                return Hear<InteractedListener>(nearest ? GameEntities{nearest} : GameEntities(), done);
            });
    }
};
REGISTER_QUEST_NODE(InteractWithObjectNearPointStepNode)

/// Also done if the object was searched before. Marks the object, which need not be the one nearest to the player.
struct InspectObjectNearPointStepNode final : QuestStepNode {
    Vector3 point;
    DERIVED_FIELDS(InspectObjectNearPointStepNode, QuestStepNode, point)
    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game) {
        if (auto* collector = CollectorOf(*this))
            tree.Until("Interact", [this, collector, &quest, &game] {
                GameEntity* nearest = NearestTo(point, *collector, game);
                if (nearest) QuestUtils::MarkSources(*this, quest, {nearest}, true);
                return nearest && nearest->isInspected();
            });
    }
};
REGISTER_QUEST_NODE(InspectObjectNearPointStepNode)

/// Returns the entity that the scene object of that name shows. An action before the step may have created the entity
/// in this frame.
GameEntities LinkedTo(const Scenes& scenes, std::string_view name, const QuestStepNode& step) {
    SceneObject* object = scenes.FindObject(name);
    auto* view = object ? object->Get<LinkableView>() : nullptr;
    GameEntity* entity = view ? view->LinkedEntity() : nullptr;
    if (entity) return {entity};
    Log::Error("[{0}] No scene object with an entity is called {1}", step.Kind(), name);
    return {};
}

/// Done at once if the object is gone, as the player has taken it, or if it was used before, such as a lever.
struct InteractWithObjectWithNameStepNode final : QuestStepNode {
    std::string objectName;
    DERIVED_FIELDS(InteractWithObjectWithNameStepNode, QuestStepNode, objectName)

    void FillBody(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        tree.Listen("Interact", [this, &scenes](auto done) {
            bool isThere = scenes.FindObject(objectName);
            GameEntities things = isThere ? LinkedTo(scenes, objectName, *this) : GameEntities();
            bool isUsed = std::ranges::any_of(things, [](const GameEntity* thing) { return thing->isUsed(); });
            if (isThere && !isUsed) return Hear<InteractedListener>(things, done);
            done();
            return Subscription();
        });
    }
};
REGISTER_QUEST_NODE(InteractWithObjectWithNameStepNode)

void UntilClosed(TreeBuilder& tree, std::string name, const std::string& objectName, const Scenes& scenes,
                 const QuestStepNode& step) {
    tree.Listen(std::move(name), [&objectName, &scenes, &step](auto done) {
        return Hear<ClosedListener>(LinkedTo(scenes, objectName, step), done);
    });
}

struct CloseBlockageStepNode final : QuestStepNode {
    std::string blockageName;
    DERIVED_FIELDS(CloseBlockageStepNode, QuestStepNode, blockageName)
    void FillBody(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        UntilClosed(tree, "CloseBlockageStepNode", blockageName, scenes, *this);
    }
};
REGISTER_QUEST_NODE(CloseBlockageStepNode)

/// Also done if the container was searched before the step began.
struct CloseDropContainerStepNode final : QuestStepNode {
    std::string dropContainerName;
    DERIVED_FIELDS(CloseDropContainerStepNode, QuestStepNode, dropContainerName)
    void FillBody(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        tree.Listen("CloseDropContainerStepNode", [this, &scenes](auto done) {
            GameEntities boxes = LinkedTo(scenes, dropContainerName, *this);
            bool isSearched =
                std::ranges::any_of(boxes, [](auto* box) { return box->isInspected() && !box->isOpened(); });
            if (!isSearched) return Hear<ClosedListener>(boxes, done);
            done();
            return Subscription();
        });
    }
};
REGISTER_QUEST_NODE(CloseDropContainerStepNode)

/// Also done if the note was read before the step began.
struct NoteCloseStepNode final : QuestStepNode {
    std::string noteName;
    bool showsWayOut = false; // tells the player where to go from here
    DERIVED_FIELDS(NoteCloseStepNode, QuestStepNode, noteName, showsWayOut)
    bool ShowsWayOut() const override { return showsWayOut; }
    void FillBody(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        tree.Until("NoteClose", [this, &scenes, sheet = Ref<LinkableView>()]() mutable {
            SceneObject* object = sheet ? nullptr : scenes.FindObject(noteName);
            if (object) sheet = object->Get<LinkableView>();
            const GameEntity* note = sheet ? sheet->LinkedEntity() : nullptr;
            return note && note->isInspected();
        });
    }
};
REGISTER_QUEST_NODE(NoteCloseStepNode)

/// All letters have to be read, in any order. Those that were read before count too, and the others have markers.
struct ReadLettersStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity& quest, Container& container) {
        auto* marker = GetProperty<MarkerProperty>();
        if (!marker) return Log::Error("[{0}] Marker is null", Kind());
        tree.Until("Read letters", [this, &quest, &container, info = marker->InfoFor(quest)] {
            int read = 0, total = quest.progress().TotalValue;
            for (auto* box : entitiesOfInterest.All<AEntitiesOfInterestCollector>())
                for (GameEntity* letter : box->GetAllEntities(container)) {
                    bool isRead = letter->isInspected();
                    read += isRead;
                    if (isRead && letter->hasMarked()) letter->RemoveMarked();
                    else if (!isRead && !letter->hasMarked()) letter->AddMarked(info);
                }
            if (quest.progress().CurrentValue != read) quest.ReplaceProgress({read, total});
            return read >= total;
        });
    }
};
REGISTER_QUEST_NODE(ReadLettersStepNode)

} // namespace

REGISTER_QUEST_NODE(ReachPointStepNode)
