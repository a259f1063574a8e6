#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

/// Plays samples (left and right alternate) on a number of channels.
class AudioOutput {
public:
    /// Samples must be this many times quieter than they should sound, so that several together do not clip.
    static constexpr int Headroom = 4;

    virtual ~AudioOutput() = default;
    /// Returns the channel, or -1 if all are taken. The samples must stay valid until `Stop`, or until the output is
    /// gone.
    virtual int Start(std::span<const int16_t> samples, bool loops) = 0;
    /// Calls the source on a separate thread to fill the samples. The source must not block.
    virtual int Start(std::function<void(std::span<int16_t>)> source) = 0;
    virtual void Stop(int channel) = 0;
    virtual void Pause(int channel, bool paused) = 0;
    /// 0 to 1 for each ear.
    virtual void Volume(int channel, float left, float right) = 0;

    /// Null if there is no output; the log says why.
    static std::unique_ptr<AudioOutput> Open();
};
