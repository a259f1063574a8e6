// How the quests of a mission are created, run one after another, and rewarded. A running quest is a tree of tasks that
// is updated in every frame.
#include "engine/data/text.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/tree/btree_debugger.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/action.h"
#include "model/components/quest_types.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/screen/debug_view.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/signals/missions.h"
#include "model/systems/command_system.h"
#include "player/player_view.h"
#include "world/scene_link.h"

namespace {

// Finds the quest's node in the graph by mission and index; both must be set on the entity. It
// throws instead of returning null, so callers can use the node at once. They call it before they
// change the quest, which therefore stays as it was if the node is missing.
QuestInfoNode& NodeOf(const QuestEntity& quest, IMissionGraphBase& graphs) {
    const MissionGraph& graph = graphs.GetMissionById(quest.inMission().MissionId);
    QuestInfoNode* node = MissionGraphExtensions::GetQuestInfoByIndex(graph, quest.index());
    if (!node) throw std::invalid_argument(Format("{0} has no quest {1}", graph.Name(), quest.index()));
    return *node;
}

struct CreateQuestsSystem final : ACommandSystem<QuestActionMatcher::CreateQuests> {
    void CarryOut(QuestActionEntity& command) override {
        EMissionId missionId = command.createQuests().MissionId;
        // Creates one quest per quest node of the graph. None of them is started here; that takes
        // a StartQuest command.
        for (QuestInfoNode* node : MissionGraphExtensions::GetQuestInfos(graphs_.GetMissionById(missionId)))
            QuestExtensions::CreateQuest(quest_, node->index, missionId);
    }

    QuestContext& quest_ = Need();
    IMissionGraphBase& graphs_ = Need();
};
REGISTER_GAME_SYSTEM(CreateQuestsSystem)

/// A quest that was stopped continues with its first unfinished step.
struct StartQuestSystem final : ACommandSystem<QuestActionMatcher::StartQuest> {
    void CarryOut(QuestActionEntity& command) override {
        QuestEntity* quest = quest_.GetEntityWithUid(command.startQuest().QuestUid);
        // Unknown quests are passed over, and a completed one never runs again. Created and
        // stopped quests both continue below.
        if (!quest || quest->questStatus() == EQuestStatus::Completed) return;
        QuestInfoNode& node = NodeOf(*quest, graphs_);
        // Built before anything is changed, so a factory that throws leaves the quest with its old
        // status and progress.
        std::shared_ptr<BehaviourTree> tree = trees_.Create(*quest, node);
        quest->ReplaceBTree(tree);
        // Progress survives a stop: a quest that was stopped at 3 of 5 goes on with 3, while a new
        // one begins with 0. The total is taken from the graph again each time.
        quest->ReplaceProgress({quest->hasProgress() ? quest->progress().CurrentValue : 0, node.TotalProgress()});
        // A quest can start without a player in the scene. Its tree is then updated all the same.
        if (auto* player = PlayerInScene()) player->SetRunningQuestBehaviourTree(tree);
        signal_.CreateEntity().AddSignalStartQuest(quest->uid());
        // Set last, when the tree and the progress are in place. The change also makes
        // SetQuestStatusSystem announce the start.
        quest->ReplaceQuestStatus(EQuestStatus::Running);
    }

    PlayerView* PlayerInScene() const { return ViewOf<PlayerView>(game_.playerEntity()); }

    QuestContext& quest_ = Need();
    SignalContext& signal_ = Need();
    GameContext& game_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IQuestBehaviourTreeFactory& trees_ = Need();
};
REGISTER_GAME_SYSTEM(StartQuestSystem)

/// Ends everything that the steps of the quest wait for, and removes what they show on the screen.
void End(QuestEntity& quest) {
    // The quest must have a tree. It is reset before it is removed, because afterwards the quest
    // no longer leads to it. Replacing the parameters with empty ones clears what was left there
    // with QuestParams::Leave.
    quest.bTree()->Reset();
    quest.RemoveBTree();
    quest.ReplaceQuestParams({});
}

/// Updates the trees of running quests. However a quest ends, everything that it shows is removed.
struct QuestBTreeSystem final : IExecuteSystem, ITearDownSystem {
    // The group needs both components, so a quest leaves it as soon as End removes its tree and is
    // not ended twice.
    QuestBTreeSystem(QuestContext& quests, GameContext& game, ITimeProvider& time)
        : quests_(quests.GetGroup(QuestMatcher::AllOf(QuestMatcher::BTree(), QuestMatcher::QuestStatus()))),
          game_(game), time_(time) {}

    void Execute() override {
        // Quests that are over are cleared before any tree is updated, and even without a
        // location. CompleteQuestSystem relies on this: it changes the status and leaves the tree
        // to this loop.
        for (QuestEntity* quest : quests_.GetEntities())
            if (quest->isDestroyed() || quest->questStatus() != EQuestStatus::Running) End(*quest);
        if (!game_.locationEntity()) return; // steps need a location, and there is none between two locations
        for (QuestEntity* quest : quests_.GetEntities()) {
            auto tree = quest->bTree(); // a copy of the pointer, as the tasks may end the quest
            // The quest keeps its status after a fault, so it is updated again in the next frame
            // and logs again if the fault remains.
            try {
                tree->Tick(time_.DeltaTime());
            } catch (const std::exception& fault) { // only this quest fails; the others go on
                Log::Exception(fault);
            }
        }
    }
    /// Clears the screen at the end of a match.
    void TearDown() override {
        // Unlike in Execute, the status does not matter here: running quests are ended too.
        for (QuestEntity* quest : quests_.GetEntities()) End(*quest);
    }

    Group<QuestEntity> quests_;
    GameContext& game_;
    ITimeProvider& time_;
};
REGISTER_GAME_SYSTEM(QuestBTreeSystem)

/// Shows on the developer's panel what the quests are waiting for.
struct DebugQuestBTreeSystem final : IInitializeSystem {
    DebugQuestBTreeSystem(QuestContext& quests, IDebugView& panel)
        : quests_(quests.GetGroup(QuestMatcher::BTree())), panel_(panel) {}

    void Initialize() override {
        // The function holds its own copy of the group and does not refer to this system. It looks
        // at the quests anew on each call.
        BTreeDebugger::Create("Quest behaviour trees debugger", *panel_.GetControls().treesRoot, [quests = quests_] {
            std::vector<std::shared_ptr<const BehaviourTree>> running;
            // A completed quest can keep its tree until QuestBTreeSystem runs next, so having a
            // tree is not enough.
            for (QuestEntity* quest : quests)
                if (quest->questStatus() == EQuestStatus::Running) running.push_back(quest->bTree());
            return running;
        });
    }

    Group<QuestEntity> quests_;
    IDebugView& panel_;
};
REGISTER_GAME_SYSTEM(DebugQuestBTreeSystem)

struct StopQuestSystem final : ACommandSystem<QuestActionMatcher::StopQuest> {
    void CarryOut(QuestActionEntity& command) override {
        QuestEntity* quest = quest_.GetEntityWithUid(command.stopQuest().QuestUid);
        // Only a running quest can be stopped. A created one keeps waiting and a completed one
        // stays completed, so a stopped mission can later continue at the right quest.
        if (!quest || quest->questStatus() != EQuestStatus::Running) return;
        quest->ReplaceQuestStatus(EQuestStatus::Stopped);
        // The tree is ended at once, without waiting for QuestBTreeSystem. The check is needed
        // because End expects a tree.
        if (quest->hasBTree()) End(*quest);
        questAction_.CreateEntity().AddRemoveMarkersFromAllQuestItems(quest->uid());
        banner_.Hide(*quest);
    }

    QuestActionContext& questAction_ = Need();
    QuestContext& quest_ = Need();
    IQuestViewController& banner_ = Need();
};
REGISTER_GAME_SYSTEM(StopQuestSystem)

/// Calls `successAction` with true if the progress of the quest is complete. The steps change that progress themselves.
struct UpdateQuestProgressSystem final : ACommandSystem<QuestActionMatcher::UpdateQuestProgress> {
    void CarryOut(QuestActionEntity& command) override {
        auto& [questUid, added, successAction] = command.updateQuestProgress();
        QuestEntity* quest = quest_.GetEntityWithUid(questUid);
        // If the quest is unknown or has no progress, the function is not called at all, not even
        // with false. Callers must not wait for an answer.
        if (quest && quest->hasProgress() && successAction) successAction(quest->progress().Max());
    }

    QuestContext& quest_ = Need();
};
REGISTER_GAME_SYSTEM(UpdateQuestProgressSystem)

/// The last quest of a mission completes the mission too.
struct CompleteQuestSystem final : ACommandSystem<QuestActionMatcher::CompleteQuest> {
    // Missions are checked after all commands, when every status is up to date. If the last two
    // quests of a mission are completed together, the set holds the mission once, so one
    // CompleteMission follows and not two. The set is emptied for the next round.
    void OnAllExecuted() override {
        for (EMissionId missionId : std::exchange(touched_, {}))
            if (IsDone(missionId)) missionAction_.CreateEntity().AddCompleteMission(missionId);
        // Requested after the rewards and the completed missions have been ordered.
        action_.CreateEntity().isSaveGame(true);
    }
    void CarryOut(QuestActionEntity& command) override {
        QuestEntity* quest = quest_.GetEntityWithUid(command.completeQuest().QuestUid);
        if (!quest || quest->questStatus() == EQuestStatus::Completed) return; // the reward is paid only once
        const QuestInfoNode& node = NodeOf(*quest, graphs_);
        EMissionId missionId = quest->inMission().MissionId;
        // Set before the rewards are ordered, so a second command for the same quest, even in the
        // same frame, stops at the check above.
        quest->ReplaceQuestStatus(EQuestStatus::Completed);
        questAction_.CreateEntity().AddRemoveMarkersFromAllQuestItems(quest->uid());
        // Each reward becomes a claim of its own: 5 coins and 2 nails make two claims. A quest
        // without rewards makes none.
        for (const RewardVo& reward : node.rewards)
            action_.CreateEntity().AddClaimReward(reward, ERewardClaimSourceType::Quest);
        // Carries the title and the rewards themselves, so the screen that shows them does not
        // need the quest, which may be destroyed by then.
        signal_.CreateEntity().AddSignalCompleteQuest(missionId, localizer_.GetQuestInfo(node).Title, node.rewards);
        touched_.insert(missionId);
    }

    // Created and stopped quests count as unfinished: with one quest completed and one stopped,
    // the mission goes on. Without any quests the answer would be true, but it is asked only for
    // missions that just had one completed.
    bool IsDone(EMissionId missionId) const {
        for (QuestEntity* quest : quest_.GetEntitiesWithInMission(missionId))
            if (quest->questStatus() != EQuestStatus::Completed) return false;
        return true;
    }

    QuestActionContext& questAction_ = Need();
    QuestContext& quest_ = Need();
    ActionContext& action_ = Need();
    SignalContext& signal_ = Need();
    MissionActionContext& missionAction_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IMissionLocalizer& localizer_ = Need();
    std::set<EMissionId> touched_; // missions with a quest that was completed in this frame
};
REGISTER_GAME_SYSTEM(CompleteQuestSystem)

struct DestroyQuestsSystem final : ACommandSystem<QuestActionMatcher::DestroyQuests> {
    void CarryOut(QuestActionEntity& command) override {
        // The command has the uid of the mission, while quests are found by mission id, so the
        // mission entity must still exist at this point.
        MissionEntity* mission = mission_.GetEntityWithUid(command.destroyQuests().MissionUid);
        if (!mission) return;
        // The quests are only marked here. QuestBTreeSystem ends the tree of a marked quest,
        // whatever its status.
        for (QuestEntity* quest : quest_.GetEntitiesWithInMission(mission->missionId())) quest->isDestroyed(true);
    }

    QuestContext& quest_ = Need();
    MissionContext& mission_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyQuestsSystem)

struct SetQuestStatusSystem final : AEachReactiveSystem<QuestEntity> {
    // Quests without an index do not belong to a graph and are left out, since the code below
    // needs a mission and a title.
    Trigger GetTrigger() const override { return QuestMatcher::QuestStatus().Added().If(QuestMatcher::Index()); }
    void ExecuteOne(QuestEntity& quest) override {
        EMissionId missionId = quest.inMission().MissionId;
        switch (quest.questStatus()) {
        case EQuestStatus::Created:
        case EQuestStatus::Stopped: break;
        // A quest that continues after a stop comes here too, so its start is announced again.
        case EQuestStatus::Running:
            bus_.Fire(SignalMissionQuestStarted{localizer_.GetQuestInfo(quest).Title, missionId});
            break;
        case EQuestStatus::Completed:
            bus_.Fire(SignalMissionQuestCompleted{localizer_.GetQuestInfo(quest).Title, missionId});
            break;
        }
    }

    SignalBus& bus_ = Need();
    IMissionLocalizer& localizer_ = Need();
};
REGISTER_GAME_SYSTEM(SetQuestStatusSystem)

struct RemoveMarkersFromAllQuestItemsSystem final : ACommandSystem<QuestActionMatcher::RemoveMarkersFromAllQuestItems> {
    void CarryOut(QuestActionEntity& command) override {
        // Works with the uid alone and does not look up the quest, so its status makes no
        // difference here.
        QuestExtensions::RemoveMarkers(game_, command.removeMarkersFromAllQuestItems().QuestUid);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveMarkersFromAllQuestItemsSystem)

} // namespace
