/*
 * Plays the sounds of searchable objects and swaps the collider of a loot container between its
 * own box and one as large as a body. Hiding the entity turns the collider into a body-sized
 * trigger, Cover can then stretch it over the real pose, and showing the entity restores the
 * stored box.
 */
#include "items/loot_views.h"

#include "engine/audio/sound_player.h"
#include "model/game.h"
#include "world/sound_settings.h"

REGISTER_COMPONENT_AS(WorldDropContainerView, DropContainerView)
REGISTER_COMPONENT(FurnitureDropContainerView)
REGISTER_COMPONENT(DropContainerInQuestView)

void AInspectedView::Play(const GameEntity& entity, ESoundFxType sound) {
    if (!IsSilent(entity)) audio_->PlayFx(sounds_->GetRandomClip(sound));
}

void AInspectedView::OnInteracted(GameEntity& entity) { Play(entity, ESoundFxType::ContainerOpen); }

void AInspectedView::OnBeingInspected(GameEntity& entity) { Play(entity, ESoundFxType::ContainerInspect); }

bool DropContainerView::IsSilent(const GameEntity& entity) const {
    if (!entity.hasOwner()) return false;
    // An owner that can no longer be found counts as no enemy, so the container is heard.
    const GameEntity* owner = static_cast<GameContext&>(entity.ItsContext()).GetEntityWithUid(entity.owner().Uid);
    return owner && owner->isAi();
}

void DropContainerView::OnInvisible(GameEntity& entity) {
    AInspectedView::OnInvisible(entity);
    SetWithinBody(true);
}

void DropContainerView::OnInvisibleRemoved(GameEntity& entity) {
    AInspectedView::OnInvisibleRemoved(entity);
    SetWithinBody(false);
}

void DropContainerView::SetWithinBody(bool within) {
    constexpr Vector3 Body{1.4f, 0.5f, 1.4f};
    // The trigger flag tells which state the collider is in. Without this return, a second hiding
    // would store the body's box in itself_ and lose the original.
    if (!collider_ || collider_->IsTrigger() == within) return;
    if (within) itself_ = {collider_->Center(), collider_->Size() / 2};
    collider_->Center(itself_.center);
    collider_->Size(within ? Body : itself_.Size());
    collider_->IsTrigger(within);
}

void DropContainerView::Cover(std::span<const Ref<Transform>> body) {
    constexpr float Thick = 0.5f; // metres
    if (!collider_ || !collider_->IsTrigger()) return;
    // Starts from the stored box, so repeated calls do not add up. Each point brings a cube that
    // reaches 0.25 to each side of it.
    Bounds whole = itself_;
    for (auto& point : body)
        if (point)
            whole.Encapsulate({GetTransform().InverseTransformPoint(point->Position()), Vector3::One() * Thick / 2});
    collider_->Center(whole.center);
    collider_->Size(whole.Size());
}
