/*
 * Turns the interacting flag on an item's entity into an attack or a tool stroke. A ranged weapon
 * strikes from here, at once or after a short delay; other weapons and tools wait for the
 * animation to call back. Each stage asks again whether the item can be used, because the player's
 * state may change in between. The services below attach the item to the body and move the recoil
 * target.
 */
#include "combat/item_in_hand.h"

#include "combat/rig_settings.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/tween/scene_tweens.h"
#include "interaction/interact_parameters.h"
#include "model/action.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"

REGISTER_COMPONENT(ItemInHand)

void ItemInHand::OnCreated() {
    if (!pivot) Log::Error("[ItemInHand] Weapon pivot is null");
}

void ItemInHand::SetParent(Transform& parent) {
    GetTransform().Parent(&parent, false);
    GetTransform().LocalPosition({});
    GetTransform().LocalRotation({});
}

void ItemInHand::OnLink(GameEntity& entity) {
    LinkableView::OnLink(entity);
    // Starts afresh, so that nothing from an earlier entity blocks the item or lets its first shot
    // skip the delay.
    wasAiming_ = wasDestroyed_ = false;
    if (GameEntity* player = game_->playerEntity()) player->AddAimingRemovedListener(*this);
}

void ItemInHand::OnUnlink(GameEntity& entity) {
    // The waiting shot holds a pointer to this item and must not fire once the entity is unlinked.
    pendingShot_.End();
    if (GameEntity* player = game_->playerEntity(); player && player->hasAimingRemovedListener())
        player->RemoveAimingRemovedListener(*this);
    LinkableView::OnUnlink(entity);
}

void ItemInHand::OnDestroyed(GameEntity& entity) {
    wasDestroyed_ = true;
    pendingShot_.End();
    GameEntity* player = game_->playerEntity();
    if (player && entity.hasWeapon() && entity.weapon().attackType == EWeaponAttackType::Range) player->isAiming(false);
}

// A true result also promises that the player and the linked entity exist, so callers use the
// player afterwards without a null check.
bool ItemInHand::CanBeUsed() const {
    GameEntity* player = game_->playerEntity();
    return !wasDestroyed_ && LinkedEntity() && player && player->hasItemInHands() && !player->hasInWater() &&
           !player->hasOnLadder() && !Lies(*player);
}

void ItemInHand::OnInteracting(GameEntity& entity) {
    if (!entity.hasUid()) return;
    // Cleared before the checks below, so a press that cannot be used now is dropped and not kept
    // for later.
    entity.isInteracting(false);
    if (!CanBeUsed()) return;
    if (entity.hasWeapon()) {
        if (entity.hasCountdown()) return; // an attack is in progress; the held button was only read again
        action_->CreateEntity().AddAttack(entity.uid());
        if (entity.weapon().attackType == EWeaponAttackType::Range) Shoot();
    } else if (entity.isTool()) {
        game_->playerEntity()->isUsingTool(true);
    }
}

void ItemInHand::Shoot() {
    // True if the player was aiming at the previous shot and has not stopped since. With steady
    // aim the first shot waits 0.12 seconds and the second leaves at once; OnAimingRemoved brings
    // the delay back.
    bool isUp = std::exchange(wasAiming_, game_->playerEntity()->isAiming());
    auto fire = [this] {
        if (!CanBeUsed()) return;
        if (muzzleFlash) muzzleFlash->Play();
        Strike();
    };
    pendingShot_.End();
    if (isUp) fire();
    else pendingShot_ = time_->After(0.12f, fire); // until the weapon is raised
}

void ItemInHand::Strike() {
    if (!CanBeUsed() || BodiesRest(*game_)) return; // a window may have opened since the attack began
    PlaySound();
    game_->playerEntity()->isPlayerExecuteAttack(true);
}

void ItemInHand::OnUseToolEvent() {
    if (!CanBeUsed()) return;
    PlaySound();
    if (ToolForFocus(*game_)) action_->CreateEntity().isInteractedWithItem(true); // else the player has turned away
}

void ItemInHand::PlaySound() {
    // With three clips the order is 0, 1, 2, 0. The empty check also keeps the remainder from
    // dividing by zero.
    if (!clips.empty()) audio_->PlayFx(clips[played_++ % clips.size()], 1);
    else if (sound != ESoundFxType::None) audio_->PlayFx(sounds_->GetRandomClip(sound), 1);
}

// --- the places on the body ---

namespace {

class ItemHandler final : public Implements<Hands::IItemHandler> {
public:
    void AddItemPlace(EItemPlace place, Transform& transform) override;
    void HandleAttachItem(ItemInHand& item, EItemPlace place) override;
    ItemInHand* GetAttachedItem(EItemPlace place) const override;
    void HandleDetachItem(EItemPlace place) override;

private:
    struct Place {
        Ref<Transform> container;
        Ref<ItemInHand> item;
    };
    std::map<EItemPlace, Place> places_;
};
REGISTER_SERVICE(ItemHandler)

void ItemHandler::AddItemPlace(EItemPlace place, Transform& transform) {
    // The brackets create an empty entry for a new place. A second call for a filled place is only
    // logged, and the first container stays.
    auto& known = places_[place];
    if (known.container) Log::Error("[ItemHandler] Place for {0} already exists", place);
    else known = {transform, nullptr};
}

void ItemHandler::HandleAttachItem(ItemInHand& item, EItemPlace place) {
    Place& at = places_.at(place);
    at.item = item;
    item.SetParent(*at.container);
}

// An unknown place and an empty one both give null, which lets HandleDisarm ask first and avoid
// the throw in HandleDetachItem.
ItemInHand* ItemHandler::GetAttachedItem(EItemPlace place) const {
    auto found = places_.find(place);
    return found == places_.end() ? nullptr : found->second.item.Get();
}

void ItemHandler::HandleDetachItem(EItemPlace place) { places_.at(place).item = nullptr; }

class ItemInHandHandler final : public Implements<IItemInHandHandler> {
public:
    void SetItemService(Hands::IItemHandler& itemHandler) override { itemHandler_ = &itemHandler; }
    void HandleEquip(ItemInHand& item) override;
    void HandleDisarm() override;

private:
    // Not owned. Until SetItemService is called, equipping and disarming do nothing.
    Hands::IItemHandler* itemHandler_ = nullptr;
};
REGISTER_SERVICE(ItemInHandHandler)

void ItemInHandHandler::HandleEquip(ItemInHand& item) {
    HandleDisarm();
    if (itemHandler_) itemHandler_->HandleAttachItem(item, EItemPlace::Hands);
}

void ItemInHandHandler::HandleDisarm() {
    if (itemHandler_ && itemHandler_->GetAttachedItem(EItemPlace::Hands))
        itemHandler_->HandleDetachItem(EItemPlace::Hands);
}

// --- recoil ---

class ItemRecoilHandler final : public Implements<IItemRecoilHandler> {
public:
    void SetTarget(Transform* target) override;
    void DoRecoil(const RigVo* rig) override;

private:
    Ref<Transform> target_;
};
REGISTER_MATCH_SERVICE(ItemRecoilHandler)

void ItemRecoilHandler::SetTarget(Transform* target) {
    if (target_) TweensOf(*target_).CompleteAll(*target_);
    target_ = target;
}

void ItemRecoilHandler::DoRecoil(const RigVo* rig) {
    if (!rig || !target_) return;
    // A shot during the recoil first finishes the earlier one, so that two recoils do not pull at
    // the target together.
    TweensOf(*target_).CompleteAll(*target_);
    SequenceOf(*target_)
        .Append(LocalMoveTo(*target_, rig->recoilPosition, rig->recoilUpTime))
        .Append(LocalMoveTo(*target_, {}, rig->recoilBackTime));
    // Runs beside the movement with the same times. Both return to zero, so the target has to rest
    // at its parent's origin.
    SequenceOf(*target_)
        .Append(LocalRotateTo(*target_, Quaternion::Euler(rig->recoilRotation), rig->recoilUpTime))
        .Append(LocalRotateTo(*target_, {}, rig->recoilBackTime));
}

} // namespace
