/*
 * Moves the player from one location to another as a chain of steps spread over many frames. A
 * trip has two halves: leaving reads the next save, stores and destroys the old location and
 * unloads its scene, then loading brings in the new scene and sets it up. `Run` starts each half
 * and `stage_` records how far the trip has come, which decides what a failure can still undo.
 * `chain_` is set while steps run and blocks a second trip. The order of the steps matters:
 * nothing of the old location may go before the next one has been read.
 */
#include "places/location_service.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/loading/loading_chain.h"
#include "engine/loading/loading_progress.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "environment/fog.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_trigger.h"
#include "model/quest.h"
#include "model/records/mission_id.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/reward_debts.h"
#include "model/tutorial.h"
#include "places/location_settings.h"
#include "world/location_parts.h"
#include "world/locomotive.h"
#include "world/patient_reading.h"
#include "world/state_saver.h"
#include "world/tutorial_service.h"

struct AlertWindow;
struct LoadingWindow;

static constexpr const char* MissingPlace = "That place is missing from your game, or damaged. You stay where you are.";

// Triggers live in a context of their own, so the walk through the game's entities would miss
// them. Entities are flagged here, not removed.
void LocationEntities::Destroy(Uid location) {
    for (MissionTriggerEntity* trigger : missionTrigger_.GetEntitiesWithOwner(location)) trigger->isDestroyed(true);
    DestroyOwned(location);
    if (GameEntity* entity = game_.GetEntityWithUid(location)) entity->isDestroyed(true);
}

// Walks down the tree of owners, depth first. The flag is set before the recursion: if A owns B
// and B owns A, the second visit finds the flag and stops.
void LocationEntities::DestroyOwned(Uid owner) {
    for (GameEntity* entity : game_.GetEntitiesWithOwner(owner)) {
        if (entity->isDestroyed()) continue; // also stops at a circle of owners
        entity->isDestroyed(true);
        // An entity without a uid cannot be named as an owner, so nothing hangs below it.
        if (entity->hasUid()) DestroyOwned(entity->uid());
    }
}

namespace {

/// Calls `start`, and waits until the callback that it receives is called.
class WaitProcess final : public Process {
public:
    explicit WaitProcess(std::function<void(std::function<void()>)> start) : start_(std::move(start)) {}
    // `start` runs inside this call, so code that follows the request in `start` runs before the
    // wait is over, unless the callback comes at once.
    void Do(std::function<void()> complete) override { start_(std::move(complete)); }

private:
    std::function<void(std::function<void()>)> start_;
};

} // namespace

ALocationService::~ALocationService() = default;

void ALocationService::Initialize() {
    // A location that is already in the holder counts as arrived. Otherwise the stage stays at
    // `Leaving`, which also stands for no location.
    if (location_.Value()) stage_ = EStage::Arrived;
}

bool ALocationService::IsBusy(std::string_view wanted) const {
    if (chain_) Log::Error("[ALocationService] {0}: the last trip is not over yet", wanted);
    return chain_ != nullptr;
}

void ALocationService::LoadLocation(ELocationType locationType, std::function<void(bool arrived)> ended) {
    const std::string* scene = scenes_.GetSceneName(locationType);
    // The test of `scene` comes first, as it is null for a location without a row. Both checks are
    // made before anything changes, so a refused request leaves the running trip as it was.
    bool isBusy = IsBusy("LoadLocation"), isThere = scene && engine_.resources.Has("scenes/" + *scene);
    if (isBusy || !isThere) {
        if (!isBusy) {
            Log::Error("[ALocationService] {0} has no scene", locationType);
            ShowAlert(bus_, MissingPlace);
        }
        // Answers this caller directly. `onEnd_` may belong to the trip in progress and must not
        // be called or replaced here.
        if (ended) ended(false);
        return;
    }
    // Must be set before `LeaveLocation`, which takes the stage from it: `Reading` with a next
    // location, `Leaving` without one.
    next_ = locationType;
    onEnd_ = std::move(ended);
    if (location_.Value()) LeaveLocation([this, locationType, scene = *scene] { Load(locationType, scene); });
    else Load(locationType, *scene);
}

void ALocationService::Load(ELocationType locationType, const std::string& scene) {
    // The stage comes before `Run`, which picks the half of the progress bar by it. The location
    // type is also written before the steps start, so the general save in `WriteLoad` already
    // names the new place.
    stage_ = EStage::Loading;
    environment_.isEnvironment(true);
    environment_.environmentEntity()->ReplaceLocationType(locationType);
    Run([&](LoadingChain& chain) { WriteLoad(chain, scene); }, [] {});
}

void ALocationService::LeaveLocation(std::function<void()> onCompleted) {
    // A call during another trip is logged and dropped, and `onCompleted` is not called. With no
    // location loaded, it is called at once.
    if (IsBusy("LeaveLocation")) return;
    auto view = location_.Value();
    if (!view) return onCompleted();
    stage_ = next_ ? EStage::Reading : EStage::Leaving;
    // Kept for `Fail`, because `ForgetLocation` removes the type from the environment later in the
    // trip.
    left_ = view->LocationType();
    // The name is read now, while the view and its object still exist; the step that unloads the
    // scene comes last.
    std::string scene = dynamic_cast<Component&>(*view).GetObject().GetScene().Name();
    Run([&](LoadingChain& chain) { WriteLeave(chain, scene); }, std::move(onCompleted));
}

// `write` only lists the steps; they start with `DoProcess`. It has to run before the progress is
// connected, because `WriteLeave` creates `progress_` in it.
void ALocationService::Run(const std::function<void(LoadingChain&)>& write, std::function<void()> ended) {
    auto processor = std::make_shared<LoadingProcessor>();
    LoadingChain chain(engine_, bus_, *processor);
    write(chain);
    chain.Do([this, ended = std::move(ended)] {
        // `End` goes first because `ended` may start the second half, which stores its own
        // processor in `chain_`. In the other order, `End` would drop that new one.
        End();
        ended();
    });
    processor->OnFailure([this](const std::exception& error) { Fail(error); });
    if (progress_) progress_->SetAt(stage_ == EStage::Loading ? 1 : 0, processor);
    // Stored before the start: if the steps finish or fail within `DoProcess`, `End` must find the
    // processor here, or the service would stay busy.
    chain_ = processor;
    processor->DoProcess();
}

// Takes down the loading screen, then acts by stage. In `Arrived`, the error is just logged. In
// `Reading`, the player stays in the old location. In `Leaving` or `Loading`, the old location can
// no longer be played, so the player is sent to the menu, if there is one.
void ALocationService::Fail(const std::exception& error) {
    Log::Error("[ALocationService] {0}", error.what());
    if (std::exchange(progress_, nullptr)) {
        shown_.End();
        CloseWindow<LoadingWindow>(bus_, EWindowLayer::Project);
    }
    End();
    // `SetUp` has already reported the arrival, and the location can be played.
    if (stage_ == EStage::Arrived) return;
    Halt(false);
    next_.reset();
    if (stage_ == EStage::Reading) {
        stage_ = EStage::Arrived; // in the old location
        bool isSave = dynamic_cast<const SaveError*>(&error);
        CloseWindow<AlertWindow>(bus_, EWindowLayer::Project); // from the last failure
        ShowAlert(bus_, isSave ? error.what() : MissingPlace);
        return ReportEnd(false);
    }
    // Sets the stage to "no location" and tests the previous one in a single step.
    if (std::exchange(stage_, EStage::Leaving) == EStage::Loading)
        savedLocation_.Value(nullptr); // or the incomplete location would be saved
    // Puts the place of departure back, as the type may be gone or may already name the
    // destination. `left_` is empty if no location has been left so far.
    if (left_) environment_.environmentEntity()->ReplaceLocationType(*left_);
    ReportEnd(false);
    if (menu_)
        menu_->LeaveForMenu("You did not arrive: that place does not load. You have your payment back, and carry "
                            "on where you set out.");
}

void ALocationService::End() {
    // `chain_` becomes null at once, so a new trip can begin, while the timer's callback holds the
    // old processor until the next frame.
    ended_ = engine_.timers.NextFrame([ended = std::exchange(chain_, nullptr)] {}); // kept, as a step is still running
}

// --- steps ---

/// The game is paused while reading the save is tried again, so that nobody is hurt behind a loading screen.
void ALocationService::ReadNext(LoadingChain& chain, float patience) {
    // May run several times. `next_` is cleared only after a successful read, so a new try reads
    // the same place. When a location is left without a next one, this does nothing.
    auto read = [this](bool isLast) {
        if (!next_) return;
        // The scene is loaded here too, so that a damaged one is found while the player can still
        // stay.
        engine_.resources.Load("scenes/" + *scenes_.GetSceneName(*next_));
        try {
            savedLocations_.Create(*next_)->LoadAhead(isLast);
        } catch (const SaveOutOfReach&) {
            if (progress_) Halt(true);
            throw;
        }
        Halt(false);
        next_.reset();
        // The point of no return: from here on, `Fail` no longer puts the player back into the old
        // location.
        if (stage_ == EStage::Reading) stage_ = EStage::Leaving;
    };
    ReadPatiently(chain, engine_.clock, read, patience);
}

void ALocationService::ReportEnd(bool arrived) {
    // The callback is taken out before the call, so it runs once at most and may itself request a
    // new trip.
    if (auto onEnd = std::exchange(onEnd_, nullptr)) onEnd(arrived);
}

void ALocationService::Halt(bool halts) {
    // Fires on a change only: three failed reads and a good one send one pause and one resume.
    if (std::exchange(isHalted_, halts) != halts) bus_.FireIfDeclared(SignalPause{halts});
}

void ALocationService::CompleteTutorial(LoadingChain& chain) {
    chain
        .Do([this] {
            // With the tutorial already completed, nothing is flagged and the wait below ends at
            // once.
            if (tutorialService_.IsTutorialCompleted()) return;
            tutorial_.CreateEntity().isCompleteTutorial(true);
            if (MissionEntity* mission = mission_.GetEntityWithMissionId(EMissionId::Tutorial))
                mission->isDestroyed(true);
            for (QuestEntity* quest : quest_.GetEntitiesWithInMission(EMissionId::Tutorial)) quest->isDestroyed(true);
        })
        .Until([this] { return tutorialService_.IsTutorialCompleted(); });
}

void ALocationService::SaveAndDestroy(LoadingChain& chain) {
    // Waits for outstanding rewards before saving. `SaveLocation` has to collect its data before
    // it returns, since the entities are flagged while the save may still be running.
    chain.Until(AllArrived(debts_)).AddProcess<WaitProcess>([this](auto done) {
        saver_.SaveLocation(std::move(done));
        DestroyEntities(); // at once, or items taken after this would be in both saves
    });
}

void ALocationService::SaveGeneral(LoadingChain& chain) {
    chain.AddProcess<WaitProcess>([this](auto done) { saver_.SaveGeneral(std::move(done)); });
}

void ALocationService::DestroyEntities() {
    // The uid comes from the view, so this must happen while the holder still has it.
    if (auto view = location_.Value()) entities_.Destroy(view->LocationUid());
    if (gameView_) gameView_->Value(nullptr);
    savedLocation_.Value(nullptr); // a location without its entities must not be saved
    for (IOnUnloadLocationHandler* handler : unloadHandlers_) handler->OnUnloadLocation();
}

void ALocationService::ForgetLocation() {
    EnvironmentEntity* environment = environment_.environmentEntity();
    // Removes the type but keeps the environment entity. `WriteLeave` does this between the two
    // saves, so the general save is written without a location.
    if (environment && environment->hasLocationType()) environment->RemoveLocationType();
}

void ALocationService::MoveTrain() {
    locomotive_.UpdateTrainViewFromHolder();
    if (auto view = location_.Value()) fog_.SetFog(view->FogSettings());
}

void ALocationService::SetUp() {
    MoveTrain();
    // Handlers run before the systems. Unlike those, a handler that throws ends the setup, and the
    // stage stays at `Loading`.
    for (IOnLoadLocationHandler* handler : loadHandlers_) handler->OnLoadLocation();
    for (ILocationInitializeSystem* system : systems_) {
        try {
            system->Initialize();
        } catch (const std::exception& e) { // an incomplete location is better than none
            Log::Error("[{0}] {1}", NameOf(*system), e.what());
        }
    }
    // Set before the report, so that the callback already sees a loaded location.
    stage_ = EStage::Arrived;
    ReportEnd(true);
}

// --- trips behind a loading screen ---

namespace {

/// One loading screen covers the whole trip.
struct LocationServiceSimple final : ALocationService {
    void PreloadTransitionTunnel() override { Log::Info("[LocationServiceSimple] Load location"); }

    void WriteLeave(LoadingChain& chain, const std::string& scene) override {
        // Two parts, one for each half of the trip. A trip that starts without a location skips
        // this method and has no progress to show.
        progress_ = std::make_shared<MultipleProgressable>(2);
        shown_ = progressHolder_.Show(progress_);
        // An open menu would stop the game's clock.
        chain.Do([this] { bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local); }).OpenLoadingWindow();
        chain.Do([this] { locomotive_.StopMove(); }); // the loading screen hides it
        // Comes before the tutorial, the saves and the unloading, as those cannot be taken back.
        ReadNext(chain, Patience);
        chain.ScheduleOn(EFrameType::LateFrame);
        CompleteTutorial(chain);
        chain.ScheduleOn(EFrameType::Frame);
        SaveAndDestroy(chain);
        chain.ScheduleInterval(4).Do([this] { ForgetLocation(); });
        SaveGeneral(chain);
        chain.UnloadScene(scene);
    }
    void WriteLoad(LoadingChain& chain, const std::string& scene) override {
        chain.ScheduleOn(EFrameType::EndOfFrame).Preload({scene}, 2);
        // Saves again, now with the new location type, before the location is set up.
        SaveGeneral(chain);
        chain.ActiveLocationContext("GameContext")
            .Do([this] { SetUp(); })
            .Do([this] { bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local); })
            .ScheduleDelay(2)
            .ProjectWindowBack()
            .Do([this] {
                progress_.reset();
                shown_.End();
            });
    }
};
REGISTER_SERVICE(LocationServiceSimple)

} // namespace
