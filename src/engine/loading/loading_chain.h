// Describes the way from one scene to another:
//
//     LoadingChain(engine, signalBus, processor)
//         .OpenLoadingWindow().Preload({"Game", location}).SetActiveScene("Game")…
#pragma once

#include "engine/data/enums.h"
#include "engine/loading/loading_processor.h"
#include "engine/signals/signal_bus.h"

class Engine;
class SceneContainer;

ENUM(EFrameType, Frame, LateFrame, FixedStep, EndOfFrame)

/// Runs several steps at the same time. Completes when all of them have completed.
class ParallelProcess final : public Process, public IProgressable {
public:
    explicit ParallelProcess(std::vector<std::unique_ptr<Process>> processes) : processes_(std::move(processes)) {}
    void Do(std::function<void()> complete) override;
    float Progress() const override;

private:
    std::vector<std::unique_ptr<Process>> processes_;
    size_t completed_ = 0;
};

/// How long the loading window takes to cover the screen.
inline constexpr float LoadingFadeS = 0.4f;

/// Each method adds a step and returns the chain.
class LoadingChain {
public:
    LoadingChain(Engine& engine, SignalBus& signalBus, ILoadingProcessor& processor)
        : engine_(engine), bus_(signalBus), processor_(processor) {}

    LoadingChain& AddProcess(std::unique_ptr<Process> process) {
        processor_.AddProcess(std::move(process));
        return *this;
    }
    template <std::derived_from<Process> T, class... Args>
    LoadingChain& AddProcess(Args&&... args) {
        return AddProcess(std::make_unique<T>(std::forward<Args>(args)...));
    }
    LoadingChain& Parallel(std::vector<std::unique_ptr<Process>> processes) {
        return AddProcess<ParallelProcess>(std::move(processes));
    }
    LoadingChain& Do(std::function<void()> action);

    // --- waiting ---

    /// In real time, whatever the speed of the game.
    LoadingChain& ScheduleDelay(float seconds);
    /// Waits for the next event of this type, such as the end of a frame.
    LoadingChain& ScheduleOn(EFrameType type);
    LoadingChain& ScheduleInterval(int count, EFrameType type = EFrameType::Frame);

    /// Checks the condition now, and then once a frame.
    LoadingChain& Until(std::function<bool()> condition);

    // --- scenes ---

    /// Loads scenes at the same time, in addition to the present ones. Their objects become active `delayBeforeActive`
    /// seconds after loading.
    LoadingChain& Preload(std::vector<std::string> scenes, float delayBeforeActive = 0) {
        return PreloadNamed([scenes = std::move(scenes)] { return scenes; }, delayBeforeActive);
    }
    /// Calls `scenes` when this step begins.
    LoadingChain& PreloadNamed(std::function<std::vector<std::string>()> scenes, float delayBeforeActive = 0);
    LoadingChain& SetActiveScene(std::string scene);
    /// Calls `scenes` when this step begins. Unloads these scenes in one frame, and skips those that are not loaded.
    LoadingChain& UnloadScenes(std::function<std::vector<std::string>()> scenes);
    LoadingChain& UnloadScene(std::string scene) {
        return UnloadScenes([scene = std::move(scene)] { return std::vector{scene}; });
    }
    /// Runs the scene container that is on the object `name`.
    LoadingChain& RunContext(std::string name);
    /// Runs the container of the location that has just been loaded, as a child of the scene container of that name.
    LoadingChain& ActiveLocationContext(std::string sceneContextName);

    // --- what the player sees during loading ---

    /// Fades in the loading window, which hides the next steps.
    LoadingChain& OpenLoadingWindow();
    /// Returns to the window that was open before the loading window.
    LoadingChain& ProjectWindowBack();

private:
    Engine& engine_;
    SignalBus& bus_;
    ILoadingProcessor& processor_;
};
