// Quests on the HUD: the running quest, speech, hints and rewards.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/window.h"
#include "missions/mission_localizer.h"
#include "model/events/quest.h"
#include "model/screen/progress_windows.h"
#include "places/location_service.h"
#include "ui/missions/quest_elements.h"

struct ILocationSettingsBase;
class ILocationViewHolder;
struct ILocomotiveService;
struct IMissionGraphBase;
struct IMissionService;
struct INews;
struct ITutorialService;
class Input;
class MissingThings;
class QuestContext;
class SignalBus;
class Timers;

// --- the banner of the running quest ---

class QuestView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<SceneObject> root;
    Ref<CanvasGroup> canvasGroup;
    Ref<Text> descriptionText;
    Ref<Image> checkBox; // the tick of a completed quest
    Ref<Button> buttonOpenDiary;

    void Say(const std::string& description, bool isDone = false);
    void FadeIn(const std::string& description, bool isDone = false);
    void FadeOut();
    void Tick(std::function<void()> ticked);
    DERIVED_FIELDS(QuestView, UiView, (root, Required()), (canvasGroup, Near()), (descriptionText, Part()),
                   (checkBox, Part()), (buttonOpenDiary, Part(), UiSound()))

protected:
    void OnLinked() override;
};

/// Shows the running quest and its next task. Without a quest, it shows where to find one.
class QuestViewController final
    : public Extends<UiController<QuestView>, IQuestViewController, IInitializable, IOnLoadLocationHandler>,
      public Object,
      public IProgressListener {
public:
    void Initialize() override;
    void Show(QuestEntity& quest) override;
    void Hide(QuestEntity& quest) override;
    void Complete() override;
    std::optional<ELocationType> Goal() const override;
    void OnLoadLocation() override;
    void OnProgress(QuestEntity&, const QuestProgress&) override { Update(); }

protected:
    void OnShow() override;

private:
    struct Task {
        std::string text;
        std::optional<ELocationType> elsewhere; // the location to travel to
        bool isDone = false;                    // only speech is left before the next quest
    };
    void Update();
    Task GoTo(ELocationType place) const;
    Task Describe(const QuestEntity& quest) const;
    void ForgetNext();
    void ShowNext();
    void GuideToMission();
    Task WayToMission() const;
    void MarkTrain();

    QuestContext& quest_ = Need();
    SignalBus& bus_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IMissionLocalizer& localizer_ = Need();
    IQuestNodeResolver& resolver_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSettingsBase& locations_ = Need();
    INews& news_ = Need();
    Timers& timers_ = Need();
    Input& input_ = Need();
    IMissionService& missions_ = Need();
    ILocomotiveService& locomotive_ = Need();
    GameContext& game_ = Need();
    Container& container_ = Need();
    MissingThings& things_ = Need();
    bool isNextWaiting_ = false; // a new quest's title waits for other news to end
    bool isTicking_ = false;     // the completed quest gets its tick
    Uid shown_, wayMarker_;
    int idleS_ = 0; // seconds without a task
    Task way_;      // the way to the next mission, as it is shown
    Subscription progress_, turn_, noticed_, guide_;
    Subscriptions subscriptions_;
};

// --- speech ---

class QuestMonologueView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<SceneObject> background;
    Ref<Text> textDescription;
    Ref<Button> buttonContinue;
    bool IsShown() const { return canvasGroup->Alpha() > 0; }
    /// False until the last text has replaced the one before.
    bool CanBeRead() const { return IsShown() && !isReplaced_; }
    void Say(const std::string& description, bool withBackground);
    void FallSilent();
    DERIVED_FIELDS(QuestMonologueView, UiView, (canvasGroup, Near()), (background, Required()),
                   (textDescription, Part()), (buttonContinue, Part(), UiSound()))

protected:
    void OnLinked() override;

private:
    void Reacts(bool reacts);

    bool isReplaced_ = false; // the text on the screen
};

// --- a hint ---

class QuestTooltipView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<Text> textDescription;
    Ref<Image> imageIcon;
    void Hint(const std::string& description, float showTime, float deltaCoorY, std::shared_ptr<const Sprite> sprite);
    void HideDescription();
    /// Makes room for an open window.
    void StepAside(bool aside);
    DERIVED_FIELDS(QuestTooltipView, UiView, (canvasGroup, Near()), (textDescription, Part()), (imageIcon, Part()))

protected:
    void OnLinked() override;

private:
    void Arrange();

    Vector3 place_; // the usual place
    float up_ = 0;  // distance above the usual place
    bool isAside_ = false;
};

// --- rewards ---

class QuestRewardsView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<QuestElement> quest;
    DERIVED_FIELDS(QuestRewardsView, UiView, (canvasGroup, Near()), (quest, Part()))

protected:
    void OnLinked() override { canvasGroup->Alpha(0); }
};
