// A request for an ad, and the listener that gets the result.
#pragma once

#include "engine/scene/ref.h"
#include "model/signals/marks.h"
#include "services/ads/ad_types.h"
#include "services/analytics/event_value.h"

/// The ad network.
ENUM(ESdkType, Emulator = 1, LegacyAdNetwork, AltMediation, LegacyMediation, Mediation)

/// The place in the game that asks for an ad: "AfterClose".
struct AdPlace {
    std::string Place;
    bool operator==(const AdPlace&) const = default;

    /// "Hint.NoTool" becomes {"Hint": "NoTool"}. A place without a dot becomes a plain text.
    Json GetEvent() const;
};
inline std::string ToText(const AdPlace& place) { return "Place: " + place.Place; }

struct AdRequest;

/// Gets the events of the ads that it has requested. The listener may be destroyed before these ads end.
class IStateListener : public Object {
public:
    virtual void OnAdPreload() {}
    virtual void OnAdLoaded() {}
    virtual void OnAdOpen() {}
    virtual void OnAdComplete() {} // watched to the end
    virtual void OnAdClose() {}    // closed before the end
    virtual void OnAdForbidden() {}
    /// If `networkOrHttpError` is true, the internet connection was the cause.
    virtual void OnAdFail(bool /*networkOrHttpError*/) {}
    virtual void OnAdFailToPlay(bool /*networkOrHttpError*/) {}
    virtual void OnAdStateChanged(EAdState, const AdRequest&) {}
};

struct AdRequest {
    std::optional<AdPlace> Place;
    Ref<IStateListener> Listener;

    static AdRequest Create(std::string place, IStateListener* listener = nullptr) {
        return {AdPlace{std::move(place)}, listener};
    }
};

/// Additional data from the ad network, for reports.
struct AdResponse {
    EventParameters Arguments;
};

struct SignalAd {
    std::optional<::AdPlace> AdPlace;
    EAdType AdType{};
    EAdState State{};
    ESdkType SdkType{};
    ::AdResponse AdResponse;
    std::optional<double> Duration;   // in seconds, since the ad was requested or shown
    std::optional<std::string> Error; // only after a failure
    std::optional<bool> NetworkOrHttpError;

    FIELDS(SignalAd, AdType, State, SdkType, Duration, Error, NetworkOrHttpError)
    static SignalMarks Marks() { return Analytics(); }
};
