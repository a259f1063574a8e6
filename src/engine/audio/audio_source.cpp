#include "engine/audio/audio_source.h"

#include "engine/engine.h"

void AudioSource::Play() {
    Stop();
    if (clip && IsActive()) GetEngine().audio.Play(*this, clip, 1, loop);
}
void AudioSource::PlayOneShot(const AudioClip& other, float scale) {
    if (other && IsActive()) GetEngine().audio.Play(*this, other, scale, false);
}
void AudioSource::Stop() { GetEngine().audio.Stop(*this); }
bool AudioSource::IsPlaying() const { return GetEngine().audio.IsPlaying(*this); }
void AudioSource::OnStarted() {
    if (playOnStart) Play();
}
REGISTER_COMPONENT(AudioSource)
