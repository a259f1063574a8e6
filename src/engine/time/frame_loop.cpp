/*
 * Runs a frame: the clock advances, the fixed phases repeat until game time is caught up, and the
 * other phases run once.
 */
#include "engine/time/frame_loop.h"

#include "engine/log/log.h"

Subscription FrameLoop::On(EPhase phase, std::function<void()> hook) {
    return hooks_[static_cast<size_t>(phase)].Add(std::move(hook));
}

void FrameLoop::Guarded(Call<void()> hook) {
    try {
        hook();
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

void FrameLoop::Run(EPhase phase) const { hooks_[static_cast<size_t>(phase)].ForEach(Guarded); }

void FrameLoop::Step(float seconds) {
    // Taken before any hook runs, so that `IsLate()` measures the work of the whole frame.
    frameStart_ = std::chrono::steady_clock::now();
    clock_.Advance(seconds);
    while (clock_.TakeFixedStep())
        for (EPhase phase : {EPhase::Fixed, EPhase::Physics, EPhase::Contacts, EPhase::LateFixed}) Run(phase);
    // Relies on the order of the enum: `Initialize` must stay the first phase after the fixed
    // ones.
    for (int phase = static_cast<int>(EPhase::Initialize); phase <= static_cast<int>(EPhase::Destroy); phase++)
        Run(static_cast<EPhase>(phase));
    Log::Flush();
}
