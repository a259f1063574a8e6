// Work that must not hold up the frame.
#pragma once

#include "engine/streams/subscription.h"

/// Work on a thread that is not the main one, one piece after another. It must not touch the game; what it finds goes
/// back through the main thread's queue.
class IBackground {
public:
    virtual ~IBackground() = default;
    virtual void Post(std::function<void()> work) = 0;
    /// Once ended, the work neither runs nor is still running, except when it ends itself.
    virtual Subscription After(float seconds, std::function<void()> work) = 0;
    virtual Subscription Every(float seconds, std::function<void()> work) = 0;
};

/// Its thread is joined when it ends; work that has not begun by then is dropped.
class Background final : public IBackground {
public:
    Background();
    ~Background() override;

    void Post(std::function<void()> work) override;
    Subscription After(float seconds, std::function<void()> work) override;
    Subscription Every(float seconds, std::function<void()> work) override;

private:
    struct State;
    std::shared_ptr<State> state_;
    std::thread thread_;
};
