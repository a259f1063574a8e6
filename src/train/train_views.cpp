/*
 * Ties the entities of the train to their scene objects. `LocomotiveView` creates the throttle
 * entity and gives it its link, handler and transform; the lever view then turns the used flag of
 * that entity into a gradual `speed`. Path and position of the locomotive reach its `DollyCart`
 * through listeners, and each carriage hangs its tail on the cart of its owner. Railings have no
 * entity and look at the carriage every frame.
 */
#include "train/train_views.h"

#include "building/construction_place_utils.h"
#include "building/furniture_view.h"
#include "crafting/station_view.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "engine/tween/scene_tweens.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/game.h"
#include "model/systems/match_mode_service.h"
#include "model/systems/uid_generator.h"
#include "places/marked_places.h"
#include "world/scene_link.h"
#include "world/sound_fx_helper.h"

REGISTER_COMPONENT(DollyCartView)
REGISTER_COMPONENT(LocomotiveMoveHandleView)
REGISTER_COMPONENT(LocomotiveView)
REGISTER_COMPONENT(CarriageView)
REGISTER_COMPONENT(RailingView)

void DollyCartView::OnLink(GameEntity& entity) {
    entity.ReplaceTransform(GetTransform());
    // Takes over the path and position that the entity already has; the listeners below handle
    // later changes.
    dollyCart_->Path(entity.hasDollyPath() ? entity.dollyPath() : nullptr);
    if (entity.hasDollyPosition()) dollyCart_->Position(entity.dollyPosition().Position);
}

void DollyCartView::OnDollyPath(GameEntity&, const Ref<DollyPath>& value) { dollyCart_->Path(value); }
void DollyCartView::OnDollyPosition(GameEntity&, float position, PositionUnits) { dollyCart_->Position(position); }

void LocomotiveMoveHandleView::Locked(bool locked) {
    // Without a linked entity the call has no effect, and the lock is not remembered for later.
    if (GameEntity* entity = LinkedEntity()) entity->isLocked(locked);
}
void LocomotiveMoveHandleView::ConfigureHighlight(IObjectHighlightHandler& handler) {
    if (rendererSecond_) handler.Attach(rendererSecond_.Get());
}
void LocomotiveMoveHandleView::OnUsed(GameEntity& entity) {
    UsableView::OnUsed(entity);
    Move(entity, 0.15f, 1);
}
void LocomotiveMoveHandleView::OnUsedRemoved(GameEntity& entity) {
    UsableView::OnUsedRemoved(entity);
    Move(entity, 0, 0);
}
/// Moves the levers in 3 s. If they are turned back before that, they only take the rest of the time.
void LocomotiveMoveHandleView::Move(GameEntity& entity, float height, float speed) {
    constexpr float UseDuration = 3;
    // Read before `Kill` ends the old movement. Levers released 1 s after the pull take 3 - 1 = 2
    // s to return.
    float seconds = UseDuration - moving_.Elapsed();
    // Without this, the old movement would go on writing to the same levers and speed.
    moving_.Kill();
    Sequence moving = SequenceOf(*this);
    moving.Append(LocalMoveYTo(*throttleHandle1_, height, seconds));
    moving.Join(LocalMoveYTo(*throttleHandle2_, height, seconds));
    moving.Join(ComponentTween(
        *this, [from = entity.speed()] { return from; },
        [this, speed](float value) {
            // Looked up at every step, as the link may be gone by then. On the way back only lower
            // values are written: if something else has set the speed to 0, a step of 0.4 is not
            // below it and is dropped.
            GameEntity* lever = LinkedEntity();
            // If the train was stopped while the levers were moving, it stays stopped.
            if (lever && (speed > 0 ? lever->isUsed() : value < lever->speed())) lever->ReplaceSpeed(value);
        },
        speed, seconds));
    moving_ = moving;
}

void LocomotiveView::OnLink(GameEntity& entity) {
    DollyCartView::OnLink(entity);
    entity.ReplaceBounds(bounds_);
    target_->SetActive(matchMode_->CurrentMode() == EMatchMode::Waves);
    SetRespawnPoint(entity);
    // `CreateUsableSystem` reacts to this component and calls back into this view to set up the
    // throttle.
    entity.ReplaceStaticEntityOwner(this);
    ShowBorders(entity.isLocked());
}

void LocomotiveView::OnDollyPosition(GameEntity& entity, float position, PositionUnits units) {
    DollyCartView::OnDollyPosition(entity, position, units);
    // The respawn point is a stored world position, so it has to be renewed whenever the train
    // moves.
    SetRespawnPoint(entity);
}

void LocomotiveView::SetRespawnPoint(GameEntity& entity) {
    if (playerRespawnPlace_) entity.ReplacePlayerRespawnPoints({playerRespawnPlace_->GetTransform().Position()});
}

void LocomotiveView::OnDead(GameEntity&) {
    wreck_->SetActive(true);
    boom_->SetAudioSource(wreck_->Get<AudioSource>());
    boom_->PlayOneShot(wreck_->Get<AudioSource>()->clip, 1);
}
void LocomotiveView::OnDeadRemoved(GameEntity&) { wreck_->SetActive(false); }

void LocomotiveView::OnLocked(GameEntity&) { ShowBorders(true); }
void LocomotiveView::OnLockedRemoved(GameEntity&) { ShowBorders(false); }

void LocomotiveView::ShowBorders(bool on) {
    // The list may contain empty references, which are passed over.
    for (auto& border : borderColliders_)
        if (border) border->Enabled(on);
}

void LocomotiveView::CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) {
    GameEntity& throttle = game.CreateEntity();
    throttle.AddUid(UidGenerator::Next());
    throttle.AddOwner(owner.uid());
    // `Move` reads the speed as soon as the lever is used, so the entity needs one from the start.
    throttle.AddSpeed(0);
    throttle.isUsable(matchMode_->CurrentMode() != EMatchMode::Waves); // the train does not move in the wave mode
    entities.push_back(&throttle);
}

void LocomotiveView::ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext&) {
    // Needs at least one entity and takes the first as the throttle, in line with
    // `CreateStaticEntities`, which adds just one.
    GameEntity& throttle = *entities.front();
    throttle.ReplaceLink(Ref<ILinkable>(moveHandleView_.Get()));
    // Without a handler, `UsableInteractedSystem` would ignore a press on the lever.
    throttle.ReplaceUseHandle(throttle_);
    throttle.ReplaceTransform(Ref<Transform>(moveHandleView_->GetTransform()));
}

void CarriageView::OnLink(GameEntity& entity) {
    // The entity gets the transform of the deck, not of this view. `RailingView` relies on that
    // when it converts its position to a place on the deck.
    entity.ReplaceTransform(*deck_);
    entity.ReplaceBounds(buildingGround_);
    // The owner may have been set before the link, so the listener is called by hand for it.
    if (entity.hasOwner()) OnOwner(entity, entity.owner().Uid);
}

void CarriageView::OnOwner(GameEntity& entity, Uid value) {
    GameEntity* train = static_cast<GameContext&>(entity.ItsContext()).GetEntityWithUid(value);
    if (auto* cart = ViewOf<IDollyCartView>(train)) cart->AddCartTail(*dollyCartTail_);
}

void RailingView::Frame() {
    const GameEntity* carriage = game_->carriageEntity();
    // Until the carriage is ready, the railing stays as it is.
    if (!carriage || !carriage->hasTransform() || !carriage->hasConstructionsMap()) return;
    Vector3 onDeck = carriage->transform()->InverseTransformPoint(GetTransform().Position());
    // Drops the height, so that only the position along and across the deck chooses the place.
    onDeck.y = 0;
    bool isFree = carriage->constructionsMap().IsEmpty(
        ConstructionPlaceVectorExtensions::ToPossiblePlace(onDeck, ESectionType::Wall));
    // The state of the model serves as the memory of the last result. Without this return, a
    // rebake would be requested every frame.
    if (isFree == model_->Enabled()) return;
    model_->Enabled(isFree);
    collider_->Enabled(isFree);
    // Requested after the collider has been switched, since the surfaces depend on what stands
    // there now.
    action_->CreateEntity().AddRebakeAllSurfaces(GetTransform().Position());
}
