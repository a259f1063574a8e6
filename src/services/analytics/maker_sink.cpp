/*
 * Translates analytic signals, method results and control events into calls of the services behind
 * IVzAnalytics: events, player properties and balance. Each handler checks whether a signal
 * concerns it and ignores the others, so they need no knowledge of each other and share nothing
 * but the analytics reference. VzAnalyticsInitializer creates the handlers in use for a scene, and
 * VzAnalyticsServiceInstaller binds it.
 */
#include "services/analytics/maker_sink.h"

#include "engine/log/log.h"
#include "model/signals/progress.h"
#include "services/analytics/analytics_installers.h"
#include "services/review/app_review.h"

void VzAnalyticsEventHandler::SendEvent(const std::string& event, const EventParameters& parameters) {
    Log::Info("[VzAnalyticsEventHandler] Send event: {0}, segments: {1}", event, parameters.size());
    analytics_.Events().RecordEvent(event, parameters);
}

// --- the player's properties ---

void VzAnalyticsUserPropertyUpdateHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* marks = signal.Marks();
    // Without a description of the signal's fields, a mark could not be matched to a value, so
    // such signals are skipped.
    if (!marks || !signal.info.fields) return;
    for (auto& update : marks->userProperties) {
        // The mark names its field as text, so a name that no longer fits shows up only here, when
        // the signal is handled.
        auto field = std::ranges::find(signal.info.fields->fields, update.field, &Field::member);
        if (field == signal.info.fields->fields.end())
            throw std::invalid_argument(Format("{0} has no field {1}", signal.info.fields->name, update.field));
        RecordUserCustomProperty(update, ToEventValue(field->In(signal.payload), field->type()));
    }
}

void VzAnalyticsUserPropertyUpdateHandler::HandleSignalProxyAfter(const ReturnMessage& message) {
    // For a method without marks the loop body never runs, so only marked methods have to return a
    // value.
    for (auto& update : message.MethodInfo->Marks.userProperties) {
        if (message.ReturnValue.IsEmpty())
            throw std::invalid_argument(Format(
                "[VzAnalyticsUserPropertyUpdateHandler] Method return value should not be Null, methodMessage: {0}",
                message.MethodInfo->Name));
        RecordUserCustomProperty(update, ToEventValue(message.ReturnValue.Value(), *message.ReturnValue.Type()));
    }
}

void VzAnalyticsUserPropertyUpdateHandler::RecordUserCustomProperty(const SignalMarks::UserPropertyUpdate& update,
                                                                    const std::optional<EventValue>& value) {
    // Checked before the value, so that a mark without a property name is reported even when there
    // is nothing to record.
    if (update.property.empty()) throw std::invalid_argument("UserProperty cannot be null or empty");
    if (!value) return;
    std::string property(update.property);
    IUserDetailsVzService& details = analytics_.UserDetails();
    // Null unless the value holds an int64_t. IncrementBy, Multiply, Max and Min then do nothing,
    // while Set and SetOnce take a value of another type as text.
    auto* number = std::get_if<int64_t>(&*value);
    using enum UserCustomPropertyOperationType;
    switch (update.operation) {
    case Set: return details.Set(property, value->Text());
    case SetOnce: return details.SetOnce(property, value->Text());
    // Ignores the value itself: it only has to be present, and the property goes up by one.
    case Increment: return details.Increment(property);
    // `void()` gives both branches of the conditional the same type, so that the result can be
    // returned from a void method.
    case IncrementBy: return number ? details.IncrementBy(property, *number) : void();
    case Multiply: return number ? details.Multiply(property, *number) : void();
    case Max: return number ? details.Max(property, *number) : void();
    case Min: return number ? details.Min(property, *number) : void();
    case Push:
    case PushUnique:
    case Pull: return; // the server does not keep lists
    }
}

void VzAnalyticsUpdateUsernameHandler::PublishChangeUsername(const std::string& newUsername) {
    analytics_.UserDetails().Set("Username", newUsername);
    // Comes after Set, so that the new name is part of what is to be saved.
    analytics_.UserDetails().SaveAsync();
    analytics_.Events().RecordEvent("change_username");
}

// --- balance, ads, reviews ---

void VzAnalyticsChangeVirtualBalanceHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* change = signal.As<SignalChangeVirtualCurrencyBalance>();
    // Unlike the SDK's handler, this one lets a change of zero through, but drops a change whose
    // source has no name.
    if (!change || change->Source.Name.empty()) return;
    analytics_.Balance().RecordChangeVirtualCurrencyBalance(NameOf(change->Currency), change->Delta,
                                                            change->Source.Name, change->Source.Argument);
}

void VzAnalyticsAdHandler::PublishEvent(EAdState adState, EventParameters segment, std::optional<double>) {
    std::string event = "ad.impression.vast";
    // Complete keeps the bare name. Another state is appended in lower case: one named Failed
    // would give "ad.impression.vast.failed".
    if (adState != EAdState::Complete) event += "." + ToLower(NameOf(adState));
    analytics_.Events().RecordEvent(event, segment);
}

void VzAnalyticsRateUsHandler::HandleSignal(const AnalyticSignal& signal) {
    // The state becomes the name of the segment, and its value stays empty.
    if (auto* rate = signal.As<SignalRateUsState>())
        analytics_.Events().RecordEvent("rateus", {{ToLower(NameOf(rate->State)), ""}});
}

// --- settings, controls, windows ---

void VzAnalyticsSaveSettingsHandler::PublishEvent(const std::string& parameter, float value) {
    Log::Info("[VzAnalyticsSaveSettingsHandler] Settings, parameter: {0}, value: {1}", parameter, value);
    analytics_.Events().RecordEvent("settings", {{"parameter", parameter}, {"value", value}});
}

void VzAnalyticsUiHandler::SendButtonClickEvent(const std::string& key, bool applyPreviousWindowsNames) {
    Log::Info("[vzAnalyticsUiHandler] Send ui button event: {0}", key);
    Send({{"key", key}, {"type", "button"}}, applyPreviousWindowsNames);
}

void VzAnalyticsUiHandler::SendChangeToggleEvent(const std::string& key, bool isOn, bool applyPreviousWindowsNames) {
    Log::Info("[VzAnalyticsUiHandler] Send ui toggle event: {0}", key);
    Send({{"key", key}, {"type", "toggle"}, {"value", isOn}}, applyPreviousWindowsNames);
}

void VzAnalyticsUiHandler::Send(EventParameters segments, bool applyPreviousWindowsNames) {
    // The names are read at the time of sending, so for a delayed event they show the windows open
    // after the delay.
    if (applyPreviousWindowsNames) segments.Add("windows", GetWindowNamesInQueue());
    analytics_.Events().RecordEvent("ui", segments);
}

void VzAnalyticsViewHandler::HandleSignal(const AnalyticSignal& signal) {
    // One signal object has one type, so at most one of the two branches applies.
    if (auto* active = signal.As<SignalActiveWindow>()) {
        Log::Info("[VzAnalyticsViewHandler] Active window {0}", active->Window->Name());
        analytics_.Events().RecordEvent("ui.window.open", {{"window", active->Window->Name()}});
    } else if (auto* closed = signal.As<SignalCloseWindow>()) {
        Log::Info("[VzAnalyticsViewHandler] Close window {0}", closed->Window->Name());
        analytics_.Events().RecordEvent("ui.window.close", {{"window", closed->Window->Name()}});
    }
}

// --- the service of a scene ---

namespace {

class VzAnalyticsInitializer final : public AbstractAnalytic {
private:
    // Uses `analytics_`, which is filled by its member initializer, so it can run only after this
    // object has been constructed.
    void AddHandlers() override {
        AddHandler<VzAnalyticsEventHandler>(analytics_);
        AddHandler<VzAnalyticsUserPropertyUpdateHandler>(analytics_);
        AddHandler<VzAnalyticsChangeVirtualBalanceHandler>(analytics_);
        AddHandler<VzAnalyticsAdHandler>(analytics_);
        AddHandler<VzAnalyticsRateUsHandler>(analytics_);
        AddHandler<VzAnalyticsUpdateUsernameHandler>(analytics_);
    }
    IVzAnalytics& analytics_ = Need();
};

} // namespace

void VzAnalyticsServiceInstaller::Install(Container& container) {
    // Bound by its interfaces, so the scene finds it through them and not by this class, which is
    // local to this file.
    container.BindInterfacesTo<VzAnalyticsInitializer>().AsSingle().InitOrder(-10);
}
