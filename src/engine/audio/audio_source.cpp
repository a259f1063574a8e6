/*
 * Passes a source's requests on to the engine's audio, where an inactive source or an empty clip
 * starts nothing.
 */
#include "engine/audio/audio_source.h"

#include "engine/engine.h"

void AudioSource::Play() {
    // Restarts the clip instead of doubling it, while one-shots play on.
    GetEngine().audio.Stop(*this, true);
    if (clip && IsActive()) GetEngine().audio.Play(*this, clip, false, 1);
}
void AudioSource::PlayOneShot(const AudioClip& other, float scale) {
    if (other && IsActive()) GetEngine().audio.Play(*this, other, true, scale);
}
void AudioSource::Stop() { GetEngine().audio.Stop(*this, false); }
bool AudioSource::IsPlaying() const { return GetEngine().audio.IsPlaying(*this); }
void AudioSource::OnStarted() {
    if (playOnStart) Play();
}
REGISTER_COMPONENT(AudioSource)
