// From what happens in the game to those who report it. The game fires its signals and calls its services; their marks
// say what becomes an event (model/signals/marks.h).
#pragma once

#include "engine/signals/signal_bus.h"
#include "model/signals/service_proxy.h"
#include "services/analytics/analyticable.h"
#include "services/analytics/event_value.h"

/// A signal of any type.
struct AnalyticSignal {
    const SignalInfo& info;
    const void* payload;

    /// Null if it is of another type.
    template <class S>
    const S* As() const {
        return info.type == IdOf<S> ? static_cast<const S*>(payload) : nullptr;
    }
    const SignalMarks* Marks() const { return info.Marks<SignalMarks>(); }
};

class IAnalyticHandler {
public:
    virtual ~IAnalyticHandler() = default;
    virtual void HandleSignal(const AnalyticSignal&) {}
    virtual void HandleSignalProxyBefore(const MethodMessage&) {}
    virtual void HandleSignalProxyAfter(const ReturnMessage&) {}
    /// Once, at the start.
    virtual void HandleAnalyticables(const std::vector<IAnalyticable*>&) {}
};

/// Hands everything to its handlers, in their order. Each scene has one for each back end.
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
    /// A signal that is not marked for analytics.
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

// --- events, by the marks of signals and methods ---

/// "SignalPlayerLevelUp" is the event "player_level_up".
std::string GetEventNameBySignal(std::string_view signalName);
/// "RewardX2" is the parameter "reward_x2".
std::string GetEventParameterByField(std::string_view fieldName);

/// None for what an event cannot carry: records, lists, nothing. Members of enumerations go by their names.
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
