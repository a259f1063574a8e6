// Typed messages between classes that do not include each other. The payload can be any struct.
#pragma once

#include "engine/container/type_id.h"
#include "engine/data/fields.h"
#include "engine/streams/observers.h"

/// Distinguishes several declarations of the same payload, such as those of the window layers.
class SignalId {
public:
    constexpr SignalId() = default;
    template <class E>
    requires std::is_enum_v<E>
    constexpr SignalId(E value) : value_(static_cast<int>(value)) {}
    bool operator==(const SignalId&) const = default;

private:
    std::optional<int> value_;
};

/// The description of a declared signal.
struct SignalInfo {
    TypeId type = nullptr;
    SignalId id;
    const FieldTable* fields = nullptr; // null if the payload has no `FIELDS`
    std::shared_ptr<const void> marks;  // the result of the payload's function `Marks`
    TypeId marksType = nullptr;

    /// Null if the payload has no marks of this class.
    template <class M>
    const M* Marks() const {
        return marksType == IdOf<M> ? static_cast<const M*>(marks.get()) : nullptr;
    }
};

struct SignalOptions {
    SignalId id;
    bool subscriberNeeded = true; // logs a warning if the signal is fired without a subscriber
};

class SignalBus {
public:
    /// Declares a signal for as long as the subscription lives. Undeclared signals cannot be fired or subscribed to. In
    /// a container, use `DeclareSignals`.
    template <class S>
    Subscription Declare(const SignalOptions& options = {}) {
        return Declare(Describe<S>(options.id), options.subscriberNeeded);
    }

    /// Calls all subscribers in order of subscription, before it returns.
    template <class S>
    void Fire(const S& signal = {}, SignalId id = {}) {
        if (!Send(IdOf<S>, id, &signal)) FailUndeclared(IdOf<S>);
    }
    /// Does nothing if the signal is not declared. Returns whether it is.
    template <class S>
    bool FireIfDeclared(const S& signal = {}, SignalId id = {}) {
        return Send(IdOf<S>, id, &signal);
    }

    /// The callback takes the payload, or no parameter.
    template <class S, class F>
    Subscription Subscribe(F callback, SignalId id = {}) {
        return Subscribe(IdOf<S>, id, [callback = std::move(callback)](const void* signal) {
            if constexpr (std::is_invocable_v<const F&>) callback();
            else callback(*static_cast<const S*>(signal));
        });
    }
    /// For code that has only the description of a signal.
    Subscription Subscribe(const SignalInfo& signal, std::function<void(const void*)> callback) {
        return Subscribe(signal.type, signal.id, std::move(callback));
    }

    /// In order of declaration.
    std::vector<SignalInfo> Declared() const;

private:
    struct Channel {
        SignalInfo info;
        Observers<const void*> subscribers;
        int declarations = 0, thatNeedASubscriber = 0;
    };

    template <class S>
    static SignalInfo Describe(SignalId id) {
        SignalInfo info{IdOf<S>, id};
        if constexpr (Described<S>) info.fields = &TypeOf<S>().fields();
        if constexpr (requires { S::Marks(); }) {
            using M = decltype(S::Marks());
            info.marks = std::make_shared<M>(S::Marks());
            info.marksType = IdOf<M>;
        }
        return info;
    }
    Subscription Declare(SignalInfo info, bool subscriberNeeded);
    Subscription Subscribe(TypeId type, SignalId id, std::function<void(const void*)> callback);
    bool Send(TypeId type, SignalId id, const void* signal) const;
    [[noreturn]] static void FailUndeclared(TypeId type);
    std::shared_ptr<Channel> Find(TypeId type, SignalId id) const;

    std::unordered_map<TypeId, std::vector<std::shared_ptr<Channel>>> channels_; // one for each identifier
    std::vector<std::shared_ptr<Channel>> inOrder_;
};
