// What every listener, stream, timer, tween and callback registration returns.
#pragma once

/// Ends when it goes out of scope, or earlier by `End()`. Ending twice, or inside the own callback, is safe.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end) : end_(std::move(end)) {}
    Subscription(Subscription&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            End();
            end_ = std::exchange(other.end_, nullptr);
        }
        return *this;
    }
    ~Subscription() { End(); }

    void End() {
        if (auto end = std::exchange(end_, nullptr)) end();
    }

private:
    std::function<void()> end_;
};

/// Several subscriptions that end together. Can be used again after `Clear()`.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    Subscriptions& operator+=(Subscription subscription) {
        list_.push_back(std::move(subscription));
        return *this;
    }
    void Clear() {
        auto ending = std::exchange(list_, {});
        while (!ending.empty()) ending.pop_back();
    }

private:
    std::vector<Subscription> list_;
};
