// Plays sounds that have no position in the world: music, effects and clicks.
#pragma once

#include "engine/audio/audio_source.h"
#include "engine/container/service.h"
#include "engine/files/pref_toggle.h"
#include "engine/math/random.h"

// Plays all sounds through two sources: one for music, and one shared by effects and clicks.
// `VzAudio` checks the player's settings before it starts a sound, and asks `IVzAudioSources` for
// the source at each call. Stopping and volume act on a whole source, so effects and clicks can
// only be changed together. Pausing acts on the engine's `Audio` instead, and
// `VzAudio::Initialize` must have run for effects and clicks to be exempt from it.
struct IVzAudio : Interface {
    /// Plays a random track. Does nothing if the player wants no music, or if there is none.
    virtual void PlayMusic() = 0;
    virtual void StopMusic() = 0;
    /// Pauses all sounds in the game, except those of `PlayFx` and `PlayUi`.
    virtual void PauseMusic() = 0;
    virtual void UnpauseMusic() = 0;
    /// `PlayFx("Crack")` is the sound "Fx/Crack". Throws if there is none.
    virtual void PlayFx(const std::string& clip, float volumeScale = 1) = 0;
    // Uses the name of the clip as it is, without adding a folder or checking that the sound
    // exists.
    virtual void PlayFx(const AudioClip& clip, float volumeScale = 1) = 0;
    /// `PlayUi("Click")` is the sound "Ui/Click".
    virtual void PlayUi(const std::string& clip, float volumeScale = 1) = 0;
    virtual void StopFxAndUi() = 0;
    virtual void SetMusicVolume(float volume) = 0;
    virtual void SetFxAndUiVolume(float volume) = 0;
};

struct IVzAudioSettings : Interface {
    virtual bool MusicEnabled() const = 0;
    /// Also starts or stops the music.
    virtual void MusicEnabled(bool enabled) = 0;
    virtual bool SoundFxEnabled() const = 0;
    // Decides about later sounds only; effects that already play are not stopped.
    virtual void SoundFxEnabled(bool enabled) = 0;
};

struct IVzAudioSources : Interface {
    virtual AudioSource& MusicAudioSource() const = 0;
    virtual AudioSource& UiAndFxAudioSource() const = 0;
};

// Takes its sources from fields. Both must be set before they are asked for, because the getters
// follow the references without a check.
class VzAudioSources final : public Component, public Implements<IVzAudioSources> {
public:
    AudioSource& MusicAudioSource() const override { return *musicAudioSource_; }
    AudioSource& UiAndFxAudioSource() const override { return *uiAndFxAudioSource_; }

    DERIVED_FIELDS(VzAudioSources, Component, musicAudioSource_, uiAndFxAudioSource_, dontDestroyOnLoad_)

protected:
    void OnLinked() override;

private:
    Ref<AudioSource> musicAudioSource_, uiAndFxAudioSource_;
    // If set, `OnLinked` asks the scenes to keep the whole object alive, not just this component.
    bool dontDestroyOnLoad_ = false;
};

// Keeps references to the sources, the audio and the random numbers, so these must outlive it.
// Only the list of tracks is its own.
class VzAudio final : public Implements<IVzAudio, IVzAudioSettings, IInitializable> {
public:
    VzAudio(IPlayerPrefsManager& playerPrefsManager, IVzAudioSources& vzAudioSources, Audio& audio,
            IRandomProvider& randomProvider, std::vector<AudioClip> musicTracks)
        : musicEnabled_(playerPrefsManager, PlayerPrefsKeys::MusicOn),
          soundFxEnabled_(playerPrefsManager, PlayerPrefsKeys::SoundFxOn), sources_(vzAudioSources), audio_(audio),
          random_(randomProvider), musicTracks_(std::move(musicTracks)) {}

    void Initialize() override { sources_.UiAndFxAudioSource().ignoresPause = true; }

    void PlayMusic() override;
    void StopMusic() override { sources_.MusicAudioSource().Stop(); }
    // Leaves the music setting as it is, so a pause does not change what the player chose.
    void PauseMusic() override { audio_.Paused(true); }
    void UnpauseMusic() override { audio_.Paused(false); }
    void PlayFx(const std::string& clip, float volumeScale) override { Play("Fx", clip, volumeScale); }
    void PlayFx(const AudioClip& clip, float volumeScale) override;
    void PlayUi(const std::string& clip, float volumeScale) override { Play("Ui", clip, volumeScale); }
    void StopFxAndUi() override { sources_.UiAndFxAudioSource().Stop(); }
    void SetMusicVolume(float volume) override { sources_.MusicAudioSource().volume = volume; }
    void SetFxAndUiVolume(float volume) override { sources_.UiAndFxAudioSource().volume = volume; }

    bool MusicEnabled() const override { return musicEnabled_.Get(); }
    void MusicEnabled(bool enabled) override;
    bool SoundFxEnabled() const override { return soundFxEnabled_.Get(); }
    void SoundFxEnabled(bool enabled) override { soundFxEnabled_.Set(enabled); }

private:
    void Play(const char* folder, const std::string& name, float volumeScale);

    PrefToggle musicEnabled_, soundFxEnabled_;
    IVzAudioSources& sources_;
    Audio& audio_;
    IRandomProvider& random_;
    std::vector<AudioClip> musicTracks_;
};
