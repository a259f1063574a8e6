// What every listener, stream, timer, tween and callback registration returns.
#pragma once

/// Ends when it goes out of scope, or earlier by `End()`. Ending twice, or inside the own callback, is safe.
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

/// Several subscriptions that end together. Can be used again after `Clear()`.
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
