// The ticks of the frame loop as streams.
#pragma once

#include "engine/streams/stream.h"
#include "engine/time/frame_loop.h"

inline Stream<> Every(FrameLoop& loop, EPhase phase) {
    return Stream<>([&loop, phase](std::function<void()> callback) { return loop.On(phase, std::move(callback)); });
}
inline Stream<> EveryFixedStep(FrameLoop& loop) { return Every(loop, EPhase::Fixed); }
