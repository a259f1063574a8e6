// What sounds in the world obeys the player's switch and slider.
#include "world/sound_fx_helper.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "model/game.h"

namespace {

/// How loud the player wants it, from 0 to 1.
float Loudness(const GameContext& game) { return game.hasSoundFx() ? game.soundFx() : 1; }

class SoundFxHelper final : public Implements<ISoundFxHelper> {
public:
    bool IsPlaying() const override { return source_ && source_->IsPlaying(); }
    void SetAudioSource(AudioSource* source) override;
    void Play(const AudioClip& clip, float volume) override;
    void PlayOneShot(const AudioClip& clip, float volume) override;
    void Stop() override;

private:
    bool CanPlay(const AudioClip& clip) const { return settings_.SoundFxEnabled() && source_ && clip; }

    IVzAudioSettings& settings_ = Need();
    GameContext& game_ = Need();
    Ref<AudioSource> source_;
    float volume_ = 1; // of the source, before the player's slider
};
REGISTER_SERVICE(SoundFxHelper)

void SoundFxHelper::SetAudioSource(AudioSource* source) {
    if (source && source_ != source) volume_ = source->volume;
    source_ = source;
}

void SoundFxHelper::Play(const AudioClip& clip, float volume) {
    if (!CanPlay(clip)) return;
    if (volume >= 0) volume_ = volume;
    source_->volume = volume_ * Loudness(game_);
    source_->clip = clip;
    source_->Play();
}

void SoundFxHelper::PlayOneShot(const AudioClip& clip, float volume) {
    if (!CanPlay(clip)) return;
    source_->volume = volume_ * Loudness(game_);
    source_->PlayOneShot(clip, volume);
}

void SoundFxHelper::Stop() {
    if (source_) source_->Stop();
}

class FxHelper final : public Implements<IFxHelper> {
public:
    bool IsInitialized() const override { return isInitialized_; }
    void Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
              std::vector<Ref<AudioSource>> audioSources) override;
    void SetInProcess(bool isOn) override;

private:
    struct Sound {
        Ref<AudioSource> source;
        float volume;
    };

    IVzAudioSettings& settings_ = Need();
    GameContext& game_ = Need();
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
    for (auto& [source, volume] : sounds_) {
        if (!source) continue;
        source->volume = volume * Loudness(game_);
        if (isOn && settings_.SoundFxEnabled()) source->Play();
        else source->Stop();
    }
}

} // namespace
