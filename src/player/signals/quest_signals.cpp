/*
 * Passes quest signals on to the windows that show them. A start signal carries a uid, which is
 * looked up among the quests to fill the banner; a completion signal closes the banner and opens
 * the rewards, and the check for the end of the mission waits in the callback given to that
 * window. The systems keep no state of their own, just references to contexts, views and a
 * service.
 */
#include "missions/missions/mission_service.h"
#include "model/components/reward_vo.h"
#include "model/game_ecs_systems.h"
#include "model/quest.h"
#include "model/signal.h"
#include "player/command_system.h"
#include "ui/windows/progress_windows.h"

namespace {

class SignalStartQuestSystem final : public ACommandSystem<SignalMatcher::SignalStartQuest> {
public:
    SignalStartQuestSystem(SignalContext& signals, QuestContext& quests, IQuestViewController& banner)
        : ACommandSystem(signals), quests_(quests), banner_(banner) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        // A uid without a quest leaves the banner as it is.
        if (QuestEntity* quest = quests_.GetEntityWithUid(signal.signalStartQuest().QuestUid)) banner_.Show(*quest);
    }

private:
    QuestContext& quests_;
    IQuestViewController& banner_;
};

/// Shows the rewards, and after those of the last quest that the mission is over.
class SignalCompleteQuestSystem final : public ACommandSystem<SignalMatcher::SignalCompleteQuest> {
public:
    SignalCompleteQuestSystem(SignalContext& signals, IQuestViewController& banner, IQuestRewardsViewController& rewards, IMissionService& missions,
                              IMissionCompleteViewController& missionComplete)
        : ACommandSystem(signals), banner_(banner), rewards_(rewards), missions_(missions), missionComplete_(missionComplete) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        auto& [mission, title, rewards] = signal.signalCompleteQuest();
        banner_.Complete();
        // The names above refer to data inside the signal, so the callback takes its own copy of
        // the mission and may run after the signal is gone. Whether the mission is completed is
        // asked when the callback runs, not when the signal arrives.
        rewards_.Show(title, rewards, [this, mission = mission] {
            if (missions_.IsMissionCompleted(mission)) missionComplete_.Show(mission);
        });
    }

private:
    IQuestViewController& banner_;
    IQuestRewardsViewController& rewards_;
    IMissionService& missions_;
    IMissionCompleteViewController& missionComplete_;
};

} // namespace

REGISTER_GAME_SYSTEM(SignalStartQuestSystem)
REGISTER_GAME_SYSTEM(SignalCompleteQuestSystem)
