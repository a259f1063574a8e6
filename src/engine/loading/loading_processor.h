// Moves between scenes: many steps that run strictly one after another.
#pragma once

#include "engine/container/service.h"

#include <concepts>
#include <exception>

struct IProgressable : Interface {
    /// 0 to 1.
    virtual float Progress() const = 0;
};

/// A step. It is made for one chain and runs once. If it is also `IProgressable`, it counts in the chain's progress.
class Process {
public:
    virtual ~Process() = default;
    /// Starts the step. The step must call `complete` once when it has finished, now or later.
    virtual void Do(std::function<void()> complete) = 0;
};

struct ILoadingProcessor : IProgressable {
    virtual ILoadingProcessor& AddProcess(std::unique_ptr<Process> process) = 0;
    template <std::derived_from<Process> T, class... Args>
    ILoadingProcessor& AddProcess(Args&&... args) {
        return AddProcess(std::make_unique<T>(std::forward<Args>(args)...));
    }

    /// Sets a callback for steps that throw at the start. If unset, the exception is logged. No further step runs.
    virtual ILoadingProcessor& OnFailure(std::function<void(const std::exception&)> failed) = 0;

    /// Starts the first step; throws if there is none. Each step that completes starts the next one, even if that was
    /// added later.
    virtual void DoProcess() = 0;
};

/// Destroying the processor ends its steps, so keep it until the last one has completed.
class LoadingProcessor final : public Implements<ILoadingProcessor> {
public:
    using ILoadingProcessor::AddProcess;
    ILoadingProcessor& AddProcess(std::unique_ptr<Process> process) override;
    ILoadingProcessor& OnFailure(std::function<void(const std::exception&)> failed) override;
    void DoProcess() override;

    /// The average of all steps that report their progress, finished or not; 0 if none does.
    float Progress() const override;

private:
    struct Road {
        std::vector<std::unique_ptr<Process>> steps;
        std::vector<const IProgressable*> progressables;
        std::function<void(const std::exception&)> failed;
        size_t started = 0, completed = 0;
        bool starting = false, broken = false;
    };
    static void StartNext(std::shared_ptr<Road> road);
    static void Complete(const std::shared_ptr<Road>& road, size_t step);

    std::shared_ptr<Road> road_ = std::make_shared<Road>();
};
