// Where a sound comes from.
#pragma once

#include "engine/audio/audio.h"
#include "engine/scene/component.h"

/// Plays one clip of its own, and others once over it. Falls silent when it is switched off.
class AudioSource final : public Component {
public:
    AudioClip clip;
    float volume = 1;
    bool loop = false;
    bool playOnStart = false;
    bool positional = true;    // fainter from afar; else the same everywhere, like music
    float reach = 2;           // metres within which it is as loud as it can be: more for what is large
    bool ignoresPause = false; // of all audio

    /// From the start.
    void Play();
    void PlayOneShot(const AudioClip& other, float scale = 1);
    /// Everything.
    void Stop();
    bool IsPlaying() const;

    DERIVED_FIELDS(AudioSource, Component, clip, volume, loop, playOnStart, positional, reach, ignoresPause)

protected:
    void OnStarted() override;
    void OnDisabled() override { Stop(); }
};
