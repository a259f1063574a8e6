// Work that must not delay the frame.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

#include <memory>
#include <thread>

/// Calls functions on another thread, one after another. They must not touch the game. Send their results to the game
/// with `MainThread::Post`.
struct IBackground : Interface {
    virtual void Post(std::function<void()> work) = 0;
    /// Ending the subscription cancels the work, or waits until the work has finished. The work itself can end it too.
    virtual Subscription After(float seconds, std::function<void()> work) = 0;
    virtual Subscription Every(float seconds, std::function<void()> work) = 0;
};

/// The destructor waits for the thread. Work that has not begun by then is dropped.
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
