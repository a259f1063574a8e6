// What is asked of an ad, and who hears what became of it.
#pragma once

#include "engine/scene/ref.h"
#include "model/signals/marks.h"
#include "services/ads/ad_types.h"
#include "services/analytics/event_value.h"

/// Whose ads these are.
ENUM(ESdkType, Emulator = 1, LegacyAdNetwork, AltMediation, LegacyMediation, Mediation)

/// Where in the game an ad is asked for: "AfterClose".
struct AdPlace {
    std::string Place;
    bool operator==(const AdPlace&) const = default;

    /// "Hint.NoTool" is {"Hint": "NoTool"}, a place without a point the text itself.
    Json GetEvent() const;
};
inline std::string ToText(const AdPlace& place) { return "Place: " + place.Place; }

struct AdRequest;

/// Hears what becomes of the ads that it asked for; it may go before they end.
class IStateListener : public Object {
public:
    virtual void OnAdPreload() {}
    virtual void OnAdLoaded() {}
    virtual void OnAdOpen() {}
    virtual void OnAdComplete() {} // seen to its end
    virtual void OnAdClose() {}    // before its end
    virtual void OnAdForbidden() {}
    /// The flag says whether the internet is to blame.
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

/// What a network adds to its reports.
struct AdResponse {
    EventParameters Arguments;
};

struct SignalAd {
    std::optional<::AdPlace> AdPlace;
    EAdType AdType{};
    EAdState State{};
    ESdkType SdkType{};
    ::AdResponse AdResponse;
    std::optional<double> Duration;   // seconds since it was asked for or shown
    std::optional<std::string> Error; // of a failure
    std::optional<bool> NetworkOrHttpError;

    FIELDS(SignalAd, AdType, State, SdkType, Duration, Error, NetworkOrHttpError)
    static SignalMarks Marks() { return Analytics(); }
};
