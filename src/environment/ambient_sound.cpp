// Wind and rain.
#include "engine/audio/sound_player.h"
#include "engine/render/particle_system.h"
#include "model/game.h"

namespace {

/// Lets the source beside it sound while the particles there fall; all the time, where there are none.
class AmbientSound final : public Component, public IFrameHook {
public:
    void Construct(GameContext& game, IVzAudioSettings& settings) {
        game_ = &game;
        settings_ = &settings;
    }
    void Frame() override {
        if (!game_) return; // nobody plays
        source_->volume = settings_->SoundFxEnabled() && game_->hasSoundFx() ? volume_ * game_->soundFx() : 0;
        bool sounds = !particles_ || particles_->IsPlaying();
        if (sounds == source_->IsPlaying()) return;
        if (sounds) source_->Play();
        else source_->Stop();
    }
    DERIVED_FIELDS(AmbientSound, Component, (source_, Near()), volume_)

protected:
    void OnLinked() override { particles_ = GetObject().Get<ParticleSystem>(); }

private:
    Ref<AudioSource> source_;
    Ref<ParticleSystem> particles_;
    float volume_ = 1; // before the player's slider
    GameContext* game_ = nullptr;
    IVzAudioSettings* settings_ = nullptr;
};
REGISTER_COMPONENT(AmbientSound)

} // namespace
