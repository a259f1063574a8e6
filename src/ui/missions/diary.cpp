/*
 * Runs the mission diary, which has one page for story missions and one for side missions. The
 * navigation controller turns the pages. The controller shared by both fills a list with one
 * element for each mission and shows the description, quests and buttons of the selected one. The
 * buttons do not change missions themselves: they create action entities, and the page is updated
 * when a signal says that a mission has started, stopped or been completed. InitializeUi has to
 * run before a page opens, as it creates the list elements.
 */
#include "ui/missions/diary.h"

#include "engine/canvas/scroll_list.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/scene_tweens.h"
#include "missions/mission_graph.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/standard.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/records/quest_types.h"
#include "model/signals/missions.h"

REGISTER_COMPONENT(MissionElement)
REGISTER_COMPONENT(CollectionMission)
REGISTER_COMPONENT(StoryDiaryView)
REGISTER_COMPONENT(SideDiaryView)
REGISTER_COMPONENT(DiaryNavigationButton)
REGISTER_COMPONENT(DiaryNavigationView)

// --- a mission in the list ---

void MissionElement::Height(float height) {
    // Stored, because the animation in Play reads its starting height from here.
    height_ = height;
    Rectangle().Rearrange();
}

void MissionElement::SetMissionViewType(EMissionViewType type) {
    MissionViewType = type;
    // Killed first, or a running change would go on altering the height, font size and colour
    // after this reset. State::None makes the next Play set its look at once.
    animation_.Kill();
    state_ = State::None;
    Height(defaultHeight);
    textTitle->FontSize(defaultFontSize);
    locker->SetActive(type == EMissionViewType::Undiscovered);
    textTitle->Color(type == EMissionViewType::Available   ? regularAvailableColor
                     : type == EMissionViewType::Completed ? completedColor
                                                           : undiscoveredColor);
}

void MissionElement::SetRunningStatus(bool running) {
    if (running) locker->SetActive(false);
    // A mission that is neither running nor available, such as a completed one, has no running or
    // default state. It gets the plain look of its type again.
    if (running || MissionViewType == EMissionViewType::Available) Play(running ? State::Running : State::Default);
    else SetMissionViewType(MissionViewType);
}

void MissionElement::Play(State state) {
    if (state_ == state) return;
    bool isFirst = state_ == State::None;
    state_ = state;
    bool isRunning = state == State::Running;
    float height = isRunning ? runningHeight : defaultHeight, fontSize = isRunning ? runningFontSize : defaultFontSize;
    Color color = isRunning ? runningAvailableColor : regularAvailableColor;
    // A change that is still running is undone in the time that it has run.
    float seconds = animation_.IsRunning() ? animation_.Elapsed() : animationDuration;
    // Only after Elapsed() has been read above. A change stopped after 0.1 seconds is undone in
    // 0.1 seconds, from the height that it had reached.
    animation_.Kill();
    if (isFirst) {
        Height(height);
        textTitle->FontSize(fontSize);
        textTitle->Color(color);
        return;
    }
    // Height, colour and font size change together: Join starts a tween along with the appended
    // one.
    Sequence changing = SequenceOf(*this);
    changing
        .Append(ComponentTween(
            *this, [this] { return height_; }, [this](float value) { Height(value); }, height, seconds))
        .Join(ColorTo(*textTitle, color, seconds))
        .Join(FontSizeTo(*textTitle, fontSize, seconds));
    animation_ = changing;
}

// --- a page ---

MissionElement* AMissionDiaryView::GetMissionById(EMissionId missionId) const {
    // Gives null for a mission of the other page. OnChanged relies on this, as the signals name
    // missions of either type.
    for (MissionElement* element : *missions)
        if (element->MissionId == missionId) return element;
    return nullptr;
}
MissionElement* AMissionDiaryView::GetSelectedMission() const {
    for (MissionElement* element : *missions)
        if (element->IsSelected()) return element;
    return nullptr;
}

void AMissionDiaryViewController::InitializeUi() {
    AMissionDiaryView& view = View();
    // The elements are created once and used again at each opening, so the number of missions on a
    // page must not change afterwards.
    for (size_t i = missions_.SortedMissionIds(MissionType()).size(); i > 0; i--) view.missions->Create();
    view.root->SetActive(false);
    view.content->SetActive(false);
    subscriptions_ += view.buttonActivateMission->onClick.Add([this] {
        if (MissionElement* selected = View().GetSelectedMission())
            missionAction_.CreateEntity().AddActivateMission(selected->MissionId);
    });
    subscriptions_ += view.buttonStopMission->onClick.Add([this] {
        MissionElement* selected = View().GetSelectedMission();
        // Checked at the click too, so that no stop is requested for a mission that is not
        // running.
        if (selected && missions_.IsMissionRunning(selected->MissionId))
            missionAction_.CreateEntity().AddStopMission(selected->MissionId);
    });
    subscriptions_ += bus_.Subscribe<SignalMissionStarted>(
        [this](const SignalMissionStarted& signal) { OnChanged(signal.MissionId); });
    subscriptions_ += bus_.Subscribe<SignalMissionStopped>(
        [this](const SignalMissionStopped& signal) { OnChanged(signal.MissionId); });
    subscriptions_ += bus_.Subscribe<SignalMissionCompleted>(
        [this](const SignalMissionCompleted& signal) { OnChanged(signal.MissionId); });
}

void AMissionDiaryViewController::OpenPage() {
    AMissionDiaryView& view = View();
    auto missionIds = missions_.SortedMissionIds(MissionType());
    // Elements and missions are matched by index below, so a difference would leave an element
    // unfilled or reach past the end.
    if (missionIds.size() != static_cast<size_t>(view.missions->Count()))
        throw std::logic_error("sortedMissionIds should be equal View.missions");
    // The next story mission is above the completed ones.
    auto next = std::ranges::find_if(missionIds, [this](EMissionId mission) { return !WayTo(mission).empty(); });
    auto done =
        std::find_if(missionIds.begin(), next, [this](EMissionId m) { return missions_.IsMissionCompleted(m); });
    // Moves the next mission in front of the first completed one. If B and C are completed and D
    // is next, the list A, B, C, D becomes A, D, B, C. If nothing before it is completed, done
    // equals next and the order stays.
    if (next != missionIds.end()) std::rotate(done, next, next + 1);
    // Drops the handlers of the last opening. Otherwise each opening would add one more, and a
    // click would play its sound several times.
    chosen_.Clear();
    for (size_t i = 0; i < missionIds.size(); i++) {
        MissionElement& element = (*view.missions)[i];
        Fill(element, missionIds[i], LookOf(missionIds[i]), missions_.IsMissionRunning(missionIds[i]));
        chosen_ += element.button->onClick.Add([this, &element] {
            audio_.PlayUi("Click", 1);
            Select(element.MissionId);
        });
    }
    view.lockedHint->SetActive(std::ranges::any_of(
        missionIds, [this](EMissionId mission) { return LookOf(mission) == EMissionViewType::Undiscovered; }));
    auto toDo = missions_.MissionToDo();
    auto known = std::ranges::find_if(missionIds, [this](EMissionId m) { return !missions_.IsMissionUndiscovered(m); });
    // The mission to do may belong to the other page, hence the look-up. Otherwise the first
    // discovered mission is chosen, and if there is none, nothing is selected here.
    if (toDo && view.GetMissionById(*toDo)) Select(*toDo);
    else if (known != missionIds.end()) Select(*known);
    view.root->SetActive(true);
    // Scrolls last, when the list is filled, the selection is made and the page is active.
    if (MissionElement* selected = view.GetSelectedMission())
        view.missions->GetObject().GetInParent<ScrollList>()->BringIntoSight(selected->Rectangle());
}

void AMissionDiaryViewController::HidePage() {
    View().root->SetActive(false);
    chosen_.Clear();
}

EMissionViewType AMissionDiaryViewController::LookOf(EMissionId missionId) const {
    // Completion is tested first, so it wins if a mission should also count as available.
    if (missions_.IsMissionCompleted(missionId)) return EMissionViewType::Completed;
    return missions_.IsMissionAvailable(missionId) ? EMissionViewType::Available : EMissionViewType::Undiscovered;
}

std::string AMissionDiaryViewController::WayTo(EMissionId missionId) const {
    // An empty result means that there is no hint. Only the next story mission can have one, while
    // it is undiscovered and if its graph begins at a known place. OpenPage also uses a result
    // that is not empty to find the mission to move up.
    if (!missions_.IsMissionUndiscovered(missionId) || missions_.NextOfStory() != missionId) return {};
    auto place = BeginsIn(graphs_.GetMissionById(missionId), resolver_);
    return place ? GoToLocation(*place, locations_) : "";
}

void AMissionDiaryViewController::Fill(MissionElement& element, EMissionId missionId, EMissionViewType type,
                                       bool running) {
    std::string title = localizer_.GetMissionInfo(missionId).Title, way = WayTo(missionId);
    // The way goes on a second, smaller line of the same text, in the colour of available
    // missions.
    if (!way.empty())
        title += Format("\n<size=26><color={0}>{1}</color></size>", element.regularAvailableColor.ToHex(), way);
    element.textTitle->Value(title);
    element.MissionId = missionId;
    element.button->Interactable(type != EMissionViewType::Undiscovered);
    // The type has to come first: SetRunningStatus reads it, and the reset to State::None makes
    // the running look appear without an animation.
    element.SetMissionViewType(type);
    element.SetRunningStatus(running);
}

void AMissionDiaryViewController::Select(EMissionId missionId) {
    // Undiscovered elements cannot be clicked, but OpenPage also calls this with the mission to
    // do, which is not tested there.
    if (missions_.IsMissionUndiscovered(missionId)) return;
    for (MissionElement* element : *View().missions) element->SetSelected(element->MissionId == missionId);
    // The mission has to be on this page. The click handlers and OpenPage pass only such missions.
    MissionElement& selected = *View().GetMissionById(missionId);
    View().textDescription->Value(localizer_.GetMissionInfo(missionId).Description);
    View().content->SetActive(true);
    ShowButtons(selected);
    View().quests->Clear();
    // For an available mission, later quests stay hidden so that the diary does not give them
    // away.
    if (selected.MissionViewType == EMissionViewType::Available) ShowQuestsSoFar(missionId);
    else ShowAllQuests(missionId);
}

void AMissionDiaryViewController::ShowButtons(const MissionElement& selected) {
    bool isAvailable = selected.MissionViewType == EMissionViewType::Available,
         isRunning = missions_.IsMissionRunning(selected.MissionId);
    // At most one of the two buttons is visible. A completed mission shows neither.
    View().buttonActivateMission->GetObject().SetActive(isAvailable && !isRunning);
    View().buttonStopMission->GetObject().SetActive(isAvailable && isRunning);
    auto other = missions_.MissionToDo();
    // True if starting the selected mission would set another one aside. The other is never the
    // selected one, because it is running and the selected one is not.
    bool takesOver = isAvailable && !isRunning && other && missions_.IsMissionRunning(*other);
    View().textSetAside->GetObject().SetActive(takesOver);
    if (takesOver)
        View().textSetAside->Value(Format("\"{0}\" will wait here", localizer_.GetMissionInfo(*other).Title));
}

/// Hides later quests. A quest counts as completed when only speech is left in it.
void AMissionDiaryViewController::ShowQuestsSoFar(EMissionId missionId) {
    const MissionGraph& graph = graphs_.GetMissionById(missionId);
    // Relies on the entities coming in the order of the quests, as the loop stops at the first one
    // that is not completed.
    for (QuestEntity* quest : quest_.GetEntitiesWithInMission(missionId)) {
        bool isCompleted = quest->questStatus() == EQuestStatus::Completed;
        // A quest without a node in the graph gets no line, but it still ends the loop if it is
        // not completed.
        if (auto* node = MissionGraphExtensions::GetQuestInfoByIndex(graph, quest->index()))
            AddQuest(*node,
                     isCompleted || HasOnlySpeechLeft(resolver_.ResolveSteps(*node), quest->questStep().StepIndex));
        // Tests the real status, not the tick. With quest 0 completed, quest 1 at its last speech
        // and quest 2 waiting, the list shows 0 and 1, both ticked.
        if (!isCompleted) return;
    }
}

void AMissionDiaryViewController::ShowAllQuests(EMissionId missionId) {
    // Reads the quests from the graph and not from entities, so it does not depend on which
    // entities exist for the mission.
    for (QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(graphs_.GetMissionById(missionId)))
        AddQuest(*quest, true);
}

void AMissionDiaryViewController::AddQuest(const QuestInfoNode& quest, bool completed) {
    QuestElement& element = View().quests->Create();
    element.textTitle->Value(localizer_.GetQuestInfo(quest).Title);
    element.checkboxCompleted->SetActive(completed);
    element.SetRewards(quest.rewards);
}

void AMissionDiaryViewController::OnChanged(EMissionId missionId) {
    // Nothing is lost by ignoring signals while the page is hidden, as OpenPage fills all its
    // elements again.
    if (!View().IsShow() || !View().root->ActiveSelf()) return;
    MissionElement* element = View().GetMissionById(missionId);
    if (!element) return;
    // Changes the element where it stands. The list is only sorted again when the page opens.
    Fill(*element, missionId, LookOf(missionId), missions_.IsMissionRunning(missionId));
    if (element->IsSelected()) ShowButtons(*element);
}

namespace {

class StoryDiaryViewController final : public Extends<AMissionDiaryViewController, IStoryDiaryViewController> {
public:
    // Asks for the concrete view, so that this controller gets the story page, while the shared
    // code knows only AMissionDiaryView.
    void Construct(StoryDiaryView& view) { UiController::Construct(view); }
    void Open() override { OpenPage(); }
    void Hide() override { HidePage(); }

protected:
    // Decides which missions the shared code lists. Apart from the view, this is all that sets the
    // two pages apart.
    EMissionType MissionType() const override { return EMissionType::Story; }
};
REGISTER_UI(StoryDiaryViewController)

class SideDiaryViewController final : public Extends<AMissionDiaryViewController, ISideDiaryViewController> {
public:
    void Construct(SideDiaryView& view) { UiController::Construct(view); }
    void Open() override { OpenPage(); }
    void Hide() override { HidePage(); }

protected:
    EMissionType MissionType() const override { return EMissionType::Side; }
};
REGISTER_UI(SideDiaryViewController)

// --- switching between pages ---

class DiaryNavigationViewController final : public Extends<UiController<DiaryNavigationView>, IUiInitializable> {
public:
    void InitializeUi() override {
        // The handler copies the page, because it outlives this loop and its variables.
        for (auto [button, page] :
             {std::pair(View().storyButton, EMissionType::Story), std::pair(View().sideButton, EMissionType::Side)})
            subscriptions_ += button->button->onClick.Add([this, page = page] {
                audio_.PlayUi("Click", 1);
                Turn(page);
            });
    }

protected:
    /// Opens the page of the mission that the HUD shows.
    void OnShow() override {
        auto toDo = missions_.MissionToDo();
        // Without a mission to do, the side page opens.
        bool isStory = toDo && graphs_.GetMissionType(*toDo) == EMissionType::Story;
        Turn(isStory ? EMissionType::Story : EMissionType::Side);
    }
    void OnHide() override {
        // Hides both pages without asking which one is open, as HidePage can be repeated without
        // effect.
        story_.Hide();
        side_.Hide();
    }

private:
    void Turn(EMissionType page) {
        // The other page is hidden before this one opens. The casts below give both branches of
        // the conditional one common type, since the two pages have different interfaces.
        bool isStory = page == EMissionType::Story;
        View().storyButton->line->SetActive(isStory);
        View().sideButton->line->SetActive(!isStory);
        (isStory ? static_cast<IMissionDiaryViewController&>(side_) : story_).Hide();
        (isStory ? static_cast<IMissionDiaryViewController&>(story_) : side_).Open();
    }

    IStoryDiaryViewController& story_ = Need();
    ISideDiaryViewController& side_ = Need();
    IMissionService& missions_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IVzAudio& audio_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_UI(DiaryNavigationViewController)

} // namespace

// Outside the unnamed namespace, because other files open this window by its class.
struct DiaryWindow final : WindowBase {
    // The first three names belong together: the navigation controller opens and hides the two
    // pages, so it cannot work without them. They have to match the registered class names.
    DiaryWindow()
        : WindowBase("Diary", {"DiaryNavigationViewController", "StoryDiaryViewController", "SideDiaryViewController",
                               "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(DiaryWindow)
