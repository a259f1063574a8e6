#include "engine/time/clock.h"

std::chrono::system_clock::time_point Clock::UtcNow() const {
    if (!utcStart_) return std::chrono::system_clock::now();
    return *utcStart_ + std::chrono::duration_cast<std::chrono::system_clock::duration>(
                            std::chrono::duration<double>(unscaledTime_));
}

void Clock::UtcNow(std::chrono::system_clock::time_point now) {
    utcStart_ = now - std::chrono::duration_cast<std::chrono::system_clock::duration>(
                          std::chrono::duration<double>(unscaledTime_));
}

void Clock::Advance(float seconds) {
    unscaledDeltaTime_ = std::clamp(seconds, 0.f, LongestFrame);
    deltaTime_ = unscaledDeltaTime_ * timeScale_;
    unscaledTime_ += unscaledDeltaTime_;
    time_ += deltaTime_;
    frameCount_++;
}

bool Clock::TakeFixedStep() {
    // A hair of tolerance, so that frames of 0.02 s give one step each and not now none and then two.
    if (fixedTime_ + FixedDeltaTime() > time_ + 1e-6) return false;
    fixedTime_ += FixedDeltaTime();
    return true;
}
