// The only source of time.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <optional>

/// Advances by the length of each frame: the measured one for players, any length in tests.
class Clock {
public:
    /// Seconds since the start, and seconds of the last frame. Both are scaled by `TimeScale`.
    float Time() const { return static_cast<float>(time_); }
    float DeltaTime() const { return deltaTime_; }
    /// The same times, but not scaled.
    float UnscaledTime() const { return static_cast<float>(unscaledTime_); }
    float UnscaledDeltaTime() const { return unscaledDeltaTime_; }
    double PreciseTime() const { return time_; }

    float TimeScale() const { return timeScale_; }
    void TimeScale(float scale) { timeScale_ = std::max(scale, 0.f); }
    static constexpr float FixedDeltaTime() { return 0.02f; }
    /// How much of the next fixed step has passed, 0 to 1, after all due steps are done.
    float FixedStepPart() const {
        return std::clamp(static_cast<float>((time_ - fixedTime_) / FixedDeltaTime()), 0.f, 1.f);
    }
    int64_t FrameCount() const { return frameCount_; }

    /// Seconds since the start that were in no frame: the player used another window, the machine slept, or a frame
    /// took longer than `LongestFrame`.
    double MissedTime() const { return missedTime_; }
    void Miss(double seconds) { missedTime_ += std::max(seconds, 0.); }

    /// Wall-clock time: the machine's, until a time is set with the function below. From then on it advances with
    /// `UnscaledTime` and `MissedTime`.
    std::chrono::system_clock::time_point UtcNow() const;
    void UtcNow(std::chrono::system_clock::time_point now);

    /// No frame counts as longer than this, whatever time it took.
    static constexpr float LongestFrame = 1 / 3.f;
    void Advance(float seconds);
    /// Takes a fixed step if one is due, and returns whether it did.
    bool TakeFixedStep();

private:
    double time_ = 0, unscaledTime_ = 0, fixedTime_ = 0, missedTime_ = 0;
    float deltaTime_ = 0, unscaledDeltaTime_ = 0, timeScale_ = 1;
    int64_t frameCount_ = 0;
    std::optional<std::chrono::system_clock::time_point> utcStart_; // the time when the clock was at 0
};
