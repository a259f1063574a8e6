/*
 * Runs actions in turn, with a pause after each one. An action starts at once or, while a pause
 * lasts, goes into waiting_; when the timer ends, the callback in Run starts the next one with the
 * same pause. Conditional actions wait in conditional_ first, and a check on each frame hands them
 * over one at a time to AddToQueue, so both kinds share one line.
 */
#include "ui/hud/queue_helper.h"

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "model/systems/bootstrap.h"

namespace {

class QueueHelper final : public Implements<IQueueHelper, IResetable> {
public:
    void AddToQueue(std::function<void()> action, float duration) override {
        // `duration` is dropped here, as a waiting action gets the pause of the running one.
        if (busy_) return waiting_.push_back(std::move(action));
        Run(std::move(action), duration);
    }
    void AddToQueueCondition(std::function<void()> action, std::function<bool()> condition, float duration) override {
        conditional_.push_back(std::move(action));
        if (!std::exchange(watching_, true)) Watch(std::move(condition), duration);
    }
    /// Waiting actions are kept, and continue when the next one is added.
    void Reset() override {
        busy_ = false;
        timer_.End();
        watching_ = false;
        watcher_.End();
    }

private:
    void Run(std::function<void()> action, float duration) {
        // The flag and the timer are set before the action runs, so an action that adds another
        // finds the queue busy and the new one waits.
        busy_ = true;
        timer_ = timers_.After(duration, [this, duration] {
            busy_ = false;
            if (waiting_.empty()) return;
            auto next = std::move(waiting_.front());
            waiting_.pop_front();
            Run(std::move(next), duration);
        });
        action();
    }
    void Watch(std::function<bool()> condition, float duration) {
        watcher_ = timers_.Every(
            1,
            [this, condition, duration] {
                if (!condition()) return;
                auto next = std::move(conditional_.front());
                conditional_.pop_front();
                if (conditional_.empty()) {
                    watching_ = false;
                    watcher_.End();
                }
                AddToQueue(std::move(next), duration);
            },
            TimeIn::Frames);
    }

    Timers& timers_ = Need();
    std::deque<std::function<void()>> waiting_, conditional_;
    Subscription timer_, watcher_;
    bool busy_ = false, watching_ = false;
};
REGISTER_SERVICE(QueueHelper)

} // namespace
