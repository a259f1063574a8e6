/*
 * Announces missions through the queue in `INews`: a banner that fades by itself when a mission is
 * discovered or begins, and a window with the quests and their rewards when one is completed. Both
 * controllers queue a callback and hold the returned turn as a `Subscription` for as long as their
 * news is on the screen. The banner ends its turn when its fade-out completes, the window when the
 * bus reports that it has closed. Until the tutorial is completed, neither queues anything.
 */
#include "ui/missions/mission_news.h"

#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/window.h"
#include "missions/mission_graph.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/screen/news.h"
#include "model/screen/progress_windows.h"
#include "world/tutorial_service.h"

// Declared early because `Open` names the class as a template argument before its definition at
// the end.
struct MissionCompleteWindow;

REGISTER_COMPONENT(MissionView)
REGISTER_COMPONENT(MissionCompleteView)

namespace {

/// Shows nothing while another window covers the HUD.
class MissionViewController final : public Extends<UiController<MissionView>, IMissionViewController> {
public:
    void Discover(EMissionId missionId) override { Announce(missionId, false); }
    void Start(EMissionId missionId) override { Announce(missionId, true); }

private:
    void Announce(EMissionId missionId, bool isStart) {
        // Comes before the checks below, so that a start clears the old banner even if its own
        // name will not be shown.
        if (isStart) BreakOff(); // hides the name of the previous mission
        // Checked when the news arrives, not when its turn comes: what is refused here is dropped,
        // not kept for later.
        if (!View().IsShow() || !tutorialService_.IsTutorialCompleted()) return;
        turn_ = news_.Queue(ENews::Mission, [this, missionId, isStart] { Show(missionId, isStart); });
    }
    void BreakOff() {
        turn_.End();
        shown_.End();
        // The tweens go first, as a running fade would overwrite the alpha set below.
        TweensOf(View()).KillAll(*View().canvasGroup);
        View().canvasGroup->Alpha(0);
    }
    void Show(EMissionId missionId, bool isStart) {
        constexpr float FadeS = 0.4f, ShownS = 4;
        // Moves the turn out of `turn_`, so that another banner can wait there while this one is
        // visible.
        shown_ = std::move(turn_);
        MissionView& view = View();
        view.missionStart->SetActive(isStart);
        view.missionDiscover->SetActive(!isStart);
        view.textMissionName->Value(localizer_.GetMissionInfo(missionId).Title);
        TweensOf(view).KillAll(*view.canvasGroup); // so that the newest banner is shown for its full time
        FadeTo(*view.canvasGroup, 1, FadeS);
        // Both fades are created now and the delay counts from here: the banner is fully visible
        // from 0.4 s to 4 s and gone at 4.4 s.
        FadeTo(*view.canvasGroup, 0, FadeS).Delay(ShownS).OnComplete([this] { shown_.End(); });
    }

    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    INews& news_ = Need();
    Subscription turn_, shown_;
};
REGISTER_UI(MissionViewController)

constexpr std::string_view CompleteWindow = "MissionComplete";

/// Shows the rewards of all quests of the mission.
class MissionCompleteViewController final
    : public Extends<UiController<MissionCompleteView>, IMissionCompleteViewController, IInitializable> {
public:
    void Initialize() override {
        // Only asks for the window to close. The turn ends in the handler below, whoever asked.
        subscriptions_ += View().buttonClose->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
        subscriptions_ += bus_.Subscribe<SignalCloseWindow>(
            [this](const SignalCloseWindow& closed) {
                // Other windows use this layer too, hence the name. `pop_front` on an empty deque
                // would be undefined behaviour.
                if (closed.Window->Name() == CompleteWindow && !turns_.empty())
                    turns_.pop_front(); // ends the turn of this news, even if a death has closed the window
            },
            EWindowLayer::Local);
    }
    void Show(EMissionId missionId) override {
        if (tutorialService_.IsTutorialCompleted())
            turns_.push_back(news_.Queue(ENews::MissionDone, [this, missionId] { Open(missionId); }));
    }

private:
    void Open(EMissionId missionId) {
        MissionInfo mission = localizer_.GetMissionInfo(missionId);
        View().textMissionName->Value(mission.Title);
        View().textEnding->Value(mission.Ending.empty() ? "MISSION COMPLETED" : mission.Ending);
        // The same view serves each mission, so the previous mission's lines must go first.
        View().quests->Clear();
        for (QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(graphs_.GetMissionById(missionId))) {
            QuestElement& element = View().quests->Create();
            element.textTitle->Value(localizer_.GetQuestInfo(*quest).Title);
            element.SetRewards(quest->rewards);
        }
        OpenWindow<MissionCompleteWindow>(bus_, EWindowLayer::Local);
    }

    SignalBus& bus_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    IMissionGraphBase& graphs_ = Need();
    INews& news_ = Need();
    Subscriptions subscriptions_;
    std::deque<Subscription> turns_; // the first one is shown
};
REGISTER_UI(MissionCompleteViewController)

} // namespace

// Outside the unnamed namespace, because other files open this window by its class.
struct MissionCompleteWindow final : WindowBase, IPopUp {
    // The close handler recognises the window by this same constant.
    MissionCompleteWindow() : WindowBase(CompleteWindow, {"MissionCompleteViewController"}) {}
};
REGISTER_UI(MissionCompleteWindow)
