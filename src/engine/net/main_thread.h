// The way back to the game for work on other threads.
#pragma once

class IMainThread {
public:
    virtual ~IMainThread() = default;
    /// From any thread; runs in a later frame, in order of posting.
    virtual void Post(std::function<void()> work) = 0;
};
