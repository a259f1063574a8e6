// The phases of a frame, and the loop that runs them.
#pragma once

#include "engine/data/enums.h"
#include "engine/streams/call.h"
#include "engine/streams/observers.h"
#include "engine/time/clock.h"

#include <array>

/// The phases of a frame, in order. Those from `Fixed` to `LateFixed` run once for each fixed step that is due.
ENUM(EPhase,
     Fixed,      // hooks of components and services; the game's systems for fixed steps
     Physics,    // bodies move
     Contacts,   // contact and trigger events
     LateFixed,  // hooks after the physics
     Initialize, // `Initialize` hooks of containers that were started in an earlier frame
     Posted,     // work that other threads have passed on, such as HTTP answers; due notifications
     Loading,    // scenes and resources that are being loaded
     Timers, Streams, Tweens,
     Input,      // pointer and key events reach the canvas
     Frame,      // hooks of components and services; most of the game's systems
     Animation,  // animators, their behaviours and clip events
     Navigation, // agents move
     AfterFrame, // hooks of components and services; the game's late systems
     Layout,     // elements on the canvas get their places
     Draw,       // only if there is a display
     EndOfFrame, // callbacks that wait for the end of the frame
     Destroy)    // deletes scene objects that were destroyed

/// Runs frames. A hook that is added while its phase runs is first called the next time. If a hook throws, the
/// exception is logged and the next hook runs.
class FrameLoop {
public:
    explicit FrameLoop(Clock& clock) : clock_(clock) {}

    /// Within a phase, hooks run in order of subscription.
    Subscription On(EPhase phase, std::function<void()> hook);

    /// Runs one frame that lasts this many seconds.
    void Step(float seconds);

    /// From now on, gradual work pauses when a frame has taken this many seconds. Without this call it never pauses, as
    /// in tests.
    void RestAfter(float seconds) { restAfter_ = std::chrono::duration<float>(seconds); }
    bool IsLate() const { return std::chrono::steady_clock::now() - frameStart_ > restAfter_; }

    /// Calls the hook. If it throws, logs the exception.
    static void Guarded(Call<void()> hook);

private:
    void Run(EPhase phase) const;

    Clock& clock_;
    std::chrono::steady_clock::time_point frameStart_;
    std::chrono::duration<float> restAfter_ = std::chrono::hours(1000);
    std::array<Observers<>, static_cast<size_t>(EPhase::Destroy) + 1> hooks_;
};
