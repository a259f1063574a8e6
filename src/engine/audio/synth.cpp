#include "engine/audio/synth.h"

#include "engine/data/text.h"
#include "engine/math/math.h"

namespace {

constexpr int Echoes = 5;

/// Chance that is the same on every machine.
class Dice {
public:
    explicit Dice(uint32_t seed) : state_(seed * 2654435761u + 0x9e3779b9u) { Next(), Next(); }
    float Next() { // -1 to 1
        state_ ^= state_ << 13, state_ ^= state_ >> 17, state_ ^= state_ << 5;
        return static_cast<float>(static_cast<int32_t>(state_)) / 2147483648.f;
    }

private:
    uint32_t state_;
};

/// "C4", "F#3", "Bb2"; 0 for anything else.
float PitchOf(std::string_view note) {
    constexpr std::string_view letters = "C.D.EF.G.A.B";
    auto tone = note.empty() || note[0] == '.' ? std::string_view::npos : letters.find(note[0]);
    if (tone == std::string_view::npos) return 0;
    int half = note.size() < 3 ? 0 : note[1] == '#' ? 1 : note[1] == 'b' ? -1 : 0;
    auto octave = ParseInt(note.substr(half ? 2 : 1));
    if (!octave || *octave < 0 || *octave > 9) return 0;
    return 440 *
           std::exp2((static_cast<float>(tone) + static_cast<float>(half) - 9) / 12 + static_cast<float>(*octave - 4));
}

struct Event {
    float at, hold;
    Sweep pitch;
    float volume = 1, pan = 0;
};

std::vector<Event> EventsOf(const SoundLayer& layer, float length, Dice& dice) {
    std::vector<Event> events;
    if (layer.steady) return {{0, length - layer.attack, layer.pitch, 1, layer.pan}};
    for (auto& tone : layer.notes.tones)
        events.push_back({layer.at + layer.step * static_cast<float>(tone.step),
                          layer.hold + layer.step * static_cast<float>(tone.steps - 1),
                          {tone.pitch, tone.pitch},
                          1,
                          layer.pan});
    if (layer.notes.steps) return events;
    for (int i = 0; i < layer.times; i++) {
        Event event{layer.at + static_cast<float>(i) * layer.every, layer.hold, layer.pitch, 1, layer.pan};
        if (layer.scatter > 0) {
            event.at = std::max(0.f, event.at + dice.Next() * layer.scatter * layer.every);
            event.volume = 1 - layer.scatter * 0.7f * (0.5f + dice.Next() / 2);
            event.pan = std::clamp(event.pan + dice.Next() * layer.scatter, -1.f, 1.f);
        }
        events.push_back(event);
    }
    return events;
}

/// Takes the corners off a jump, which would otherwise ring with tones that do not belong there.
float Corner(float phase, float step) {
    if (phase < step) return phase /= step, phase + phase - phase * phase - 1;
    if (phase > 1 - step) return phase = (phase - 1) / step, phase * phase + phase + phase + 1;
    return 0;
}

float WaveAt(EWave wave, float phase, float step, Dice& dice) {
    switch (wave) {
    case EWave::Sine: return std::sin(2 * Pi * phase);
    case EWave::Triangle: return 1 - 4 * std::abs(phase - 0.5f);
    case EWave::Saw: return 2 * phase - 1 - Corner(phase, step);
    case EWave::Square:
        return (phase < 0.5f ? 1.f : -1.f) + Corner(phase, step) -
               Corner(phase < 0.5f ? phase + 0.5f : phase - 0.5f, step);
    case EWave::Noise: return dice.Next();
    }
    return 0;
}

/// Lets through what lies below a frequency, which may move.
class LowPass {
public:
    explicit LowPass(Sweep sweep) : sweep_(sweep) {}
    bool Works() const { return sweep_.from > 0; }
    void MoveTo(float way) {
        float frequency = sweep_.from * std::pow(sweep_.to / sweep_.from, way);
        share_ = 1 - std::exp(-2 * Pi * frequency / SampleRate);
    }
    float Next(float value) {
        first_ += share_ * (value - first_);
        second_ += share_ * (first_ - second_);
        return second_;
    }

private:
    Sweep sweep_;
    float share_ = 1, first_ = 0, second_ = 0;
};

/// Left and right; in a loop what runs over the end goes on at the start.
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

void Play(const SoundLayer& layer, const Event& event, float tuning, Dice& dice, Track& track) {
    // A steady layer fades out over its own start.
    float decay = layer.steady ? layer.attack : layer.decay;
    float length = layer.attack + event.hold + decay;
    size_t count = static_cast<size_t>(length * SampleRate), start = static_cast<size_t>(event.at * SampleRate);
    float left = std::sqrt((1 - event.pan) / 2), right = std::sqrt((1 + event.pan) / 2);
    float phase = 0, step = event.pitch.from * tuning / SampleRate;
    float bend = event.pitch.from > 0 && count
                     ? std::pow(event.pitch.to / event.pitch.from, 1.f / static_cast<float>(count))
                     : 1;
    LowPass low(layer.lowPass), below(layer.highPass);
    for (size_t i = 0; i < count; i++) {
        float time = static_cast<float>(i) / SampleRate;
        if (i % 32 == 0) {
            if (low.Works()) low.MoveTo(time / length);
            if (below.Works()) below.MoveTo(time / length);
        }
        float value = WaveAt(layer.wave, phase, step, dice);
        phase += step;
        phase -= std::floor(phase);
        step *= bend;
        if (low.Works()) value = low.Next(value);
        if (below.Works()) value -= below.Next(value);

        float rise = layer.attack > 0 ? std::min(1.f, time / layer.attack) : 1,
              rest = (length - time) / std::max(decay, 1e-4f);
        float volume =
            layer.steady ? std::sin(Pi / 2 * std::min(rise, std::min(1.f, rest))) // two such add up to an even loudness
            : rest >= 1  ? rise
                         : rise * rest * std::exp(-4 * (1 - rest));
        if (layer.tremble > 0)
            volume *= 1 - layer.tremble * (0.5f + 0.5f * std::sin(2 * Pi * layer.trembleRate * time));
        value *= volume * event.volume * layer.volume;
        track.Add(start + i, value * left, value * right);
    }
}

float EndOf(const SoundLayer& layer) {
    if (layer.steady) return 0;
    float tail = layer.attack + layer.hold + layer.decay;
    if (layer.notes.steps) return layer.at + layer.step * static_cast<float>(layer.notes.steps) + tail;
    return layer.at + static_cast<float>(layer.times - 1 + (layer.scatter > 0)) * layer.every + tail;
}

} // namespace

void CustomField<Sweep>::Read(const Json& json, Sweep& value, JsonReader& reader) {
    auto pitch = [&](const Json& one) {
        float value = one.IsText() ? PitchOf(one.AsText()) : static_cast<float>(one.AsDouble(-1));
        if (value < 0 || (one.IsText() && value == 0)) reader.Fail(one, "wants Hertz, a note or two of them");
        return value;
    };
    bool moves = json.IsList() && json.Items().size() == 2;
    value = {pitch(moves ? json.Items()[0] : json), pitch(moves ? json.Items()[1] : json)};
    if (moves && (value.from == 0 || value.to == 0)) reader.Fail(json, "cannot move from or to 0 Hertz");
}

Json CustomField<Sweep>::Write(const Sweep& value) {
    return value.from == value.to ? Json(value.from) : Json(Json::List{value.from, value.to});
}

void CustomField<Tune>::Read(const Json& json, Tune& value, JsonReader& reader) {
    value = {json.AsText(), {}, 0};
    for (auto word : Split(value.text, ' ')) {
        if (word.empty()) continue;
        for (auto& tone : value.tones)
            if (word == "-" && tone.step + tone.steps == value.steps) tone.steps++;
        for (auto note : Split(word, '+')) {
            if (word == "-" || word == ".") break;
            float pitch = PitchOf(note);
            if (pitch == 0) reader.Fail(json, Format("\"{0}\" is no note", note));
            value.tones.push_back({pitch, value.steps, 1});
        }
        value.steps++;
    }
    if (!value.steps) reader.Fail(json, "wants notes");
}

float Sound::Length() const {
    float end = 0;
    for (auto& layer : layers) end = std::max(end, EndOf(layer));
    return length.value_or(end + (loops ? 0 : echo * Echoes));
}

std::vector<int16_t> Render(const Sound& sound, uint32_t variation) {
    float length = sound.Length();
    Track dry(length, sound.loops);
    Dice tuningDice(variation);
    float tuning = variation ? 1 + sound.vary * tuningDice.Next() : 1;
    for (size_t i = 0; i < sound.layers.size(); i++) {
        Dice dice(variation * 101 + static_cast<uint32_t>(i));
        for (auto& event : EventsOf(sound.layers[i], length, dice)) Play(sound.layers[i], event, tuning, dice, dry);
    }

    Track wet(length, sound.loops);
    wet.samples = dry.samples;
    float volume = 1;
    for (int echo = 1; sound.echo > 0 && echo <= Echoes; echo++) {
        volume *= sound.echoVolume;
        auto later = static_cast<size_t>(sound.echo * static_cast<float>(echo) * SampleRate);
        for (size_t frame = 0; frame < dry.samples.size() / 2; frame++) { // from the other side each time
            float left = dry.samples[2 * frame] * volume, right = dry.samples[2 * frame + 1] * volume;
            wet.Add(frame + later, echo % 2 ? right : left, echo % 2 ? left : right);
        }
    }

    float loudest = 1e-6f;
    for (float sample : wet.samples) loudest = std::max(loudest, std::abs(sample));
    std::vector<int16_t> samples(wet.samples.size());
    std::transform(wet.samples.begin(), wet.samples.end(), samples.begin(),
                   [scale = 32767 * Clamp01(sound.volume) / loudest](float sample) {
                       return static_cast<int16_t>(sample * scale);
                   });
    return samples;
}
