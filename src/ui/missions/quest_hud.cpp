/*
 * Shows the player's quests over the running game: a banner with the current task, speech, a hint
 * and a window with rewards. Banner titles, speech and rewards wait for their turn in `INews`,
 * while a hint appears at once. For the banner, `Show` queues a title, `ShowNext` displays it,
 * `Update` refreshes it from `Describe` and `Complete` ticks it off. While no quest runs, the same
 * banner shows the way to a mission, which is kept in `way_`. The flags `isNextWaiting_` and
 * `isTicking_` stop `Update` from replacing a text in between.
 */
#include "ui/missions/quest_hud.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/input/input.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/ui_initializable.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_service.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/marker_info.h"
#include "model/components/quest_types.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/quest.h"
#include "model/screen/news.h"
#include "model/signals/missions.h"
#include "train/locomotive_service.h"
#include "ui/hud/stick.h"
#include "ui/items/missing_things.h"
#include "ui/tutorial/tutorial_windows.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/tutorial_service.h"

struct DiaryWindow;
// Defined at the end of the file, after the controller that opens it.
struct QuestRewardsWindow;

REGISTER_COMPONENT(QuestView)
REGISTER_COMPONENT(QuestMonologueView)
REGISTER_COMPONENT(QuestTooltipView)
REGISTER_COMPONENT(QuestRewardsView)
REGISTER_UI(QuestViewController)

// --- the banner of the running quest ---

static constexpr float BannerFadeS = 0.3f;

void QuestView::OnLinked() {
    canvasGroup->Alpha(0);
    // Switched off as well as transparent, because `MarkTrain` reads this state to learn whether
    // the banner is up.
    root->SetActive(false);
}

// Changes the content in place without an animation, so it can be repeated every second.
void QuestView::Say(const std::string& description, bool isDone) {
    descriptionText->Value(description);
    checkBox->GetObject().SetActive(isDone);
}

void QuestView::FadeIn(const std::string& description, bool isDone) {
    // Running tweens are finished before anything is set. Otherwise an earlier fade-out could
    // switch `root` off after the new title has appeared.
    TweensOf(*this).CompleteAll(*canvasGroup);
    TweensOf(*this).CompleteAll(root->GetTransform());
    Say(description, isDone);
    canvasGroup->Alpha(0);
    // Only the height starts at 0, so the banner unfolds vertically.
    root->GetTransform().LocalScale({1, 0, 1});
    root->SetActive(true);
    ScaleTo(root->GetTransform(), Vector3::One(), BannerFadeS).Ease(Ease::OutBack);
    FadeTo(*canvasGroup, 1, BannerFadeS);
}

void QuestView::FadeOut() {
    TweensOf(*this).CompleteAll(*canvasGroup);
    ScaleYTo(root->GetTransform(), 0, BannerFadeS).Ease(Ease::InBack);
    // `root` stays active until the fade ends, so the banner still counts as shown for another 0.3
    // s.
    FadeTo(*canvasGroup, 0, BannerFadeS).OnComplete([this] { root->SetActive(false); });
}

void QuestView::Tick(std::function<void()> ticked) {
    Transform& tick = checkBox->GetTransform();
    checkBox->GetObject().SetActive(true);
    tick.LocalScale(Vector3::One() * 0.2f);
    // The tick grows from 0.2 to 2 and shrinks to 1 within 0.5 s, then rests for 1 s. `ticked` is
    // therefore called after about 1.5 s.
    SequenceOf(*this)
        .Append(ScaleTo(tick, Vector3::One() * 2, 0.25f))
        .Append(ScaleTo(tick, Vector3::One(), 0.25f))
        .Wait(1)
        .OnComplete(std::move(ticked));
}

void QuestViewController::Initialize() {
    subscriptions_ += View().buttonOpenDiary->onClick.Add([this] {
        if (!Lies(*game_.playerEntity())) OpenWindow<DiaryWindow>(bus_, EWindowLayer::Local);
    });
    subscriptions_ += bus_.Subscribe<SignalQuestStepComplete>([this](const SignalQuestStepComplete&) { Update(); });
}

/// Never called in the wave mode, which has no quests.
void QuestViewController::OnShow() {
    guide_ = timers_.Every(1, [this] {
        Update(); // the task changes when the train sets off
        // Must come before `MarkTrain`, which reads `way_` and the banner's state and can then
        // place its marker in the same second.
        GuideToMission();
        MarkTrain();
    });
}

void QuestViewController::Show(QuestEntity& quest) {
    if (!tutorialService_.IsTutorialCompleted()) return;
    progress_ = quest.Listen(*this);
    // Keeps the uid, not the entity: the quest may be gone when its turn comes, and the lookup
    // then gives null.
    shown_ = quest.uid();
    // Also clears `isNextWaiting_`, so it has to run before the flag is set below.
    ForgetNext();
    way_ = {}; // the quest may end before its title has replaced the way
    isNextWaiting_ = true;
    turn_ = news_.Queue(ENews::Task, [this] { ShowNext(); });
}

void QuestViewController::Hide(QuestEntity& quest) {
    if (!tutorialService_.IsTutorialCompleted()) return;
    QuestEntity* running = QuestExtensions::GetFirstRunningQuest(quest_);
    // If another quest already runs, the banner belongs to it and stays.
    if (running && running != &quest) return;
    ForgetNext();
    View().FadeOut();
}

void QuestViewController::Complete() {
    if (!tutorialService_.IsTutorialCompleted()) return;
    // A title still waiting would clear `isTicking_` in `ShowNext` and replace the text during the
    // tick.
    ForgetNext();
    isTicking_ = true;
    if (QuestEntity* done = quest_.GetEntityWithUid(shown_))
        View().descriptionText->Value(Describe(*done).text); // the final count, such as 6/6
    View().Tick([this] {
        // If `ShowNext` ran during the tick, the flag is already false and the banner shows the
        // next title, which must not fade out.
        if (std::exchange(isTicking_, false)) View().FadeOut();
    });
}

/// Cancels a title that is waiting or has just appeared.
void QuestViewController::ForgetNext() {
    isNextWaiting_ = false;
    noticed_.End();
    turn_.End();
}

void QuestViewController::ShowNext() {
    constexpr float noticedS = 1.2f;
    // Lets `Update` change the text again, and tells a tick that is still playing not to hide the
    // banner.
    isNextWaiting_ = isTicking_ = false;
    if (QuestEntity* next = quest_.GetEntityWithUid(shown_)) {
        Task task = Describe(*next);
        View().FadeIn(task.text, task.isDone);
    }
    // Holds the turn for 1.2 s, so that other news does not cover the new title at once. The turn
    // ends even if the quest was gone and nothing was shown.
    noticed_ = timers_.After(noticedS, [this] { turn_.End(); });
}

void QuestViewController::Update() {
    // During a tick the final count must stay. While a title waits, it must not slip into the
    // banner before its turn.
    if (isTicking_ || isNextWaiting_) return;
    if (QuestEntity* running = QuestExtensions::GetFirstRunningQuest(quest_)) {
        Task task = Describe(*running);
        View().Say(task.text, task.isDone);
    }
}

/// Updates the text, as the next task may be at another location now. Hides the way to a mission, except if it leads to
/// yet another location. `GuideToMission` shows the next way.
void QuestViewController::OnLoadLocation() {
    auto here = location_.Value();
    // With a way to B, arriving at C keeps it and arriving at B drops it. A way without a
    // location, such as the one that names the diary, is dropped too.
    bool leadsOn = here && way_.elsewhere && way_.elsewhere != here->LocationType();
    if (!leadsOn && !std::exchange(way_, {}).text.empty()) View().FadeOut();
    Update();
}

// Where the player has to travel now, or empty if no trip is needed. If a quest runs, its answer
// counts even when empty, and `way_` is ignored.
std::optional<ELocationType> QuestViewController::Goal() const {
    const QuestEntity* running = QuestExtensions::GetFirstRunningQuest(quest_);
    return running ? Describe(*running).elsewhere : way_.elsewhere;
}

/// If the train's lever is locked because of another task, mentions the map instead.
QuestViewController::Task QuestViewController::GoTo(ELocationType place) const {
    std::string text = GoToLocation(place, locations_);
    const GameEntity* lever = locomotive_.LocomotiveThrottleHandle();
    if (lever && lever->isLocked())
        text += "\nUse the map button aboard your train" + (input_.IsAtDesk() ? input_.Spell(" ({M})") : "");
    // The place goes along with the text, so that `Goal` can tell a trip from a task at this
    // location.
    return {text, place};
}

/// Returns the last completed task of a quest, or null.
static const QuestStepNode* LastTask(const std::vector<QuestStepNode*>& steps, int done) {
    // Does not rely on the order of the steps. With tasks at 1, 2 and 5 and `done` at 3, the
    // result is task 2.
    const QuestStepNode* last = nullptr;
    for (const QuestStepNode* step : steps)
        if (step->index <= done && step->IsTask() && (!last || last->index < step->index)) last = step;
    return last;
}

/// Describes the next step. It may be at another location, or have its own text. Before and during speech, the last
/// completed task stays on the screen. Items to collect are counted.
QuestViewController::Task QuestViewController::Describe(const QuestEntity& quest) const {
    const QuestInfoNode* node =
        MissionGraphExtensions::GetQuestInfoByIndex(graphs_.GetMissionById(quest.inMission().MissionId), quest.index());
    // Without a node there are no steps, so `next` and `shown` stay null and the quest's own title
    // is used.
    auto steps = node ? resolver_.ResolveSteps(*node) : std::vector<QuestStepNode*>();
    int done = quest.questStep().StepIndex;
    // Steps are matched by their `index` field, not by their position. After the last step nothing
    // is found and `next` is null.
    auto found = std::ranges::find(steps, done + 1, &QuestStepNode::index);
    const QuestStepNode* next = found == steps.end() ? nullptr : *found;
    auto here = location_.Value();
    // A trip comes before everything else, so neither counts nor missing things are added to it.
    // Without a loaded location the check is skipped.
    if (next && here && next->IsElsewhere(here->LocationType(), container_)) return GoTo(next->locationType);
    const GameEntity* lever = locomotive_.LocomotiveThrottleHandle();
    if (next && next->IsDoneByTrain() && lever && lever->isUsed()) return {"Stay aboard the train"};

    // A next step that is not a task counts as speech. `shown` is then the last completed task, or
    // null if there was none.
    const QuestStepNode* speech = next && !next->IsTask() ? next : nullptr;
    const QuestStepNode* shown = speech ? LastTask(steps, done) : next;
    // The result is ticked and names no destination, so `Goal` is empty and the train is not
    // marked.
    if (speech && shown && !shown->IsPlayedIn(speech->locationType)) // the trip here was the last task
        return {GoToLocation(speech->locationType, locations_), {}, true};
    bool hasTitle = shown && localizer_.HasStepTitle(*shown);
    std::string text = hasTitle ? localizer_.GetStepTitle(*shown).For(input_) : localizer_.GetQuestInfo(quest).Title;
    auto [current, total] = quest.hasProgress() ? quest.progress() : QuestProgress();
    // A total of 1 is not counted. The smaller number is shown, so 7 collected out of 6 reads 6/6.
    if (total > 1 && (!speech || current > 0)) // no "0/6" before the first speech
        text = Format("{0}  {1}/{2}", text, std::min(current, total), total);
    // A completed task is ticked if it has its own title, or if only speech is left. Otherwise the
    // quest's title is shown, and a tick would claim that the whole quest is done.
    if (speech || !shown) return {text, {}, shown && (hasTitle || HasOnlySpeechLeft(steps, done))};

    // Added before the check for a step scene, so it stays visible during one, unlike the things
    // to bring.
    if (std::string missing = shown->StillMissing(container_); !missing.empty()) text += "\nStill missing: " + missing;
    if (quest.hasStepScene()) return {text}; // the player sees the result of the step
    if (std::string lacks = things_.Describe(shown->ToBring()); !lacks.empty()) text += "\n" + lacks;
    return {text};
}

/// Waits a few seconds, because another mission may begin by itself. Quests also pause while a location is loading.
void QuestViewController::GuideToMission() {
    constexpr int CalmS = 4;
    bool isIdle = !isTicking_ && news_.IsQuiet() && tutorialService_.IsTutorialCompleted() &&
                  !QuestExtensions::GetFirstRunningQuest(quest_);
    // The function runs once a second, so this counts seconds. A tick, other news or a running
    // quest sets it back to 0, and the fourth idle call in a row is the first to look for a way.
    idleS_ = isIdle ? idleS_ + 1 : 0;
    if (idleS_ < CalmS) return;
    // `way_` is replaced each time, but the banner is touched only if the text differs. A text
    // that appears or disappears fades; one that changes is swapped in place.
    std::string before = std::exchange(way_, WayToMission()).text;
    if (way_.text == before) return;
    if (way_.text.empty()) View().FadeOut();
    else if (before.empty()) View().FadeIn(way_.text);
    else View().descriptionText->Value(way_.text);
}

/// Looks for a known mission first, then for one that begins here, then for one elsewhere. The story comes before side
/// missions.
QuestViewController::Task QuestViewController::WayToMission() const {
    auto here = location_.Value();
    // No way is given while there is no current location to compare with.
    if (!here) return {};
    std::optional<ELocationType> story, elsewhere;
    bool isHere = false, hasStory = false;
    for (auto& graph : graphs_.AllMissions()) {
        EMissionType type = graphs_.GetMissionType(graph->missionId);
        if (type == EMissionType::Tutorial) continue;
        if (!missions_.IsMissionUndiscovered(graph->missionId)) continue;
        // `exchange` returns false once, so only the first undiscovered story mission passes. It
        // uses up that place even if no beginning is found for it below.
        if (type == EMissionType::Story && std::exchange(hasStory, true)) continue; // skips later story missions
        auto begins = BeginsIn(*graph, resolver_);
        if (!begins) continue;
        if (type == EMissionType::Story) story = begins;
        if (begins == here->LocationType()) isHere = true;
        else if (!elsewhere) elsewhere = begins;
    }
    if (auto known = missions_.MissionToDo()) {
        bool isSideMission = graphs_.GetMissionType(*known) != EMissionType::Story;
        // A known side mission gives way to a story mission that begins elsewhere. If the story
        // begins here, the diary is still mentioned.
        if (isSideMission && story && story != here->LocationType()) return GoTo(*story);
        return {Format("\"{0}\" is waiting in your diary", localizer_.GetMissionInfo(*known).Title) +
                (input_.IsAtDesk() ? input_.Spell(" ({J})") : "")};
    }
    if (isHere) return {"Follow the white marker to a new task"};
    // An empty task makes `GuideToMission` hide the banner.
    return elsewhere ? GoTo(*elsewhere) : Task();
}

/// Marks the train's lever if the next task is elsewhere, until the player drives.
void QuestViewController::MarkTrain() {
    // The marker is looked up by its uid each time, and is null if none was created or it no
    // longer exists.
    GameEntity *lever = locomotive_.LocomotiveThrottleHandle(), *marker = game_.GetEntityWithUid(wayMarker_);
    bool isNeeded = View().root->ActiveSelf() && Goal() && lever && !lever->isUsed();
    // Without a lever this is the zero vector, but `isNeeded` is false then and nothing is placed
    // there.
    Vector3 place = lever ? GameEntityExtensions::GetPosition(*lever) : Vector3();
    MarkerInfo info(EMarkerType::Quest);
    info.Sprite = Sprite::Of("marker");
    info.Offset = {0, 0.8f, 0};
    // Ties the marker to the quest. When another quest takes over, the ids differ and the old
    // marker is removed.
    if (QuestEntity* running = QuestExtensions::GetFirstRunningQuest(quest_)) info.QuestUid = running->uid();
    if (marker) {
        bool isOfQuest = marker->hasMarked() && marker->marked().Info.QuestUid == info.QuestUid;
        bool hasTrainMoved = Distance(marker->position(), place) > 1;
        // A marker is never moved. It is destroyed here, and a later call that no longer finds it
        // creates one at the new place.
        if (!isNeeded || !isOfQuest || hasTrainMoved) marker->isDestroyed(true);
    } else if (auto here = location_.Value(); isNeeded && here) {
        wayMarker_ = GameExtensions::CreateEmptyMarker(game_, place, info, here->LocationUid()).uid();
    }
}

// --- speech ---

/// Fades in. If something is already shown, it fades out first and then changes.
static void FadeOver(CanvasGroup& group, std::function<void()> change) {
    constexpr float FadeS = 0.2f;
    TweensOf(group).KillAll(group);
    if (group.Alpha() > 0) {
        // The content changes only when the old one is invisible, so `change` may run after the
        // caller has returned.
        FadeTo(group, 0, FadeS).OnComplete(std::move(change));
        // Starts at 0.4 s although the fade-out ends at 0.2 s, which leaves a short pause between
        // the two texts.
        FadeTo(group, 1, FadeS).Delay(2 * FadeS);
    } else {
        change();
        FadeTo(group, 1, FadeS);
    }
}

void QuestMonologueView::OnLinked() {
    canvasGroup->Alpha(0);
    Reacts(false);
    background->SetActive(false);
}

// The three switches go together, so that a silent text neither shows its button nor takes input
// meant for the game.
void QuestMonologueView::Reacts(bool reacts) {
    buttonContinue->GetObject().SetActive(reacts);
    canvasGroup->Interactable(reacts);
    canvasGroup->BlocksInput(reacts);
}

void QuestMonologueView::Say(const std::string& description, bool withBackground) {
    Reacts(true);
    // Must be set before `FadeOver`, which calls the change at once if nothing is visible and so
    // clears the flag.
    isReplaced_ = true;
    FadeOver(*canvasGroup, [this, description, withBackground] {
        textDescription->Value(description);
        background->SetActive(withBackground);
        isReplaced_ = false;
    });
}

void QuestMonologueView::FallSilent() {
    // Input is released at once, not after the fade.
    Reacts(false);
    TweensOf(*this).KillAll(*canvasGroup);
    FadeTo(*canvasGroup, 0, 0.2f);
}

namespace {

class QuestMonologueViewController final
    : public Extends<UiController<QuestMonologueView>, IQuestMonologueViewController, IUiInitializable> {
public:
    void InitializeUi() override {
        pressed_ = View().buttonContinue->onClick.Add([this] {
            if (!View().CanBeRead()) return; // the second of two quick taps must not skip a text that nobody has seen
            if (auto action = continueAction_) action(); // a copy, because it may end the monologue
        });
    }
    Subscription Show(const std::string& description, std::function<void()> continueAction, bool background) override {
        continueAction_ = std::move(continueAction);
        turn_ = news_.Queue(
            ENews::Speech,
            [this, description, background] {
                // Reset before `Say` makes the view block input, so that no held direction is left
                // over during the speech.
                move_.Stick().Reset();
                View().Say(description, background);
            },
            [this] { View().FallSilent(); });
        // Ends only its own text. If the subscription of text 1 ends after text 2 was shown,
        // `texts_` is already 2 and nothing is hidden.
        return Subscription([this, number = ++texts_] {
            if (number == texts_) Hide();
        });
    }
    void Hide() override {
        turn_.End();
        // Destroys the stored action, possibly while it is being called, which is why the button
        // runs a copy.
        continueAction_ = nullptr;
        View().FallSilent();
    }

private:
    MoveView& move_ = Need();
    INews& news_ = Need();
    std::function<void()> continueAction_;
    int texts_ = 0; // so far
    Subscription pressed_, turn_;
};
REGISTER_UI(QuestMonologueViewController)

} // namespace

// --- a hint ---

void QuestTooltipView::OnLinked() {
    // The original position is the base to which `Arrange` adds the offset, so repeated hints do
    // not drift.
    place_ = GetTransform().LocalPosition();
    canvasGroup->Alpha(0);
    imageIcon->GetObject().SetActive(false);
}

void QuestTooltipView::Hint(const std::string& description, float showTime, float deltaCoorY,
                            std::shared_ptr<const Sprite> sprite) {
    // The arguments are captured by value, since the change may run only after an earlier hint has
    // faded out.
    FadeOver(*canvasGroup, [=, this] {
        textDescription->Value(description);
        up_ = deltaCoorY;
        Arrange();
        imageIcon->Sprite(sprite);
        imageIcon->GetObject().SetActive(sprite != nullptr);
    });
    // The time counts from this call, fade-in included: with 3, the hint starts to fade at 3 s and
    // is gone at 3.2 s. From `Permanent` upwards it stays until `HideDescription`.
    if (showTime < IQuestTooltipController::Permanent) FadeTo(*canvasGroup, 0, 0.2f).Delay(showTime);
}

void QuestTooltipView::HideDescription() {
    TweensOf(*this).KillAll(*canvasGroup);
    // The offset is reset only once the hint is invisible, so it does not jump while fading.
    FadeTo(*canvasGroup, 0, 1).OnComplete([this] {
        up_ = 0;
        Arrange();
    });
}

void QuestTooltipView::StepAside(bool aside) {
    // `exchange` gives the previous state, so the hint is arranged on every call while aside and
    // once more on its return.
    if (std::exchange(isAside_, aside) || aside) Arrange(); // the text may have another length now
}

void QuestTooltipView::Arrange() {
    const RectTransform& own = Rectangle();
    const RectTransform* whole = own.Parent();
    // The normal place, also used if there is no parent whose corner could be measured.
    if (!isAside_ || !whole) {
        GetTransform().LocalScale({1, 1, 1});
        GetTransform().LocalPosition(place_ + Vector3{0, up_, 0});
        return;
    }
    constexpr float Left = 40, Top = 16, Width = 580; // the upper left corner, which all windows leave free
    // At most 0.85, and less if the hint would be wider than 580. A width of 600 gives 0.85, a
    // width of 1000 gives 0.58. The lower limit of 1 prevents a division by zero.
    float scale = std::min(0.85f, Width / std::max(own.Size().x, 1.f));
    Rect area = whole->Rect();
    GetTransform().LocalScale({scale, scale, 1});
    // The position is that of the pivot, so its share of the scaled size is added to the margin.
    // With the area's left edge at -960, a pivot of 0.5, a width of 600 and a scale of 0.85, x is
    // -960 + 40 + 255 = -665.
    GetTransform().LocalPosition({area.x + Left + own.Pivot().x * own.Size().x * scale,
                                  area.y + area.height - Top - (1 - own.Pivot().y) * own.Size().y * scale, 0});
}

namespace {

class QuestTooltipViewController final : public Extends<UiController<QuestTooltipView>, IQuestTooltipController> {
public:
    void Show(const std::string& description, float showTime, float deltaCoorY,
              std::shared_ptr<const Sprite> sprite) override {
        View().Hint(description, showTime, deltaCoorY, std::move(sprite));
        // Checked every frame, because windows may open and close while the hint is visible.
        watching_ = timers_.Every(
            1, [this] { View().StepAside(game_.isWindowOpened()); }, TimeIn::Frames);
    }
    void HideDescription() override { View().HideDescription(); }

private:
    Timers& timers_ = Need();
    GameContext& game_ = Need();
    Subscription watching_;
};
REGISTER_SERVICE(QuestTooltipViewController)

// --- rewards ---

class QuestRewardsViewController final : public Extends<UiController<QuestRewardsView>, IQuestRewardsViewController> {
public:
    void Show(const std::string& title, const std::vector<RewardVo>& rewards, std::function<void()> onClosed) override {
        // During the tutorial the rewards are dropped and `onClosed` is not called, so callers
        // must not depend on it there.
        if (!tutorialService_.IsTutorialCompleted()) return;
        // `Open` reads the front of `waiting_`, so turns have to come in the order of the calls,
        // and not before the entry is stored.
        waiting_.push_back({title, rewards, std::move(onClosed), news_.Queue(ENews::Reward, [this] { Open(); })});
    }

private:
    struct Rewards {
        std::string title;
        std::vector<RewardVo> rewards;
        std::function<void()> onClosed;
        // Lives as long as the entry, so the turn ends when the entry is destroyed.
        Subscription turn;
    };
    /// Shows the rewards while the game continues.
    void Open() {
        constexpr float FadeS = 0.4f, ShownS = 2;
        QuestRewardsView& view = View();
        const Rewards& next = waiting_.front();
        view.quest->textTitle->Value(next.title);
        // The element is reused and `SetRewards` only adds, so the previous rewards must be
        // cleared.
        view.quest->rewards->Clear();
        view.quest->SetRewards(next.rewards);
        OpenWindow<QuestRewardsWindow>(bus_, EWindowLayer::Local);
        FadeTo(*view.canvasGroup, 1, FadeS);
        // The window closes by itself: it starts to fade at 2 s, and `Close` runs at 2.4 s.
        FadeTo(*view.canvasGroup, 0, FadeS).Delay(ShownS).OnComplete([this] { Close(); });
    }
    void Close() {
        CloseWindow(bus_, EWindowLayer::Local);
        // Taken out of the deque before `onClosed` runs, because that may call `Show` and add an
        // entry. The local variable keeps the turn until the function returns.
        Rewards closed = std::move(waiting_.front());
        waiting_.pop_front();
        if (closed.onClosed) closed.onClosed(); // before the turn ends, so that news from `onClosed` come first
    }

    SignalBus& bus_ = Need();
    ITutorialService& tutorialService_ = Need();
    INews& news_ = Need();
    std::deque<Rewards> waiting_; // the first one is shown
};
REGISTER_UI(QuestRewardsViewController)

} // namespace

// Outside the unnamed namespace, because other files open these windows by their classes.

class QuestTooltipWindow final : public TutorialWindowBase, public IPopUp, public INoneHidden {
public:
    std::string Name() const override { return "QuestTooltip"; }

protected:
    // Refers to the controller by name, so the window does not depend on its class.
    void AddControllers() override { AddControllersNamed({"QuestTooltipViewController"}); }
};
REGISTER_SERVICE(QuestTooltipWindow)

struct QuestRewardsWindow final : WindowBase, IPopUp, IWatched {
    QuestRewardsWindow() : WindowBase("QuestRewards", {"QuestRewardsViewController"}) {}
};
REGISTER_UI(QuestRewardsWindow)
