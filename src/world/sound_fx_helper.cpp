// Applies the player's switch and volume to sounds in the world.
#include "world/sound_fx_helper.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "model/game.h"

namespace {

struct WorldLoudness final : Implements<IWorldLoudness, ITickable> {
    // The switch comes before the slider, and a game without a stored volume counts as full
    // volume.
    float Now() const override { return !settings_.SoundFxEnabled() ? 0 : game_.hasSoundFx() ? game_.soundFx() : 1; }
    Subscription OnChange(std::function<void()> listener) override { return listeners_.Add(std::move(listener)); }
    // Compares the loudness with the last one reported at every tick, so changes to the switch and
    // to the slider are both noticed without a signal from either.
    void Tick() override {
        float now = Now();
        if (std::exchange(notified_, now) != now) listeners_.Notify();
    }

    IVzAudioSettings& settings_ = Need();
    GameContext& game_ = Need();
    Observers<> listeners_;
    // Lies outside the range from 0 to 1, so the first tick notifies the listeners whatever the
    // settings are.
    float notified_ = -1;
};
REGISTER_SERVICE(WorldLoudness)

class SoundFxHelper final : public Implements<ISoundFxHelper> {
public:
    SoundFxHelper(IVzAudioSettings& settings, IWorldLoudness& loudness)
        : settings_(settings), loudness_(loudness), changes_(loudness.OnChange([this] { Tune(); })) {}
    bool IsPlaying() const override { return source_ && source_->IsPlaying(); }
    void SetAudioSource(AudioSource* source) override;
    void Play(const AudioClip& clip, float volume) override;
    void PlayOneShot(const AudioClip& clip, float volume) override;
    void Stop() override;

private:
    // Play and PlayOneShot do nothing if this fails, so a sound refused while effects are off
    // doesn't start later when they are switched on.
    bool CanPlay(const AudioClip& clip) const { return settings_.SoundFxEnabled() && source_ && clip; }
    // Starts from the stored volume and not from the source's current one, which is already
    // scaled: 0.8 with the slider at 0.5 gives 0.4, however often this runs.
    void Tune() {
        if (source_) source_->volume = volume_ * loudness_.Now();
    }

    IVzAudioSettings& settings_;
    IWorldLoudness& loudness_;
    Ref<AudioSource> source_;
    float volume_ = 1; // of the source, before the player's slider
    // Declared last, so it is destroyed before the source and the volume that its callback uses.
    Subscription changes_;
};
REGISTER_SERVICE(SoundFxHelper)

void SoundFxHelper::SetAudioSource(AudioSource* source) {
    // Setting the same source again must not read its volume, since that may be scaled already:
    // 0.4 would be taken for the original 0.8 and then scaled down to 0.2.
    if (source && source_ != source) volume_ = source->volume;
    source_ = source;
}

void SoundFxHelper::Play(const AudioClip& clip, float volume) {
    if (!CanPlay(clip)) return;
    if (volume >= 0) volume_ = volume;
    Tune();
    source_->clip = clip;
    source_->Play();
}

void SoundFxHelper::PlayOneShot(const AudioClip& clip, float volume) {
    if (!CanPlay(clip)) return;
    // The clip's own volume goes along with the call and isn't stored, so the next Play with a
    // negative volume is unaffected.
    Tune();
    source_->PlayOneShot(clip, volume);
}

void SoundFxHelper::Stop() {
    if (source_) source_->Stop();
}

class FxHelper final : public Implements<IFxHelper> {
public:
    explicit FxHelper(IWorldLoudness& loudness)
        : loudness_(loudness), changes_(loudness.OnChange([this] { Tune(); })) {}
    bool IsInitialized() const override { return isInitialized_; }
    void Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
              std::vector<Ref<AudioSource>> audioSources) override;
    void SetInProcess(bool isOn) override;

private:
    struct Sound {
        Ref<AudioSource> source;
        float volume;
    };

    void Tune() {
        for (auto& [source, volume] : sounds_)
            if (source) source->volume = volume * loudness_.Now();
    }

    IWorldLoudness& loudness_;
    Subscription changes_;
    std::vector<Ref<ParticleSystem>> particles_;
    std::vector<Ref<SceneObject>> objects_;
    std::vector<Sound> sounds_;
    bool isInitialized_ = false;
};
REGISTER_SERVICE(FxHelper)

void FxHelper::Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
                    std::vector<Ref<AudioSource>> audioSources) {
    particles_ = std::move(particles);
    objects_ = std::move(objects);
    // Remembers the volume that the source has now as its unscaled one, so this has to happen
    // before Tune first changes it. The sources must not be null here.
    for (auto& source : audioSources) sounds_.push_back({source, source->volume});
    isInitialized_ = true;
}

void FxHelper::SetInProcess(bool isOn) {
    for (auto& object : objects_)
        if (object) object->SetActive(isOn);
    for (auto& smoke : particles_) {
        if (smoke && isOn) smoke->Play();
        else if (smoke) smoke->Stop();
    }
    // Sets the volumes before the sounds start. They are started even while effects are switched
    // off, at volume 0, so that they become audible through Tune when the switch is turned on.
    Tune();
    for (auto& sound : sounds_) {
        if (sound.source && isOn) sound.source->Play();
        else if (sound.source) sound.source->Stop();
    }
}

} // namespace
