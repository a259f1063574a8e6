// Subscriptions to things that come once.
#pragma once

#include "engine/streams/subscription.h"

/// Each is dropped when its thing has come; those that still wait end with this.
class Pending {
public:
    /// `start` subscribes; what it subscribes calls `arrived` before anything else.
    void Add(const std::function<Subscription(std::function<void()> arrived)>& start) {
        int id = next_++;
        waiting_[id];
        auto subscription = start([this, id] { waiting_.erase(id); });
        if (auto waits = waiting_.find(id); waits != waiting_.end()) waits->second = std::move(subscription);
    }

private:
    std::map<int, Subscription> waiting_;
    int next_ = 0;
};
