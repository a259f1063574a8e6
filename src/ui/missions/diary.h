// The diary: all story missions and side missions, and the player's progress.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/canvas/layout.h"
#include "engine/interface.h"
#include "engine/tween/tween.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "missions/mission_localizer.h"
#include "missions/mission_service.h"
#include "ui/missions/quest_elements.h"

struct ILocationSettingsBase;
struct IMissionGraphBase;
class MissionActionContext;
class QuestContext;
class SignalBus;

ENUM(EMissionViewType, Available, Completed, Undiscovered)

// --- a mission in the list ---

/// The running mission is larger than the others.
class MissionElement final : public UiView, public ILayoutContent {
public:
    Ref<Text> textTitle;
    Ref<Button> button;
    Ref<Image> pointerImage; // shown while the mission is selected
    Ref<SceneObject> locker;
    Color regularAvailableColor, runningAvailableColor, completedColor, undiscoveredColor;
    float defaultHeight = 96, runningHeight = 128, defaultFontSize = 34, runningFontSize = 42;
    float animationDuration = 0.3f;

    EMissionId MissionId{};
    EMissionViewType MissionViewType{};

    bool IsSelected() const { return pointerImage->Enabled(); }
    void SetSelected(bool selected) { pointerImage->Enabled(selected); }
    /// Sets the type without an animation.
    void SetMissionViewType(EMissionViewType type);
    /// Animates the change, except for the first one after `SetMissionViewType`.
    void SetRunningStatus(bool running);

    float ContentLength(int axis) const override { return axis ? height_ : 0; }
    DERIVED_FIELDS(MissionElement, UiView, (textTitle, Part()), (button, Part()), (pointerImage, Required()),
                   (locker, Required()), regularAvailableColor, runningAvailableColor, completedColor,
                   undiscoveredColor, defaultHeight, runningHeight, defaultFontSize, runningFontSize, animationDuration)

protected:
    void OnLinked() override { SetSelected(false); }

private:
    enum class State { None, Running, Default };
    void Height(float height);
    void Play(State state);

    State state_ = State::None;
    float height_ = 0;
    Tween animation_;
};

class CollectionMission final : public UiListCollection<MissionElement> {};

// --- a page: story missions or side missions ---

class AMissionDiaryView : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<SceneObject> root, content, lockedHint;
    Ref<CollectionMission> missions;
    Ref<Text> textDescription, textSetAside; // `textSetAside` says which mission is set aside for the chosen one
    Ref<CollectionQuest> quests;
    Ref<Button> buttonActivateMission, buttonStopMission;

    /// These two functions return null if there is no such mission.
    MissionElement* GetMissionById(EMissionId missionId) const;
    MissionElement* GetSelectedMission() const;
    DERIVED_FIELDS(AMissionDiaryView, UiView, (root, Required()), (content, Required()), (lockedHint, Required()),
                   (missions, Near()), (textDescription, Required()), (textSetAside, Required()), (quests, Near()),
                   (buttonActivateMission, Required(), UiSound()), (buttonStopMission, Required(), UiSound()))
};
class StoryDiaryView final : public AMissionDiaryView {};
class SideDiaryView final : public AMissionDiaryView {};

struct IMissionDiaryViewController : Interface {
    virtual void Open() = 0;
    virtual void Hide() = 0;
};
class IStoryDiaryViewController : public IMissionDiaryViewController {};
class ISideDiaryViewController : public IMissionDiaryViewController {};

class AMissionDiaryViewController : public Extends<UiController<AMissionDiaryView>, IUiInitializable> {
public:
    void InitializeUi() override;

protected:
    virtual EMissionType MissionType() const = 0;
    void OpenPage();
    void HidePage();

private:
    EMissionViewType LookOf(EMissionId missionId) const;
    /// Names the location that the player must go to so that the story continues. Empty for other missions.
    std::string WayTo(EMissionId missionId) const;
    void Fill(MissionElement& element, EMissionId missionId, EMissionViewType type, bool running);
    void Select(EMissionId missionId);
    void ShowButtons(const MissionElement& selected);
    void ShowQuestsSoFar(EMissionId missionId);
    void ShowAllQuests(EMissionId missionId);
    void AddQuest(const QuestInfoNode& quest, bool completed);
    /// Called when a mission begins, is stopped or is completed.
    void OnChanged(EMissionId missionId);

    QuestContext& quest_ = Need();
    MissionActionContext& missionAction_ = Need();
    IMissionService& missions_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IMissionLocalizer& localizer_ = Need();
    ILocationSettingsBase& locations_ = Need();
    IQuestNodeResolver& resolver_ = Need();
    SignalBus& bus_ = Need();
    IVzAudio& audio_ = Need();
    Subscriptions subscriptions_, chosen_;
};

// --- switching between pages ---

class DiaryNavigationButton final : public Component {
public:
    Ref<Button> button;
    Ref<SceneObject> line; // underlines the page that is open
    DERIVED_FIELDS(DiaryNavigationButton, Component, (button, Near()), (line, Required()))
};
class DiaryNavigationView final : public UiView {
public:
    Ref<DiaryNavigationButton> storyButton, sideButton;
    DERIVED_FIELDS(DiaryNavigationView, UiView, (storyButton, Required()), (sideButton, Required()))
};
