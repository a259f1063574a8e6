/*
 * Turns what happens to controls, settings, ads and the player's name into calls of a few virtual
 * methods, which each analytics service implements in its own format. The control and settings
 * handlers walk the analyticables, subscribe to the marked controls and also report the starting
 * value of toggles and sliders. The ad and name handlers keep no state: they pick out their own
 * signal or method call, check it and pass the data on.
 */
#include "services/analytics/handler_bases.h"

#include "engine/data/text.h"

// --- controls ---

void AbstractUiEventHandler::HandleAnalyticables(const std::vector<IAnalyticable*>& analyticables) {
    for (IAnalyticable* analyticable : analyticables)
        for (auto& control : analyticable->AnalyticControls())
            if (!control.Event.empty()) Listen(control);
}

void AbstractUiEventHandler::Listen(const AnalyticControl& control) {
    // A null control fails both casts and so ends in the exception too. The callbacks copy
    // `control`, so they do not depend on the list it came from.
    if (auto* button = dynamic_cast<Button*>(control.control.Get())) {
        uses_ += button->onClick.Add([this, control] { Publish(control); });
    } else if (auto* toggle = dynamic_cast<Toggle*>(control.control.Get())) {
        uses_ += toggle->onChange.Add([this, control](bool) { Publish(control); });
        Publish(control); // reports the value at the start
    } else {
        throw std::invalid_argument(
            Format("Ui event attribute can be applied only to UI.Button, UI.Toggle, event: {0}", control.Event));
    }
}

void AbstractUiEventHandler::Publish(const AnalyticControl& control) {
    // Looks at the control when it sends, not when the player acted: after a delay, the toggle's
    // value at that later moment is reported, and a control that is null by then sends nothing.
    auto publish = [this, control] {
        if (auto* toggle = dynamic_cast<Toggle*>(control.control.Get()))
            SendChangeToggleEvent(control.Event, toggle->IsOn(), control.ApplyPreviousWindowsNames);
        else if (control.control) SendButtonClickEvent(control.Event, control.ApplyPreviousWindowsNames);
    };
    if (!control.PublishEventWithDelay) return publish();
    delayed_.Add([&](std::function<void()> arrived) {
        return timers_.After(
            3,
            [arrived, publish] {
                // Ends the pending entry first, so that it is closed even if publishing throws.
                arrived();
                publish();
            },
            TimeIn::Frames);
    });
}

std::string AbstractUiEventHandler::GetWindowNamesInQueue() const {
    std::string names;
    // Each name goes in front of the earlier ones: Inventory and then GameHud give ":Inventory"
    // and then ":GameHud:Inventory".
    for (IWindow* window : windows_.Windows()) names.insert(0, ":" + window->Name());
    return names;
}

void AbstractSaveSettingsHandler::HandleAnalyticables(const std::vector<IAnalyticable*>& analyticables) {
    for (IAnalyticable* analyticable : analyticables) {
        for (auto& control : analyticable->AnalyticControls()) {
            if (control.Setting.empty()) continue;
            // Toggles are reported as 1 or 0, so that both kinds of control fit the one float
            // parameter.
            if (auto* toggle = dynamic_cast<Toggle*>(control.control.Get())) {
                changes_ +=
                    toggle->onChange.Add([this, name = control.Setting](bool on) { PublishEvent(name, on ? 1 : 0); });
                PublishEvent(control.Setting, toggle->IsOn() ? 1 : 0);
            } else if (auto* slider = dynamic_cast<Slider*>(control.control.Get())) {
                changes_ +=
                    slider->onChange.Add([this, name = control.Setting](float value) { PublishEvent(name, value); });
                PublishEvent(control.Setting, slider->Value());
            } else {
                throw std::invalid_argument(
                    Format("Settings attribute can be applied only to UI.Toggle and UI.Slider, setting: {0}",
                           control.Setting));
            }
        }
    }
}

// --- ads ---

void AbstractAdHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* ad = signal.As<SignalAd>();
    if (!ad) return;
    // MobileAnalyticsAdHandler relies on "type" being present and in lower case.
    EventParameters segment{{"type", ToLower(NameOf(ad->AdType))}, {"state", NameOf(ad->State)}};
    if (ad->Error && !ad->Error->empty()) segment.Add("error", *ad->Error);
    if (ad->NetworkOrHttpError) segment.Add("networkOrHttpError", *ad->NetworkOrHttpError);
    segment.Add("sdk", NameOf(ad->SdkType));
    if (ad->AdPlace) segment.Add("place", ad->AdPlace->Place);
    for (auto& [name, value] : ad->AdResponse.Arguments)
        if (value.index() != 0) segment.Add(name, value);
    PublishEvent(ad->State, std::move(segment), ad->Duration);
}

// --- the player's name ---

void AbstractUpdateUsernameHandler::HandleSignalProxyAfter(const ReturnMessage& message) {
    if (!message.MethodInfo->Marks.updatesUsername) return;
    // The name is taken from the argument, not from the return value, so a marked method must have
    // exactly one.
    if (message.Args->size() != 1)
        throw std::invalid_argument("[AbstractChangeUsernameHandler] ArgCount should be equal 1");
    PublishChangeUsername(ToText(message.Args->front()));
}
