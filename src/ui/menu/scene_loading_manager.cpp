#include "ui/menu/scene_loading_manager.h"

#include "engine/container/scene_containers.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "model/signals/prompts.h"
#include "model/systems/bootstrap.h"
#include "world/state_dao.h"

struct ConfirmationWindow;
struct LoadingWindow;
struct LoadWindow;

namespace {

/// Waits for the store, but not for long.
class WaitPurchaseInitializeProcess final : public Process, public IProgressable {
public:
    WaitPurchaseInitializeProcess(Timers& timers, IPurchase& purchase, float waitTime)
        : timers_(timers), purchase_(purchase), waitTime_(waitTime) {}
    void Do(std::function<void()> complete) override {
        if (purchase_.IsInitialized()) return complete();
        initialized_ =
            purchase_.Initialized().First().Subscribe([this, complete] { timeout_ = timers_.NextFrame(complete); });
        timeout_ = timers_.After(
            waitTime_,
            [this, complete] {
                initialized_.End();
                complete();
            },
            TimeIn::Unscaled);
    }
    float Progress() const override { return 0.5f; }

private:
    Timers& timers_;
    IPurchase& purchase_;
    float waitTime_;
    Subscription initialized_, timeout_;
};

} // namespace

void SceneLoadingManager::LoadMenuFromSplash() {
    Run("LoadMenuFromSplash", [&](LoadingChain& chain) {
        chain.OpenLoadingWindow()
            .Preload({SceneNames::MENU})
            .AddProcess<WaitPurchaseInitializeProcess>(engine_.timers, purchase_, 5.f)
            .SetActiveScene(SceneNames::MENU)
            .UnloadScene(SceneNames::SPLASH)
            .RunContext(SceneContexts::MENU_CONTEXT)
            .ScheduleInterval(5)
            .AddProcess<WaitPurchaseInitializeProcess>(engine_.timers, purchase_, 2.f)
            .ProjectWindowBack();
    });
}

void SceneLoadingManager::LoadGameFromMenu() {
    auto write = [&](LoadingChain& chain) {
        saves_.BeginLoading();
        std::string location = locationSceneNameProvider_.SceneName();
        float start = engine_.clock.UnscaledTime();
        chain.OpenLoadingWindow()
            .Preload({location, SceneNames::GAME}) // an unknown location fails before anything is loaded
            .ScheduleDelay(1)
            .SetActiveScene(SceneNames::GAME)
            .ScheduleDelay(1)
            .UnloadScene(SceneNames::MENU)
            .ScheduleDelay(1)
            .RunContext(SceneContexts::GAME_CONTEXT)
            .ActiveLocationContext(SceneContexts::GAME_CONTEXT)
            .ScheduleOn(EFrameType::Frame)
            .ScheduleOn(EFrameType::Frame)
            .Until([this] { return !Match().IsComingUp(); })
            .Do([this] { ExpectMatch(); })
            .Until([this] { return !Match().Resolve<IBootstrap>().IsInFirstRun(); })
            .ScheduleInterval(28)
            .ProjectWindowBack()
            .Do([this, start, location] {
                Log::Info("[SceneLoadingManager] Load time: {0} -> {1}", location,
                          engine_.clock.UnscaledTime() - start);
            });
    };
    auto stay = [this](const char* reason) { // in the menu
        saves_.EndLoading();
        ShowAlert(bus_, reason);
    };
    try {
        Run("LoadGameFromMenu", write, [this] { LeaveBrokenMatch(); });
    } catch (const SaveError& error) {
        stay(error.what());
    } catch (const std::exception& error) {
        Log::Error("[SceneLoadingManager] {0}", error.what());
        stay("The game did not start. What you saved was kept as it is.");
    }
}

Container& SceneLoadingManager::Match() const {
    return *SceneContainer::Find(engine_.scenes, SceneContexts::GAME_CONTEXT)->GetContainer();
}

void SceneLoadingManager::ExpectMatch() const {
    if (!Match().Resolve<IBootstrap>().IsInitialized()) throw std::runtime_error("The match does not come up");
    saves_.EndLoading();
}

void SceneLoadingManager::LeaveBrokenMatch() {
    bool isMenuUp = engine_.scenes.Find(SceneNames::MENU);
    if (isMenuUp) return saves_.EndLoading();
    message_ = saves_.GoBack();
    LoadMenuFromGame();
}

void SceneLoadingManager::LoadMenuFromGame() {
    if (!processor_ && progress_.Value()) { // the player arrives first
        waiting_ = engine_.timers.NextFrame([this] { LoadMenuFromGame(); });
        return;
    }
    Run("LoadMenuFromGame", [&](LoadingChain& chain) {
        chain.OpenLoadingWindow()
            .Preload({SceneNames::MENU})
            .SetActiveScene(SceneNames::MENU)
            .UnloadScenes([&scenes = engine_.scenes] { // the player may have travelled since the match began
                std::vector<std::string> match{SceneNames::GAME};
                if (auto* location = scenes.FindFirst<LocationContainer>(true))
                    match.push_back(location->GetObject().GetScene().Name());
                return match;
            })
            .Do([this] { // whoever waited for an answer is gone
                CloseWindow<LoadWindow>(bus_, EWindowLayer::Project);
                CloseWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
            })
            .RunContext(SceneContexts::MENU_CONTEXT)
            .ScheduleInterval(5)
            .ProjectWindowBack()
            .Do([this] {
                saves_.EndLoading(); // or never was
                if (!message_.empty()) ShowAlert(bus_, std::exchange(message_, {}));
            });
    });
}

void SceneLoadingManager::Run(std::string_view road, const std::function<void(LoadingChain&)>& write,
                              std::function<void()> failed) {
    if (processor_) {
        Log::Error("[SceneLoadingManager] {0}: another scene is being loaded", road);
        return;
    }
    auto processor = std::make_shared<LoadingProcessor>();
    LoadingChain chain(engine_, bus_, *processor);
    write(chain);
    chain.Do([this] { End(); });
    processor->OnFailure([this, failed](const std::exception& error) {
        Log::Error("[SceneLoadingManager] {0}", error.what());
        CloseWindow<LoadingWindow>(bus_, EWindowLayer::Project);
        End();
        if (failed) failed();
    });
    processor_ = processor;
    shown_ = progress_.Show(std::make_shared<Progressable>([road = std::weak_ptr(processor)] {
        auto alive = road.lock();
        return alive ? alive->Progress() : 0;
    }));
    processor->DoProcess();
}

void SceneLoadingManager::End() {
    shown_.End();
    ended_ = engine_.timers.NextFrame([ended = std::exchange(processor_, nullptr)] {}); // one of its steps still runs
}
