#include "engine/time/clock.h"

static auto Seconds(double count) {
    return std::chrono::duration_cast<std::chrono::system_clock::duration>(std::chrono::duration<double>(count));
}

std::chrono::system_clock::time_point Clock::UtcNow() const {
    if (!utcStart_) return std::chrono::system_clock::now();
    return *utcStart_ + Seconds(unscaledTime_ + missedTime_);
}

void Clock::UtcNow(std::chrono::system_clock::time_point now) {
    utcStart_ = now - Seconds(unscaledTime_ + missedTime_);
}

void Clock::Advance(float seconds) {
    unscaledDeltaTime_ = std::clamp(seconds, 0.f, LongestFrame);
    Miss(double{seconds} - unscaledDeltaTime_);
    deltaTime_ = unscaledDeltaTime_ * timeScale_;
    unscaledTime_ += unscaledDeltaTime_;
    time_ += deltaTime_;
    frameCount_++;
}

bool Clock::TakeFixedStep() {
    // A small tolerance, so that each frame of 0.02 s has exactly one step, and never none and then two.
    if (fixedTime_ + FixedDeltaTime() > time_ + 1e-6) return false;
    fixedTime_ += FixedDeltaTime();
    return true;
}
