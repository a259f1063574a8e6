// Forwards events of the game to analytics. The game fires signals and calls services as usual. Their marks decide
// which of these become events (model/signals/marks.h).
#pragma once

#include "engine/interface.h"
#include "engine/signals/signal_bus.h"
#include "model/signals/service_proxy.h"
#include "services/analytics/analyticable.h"
#include "services/analytics/event_value.h"

/// A signal of any type.
struct AnalyticSignal {
    const SignalInfo& info;
    const void* payload;

    /// Returns null if the signal has another type.
    template <class S>
    const S* As() const {
        return info.type == IdOf<S> ? static_cast<const S*>(payload) : nullptr;
    }
    const SignalMarks* Marks() const { return info.Marks<SignalMarks>(); }
};

struct IAnalyticHandler : Interface {
    virtual void HandleSignal(const AnalyticSignal&) {}
    virtual void HandleSignalProxyBefore(const MethodMessage&) {}
    virtual void HandleSignalProxyAfter(const ReturnMessage&) {}
    /// Called once, at the start.
    virtual void HandleAnalyticables(const std::vector<IAnalyticable*>&) {}
};

/// Forwards signals and calls to its handlers, in their order. Each scene has one object for each analytics service.
class AbstractAnalytic : public Implements<IInitializable, IDisposable> {
public:
    void Initialize() final;
    void Dispose() override { subscriptions_.Clear(); }

protected:
    virtual void AddHandlers() = 0;
    template <std::derived_from<IAnalyticHandler> T, class... Args>
    void AddHandler(Args&&... args) {
        handlers_.push_back(std::make_unique<T>(std::forward<Args>(args)...));
    }
    /// Adds a signal that has no analytics marks.
    template <class S>
    void AddCustomSignalType(SignalId id = {}) {
        customSignals_.emplace_back(IdOf<S>, id);
    }

private:
    std::vector<IAnalyticable*> analyticables_ = Need();
    SignalBus& bus_ = Need();
    std::vector<std::unique_ptr<IAnalyticHandler>> handlers_;
    std::vector<std::pair<TypeId, SignalId>> customSignals_;
    Subscriptions subscriptions_;
};

// --- events from marked signals and methods ---

/// "SignalPlayerLevelUp" becomes the event "player_level_up".
std::string GetEventNameBySignal(std::string_view signalName);
/// "RewardX2" becomes the parameter "reward_x2".
std::string GetEventParameterByField(std::string_view fieldName);

/// None for records, lists and empty values, which an event cannot contain. Enumerations are converted to their names.
std::optional<EventValue> ToEventValue(const void* value, const TypeInfo& type);

class AEventHandler : public IAnalyticHandler {
public:
    explicit AEventHandler(EAnalyst who) : who_(who) {}
    void HandleSignal(const AnalyticSignal& signal) final;
    void HandleSignalProxyAfter(const ReturnMessage& message) final;

protected:
    virtual void SendEvent(const std::string& event, const EventParameters& parameters) = 0;

private:
    void Report(const SignalMarks& marks, std::string_view name, const void* payload, const FieldTable* fields);

    EAnalyst who_;
};
