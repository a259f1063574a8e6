// Brings a place up and leaves it again.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"
#include "model/records/keys.h"
#include "model/uid.h"
#include "world/state_dao.h"

/// One location is up at a time, as a scene on top of the game's. What it does takes many frames.
class ILocationService {
public:
    virtual ~ILocationService() = default;
    /// From the request until the location is set up.
    virtual bool IsLocationWaitLoad() const = 0;
    /// A location is up and can be played.
    virtual bool IsLocationLoaded() const = 0;
    virtual void PreloadTransitionTunnel() = 0;
    /// Leaves the location that is up first. `ended` hears whether the player has arrived. He stays where he is while
    /// another request is under way, and if the next location, or what was saved of it, cannot be read. If it does not
    /// come up once the old one has gone, he finds himself in the menu.
    virtual void LoadLocation(ELocationType locationType, std::function<void(bool arrived)> ended = nullptr) = 0;
    /// `onCompleted` is called when its scene is gone.
    virtual void LeaveLocation(std::function<void()> onCompleted) = 0;
};

/// Which scene a new match opens first.
class ILocationSceneNameProvider {
public:
    virtual ~ILocationSceneNameProvider() = default;
    /// Reads the saved game each time.
    virtual std::string SceneName() = 0;
    /// The match does not come up there. If the player was on his way, the next one begins where he set out; false if
    /// he was not.
    virtual bool TurnBack() { return false; }
};

/// For whoever stands nowhere, because no place came up.
class IWayToMenu {
public:
    virtual ~IWayToMenu() = default;
    /// There he reads why.
    virtual void LeaveForMenu(std::string reason) = 0;
};

/// Those who prepare for a location: told when its scene stands and the train is there, before it is set up.
class IOnLoadLocationHandler {
public:
    virtual ~IOnLoadLocationHandler() = default;
    virtual void OnLoadLocation() = 0;
};
/// Told when the entities of a location are gone, before its scene is.
class IOnUnloadLocationHandler {
public:
    virtual ~IOnUnloadLocationHandler() = default;
    virtual void OnUnloadLocation() = 0;
};

class Engine;
class EnvironmentContext;
class GameContext;
class IFogService;
class IGameLocationViewHolder;
class ILoadingProgressHolder;
class ILocationSceneBase;
class ILocationStateDaoFactory;
class ILocationViewHolder;
class ILocomotiveService;
class IStateSaver;
class ITutorialService;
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

/// What a location consists of in the contexts, and how it goes.
class LocationEntities {
public:
    LocationEntities(GameContext& game, MissionTriggerContext& missionTriggers)
        : game_(game), missionTrigger_(missionTriggers) {}
    /// Flags the location, and all that it owns, as destroyed: first what belongs to its things, then these.
    void Destroy(Uid location);

private:
    void DestroyOwned(Uid owner);

    GameContext& game_;
    MissionTriggerContext& missionTrigger_;
};

/// One location is up at a time, as a scene on top of the game's. Going from one to another takes many frames, in which
/// the game goes on, so what belongs to the old place is swept before the new one is set up.
class ALocationService : public Implements<ILocationService, IInitializable> {
public:
    ~ALocationService() override;

    void Initialize() final;
    bool IsLocationWaitLoad() const final { return isWaitLoad_; }
    bool IsLocationLoaded() const final { return isLoaded_; }
    void LoadLocation(ELocationType locationType, std::function<void(bool arrived)> ended) final;
    void LeaveLocation(std::function<void()> onCompleted) final;

protected:
    /// The steps of the two halves of a trip.
    virtual void WriteLeave(LoadingChain& chain, const std::string& scene) = 0;
    virtual void WriteLoad(LoadingChain& chain, const std::string& scene) = 0;
    /// Onto the track of the location that has come up, and into its mist.
    virtual void MoveTrain();

    // --- of which these are some ---

    /// What was saved of the next location, if it is known. Nothing of the old one has gone by then.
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
    std::shared_ptr<MultipleProgressable> progress_; // of the present trip, if somebody is to see it
    Subscription shown_;

private:
    /// Takes the steps that `write` writes down, as the first or second half of a trip; then calls `ended`.
    void Run(int half, const std::function<void(LoadingChain&)>& write, std::function<void()> ended);
    void End();
    void Fail(int half, const std::exception& error);
    bool IsBusy(std::string_view wanted) const;
    void DestroyEntities();
    void Load(ELocationType locationType, const std::string& scene);
    void Tell(bool arrived);
    void Halt(bool halts);

    EnvironmentContext& environment_ = Need();
    TutorialContext& tutorial_ = Need();
    MissionContext& mission_ = Need();
    QuestContext& quest_ = Need();
    MissionTriggerContext& missionTrigger_ = Need();
    LocationEntities entities_{game_, missionTrigger_};
    ILocationSceneBase& scenes_ = Need();
    IGameLocationViewHolder* gameView_ = Need(); // none in a match of waves
    ILocationStateDaoHolder& savedLocation_ = Need();
    ILocationStateDaoFactory& savedLocations_ = Need();
    IFogService& fog_ = Need();
    IStateSaver& saver_ = Need();
    RewardDebts& debts_ = Need();
    ITutorialService& tutorialService_ = Need();
    IWayToMenu* menu_ = Need(); // there may be none
    std::vector<IOnLoadLocationHandler*> loadHandlers_ = Need();
    std::vector<IOnUnloadLocationHandler*> unloadHandlers_ = Need();
    std::vector<ILocationInitializeSystem*> systems_ = Need();

    bool isWaitLoad_ = false, isLoaded_ = false, isHalted_ = false;
    std::optional<ELocationType> left_, next_; // the next one until it has been read
    std::function<void(bool arrived)> told_;
    std::shared_ptr<LoadingProcessor> chain_; // while it runs
    Subscription ended_;
};
