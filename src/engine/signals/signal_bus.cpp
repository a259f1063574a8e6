/*
 * Routes each signal to the channel for its payload type and identifier. The first declaration
 * creates the channel and later ones raise its count; subscribing and sending need that count
 * above zero, and the end of a declaration lowers it. A channel without declarations stays in the
 * bus, so a later declaration finds it again, with its old subscribers and place in the order.
 */
#include "engine/signals/signal_bus.h"

#include "engine/log/log.h"

std::shared_ptr<SignalBus::Channel> SignalBus::Find(TypeId type, SignalId id) const {
    if (auto channels = channels_.find(type); channels != channels_.end())
        for (auto& channel : channels->second)
            if (channel->info.id == id) return channel;
    return nullptr;
}

Subscription SignalBus::Declare(SignalInfo info, bool subscriberNeeded) {
    auto channel = Find(info.type, info.id);
    if (!channel) {
        channel = std::make_shared<Channel>();
        channel->info = std::move(info);
        channels_[channel->info.type].push_back(channel);
        inOrder_.push_back(channel);
    }
    channel->declarations++;
    channel->thatNeedASubscriber += subscriberNeeded;
    // Shares ownership of the channel, so a declaration can end after the bus is gone.
    return Subscription([channel, subscriberNeeded] {
        channel->declarations--;
        channel->thatNeedASubscriber -= subscriberNeeded;
    });
}

Subscription SignalBus::Subscribe(TypeId type, SignalId id, std::function<void(const void*)> callback) {
    auto channel = Find(type, id);
    if (!channel || !channel->declarations) FailUndeclared(type);
    return channel->subscribers.Add(std::move(callback));
}

bool SignalBus::Send(TypeId type, SignalId id, const void* signal) const {
    auto channel = Find(type, id);
    if (!channel || !channel->declarations) return false;
    // One declaration that needs a subscriber is enough for the warning, whatever the others
    // allow.
    if (!channel->subscribers.Count() && channel->thatNeedASubscriber)
        Log::Warning("[SignalBus] {0} was fired, but has no subscriber", NameOf(type));
    channel->subscribers.Notify(signal);
    return true;
}

void SignalBus::FailUndeclared(TypeId type) {
    throw std::logic_error("[SignalBus] Undeclared signal: " + NameOf(type));
}

std::vector<SignalInfo> SignalBus::Declared() const {
    std::vector<SignalInfo> all;
    for (auto& channel : inOrder_)
        if (channel->declarations) all.push_back(channel->info);
    return all;
}
