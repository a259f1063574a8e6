// A list of callbacks that may change while it is walked.
#pragma once

#include "engine/streams/subscription.h"

/// Who subscribes during a call first hears the next one; who ended during a call hears nothing more.
/// A subscription may outlive the list.
template <class... Args>
class Observers {
public:
    using Callback = std::function<void(Args...)>;

    Subscription Add(Callback callback) {
        auto slot = std::make_shared<Callback>(std::move(callback));
        list_->slots.push_back(slot);
        return Subscription([list = std::weak_ptr(list_), slot = std::weak_ptr(slot)] {
            if (auto alive = list.lock()) alive->Remove(slot.lock().get());
        });
    }

    /// Calls every subscriber in order of subscription.
    void Notify(Args... args) const {
        ForEach([&](const Callback& callback) { callback(args...); });
    }

    /// Hands every callback to `visit`, which decides how to call it.
    template <class Visit>
    void ForEach(Visit&& visit) const {
        auto list = list_; // outlives the owner if a callback destroys it
        Walk walk(*list);
        for (size_t i = 0, count = list->slots.size(); i < count; i++)
            if (auto slot = list->slots[i]) visit(*slot);
    }

    size_t Count() const { return list_->slots.size() - std::count(list_->slots.begin(), list_->slots.end(), nullptr); }

private:
    struct List {
        std::vector<std::shared_ptr<Callback>> slots;
        int walks = 0;

        void Remove(const Callback* callback) {
            auto found =
                std::find_if(slots.begin(), slots.end(), [&](auto& slot) { return slot && slot.get() == callback; });
            if (found == slots.end()) return;
            if (walks) {
                found->reset();
            } else {
                auto last = std::move(*found); // the callback's own things end after the list is whole again
                slots.erase(found);
            }
        }
    };
    struct Walk {
        List& list;
        explicit Walk(List& l) : list(l) { list.walks++; }
        ~Walk() {
            if (--list.walks == 0) std::erase(list.slots, nullptr);
        }
    };
    std::shared_ptr<List> list_ = std::make_shared<List>();
};
