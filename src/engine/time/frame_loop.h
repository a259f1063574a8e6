// What happens in a frame, and in which order.
#pragma once

#include "engine/data/enums.h"
#include "engine/streams/call.h"
#include "engine/streams/observers.h"
#include "engine/time/clock.h"

/// The phases of a frame in their order. Those from `Fixed` to `LateFixed` run once for each fixed step that is due.
ENUM(EPhase,
     Fixed,      // hooks of components, containers and the game's driver
     Physics,    // bodies move
     Contacts,   // contact and trigger events
     LateFixed,  // hooks after the physics
     Initialize, // initialise hooks of containers that were started in an earlier frame
     Posted,     // work from other threads; completions of store, ads and HTTP
     Loading,    // progress of scenes and resources that load
     Timers, Streams, Tweens,
     Input,      // pointer and key events reach the canvas
     Frame,      // hooks of components, containers and the game's driver
     Animation,  // animators, their behaviours and clip events
     Navigation, // agents move
     AfterFrame, // hooks of components, containers and the game's driver
     Layout,     // the canvas finds its places
     Draw,       // only where there is a display
     EndOfFrame, // who waits for the end of the frame
     Destroy)    // scene objects marked for destruction go

/// Runs frames. A hook that subscribes during a tick first hears the next tick of its phase; a hook that throws ends
/// for this time, is logged, and the next one goes on.
class FrameLoop {
public:
    explicit FrameLoop(Clock& clock) : clock_(clock) {}

    /// Within a phase hooks run in order of subscription.
    Subscription On(EPhase phase, std::function<void()> hook);

    /// Runs one frame that lasts this many seconds.
    void Step(float seconds);

    /// From now on what can wait rests when a frame has taken so many seconds. Else nothing does, as in tests.
    void RestAfter(float seconds) { restAfter_ = std::chrono::duration<float>(seconds); }
    bool IsLate() const { return std::chrono::steady_clock::now() - frameStart_ > restAfter_; }

    /// Runs one callback under the rule for hooks.
    static void Guarded(Call<void()> hook);

private:
    void Run(EPhase phase) const;

    Clock& clock_;
    std::chrono::steady_clock::time_point frameStart_;
    std::chrono::duration<float> restAfter_ = std::chrono::hours(1000);
    std::array<Observers<>, static_cast<size_t>(EPhase::Destroy) + 1> hooks_;
};
