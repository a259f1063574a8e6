// What is heard of a place while nobody does anything: wind and rain, water, frogs at night, an owl now and then.
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "world/sound_fx_helper.h"

namespace {

/// Lets the source beside it sound as loud as the particles there fall; all the time, where there are none. With
/// `hours` it keeps to a part of the day, with `pause` it is heard once, and again some time later.
class AmbientSound final : public Component, public IFrameHook {
public:
    void Frame() override {
        if (!loudness_) return;                                                 // nobody plays
        risen_ = std::min(risen_ + GetEngine().clock.UnscaledDeltaTime(), 1.f); // a place begins without a jolt
        float share = risen_ * Hours() * (particles_ ? particles_->share : 1);
        source_->volume = volume_ * loudness_->Now() * share;
        bool sounds = share > 0 && (!particles_ || particles_->IsPlaying());
        if (pause_ && sounds) return PlayNowAndThen();
        if (sounds == source_->IsPlaying()) return;
        if (sounds) source_->Play();
        else source_->Stop();
    }
    DERIVED_FIELDS(AmbientSound, Component, (source_, Near()), volume_, hours_, pause_)

protected:
    void OnLinked() override {
        particles_ = GetObject().Get<ParticleSystem>();
        clip_ = source_->clip;
        if (pause_) next_ = chance_.Range(0.f, (*pause_)[1]);
    }

private:
    /// How much of it belongs to this hour. It comes and goes within half of one.
    float Hours() const {
        if (!hours_) return 1;
        constexpr float day = 24, fade = 0.5f;
        auto [from, to] = *hours_;
        float hour = std::as_const(GetEngine().render.globals).Float("Hour", -1);
        if (hour < 0) return 0; // the sun has not been there yet
        float since = Repeat(hour - from, day), length = Repeat(to - from, day);
        return Clamp01(std::min(since, length - since) / fade);
    }

    /// Not twice the same: each time another variation.
    void PlayNowAndThen() {
        if (source_->IsPlaying()) return;
        next_ -= GetEngine().clock.DeltaTime();
        if (next_ > 0) return;
        constexpr int variations = 4;
        next_ = chance_.Range((*pause_)[0], (*pause_)[1]);
        source_->clip.name = Format("{0}:{1}", clip_.name, chance_.Range(1, variations + 1));
        source_->Play();
    }

    Ref<AudioSource> source_;
    Ref<ParticleSystem> particles_;
    float volume_ = 1;                          // before the player's slider
    std::optional<std::array<float, 2>> hours_; // from, to
    std::optional<std::array<float, 2>> pause_; // seconds, at least and at most
    float next_ = 0;
    float risen_ = 0; // within a second
    AudioClip clip_;
    Needed<IWorldLoudness> loudness_{this};
    SystemRandomProvider chance_; // its own: what is heard decides nothing else
};
REGISTER_COMPONENT(AmbientSound)

} // namespace
