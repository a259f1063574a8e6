/*
 * Keeps a voice for each sound that plays and counts down its time, whether or not there is an
 * output to hear it on. Clips are kept by name, and their samples are made on a background thread.
 * Once per frame `Update` drops the voices that are over, then starts those whose samples are
 * ready and sets their volume and pause. Music takes another path: it is written bit by bit on a
 * thread of its own while the output reads it.
 */
#include "engine/audio/audio.h"

#include "engine/audio/audio_output.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/performance.h"
#include "engine/data/text.h"
#include "engine/net/background.h"
#include "engine/scene/transform.h"

/// A sound that was requested. Its samples are made in the background, and only if they can be heard.
struct Audio::Clip {
    std::shared_ptr<const Sound> sound;
    uint32_t variation = 0;
    float length = 0;

    enum class Stage { Described, Rendering, Ready };
    // Shared between the frame and the background thread. `Ready` is set after the last write to
    // `samples`, so whoever sees it also sees the finished samples.
    std::atomic<Stage> stage = Stage::Described;
    std::vector<int16_t> samples; // may be read once `stage` is `Ready`
};

namespace {

// "Fx/TreeChop:2" becomes "sounds/Fx/TreeChop". Without a colon the whole name is kept.
std::string PathOf(std::string_view clip) { return "sounds/" + std::string(clip.substr(0, clip.find(':'))); }

/// Returns the volume for each ear: full up to the distance `reach`, and 0 from the distance `earshot` on.
std::pair<float, float> Loudness(const Vector3& from, float reach, const std::pair<Vector3, Quaternion>& ears) {
    float earshot = 48 + reach;
    Vector3 way = from - ears.first;
    float distance = way.Magnitude();
    // With a reach of 2 and a distance of 10, earshot is 50 and the volume is 0.2 * 40 / 48, about
    // 0.17. The second factor makes it fade to exactly 0 instead of stopping abruptly.
    float volume = std::min(1.f, reach / std::max(distance, 0.01f)) * Clamp01((earshot - distance) / 48);
    constexpr float Most = 0.7f; // below 1, so that both ears always hear the sound
    // A sound directly to the right gives 0.7, so the left ear gets 0.3 and the right ear stays at
    // 1. Closer than 0.1 the direction means little, and both ears get the same.
    float side = distance > 0.1f ? (ears.second * Vector3::Right()).Dot(way) / distance * Most : 0;
    return {volume * std::min(1.f, 1 - side), volume * std::min(1.f, 1 + side)};
}

void MakeRoom(std::span<int16_t> samples) {
    // A full sample of 32767 becomes 8191, so four such sounds together still fit into 16 bits.
    for (int16_t& sample : samples) sample = static_cast<int16_t>(sample / AudioOutput::Headroom);
}

} // namespace

void CustomField<AudioClip>::Read(const Json& json, AudioClip& value, JsonReader& reader) {
    if (!json.IsText() && !json.IsNull()) reader.Fail(json, "a sound is given by its name");
    value.name = json.AsText();
}

Audio::Audio(FrameLoop& loop, const Clock& clock, Resources& resources)
    : clock_(clock), resources_(resources), update_(loop.On(EPhase::EndOfFrame, [this] { Update(); })) {}

Audio::~Audio() = default;

bool Audio::Has(const AudioClip& clip) const { return resources_.Has(PathOf(clip.name)); }

float Audio::Length(const AudioClip& clip) { return Load(clip)->length; }

std::shared_ptr<Audio::Clip> Audio::Load(const AudioClip& clip) {
    // If loading throws, the entry stays null and the next call tries again.
    auto& known = clips_[clip.name];
    if (!known) {
        auto fresh = std::make_shared<Clip>();
        std::string path = PathOf(clip.name);
        fresh->sound =
            resources_.Made<Sound>(path, [&] { return std::make_shared<Sound>(resources_.Load<Sound>(path)); });
        auto colon = clip.name.find(':');
        // A variation that is not a number counts as 0.
        if (colon != std::string::npos)
            fresh->variation =
                static_cast<uint32_t>(ParseInt(std::string_view(clip.name).substr(colon + 1)).value_or(0));
        fresh->length = fresh->sound->Length();
        known = fresh;
    }
    return known;
}

bool Audio::Open() {
    output_ = AudioOutput::Open();
    // The background threads are missing then. That is fine, as `Render` and `Start` run only when
    // there is an output.
    if (!output_) return false;
    renderer_ = std::make_unique<Background>();
    musician_ = std::make_unique<Background>();
    constexpr std::string_view folder = "sounds/";
    constexpr float soon = 5; // seconds; longer sounds may begin a little late, and are made when they are needed
    for (auto& path : resources_.List(folder))
        if (auto clip = Load({path.substr(folder.size())}); clip->length < soon) Render(clip);
    return true;
}

void Audio::Render(const std::shared_ptr<Clip>& clip) {
    // `Start` calls this in each frame while the voice exists, so the stage makes sure that the
    // work is posted once. Voices with the same clip share the result.
    if (clip->stage != Clip::Stage::Described || clip->sound->IsMusic()) return;
    clip->stage = Clip::Stage::Rendering;
    renderer_->Post([clip] {
        clip->samples = ::Render(*clip->sound, clip->variation);
        MakeRoom(clip->samples);
        clip->stage = Clip::Stage::Ready;
    });
}

void Audio::Play(const AudioSource& source, const AudioClip& clip, bool once, float scale) {
    // Comes first, so that an unknown sound throws before there is a voice for it.
    auto loaded = Load(clip);
    // One frame longer, as `Update` subtracts the whole current frame, although the sound only begins now.
    voices_.push_back(
        {&source, loaded, once, scale, !once && source.loop, loaded->length + clock_.UnscaledDeltaTime()});
    played_.Notify(source, clip, source.volume * scale);
}

void Audio::Stop(const AudioSource& source, bool onlyItsClip) {
    // A voice holds its source by a plain pointer, so a source must stop its voices before it goes
    // away. `AudioSource` does this when it is switched off.
    std::erase_if(voices_, [&](Voice& voice) {
        if (voice.source != &source || (onlyItsClip && voice.once)) return false;
        // Only `Start` gives out channel numbers, and only with an output, so `output_` is not
        // null here.
        if (voice.channel >= 0) output_->Stop(voice.channel);
        return true;
    });
}

bool Audio::IsPlaying(const AudioSource& source) const {
    return std::ranges::any_of(voices_, [&](const Voice& voice) { return voice.source == &source; });
}

void Audio::Update() {
    for (Voice& voice : voices_)
        if (!Halts(voice)) voice.left -= clock_.UnscaledDeltaTime();
    // Voices that are over give back their channels before new ones start, so a channel can be
    // used again in the same frame.
    std::erase_if(voices_, [this](const Voice& voice) {
        bool over = !voice.loops && voice.left <= 0;
        if (over && voice.channel >= 0) output_->Stop(voice.channel);
        return over;
    });
    if (output_)
        for (Voice& voice : voices_) Output(voice);
}

/// Starts a voice as soon as its samples are ready.
void Audio::Start(Voice& voice) {
    if (voice.clip->sound->IsMusic()) {
        if (!voice.music) voice.music = std::make_shared<LivePerformance>(*voice.clip->sound, voice.clip->variation);
        // Asked in each frame, so the music is written ahead while it plays. The task shares
        // ownership, so the performance outlives a voice that is stopped meanwhile.
        if (voice.music->NeedsNext()) musician_->Post([music = voice.music] { music->WriteNext(); });
        if (voice.channel != NotYet || !voice.music->HasBegun()) return;
        voice.channel = output_->Start([music = voice.music](std::span<int16_t> samples) {
            music->Read(samples);
            MakeRoom(samples);
        });
    } else {
        Render(voice.clip);
        if (voice.channel != NotYet || voice.clip->stage != Clip::Stage::Ready) return;
        voice.channel = output_->Start(voice.clip->samples, voice.loops);
    }
    // A voice without a channel is not tried again. It stays silent and runs out like the others.
    if (voice.channel < 0) voice.channel = NoRoom;
    // The countdown begins again here, so a sound whose samples came late is not cut off at its
    // end.
    voice.left = voice.clip->length;
}

/// Sets the volume of a voice, and whether it is paused. Starts the voice first if necessary.
void Audio::Output(Voice& voice) {
    Start(voice);
    if (voice.channel < 0) return;
    output_->Pause(voice.channel, Halts(voice));
    auto [left, right] = voice.source->positional && ears_
                             ? Loudness(voice.source->GetTransform().Position(), voice.source->reach, *ears_)
                             : std::pair(1.f, 1.f);
    float volume = Clamp01(voice.source->volume * voice.scale);
    output_->Volume(voice.channel, left * volume, right * volume);
}

bool Audio::Halts(const Voice& voice) const { return paused_ && !voice.source->ignoresPause; }
