/*
 * Moves the game between the splash screen, the menu and a match. Each switch is written as a
 * chain of steps, which Run hands to a processor; Run lets one switch run at a time, shows its
 * progress and cleans up after a failure. When a match fails after the menu is gone, FindFault
 * tries it without the save and then with it, to learn which is to blame. The way back to the menu
 * ends in ShowMenu, which shows the text left in message_.
 */
#include "ui/menu/scene_loading_manager.h"

#include "engine/container/scene_containers.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "model/signals/prompts.h"
#include "model/systems/bootstrap.h"
#include "model/tables/tables.h"
#include "world/patient_reading.h"
#include "world/state_dao.h"

struct ConfirmationWindow;
struct LoadingWindow;
struct LoadWindow;

namespace {

/// Waits for the store, but only for a limited time.
class WaitPurchaseInitializeProcess final : public Process, public IProgressable {
public:
    WaitPurchaseInitializeProcess(Timers& timers, IPurchase& purchase, float waitTime)
        : timers_(timers), purchase_(purchase), waitTime_(waitTime) {}
    void Do(std::function<void()> complete) override {
        if (purchase_.IsInitialized()) return complete();
        // The answer completes the step one frame later. That timer takes the place of the long
        // wait in timeout_, so that complete runs only once.
        initialized_ =
            purchase_.Initialized().First().Subscribe([this, complete] { timeout_ = timers_.NextFrame(complete); });
        timeout_ = timers_.After(
            waitTime_,
            [this, complete] {
                // Ended first, so that a store which answers later does not complete the step a
                // second time.
                initialized_.End();
                complete();
            },
            TimeIn::Unscaled);
    }
    // The length of the wait is unknown, so the step reports a fixed half.
    float Progress() const override { return 0.5f; }

private:
    Timers& timers_;
    IPurchase& purchase_;
    float waitTime_;
    Subscription initialized_, timeout_;
};

// Compares texts, because by now the fault is only a string and no longer an exception.
bool IsOutOfMemory(const std::string& fault) { return fault == std::bad_alloc().what(); }

} // namespace

std::string DoesNotStart(std::string fault, Resources& resources) {
    if (IsOutOfMemory(fault)) fault = "There is not enough memory";
    else
        FrameLoop::Guarded([&] {
            // A fault in the tables replaces the given text, which may be only its consequence. If
            // the tables have none, the given text stays.
            if (auto faults = Tables::Check(resources); !faults.empty()) fault = faults.front();
        });
    return Format("The game cannot start: {0}. Your save has not been changed.", fault);
}

void SceneLoadingManager::LoadMenuFromSplash() {
    Run("LoadMenuFromSplash", [&](LoadingChain& chain) {
        // The store may hold up this road twice, for up to 5 seconds before the menu's context
        // runs and up to 2 after it, so 7 in all.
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
    auto write = [this](LoadingChain& chain) {
        chain.OpenLoadingWindow();
        EnterMatch(chain);
    };
    Run("LoadGameFromMenu", write, [this](const std::string& fault, std::string reason) {
        // While the menu is still loaded, an alert on it is enough. Once it has been unloaded, the
        // failed match has to be cleared away first, and FindFault does that.
        if (!engine_.scenes.Find(SceneNames::MENU)) return FindFault(fault, std::move(reason));
        saves_.EndLoading();
        ShowAlert(bus_, Explained(fault, std::move(reason)));
    });
}

std::string SceneLoadingManager::Explained(const std::string& fault, std::string reason) {
    // The order matters: after a lack of memory TurnBack() is not called, so the player's place
    // does not change.
    if (IsOutOfMemory(fault) || !locationSceneNameProvider_.TurnBack()) return reason;
    return reason + " Next time you will begin where you set out.";
}

void SceneLoadingManager::EnterMatch(LoadingChain& chain) {
    // Read while the chain is written, not when its steps run. In FindFault the logged time
    // therefore includes the trial match.
    float start = engine_.clock.UnscaledTime();
    ReadPatiently(chain, engine_.clock, [this](bool isLastTry) {
        saves_.BeginLoading(isLastTry);
        location_ = locationSceneNameProvider_.SceneName();
    });
    chain
        .PreloadNamed([this] { // so that an unknown location fails before anything is loaded
            // A function, because location_ gets its value from the step above. A plain list would
            // be built while the chain is written and would hold the previous location.
            return std::vector<std::string>{location_, SceneNames::GAME};
        })
        .ScheduleDelay(1)
        .SetActiveScene(SceneNames::GAME)
        .ScheduleDelay(1)
        .UnloadScene(SceneNames::MENU)
        .ScheduleDelay(1)
        .RunContext(SceneContexts::GAME_CONTEXT);
    AwaitMatch(chain);
    chain
        .Do([this] {
            // Reached only after AwaitMatch has passed. The message is dropped because the match
            // runs after all, for example on the second try in FindFault.
            saves_.EndLoading();
            message_.clear();
        })
        .Until([this] { return !Match().Resolve<IBootstrap>().IsInFirstRun(); })
        .ScheduleInterval(28)
        .ProjectWindowBack()
        .Do([this, start] {
            Log::Info("[SceneLoadingManager] Load time: {0} -> {1}", location_, engine_.clock.UnscaledTime() - start);
        });
}

// Only for steps after RunContext(GAME_CONTEXT), as the container has to exist. EndMatch looks it
// up by itself, because it must also cope with none.
Container& SceneLoadingManager::Match() const {
    return *SceneContainer::Find(engine_.scenes, SceneContexts::GAME_CONTEXT)->GetContainer();
}

void SceneLoadingManager::AwaitMatch(LoadingChain& chain) {
    chain.ActiveLocationContext(SceneContexts::GAME_CONTEXT)
        .ScheduleOn(EFrameType::Frame)
        .ScheduleOn(EFrameType::Frame)
        .Until([this] { return !Match().IsComingUp(); })
        .Do([this] {
            // The container may finish coming up although the systems did not start. Throwing
            // turns this into a failure of the chain, which reaches the handler given to Run.
            if (!Match().Resolve<IBootstrap>().IsInitialized()) throw std::runtime_error("The match does not start");
        });
}

void SceneLoadingManager::FindFault(const std::string& fault, std::string reason) {
    message_ = std::move(reason);
    // If no save was loaded, there is nothing to compare, and after a lack of memory another two
    // starts would not help.
    if (!saves_.HasLoaded() || IsOutOfMemory(fault)) return LoadMenuFromGame();
    // Shared, because the steps and the failure handler both run after this function has returned.
    auto comesUpWithout = std::make_shared<bool>(false);
    auto write = [this, comesUpWithout](LoadingChain& chain) {
        chain.OpenLoadingWindow().Preload({SceneNames::MENU});
        LeaveMatch(chain);
        // Here location_ can be read at once, as the failed start has already set it.
        chain
            .Do([this] {
                saves_.BeginTrial();
                savedState_.Value(nullptr);
            })
            .Preload({location_, SceneNames::GAME})
            .SetActiveScene(SceneNames::GAME)
            .RunContext(SceneContexts::GAME_CONTEXT)
            .Do([this] { Match().Resolve<IBootstrap>().Pause(true); }); // this match is only a test
        AwaitMatch(chain);
        LeaveMatch(chain);
        chain.Do([comesUpWithout] { *comesUpWithout = true; });
        EnterMatch(chain); // a second try, as the cause of the failure may be gone
    };
    Run("FindFault", write, [this, comesUpWithout](const std::string& fault, const std::string&) {
        bool hasBegun = !engine_.scenes.Find(SceneNames::MENU); // otherwise the save was not used yet
        // If the trial fails too, the save is not blamed and the first message stays, perhaps with
        // the note about the trip. If the trial succeeds and the second start fails with the menu
        // already gone, the save is blamed and GoBack() supplies the message. Otherwise the first
        // message stays as it is.
        if (!*comesUpWithout) message_ = Explained(fault, std::move(message_));
        else if (hasBegun && !IsOutOfMemory(fault)) message_ = saves_.GoBack();
        LoadMenuFromGame();
    });
}

void SceneLoadingManager::LoadMenuFromGame() {
    // This covers a loading that is not a switch of this class. If a switch is running, the call
    // goes on to Run, which logs and drops it.
    if (!processor_ && progress_.Value()) { // wait until the player has arrived
        waiting_ = engine_.timers.NextFrame([this] { LoadMenuFromGame(); });
        return;
    }
    Run("LoadMenuFromGame", [this](LoadingChain& chain) {
        chain.OpenLoadingWindow();
        // After a failed FindFault the menu can be loaded already.
        if (!engine_.scenes.Find(SceneNames::MENU)) chain.Preload({SceneNames::MENU});
        LeaveMatch(chain);
        ShowMenu(chain);
    });
}

void SceneLoadingManager::LeaveForMenu(std::string reason) {
    message_ = std::move(reason);
    LoadMenuFromGame();
}

void SceneLoadingManager::LeaveMatch(LoadingChain& chain) {
    // MENU must be loaded by now, since it becomes the active scene and is the only one to remain.
    chain.SetActiveScene(SceneNames::MENU)
        .Do([this] { // cancels open questions while the code behind them still exists
            CloseWindow<LoadWindow>(bus_, EWindowLayer::Project);
            CloseWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
        })
        .Do([this] { EndMatch(); })
        .UnloadScenes([&scenes = engine_.scenes] {
            std::vector<std::string> match{SceneNames::GAME}; // unloaded first, because it shows the location
            for (const Scene* scene : scenes.Loaded())        // the player may have travelled since the start
                if (scene->Name() != SceneNames::MENU) match.push_back(scene->Name());
            return match;
        });
}

void SceneLoadingManager::EndMatch() {
    auto* scene = SceneContainer::Find(engine_.scenes, SceneContexts::GAME_CONTEXT);
    Container* match = scene ? scene->GetContainer().get() : nullptr;
    // There is no container if the match failed before its context ran. One that is still coming
    // up is not ended, as its systems may not be there yet.
    if (match && !match->IsComingUp()) match->Resolve<IBootstrap>().End();
}

void SceneLoadingManager::ShowMenu(LoadingChain& chain) {
    chain.RunContext(SceneContexts::MENU_CONTEXT).ScheduleInterval(5).ProjectWindowBack().Do([this] {
        saves_.EndLoading(); // if that has not happened yet
        // The exchange empties message_, so that the next return to the menu does not show it
        // again.
        if (!message_.empty()) ShowAlert(bus_, std::exchange(message_, {}));
    });
}

void SceneLoadingManager::Run(std::string_view road, const std::function<void(LoadingChain&)>& write,
                              std::function<void(const std::string& fault, std::string reason)> failed) {
    if (processor_) {
        Log::Error("[SceneLoadingManager] {0}: another scene is being loaded", road);
        return;
    }
    auto processor = std::make_shared<LoadingProcessor>();
    LoadingChain chain(engine_, bus_, *processor);
    // Only records the steps. They run after DoProcess, so whatever they capture has to live until
    // then.
    write(chain);
    chain.Do([this] { End(); });
    // The original error is usually logged earlier, in a callback. What arrives here is only its consequence.
    auto first = std::make_shared<std::string>();
    // The failure handler holds this subscription, so listening lasts as long as the handler does.
    auto heard = std::make_shared<Subscription>(Log::OnMessage([first](const LogMessage& message) {
        if (first->empty() && message.level == ELogLevel::Exception) *first = message.text;
    }));
    processor->OnFailure([this, failed, first, heard](const std::exception& error) {
        if (failed) Log::Error("[SceneLoadingManager] {0}", error.what());
        else Log::Exception(error);
        CloseWindow<LoadingWindow>(bus_, EWindowLayer::Project);
        // Must come before failed(), which may start the next switch: Run refuses one while
        // processor_ is set.
        End();
        if (!failed) return;
        // If a callback logged an exception and the chain then stopped with "The match does not
        // start", the fault is the text of the logged one.
        std::string fault = first->empty() ? error.what() : *first;
        // A SaveError already has a text meant for the player. Other errors are put into words by
        // DoesNotStart.
        bool isForPlayer = dynamic_cast<const SaveError*>(&error);
        failed(fault, isForPlayer ? error.what() : DoesNotStart(fault, engine_.resources));
    });
    // Set before DoProcess, because End clears it, and a chain could end within that call.
    processor_ = processor;
    // A weak pointer, so that the progress display does not keep a finished processor alive.
    shown_ = progress_.Show(std::make_shared<Progressable>([road = std::weak_ptr(processor)] {
        auto alive = road.lock();
        return alive ? alive->Progress() : 0;
    }));
    processor->DoProcess();
}

void SceneLoadingManager::End() {
    shown_.End();
    // Keeps the processor until the next frame, as one of its steps still runs.
    ended_ = engine_.timers.NextFrame([ended = std::exchange(processor_, nullptr)] {});
}
