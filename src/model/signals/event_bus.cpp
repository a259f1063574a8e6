/*
 * Hands arguments and return values of announced calls to the listeners of the matching event
 * name. The constructor gathers the listeners once, `Initialize` subscribes to `SignalProxyAfter`,
 * and from then on each such signal runs through `ProcessEvent`, which picks one value for each
 * publisher of the called method. The `ListenTo` overloads build listeners that convert this value
 * for a control.
 */
#include "model/signals/event_bus.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"

void LogMisfit(std::string_view event, const Boxed& value) {
    Log::Error("[EventBus] A listener of \"{0}\" cannot take this type: {1}", event, value.Type()->name);
}

Listener ListenTo(std::string event, Ref<Text>& text) {
    // Captures the `Ref` by reference, so a control assigned later is still found and a null one
    // is skipped. The `Ref` must outlive the listener.
    return {std::move(event), [&text](const Boxed& value) {
                if (text) text->Value(ToText(value));
            }};
}

Listener ListenTo(std::string event, Ref<Slider>& slider) {
    // `event` is copied, because the lambda needs it for the log. Moving it into the first member
    // would leave the lambda a moved-from string.
    return {event, [event, &slider](const Boxed& value) {
                auto number = value.To<float>();
                if (!number) LogMisfit(event, value);
                else if (slider) slider->Value(*number);
            }};
}

Listener ListenTo(std::string event, Ref<Toggle>& toggle) {
    return {event, [event, &toggle](const Boxed& value) {
                auto on = value.As<bool>();
                if (!on) LogMisfit(event, value);
                else if (toggle) toggle->IsOn(*on);
            }};
}

EventBus::EventBus(std::vector<IEventListener*> listeners, SignalBus& signalBus) : bus_(signalBus) {
    for (IEventListener* listener : listeners) std::ranges::move(listener->Listeners(), std::back_inserter(listeners_));
}

void EventBus::Initialize() {
    subscription_ = bus_.Subscribe<SignalProxyAfter>(
        [this](const SignalProxyAfter& signal) { ProcessEvent(signal.ReturnMessage); });
}

void EventBus::ProcessEvent(const ReturnMessage& message) const {
    for (const Publisher& publisher : message.MethodInfo->Publishers) {
        bool isParameter = publisher.ValuePlace == PublisherValuePlace::Parameter;
        // Indices start at 0, so index 2 needs three arguments. Only this publisher is skipped;
        // the others still run.
        if (isParameter && publisher.Index >= message.Args->size()) {
            Log::Error("Publish attribute has param index =  {0} but method {1} args count = {2}. Method should have "
                       "at least {3} args",
                       publisher.Index, message.MethodInfo->Name, message.Args->size(), publisher.Index + 1);
            continue;
        }
        const Boxed& value = isParameter ? (*message.Args)[publisher.Index] : message.ReturnValue;
        // An empty value reaches no listener, so it neither changes a control nor logs a misfit.
        if (value.IsEmpty()) continue;
        for (const Listener& listener : listeners_)
            if (listener.Event == publisher.Event) listener.Take(value);
    }
}

REGISTER_SERVICE(EventBus)
