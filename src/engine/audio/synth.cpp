/*
 * Reads pitches and tunes from JSON, and renders a sound into samples. `Render` asks
 * `Sound::Length` for the size, turns each layer into tones with `TonesOf`, and mixes them into a
 * dry track. Echoes are added to a copy of it, and the result is scaled to the wanted volume. All
 * chance comes from dice seeded with the variation, so the order of the rolls matters: changing it
 * changes the sounds.
 */
#include "engine/audio/synth.h"

#include "engine/audio/tone.h"
#include "engine/data/text.h"
#include "engine/math/math.h"

namespace {

// Used by both `Length` and `Render`, so that the room left at the end fits the echoes.
constexpr int Echoes = 5;

/// Returns the frequency of a note such as "C4", "F#3" or "Bb2". Returns 0 for any other text.
float PitchOf(std::string_view note) {
    // The place of a letter is its distance from C in semitones: D is 2, A is 9. So "A4" gives
    // 440, and "C4" is 9 semitones lower, about 261.6.
    constexpr std::string_view letters = "C.D.EF.G.A.B";
    // A dot must be excluded first, as it would be found among the letters.
    auto tone = note.empty() || note[0] == '.' ? std::string_view::npos : letters.find(note[0]);
    if (tone == std::string_view::npos) return 0;
    int half = note.size() < 3 ? 0 : note[1] == '#' ? 1 : note[1] == 'b' ? -1 : 0;
    auto octave = ParseInt(note.substr(half ? 2 : 1));
    if (!octave || *octave < 0 || *octave > 9) return 0;
    return 440 *
           std::exp2((static_cast<float>(tone) + static_cast<float>(half) - 9) / 12 + static_cast<float>(*octave - 4));
}

std::vector<Tone> TonesOf(const SoundLayer& layer, float length, Dice& dice) {
    std::vector<Tone> tones;
    if (layer.steady) return {{0, length - layer.attack, layer.pitch, 1, layer.pan}};
    for (auto& note : layer.notes.notes)
        tones.push_back({layer.at + layer.step * note.at,
                         layer.hold + layer.step * note.ringsOn,
                         {note.pitch, note.pitch},
                         1,
                         layer.pan});
    // A tune replaces the repetitions, even if it has only dots and thus no tones.
    if (layer.notes.steps) return tones;
    for (int i = 0; i < layer.times; i++) {
        Tone tone{layer.at + static_cast<float>(i) * layer.every, layer.hold, layer.pitch, 1, layer.pan};
        if (layer.scatter > 0) {
            tone.at = std::max(0.f, tone.at + dice.Next() * layer.scatter * layer.every);
            // With a scatter of 1, a roll of 0 gives 0.65, and a roll of 1 gives 0.3.
            tone.volume = 1 - layer.scatter * 0.7f * (0.5f + dice.Next() / 2);
            tone.pan = std::clamp(tone.pan + dice.Next() * layer.scatter, -1.f, 1.f);
        }
        tones.push_back(tone);
    }
    return tones;
}

float EndOf(const SoundLayer& layer) {
    if (layer.steady) return 0;
    float tail = layer.attack + layer.hold + layer.decay;
    if (layer.notes.steps) return layer.at + layer.step * static_cast<float>(layer.notes.steps) + tail;
    // Scatter can delay the last repetition, so it gets one more `every`: 4 times every 0.5
    // seconds start within 1.5 seconds, or 2 with scatter.
    return layer.at + static_cast<float>(layer.times - 1 + (layer.scatter > 0)) * layer.every + tail;
}

} // namespace

void CustomField<Sweep>::Read(const Json& json, Sweep& value, JsonReader& reader) {
    auto pitch = [&](const Json& one) {
        float value = one.IsText() ? PitchOf(one.AsText()) : static_cast<float>(one.AsDouble(-1));
        // The number 0 is allowed, for filters that remove nothing; as the result of a text it
        // means an unknown note.
        if (value < 0 || (one.IsText() && value == 0))
            reader.Fail(one, "write a number in Hertz, a note, or a list of two of them");
        return value;
    };
    bool moves = json.IsList() && json.Items().size() == 2;
    value = {pitch(moves ? json.Items()[0] : json), pitch(moves ? json.Items()[1] : json)};
    if (moves && (value.from == 0 || value.to == 0)) reader.Fail(json, "cannot move from or to 0 Hertz");
}

// A note is written back in Hertz: "A4" becomes 440.
Json CustomField<Sweep>::Write(const Sweep& value) {
    return value.from == value.to ? Json(value.from) : Json(Json::List{value.from, value.to});
}

void CustomField<Tune>::Read(const Json& json, Tune& value, JsonReader& reader) {
    value = {json.AsText(), {}, 0};
    size_t ringing = 0; // the index of the first note that still sounds
    char between = value.text.find('|') != std::string::npos ? '|' : ' ';
    for (auto step : Split(value.text, between)) {
        auto words = Split(step, ' ');
        std::erase_if(words, [](auto word) { return word.empty(); });
        float width = 1 / static_cast<float>(words.size()), at = static_cast<float>(value.steps);
        for (auto word : words) {
            // Lengthens each note of the last chord, also across a bar line. In "A2 . C3+E3 -", C3
            // and E3 get a length of 2, of which 1 is `ringsOn`.
            for (size_t i = ringing; word == "-" && i < value.notes.size(); i++) {
                value.notes[i].length += width;
                value.notes[i].ringsOn += width;
            }
            // After a dot this is the end of the list, so a following "-" lengthens nothing.
            if (word != "-") ringing = value.notes.size();
            for (auto note : Split(word, '+')) {
                if (word == "-" || word == ".") break;
                float pitch = PitchOf(note);
                if (pitch == 0) reader.Fail(json, Format("\"{0}\" is not a note", note));
                value.notes.push_back({pitch, at, width});
            }
            at += width;
        }
        // Double spaces make no extra step. An empty bar is not counted either: silence needs a
        // dot.
        if (!words.empty()) value.steps++;
    }
    if (!value.steps) reader.Fail(json, "a tune needs notes");
}

// The longest tune decides; instruments with shorter ones are silent until the part ends.
int SoundPart::Bars() const {
    int bars = 0;
    for (auto& [instrument, tune] : play) bars = std::max(bars, tune.steps);
    return bars + rest;
}

float Sound::Length() const {
    float end = 0;
    for (auto& layer : layers) end = std::max(end, EndOf(layer));
    for (auto& part : parts) end += bar * static_cast<float>(part.Bars());
    return length.value_or(end + (loops ? 0 : echo * Echoes));
}

std::vector<int16_t> Render(const Sound& sound, uint32_t variation) {
    float length = sound.Length();
    Track dry(length, sound.loops);
    Dice tuningDice(variation);
    // Variation 0 keeps the written pitch. Otherwise, with `vary` at 0.06, a roll of 0.5 gives
    // 1.03.
    float tuning = variation ? 1 + sound.vary * tuningDice.Next() : 1;
    for (size_t i = 0; i < sound.layers.size(); i++) {
        // Each layer has its own seed, so a change to one layer does not alter the chance in the
        // others.
        Dice dice(variation * 101 + static_cast<uint32_t>(i));
        for (auto& tone : TonesOf(sound.layers[i], length, dice)) Play(sound.layers[i], tone, tuning, dice, dry);
    }

    Track wet(length, sound.loops);
    // Echoes are taken from `dry`, so they do not echo again. With 0.35, their volumes are 0.35,
    // 0.1225 and so on.
    wet.samples = dry.samples;
    float volume = 1;
    for (int echo = 1; sound.echo > 0 && echo <= Echoes; echo++) {
        volume *= sound.echoVolume;
        auto later = static_cast<size_t>(sound.echo * static_cast<float>(echo) * SampleRate);
        for (size_t frame = 0; frame < dry.samples.size() / 2; frame++) { // the echo changes sides each time
            float left = dry.samples[2 * frame] * volume, right = dry.samples[2 * frame + 1] * volume;
            wet.Add(frame + later, echo % 2 ? right : left, echo % 2 ? left : right);
        }
    }

    // Starts above 0, so that a silent sound does not divide by zero. The loudest sample ends at
    // `volume`: 0.8 gives 26213.
    float loudest = 1e-6f;
    for (float sample : wet.samples) loudest = std::max(loudest, std::abs(sample));
    std::vector<int16_t> samples(wet.samples.size());
    std::transform(wet.samples.begin(), wet.samples.end(), samples.begin(),
                   [scale = 32767 * Clamp01(sound.volume) / loudest](float sample) {
                       return static_cast<int16_t>(sample * scale);
                   });
    return samples;
}
