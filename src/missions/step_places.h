// Places and things in a location that the steps of a mission speak of. Graphs hold points as numbers; these say where
// they come from, and a test keeps the two in step. Nothing reads them in play.
#pragma once

#include "engine/scene/scene_object.h"

/// Names its node as "mission/node": "Pitfall/look".
class AStepNodeLocView : public Component {
public:
    virtual const std::string& Node() const = 0;
};

class ReachPointStepNodeLocView final : public AStepNodeLocView {
public:
    float threshold = 0;
    std::string reachPointStepNode, title;
    DERIVED_FIELDS(ReachPointStepNodeLocView, Component, threshold, (reachPointStepNode, Required()), title)
    const std::string& Node() const override { return reachPointStepNode; }
};

class InspectObjectNearPointStepNodeLocView final : public AStepNodeLocView {
public:
    std::string inspectObjectNearPointStepNode, title;
    DERIVED_FIELDS(InspectObjectNearPointStepNodeLocView, Component, (inspectObjectNearPointStepNode, Required()),
                   title)
    const std::string& Node() const override { return inspectObjectNearPointStepNode; }
};
