// Places and things in a location that are used in the steps of a mission. Graphs contain points as numbers. These
// components say where the numbers come from, and a test compares the two. The game itself does not use them.
#pragma once

#include "engine/scene/scene_object.h"

class AStepNodeLocView : public Component {
public:
    /// Returns the mission and the node of the step, such as "Pitfall/look".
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
