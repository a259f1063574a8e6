/*
 * Builds each kind of timer from one hook that counts `left` down. The hook and the returned
 * subscription share the `Timer`, so either can end it.
 */
#include "engine/time/timers.h"

Subscription Timers::Start(EPhase phase, TimeIn in, double time, bool repeat, std::function<void()> callback) {
    constexpr double hair = 1e-4; // a tolerance, so that a hundred frames of 0.01 s make a second
    struct Timer {
        Subscription hook;
        double left;
        bool over = false;
        void End() {
            over = true;
            hook.End();
        }
    };
    auto timer = std::make_shared<Timer>();
    timer->left = time;
    timer->hook = loop_.On(phase, [=, &clock = clock_, started = clock_.FrameCount(), callback = std::move(callback)] {
        // Otherwise a timer started in an earlier phase would already count the current frame.
        if (clock.FrameCount() == started) return;
        timer->left -= in == TimeIn::Frames ? 1 : in == TimeIn::Game ? clock.DeltaTime() : clock.UnscaledDeltaTime();
        while (timer->left <= hair && !timer->over) {
            // Adding the interval keeps the overshoot. With 0.1 s, a frame of 0.25 s calls twice
            // and leaves 0.05 s to go.
            if (repeat) timer->left += time;
            else timer->End();
            callback();
            if (time <= hair) break; // an interval of 0 runs once a frame
        }
    });
    return Subscription([timer] { timer->End(); });
}
