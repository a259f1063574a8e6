#pragma once

/// Spaces actions in time, so that notices are shown one after another. Each user has its own.
class IQueueHelper {
public:
    virtual ~IQueueHelper() = default;
    /// At once if nothing is shown, else when its turn comes.
    virtual void AddToQueue(std::function<void()> action, float duration) = 0;
    /// Not before the condition holds.
    virtual void AddToQueueCondition(std::function<void()> action, std::function<bool()> condition, float duration) = 0;
    virtual void Reset() = 0;
};
