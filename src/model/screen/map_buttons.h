// What those touch who are led over the map for the first time.
#pragma once

#include "engine/streams/subscription.h"
#include "model/records/keys.h"

class Button;
class Image;

class IMapMarkers {
public:
    virtual ~IMapMarkers() = default;
    /// Null for a place that is not on the map, and before the map was first opened.
    virtual Image* MarkerOf(ELocationType location) const = 0;
    virtual Subscription OnMarkerPressed(std::function<void(ELocationType)> callback) = 0;
};

/// Of the panel that asks whether to travel.
class ITravelButtons {
public:
    virtual ~ITravelButtons() = default;
    virtual Button& FastTravelButton() const = 0;
};
