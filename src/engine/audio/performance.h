// Music that is made while it plays. Minutes of samples would take long to make, and a lot of memory.
#pragma once

#include "engine/audio/tone.h"

#include <atomic>

/// The echo of a room, for one ear.
class Room {
public:
    /// `wider` moves the walls: two ears hear the room better if their walls differ.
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
    Track ahead_{1, false}; // the sound of all notes that have begun, from now on
    Room left_{0}, right_{23};
};

/// Carries a performance from the thread that makes it to the loudspeakers, some seconds ahead.
class LivePerformance {
public:
    LivePerformance(const Sound& sound, uint32_t variation) : performance_(sound, variation), ring_(Ahead * Second) {}

    bool HasBegun() const { return written_ > 0; }
    /// True once for each second that is needed. The caller must then let `Play` run.
    bool Wants() { return ring_.size() - (written_ - read_) >= Second && !plays_.exchange(true); }
    void Play();
    /// Leaves silence where the music is not ready in time.
    void Read(std::span<int16_t> samples);

private:
    static constexpr size_t Ahead = 8, Second = 2 * SampleRate;

    Performance performance_;
    std::vector<int16_t> ring_;
    std::atomic<size_t> written_ = 0, read_ = 0; // samples since the start
    std::atomic<bool> plays_ = false;
};
