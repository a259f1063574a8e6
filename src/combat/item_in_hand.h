#pragma once

#include "combat/hands.h"
#include "engine/audio/sound_player.h"
#include "engine/render/particle_system.h"
#include "world/linkable_view.h"
#include "world/sound_settings.h"

class ActionContext;
class GameContext;
struct IBodyTime;

/// Carries out blows, shots and tool strokes, each at the right moment of the animation.
class ItemInHand final : public LinkableView,
                         public IInteractingListener,
                         public IGameDestroyedListener,
                         public IAimingRemovedListener,
                         public IMeleeAttackEventHandler,
                         public IThrowableAttackEventHandler,
                         public IUseToolEventHandler {
public:
    /// Where the hand holds the item.
    Transform* Pivot() const { return pivot.Get(); }
    /// Whether the player's hands are free to use the item. They are not in water, on a ladder and while lying down.
    bool CanBeUsed() const;
    /// Attaches the item to the parent, at the parent's origin.
    void SetParent(Transform& parent);

    void OnInteracting(GameEntity& entity) override;
    /// The item was put away. Its entity is destroyed at the end of the frame.
    void OnDestroyed(GameEntity& entity) override;
    void OnAimingRemoved(GameEntity&) override { wasAiming_ = false; }
    void OnMeleeAttackEvent() override { Strike(); }
    void OnThrowableAttackEvent() override { Strike(); }
    void OnUseToolEvent() override;

    DERIVED_FIELDS(ItemInHand, LinkableView, pivot, muzzleFlash, sound, clips)

protected:
    void OnCreated() override;
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;
    using LinkableView::OnDestroyed;

private:
    void Shoot();
    void Strike();
    void PlaySound();

    Ref<Transform> pivot;
    Ref<ParticleSystem> muzzleFlash;
    ESoundFxType sound{};
    std::vector<AudioClip> clips; // replace `sound`; played one after another
    size_t played_ = 0;

    Needed<ISoundBase> sounds_{this};
    Needed<IVzAudio> audio_{this};
    Needed<ActionContext> action_{this};
    Needed<GameContext> game_{this};
    Needed<IBodyTime> time_{this};
    bool wasAiming_ = false, wasDestroyed_ = false;
    Subscription pendingShot_;
};
