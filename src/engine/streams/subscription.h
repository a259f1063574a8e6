// Returned by everything that registers a listener, stream, timer, tween or callback.
#pragma once

#include <functional>
#include <vector>

/// Ends when it goes out of scope, or earlier with `End()`. It is safe to end it twice, or inside its own callback.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end) : end_(std::move(end)) {}
    Subscription(Subscription&& other) noexcept;
    Subscription& operator=(Subscription&& other) noexcept;
    ~Subscription();

    void End();

private:
    std::function<void()> end_;
};

/// Several subscriptions that end together. Can be reused after `Clear()`.
class Subscriptions {
public:
    Subscriptions();
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;
    ~Subscriptions();

    Subscriptions& operator+=(Subscription subscription);
    void Clear();

private:
    std::vector<Subscription> list_;
};
