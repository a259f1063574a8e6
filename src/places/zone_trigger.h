#pragma once

#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"

struct IAnalyticsSdk;

/// Reports to analytics when the player enters or leaves.
class ZoneTrigger final : public Component, public ITriggerListener {
public:
    void Construct(IAnalyticsSdk& analytics);
    std::string title;
    DERIVED_FIELDS(ZoneTrigger, Component, (title, Required()))

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Report(const char* way);

    IAnalyticsSdk* analytics_ = nullptr; // set when the location is loaded
    bool isInside_ = false;
};
