// What the player sees when a quest begins or ends.
#include "missions/mission_service.h"
#include "model/components/reward_vo.h"
#include "model/game_ecs_systems.h"
#include "model/quest.h"
#include "model/screen/progress_windows.h"
#include "model/systems/forward_system.h"

namespace {

struct SignalStartQuestSystem final : ACommandSystem<SignalMatcher::SignalStartQuest> {
    void CarryOut(SignalEntity& signal) override {
        if (QuestEntity* quest = quest_.GetEntityWithUid(signal.signalStartQuest().QuestUid)) banner_.Show(*quest);
    }

    QuestContext& quest_ = Need();
    IQuestViewController& banner_ = Need();
};
REGISTER_GAME_SYSTEM(SignalStartQuestSystem)

/// Shows the rewards of the quest and, after the last one, the completed mission.
struct SignalCompleteQuestSystem final : ACommandSystem<SignalMatcher::SignalCompleteQuest> {
    void CarryOut(SignalEntity& signal) override {
        auto& [missionId, title, rewards] = signal.signalCompleteQuest();
        banner_.Complete();
        unshown_[missionId]++;
        rewards_.Show(title, rewards, [this, missionId = missionId] {
            bool isLast = --unshown_[missionId] == 0;
            if (isLast && missions_.IsMissionCompleted(missionId)) missionComplete_.Show(missionId);
        });
    }

    IMissionService& missions_ = Need();
    IQuestViewController& banner_ = Need();
    IQuestRewardsViewController& rewards_ = Need();
    std::map<EMissionId, int> unshown_; // quests whose rewards have not been shown yet
    IMissionCompleteViewController& missionComplete_ = Need();
};
REGISTER_GAME_SYSTEM(SignalCompleteQuestSystem)

} // namespace
