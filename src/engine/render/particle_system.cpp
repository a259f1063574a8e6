/*
 * Emits and moves particles. `Play` only prepares the state; `Frame` then ages and moves the
 * existing particles, lets observers change them, erases the expired ones and emits new ones last,
 * so that those first move in the next frame.
 */
#include "engine/render/particle_system.h"

#include "engine/engine.h"

REGISTER_COMPONENT(Model)
REGISTER_COMPONENT(ParticleSystem)

template const TypeInfo& TypeOf<Ref<Model>>();

void ParticleSystem::OnEnabled() {
    if (playOnAwake) Play();
}

void ParticleSystem::OnDisabled() {
    playing_ = false;
    particles_.clear();
}

void ParticleSystem::Play() {
    // A call while it already plays changes nothing, so the burst is not repeated.
    if (playing_) return;
    playing_ = true;
    played_ = 0;
    owed_ = static_cast<float>(burst); // emitted in the next frame, as effects get their position after they start
}

// Keeps the upper 24 bits of the state, which a float holds exactly, so the result is at least 0
// and below 1.
float ParticleSystem::Random() { return static_cast<float>((seed_ = seed_ * 1664525 + 1013904223) >> 8) / (1 << 24); }

void ParticleSystem::Emit(const Particle& particle) {
    if (static_cast<int>(particles_.size()) < maxParticles) particles_.push_back(particle);
}

void ParticleSystem::Emit(int count) {
    auto between = [this](Vector2 range) { return range.x + (range.y - range.x) * Random(); };
    auto side = [this] { return Random() * 2 - 1; };
    Transform& transform = GetTransform();
    while (count-- > 0) {
        Vector3 place, way = Vector3::Up();
        switch (from) {
        case EEmitFrom::Point: break;
        case EEmitFrom::Box: place = Vector3{side(), side(), side()} * area / 2; break;
        case EEmitFrom::Ball:
            way = Vector3{side(), side(), side()}.Normalized();
            place = way * area.x * Random();
            break;
        case EEmitFrom::Cone: way = Vector3{side() * area.x, 1, side() * area.x}.Normalized(); break;
        }
        Emit({held ? place : transform.TransformPoint(place),
              (held ? way : transform.TransformDirection(way)) * between(speed),
              0,
              between(lifetime),
              between(size),
              upright ? 0 : Random() * 360,
              {}});
    }
}

void ParticleSystem::Frame() {
    if (still || HasStopped()) return;
    float seconds = GetEngine().clock.DeltaTime();
    for (Particle& particle : particles_) {
        particle.age += seconds;
        particle.velocity.y -= gravity * seconds;
        particle.position += particle.velocity * seconds;
    }
    // Observers run before the erasing, so they still see particles whose lifetime has just ended.
    update_.Notify(particles_);
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    if (!playing_) return;
    played_ += seconds;
    owed_ += rate * share * seconds;
    Emit(static_cast<int>(owed_));
    // Carries the fraction over: a rate of 10 with frames of 0.0625 seconds owes 0.625, which
    // emits nothing, then 1.25, which emits one and keeps 0.25.
    owed_ -= std::floor(owed_);
    if (!loops && played_ >= duration) playing_ = false;
}
