// Runs functions of other threads on the main thread.
#pragma once

#include "engine/time/frame_loop.h"

#include <mutex>

/// Other threads post functions, which run on the main thread in the phase `Posted`, in the same order. Functions that
/// are posted meanwhile wait for the next frame. Threads that post must end before this object is destroyed.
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
