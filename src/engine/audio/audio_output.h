// The machine's loudspeakers.
#pragma once

/// Plays samples (left and right by turns) on a number of channels.
class AudioOutput {
public:
    /// How much fainter samples must be than they shall be heard: so several together do not clip.
    static constexpr int Headroom = 4;

    virtual ~AudioOutput() = default;
    /// The channel, or -1 if all are taken. The samples must stay until `Stop` or the end of the output.
    virtual int Start(std::span<const int16_t> samples, bool loops) = 0;
    /// The source fills what it is given, on a thread of its own, which must not wait.
    virtual int Start(std::function<void(std::span<int16_t>)> source) = 0;
    virtual void Stop(int channel) = 0;
    virtual void Pause(int channel, bool paused) = 0;
    /// 0 to 1 for each ear.
    virtual void Volume(int channel, float left, float right) = 0;

    /// Null if there is none; the log says why.
    static std::unique_ptr<AudioOutput> Open();
};
