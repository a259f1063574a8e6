/*
 * Turns the parts of a sound into stereo samples, one second at a time. The constructor writes all
 * tunes into one list of notes, sorted by time. `Performance::Next` mixes the notes that begin in
 * the current second into `ahead_`, adds the echo of one `Room` per ear and cuts off the finished
 * second. `LivePerformance` keeps such seconds in a ring, which one thread fills while another
 * empties it.
 */
#include "engine/audio/performance.h"

#include "engine/data/text.h"
#include "engine/math/math.h"

Room::Room(size_t wider) {
    for (size_t frames : {1687, 1601, 1523, 1409}) walls_.push_back({std::vector<float>(frames + wider)});
    for (size_t frames : {556, 225}) corners_.push_back({std::vector<float>(frames + wider)});
}

float Room::Next(float value) {
    constexpr float givenBack = 0.87f, soft = 0.35f;
    value += 1e-18f; // inaudible; avoids denormal numbers, which are slow to calculate
    float sum = 0;
    // A wall repeats its input after as many calls as its line is long: 1687 frames are about 38
    // ms. It feeds back 0.87 of a smoothed value, so the echo fades, high tones first.
    for (Way& wall : walls_) {
        float& place = wall.line[wall.at];
        sum += place;
        wall.dull = place + soft * (wall.dull - place);
        place = value + givenBack * wall.dull;
        if (++wall.at == wall.line.size()) wall.at = 0;
    }
    // Corners blur the echo: a lone 1 leaves as -0.5 at once, as 0.75 one round later, then as
    // 0.375.
    for (Way& corner : corners_) {
        float& place = corner.line[corner.at];
        float before = place;
        place = sum + before / 2;
        sum = before - place / 2;
        if (++corner.at == corner.line.size()) corner.at = 0;
    }
    return sum / 4;
}

// Notes point into `instruments_`, which is a copy, so `sound` may go away afterwards. `seconds_`
// is at least 1, or the counter in `Next` would never meet it.
Performance::Performance(const Sound& sound, uint32_t variation)
    : instruments_(sound.instruments), bar_(sound.bar), room_(sound.room), volume_(sound.volume), dice_(variation),
      seconds_(std::max(1, static_cast<int>(std::ceil(sound.Length())))) {
    float start = 0;
    for (auto& part : sound.parts) {
        for (auto& [name, tune] : part.play) {
            auto instrument = instruments_.find(name);
            if (instrument == instruments_.end())
                throw std::invalid_argument(Format("There is no instrument \"{0}\"", name));
            Write(instrument->second, tune, part, start);
        }
        start += bar_ * static_cast<float>(part.Bars());
    }
    // `Next` stops at the first note of a later second, so it relies on this order.
    std::ranges::stable_sort(notes_, [](const Note& a, const Note& b) { return a.tone.at < b.tone.at; });
}

/// Makes the music sound as if people played it: notes come a little late, their volume varies, and chords are spread
/// out.
void Performance::Write(const std::vector<SoundLayer>& instrument, const Tune& tune, const SoundPart& part,
                        float start) {
    constexpr float late = 0.012f, spread = 0.018f, softer = 0.12f;
    float bars = static_cast<float>(part.Bars() - part.rest), before = -1, hand = 0;
    for (auto& note : tune.notes) {
        // The notes of a chord have exactly the same `at`. With a roll of 0, three of them start
        // 0.012, 0.030 and 0.048 seconds late.
        hand = note.at == before ? hand + spread : late * (1 + dice_.Next());
        before = note.at;
        float loudness = Lerp(part.loudness[0], part.loudness[1], note.at / bars) * (1 + softer * dice_.Next());
        if (note.at == std::floor(note.at)) loudness *= 1 + softer; // the first note of each bar is louder
        for (auto& layer : instrument) {
            float hold = layer.steady ? std::max(0.f, note.length * bar_ - layer.attack) : layer.hold;
            notes_.push_back(
                {&layer,
                 {start + note.at * bar_ + hand + layer.at, hold, {note.pitch, note.pitch}, loudness, layer.pan}});
        }
    }
}

std::vector<int16_t> Performance::Next() {
    for (; next_ < notes_.size() && notes_[next_].tone.at < static_cast<float>(now_ + 1); next_++) {
        // A copy, because the list must keep its times for the next time around.
        auto [layer, tone] = notes_[next_];
        tone.at -= static_cast<float>(now_);
        auto end = static_cast<size_t>((tone.at + 2 * layer->attack + tone.hold + layer->decay + 1) * SampleRate);
        if (ahead_.samples.size() < 2 * end) ahead_.samples.resize(2 * end);
        Play(*layer, tone, 1, dice_, ahead_);
    }
    if (++now_ == seconds_) {
        // `ahead_` is not cleared, so the last notes fade out over the new beginning.
        now_ = 0;
        next_ = 0;
    }

    std::vector<int16_t> samples(2 * SampleRate);
    for (size_t i = 0; i < samples.size(); i += 2) {
        float left = ahead_.samples[i], right = ahead_.samples[i + 1], both = (left + right) / 2;
        // Each ear has its own echo, mostly of the sound on its own side.
        left += room_ * left_.Next((left + both) / 2);
        right += room_ * right_.Next((right + both) / 2);
        samples[i] = ToSample(volume_ * left);
        samples[i + 1] = ToSample(volume_ * right);
    }
    ahead_.samples.erase(ahead_.samples.begin(), ahead_.samples.begin() + 2 * SampleRate);
    ahead_.samples.resize(std::max<size_t>(ahead_.samples.size(), 2 * SampleRate));
    return samples;
}

void LivePerformance::WriteNext() {
    auto samples = performance_.Next();
    auto place = ring_.begin() + static_cast<ptrdiff_t>(written_ % ring_.size()); // a whole second never wraps around
    std::ranges::copy(samples, place);
    // Counted only after the copy, so that `Read` never takes unwritten samples. `isWriting_` is
    // cleared last, so that `NeedsNext` decides with the new count.
    written_ += samples.size();
    isWriting_ = false;
}

void LivePerformance::Read(std::span<int16_t> samples) {
    size_t at = read_, count = std::min(samples.size(), written_ - at);
    for (size_t i = 0; i < count; i++) samples[i] = ring_[(at + i) % ring_.size()];
    std::fill(samples.begin() + static_cast<ptrdiff_t>(count), samples.end(), int16_t{0});
    // Silence is not counted: late music is delayed, but none of it is skipped.
    read_ = at + count;
}
