/*
 * Moves the player between locations in chains of steps that run over many frames. LoadLocation
 * first sends a location that is up through LeaveLocation, which saves it, destroys its entities
 * and unloads its scene; Load then preloads the new scene and sets it up. Both hand their steps to
 * Run, which adds a common ending and the handling of failures. chain_ is set while a chain runs,
 * and further requests are refused until End clears it.
 */
#include "world/location/location_service.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "foundation/ecs/location_initialize_system.h"
#include "foundation/vzutils/loading/loading_chain.h"
#include "foundation/vzutils/loading/loading_progress.h"
#include "missions/missions/mission_types.h"
#include "missions/tutorial/tutorial_service.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_trigger.h"
#include "model/quest.h"
#include "model/signals/windows.h"
#include "model/tutorial.h"
#include "world/effects/fog.h"
#include "world/location/location_settings.h"
#include "world/location/location_view.h"
#include "world/location/state_saver.h"
#include "world/train/locomotive_service.h"

// Entities are only marked here. Triggers live in a context of their own, which DestroyOwned does
// not search, so they need their own loop.
void LocationEntities::Destroy(Uid location) {
    for (MissionTriggerEntity* trigger : missionTriggers_.GetEntitiesWithOwner(location)) trigger->isDestroyed(true);
    DestroyOwned(location);
    if (GameEntity* entity = game_.GetEntityWithUid(location)) entity->isDestroyed(true);
}

// Goes down the tree of owners by `Uid`. If location 1 owns house 2 and the house owns box 3, the
// call for 1 marks the house, then calls itself for 2 and marks the box. The mark must be set
// before the recursion, or a ring would never end.
void LocationEntities::DestroyOwned(Uid owner) {
    for (GameEntity* entity : game_.GetEntitiesWithOwner(owner)) {
        if (entity->isDestroyed()) continue; // also ends a ring of owners
        entity->isDestroyed(true);
        if (entity->hasUid()) DestroyOwned(entity->uid().Value);
    }
}

namespace {

/// Calls back when something else has.
class WaitProcess final : public Process {
public:
    explicit WaitProcess(std::function<void(std::function<void()>)> start) : start_(std::move(start)) {}
    // The step lasts until start_ has `complete` called; if that never happens, the chain stays
    // here.
    void Do(std::function<void()> complete) override { start_(std::move(complete)); }

private:
    std::function<void(std::function<void()>)> start_;
};

/// Looks once a frame.
class UntilProcess final : public Process {
public:
    UntilProcess(Timers& timers, std::function<bool()> condition) : timers_(timers), condition_(std::move(condition)) {}
    void Do(std::function<void()> complete) override {
        // A condition that already holds costs no frame.
        if (condition_()) return complete();
        looking_ = timers_.Every(
            1,
            [this, complete] {
                if (!condition_()) return;
                looking_.End();
                complete();
            },
            TimeIn::Frames);
    }

private:
    Timers& timers_;
    std::function<bool()> condition_;
    Subscription looking_;
};

} // namespace

LocationServiceSimple::LocationServiceSimple(Engine& engine, SignalBus& bus, EnvironmentContext& environment, GameContext& game,
                                             TutorialContext& tutorials, MissionContext& missions, QuestContext& quests,
                                             MissionTriggerContext& missionTriggers, ILoadingProgressHolder& progressHolder, ILocationSceneBase& scenes,
                                             ILocationViewHolder& view, IGameLocationViewHolder* gameView,
                                             ILocationStateDaoHolder& savedLocation, ILocomotiveService& locomotive, IFogService& fog, IStateSaver& saver,
                                             ITutorialService& tutorial, std::vector<IOnLoadLocationHandler*> loadHandlers,
                                             std::vector<IOnUnloadLocationHandler*> unloadHandlers, std::vector<ILocationInitializeSystem*> systems)
    : engine_(engine), bus_(bus), environment_(environment), game_(game), tutorials_(tutorials), missions_(missions), quests_(quests),
      entities_(game, missionTriggers), progressHolder_(progressHolder), scenes_(scenes), view_(view), gameView_(gameView), savedLocation_(savedLocation), locomotive_(locomotive),
      fog_(fog), saver_(saver), tutorial_(tutorial), loadHandlers_(std::move(loadHandlers)), unloadHandlers_(std::move(unloadHandlers)),
      systems_(std::move(systems)) {}

LocationServiceSimple::~LocationServiceSimple() = default;

// A view that is already in the holder counts as a loaded location, although Load never ran for
// it.
void LocationServiceSimple::Initialize() { isLoaded_ = static_cast<bool>(view_.Value()); }

void LocationServiceSimple::PreloadTransitionTunnel() { Log::Info("[LocationServiceSimple] Load location"); }

// A refused request is dropped, not queued, and its callback is not called.
bool LocationServiceSimple::IsBusy(std::string_view wanted) const {
    if (chain_) Log::Error("[LocationServiceSimple] {0}: the last trip is not over yet", wanted);
    return chain_ != nullptr;
}

void LocationServiceSimple::LoadLocation(ELocationType locationType) {
    if (IsBusy("LoadLocation")) return;
    const std::string* scene = scenes_.GetSceneName(locationType);
    // Checked before leaving, so that a type without a scene does not cost the player the location
    // that is up.
    if (!scene || !engine_.resources.Has("scenes/" + *scene)) return Log::Error("[LocationServiceSimple] {0} has no scene", locationType);
    // The name is copied because Load runs many frames later, from the end of the leaving chain.
    if (view_.Value()) LeaveLocation([this, locationType, scene = *scene] { Load(locationType, scene); });
    else Load(locationType, *scene);
}

void LocationServiceSimple::Load(ELocationType locationType, const std::string& scene) {
    // Stays true until SetUp is through or the chain fails.
    isWaitLoad_ = true;
    environment_.isEnvironment(true);
    environment_.environmentEntity()->ReplaceLocationType(locationType);
    // Run calls this before it returns, so it may capture by reference. The steps inside run later
    // and must not.
    auto write = [&](LoadingChain& chain) {
        chain.ScheduleOn(EFrameType::EndOfFrame)
            .Preload({scene}, 2)
            .AddProcess<WaitProcess>([this](auto done) { saver_.SaveGeneral(std::move(done)); })
            .ActiveLocationContext("GameContext")
            .Do([this] { SetUp(); })
            .Do([this] { bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local); })
            .ScheduleDelay(2)
            .ProjectWindowBack();
    };
    // Loading is the second half of the progress that LeaveLocation began. Without a location to
    // leave first there may be none, and Run then skips it.
    Run(1, write, [this] {
        progress_.reset();
        progressHolder_.Value(nullptr);
    });
}

// The train is placed first because the load handlers count on it. The two flags change last, so
// the systems still see a location that is being loaded.
void LocationServiceSimple::SetUp() {
    locomotive_.UpdateTrainViewFromHolder();
    if (auto view = view_.Value()) fog_.SetFog(view->FogSettings());
    for (IOnLoadLocationHandler* handler : loadHandlers_) handler->OnLoadLocation();
    if (GameEntity* player = game_.playerEntity(); player && player->hasTarget()) player->RemoveTarget();
    // Each system has its own try block: if the second of three throws, the third still runs.
    for (ILocationInitializeSystem* system : systems_) {
        try {
            system->Initialize();
        } catch (const std::exception& e) { // better a place that lacks something than none
            Log::Error("[{0}] {1}", NameOf(*system), e.what());
        }
    }
    isWaitLoad_ = false;
    isLoaded_ = true;
}

void LocationServiceSimple::LeaveLocation(std::function<void()> onCompleted) {
    if (IsBusy("LeaveLocation")) return;
    auto view = view_.Value();
    // With nothing to leave, the callback runs within this call.
    if (!view) return onCompleted();
    isLoaded_ = false;
    locomotive_.StopMove();
    // Read while the view still stands, for the last step of the chain. A view that is not a
    // Component makes the cast throw.
    std::string scene = dynamic_cast<Component&>(*view).GetObject().GetScene().Name();

    // Leaving ends an unfinished tutorial. The new entity is a request that is carried out
    // elsewhere, which is why the chain then waits for IsTutorialCompleted.
    auto completeTutorial = [this] {
        if (tutorial_.IsTutorialCompleted()) return;
        tutorials_.CreateEntity().isCompleteTutorial(true);
        if (MissionEntity* mission = missions_.GetEntityWithMissionId(EMissionId::Tutorial)) mission->isDestroyed(true);
        for (QuestEntity* quest : quests_.GetEntitiesWithInMission(EMissionId::Tutorial)) quest->isDestroyed(true);
    };
    auto destroy = [this, location = view->LocationUid()] {
        entities_.Destroy(location);
        if (gameView_) gameView_->Value(nullptr);
        savedLocation_.Value(nullptr); // nobody saves what is left as this place
        for (IOnUnloadLocationHandler* handler : unloadHandlers_) handler->OnUnloadLocation();
    };
    auto write = [&](LoadingChain& chain) {
        chain.OpenLoadingWindow()
            .ScheduleOn(EFrameType::LateFrame)
            .Do(completeTutorial)
            .AddProcess<UntilProcess>(engine_.timers, [this] { return tutorial_.IsTutorialCompleted(); })
            .ScheduleOn(EFrameType::Frame)
            .AddProcess<WaitProcess>([this, destroy](auto done) { // at once: what the player took afterwards would be in both saves
                // SaveLocation has to read the location before it returns, since the entities are
                // marked as destroyed right after. `done` only lets the chain go on.
                saver_.SaveLocation(std::move(done));
                destroy();
            })
            .ScheduleInterval(4)
            .Do([this] {
                // A location that did not come through Load may have left no environment or type
                // to remove.
                if (EnvironmentEntity* environment = environment_.environmentEntity(); environment && environment->hasLocationType())
                    environment->RemoveLocationType();
            })
            .AddProcess<WaitProcess>([this](auto done) { saver_.SaveGeneral(std::move(done)); })
            .UnloadScene(scene);
    };
    progress_ = std::make_shared<MultipleProgressable>(2);
    progressHolder_.Value(progress_);
    Run(0, write, std::move(onCompleted));
}

void LocationServiceSimple::Run(int half, const std::function<void(LoadingChain&)>& write, std::function<void()> ended) {
    auto processor = std::make_shared<LoadingProcessor>();
    LoadingChain chain(engine_, bus_, *processor);
    write(chain);
    // End must come first: `ended` may be Load, which sets a new chain_ that End would otherwise
    // clear.
    chain.Do([this, ended = std::move(ended)] {
        End();
        ended();
    });
    // `ended` is not called after a failure, so a failed leave does not go on to load the next
    // location.
    processor->OnFailure([this](const std::exception& error) {
        Log::Error("[LocationServiceSimple] {0}", error.what());
        isWaitLoad_ = false;
        progressHolder_.Value(nullptr);
        BackWindow(bus_, EWindowLayer::Project);
        End();
    });
    if (progress_) progress_->SetAt(half, processor);
    // Set before the start, because a chain that finished within DoProcess would otherwise stay in
    // chain_ for good.
    chain_ = processor;
    processor->DoProcess();
}

void LocationServiceSimple::End() {
    // chain_ is empty at once, so a new request can start, while the lambda keeps the old
    // processor alive until the next frame.
    ended_ = engine_.timers.NextFrame([ended = std::exchange(chain_, nullptr)] {}); // one of its steps still runs
}

REGISTER_SERVICE(LocationServiceSimple)
