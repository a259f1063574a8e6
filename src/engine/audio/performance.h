// Music that is made while it plays. Minutes of samples would take long to make, and a lot of memory.
#pragma once

#include "engine/audio/tone.h"

#include <atomic>

/// The echo of a room, for one ear.
class Room {
public:
    /// `wider` makes the room larger. Use a different value for each ear, so that the room sounds real.
    explicit Room(size_t wider);
    float Next(float value);

private:
    struct Way {
        std::vector<float> line;
        size_t at = 0;
        float dull = 0;
    };
    std::vector<Way> walls_, corners_;
};

/// Plays the parts of a sound, one second at a time, and starts again after the last.
class Performance {
public:
    /// Throws if a part uses an instrument that is not described.
    Performance(const Sound& sound, uint32_t variation);

    /// Returns the next second. Left and right alternate.
    std::vector<int16_t> Next();

private:
    struct Note {
        const SoundLayer* layer;
        Tone tone;
    };

    void Write(const std::vector<SoundLayer>& instrument, const Tune& tune, const SoundPart& part, float start);

    const std::map<std::string, std::vector<SoundLayer>> instruments_;
    float bar_, room_, volume_;
    Dice dice_;
    std::vector<Note> notes_; // sorted by time
    size_t next_ = 0;
    int seconds_, now_ = 0;
    Track ahead_{1, false}; // samples from now on, of all notes that have begun
    Room left_{0}, right_{23};
};

/// A buffer between the thread that makes the music and the loudspeakers. It holds up to 8 seconds.
class LivePerformance {
public:
    LivePerformance(const Sound& sound, uint32_t variation) : performance_(sound, variation), ring_(Ahead * Second) {}

    bool HasBegun() const { return written_ > 0; }
    /// Returns true once for each missing second of music. The caller must then run `WriteNext` in the background.
    bool NeedsNext() { return ring_.size() - (written_ - read_) >= Second && !isWriting_.exchange(true); }
    void WriteNext();
    /// Copies the next samples, and fills the rest with silence if the music is not ready in time.
    void Read(std::span<int16_t> samples);

private:
    static constexpr size_t Ahead = 8, Second = 2 * SampleRate;

    Performance performance_;
    std::vector<int16_t> ring_;
    std::atomic<size_t> written_ = 0, read_ = 0; // samples since the start
    std::atomic<bool> isWriting_ = false;
};
