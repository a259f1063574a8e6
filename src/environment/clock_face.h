// A clock in the scene, which tells the world's time.
#pragma once

#include "engine/scene/transform.h"

/// Its hands point up at twelve, and turn for who looks along z. Somebody may have stopped it.
class ClockFace final : public Component, public IFrameHook {
public:
    Ref<Transform> hourHand, minuteHand;
    std::optional<float> stoppedAt; // the hour
    DERIVED_FIELDS(ClockFace, Component, (hourHand, Required()), (minuteHand, Required()), stoppedAt)

    void Frame() override;
};
