/*
 * Binds the sound services as single instances; the audio sources come from a template and go only
 * to `VzAudio`, which also receives the tracks.
 */
#include "engine/audio/audio_installer.h"

#include "engine/audio/ui_sounds.h"

REGISTER_COMPONENT(AudioInstaller)

void AudioInstaller::InstallBindings(Container& container) {
    container.Bind<IVzAudioSources, VzAudioSources>().FromTemplate(sources.name).AsSingle().WhenInjectedInto<VzAudio>();
    container.BindInterfacesAndSelfTo<VzAudio>().AsSingle().WithArguments(Tracks).NonLazy();
    container.BindInterfacesTo<VzAudioUiPlayables>().AsSingle().NonLazy();
}
