/*
 * Passes functions from other threads to the frame loop through a locked list.
 */
#include "engine/time/main_thread.h"

void MainThread::Post(std::function<void()> work) {
    std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(work));
}

void MainThread::Run() {
    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(mutex_);
        // Emptied in one go, so the work runs unlocked and can call `Post` itself.
        posted.swap(waiting_);
    }
    for (auto& work : posted) FrameLoop::Guarded(work);
}
