// The buttons that the tutorial points to when it explains the map.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"
#include "model/records/keys.h"

class Button;
class Image;

struct IMapMarkers : Interface {
    /// Null if the location is not on the map, or the map has not been opened yet.
    virtual Image* MarkerOf(ELocationType location) const = 0;
    virtual Subscription OnMarkerPressed(std::function<void(ELocationType)> callback) = 0;
};

/// The buttons of the panel that asks whether to travel.
struct ITravelButtons : Interface {
    virtual Button& FastTravelButton() const = 0;
};
