/*
 * Starts music and effects if the player's settings allow it. Named sounds become a clip such as
 * "Fx/Crack", are looked up, and then take the same way as ready clips.
 */
#include "engine/audio/sound_player.h"

#include "engine/data/text.h"
#include "engine/scene/scenes.h"

REGISTER_COMPONENT(VzAudioSources)

void VzAudioSources::OnLinked() {
    if (dontDestroyOnLoad_) GetObject().GetScene().All().KeepAlive(GetObject());
}

void VzAudio::PlayMusic() {
    if (!MusicEnabled() || musicTracks_.empty()) return;
    AudioSource& source = sources_.MusicAudioSource();
    source.clip = musicTracks_[random_.Range(0, static_cast<int>(musicTracks_.size()))];
    source.Play();
}

void VzAudio::MusicEnabled(bool enabled) {
    musicEnabled_.Set(enabled);
    if (enabled) PlayMusic();
    else StopMusic();
}

void VzAudio::PlayFx(const AudioClip& clip, float volumeScale) {
    if (SoundFxEnabled()) sources_.UiAndFxAudioSource().PlayOneShot(clip, volumeScale);
}

void VzAudio::Play(const char* folder, const std::string& name, float volumeScale) {
    // Comes before the lookup, so an unknown name throws only while effects are switched on.
    if (!SoundFxEnabled()) return;
    AudioClip clip{Format("{0}/{1}", folder, name)};
    if (!audio_.Has(clip))
        throw std::invalid_argument(Format("Ui clip with name {0} in path Sound/{1} does not exist", name, folder));
    PlayFx(clip, volumeScale);
}
