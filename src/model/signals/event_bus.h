// Publishes results and arguments of announced calls as named events.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/interface.h"
#include "model/signals/service_proxy.h"

/// Receives the values of one event.
struct Listener {
    std::string Event;
    std::function<void(const Boxed& value)> Take;
};

/// A service that receives values from events. `Listeners` is called once, when the bus is created.
struct IEventListener : Interface {
    virtual std::vector<Listener> Listeners() = 0;
};

/// Returns a listener that stores the event's value in `field`. A value of the wrong type is ignored.
template <class T>
Listener ListenTo(std::string event, T& field) {
    return {std::move(event), [&field](const Boxed& value) {
                if (auto fitting = value.To<T>()) field = *fitting;
            }};
}
/// Returns a listener that shows the value in the control. A slider takes numbers, a toggle takes true or false.
Listener ListenTo(std::string event, Ref<Text>& text);
Listener ListenTo(std::string event, Ref<Slider>& slider);
Listener ListenTo(std::string event, Ref<Toggle>& toggle);
void LogMisfit(std::string_view event, const Boxed& value);
/// Returns a listener that calls a method with the value.
template <class L, class P>
Listener ListenTo(std::string event, L& listener, void (L::*method)(P)) {
    return {event, [event, &listener, method](const Boxed& value) {
                if (auto fitting = value.To<std::decay_t<P>>()) (listener.*method)(*fitting);
                else LogMisfit(event, value);
            }};
}

class EventBus final : public Implements<IInitializable, IDisposable> {
public:
    EventBus(std::vector<IEventListener*> listeners, SignalBus& signalBus);

    void Initialize() override;
    void Dispose() override { subscription_.End(); }

private:
    void ProcessEvent(const ReturnMessage& message) const;

    std::vector<Listener> listeners_;
    SignalBus& bus_;
    Subscription subscription_;
};
