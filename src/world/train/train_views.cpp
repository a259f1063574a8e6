/*
 * Connects the train's entities with its scene objects. A change of path or position on an entity
 * moves the cart, and the locomotive also updates the player's respawn point from it. The
 * locomotive creates a second entity for its throttle, and the lever view animates the speed of
 * that entity, from which the movement of the train is computed. Carriages find their train
 * through the uid of their owner and attach their tail to its cart.
 */
#include "world/train/train_views.h"

#include "engine/physics/collider.h"
#include "engine/tween/scene_tweens.h"
#include "foundation/ecs/uid_generator.h"
#include "model/game.h"
#include "world/train/locomotive_move_handle_view.h"
#include "world/views/furniture_view.h"
#include "world/views/places.h"
#include "world/views/station_view.h"

REGISTER_COMPONENT(DollyCartView)
REGISTER_COMPONENT(LocomotiveView)
REGISTER_COMPONENT(CarriageView)
REGISTER_COMPONENT(LocomotiveMoveHandleView)

void DollyCartView::OnLink(GameEntity& entity) {
    entity.ReplaceTransform(GetTransform());
    // Path and position may have been set before the view was linked, so both are applied here.
    // The path goes first, because the position is a place on it.
    OnDollyPath(entity, entity.hasDollyPath() ? entity.dollyPath().Value : nullptr);
    if (entity.hasDollyPosition()) dollyCart_->Position(entity.dollyPosition().Position);
}

void DollyCartView::OnDollyPath(GameEntity&, const Ref<DollyPath>& value) { dollyCart_->Path(value); }

void DollyCartView::OnDollyPosition(GameEntity&, float position, PositionUnits) { dollyCart_->Position(position); }

// --- the locomotive ---

void LocomotiveView::OnLink(GameEntity& entity) {
    DollyCartView::OnLink(entity);
    entity.ReplaceBounds(bounds_);
    SetRespawnPoint(entity);
    entity.ReplaceStaticEntityOwner(this);
    ShowBorders(entity.isLocked());
}

void LocomotiveView::OnDollyPosition(GameEntity& entity, float position, PositionUnits units) {
    DollyCartView::OnDollyPosition(entity, position, units);
    SetRespawnPoint(entity);
}

// The respawn point is stored as a plain position and does not follow the train by itself, so it
// is written again after each change of the dolly position.
void LocomotiveView::SetRespawnPoint(GameEntity& entity) {
    if (playerRespawnPlace_) entity.ReplacePlayerRespawnPoints({playerRespawnPlace_->GetTransform().Position()});
}

void LocomotiveView::OnLocked(GameEntity&) { ShowBorders(true); }
void LocomotiveView::OnLockedRemoved(GameEntity&) { ShowBorders(false); }

void LocomotiveView::ShowBorders(bool on) {
    // Entries may be empty, so each is checked.
    for (auto& border : borderColliders_)
        if (border) border->Enabled(on);
}

// Creates the throttle as an entity of its own that refers to the locomotive by uid, so the owner
// needs its uid before this call. It starts with speed 0, which means a standing train.
void LocomotiveView::CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) {
    GameEntity& throttle = game.CreateEntity();
    throttle.AddUid(UidGenerator::Next());
    throttle.AddOwner(owner.uid().Value);
    throttle.AddSpeed(0);
    throttle.isUsable(true);
    entities.push_back(&throttle);
}

void LocomotiveView::ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext&) {
    // The first entity is the throttle that CreateStaticEntities added, so the order there and
    // here must agree.
    GameEntity& throttle = *entities.front();
    throttle.ReplaceLink(Ref<ILinkable>(moveHandleView_.Get()));
    throttle.ReplaceUseHandle(throttle_);
    throttle.ReplaceTransform(moveHandleView_->GetTransform());
}

// --- its lever ---

constexpr float UseDuration = 3, LeverHeight = 0.15f; // seconds, metres

// Without a linked entity the call has no effect, and the lock is not remembered for a later link.
void LocomotiveMoveHandleView::Locked(bool locked) {
    if (GameEntity* entity = LinkedEntity()) entity->isLocked(locked);
}

void LocomotiveMoveHandleView::ConfigureHighlight(IObjectHighlightHandler& handler) { handler.Attach(rendererSecond_.Get()); }

void LocomotiveMoveHandleView::OnUsed(GameEntity& entity) {
    UsableView::OnUsed(entity);
    Move(LeverHeight, 1);
}

void LocomotiveMoveHandleView::OnUsedRemoved(GameEntity& entity) {
    UsableView::OnUsedRemoved(entity);
    Move(0, 0);
}

void LocomotiveMoveHandleView::OnUnlink(GameEntity& entity) {
    // The tween reads and writes the linked entity without a null check, so it has to end before
    // the link is gone.
    moving_.Kill();
    UsableView::OnUnlink(entity);
}

// Starts from wherever the levers and the speed are now, so a pull can be reversed at any moment
// without a jump.
void LocomotiveMoveHandleView::Move(float height, float speed) {
    float seconds = UseDuration - moving_.Elapsed(); // turned back half way, it is there sooner
    moving_.Kill();
    Tweens& tweens = TweensOf(*this);
    auto all = tweens.Sequence();
    for (auto& lever : {throttleHandle1_, throttleHandle2_}) {
        if (!lever) continue;
        // Only the height changes; x and z stay as they are for each lever.
        Vector3 to = lever->LocalPosition();
        to.y = height;
        all.Join(LocalMoveTo(*lever, to, seconds));
    }
    // Joined to the same sequence, so the speed changes over the same time as the levers move, and
    // killing the sequence stops both.
    all.Join(tweens.To([this] { return LinkedEntity()->hasSpeed() ? LinkedEntity()->speed().Value : 0; },
                       [this](float value) { LinkedEntity()->ReplaceSpeed(value); }, speed, seconds));
    moving_ = all;
}

// --- what it pulls ---

void CarriageView::OnLink(GameEntity& entity) {
    // The owner may have been set before the link, so it is handled here as well as in OnOwner.
    if (entity.hasOwner()) OnOwner(entity, entity.owner().Uid);
}

void CarriageView::OnOwner(GameEntity& entity, Uid value) {
    GameEntity* train = static_cast<GameContext&>(entity.ItsContext()).GetEntityWithUid(value);
    // The cart is reached through the view linked to the train's entity. If the uid is unknown, or
    // the train has no link or another kind of view, nothing is attached.
    auto* cart = train && train->hasLink() ? dynamic_cast<IDollyCartView*>(train->link().View.Get()) : nullptr;
    if (cart) cart->AddCartTail(*dollyCartTail_);
}
