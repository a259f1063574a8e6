#pragma once

#include "engine/render/particle_system.h"
#include "engine/streams/subscription.h"
#include "world/sound_fx_helper.h"
#include "world/transform_memory_pool.h"

/// The dust and the noise of a collapsing construction. Returns to its pool when the last particle has settled.
class ConstructionDestroyEffectView final : public Component, public IFrameHook {
public:
    void Construct(ISoundFxHelper* sound) { sound_ = sound; }
    /// Plays the effect in the whole box that the construction filled.
    void Play(const Bounds& where);
    void SetDespawn(std::function<void()> despawn) { despawn_ = std::move(despawn); }
    void Frame() override;

    DERIVED_FIELDS(ConstructionDestroyEffectView, Component, (particleSystems_, Near()), (source_, Near()))

private:
    Ref<AudioSource> source_;
    ISoundFxHelper* sound_ = nullptr; // null if nobody can hear it
    std::vector<Ref<ParticleSystem>> particleSystems_;
    std::function<void()> despawn_;
    enum { Idle, Starts, Plays } state_ = Idle;
};

class IConstructionDestroyEffectViewPool : public IMemoryPool<ConstructionDestroyEffectView> {};

class ConstructionDestroyEffectViewPool final
    : public TransformMemoryPool<ConstructionDestroyEffectView, IConstructionDestroyEffectViewPool> {};
