// Sounds and effects that one view makes.
#pragma once

#include "engine/audio/audio_source.h"
#include "engine/container/service.h"
#include "engine/render/particle_system.h"

/// Silent while effects are switched off. Each view has its own.
class ISoundFxHelper {
public:
    virtual ~ISoundFxHelper() = default;
    virtual bool IsPlaying() const = 0;
    virtual void SetAudioSource(AudioSource* source) = 0;
    /// A negative volume leaves the source's own.
    virtual void Play(const AudioClip& clip, float volume) = 0;
    /// Over whatever plays.
    virtual void PlayOneShot(const AudioClip& clip, float volume) = 0;
    virtual void Stop() = 0;
};

/// Switches everything that shows a thing at work.
class IFxHelper {
public:
    virtual ~IFxHelper() = default;
    virtual bool IsInitialized() const = 0;
    virtual void Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
                      std::vector<Ref<AudioSource>> audioSources) = 0;
    virtual void SetInProcess(bool isOn) = 0;
};

/// With all smoke and noise below an object. It rests.
inline void InitBelow(IFxHelper& helper, const SceneObject& root, std::vector<Ref<SceneObject>> objects = {}) {
    auto particles = root.GetAllInChildren<ParticleSystem>(true);
    auto sources = root.GetAllInChildren<AudioSource>(true);
    helper.Init({particles.begin(), particles.end()}, std::move(objects), {sources.begin(), sources.end()});
    helper.SetInProcess(false);
}
