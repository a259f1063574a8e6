// Wind and rain.
#include "world/sound_fx_helper.h"

namespace {

/// Lets the source beside it sound as loud as the particles there fall; all the time, where there are none.
class AmbientSound final : public Component, public IFrameHook {
public:
    void Frame() override {
        if (!loudness_) return; // nobody plays
        source_->volume = volume_ * loudness_->Now() * (particles_ ? particles_->share : 1);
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
    Needed<IWorldLoudness> loudness_{this};
};
REGISTER_COMPONENT(AmbientSound)

} // namespace
