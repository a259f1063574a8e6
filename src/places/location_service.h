#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"
#include "model/records/keys.h"
#include "model/uid.h"
#include "world/state_dao.h"

/// Only one location is loaded at a time, as a scene on top of the game's own. Loading and leaving take many frames.
struct ILocationService : Interface {
    /// True while a location is being loaded and set up, but not while the old one is being left.
    virtual bool IsLocationWaitLoad() const = 0;
    /// True while a location is loaded and can be played.
    virtual bool IsLocationLoaded() const = 0;
    virtual void PreloadTransitionTunnel() = 0;
    /// Leaves the loaded location first. `ended` receives whether the player has arrived. The player stays in the old
    /// location if another request is in progress, or if the new location or its save cannot be read. If loading fails
    /// after the old location is gone, the player is sent to the menu.
    virtual void LoadLocation(ELocationType locationType, std::function<void(bool arrived)> ended = nullptr) = 0;
    /// `onCompleted` is called when the scene is gone.
    virtual void LeaveLocation(std::function<void()> onCompleted) = 0;
};

/// The scene that a new match opens first.
struct ILocationSceneNameProvider : Interface {
    /// Reads the saved game at each call.
    virtual std::string SceneName() = 0;
    /// Call this if that scene cannot be loaded. If the player was on a trip, the next match begins where the trip
    /// began. Returns false if there was no trip.
    virtual bool TurnBack() { return false; }
};

/// For a player who is in no location, because none could be loaded.
struct IWayToMenu : Interface {
    /// The menu shows the reason.
    virtual void LeaveForMenu(std::string reason) = 0;
};

/// Prepares something for a location. Called when its scene is loaded and the train is there, before it is set up.
struct IOnLoadLocationHandler : Interface {
    virtual void OnLoadLocation() = 0;
};
/// Called when the entities of a location are destroyed, but its scene still exists.
struct IOnUnloadLocationHandler : Interface {
    virtual void OnUnloadLocation() = 0;
};

class Engine;
class EnvironmentContext;
class GameContext;
struct IFogService;
class IGameLocationViewHolder;
struct ILoadingProgressHolder;
struct ILocationSceneBase;
struct ILocationStateDaoFactory;
class ILocationViewHolder;
struct ILocomotiveService;
struct IStateSaver;
struct ITutorialService;
class LoadingChain;
class LoadingProcessor;
class MissionContext;
class MissionTriggerContext;
class MultipleProgressable;
class QuestContext;
class RewardDebts;
class SignalBus;
class TutorialContext;
struct ILocationInitializeSystem;

/// Removes the entities of a location from the contexts.
class LocationEntities {
public:
    LocationEntities(GameContext& game, MissionTriggerContext& missionTriggers)
        : game_(game), missionTrigger_(missionTriggers) {}
    /// Flags the location as destroyed, and everything that it owns, directly or through other objects.
    void Destroy(Uid location);

private:
    void DestroyOwned(Uid owner);

    GameContext& game_;
    MissionTriggerContext& missionTrigger_;
};

/// A trip takes many frames, in which the game goes on. That is why the entities of the old location are removed before
/// the new one is set up.
class ALocationService : public Implements<ILocationService, IInitializable> {
public:
    ~ALocationService() override;

    void Initialize() final;
    bool IsLocationWaitLoad() const final { return stage_ == EStage::Loading; }
    bool IsLocationLoaded() const final { return stage_ == EStage::Arrived; }
    void LoadLocation(ELocationType locationType, std::function<void(bool arrived)> ended) final;
    void LeaveLocation(std::function<void()> onCompleted) final;

protected:
    /// Adds the steps for each half of a trip.
    virtual void WriteLeave(LoadingChain& chain, const std::string& scene) = 0;
    virtual void WriteLoad(LoadingChain& chain, const std::string& scene) = 0;
    /// Moves the train to the track of the loaded location, and sets the location's mist.
    virtual void MoveTrain();

    // --- steps for `WriteLeave` and `WriteLoad` ---

    /// Reads the save of the next location, if that location is known. The old location is still complete then.
    void ReadNext(LoadingChain& chain, float patience);
    void CompleteTutorial(LoadingChain& chain);
    void SaveAndDestroy(LoadingChain& chain);
    void SaveGeneral(LoadingChain& chain);
    void ForgetLocation();
    void SetUp();

    Engine& engine_ = Need();
    SignalBus& bus_ = Need();
    GameContext& game_ = Need();
    ILoadingProgressHolder& progressHolder_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocomotiveService& locomotive_ = Need();
    std::shared_ptr<MultipleProgressable> progress_; // of the present trip, if the player sees it
    Subscription shown_;

private:
    /// How far a trip has come.
    enum class EStage {
        Reading, // the next location's save is being read; nothing of the old location is gone
        Leaving, // or no location is loaded
        Loading, // the next location is loaded and set up
        Arrived, // the location can be played
    };

    /// Runs the steps that `write` adds for this stage. Then calls `ended`.
    void Run(const std::function<void(LoadingChain&)>& write, std::function<void()> ended);
    void End();
    void Fail(const std::exception& error);
    bool IsBusy(std::string_view wanted) const;
    void DestroyEntities();
    void Load(ELocationType locationType, const std::string& scene);
    void ReportEnd(bool arrived);
    void Halt(bool halts);

    EnvironmentContext& environment_ = Need();
    TutorialContext& tutorial_ = Need();
    MissionContext& mission_ = Need();
    QuestContext& quest_ = Need();
    MissionTriggerContext& missionTrigger_ = Need();
    LocationEntities entities_{game_, missionTrigger_};
    ILocationSceneBase& scenes_ = Need();
    IGameLocationViewHolder* gameView_ = Need(); // null in the wave mode
    ILocationStateDaoHolder& savedLocation_ = Need();
    ILocationStateDaoFactory& savedLocations_ = Need();
    IFogService& fog_ = Need();
    IStateSaver& saver_ = Need();
    RewardDebts& debts_ = Need();
    ITutorialService& tutorialService_ = Need();
    IWayToMenu* menu_ = Need(); // null if there is no menu
    std::vector<IOnLoadLocationHandler*> loadHandlers_ = Need();
    std::vector<IOnUnloadLocationHandler*> unloadHandlers_ = Need();
    std::vector<ILocationInitializeSystem*> systems_ = Need();

    EStage stage_ = EStage::Leaving;
    bool isHalted_ = false;
    std::optional<ELocationType> left_, next_; // `next_` only until its save has been read
    std::function<void(bool arrived)> onEnd_;
    std::shared_ptr<LoadingProcessor> chain_; // null while no steps are running
    Subscription ended_;
};
