// What the player is told of quests while he plays: which one runs, what somebody says, hints, and what he has earned.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/window.h"
#include "missions/mission_localizer.h"
#include "model/events/quest.h"
#include "model/screen/progress_windows.h"
#include "places/location_service.h"
#include "ui/missions/quest_elements.h"

class ILocationSettingsBase;
class ILocationViewHolder;
class ILocomotiveService;
class IMissionGraphBase;
class IMissionService;
class INews;
class ITutorialService;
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
    Ref<Image> checkBox; // the tick of what is done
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

/// The quest that runs, and what is to be done next. Whoever has none is told where to find one.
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
    /// A step may lead elsewhere, or be reached now.
    void OnLoadLocation() override { Update(); }
    void OnProgress(QuestEntity&, const QuestProgress&) override { Update(); }

protected:
    void OnShow() override;

private:
    struct Task {
        std::string words;
        std::optional<ELocationType> elsewhere; // where it sends the player
        bool isDone = false;                    // and only words are to come before the next one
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
    bool isNextWaiting_ = false; // the title of a new quest, while there is other news
    bool isTicking_ = false;     // the one that is done
    Uid shown_, wayMarker_;
    int idleS_ = 0; // for so long there has been no task
    Task way_;      // to the next mission, as it stands there
    Subscription progress_, telling_, noticed_, guide_;
    Subscriptions subscriptions_;
};

// --- somebody speaks ---

class QuestMonologueView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<SceneObject> background;
    Ref<Text> textDescription;
    Ref<Button> buttonContinue;
    bool IsShown() const { return canvasGroup->Alpha() > 0; }
    void Say(const std::string& description, bool withBackground);
    void FallSilent();
    DERIVED_FIELDS(QuestMonologueView, UiView, (canvasGroup, Near()), (background, Required()),
                   (textDescription, Part()), (buttonContinue, Part(), UiSound()))

protected:
    void OnLinked() override;

private:
    void Reacts(bool reacts);
};

// --- a hint ---

class QuestTooltipView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<Text> textDescription;
    Ref<Image> imageIcon;
    void Hint(const std::string& description, float showTime, float deltaCoorY, std::shared_ptr<const Sprite> sprite);
    void HideDescription();
    /// While a window is read.
    void StepAside(bool aside);
    DERIVED_FIELDS(QuestTooltipView, UiView, (canvasGroup, Near()), (textDescription, Part()), (imageIcon, Part()))

protected:
    void OnLinked() override;

private:
    void Arrange();

    Vector3 place_; // its usual one
    float up_ = 0;  // from there
    bool isAside_ = false;
};

// --- what a quest has paid ---

class QuestRewardsView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Ref<QuestElement> quest;
    DERIVED_FIELDS(QuestRewardsView, UiView, (canvasGroup, Near()), (quest, Part()))

protected:
    void OnLinked() override { canvasGroup->Alpha(0); }
};
