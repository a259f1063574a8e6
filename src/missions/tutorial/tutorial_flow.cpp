/*
 * Runs the steps of a tutorial one after another, driven by streams and a frame timer. Configure
 * waits for the start condition, ActivateTutorialFlow begins, and Process and HandleSatisfied then
 * hand over to each other until there is no step with the next index. CompletedStepIndex decides
 * where this begins, so it must be set before activation.
 */
#include "missions/tutorial/tutorial_flow.h"

#include "engine/log/log.h"

namespace VzTutorial {

static bool IsTrue(const bool& value) { return value; }

const Step* TutorialFlow::GetStepByIndex(int index) const {
    auto found = std::find_if(steps_.begin(), steps_.end(), [&](const Step& step) { return step.Index == index; });
    return found == steps_.end() ? nullptr : &*found;
}

TutorialFlow& TutorialFlow::Configure() {
    // Subscribed before Configure, so that a condition met while it is being configured is not
    // missed.
    start_ = startCondition_->Satisfied().Filter(IsTrue).Subscribe([this](bool) { ActivateTutorialFlow(); });
    startCondition_->Configure();
    return *this;
}

void TutorialFlow::ActivateTutorialFlow() {
    if (completed_) {
        Log::Error("Cannot activate tutorial, it has already been completed! Info: {0}", type_);
        return;
    }
    running_ = true;
    if (activateAction_) activateAction_();
    Process();
}

void TutorialFlow::Process() {
    const Step* step = GetStepByIndex(CompletedStepIndex + 1);
    if (!step) {
        // Reset must come first: it clears executors and conditions only while running_ is set,
        // and Complete unsets it. It also drops data_, so the last record is saved without data.
        Reset();
        Complete();
        return;
    }
    step->SuccessCondition->Configure();
    {
        // Keeps a condition that already holds, or that Execute itself fulfils, from ending the
        // step before step_ is assigned and the executor has run.
        struct Starting {
            bool& starting;
            explicit Starting(bool& s) : starting(s) { starting = true; }
            ~Starting() { starting = false; }
        } starting(starting_);
        satisfied_ = false;
        step_ = step->SuccessCondition->Satisfied().Filter(IsTrue).First().Subscribe([this, step](bool) {
            if (starting_) satisfied_ = true; // handled below, when the step has started completely
            else HandleSatisfied(*step);
        });
        step->Executor->Execute();
    }
    if (satisfied_) HandleSatisfied(*step);
}

void TutorialFlow::HandleSatisfied(const Step& step) {
    CompletedStepIndex = step.Index;
    completed_ = !GetStepByIndex(step.Index + 1); // saved now, as the program may end before `Complete`
    persistence_.SaveTutorialInfo(Info());
    step.Executor->Reset();
    step_.End();
    int frames = step.Executor->DelayFramesAfterReset();
    delay_ = frames > 0 ? timers_.After(
                              static_cast<float>(frames), [this] { Process(); }, TimeIn::Frames)
                        : Subscription();
    if (frames <= 0) Process();
}

void TutorialFlow::Complete() {
    // A second call finds running_ false, so listeners hear of the end once per run, while the
    // record is saved either way.
    bool wasRunning = std::exchange(running_, false);
    completed_ = true;
    if (wasRunning) {
        completedSbj_.Next(true);
        if (completeAction_) completeAction_();
    }
    persistence_.SaveTutorialInfo(Info());
}

void TutorialFlow::Reset() {
    step_.End();
    if (running_)
        for (const Step& step : steps_) {
            step.Executor->Reset();
            step.SuccessCondition->Clear();
        }
    data_.reset();
}

} // namespace VzTutorial
