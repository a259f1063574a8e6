// A clock in the scene that shows the time of the game.
#pragma once

#include "engine/scene/transform.h"

/// The hands point up at twelve, and turn clockwise as seen when looking along z. The clock may have stopped.
class ClockFace final : public Component, public IFrameHook {
public:
    Ref<Transform> hourHand, minuteHand;
    std::optional<float> stoppedAt; // hour of the day; none if the clock runs
    DERIVED_FIELDS(ClockFace, Component, (hourHand, Required()), (minuteHand, Required()), stoppedAt)

    void Frame() override;
};
