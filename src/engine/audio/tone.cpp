#include "engine/audio/tone.h"

#include "engine/math/math.h"

namespace {

/// Rounds off a jump in the wave. The jump would add tones that do not belong there.
float Corner(float phase, float step) {
    float after = phase / step, before = (phase - 1) / step;
    if (phase < step) return after + after - after * after - 1;
    if (phase > 1 - step) return before * before + before + before + 1;
    return 0;
}

/// A plucked string: a burst of noise that runs up and down the string and gets duller.
class PluckedString {
public:
    PluckedString(float pitch, Dice& dice) {
        constexpr size_t pluckedAt = 5; // plucked at a fifth of its length
        float length = static_cast<float>(SampleRate) / std::max(pitch, 20.f) - 0.5f;
        size_t whole = std::max<size_t>(2, static_cast<size_t>(length - 0.1f));
        float rest = length - static_cast<float>(whole);
        tuning_ = (1 - rest) / (1 + rest);
        std::vector<float> noise(whole);
        for (float& value : noise) value = dice.Next();
        for (size_t i = 0; i < whole; i++) line_.push_back(noise[i] - noise[(i + whole / pluckedAt) % whole]);
    }
    float Next() {
        float value = line_[at_], dull = (value + std::exchange(last_, value)) / 2;
        float tuned = tuning_ * (dull - tuned_) + std::exchange(dull_, dull);
        line_[at_] = 0.998f * (tuned_ = tuned);
        if (++at_ == line_.size()) at_ = 0;
        return value;
    }

private:
    std::vector<float> line_;
    size_t at_ = 0;
    float tuning_, last_ = 0, dull_ = 0, tuned_ = 0;
};

float WaveAt(EWave wave, float phase, float step, Dice& dice) {
    switch (wave) {
    case EWave::Sine: return std::sin(2 * Pi * phase);
    case EWave::Triangle: return 1 - 4 * std::abs(phase - 0.5f);
    case EWave::Saw: return 2 * phase - 1 - Corner(phase, step);
    case EWave::Square:
        return (phase < 0.5f ? 1.f : -1.f) + Corner(phase, step) -
               Corner(phase < 0.5f ? phase + 0.5f : phase - 0.5f, step);
    case EWave::Noise: return dice.Next();
    case EWave::String: break; // has a state, see `PluckedString`
    }
    return 0;
}

/// Removes everything above a frequency, which may change.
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

/// Returns the vibrato's factor for the pitch. Musicians begin with a steady tone, and add the vibrato later.
float Sway(const SoundLayer& layer, float time) {
    constexpr float halfTone = 0.0595f;          // how much higher the next semitone is, as a part of the pitch
    constexpr float still = 0.25f, grown = 0.9f; // seconds until the vibrato begins, and until it is complete
    float share = Clamp01((time - still) / (grown - still));
    return 1 + layer.vibrato * halfTone * share * std::sin(2 * Pi * layer.trembleRate * time);
}

} // namespace

/// Leaves values up to 0.7 as they are. Higher values approach 1, but never reach it.
static float Pressed(float size) {
    constexpr float knee = 0.7f;
    return size > knee ? knee + (1 - knee) * std::tanh((size - knee) / (1 - knee)) : size;
}

int16_t ToSample(float value) { return static_cast<int16_t>(32767 * std::copysign(Pressed(std::abs(value)), value)); }

void Knob::Turn(std::span<int16_t> samples, float scale) {
    static const float fading = std::exp(-1 / (0.15f * SampleRate)); // falls to about a third in 0.15 s
    scale /= 32767;
    for (size_t i = 0; i + 1 < samples.size(); i += 2) {
        float left = scale * samples[i], right = scale * samples[i + 1];
        loudest_ = std::max({std::abs(left), std::abs(right), loudest_ * fading});
        float turn = loudest_ > 0 ? 32767 * Pressed(loudest_) / loudest_ : 0;
        samples[i] = static_cast<int16_t>(turn * left);
        samples[i + 1] = static_cast<int16_t>(turn * right);
    }
}

void Play(const SoundLayer& layer, const Tone& tone, float tuning, Dice& dice, Track& track) {
    // A steady layer repeats: its end fades out while its start fades in.
    float decay = layer.steady ? layer.attack : layer.decay;
    float length = layer.attack + tone.hold + decay;
    size_t count = static_cast<size_t>(length * SampleRate), start = static_cast<size_t>(tone.at * SampleRate);
    float left = std::sqrt((1 - tone.pan) / 2), right = std::sqrt((1 + tone.pan) / 2);
    float pitch = tone.pitch.from * tuning * layer.overtone, phase = 0, step = pitch / SampleRate;
    float bend =
        tone.pitch.from > 0 && count ? std::pow(tone.pitch.to / tone.pitch.from, 1.f / static_cast<float>(count)) : 1;
    std::optional<PluckedString> string;
    if (layer.wave == EWave::String) string.emplace(pitch, dice);
    LowPass low(layer.lowPass), below(layer.highPass);
    float sway = 1;
    for (size_t i = 0; i < count; i++) {
        float time = static_cast<float>(i) / SampleRate;
        if (i % 32 == 0) {
            if (low.Works()) low.MoveTo(time / length);
            if (below.Works()) below.MoveTo(time / length);
            if (layer.vibrato > 0) sway = Sway(layer, time);
        }
        float value = string ? string->Next() : WaveAt(layer.wave, phase, step, dice);
        phase += step * sway;
        phase -= std::floor(phase);
        step *= bend;
        if (low.Works()) value = low.Next(value);
        if (below.Works()) value -= below.Next(value);

        float rise = layer.attack > 0 ? std::min(1.f, time / layer.attack) : 1,
              rest = (length - time) / std::max(decay, 1e-4f);
        float volume =
            layer.steady ? std::sin(Pi / 2 * std::min(rise, std::min(1.f, rest))) // end and start together sound steady
            : rest >= 1  ? rise
                         : rise * rest * std::exp(-4 * (1 - rest));
        if (layer.tremble > 0)
            volume *= 1 - layer.tremble * (0.5f + 0.5f * std::sin(2 * Pi * layer.trembleRate * time));
        value *= volume * tone.volume * layer.volume;
        track.Add(start + i, value * left, value * right);
    }
}
