/*
 * Turns changes in an enemy's entity into movement, animation and sound, and reports a few results
 * back to the entity, such as the moment a blow lands. Linking readies the agent and the sounds,
 * then attaches the body, which can also arrive later through its own listener; animation code
 * therefore tests `model_` first. An attack runs from `OnAiAttack` through callbacks of the
 * animator to `Land` and `Rest`. Real and feigned death share `Fall`. Unlinking drops timers and
 * flags and gives the body back, so that the view can serve another enemy.
 */
#include "enemies/enemy_views.h"

#include "enemies/ai_service.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/animation_keys.h"
#include "world/bodies_rest.h"
#include "world/state_behaviours.h"

REGISTER_COMPONENT(ZombieModelView)
REGISTER_COMPONENT(ZombieView)

namespace Keys = ZombieAnimationKeys;

// --- the body ---

std::vector<Ref<Transform>> ZombieModelView::TargetPoints() const {
    // A bone that is missing leaves a null entry instead of shortening the list, because `Bone`
    // logs the error and returns all the same.
    return {Bone(EBone::Head), Bone(EBone::Spine), Bone(EBone::RightLowerLeg), Bone(EBone::LeftLowerLeg)};
}

Transform* ZombieModelView::Bone(EBone bone) const {
    Transform* found = animator->Bone(bone);
    if (!found) Log::Error("[ZombieModelView] Bone is null {0}", bone);
    return found;
}

void ZombieModelView::SetHitboxesState(bool enable) {
    for (auto& hitbox : hitboxes_) hitbox->Enabled(enable);
}

void ZombieModelView::Glow(bool glows) {
    // To glow is to have no paint set. Bodies without boils are skipped.
    if (boils) boils->paint = glows ? std::optional<std::string>() : "rustDark";
}

// --- walking ---

void AAiView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    entity.isNavMesh(true);
    entity.AddNavMeshAgent(meshAgent);
    // Speed and area mask may have been set before the view was linked, so their listeners are
    // called by hand. `OnSpeed` is virtual: for a `ZombieView` this runs the override, which copes
    // with a missing model.
    if (entity.hasSpeed()) OnSpeed(entity, entity.speed());
    if (entity.hasNavMeshAreaMask()) OnNavMeshAreaMask(entity, entity.navMeshAreaMask());
}

void AAiView::OnPosition(GameEntity& entity, Vector3 value) {
    // `Fall` has switched off the agent of a dead enemy, so only the transform can still be moved.
    // For the others, the destination follows the warp unless the entity has a goal of its own.
    if (entity.isDead()) return GetTransform().Position(value);
    meshAgent->Warp(value);
    if (!entity.hasAiDesiredPosition()) meshAgent->Destination(value);
}

void AAiView::OnVelocity(GameEntity& entity, Vector3 value) {
    // The value is added as it is, without a time step: from (2, 0, 0), a value of (0.1, 0, 0)
    // leads to (2.1, 0, 0). An agent that is still on its way is pushed with `Move`, and one that
    // has arrived or is off the mesh is warped.
    Vector3 position = GetTransform().Position() + value;
    if (entity.isDead()) GetTransform().Position(position);
    else if (meshAgent->IsOnNavMesh() && meshAgent->RemainingDistance() > 0.001f) meshAgent->Move(value);
    else meshAgent->Warp(position);
}

void AAiView::OnAiDesiredPosition(GameEntity& entity, Vector3 value) {
    // An agent that is disabled gets its destination when it is enabled again.
    if (entity.isDead() || !meshAgent->Enabled() || meshAgent->Destination(value)) return;
    // Reached only if the enabled agent of a living enemy turned the destination down. Just the
    // height changes: (3, 1.2, 4) becomes (3, 0, 4). While the mesh is being built, the enemy
    // stays where it is and only the retry below remains.
    if (!GetEngine().navigation.IsBuilding()) { // puts the enemy back on the mesh, which is mostly at ground level
        Vector3 position = GetTransform().Position();
        GetTransform().Position({position.x, 0, position.z});
    }
    entity.ReplaceAiDesiredPosition(value); // to try again in the next frame
}

// --- the zombie ---

/// Returns an offset from 0 to 1 for each enemy, so that enemies that appeared together do not all growl at once.
static float Rhythm(const GameEntity& entity) { return static_cast<float>(entity.uid().value * 7 % 20) / 20; }

void ZombieView::OnLink(GameEntity& entity) {
    // `SetSolid(false)` left both switched off if the view has served an enemy before.
    meshAgent->Enabled(true);
    collider->Enabled(true);
    sounds_->SetAudioSource(audioSource.Get());
    AAiView::OnLink(entity);
    entity.AddAiBodyCenter(bodyCenter);
    entity.AddLookPoint(lookPoint);
    // Must be known before the model is attached, because `OnModelView` uses it to decide whether
    // the animator runs.
    isNear_ = entity.isNearbyPlayer();
    if (entity.hasModelView()) OnModelView(entity, entity.modelView());
    // Comes after the model, or a body that is dead from the start would not be laid down.
    if (entity.isDead()) Fall(entity);
    constexpr float IntervalS = 5;
    // With uid 4, `Rhythm` gives 4 * 7 % 20 / 20 = 0.4, so the repetition starts after 2 seconds
    // and the first mumble follows at 7. Both subscriptions are kept, so that unlinking ends the
    // wait as well as the repetition.
    subscriptions_ += GetEngine().timers.After(IntervalS * Rhythm(entity), [this] {
        subscriptions_ += GetEngine().timers.Every(IntervalS, [this] { Mumble(); });
    });
}

void ZombieView::OnUnlink(GameEntity&) {
    // The callbacks hold references to the entity, so they must end with the link.
    subscriptions_.Clear();
    stagger_ = {};
    rest_ = {};
    lying_ = {};
    hasTarget_ = staggers_ = false;
    steadyUntil_ = 0;
    // `model_` is emptied first, so that `SetSolid` below no longer touches the hitboxes of a body
    // that has been given back.
    auto model = std::exchange(model_, {});
    if (IsDestroyed()) return; // the whole scene is being destroyed, with all bodies
    if (model) model->Dispose();
    SetSolid(false);
}

void ZombieView::OnModelView(GameEntity& entity, const Ref<AModelView>& value) {
    // A null value and a model of another kind both end up as null here and are ignored.
    auto* model = dynamic_cast<ZombieModelView*>(value.Get());
    if (!model || model_ == model) return; // `OnLink` may have done it already
    model_ = model;
    model_->FootstepHandler().Init(
        &entity, *sounds_, surfaceReceiver.Get(),
        [footsteps = &*footsteps_](ESurfaceType surface) { return footsteps->GetRandomZombieStepClip(surface); });
    model_->SetHitboxesState(true);
    model_->Glow(true);
    model_->AssignUid(entity.uid());
    Transform& body = model_->GetTransform();
    // Clearing the local position and rotation makes the body stand exactly where the view does,
    // whatever offset it had before.
    body.Parent(&GetTransform(), false);
    body.LocalPosition({});
    body.LocalRotation({});

    Animator& animator = model_->Animator();
    animator.Refresh();
    animator.Enabled(isNear_);
    // The animator gets half the speed, here as in `OnSpeed`: 3 becomes 1.5. Speed and target may
    // be older than the model, so both are passed on now.
    if (entity.hasSpeed()) animator.SetFloat(Keys::Speed, entity.speed() / 2);
    animator.SetBool(Keys::Hunts, entity.hasTarget());
    for (auto* attack : animator.GetBehaviours<AttackCallbackStateMachine>()) {
        subscriptions_ += attack->Trigger().Subscribe([this, &entity] { Land(entity); });
        subscriptions_ += attack->Exit().Subscribe([this, &entity] { Rest(entity); });
    }
    // Either signal clears the flag, whichever comes first; the second one merely clears it again.
    for (auto* wake : animator.GetBehaviours<WakeCallbackStateMachine>())
        subscriptions_ += wake->ExitTransition().Merge(wake->Exit()).Subscribe([&entity] { entity.isAiWaking(false); });
    entity.ReplaceTargetPoints(model_->TargetPoints());
}

void ZombieView::OnSpeed(GameEntity& entity, float value) {
    // During a stagger the agent must stay at zero. The new speed is not lost, as the timer in
    // `Stagger` reads it from the entity when it ends.
    if (!staggers_) AAiView::OnSpeed(entity, value);
    if (model_) model_->Animator().SetFloat(Keys::Speed, value / 2);
}

// --- fighting ---

void ZombieView::OnAiAttack(GameEntity& entity, Uid) {
    entity.isAiAttacking(false); // still set if the last blow had no target left
    if (!model_) return;
    // The type is set before `Attack`, so that the strike starts with the right animation.
    model_->Animator().SetInteger(Keys::AttackType, static_cast<int>(entity.aiCurrentAttackData().attackType));
    model_->Animator().SetBool(Keys::Attack, true);
    // No second growl right after the one that warns the player from behind.
    if (IsQuietFor(3)) Say(entity, &IZombieSoundBase::GetRandomAggression);
}

void ZombieView::Land(GameEntity& entity) {
    // Raised before the test, so that missing attack data costs only the sound. Types other than
    // `First` use the voice of the second attack.
    entity.isAiAttacking(true);
    if (!entity.hasAiCurrentAttackData()) return;
    EAttackType type = entity.aiCurrentAttackData().attackType;
    float volume = 0;
    AudioClip clip = type == EAttackType::First ? voices_->GetRandomFirstAttack(entity.enemyType(), volume)
                                                : voices_->GetRandomSecondAttack(entity.enemyType(), volume);
    sounds_->PlayOneShot(clip, volume);
}

void ZombieView::Rest(GameEntity& entity) {
    constexpr float seconds = 1;
    auto end = [&entity] {
        // Tested when the wait is over, since `Fall` may have removed the attack in the meantime.
        if (entity.hasAiAttack()) entity.RemoveAiAttack();
    };
    if (IsLarge(*meshAgent)) rest_ = time_->After(seconds, end);
    else end();
}

void ZombieView::OnInteracted(GameEntity& entity) {
    if (entity.isDead() || entity.isFakeDead()) return;
    Say(entity, &IZombieSoundBase::GetRandomImpact);
    constexpr float steadySeconds = 1.5f;
    float now = time_->Time();
    // After a stagger at 10.0 s, a hit at 10.8 s only draws a cry and does not prolong the pause;
    // a hit at 11.5 s staggers again.
    if (now < steadyUntil_) return; // no stagger, or a series of shots would keep the enemy away
    steadyUntil_ = now + steadySeconds;
    bool isLarge = IsLarge(*meshAgent);
    // A large enemy does not flinch in the middle of a blow, and it is not slowed down by hits at
    // all.
    if (model_ && !(isLarge && entity.hasAiAttack())) model_->Animator().SetBool(Keys::Impact, true);
    if (!isLarge) Stagger(entity);
}

void ZombieView::Stagger(const GameEntity& entity) {
    constexpr float seconds = 0.35f;
    meshAgent->speed = 0;
    // Makes `OnSpeed` leave the agent alone until the timer ends. `AfterFrame` sees the zero speed
    // and stops the walking animation.
    staggers_ = true;
    stagger_ = time_->After(seconds, [this, &entity] {
        staggers_ = false;
        if (entity.hasSpeed()) meshAgent->speed = entity.speed();
    });
}

void ZombieView::OnNearDeath(GameEntity&) {
    if (model_) model_->Animator().SetBool(Keys::NearDeath, true);
}

void ZombieView::OnNearDeathRemoved(GameEntity&) {
    if (model_) model_->Animator().SetBool(Keys::NearDeath, false);
}

// --- falling and getting up ---

void ZombieView::Fall(GameEntity& entity) {
    SetSolid(false);
    if (entity.hasAiAttack()) entity.RemoveAiAttack();
    if (model_) {
        model_->Animator().SetBool(Keys::Attack, false); // or it would strike as soon as it is up again
        model_->Animator().Enabled(true);                // it is off while the enemy is far away
        model_->Animator().SetBool(Keys::Die, true);
        // `Die` is set in both cases, and `Feign` tells them apart. A feigning enemy that is then
        // killed comes through here again and loses both `Feign` and its glow.
        model_->Animator().SetBool(Keys::Feign, entity.isFakeDead() && !entity.isDead()); // it stirs and groans
        model_->Glow(!entity.isDead());
    }
    Say(entity, &IZombieSoundBase::GetRandomDeath);
}

void ZombieView::OnFakeDeadRemoved(GameEntity&) {
    SetSolid(true);
    if (model_) model_->Animator().SetBool(Keys::Die, false);
}

void ZombieView::SetSolid(bool solid) {
    if (model_) model_->SetHitboxesState(solid);
    meshAgent->Enabled(solid);
    collider->Enabled(solid);
}

// --- its voice ---

void ZombieView::Say(const GameEntity& entity, Voice voice) {
    float volume = 0;
    AudioClip clip = (voices_->*voice)(entity.enemyType(), volume);
    sounds_->Play(clip, volume);
    // Sounds of blows in `Land` do not pass through here, so they do not delay the next growl.
    lastWord_ = GetEngine().clock.Time();
}

// Has to read the same clock as `Say`; times from `time_` are not comparable with `lastWord_`.
bool ZombieView::IsQuietFor(float seconds) const { return GetEngine().clock.Time() - lastWord_ > seconds; }

void ZombieView::OnTarget(GameEntity& entity, Uid) {
    // Only the step from no target to a target draws a growl, not a change from one target to
    // another.
    if (std::exchange(hasTarget_, true)) return;
    Say(entity, &IZombieSoundBase::GetRandomAggression);
    if (model_) model_->Animator().SetBool(Keys::Hunts, true);
}

void ZombieView::OnTargetRemoved(GameEntity&) {
    hasTarget_ = false;
    if (model_) model_->Animator().SetBool(Keys::Hunts, false);
}

void ZombieView::Mumble() {
    const GameEntity& entity = *LinkedEntity();
    if (entity.isDead() || entity.isInteracted() || !entity.hasEnemyType() || !IsQuietFor(2) || BodiesRest(*game_))
        return;
    // The player must hear where an attacker is coming from, even when looking elsewhere.
    if (entity.isFakeDead()) Say(entity, &IZombieSoundBase::GetRandomCalm);
    else if (hasTarget_) Say(entity, &IZombieSoundBase::GetRandomAggression);
    else if (random_->Value() >= 0.5f) Say(entity, &IZombieSoundBase::GetRandomCalm);
}

void ZombieView::Approach(const GameEntity& entity) {
    constexpr float Near = 9, // metres
        BreathS = 1.7f,       // seconds between two growls
        SlowerS = 0.6f;       // up to so many seconds more, so that several enemies do not growl at once
    // With a `Rhythm` of 0.4, the pause is 1.7 + 0.6 * 0.4 = 1.94 seconds. The player is looked up
    // only if the enemy may speak, so a null `player` below covers both cases.
    bool speaks = entity.hasTarget() && IsQuietFor(BreathS + SlowerS * Rhythm(entity));
    const GameEntity* player = speaks ? game_->playerEntity() : nullptr;
    if (!player || entity.target().Uid != player->uid() || entity.isDead() || entity.isFakeDead() || BodiesRest(*game_))
        return;
    Vector3 position = GetTransform().Position();
    if (Distance(position, player->position()) <= Near && !Faces(*player, position))
        Say(entity, &IZombieSoundBase::GetRandomAggression);
}

// --- near the player ---

void ZombieView::ShowNear(bool near) {
    // Remembered even without a model, for `OnModelView` to apply later.
    isNear_ = near;
    if (model_) model_->Animator().Enabled(near);
}

void ZombieView::AfterFrame() {
    if (!model_) return;
    constexpr float Low = 1; // metres: anything lower crawls
    const GameEntity& entity = *LinkedEntity();
    Approach(entity);
    lying_.Update(model_->GetTransform(), entity.isDead() || entity.isFakeDead() || collider->Height() < Low);
    if (!isNear_ || !meshAgent->IsOnNavMesh()) return;
    // Within 0.4 of its goal the zombie already stands, so that it does not tread on the spot.
    model_->Animator().SetBool(Keys::Walk, meshAgent->RemainingDistance() > 0.4f && meshAgent->speed > 0.01f);
}
