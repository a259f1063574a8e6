// Subscriptions to events that come only once.
#pragma once

#include "engine/streams/subscription.h"

#include <map>

/// Drops each subscription when its event has come. The destructor ends the others.
class Pending {
public:
    /// `start` must return a subscription whose callback calls `arrived` before anything else.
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
