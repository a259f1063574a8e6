// Reports to the analytics SDK.
#pragma once

#include "engine/store/analytics_sdk.h"
#include "model/records/mission_texts.h"
#include "services/analytics/handler_bases.h"

// Gives the base EAnalyst::Sdk as its analyst, and sends the parameters as one JSON object.
class MobileAnalyticsEventHandler final : public AEventHandler {
public:
    explicit MobileAnalyticsEventHandler(IAnalyticsSdk& sdk) : AEventHandler(EAnalyst::Sdk), sdk_(sdk) {}

private:
    void SendEvent(const std::string& event, const EventParameters& parameters) override;
    // Borrowed: the SDK must outlive the handler.
    IAnalyticsSdk& sdk_;
};

/// Reports purchases with their price and receipt.
class MobileAnalyticsRevenueHandler final : public IAnalyticHandler {
public:
    explicit MobileAnalyticsRevenueHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}
    // Lets through only complete, validated purchases that are not subscriptions.
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IAnalyticsSdk& sdk_;
};

// Sends both kinds of control as one "ui" event. The key stands under "button" or "toggle", which
// tells them apart.
class MobileAnalyticsUiHandler final : public AbstractUiEventHandler {
public:
    MobileAnalyticsUiHandler(IAnalyticsSdk& sdk, IWindowsController& windowController, Timers& timers)
        : AbstractUiEventHandler(windowController, timers), sdk_(sdk) {}

private:
    void SendButtonClickEvent(const std::string& key, bool applyPreviousWindowsNames) override;
    void SendChangeToggleEvent(const std::string& key, bool isOn, bool applyPreviousWindowsNames) override;
    // Takes the parameters by value, because it may add the window names before passing them on.
    void Send(Json parameters, bool applyPreviousWindowsNames);
    IAnalyticsSdk& sdk_;
};

// Keeps one event name for all states, which are told apart by the "state" parameter. A completed
// video sends an additional event.
class MobileAnalyticsAdHandler final : public AbstractAdHandler {
public:
    explicit MobileAnalyticsAdHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}

private:
    // Adds the duration to the segment if there is one.
    void PublishEvent(EAdState adState, EventParameters segment, std::optional<double> duration) override;
    IAnalyticsSdk& sdk_;
};

// Reports windows as "openview" and "closeview" events with the window's name.
class MobileAnalyticsViewHandler final : public IAnalyticHandler {
public:
    explicit MobileAnalyticsViewHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IAnalyticsSdk& sdk_;
};

// Shares the check of the marked method with the base and adds only the event.
class MobileAnalyticsUpdateUsernameHandler final : public AbstractUpdateUsernameHandler {
public:
    explicit MobileAnalyticsUpdateUsernameHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}

private:
    /// Reports the change, but not the name.
    void PublishChangeUsername(const std::string&) override { sdk_.ReportEvent("change_username", {}); }
    IAnalyticsSdk& sdk_;
};

/// Reports the player's progress in missions.
class MobileAnalyticsQuestStepHandler final : public IAnalyticHandler {
public:
    /// `texts` is null in scenes without missions.
    MobileAnalyticsQuestStepHandler(IAnalyticsSdk& sdk, IMissionLocalizationBase* texts) : sdk_(sdk), texts_(texts) {}
    // Sends one "game.funnel" event for each completed step.
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IAnalyticsSdk& sdk_;
    // Tested before each use, and borrowed like the SDK.
    IMissionLocalizationBase* texts_;
};

// Puts the currency and the direction of the change into the event's name. Changes of zero are
// dropped.
class MobileAnalyticsVirtualCurrencyBalanceHandler final : public IAnalyticHandler {
public:
    explicit MobileAnalyticsVirtualCurrencyBalanceHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}
    void HandleSignal(const AnalyticSignal& signal) override;

private:
    IAnalyticsSdk& sdk_;
};

/// Not used at present.
class MobileAnalyticsSaveSettingsHandler final : public AbstractSaveSettingsHandler {
public:
    explicit MobileAnalyticsSaveSettingsHandler(IAnalyticsSdk& sdk) : sdk_(sdk) {}

private:
    // Sends the setting's name and value as two parameters of one "settings" event.
    void PublishEvent(const std::string& parameter, float value) override;
    IAnalyticsSdk& sdk_;
};
