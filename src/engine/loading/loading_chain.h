// Writes down a road between scenes:
//
//     LoadingChain(engine, signalBus, processor).OpenLoadingWindow().Preload({"Game",
//     location}).SetActiveScene("Game")…
#pragma once

#include "engine/data/enums.h"
#include "engine/loading/loading_processor.h"
#include "engine/signals/signal_bus.h"

class Engine;
class SceneContainer;

ENUM(EFrameType, Frame, LateFrame, FixedStep, EndOfFrame)

/// Side by side: it completes when all have.
class ParallelProcess final : public Process, public IProgressable {
public:
    explicit ParallelProcess(std::vector<std::unique_ptr<Process>> processes) : processes_(std::move(processes)) {}
    void Do(std::function<void()> complete) override;
    float Progress() const override;

private:
    std::vector<std::unique_ptr<Process>> processes_;
    size_t completed_ = 0;
};

/// How long the loading window takes to cover what was there.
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

    /// In real time, however fast the game's runs.
    LoadingChain& ScheduleDelay(float seconds);
    /// The next one of its kind.
    LoadingChain& ScheduleOn(EFrameType type);
    LoadingChain& ScheduleInterval(int count, EFrameType type = EFrameType::Frame);

    /// Asked now, and then once a frame.
    LoadingChain& Until(std::function<bool()> condition);

    // --- scenes ---

    /// On top of what is there, as one step. Each stands still for so long before its objects come to life.
    LoadingChain& Preload(std::vector<std::string> scenes, float delayBeforeActive = 0) {
        return PreloadNamed([scenes = std::move(scenes)] { return scenes; }, delayBeforeActive);
    }
    /// The names are asked for when their turn comes.
    LoadingChain& PreloadNamed(std::function<std::vector<std::string>()> scenes, float delayBeforeActive = 0);
    LoadingChain& SetActiveScene(std::string scene);
    /// In one frame. One that is not loaded is none the worse for it. The names are asked for when their turn comes.
    LoadingChain& UnloadScenes(std::function<std::vector<std::string>()> scenes);
    LoadingChain& UnloadScene(std::string scene) {
        return UnloadScenes([scene = std::move(scene)] { return std::vector{scene}; });
    }
    /// Runs the scene's container of that name.
    LoadingChain& RunContext(std::string name);
    /// Runs the container of the location that was loaded last, below that of a scene.
    LoadingChain& ActiveLocationContext(std::string sceneContextName);

    // --- what the player sees meanwhile ---

    /// Fades in; what follows is hidden.
    LoadingChain& OpenLoadingWindow();
    /// Back to what was there before the loading window.
    LoadingChain& ProjectWindowBack();

private:
    Engine& engine_;
    SignalBus& bus_;
    ILoadingProcessor& processor_;
};
