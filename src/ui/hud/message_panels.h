// Messages that appear while the player plays. Each kind has its own pace.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/tween.h"
#include "engine/windows/window.h"
#include "model/screen/hud_panels.h"
#include "model/signals/prompts.h"
#include "places/location_service.h"
#include "ui/hud/queue_helper.h"

class GameContext;
struct INews;
struct ITutorialService;
class Timers;

/// A banner at the top. One is shown at a time, when the player has time to read it.
class NotificationView final : public UiView {
public:
    static constexpr float DURATION_FADE_S = 0.7f;
    Ref<Text> TextMessage;
    Ref<::CanvasGroup> CanvasGroup;
    void ShowMessage(const std::string& message, float seconds);
    /// Hides the message at once, without a fade.
    void Vanish();
    DERIVED_FIELDS(NotificationView, UiView, (TextMessage, Part()), (CanvasGroup, Near()))
};
class NotificationViewController final
    : public Extends<UiController<NotificationView>, IInitializable, IDisposable, IOnUnloadLocationHandler> {
public:
    void Initialize() override;
    void Dispose() override { queue_.Reset(); }
    void OnUnloadLocation() override;

private:
    static constexpr float DURATION_SHOW_S = 3;
    /// Seconds between two messages. The next one starts when the last has almost faded.
    static constexpr float Distance = NotificationView::DURATION_FADE_S * 2.5f + DURATION_SHOW_S;

    /// Lets `ShowNext` run when it is the turn of the next message.
    void AddToQueue();
    bool CanBeSeen() const;
    /// Whether a message can be shown now. Asks for a turn if this has not been done yet.
    bool HasTurn();
    void ShowNext();
    /// Makes the current message the next one, if it was not visible for long enough.
    void ShowUnreadAgain();
    /// Hides the banner.
    void MakeRoom();
    void EndTurn();

    SignalBus& bus_ = Need();
    INews* news_ = Need();       // null while a developer tries out this panel alone
    GameContext* game_ = Need(); // null in the same case
    IQueueHelper& queue_ = Need();
    Timers& timers_ = Need();
    bool hasAsked_ = false, isQueued_ = false;
    std::deque<SignalShowNotification> waiting_;
    std::optional<SignalShowNotification> unread_; // the current message, until it was visible for two seconds
    Subscription shown_, turn_, read_, over_;
};

/// A short warning in the middle. It appears at once.
class InfoMessageView final : public UiView {
public:
    Ref<::CanvasGroup> CanvasGroup;
    Ref<Text> MessageText;
    bool IsPlaying() const { return sequence_.IsRunning(); }
    void ShowMessage(const std::string& text, std::function<void()> onComplete = nullptr);
    void ResetMessage();
    DERIVED_FIELDS(InfoMessageView, UiView, (CanvasGroup, Near()), (MessageText, Part()))

protected:
    void OnLinked() override { ResetMessage(); }

private:
    Tween sequence_;
};
class InfoMessageViewController final : public Extends<UiController<InfoMessageView>, IInitializable> {
public:
    void Initialize() override;

protected:
    void OnHide() override { View().ResetMessage(); }

private:
    SignalBus& bus_ = Need();
    Subscription shown_;
};

/// One line of the log.
class LogWithShadow final : public Component {
public:
    Ref<Image> ImageShadow, ImageIcon;
    Ref<Text> TextLog;
    Ref<::CanvasGroup> CanvasGroup;
    DERIVED_FIELDS(LogWithShadow, Component, (ImageShadow, Part()), (ImageIcon, Part()), (TextLog, Part()),
                   (CanvasGroup, Near()))
};
/// Lines that rise and fade.
class DisplayLogView final : public UiView {
public:
    static constexpr float MoveDurationS = 2.5f;
    Template lineTemplate;
    Ref<::RectTransform> StartPoint, EndPoint;
    void ShowMessage(const std::string& message, std::shared_ptr<const Sprite> icon);
    DERIVED_FIELDS(DisplayLogView, UiView, lineTemplate, (StartPoint, Required()), (EndPoint, Required()))

protected:
    void OnDisabled() override;

private:
    LogWithShadow& FreeLine();
    Needed<Container> container_{this};
    std::vector<Ref<LogWithShadow>> lines_;
};
/// Shows each event before the points for it: "+2 wood", then "+5 experience". The points arrive by `Display`.
class DisplayLogViewController final
    : public Extends<UiController<DisplayLogView>, IDisplayLogViewController, IInitializable, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override { queue_.Reset(); }
    /// `displayShadow` has no effect at present.
    void Display(const std::string& message, bool displayShadow, std::shared_ptr<const Sprite> icon,
                 int count) override;

private:
    static constexpr float DELAY_TIME_S = 1.7f;
    struct Line {
        std::string message;
        std::shared_ptr<const Sprite> icon;
        int count;
    };
    void AddToQueue();
    /// Adds the count to a waiting line with the same message, so that no line appears long after its event. Returns
    /// false if there is no such line.
    static bool AddsUp(std::deque<Line>& waiting, const Line& line);

    SignalBus& bus_ = Need();
    IQueueHelper& queue_ = Need();
    Timers& timers_ = Need();
    std::deque<Line> events_, points_;
    int newPoints_ = 0; // lines in `points_` that are not in the queue yet
    Subscription shown_, soon_;
};

/// The damage that the player deals. Blows in quick succession are added up.
class AttackDamageLogView final : public UiView {
public:
    Ref<::LogWithShadow> LogWithShadow;
    bool IsVisible() const { return fading_.IsRunning(); }
    void Log(float damage);
    DERIVED_FIELDS(AttackDamageLogView, UiView, (LogWithShadow, Near()))

protected:
    void OnLinked() override { LogWithShadow->GetObject().SetActive(false); }

private:
    static constexpr float DelayBeforeFade = 0.8f, FadeDuration = 1.7f;
    Tween fading_;
};
class AttackDamageLogViewController final : public Extends<UiController<AttackDamageLogView>, IInitializable> {
public:
    void Initialize() override;

private:
    ITutorialService& tutorialService_ = Need();
    SignalBus& bus_ = Need();
    float currentDamage_ = 0;
    Uid struck_;
    Subscription hit_;
};

/// The speech of a character. The player taps a button to confirm.
class DialogView final : public UiView {
public:
    Ref<::CanvasGroup> canvasGroup;
    Ref<SceneObject> root, body;
    Ref<Text> textDescription;
    Ref<Button> ButtonComplete;
    bool IsShown() const { return root->ActiveSelf(); }
    void FadeIn(const std::string& description);
    void FadeOut(std::function<void()> complete);
    /// Hides the view at once, without a fade.
    void Vanish();
    DERIVED_FIELDS(DialogView, UiView, (canvasGroup, Near()), (root, Required()), (body, Required()),
                   (textDescription, Part()), (ButtonComplete, Part()))

protected:
    void OnLinked() override { root->SetActive(false); }

private:
    static constexpr float FADE_DURATION = 0.3f;
    void CompleteTweens();
};
/// New speech replaces the current speech at once. All speech is dropped when the location is unloaded.
class DialogViewController final : public Extends<UiController<DialogView>, IInitializable, IOnUnloadLocationHandler> {
public:
    void Initialize() override;
    void OnUnloadLocation() override;

private:
    void Say(SignalShowDialogPopup speech);
    /// Ends the current speech. Returns it if it must be shown again.
    std::optional<SignalShowDialogPopup> TakeBack();

    SignalBus& bus_ = Need();
    INews& news_ = Need();
    std::optional<SignalShowDialogPopup> speech_; // the current speech, or the next one
    std::deque<SignalShowDialogPopup> later_;     // replaced speech, which is shown again later
    Subscriptions subscriptions_;
    Subscription turn_;
};
