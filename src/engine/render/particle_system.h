// Smoke, rain, dust, sparks.
#pragma once

#include "engine/render/model.h"
#include "engine/streams/observers.h"

ENUM(EEmitFrom, Point, Box, Ball, Cone)

/// In world coordinates, or in the local coordinates of the system's object if the system is `held`.
struct Particle {
    Vector3 position, velocity;
    float age = 0, lifetime = 1;
    float size = 1, turn = 0;
    Color color;
};

/// Emits particles while it plays. The particles age even when nobody sees them.
class ParticleSystem final : public Component, public IFrameHook {
public:
    bool playOnAwake = true, loops = true;
    float duration = 5; // seconds of emission, if it does not loop
    float rate = 10;    // per second
    float share = 1;    // factor for `rate`, to fade the emission in and out
    int burst = 0;      // particles at the start, all at once
    int maxParticles = 1000;
    Vector2 lifetime{1, 1}, speed{1, 1}, size{1, 1}; // from, to
    float gravity = 0;                               // metres per second², downwards
    EEmitFrom from = EEmitFrom::Point;
    Vector3 area{1, 1, 1}; // size of the box; for a ball, or the end of a cone, x is the radius
    Vector2 scaleOverLife{1, 1}, alphaOverLife{1, 0};
    std::optional<std::string> paint;
    std::string image = "soft";
    bool upright = false; // stands upright in the world, like grass and rain; otherwise each has a random rotation
    bool still = false;   // does not move or disappear by itself, like grass
    bool shining = false; // adds its light to what is behind
    bool lit = false;     // as bright as the ground around
    bool held = false;    // particles move with their object, like the flash of a gun

    void Play();
    /// Existing particles stay until their lifetime ends.
    void Stop() { playing_ = false; }
    void Clear() { particles_.clear(); }
    bool IsPlaying() const { return playing_; }
    /// Whether nothing is emitted any more and the last particle is gone.
    bool HasStopped() const { return !playing_ && particles_.empty(); }

    void Emit(const Particle& particle);
    void Emit(int count);
    std::vector<Particle>& Particles() { return particles_; }
    const std::vector<Particle>& Particles() const { return particles_; }
    /// Called in each frame after the particles have moved. The callback may change or remove them.
    Subscription OnUpdate(std::function<void(std::vector<Particle>&)> work) { return update_.Add(std::move(work)); }

    void Frame() override;

    DERIVED_FIELDS(ParticleSystem, Component, playOnAwake, loops, duration, rate, burst, maxParticles, lifetime, speed,
                   size, gravity, from, area, scaleOverLife, alphaOverLife, (paint, Named("color")), image, upright,
                   still, shining, lit, held)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    float Random();

    std::vector<Particle> particles_;
    bool playing_ = false;
    float played_ = 0, owed_ = 0;
    uint32_t seed_ = 1; // the state of its random numbers; not shared, so that equal runs look equal
    Observers<std::vector<Particle>&> update_;
};
