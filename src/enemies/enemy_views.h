// Enemies in the scene: a view that walks, and a body that the next enemy reuses.
#pragma once

#include "engine/navigation/nav_mesh_agent.h"
#include "engine/physics/collider.h"
#include "engine/time/timers.h"
#include "world/linkable_view.h"
#include "world/lying.h"
#include "world/model_view.h"
#include "world/sound_settings.h"
#include "world/surface_sounds.h"

class GameContext;
struct IBodyTime;
struct IRandomProvider;

/// The body of a zombie, with hitboxes on its bones.
class ZombieModelView final : public AModelView {
public:
    ::Animator& Animator() const override { return *animator; }
    const std::vector<Ref<Model>>& Renderers() const override { return renderers; }
    std::vector<Ref<Transform>> TargetPoints() const override;
    /// Logs an error if the body has no such bone.
    Transform* Bone(EBone bone) const;

    bool HasHitboxes() const { return !hitboxes_.empty(); }
    void Hitboxes(std::vector<Ref<Collider>> hitboxes) { hitboxes_ = std::move(hitboxes); }
    void SetHitboxesState(bool enable);
    /// Boils glow while there is life in the body, so that the player can tell which one on the floor still moves.
    void Glow(bool glows);

    DERIVED_FIELDS(ZombieModelView, AModelView, (animator, Near()), (renderers, Near()), boils)

private:
    Ref<::Animator> animator;
    std::vector<Ref<Model>> renderers;
    Ref<Model> boils; // only infected enemies have some
    std::vector<Ref<Collider>> hitboxes_;
};

/// Walks to the `AiDesiredPosition` of its entity. `AiUpdatePositionSystem` copies the new position to the entity.
class AAiView : public ObjectView,
                public ISpeedListener,
                public IAiDesiredPositionListener,
                public IAiDesiredPositionRemovedListener,
                public INavMeshAreaMaskListener {
public:
    void OnPosition(GameEntity& entity, Vector3 value) override;
    void OnVelocity(GameEntity& entity, Vector3 value) override;
    void OnSpeed(GameEntity&, float value) override { meshAgent->speed = value; }
    void OnAiDesiredPosition(GameEntity& entity, Vector3 value) final;
    void OnAiDesiredPositionRemoved(GameEntity&) final { meshAgent->Destination(GetTransform().Position()); }
    void OnNavMeshAreaMask(GameEntity&, int value) override { meshAgent->AreaMask(1 << (value & 31)); }

    DERIVED_FIELDS(AAiView, ObjectView, (meshAgent, Near()))

protected:
    void OnLink(GameEntity& entity) override;

    Ref<::NavMeshAgent> meshAgent;
};

/// Animates a zombie. Sets `AiAttacking` when a blow lands, and removes `AiWaking` when the zombie has got up.
class ZombieView final : public AAiView,
                         public IAfterFrameHook,
                         public IModelViewListener,
                         public IAiAttackListener,
                         public IInteractedListener,
                         public INearDeathListener,
                         public INearDeathRemovedListener,
                         public IDeadListener,
                         public IFakeDeadListener,
                         public IFakeDeadRemovedListener,
                         public ITargetListener,
                         public ITargetRemovedListener,
                         public INearbyPlayerListener,
                         public INearbyPlayerRemovedListener {
public:
    void OnModelView(GameEntity& entity, const Ref<AModelView>& value) override;
    void OnSpeed(GameEntity& entity, float value) override;
    void OnAiAttack(GameEntity& entity, Uid) override;
    void OnInteracted(GameEntity& entity) override;
    void OnNearDeath(GameEntity&) override;
    void OnNearDeathRemoved(GameEntity&) override;
    void OnDead(GameEntity& entity) override { Fall(entity); }
    void OnFakeDead(GameEntity& entity) override { Fall(entity); }
    void OnFakeDeadRemoved(GameEntity&) override;
    void OnTarget(GameEntity& entity, Uid) override;
    void OnTargetRemoved(GameEntity&) override;
    void OnNearbyPlayer(GameEntity&) override { ShowNear(true); }
    void OnNearbyPlayerRemoved(GameEntity&) override { ShowNear(false); }

    void AfterFrame() override;

    DERIVED_FIELDS(ZombieView, AAiView, (collider, Near()), (surfaceReceiver, Near()), (audioSource, Near()),
                   (bodyCenter, Required()), (lookPoint, Required()))

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;

private:
    using Voice = AudioClip (IZombieSoundBase::*)(EEnemyType, float&) const;
    void Say(const GameEntity& entity, Voice voice);
    bool IsQuietFor(float seconds) const;

    /// Makes a zombie that was hit stand still for a moment.
    void Stagger(const GameEntity& entity);
    void Land(GameEntity& entity);
    /// Ends a blow. A large enemy rests for a second, so that the player can gain some distance.
    void Rest(GameEntity& entity);
    void Fall(GameEntity& entity);
    void Mumble();
    /// Growls again and again while the enemy comes up behind the player.
    void Approach(const GameEntity& entity);
    /// Sets whether the zombie can be touched, shot and pushed.
    void SetSolid(bool solid);
    void ShowNear(bool near);

    Ref<CapsuleCollider> collider;
    Ref<SurfaceReceiver> surfaceReceiver;
    Ref<AudioSource> audioSource;
    Ref<Transform> bodyCenter; // where blows start
    Ref<Transform> lookPoint;

    Needed<ISoundFxHelper> sounds_{this};
    Needed<IZombieSoundBase> voices_{this};
    Needed<IFootstepSoundBase> footsteps_{this};
    Needed<IRandomProvider> random_{this};
    Needed<GameContext> game_{this};
    Needed<IBodyTime> time_{this};

    Ref<ZombieModelView> model_;
    Subscriptions subscriptions_;
    Subscription stagger_, rest_;
    Lying lying_;
    float steadyUntil_ = 0, lastWord_ = 0;
    bool hasTarget_ = false, isNear_ = false, staggers_ = false;
};
