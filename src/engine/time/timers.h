// Callbacks after some time.
#pragma once

#include "engine/time/frame_loop.h"

enum class TimeIn { Game, Unscaled, Frames }; // seconds, seconds, frames

/// A timer never runs in the frame in which it was started, however short it is. It ends with its subscription.
class Timers {
public:
    Timers(FrameLoop& loop, const Clock& clock) : loop_(loop), clock_(clock) {}

    Subscription After(float time, std::function<void()> callback, TimeIn in = TimeIn::Game) {
        return Start(EPhase::Timers, in, time, false, std::move(callback));
    }
    /// Calls back again and again, first after one interval. It keeps pace: in a frame that lasts two intervals, it
    /// calls twice.
    Subscription Every(float interval, std::function<void()> callback, TimeIn in = TimeIn::Game) {
        return Start(EPhase::Timers, in, interval, true, std::move(callback));
    }

    Subscription NextFrame(std::function<void()> callback) { return After(1, std::move(callback), TimeIn::Frames); }
    /// Calls back at the end of the next frame, not of this one.
    Subscription EndOfNextFrame(std::function<void()> callback) {
        return Start(EPhase::EndOfFrame, TimeIn::Frames, 1, false, std::move(callback));
    }

private:
    Subscription Start(EPhase phase, TimeIn in, double time, bool repeat, std::function<void()> callback);

    FrameLoop& loop_;
    const Clock& clock_;
};
