// Sounds from data: waves and noise with envelopes and filters. docs/sounds.md shows how they are written.
#pragma once

#include "engine/data/fields.h"

ENUM(EWave, Sine, Triangle, Saw, Square, Noise, String)

/// A pitch, or the way from one to another. In files in Hertz or as a note: 440, "A4", ["A4", 220].
struct Sweep {
    float from = 0, to = 0;
};
template <>
struct CustomField<Sweep> {
    static constexpr std::string_view Name = "pitch";
    static void Read(const Json& json, Sweep& value, JsonReader& reader);
    static Json Write(const Sweep& value);
};

/// A word for each step: "A2 . C3+E3 -". A dot is silence, + sounds together, and - lets the last one ring on. In
/// "A2 E3 | C3" each step is a bar, whose words share it.
struct Tune {
    struct Note {
        float pitch;       // Hertz
        float at, length;  // steps
        float ringsOn = 0; // that part of its length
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
    float volume = 1;        // against the other layers
    float pan = 0;           // -1 is left, 1 is right
    Sweep pitch;             // without meaning for noise
    float overtone = 1;      // times the pitch
    float vibrato = 0;       // half tones by which the pitch sways, as often as the layer trembles
    Sweep lowPass, highPass; // what lies above or below is taken away; 0 leaves all

    float at = 0;                                  // seconds from the start of the sound
    float attack = 0.002f, hold = 0, decay = 0.1f; // rises, stays, fades
    float tremble = 0, trembleRate = 6;            // how much of the volume comes and goes, times a second
    bool steady = false;                           // sounds evenly through a whole loop

    int times = 1;     // comes again
    float every = 0;   // seconds
    float scatter = 0; // 0 to 1: how far chance moves each time, its volume and its place

    Tune notes;        // in place of one pitch
    float step = 0.5f; // seconds

    FIELDS(SoundLayer, wave, volume, pan, pitch, overtone, vibrato, lowPass, highPass, at, attack, hold, decay, tremble,
           trembleRate, steady, times, every, scatter, notes, step)
};

/// Some bars of music.
struct SoundPart {
    std::array<float, 2> loudness{1, 1}; // at its start and at its end
    std::map<std::string, Tune> play;    // what each instrument does
    int rest = 0;                        // bars in which nobody plays, after the others
    FIELDS(SoundPart, loudness, play, rest)

    int Bars() const;
};

struct Sound {
    std::vector<SoundLayer> layers;
    float volume = 0.8f;                // of its loudest moment
    std::optional<float> length;        // seconds; to the end of the last layer if unset
    bool loops = false;                 // made so that its end runs into its start
    float echo = 0, echoVolume = 0.35f; // seconds from one to the next; 0: none
    float vary = 0.06f;                 // how far the variations differ in pitch

    // Music has these in place of layers; see `Performance`.
    std::map<std::string, std::vector<SoundLayer>> instruments;
    std::vector<SoundPart> parts;
    float bar = 4;  // seconds
    float room = 0; // 0 to 1: how much of it is heard

    FIELDS(Sound, layers, volume, length, loops, echo, echoVolume, vary, instruments, parts, bar, room)

    float Length() const;
    bool IsMusic() const { return !parts.empty(); }
};

constexpr int SampleRate = 44100;

/// Left and right by turns. The same sound and variation give the same samples.
std::vector<int16_t> Render(const Sound& sound, uint32_t variation = 0);
