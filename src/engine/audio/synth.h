// Sounds from data: waves and noise with envelopes and filters. docs/sounds.md shows how they are written.
#pragma once

#include "engine/data/fields.h"

ENUM(EWave, Sine, Triangle, Saw, Square, Noise, String)

/// A pitch, or a glide from one to another. Files write Hertz or a note: 440, "A4", ["A4", 220].
struct Sweep {
    float from = 0, to = 0;
};
template <>
struct CustomField<Sweep> {
    static constexpr std::string_view Name = "pitch";
    static void Read(const Json& json, Sweep& value, JsonReader& reader);
    static Json Write(const Sweep& value);
};

/// Notes, one for each step: "A2 . C3+E3 -". A dot is silence, + joins notes, and - makes the last notes longer. With
/// bars, as in "A2 E3 | C3", each step is a bar, divided equally among its notes.
struct Tune {
    struct Note {
        float pitch;       // Hertz
        float at, length;  // steps
        float ringsOn = 0; // steps by which "-" makes the note longer; included in `length`
    };
    std::string text;
    std::vector<Note> notes;
    int steps = 0;
};
template <>
struct CustomField<Tune> {
    static constexpr std::string_view Name = "tune";
    static void Read(const Json& json, Tune& value, JsonReader& reader);
    static Json Write(const Tune& value) { return value.text; }
};

struct SoundLayer {
    EWave wave{};
    float volume = 1;        // compared with the other layers
    float pan = 0;           // -1 is left, 1 is right
    Sweep pitch;             // not used for noise
    float overtone = 1;      // multiplies the pitch
    float vibrato = 0;       // semitones by which the pitch sways, at `trembleRate`
    Sweep lowPass, highPass; // removes frequencies above, or below; 0 removes nothing

    float at = 0;                                  // seconds from the start of the sound
    float attack = 0.002f, hold = 0, decay = 0.1f; // seconds in which the volume rises, stays and fades
    float tremble = 0, trembleRate = 6;            // how much of the volume comes and goes, and how often a second
    bool steady = false;                           // sounds evenly through the whole loop

    int times = 1;     // how often the layer sounds
    float every = 0;   // seconds from one time to the next
    float scatter = 0; // 0 to 1: how much chance changes the time, volume and pan of each repetition

    Tune notes;        // instead of one pitch
    float step = 0.5f; // seconds

    FIELDS(SoundLayer, wave, volume, pan, pitch, overtone, vibrato, lowPass, highPass, at, attack, hold, decay, tremble,
           trembleRate, steady, times, every, scatter, notes, step)
};

/// Some bars of music.
struct SoundPart {
    std::array<float, 2> loudness{1, 1}; // at the start and at the end of the part
    std::map<std::string, Tune> play;    // what each instrument plays
    int rest = 0;                        // bars of silence at the end
    FIELDS(SoundPart, loudness, play, rest)

    int Bars() const;
};

struct Sound {
    std::vector<SoundLayer> layers;
    float volume = 0.8f;                // at the loudest moment
    std::optional<float> length;        // seconds; if unset, until the end of the last layer
    bool loops = false;                 // the end continues smoothly into the start
    float echo = 0, echoVolume = 0.35f; // seconds between two echoes; 0: none
    float vary = 0.06f;                 // how much variations differ in pitch

    // Music uses these instead of layers; see `Performance`.
    std::map<std::string, std::vector<SoundLayer>> instruments;
    std::vector<SoundPart> parts;
    float bar = 4;  // seconds
    float room = 0; // 0 to 1: how much the room echoes

    FIELDS(Sound, layers, volume, length, loops, echo, echoVolume, vary, instruments, parts, bar, room)

    float Length() const;
    bool IsMusic() const { return !parts.empty(); }
};

constexpr int SampleRate = 44100;

/// Left and right alternate. The same sound and variation always give the same samples.
std::vector<int16_t> Render(const Sound& sound, uint32_t variation = 0);
