#include "ui/missions/mission_news.h"

#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "engine/tween/scene_tweens.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "services/review/app_review.h"
#include "ui/missions/quest_hud.h"
#include "world/tutorial_service.h"

REGISTER_COMPONENT(MissionView)
REGISTER_COMPONENT(MissionCompleteView)
REGISTER_SERVICE(MissionViewController)
REGISTER_SERVICE(MissionCompleteViewController)

void MissionViewController::OnLoadLocation() {
    if (const MissionEntity* running = MissionExtensions::GetRunningMission(mission_)) goesOn_ = running->missionId();
}

void MissionViewController::Start(EMissionId missionId) {
    if (std::exchange(goesOn_, {}) != missionId) Announce(missionId, true);
}

void MissionViewController::Announce(EMissionId missionId, bool isStart) {
    if (!View().IsShow() || !tutorialService_.IsTutorialCompleted()) return;
    View().IsNews = isWaiting_ = true;
    waiting_ = timers_.Every(
        1,
        [this, missionId, isStart] {
            if (!InFocus() || rewards_.IsNews || (review_ && review_->IsImminent)) return;
            waiting_.End();
            isWaiting_ = false;
            Show(missionId, isStart);
        },
        TimeIn::Frames);
}

void MissionViewController::Show(EMissionId missionId, bool isStart) {
    constexpr float FadeS = 0.4f, ShownS = 4;
    MissionView& view = View();
    view.missionStart->SetActive(isStart);
    view.missionDiscover->SetActive(!isStart);
    view.textMissionName->Value(localizer_.GetMissionInfo(missionId).Title);
    TweensOf(view).KillAll(*view.canvasGroup); // the newest one stays for its whole time
    FadeTo(*view.canvasGroup, 1, FadeS);
    FadeTo(*view.canvasGroup, 0, FadeS).Delay(ShownS).OnComplete([this] { View().IsNews = isWaiting_; });
}

void MissionCompleteViewController::Initialize() {
    pressed_ = View().buttonClose->onClick.Add([this] { Close(); });
}

void MissionCompleteViewController::Show(EMissionId missionId) {
    if (!tutorialService_.IsTutorialCompleted()) return;
    View().textMissionName->Value(localizer_.GetMissionInfo(missionId).Title);
    View().quests->Clear();
    for (QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(graphs_.GetMissionById(missionId))) {
        QuestElement& element = View().quests->Create();
        element.textTitle->Value(localizer_.GetQuestInfo(*quest).Title);
        element.SetRewards(quest->rewards);
    }
    waiting_ = timers_.Every(
        1, [this] { Open(); }, TimeIn::Frames);
    Open(); // before anything else is told
}

/// Not while the player looks into the box that he was sent to, or fights.
void MissionCompleteViewController::Open() {
    if (game_.isWindowOpened() || hunters_.AreWithin(TooNearToRead)) return;
    waiting_.End();
    OpenWindow(bus_, "MissionComplete", EWindowLayer::Local);
}

void MissionCompleteViewController::Close() {
    CloseWindow(bus_, EWindowLayer::Local);
    MissionEntity* waiting = MissionExtensions::GetFirstStoppedMission(mission_);
    if (waiting && !MissionExtensions::GetRunningMission(mission_))
        missionAction_.CreateEntity().AddActivateMission(waiting->missionId());
}

// Outside of the unnamed namespace: others open it by its class.
struct MissionCompleteWindow final : WindowBase, IPopUp {
    MissionCompleteWindow() : WindowBase("MissionComplete", {"MissionCompleteViewController"}) {}
};
REGISTER_SERVICE(MissionCompleteWindow)
