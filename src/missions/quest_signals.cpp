// What the player sees when a quest begins and ends.
#include "missions/mission_service.h"
#include "model/components/reward_vo.h"
#include "model/game_ecs_systems.h"
#include "model/quest.h"
#include "model/screen/progress_windows.h"
#include "model/systems/forward_system.h"

namespace {

using M = SignalMatcher;

class SignalStartQuestSystem final : public ACommandSystem<M::SignalStartQuest> {
public:
    SignalStartQuestSystem(SignalContext& signals, QuestContext& quests, IQuestViewController& banner)
        : ACommandSystem(signals), quests_(quests), banner_(banner) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        if (QuestEntity* quest = quests_.GetEntityWithUid(signal.signalStartQuest().QuestUid)) banner_.Show(*quest);
    }

private:
    QuestContext& quests_;
    IQuestViewController& banner_;
};
REGISTER_GAME_SYSTEM(SignalStartQuestSystem)

/// First what the quest has paid, then, after the last one, the whole mission.
class SignalCompleteQuestSystem final : public ACommandSystem<M::SignalCompleteQuest> {
public:
    SignalCompleteQuestSystem(SignalContext& signals, IMissionService& missions, IQuestViewController& banner,
                              IQuestRewardsViewController& rewards, IMissionCompleteViewController& missionComplete)
        : ACommandSystem(signals), missions_(missions), banner_(banner), rewards_(rewards),
          missionComplete_(missionComplete) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        auto& [missionId, title, rewards] = signal.signalCompleteQuest();
        banner_.Complete();
        rewards_.Show(title, rewards, [this, missionId = missionId] {
            if (missions_.IsMissionCompleted(missionId)) missionComplete_.Show(missionId);
        });
    }

private:
    IMissionService& missions_;
    IQuestViewController& banner_;
    IQuestRewardsViewController& rewards_;
    IMissionCompleteViewController& missionComplete_;
};
REGISTER_GAME_SYSTEM(SignalCompleteQuestSystem)

} // namespace
