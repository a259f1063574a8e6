// Sounds and effects that one view makes.
#pragma once

#include "engine/audio/audio_source.h"
#include "engine/container/service.h"
#include "engine/render/particle_system.h"
#include "engine/streams/subscription.h"

/// The volume that the player has set for sounds in the world, from 0 to 1; 0 while effects are switched off.
struct IWorldLoudness : Interface {
    virtual float Now() const = 0;
    /// Called at every change, so that sounds that are already playing can follow it.
    virtual Subscription OnChange(std::function<void()> listener) = 0;
};

/// Plays the sounds of one view. Silent while effects are switched off.
struct ISoundFxHelper : Interface {
    virtual bool IsPlaying() const = 0;
    virtual void SetAudioSource(AudioSource* source) = 0;
    /// If the volume is negative, the source keeps its own.
    virtual void Play(const AudioClip& clip, float volume) = 0;
    /// Does not stop the sound that is playing.
    virtual void PlayOneShot(const AudioClip& clip, float volume) = 0;
    virtual void Stop() = 0;
};

/// Switches smoke, sounds and objects on and off. They show that something is running, such as a station.
struct IFxHelper : Interface {
    virtual bool IsInitialized() const = 0;
    virtual void Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
                      std::vector<Ref<AudioSource>> audioSources) = 0;
    virtual void SetInProcess(bool isOn) = 0;
};

/// Passes `helper` all particles and sounds below `objects`, or below `root` if that is empty. All start switched off.
inline void InitBelow(IFxHelper& helper, const SceneObject& root, std::vector<Ref<SceneObject>> objects = {}) {
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<Ref<AudioSource>> sources;
    auto add = [&](const SceneObject& part) {
        for (ParticleSystem* found : part.GetAllInChildren<ParticleSystem>(true)) particles.emplace_back(*found);
        for (AudioSource* found : part.GetAllInChildren<AudioSource>(true)) sources.emplace_back(*found);
    };
    if (objects.empty()) add(root);
    for (const Ref<SceneObject>& object : objects)
        if (object) add(*object);
    helper.Init(std::move(particles), std::move(objects), std::move(sources));
    helper.SetInProcess(false);
}
