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
    if (!collider_ || collider_->IsTrigger() == within) return;
    if (within) size_ = collider_->Size();
    collider_->Size(within ? Body : size_);
    collider_->IsTrigger(within);
}
