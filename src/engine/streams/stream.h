// Values that arrive over time, as objects that can be passed around.
#pragma once

#include "engine/streams/observers.h"

#include <type_traits>
#include <utility>

/// A source of events: `Stream<float>` sends numbers, `Stream<>` has no value. Cheap to copy. Functions such as
/// `Filter` and `Map` run separately for each subscription.
template <class... T>
class Stream {
public:
    using Callback = std::function<void(const T&...)>;

    explicit Stream(std::function<Subscription(Callback)> source) : source_(std::move(source)) {}

    Subscription Subscribe(Callback callback) const { return source_(std::move(callback)); }

    /// Sends only the first value. The subscription has already ended when the subscriber is called.
    Stream First() const {
        return Stream([source = source_](Callback callback) {
            struct Once {
                Subscription subscription;
                bool told = false;
            };
            auto once = std::make_shared<Once>();
            auto subscription = source([once, callback = std::move(callback)](const T&... value) {
                if (std::exchange(once->told, true)) return;
                once->subscription.End();
                callback(value...);
            });
            if (!once->told) once->subscription = std::move(subscription); // otherwise it ends here
            return Subscription([once] {
                once->told = true;
                once->subscription.End();
            });
        });
    }

    Stream Filter(std::function<bool(const T&...)> accept) const {
        return Stream([source = source_, accept = std::move(accept)](Callback callback) {
            return source([accept, callback = std::move(callback)](const T&... value) {
                if (accept(value...)) callback(value...);
            });
        });
    }

    template <class Change>
    auto Map(Change change) const {
        using Result = Stream<std::decay_t<std::invoke_result_t<Change, const T&...>>>;
        return Result([source = source_, change = std::move(change)](typename Result::Callback callback) {
            return source([change, callback = std::move(callback)](const T&... value) { callback(change(value...)); });
        });
    }

    Stream Merge(const Stream& other) const {
        return Stream([first = source_, second = other.source_](Callback callback) {
            auto both = std::make_shared<Subscriptions>();
            *both += first(callback);
            *both += second(callback);
            return Subscription([both] { both->Clear(); });
        });
    }

private:
    std::function<Subscription(Callback)> source_;
};

/// A stream that its owner writes to. Other code gets a `const Stream<…>&`, or keeps a copy, which sends nothing after
/// the subject has been destroyed.
template <class... T>
class Subject : public Stream<T...> {
public:
    Subject() : Subject(std::make_shared<Observers<const T&...>>()) {}
    Subject(const Subject&) = delete;
    Subject& operator=(const Subject&) = delete;

    void Next(const T&... value) const { observers_->Notify(value...); }

private:
    using List = std::shared_ptr<Observers<const T&...>>;
    explicit Subject(List observers)
        : Stream<T...>([list = std::weak_ptr(observers)](auto callback) {
              auto alive = list.lock();
              return alive ? alive->Add(std::move(callback)) : Subscription();
          }),
          observers_(std::move(observers)) {}

    List observers_;
};

/// A value that reports its changes. New subscribers get the current value at once.
template <class T>
class ReactiveProperty : public Stream<T> {
public:
    explicit ReactiveProperty(T value = {}) : ReactiveProperty(std::make_shared<State>(std::move(value))) {}
    ReactiveProperty(const ReactiveProperty&) = delete;
    ReactiveProperty& operator=(const ReactiveProperty&) = delete;

    const T& Value() const { return state_->value; }
    void Value(T value) {
        if (!(value == state_->value)) ForceNotify(std::move(value));
    }
    /// Reports the value even if it is equal to the last one.
    void ForceNotify(T value) {
        auto state = state_; // a copy, as a subscriber may destroy this object
        state->value = std::move(value);
        state->changes.Next(state->value);
    }

    /// Sends only the changes, without the current value at the start.
    const Stream<T>& Changes() const { return state_->changes; }

private:
    struct State {
        explicit State(T v) : value(std::move(v)) {}
        T value;
        Subject<T> changes;
    };
    explicit ReactiveProperty(std::shared_ptr<State> state)
        : Stream<T>([weak = std::weak_ptr(state)](typename Stream<T>::Callback callback) {
              auto alive = weak.lock();
              if (!alive) return Subscription();
              auto subscription = alive->changes.Subscribe(callback);
              callback(alive->value);
              return subscription;
          }),
          state_(std::move(state)) {}

    std::shared_ptr<State> state_;
};
