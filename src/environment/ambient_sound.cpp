// The background sounds of a location: wind and rain, water, frogs at night, an owl now and then.
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "world/sound_fx_helper.h"

namespace {

/// Plays the `AudioSource` of its object. If the object has particles, such as rain, the sound is as strong as they
/// are. `hours` limits the sound to a part of the day. With `pause`, the sound plays once, and again some time later.
struct AmbientSound final : Component, IFrameHook {
    void Frame() override {
        if (!loudness_) return;                                                 // silent outside a match
        risen_ = std::min(risen_ + GetEngine().clock.UnscaledDeltaTime(), 1.f); // fades in when a location begins
        float share = risen_ * Hours() * (particles_ ? particles_->share : 1);
        source_->volume = volume_ * loudness_->Now() * share;
        bool sounds = share > 0 && (!particles_ || particles_->IsPlaying());
        if (pause_ && sounds) return PlayNowAndThen();
        if (sounds == source_->IsPlaying()) return;
        if (sounds) source_->Play();
        else source_->Stop();
    }
    DERIVED_FIELDS(AmbientSound, Component, (source_, Near()), volume_, hours_, pause_)

    void OnLinked() override {
        particles_ = GetObject().Get<ParticleSystem>();
        clip_ = source_->clip;
        if (pause_) next_ = chance_.Range(0.f, (*pause_)[1]);
    }

    /// Returns the loudness at this hour. The sound fades in and out within half an hour.
    float Hours() const {
        if (!hours_) return 1;
        constexpr float day = 24, fade = 0.5f;
        auto [from, to] = *hours_;
        float hour = std::as_const(GetEngine().render.globals).Float("Hour", -1);
        if (hour < 0) return 0; // silent until the hour is known
        float since = Repeat(hour - from, day), length = Repeat(to - from, day);
        return Clamp01(std::min(since, length - since) / fade);
    }

    /// Plays one of several variations at random, but never the same one twice in a row.
    void PlayNowAndThen() {
        if (source_->IsPlaying()) return;
        next_ -= GetEngine().clock.DeltaTime();
        if (next_ > 0) return;
        constexpr int variations = 4;
        next_ = chance_.Range((*pause_)[0], (*pause_)[1]);
        variation_ = (variation_ + chance_.Range(1, variations)) % variations;
        source_->clip.name = Format("{0}:{1}", clip_.name, variation_ + 1);
        source_->Play();
    }

    Ref<AudioSource> source_;
    Ref<ParticleSystem> particles_;
    float volume_ = 1;                          // before the player's volume setting
    std::optional<std::array<float, 2>> hours_; // from, to
    std::optional<std::array<float, 2>> pause_; // seconds, the shortest and the longest
    float next_ = 0;
    float risen_ = 0; // from 0 to 1 within a second
    int variation_ = 0;
    AudioClip clip_;
    Needed<IWorldLoudness> loudness_{this};
    SystemRandomProvider chance_; // separate, so that sounds do not influence other random numbers
};
REGISTER_COMPONENT(AmbientSound)

} // namespace
