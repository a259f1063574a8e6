/*
 * Turns both hands from the hour: 15.5 gives -465 and -5580 degrees, half past three.
 */
#include "environment/clock_face.h"

#include "engine/engine.h"

REGISTER_COMPONENT(ClockFace)

void ClockFace::Frame() {
    float hour = stoppedAt.value_or(GetEngine().render.globals.Float("Hour"));
    hourHand->LocalEulerAngles({0, 0, -30 * hour});
    minuteHand->LocalEulerAngles({0, 0, -360 * hour});
}
