#include "world/surface_sounds.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "model/game.h"

REGISTER_COMPONENT(SurfaceTypeTrigger)
REGISTER_COMPONENT(SurfaceReceiver)
REGISTER_COMPONENT(FootstepHandler)

namespace {

class SoundFxHelper final : public Implements<ISoundFxHelper> {
public:
    bool IsPlaying() const override { return source_ && source_->IsPlaying(); }
    void SetAudioSource(AudioSource* source) override { source_ = source; }
    void Play(const AudioClip& clip, float volume) override;
    void PlayOneShot(const AudioClip& clip, float volume) override;
    void Stop() override;

private:
    bool CanPlay(const AudioClip& clip) const { return settings_.SoundFxEnabled() && source_ && clip; }

    IVzAudioSettings& settings_ = Need();
    Ref<AudioSource> source_;
};
REGISTER_SERVICE(SoundFxHelper)

void SoundFxHelper::Play(const AudioClip& clip, float volume) {
    if (!CanPlay(clip)) return;
    if (volume >= 0) source_->volume = volume;
    source_->clip = clip;
    source_->Play();
}

void SoundFxHelper::PlayOneShot(const AudioClip& clip, float volume) {
    if (CanPlay(clip)) source_->PlayOneShot(clip, volume);
}

void SoundFxHelper::Stop() {
    if (source_) source_->Stop();
}

} // namespace

void SurfaceReceiver::OnTriggerStay(Collider& other) {
    if (auto* surface = other.GetObject().Get<SurfaceTypeTrigger>()) current_ = surface->surfaceType;
}

void FootstepHandler::Init(GameEntity* entity, ISoundFxHelper& sounds, SurfaceReceiver* surface, GetClip getClip) {
    entity_ = entity;
    if (entity) destroyed_ = entity->OnDestroy([this](Entity&) { entity_ = nullptr; });
    sounds_ = &sounds;
    surface_ = surface;
    getClip_ = std::move(getClip);
}

bool FootstepHandler::OnClipEvent(std::string_view method, int) {
    if (method != "PlayFootstep") return false;
    if (entity_) PlayFootstep();
    return true;
}

void FootstepHandler::PlayFootstep() {
    bool isIdle = entity_->isPlayer() &&
                  (entity_->hasJumpTime() || !entity_->hasVelocity() || entity_->velocity().SqrMagnitude() <= 1e-4f);
    if (!isIdle) sounds_->PlayOneShot(getClip_(surface_ ? surface_->CurrentSurfaceType() : ESurfaceType::Ground), 1);
}
