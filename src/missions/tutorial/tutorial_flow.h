// A tutorial is a list of steps. Each shows something and waits until the player has done it.
#pragma once

#include "engine/interface.h"
#include "engine/streams/stream.h"
#include "engine/time/timers.h"
#include "world/tutorial_info.h"

namespace VzTutorial {

struct IStepExecutor : Interface {
    /// The number of frames between this step and the next one.
    virtual int DelayFramesAfterReset() const = 0;
    virtual void Execute() = 0;
    virtual void Reset() = 0;
};

struct ICondition : Interface {
    virtual const Stream<bool>& Satisfied() const = 0;
    /// Starts to watch for the condition.
    virtual void Configure() = 0;
    /// Stops watching, and forgets what happened.
    virtual void Clear() = 0;
};

struct Step {
    std::string Name;
    int Index = 0; // steps run in this order; there must be no gaps
    std::shared_ptr<IStepExecutor> Executor;
    std::shared_ptr<ICondition> SuccessCondition;
};

class TutorialFlow {
public:
    TutorialFlow(std::vector<Step> steps, std::string type, ITutorialPersistenceManager& persistence, Timers& timers)
        : steps_(std::move(steps)), type_(std::move(type)), persistence_(persistence), timers_(timers) {}

    TutorialFlow& SetStartCondition(std::shared_ptr<ICondition> condition) {
        startCondition_ = std::move(condition);
        return *this;
    }
    TutorialFlow& SetActivateAction(std::function<void()> action) {
        activateAction_ = std::move(action);
        return *this;
    }
    TutorialFlow& SetCompleteAction(std::function<void()> action) {
        completeAction_ = std::move(action);
        return *this;
    }
    void SetData(std::string data) { data_ = std::move(data); }

    /// Waits for the start condition from now on.
    TutorialFlow& Configure();
    /// Starts or resumes with the step after `CompletedStepIndex`.
    void ActivateTutorialFlow();
    void Complete();
    void Reset();

    /// The owner sets this to the stored index, or to −1 for a new tutorial, whose first step has index 0.
    int CompletedStepIndex = 0;
    bool Running() const { return running_; }
    TutorialInfo Info() const { return {type_, CompletedStepIndex, completed_, data_}; }
    /// Sends true when the tutorial is completed.
    const Stream<bool>& CompletedSbj() const { return completedSbj_; }
    const Step* GetStepByIndex(int index) const;

private:
    void Process();
    void HandleSatisfied(const Step& step);

    std::vector<Step> steps_;
    std::string type_;
    ITutorialPersistenceManager& persistence_;
    Timers& timers_;
    std::shared_ptr<ICondition> startCondition_;
    std::function<void()> activateAction_, completeAction_;
    std::optional<std::string> data_;
    Subject<bool> completedSbj_;
    bool running_ = false, completed_ = false;
    bool starting_ = false, satisfied_ = false; // state of the present step
    Subscription start_, step_, delay_;
};

} // namespace VzTutorial
