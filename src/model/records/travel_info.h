#pragma once

#include "model/records/keys.h"

/// A planned trip of the train.
struct TravelInfo {
    ELocationType FromLocation{}, ToLocation{};
    int TotalFuelCost = 0;
    float TotalRouteTime = 0; // seconds
};
