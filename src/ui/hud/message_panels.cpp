/*
 * Shows short messages, log lines, damage numbers and speech when signals ask for them. Each
 * controller subscribes in Initialize and passes the content to its view, which runs the tweens.
 * Notifications and log lines wait in lists, and calls in a shared queue take them out one at a
 * time. Notifications and speech also need a turn from the news queue, which may take it away
 * again; a message that was not read, or a speech that cannot be cancelled, is then kept. Damage
 * and info messages skip the lists and replace what is on display.
 */
#include "ui/hud/message_panels.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "engine/time/timers.h"
#include "engine/tween/scene_tweens.h"
#include "model/game.h"
#include "model/screen/news.h"
#include "model/signals/progress.h"
#include "world/tutorial_service.h"

REGISTER_COMPONENT(NotificationView)
REGISTER_COMPONENT(InfoMessageView)
REGISTER_COMPONENT(LogWithShadow)
REGISTER_COMPONENT(DisplayLogView)
REGISTER_COMPONENT(AttackDamageLogView)
REGISTER_COMPONENT(DialogView)
REGISTER_UI(NotificationViewController)
REGISTER_UI(InfoMessageViewController)
REGISTER_UI(DisplayLogViewController)
REGISTER_UI(AttackDamageLogViewController)
REGISTER_UI(DialogViewController)

void NotificationView::ShowMessage(const std::string& message, float seconds) {
    TextMessage->Value(message);
    Sequence showing = SequenceOf(*this);
    showing.Append(FadeTo(*CanvasGroup, 1, DURATION_FADE_S).Ease(Ease::OutBack));
    // The fade-out starts once the fade-in and the given seconds have passed, so the message takes
    // seconds plus two fades in total.
    showing.Insert(DURATION_FADE_S + seconds, FadeTo(*CanvasGroup, 0, DURATION_FADE_S).Ease(Ease::InBack));
}
void NotificationView::Vanish() {
    // The tweens go first, or they would write over the alpha set below.
    TweensOf(*this).KillAll(*CanvasGroup);
    CanvasGroup->Alpha(0);
}
void NotificationViewController::Initialize() {
    View().CanvasGroup->Alpha(0);
    shown_ = bus_.Subscribe<SignalShowNotification>([this](const SignalShowNotification& signal) {
        waiting_.push_back(signal);
        AddToQueue();
    });
}
// Drops what is waiting or unread but leaves a queued call in place; ShowNext copes with finding
// nothing to show.
void NotificationViewController::OnUnloadLocation() {
    std::erase_if(waiting_, [](auto& message) { return message.IsOfLocation; });
    if (unread_ && unread_->IsOfLocation) unread_.reset();
}
void NotificationViewController::AddToQueue() {
    // At most one call waits in the queue, however many messages there are; ShowNext adds the next
    // one.
    if (std::exchange(isQueued_, true)) return;
    queue_.AddToQueueCondition([this] { ShowNext(); }, [this] { return HasTurn(); }, Distance);
}
bool NotificationViewController::CanBeSeen() const { return IsActive() && !(game_ && game_->isWindowOpened()); }
// Has a side effect: the first call asks the news queue for a turn, and hasAsked_ keeps later
// calls from asking again until EndTurn. Without a news queue it is true at once.
bool NotificationViewController::HasTurn() {
    if (!std::exchange(hasAsked_, true) && news_)
        turn_ = news_->Queue(
            ENews::Notice, [] {}, [this] { MakeRoom(); });
    return !news_ || (CanBeSeen() && news_->IsShown(ENews::Notice)); // a window may have opened during the turn
}
void NotificationViewController::ShowNext() {
    constexpr int Reading = 20; // tenths of a second
    // Cleared first, since AddToQueue does nothing while it is set.
    isQueued_ = false;
    if (!HasTurn()) return AddToQueue(); // the turn may have ended since this call joined the queue
    // A message that is still unread is shown again before the next one is taken.
    if (!unread_) {
        if (waiting_.empty()) return EndTurn(); // the player has left the location that the message was about
        unread_ = std::move(waiting_.front());
        waiting_.pop_front();
    }
    if (!waiting_.empty()) AddToQueue();
    View().ShowMessage(unread_->Message, DURATION_SHOW_S);
    read_ = timers_.Every(0.1f, [this, left = Reading]() mutable {
        // Ticks count just while the message can be seen: 20 of them make 2 seconds of reading,
        // and time under a window is not counted. After that the message is read and will not
        // return.
        if (!CanBeSeen() || --left > 0) return;
        unread_.reset();
        read_.End();
    });
    over_ = timers_.After(Distance, [this] { // a message that follows at once replaces this timer
        read_.End();
        ShowUnreadAgain(); // if a window covered the message
        EndTurn();
    });
}
void NotificationViewController::ShowUnreadAgain() {
    if (!unread_) return;
    // Goes to the front, to keep its place before later messages. The exchange empties unread_, so
    // it cannot be put back twice.
    waiting_.push_front(*std::exchange(unread_, {}));
    AddToQueue();
}
// Runs when the news queue takes the turn back. hasAsked_ stays set, so HasTurn waits on without
// asking a second time.
void NotificationViewController::MakeRoom() {
    View().Vanish();
    ShowUnreadAgain();
}
void NotificationViewController::EndTurn() {
    hasAsked_ = false;
    turn_.End();
}

void InfoMessageView::ShowMessage(const std::string& text, std::function<void()> onComplete) {
    // A new message replaces the old one at once; it then stands for 2 seconds and fades for half
    // a second.
    sequence_.Kill();
    MessageText->Value(text);
    CanvasGroup->Alpha(1);
    sequence_ = SequenceOf(*this).Wait(2).Append(FadeTo(*CanvasGroup, 0, 0.5f)).OnComplete(std::move(onComplete));
}
void InfoMessageView::ResetMessage() {
    sequence_.Kill();
    CanvasGroup->Alpha(0);
}
void InfoMessageViewController::Initialize() {
    shown_ = bus_.Subscribe<SignalInfoMessage>(
        [this](const SignalInfoMessage& signal) { View().ShowMessage(signal.Message); });
}

// An inactive line is a free one. If all are in use a new one is created, so the list grows to the
// largest number seen at once.
LogWithShadow& DisplayLogView::FreeLine() {
    for (auto& line : lines_)
        if (!line->GetObject().ActiveSelf()) return *line;
    return *lines_.emplace_back(
        container_->InstantiateTemplate(lineTemplate.name, {.parent = &GetObject()}).Get<LogWithShadow>());
}
void DisplayLogView::ShowMessage(const std::string& message, std::shared_ptr<const Sprite> icon) {
    LogWithShadow& line = FreeLine();
    Transform& place = line.GetTransform();
    line.GetObject().SetActive(true);
    // Must come before the next line, which moves the icon away.
    line.ImageIcon->GetObject().SetActive(icon != nullptr);
    line.ImageIcon->Sprite(std::move(icon));
    line.TextLog->Value(ToUpper(message));
    TweensOf(line).KillAll(*line.CanvasGroup); // a window may have covered the line while it was moving
    line.CanvasGroup->Alpha(1);
    place.LocalPosition(StartPoint->GetTransform().LocalPosition());
    Sequence rising = SequenceOf(line);
    rising.Append(LocalMoveTo(place, EndPoint->GetTransform().LocalPosition(), MoveDurationS));
    // The fade begins after a third of the way and ends together with the movement: over 3 seconds
    // it runs from second 1 to second 3.
    rising.Insert(MoveDurationS / 3, FadeTo(*line.CanvasGroup, 0, MoveDurationS * 2 / 3));
    // Switching the line off gives it back to FreeLine.
    rising.Ease(Ease::InCubic).OnComplete([&line] { line.GetObject().SetActive(false); });
}
void DisplayLogView::OnDisabled() {
    // Frees lines that were still moving when the view was disabled.
    for (auto& line : lines_)
        if (line) line->GetObject().SetActive(false);
}
void DisplayLogViewController::Initialize() {
    shown_ = bus_.Subscribe<SignalDisplayLog>([this](const SignalDisplayLog& signal) {
        Line line{signal.Message, signal.Icon, signal.Count};
        if (AddsUp(events_, line)) return;
        events_.push_back(std::move(line));
        AddToQueue();
    });
}
// Adds the count to a waiting line with the same message: 5 waiting and 3 new become one line with
// 8, under the icon of the first. A line with count 0 is not merged. When this returns true the
// caller adds no queue call, since the waiting line already has one.
bool DisplayLogViewController::AddsUp(std::deque<Line>& waiting, const Line& line) {
    auto same = std::ranges::find(waiting, line.message, &Line::message);
    if (!line.count || same == waiting.end()) return false;
    same->count += line.count;
    return true;
}
void DisplayLogViewController::Display(const std::string& message, bool, std::shared_ptr<const Sprite> icon,
                                       int count) {
    constexpr float untilTheEventIsKnown = 0.2f; // seconds; the line of the event comes first
    Line line{message, std::move(icon), count};
    if (AddsUp(points_, line)) return;
    points_.push_back(std::move(line));
    // The first line of a burst starts the timer and the others just raise the number; when it
    // fires, each line gets its own call.
    if (newPoints_++ == 0)
        soon_ = timers_.After(untilTheEventIsKnown, [this] {
            for (int lines = std::exchange(newPoints_, 0); lines > 0; lines--) AddToQueue();
        });
}
void DisplayLogViewController::AddToQueue() {
    queue_.AddToQueue(
        [this] {
            // A call is not tied to the line that caused it: events go first, even in a call made
            // for points. Every added line must bring exactly one call, or front() would be used
            // on an empty list.
            auto& lines = events_.empty() ? points_ : events_;
            Line line = std::move(lines.front());
            lines.pop_front();
            View().ShowMessage(Format(line.message, line.count), std::move(line.icon));
        },
        DELAY_TIME_S);
}

void AttackDamageLogView::Log(float damage) {
    fading_.Kill();
    LogWithShadow->GetObject().SetActive(true);
    // Damage above 0 shows at least 1, so 0.3 becomes "-1 HP"; 0 or less shows "Armour".
    LogWithShadow->TextLog->Value(damage > 0 ? Format("-{0} HP", std::max(RoundToInt(damage), 1)) : "Armour");
    LogWithShadow->CanvasGroup->Alpha(1);
    fading_ = FadeTo(*LogWithShadow->CanvasGroup, 0, FadeDuration).Delay(DelayBeforeFade);
}
void AttackDamageLogViewController::Initialize() {
    hit_ = bus_.Subscribe<SignalDealDamageEnemy>([this](const SignalDealDamageEnemy& signal) {
        if (!tutorialService_.IsTutorialCompleted()) return;                      // health is explained later
        // The exchange also remembers this enemy for the next hit.
        bool isSame = std::exchange(struck_, signal.EnemyUid) == signal.EnemyUid; // the sum is shown for one enemy
        // Hits of 10 and then 5 on one enemy show 15 while the number is still visible; after it
        // has gone, or on another enemy, the second hit shows 5.
        currentDamage_ = signal.Damage + (View().IsVisible() && isSame ? currentDamage_ : 0);
        View().Log(currentDamage_);
    });
}

// Brings running tweens to their end values, so that the next animation does not start from a
// half-finished state or compete with an old one.
void DialogView::CompleteTweens() {
    TweensOf(*this).CompleteAll(body->GetTransform());
    TweensOf(*this).CompleteAll(*canvasGroup);
}
void DialogView::FadeIn(const std::string& description) {
    CompleteTweens();
    textDescription->Value(description);
    canvasGroup->Alpha(0);
    root->SetActive(true);
    // Starts from the scale that was left behind: after FadeOut the height is 0, so the dialog
    // unfolds.
    ScaleTo(body->GetTransform(), Vector3{1, 1, 1}, FADE_DURATION).Ease(Ease::OutBack);
    FadeTo(*canvasGroup, 1, FADE_DURATION);
}
void DialogView::FadeOut(std::function<void()> complete) {
    CompleteTweens();
    ScaleYTo(body->GetTransform(), 0, FADE_DURATION).Ease(Ease::InBack);
    FadeTo(*canvasGroup, 0, FADE_DURATION).OnComplete([this, complete = std::move(complete)] {
        root->SetActive(false); // before `complete`, which may open it again
        if (complete) complete();
    });
}
void DialogView::Vanish() {
    CompleteTweens();
    root->SetActive(false);
}
void DialogViewController::Initialize() {
    subscriptions_ += bus_.Subscribe<SignalShowDialogPopup>([this](const SignalShowDialogPopup& signal) {
        View().Vanish(); // the new speech may have to wait for its turn
        // TakeBack returns the interrupted speech if it has no CancelAction; it then waits in
        // later_ while the new one goes first. A speech with a CancelAction is cancelled instead.
        if (auto before = TakeBack()) later_.push_back(std::move(*before));
        Say(signal);
    });
    subscriptions_ += View().ButtonComplete->onClick.Add([this] {
        if (!speech_) return; // the speech is already disappearing
        // The turn is held until the fade-out ends. Moving it out of turn_ leaves that free for a
        // speech that starts meanwhile, and the shared pointer lets the callback be copied.
        auto turn = std::make_shared<Subscription>(std::move(turn_));
        View().FadeOut([this, turn, complete = std::exchange(speech_, std::nullopt)->Complete] {
            turn->End(); // before `complete`, which may start more speech
            if (complete) complete();
            // If complete has started another speech, the waiting ones stay until that one is
            // finished.
            if (speech_ || later_.empty()) return;
            SignalShowDialogPopup next = std::move(later_.front());
            later_.pop_front();
            Say(std::move(next));
        });
    });
}
void DialogViewController::Say(SignalShowDialogPopup speech) {
    // Stored before the turn is requested, because the callback below reads the text from speech_.
    speech_ = std::move(speech);
    turn_ = news_.Queue(
        ENews::Speech, [this] { View().FadeIn(speech_->Description); },
        [this] {
            View().Vanish();
            // A speech without a CancelAction stays in speech_ and is not lost with the turn.
            if (speech_ && speech_->CancelAction) TakeBack();
        });
}
// Gives up the turn and empties speech_ before CancelAction runs, so that a speech started from
// there is not wiped out. Returns the speech if it may be shown later, or nothing if there was
// none or it has been cancelled.
std::optional<SignalShowDialogPopup> DialogViewController::TakeBack() {
    turn_.End();
    auto speech = std::exchange(speech_, std::nullopt);
    if (!speech || !speech->CancelAction) return speech;
    speech->CancelAction();
    return std::nullopt;
}
/// Drops all speech. A mission that continues in the next location shows its speech again.
void DialogViewController::OnUnloadLocation() {
    View().Vanish();
    // Needs no cancelling: a speech gets into later_ just if it has no CancelAction.
    later_.clear();
    TakeBack();
}
