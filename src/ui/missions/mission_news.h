// Whole missions: a banner when one is discovered or begins, a window when one is done.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/window.h"
#include "model/screen/progress_windows.h"
#include "ui/missions/quest_elements.h"

class IMissionGraphBase;
class IMissionLocalizer;
class INews;
class ITutorialService;
class SignalBus;

class MissionView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<SceneObject> missionDiscover, missionStart;
    Ref<Text> textMissionName;
    DERIVED_FIELDS(MissionView, UiView, (canvasGroup, Near()), (missionDiscover, Required()),
                   (missionStart, Required()), (textMissionName, Part()))

protected:
    void OnLinked() override { canvasGroup->Alpha(0); }
};

/// Says nothing while another window covers the HUD.
class MissionViewController final : public Extends<UiController<MissionView>, IMissionViewController> {
public:
    void Discover(EMissionId missionId) override { Announce(missionId, false); }
    void Start(EMissionId missionId) override { Announce(missionId, true); }

private:
    void Announce(EMissionId missionId, bool isStart);
    void BreakOff();
    void Show(EMissionId missionId, bool isStart);

    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    INews& news_ = Need();
    Subscription telling_, shown_;
};

class MissionCompleteView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Text> textMissionName, textEnding;
    Ref<CollectionQuest> quests;
    Ref<Button> buttonClose;
    DERIVED_FIELDS(MissionCompleteView, UiView, (textMissionName, Part()), (textEnding, Part()), (quests, Part()),
                   (buttonClose, Part(), UiSound()))
};

/// What all its quests have paid.
class MissionCompleteViewController final
    : public Extends<UiController<MissionCompleteView>, IMissionCompleteViewController, IInitializable> {
public:
    void Initialize() override;
    void Show(EMissionId missionId) override;

private:
    void Open(EMissionId missionId);

    SignalBus& bus_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMissionLocalizer& localizer_ = Need();
    IMissionGraphBase& graphs_ = Need();
    INews& news_ = Need();
    Subscriptions subscriptions_;
    Subscription telling_, shown_;
};
