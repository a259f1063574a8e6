// A list of callbacks that may change while they are called.
#pragma once

#include "engine/streams/subscription.h"

#include <memory>

/// The code that does not depend on the type of the callbacks, so that it is compiled once.
class AnyObservers {
public:
    size_t Count() const;

protected:
    AnyObservers();
    AnyObservers(AnyObservers&&) noexcept;
    AnyObservers& operator=(AnyObservers&&) noexcept;
    ~AnyObservers();

    Subscription Keep(std::shared_ptr<void> callback);
    void Walk(void (*call)(void* visit, void* callback), void* visit) const;

private:
    struct List;
    std::shared_ptr<List> list_; // null until there is a subscriber
};

/// Callbacks that subscribe during a call are first called the next time. Callbacks that end during a call are not
/// called any more. A subscription may outlive the list.
template <class... Args>
class Observers : public AnyObservers {
public:
    using Callback = std::function<void(Args...)>;

    Observers() = default;

    Subscription Add(Callback callback) { return Keep(std::make_shared<Callback>(std::move(callback))); }

    /// Calls every subscriber in order of subscription.
    void Notify(Args... args) const {
        ForEach([&](const Callback& callback) { callback(args...); });
    }

    /// Passes every callback to `visit`, which decides how to call it.
    template <class Visit>
    void ForEach(Visit visit) const {
        Walk(
            [](void* visit, void* callback) { (*static_cast<Visit*>(visit))(*static_cast<const Callback*>(callback)); },
            &visit);
    }
};
