// A clock in the scene, which tells the world's time.
#pragma once

#include "engine/scene/transform.h"

/// Its hands point up at twelve, and turn for who looks along z.
class ClockFace final : public Component, public IFrameHook {
public:
    Ref<Transform> hourHand, minuteHand;
    DERIVED_FIELDS(ClockFace, Component, (hourHand, Required()), (minuteHand, Required()))

    void Frame() override;
};
