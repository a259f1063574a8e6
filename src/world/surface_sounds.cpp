/*
 * Plays footsteps that suit the ground under a character. A clip event reaches FootstepHandler,
 * which ignores it for a player who is not walking and otherwise asks SurfaceReceiver for the
 * surface that selects the sound. A receiver beside a CharacterController answers with the type
 * its trigger callbacks stored last, while one without searches around its feet at that moment.
 * Where nothing is found, the answer is Ground.
 */
#include "world/surface_sounds.h"

#include "engine/engine.h"
#include "engine/physics/character_controller.h"
#include "model/game.h"

REGISTER_COMPONENT(SurfaceTypeTrigger)
REGISTER_COMPONENT(SurfaceReceiver)
REGISTER_COMPONENT(FootstepHandler)

ESurfaceType SurfaceReceiver::CurrentSurfaceType() const {
    if (GetObject().Get<CharacterController>()) return current_;
    static const uint32_t surfaces = Layers::Mask({"Ignore Raycast"});
    std::array<Collider*, 4> found{};
    // The sphere spans from the character's position to 0.2 above it, and at most four colliders
    // are looked at.
    int count =
        GetEngine().physics.OverlapSphere(GetTransform().Position() + Vector3::Up() * 0.1f, 0.1f, found, surfaces);
    for (int i = 0; i < count; i++)
        if (auto* surface = found[static_cast<size_t>(i)]->GetObject().Get<SurfaceTypeTrigger>())
            return surface->surfaceType;
    return ESurfaceType::Ground;
}

void SurfaceReceiver::OnTriggerStay(Collider& other) {
    if (auto* surface = other.GetObject().Get<SurfaceTypeTrigger>()) current_ = surface->surfaceType;
}

void FootstepHandler::Init(GameEntity* entity, ISoundFxHelper& sounds, SurfaceReceiver* surface, GetClip getClip) {
    entity_ = entity;
    // The entity can go before this component does; clearing the pointer turns later clip events
    // into silence.
    if (entity) destroyed_ = entity->OnDestroy([this](Entity&) { entity_ = nullptr; });
    sounds_ = &sounds;
    surface_ = surface;
    getClip_ = std::move(getClip);
}

bool FootstepHandler::OnClipEvent(std::string_view method, int) {
    if (method != "PlayFootstep") return false;
    if (entity_) PlayFootstep();
    return true;
}

void FootstepHandler::PlayFootstep() {
    // The limit is on the squared speed, so a player at 0.01 or slower makes no sound. Other
    // characters are not checked here.
    bool isIdle = entity_->isPlayer() &&
                  (entity_->hasJumpTime() || !entity_->hasVelocity() || entity_->velocity().SqrMagnitude() <= 1e-4f);
    if (!isIdle) sounds_->PlayOneShot(getClip_(surface_ ? surface_->CurrentSurfaceType() : ESurfaceType::Ground), 1);
}
