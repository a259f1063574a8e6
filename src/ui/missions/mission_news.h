// Whole missions: a banner when one is discovered or begins, a window when one is done.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/window.h"
#include "model/screen/progress_windows.h"
#include "places/location_service.h"
#include "ui/missions/quest_elements.h"
#include "world/hunters.h"

class IAppReviewService;
class IMissionGraphBase;
class IMissionLocalizer;
class ITutorialService;
class MissionActionContext;
class MissionContext;
class QuestRewardsView;
class SignalBus;
class Timers;

class MissionView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<SceneObject> missionDiscover, missionStart;
    Ref<Text> textMissionName;
    bool IsNews = false; // waits to be shown, or is
    DERIVED_FIELDS(MissionView, UiView, (canvasGroup, Near()), (missionDiscover, Required()),
                   (missionStart, Required()), (textMissionName, Part()))

protected:
    void OnLinked() override { canvasGroup->Alpha(0); }
};

/// Says nothing while another window covers the HUD, and waits for what a quest has paid. A mission that goes on in
/// another place is no news.
class MissionViewController final
    : public Extends<UiController<MissionView>, IMissionViewController, IOnLoadLocationHandler> {
public:
    void OnLoadLocation() override;
    void Discover(EMissionId missionId) override { Announce(missionId, false); }
    void Start(EMissionId missionId) override;

private:
    void Announce(EMissionId missionId, bool isStart);
    void Show(EMissionId missionId, bool isStart);

    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    QuestRewardsView& rewards_ = Need();
    IAppReviewService* review_ = Need();
    MissionContext& mission_ = Need();
    Timers& timers_ = Need();
    std::optional<EMissionId> goesOn_; // begins anew in another place
    bool isWaiting_ = false;           // while the title before it may still be seen
    Subscription waiting_;
};

class MissionCompleteView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Text> textMissionName;
    Ref<CollectionQuest> quests;
    Ref<Button> buttonClose;
    DERIVED_FIELDS(MissionCompleteView, UiView, (textMissionName, Part()), (quests, Part()),
                   (buttonClose, Part(), UiSound()))
};

/// What all its quests have paid. Who closes it goes on with the mission that had to wait.
class MissionCompleteViewController final
    : public Extends<UiController<MissionCompleteView>, IMissionCompleteViewController, IInitializable> {
public:
    void Initialize() override;
    void Show(EMissionId missionId) override;

private:
    void Open();
    void Close();

    SignalBus& bus_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    IMissionGraphBase& graphs_ = Need();
    MissionContext& mission_ = Need();
    MissionActionContext& missionAction_ = Need();
    GameContext& game_ = Need();
    Hunters hunters_;
    Timers& timers_ = Need();
    Subscription pressed_, waiting_;
};
