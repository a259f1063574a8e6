/*
 * Makes sure that each end function runs at most once, whether `End()`, an assignment or the
 * destructor comes first.
 */
#include "engine/streams/subscription.h"

Subscription::Subscription(Subscription&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
Subscription& Subscription::operator=(Subscription&& other) noexcept {
    if (this != &other) {
        End();
        end_ = std::exchange(other.end_, nullptr);
    }
    return *this;
}
Subscription::~Subscription() { End(); }

void Subscription::End() {
    // Emptied before the call, so a nested `End()` finds nothing to do.
    if (auto end = std::exchange(end_, nullptr)) end();
}

Subscriptions::Subscriptions() = default;
Subscriptions::~Subscriptions() { Clear(); }

Subscriptions& Subscriptions::operator+=(Subscription subscription) {
    list_.push_back(std::move(subscription));
    return *this;
}

void Subscriptions::Clear() {
    // Detached first, so subscriptions added meanwhile stay in `list_`. The newest ends first.
    auto ending = std::exchange(list_, {});
    while (!ending.empty()) ending.pop_back();
}
