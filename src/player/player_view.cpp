/*
 * Connects the player's entity with the body in the scene and moves that body. Linking hands the
 * item places, sounds, camera targets and model to those who need them. A velocity moves the
 * character controller, and the position it reaches is written back to the entity. Swimming and
 * climbing also leave a step behind, from which the visible part is moved on after each frame.
 */
#include "player/player_view.h"

#include "engine/engine.h"
#include "model/game.h"

REGISTER_COMPONENT(PlayerModelView)
REGISTER_COMPONENT(PlayerView)

bool SeesOwnHands(const Engine& engine, const GameEntity* player) {
    return player && player->isFirstPerson() && !player->isWorldMap() && engine.render.blur <= 0;
}

// The voice is set before OnLink, so that a subclass can already use Play and Surface there.
void AModelBehaviour::Link(GameEntity& player, const Voice& voice) {
    voice_.emplace(voice);
    listening_ = player.Listen(*this);
    OnLink(player);
}

void PlayerView::OnLink(GameEntity& entity) {
    for (auto& [place, transform] : itemPlaces) itemHandler_->AddItemPlace(place, *transform);
    itemInHandHandler_->SetItemService(*itemHandler_);
    ObjectView::OnLink(entity);
    entity.AddLookPoint(lookPoint);
    cameraHolder_->Follow(followTarget.Get());
    cameraHolder_->LookAt(followTarget.Get());

    sounds_->SetAudioSource(audioSource.Get());
    for (auto* behaviour : GetObject().GetAllInChildren<AModelBehaviour>(true))
        behaviour->Link(entity, {*sounds_, *surfaceReceiver});
    entity.AddModelView(modelView);
    modelView->FootstepHandler().Init(
        &entity, *sounds_, surfaceReceiver.Get(),
        [footsteps = &*footsteps_](ESurfaceType surface) { return footsteps->GetRandomPlayerStepClip(surface); });
}

void PlayerView::OnPosition(GameEntity&, Vector3 value) { GetTransform().Position(value); }

void PlayerView::OnRotation(GameEntity& entity, Quaternion value) {
    ObjectView::OnRotation(entity, value);
    entity.ReplaceLookDirection(GetTransform().Forward());
}

void PlayerView::OnVelocity(GameEntity& entity, Vector3 value) {
    // In metres. Swimmers can pull themselves out of the water, but not over things on the bottom.
    constexpr float ArmsReach = 1.8f, Deep = 1;
    // Out of the water or on a ladder counts as deep, so the player does not float. For a swimmer
    // at a depth of 0.6, Move gets 1.8 + 0.6 = 2.4 metres.
    float depth = entity.hasInWater() && !entity.hasOnLadder() ? entity.inWater().Submergence : Deep;
    bool floats = depth < Deep;
    Vector3 before = GetTransform().Position();
    CollisionFlags touched = characterController->Move(value, floats ? ArmsReach + depth : 0);
    Vector3 position = GetTransform().Position();
    Silently(entity.collisionFlags()) = touched;
    entity.isCharacterGrounded(characterController->IsGrounded());
    Silently(entity.position()) = position;
    if (entity.hasInWater() || entity.hasOnLadder()) step_ = position - before;
    // A rise of 1.5 metres happens at once for the controller, but the visible body takes half a
    // second to catch up.
    if (floats && step_.y > characterController->stepOffset) behind_ = std::exchange(step_, {});
}

void PlayerView::AfterFrame() {
    constexpr float PullSpeed = 3; // metres per second
    const Clock& clock = GetEngine().clock;
    behind_ = MoveTowards(behind_, {}, PullSpeed * clock.DeltaTime());
    shown->LocalPosition(GetTransform().InverseTransformDirection(step_ * clock.FixedStepPart() - behind_));
}
