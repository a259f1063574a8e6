#pragma once

#include "engine/audio/audio.h"
#include "engine/scene/component.h"

/// Plays its own clip, and other clips over it, once each. Switching the source off stops all of them.
class AudioSource final : public Component {
public:
    AudioClip clip;
    float volume = 1;
    bool loop = false;
    bool playOnStart = false;
    bool positional = true;    // quieter with distance; false for music, which is the same everywhere
    float reach = 2;           // metres within which it has its full volume; more for large objects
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
