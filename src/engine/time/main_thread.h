// Brings work back to the main thread.
#pragma once

#include "engine/time/frame_loop.h"

#include <mutex>

/// Runs work that other threads post. It runs on the main thread, in the phase `Posted`, in the order in which it was
/// posted. Work that is posted while this runs waits for the next frame. The threads that post must end first.
class MainThread {
public:
    explicit MainThread(FrameLoop& loop) : subscription_(loop.On(EPhase::Posted, [this] { Run(); })) {}

    void Post(std::function<void()> work);

private:
    void Run();

    std::mutex mutex_; // guards `waiting_`
    std::vector<std::function<void()>> waiting_;
    Subscription subscription_;
};
