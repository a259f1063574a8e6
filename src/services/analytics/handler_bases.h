// Bases of the handlers for both analytics services: controls, settings, ads and the player's name.
#pragma once

#include "engine/streams/pending.h"
#include "engine/time/timers.h"
#include "engine/windows/windows_controller.h"
#include "services/ads/ad_request.h"
#include "services/analytics/analytic.h"

// Reports clicks and toggles. A derived class supplies the two Send methods and can call
// GetWindowNamesInQueue from them.
class AbstractUiEventHandler : public IAnalyticHandler {
public:
    AbstractUiEventHandler(IWindowsController& windowController, Timers& timers)
        : windows_(windowController), timers_(timers) {}
    void HandleAnalyticables(const std::vector<IAnalyticable*>& analyticables) final;

protected:
    // Called at once, or three frames after the click if the control asks for a delay.
    virtual void SendButtonClickEvent(const std::string& key, bool applyPreviousWindowsNames) = 0;
    virtual void SendChangeToggleEvent(const std::string& key, bool isOn, bool applyPreviousWindowsNames) = 0;
    /// The names of the open windows, from the lowest to the top one: ":GameHud:Inventory".
    std::string GetWindowNamesInQueue() const;

private:
    void Listen(const AnalyticControl& control);
    void Publish(const AnalyticControl& control);

    IWindowsController& windows_;
    Timers& timers_;
    // The callbacks use this object, so the subscriptions must not outlive it.
    Subscriptions uses_;
    Pending delayed_;
};

class AbstractSaveSettingsHandler : public IAnalyticHandler {
public:
    void HandleAnalyticables(const std::vector<IAnalyticable*>& analyticables) final;

protected:
    // Gets 1 or 0 for a toggle and the slider's own value, first at the start and then on each
    // change.
    virtual void PublishEvent(const std::string& parameter, float value) = 0;

private:
    Subscriptions changes_;
};

class AbstractAdHandler : public IAnalyticHandler {
public:
    void HandleSignal(const AnalyticSignal& signal) final;

protected:
    // The segment is passed by value, so an implementation may add to it. The duration is empty if
    // the signal has none.
    virtual void PublishEvent(EAdState adState, EventParameters segment, std::optional<double> duration) = 0;
};

class AbstractUpdateUsernameHandler : public IAnalyticHandler {
public:
    void HandleSignalProxyAfter(const ReturnMessage& message) final;

protected:
    virtual void PublishChangeUsername(const std::string& newUsername) = 0;
};
