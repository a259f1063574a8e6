/*
 * Supplies the steps of a loading chain. Each step is a `Process`: `Do` starts its work, and the
 * given `complete` is called when the work is over, either within `Do` or from a later callback of
 * the loop, a timer or a scene operation. Steps that wait keep their `Subscription` in a member,
 * so that the callback can end it before it completes. The methods of `LoadingChain` wrap their
 * arguments into such steps and return the chain for the next call; the work itself starts only
 * with `Do`.
 */
#include "engine/loading/loading_chain.h"

#include "engine/container/scene_containers.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/loading/scene_processes.h"
#include "engine/signals/windows.h"

struct LoadingWindow;

namespace {

// Completes within the same call. If the callback throws, the exception leaves `Do` and `complete`
// is not called.
class ActionProcess final : public Process {
public:
    explicit ActionProcess(std::function<void()> callback) : callback_(std::move(callback)) {}
    void Do(std::function<void()> complete) override {
        callback_();
        complete();
    }

private:
    std::function<void()> callback_;
};

/// Runs a `Gradual` over several frames. An exception after the first frame is reported when the next step starts.
class GradualProcess final : public Process {
public:
    GradualProcess(FrameLoop& loop, std::function<Gradual()> begin, std::shared_ptr<std::exception_ptr> fault)
        : loop_(loop), begin_(std::move(begin)), fault_(std::move(fault)) {}
    void Do(std::function<void()> complete) override {
        work_ = begin_();
        // The first part of the work runs right here, outside the `try` below, so its exceptions
        // go straight to the caller. Work that ends within this part needs no subscription.
        if (!GoOn()) return complete();
        frame_ = loop_.On(EPhase::Loading, [this, complete = std::move(complete)] {
            // An exception is stored instead of leaving the frame loop. The step then completes
            // like a finished one, which lets the next step start and report it.
            try {
                if (GoOn()) return;
            } catch (...) {
                *fault_ = std::current_exception();
            }
            // Ended before completing, so that the finished work is not stepped again in a later
            // frame.
            frame_.End();
            complete();
        });
    }

private:
    // Returns true if work is left for another frame. The time is checked after a step, not
    // before, so each call advances the work even in a frame that is already late.
    bool GoOn() {
        while (work_->Step())
            if (loop_.IsLate()) return true;
        return false;
    }

    FrameLoop& loop_;
    std::function<Gradual()> begin_;
    std::shared_ptr<std::exception_ptr> fault_;
    std::optional<Gradual> work_;
    Subscription frame_;
};

/// Runs an action and completes in the next frame.
class NextFrameProcess final : public Process {
public:
    NextFrameProcess(Timers& timers, std::function<void()> action) : timers_(timers), action_(std::move(action)) {}
    void Do(std::function<void()> complete) override {
        action_();
        // The action has run by now; only the completion waits for the next frame.
        next_ = timers_.NextFrame(std::move(complete));
    }

private:
    Timers& timers_;
    std::function<void()> action_;
    Subscription next_;
};

/// Completes once the window covers the screen. It does not count in the loading progress.
class OpenLoadingWindowProcess final : public Process {
public:
    OpenLoadingWindowProcess(Timers& timers, SignalBus& bus) : timers_(timers), bus_(bus) {}
    void Do(std::function<void()> complete) override {
        OpenWindow<LoadingWindow>(bus_, EWindowLayer::Project);
        // Unscaled time keeps the wait as long as the fade, even if the game's time is slowed or
        // stopped.
        covered_ = timers_.After(LoadingFadeS, std::move(complete), TimeIn::Unscaled);
    }

private:
    Timers& timers_;
    SignalBus& bus_;
    Subscription covered_;
};

EPhase PhaseOf(EFrameType type) {
    switch (type) {
    case EFrameType::Frame: return EPhase::Streams;
    case EFrameType::LateFrame: return EPhase::AfterFrame;
    case EFrameType::FixedStep: return EPhase::Fixed;
    case EFrameType::EndOfFrame: return EPhase::EndOfFrame;
    }
    // Reached only by a value that none of the cases names, such as a number cast to the type.
    throw std::out_of_range(Format("[LoadingChain] {0} is no EFrameType", static_cast<int>(type)));
}

class ScheduleNextFrameProcess final : public Process {
public:
    ScheduleNextFrameProcess(Engine& engine, EFrameType type) : engine_(engine), type_(type) {}
    void Do(std::function<void()> complete) override {
        // Two of the types have a timer of their own. The others listen to their phase of the loop
        // and stop at its first run.
        if (type_ == EFrameType::Frame) next_ = engine_.timers.NextFrame(std::move(complete));
        else if (type_ == EFrameType::EndOfFrame) next_ = engine_.timers.EndOfNextFrame(std::move(complete));
        else
            next_ = engine_.loop.On(PhaseOf(type_), [this, complete = std::move(complete)] {
                next_.End();
                complete();
            });
    }

private:
    Engine& engine_;
    EFrameType type_;
    Subscription next_;
};

class ScheduleIntervalFrameProcess final : public Process, public IProgressable {
public:
    ScheduleIntervalFrameProcess(FrameLoop& loop, EFrameType type, int frameCount)
        : loop_(loop), type_(type), frameCount_(frameCount) {}
    void Do(std::function<void()> complete) override {
        tick_ = loop_.On(PhaseOf(type_), [this, complete = std::move(complete)] {
            // With a count of 3, the first two runs return at 1 and 2, and the third completes.
            if (++counter_ < frameCount_) return;
            tick_.End();
            complete();
        });
    }
    // Both numbers are converted first, since dividing integers would give 0 until the end: 1 of 4
    // runs is 0.25.
    float Progress() const override { return static_cast<float>(counter_) / static_cast<float>(frameCount_); }

private:
    FrameLoop& loop_;
    EFrameType type_;
    int frameCount_, counter_ = 0;
    Subscription tick_;
};

class UntilProcess final : public Process {
public:
    UntilProcess(Timers& timers, std::function<bool()> condition) : timers_(timers), condition_(std::move(condition)) {}
    void Do(std::function<void()> complete) override {
        // A condition that already holds costs no frame. Otherwise it is asked again every frame,
        // so it should be cheap.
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

class ScheduleDelayProcess final : public Process, public IProgressable {
public:
    ScheduleDelayProcess(Engine& engine, float delayS) : engine_(engine), delayS_(delayS) {}
    void Do(std::function<void()> complete) override {
        tick_ = engine_.loop.On(EPhase::Streams,
                                [this, start = engine_.clock.UnscaledTime(), complete = std::move(complete)] {
                                    float elapsed = engine_.clock.UnscaledTime() - start;
                                    // With a delay of 2 s, 0.5 s gives 0.25. A delay of 0 must not
                                    // be divided by, and counts as full at once; the step still
                                    // completes only when this phase runs.
                                    progress_ = delayS_ > 0 ? std::clamp(elapsed / delayS_, 0.f, 1.f) : 1;
                                    if (elapsed < delayS_) return;
                                    tick_.End();
                                    complete();
                                });
    }
    float Progress() const override { return progress_; }

private:
    Engine& engine_;
    float delayS_, progress_ = 0;
    Subscription tick_;
};

class PreloadSceneProcess final : public Process, public IProgressable {
public:
    PreloadSceneProcess(Engine& engine, std::string sceneName, float delayBeforeActive)
        : engine_(engine), sceneName_(std::move(sceneName)), delayBeforeActive_(delayBeforeActive) {}
    void Do(std::function<void()> complete) override {
        operation_ = engine_.scenes.LoadAsync(sceneName_, LoadMode::Additive);
        // Completion depends on the operation alone; the delay below acts only by holding back the
        // activation.
        done_ = operation_->OnDone(std::move(complete));
        if (delayBeforeActive_ <= 0) return;
        operation_->AllowActivation(false);
        wait_ = engine_.loop.On(EPhase::Streams, [this] {
            // The delay is counted from the moment when progress reaches 0.9, not from the start
            // of loading. Activation is held back until then, so the check must not wait for 1.
            if (operation_->Progress() < 0.9f) return;
            // The timer takes the place of the phase subscription in `wait_`, as the progress need
            // not be watched any more.
            wait_ = engine_.timers.After(delayBeforeActive_, [this] { operation_->AllowActivation(true); });
        });
    }
    // There is no operation before `Do`, and the progress may be asked for earlier.
    float Progress() const override { return operation_ ? operation_->Progress() : 0; }

private:
    Engine& engine_;
    std::string sceneName_;
    float delayBeforeActive_;
    std::shared_ptr<SceneOperation> operation_;
    Subscription done_, wait_;
};

/// Loads all scenes at the same time.
class PreloadProcess final : public Process, public IProgressable {
public:
    PreloadProcess(Engine& engine, std::function<std::vector<std::string>()> sceneNames, float delayBeforeActive)
        : engine_(engine), sceneNames_(std::move(sceneNames)), delayBeforeActive_(delayBeforeActive) {}
    void Do(std::function<void()> complete) override {
        std::vector<std::unique_ptr<Process>> loads;
        // The names are asked for only now, so they can depend on what earlier steps have done.
        for (auto& scene : sceneNames_())
            loads.push_back(std::make_unique<PreloadSceneProcess>(engine_, scene, delayBeforeActive_));
        // Kept in a member, because the loads go on after this call returns. An empty list
        // completes at once.
        loads_.emplace(std::move(loads)).Do(std::move(complete));
    }
    float Progress() const override { return loads_ ? loads_->Progress() : 0; }

private:
    Engine& engine_;
    std::function<std::vector<std::string>()> sceneNames_;
    float delayBeforeActive_;
    std::optional<ParallelProcess> loads_;
};

class SceneUnloadProcess final : public Process, public IProgressable {
public:
    SceneUnloadProcess(Engine& engine, std::function<std::vector<std::string>()> sceneNames)
        : engine_(engine), sceneNames_(std::move(sceneNames)) {}
    void Do(std::function<void()> complete) override {
        // Shared by both branches below, so that progress becomes 1 before the next step can
        // start.
        auto done = [this, complete = std::move(complete)] {
            isCompleted_ = true;
            complete();
        };
        std::vector<std::string> names = sceneNames_();
        // Scenes that cannot be found are left out, so a chain may name scenes that are not
        // loaded.
        std::erase_if(names, [this](const std::string& name) { return !engine_.scenes.Find(name); });
        // With nothing left to unload, the step completes in the next frame rather than within
        // this call.
        if (!names.empty()) done_ = engine_.scenes.UnloadAsync(std::move(names))->OnDone(done);
        else done_ = engine_.timers.NextFrame(done);
    }
    float Progress() const override { return isCompleted_ ? 1 : 0; }

private:
    Engine& engine_;
    std::function<std::vector<std::string>()> sceneNames_;
    bool isCompleted_ = false;
    Subscription done_;
};

} // namespace

void ParallelProcess::Do(std::function<void()> complete) {
    // Without processes, no callback would ever come to complete the step.
    if (processes_.empty()) return complete();
    for (auto& process : processes_)
        process->Do([this, complete] {
            // A process may complete within its own `Do` without ending the whole too early: if
            // the first two of three do so, the count is 2 and the third is still started.
            if (++completed_ == processes_.size()) complete();
        });
}

// Averages only the processes that report progress: 0.5 and 1 beside one that reports none give
// 0.75. If none reports, the result stays 0 until all have completed, then jumps to 1.
float ParallelProcess::Progress() const {
    if (completed_ == processes_.size()) return 1;
    float sum = 0;
    int count = 0;
    for (auto& process : processes_)
        if (auto* progressable = dynamic_cast<const IProgressable*>(process.get())) {
            sum += progressable->Progress();
            count++;
        }
    return count ? sum / static_cast<float>(count) : 0;
}

LoadingChain& LoadingChain::Do(std::function<void()> action) { return AddProcess<ActionProcess>(std::move(action)); }
LoadingChain& LoadingChain::ScheduleDelay(float seconds) { return AddProcess<ScheduleDelayProcess>(engine_, seconds); }
LoadingChain& LoadingChain::ScheduleOn(EFrameType type) { return AddProcess<ScheduleNextFrameProcess>(engine_, type); }
LoadingChain& LoadingChain::ScheduleInterval(int count, EFrameType type) {
    // The process takes the type before the count, the reverse of this method.
    return AddProcess<ScheduleIntervalFrameProcess>(engine_.loop, type, count);
}

LoadingChain& LoadingChain::Until(std::function<bool()> condition) {
    return AddProcess<UntilProcess>(engine_.timers, std::move(condition));
}

LoadingChain& LoadingChain::PreloadNamed(std::function<std::vector<std::string>()> scenes, float delayBeforeActive) {
    return AddProcess<PreloadProcess>(engine_, std::move(scenes), delayBeforeActive);
}

LoadingChain& LoadingChain::SetActiveScene(std::string scene) {
    return AddProcess<SetActiveSceneProcess>(engine_.scenes, std::move(scene));
}
LoadingChain& LoadingChain::UnloadScenes(std::function<std::vector<std::string>()> scenes) {
    return AddProcess<SceneUnloadProcess>(engine_, std::move(scenes));
}

// Adds two steps: one runs the context over several frames, the next throws what went wrong in it.
// The context is looked up when the first step starts, so an earlier step of the same chain can
// load its scene.
LoadingChain& LoadingChain::RunContext(std::string name) {
    auto run = [&scenes = engine_.scenes, name = std::move(name)] {
        SceneContainer* context = SceneContainer::Find(scenes, name);
        if (!context) throw std::runtime_error("[RunContextProcess] Cannot find context with name: " + name);
        return context->RunGradually();
    };
    // Owned by both steps together, as the first writes the exception and the second reads it.
    auto fault = std::make_shared<std::exception_ptr>();
    return AddProcess<GradualProcess>(engine_.loop, std::move(run), fault).Do([fault] {
        // Stays null if the work succeeded or failed in its first part, whose exception has
        // already left the first step.
        if (*fault) std::rethrow_exception(*fault);
    });
}

LoadingChain& LoadingChain::ActiveLocationContext(std::string sceneContextName) {
    return Do([&scenes = engine_.scenes, name = std::move(sceneContextName)] {
        SceneContainer* context = SceneContainer::Find(scenes, name);
        if (!context) throw std::runtime_error("[ActiveLocationContextProcess] No scene context with name: " + name);
        // Runs the first location that has no container yet and leaves the others alone, so each
        // location needs its own call. If all have one, or there is no location, the step throws.
        for (LocationContainer* location : scenes.FindAll<LocationContainer>())
            if (!location->GetContainer()) return location->Run(context->GetContainer());
        throw std::runtime_error("[ActiveLocationContextProcess] Cannot find location context");
    });
}

LoadingChain& LoadingChain::OpenLoadingWindow() { return AddProcess<OpenLoadingWindowProcess>(engine_.timers, bus_); }
LoadingChain& LoadingChain::ProjectWindowBack() {
    // The window is told to close first, and the chain goes on one frame later.
    return AddProcess<NextFrameProcess>(engine_.timers,
                                        [&bus = bus_] { CloseWindow<LoadingWindow>(bus, EWindowLayer::Project); });
}
