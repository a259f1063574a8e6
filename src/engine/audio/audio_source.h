// Where a sound comes from.
#pragma once

#include "engine/audio/audio.h"
#include "engine/scene/component.h"

/// Plays one clip of its own, and can play others once over it. It is silent while it is switched off.
class AudioSource final : public Component {
public:
    AudioClip clip;
    float volume = 1;
    bool loop = false;
    bool playOnStart = false;
    bool positional = true;    // quieter with distance; otherwise the same everywhere, like music
    float reach = 2;           // metres within which it has its full volume; more for large things
    bool ignoresPause = false; // plays on while all audio is paused

    /// Plays the clip from the start.
    void Play();
    void PlayOneShot(const AudioClip& other, float scale = 1);
    /// Stops everything that the source plays.
    void Stop();
    bool IsPlaying() const;

    DERIVED_FIELDS(AudioSource, Component, clip, volume, loop, playOnStart, positional, reach, ignoresPause)

protected:
    void OnStarted() override;
    void OnDisabled() override { Stop(); }
};
