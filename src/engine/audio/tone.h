// The building blocks of all sounds: single tones, added to samples.
#pragma once

#include "engine/audio/synth.h"

#include <algorithm>

/// Random numbers that are the same on every machine.
class Dice {
public:
    explicit Dice(uint32_t seed) : state_(seed * 2654435761u + 0x9e3779b9u) {
        Next();
        Next();
    }
    float Next() { // -1 to 1
        state_ ^= state_ << 13;
        state_ ^= state_ >> 17;
        state_ ^= state_ << 5;
        return static_cast<float>(static_cast<int32_t>(state_)) / 2147483648.f;
    }

private:
    uint32_t state_;
};

/// Samples, left and right in turn. In a loop, a tone that runs past the end continues at the start.
class Track {
public:
    Track(float length, bool loops)
        : samples(2 * std::max<size_t>(1, static_cast<size_t>(length * SampleRate))), loops_(loops) {}
    void Add(size_t frame, float left, float right) {
        size_t at = 2 * frame;
        if (at >= samples.size()) {
            if (!loops_) return;
            at %= samples.size();
        }
        samples[at] += left;
        samples[at + 1] += right;
    }
    std::vector<float> samples;

private:
    bool loops_;
};

/// Converts a value to a sample. Loud values are compressed, so that they never clip.
int16_t ToSample(float value);

/// Lowers the volume for a moment when the sound would get too loud, equally for both ears. The waves keep their shape.
class Knob {
public:
    /// Left and right alternate. Multiplies the samples by `scale` first.
    void Turn(std::span<int16_t> samples, float scale);

private:
    float loudest_ = 0; // the highest volume of the last moment
};

struct Tone {
    float at, hold; // seconds
    Sweep pitch;
    float volume = 1, pan = 0;
};

void Play(const SoundLayer& layer, const Tone& tone, float tuning, Dice& dice, Track& track);
