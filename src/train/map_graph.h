// The railway: locations, and the lines between them.
#pragma once

#include "engine/graph/graph.h"
#include "engine/interface.h"
#include "model/records/keys.h"

class LocationNode final : public GraphNode {
public:
    ELocationType locationType{};
    InPort travelInput;
    OutPort travelOutput;
    FIELDS(LocationNode, (locationType, Required()), travelInput, travelOutput)
};

/// A line between two neighbouring locations. Trains can use it in both directions.
class TravelNode final : public GraphNode {
public:
    int cost = 0; // litres of fuel
    int travelTimeS = 0;
    InPort input;
    OutPort output;
    FIELDS(TravelNode, cost, travelTimeS, input, output)
};

struct IMapGraph : Interface {
    virtual const std::vector<std::unique_ptr<GraphNode>>& Nodes() const = 0;
};
