// Reports to the maker's analytics server.
#pragma once

#include "services/analytics/handler_bases.h"
#include "services/analytics/vz_analytics.h"

// Gives the base EAnalyst::Maker as its analyst and forwards what the base hands to SendEvent.
class VzAnalyticsEventHandler final : public AEventHandler {
public:
    explicit VzAnalyticsEventHandler(IVzAnalytics& analytics) : AEventHandler(EAnalyst::Maker), analytics_(analytics) {}

private:
    void SendEvent(const std::string& event, const EventParameters& parameters) override;
    // Borrowed: the service must outlive the handler.
    IVzAnalytics& analytics_;
};

/// Keeps the player's properties up to date.
class VzAnalyticsUserPropertyUpdateHandler final : public IAnalyticHandler {
public:
    explicit VzAnalyticsUserPropertyUpdateHandler(IVzAnalytics& analytics) : analytics_(analytics) {}
    // Takes the value from the field of the signal that the mark names. Throws if there is no such
    // field.
    void HandleSignal(const AnalyticSignal& signal) override;
    // Takes the value from what the marked method returned. Throws if that is empty.
    void HandleSignalProxyAfter(const ReturnMessage& message) override;

private:
    // The common end of both ways in. An empty value is skipped, but an empty property name
    // throws.
    void RecordUserCustomProperty(const SignalMarks::UserPropertyUpdate& update,
                                  const std::optional<EventValue>& value);
    IVzAnalytics& analytics_;
};

// Reports currency changes together with their source and its argument.
class VzAnalyticsChangeVirtualBalanceHandler final : public IAnalyticHandler {
public:
    explicit VzAnalyticsChangeVirtualBalanceHandler(IVzAnalytics& analytics) : analytics_(analytics) {}
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IVzAnalytics& analytics_;
};

// Puts the ad's state into the event's name, besides the segment that the base has built.
class VzAnalyticsAdHandler final : public AbstractAdHandler {
public:
    explicit VzAnalyticsAdHandler(IVzAnalytics& analytics) : analytics_(analytics) {}

private:
    // Leaves the duration out of the event.
    void PublishEvent(EAdState adState, EventParameters segment, std::optional<double> duration) override;
    IVzAnalytics& analytics_;
};

// Reports each state of the rating request as a "rateus" event.
class VzAnalyticsRateUsHandler final : public IAnalyticHandler {
public:
    explicit VzAnalyticsRateUsHandler(IVzAnalytics& analytics) : analytics_(analytics) {}
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IVzAnalytics& analytics_;
};

// Sends the new name itself as a property, and then an event without it.
class VzAnalyticsUpdateUsernameHandler final : public AbstractUpdateUsernameHandler {
public:
    explicit VzAnalyticsUpdateUsernameHandler(IVzAnalytics& analytics) : analytics_(analytics) {}

private:
    void PublishChangeUsername(const std::string& newUsername) override;
    IVzAnalytics& analytics_;
};

// The following handlers are not used at present: the server does not get settings, controls and windows yet.

class VzAnalyticsSaveSettingsHandler final : public AbstractSaveSettingsHandler {
private:
    void PublishEvent(const std::string& parameter, float value) override;
    // Filled by Need() and not by the constructor, unlike in the handlers above.
    IVzAnalytics& analytics_ = Need();
};

// Sends both kinds of control as one "ui" event, told apart by the "type" segment.
class VzAnalyticsUiHandler final : public AbstractUiEventHandler {
public:
    VzAnalyticsUiHandler(IWindowsController& windowController, Timers& timers)
        : AbstractUiEventHandler(windowController, timers) {}

private:
    void SendButtonClickEvent(const std::string& key, bool applyPreviousWindowsNames) override;
    void SendChangeToggleEvent(const std::string& key, bool isOn, bool applyPreviousWindowsNames) override;
    // Takes the segments by value, because it may add the window names to them.
    void Send(EventParameters segments, bool applyPreviousWindowsNames);
    IVzAnalytics& analytics_ = Need();
};

// Reports windows as they become active and as they close.
class VzAnalyticsViewHandler final : public IAnalyticHandler {
public:
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IVzAnalytics& analytics_ = Need();
};
