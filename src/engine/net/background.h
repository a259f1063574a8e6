// Work that must not delay the frame.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

#include <memory>
#include <thread>

/// Runs work on another thread, one piece after another. The work must not touch the game. Send its results through the
/// main thread's queue.
struct IBackground : Interface {
    virtual void Post(std::function<void()> work) = 0;
    /// When the subscription has ended, the work will not start, and is no longer running. The exception is work that
    /// ends its own subscription.
    virtual Subscription After(float seconds, std::function<void()> work) = 0;
    virtual Subscription Every(float seconds, std::function<void()> work) = 0;
};

/// When this object ends, it waits for its thread. Work that has not begun by then is dropped.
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
