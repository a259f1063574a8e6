// Views in the world: a scene object that shows one entity, follows it, and disappears with it.
#pragma once

#include "engine/ecs/entity.h"
#include "model/events/game.h"
#include "world/linkable.h"

class GameEntity;

/// Links a scene object to its entity. While linked, the view is called for every change for which it has a listener
/// interface:
///
///     class SunView final : public ObjectView, public IRadiusListener {
///         void OnLink(GameEntity& entity) override;              // calls the base class, then shows the current state
///         void OnRadius(GameEntity&, float value) override;      // shows a change
///
/// If the entity is destroyed or loses its `Link`, the scene object is destroyed too. If the scene object is destroyed,
/// the entity remains. It keeps its position, but loses all pointers into the scene.
class LinkableView : public Component, public ILinkable, public IGameLinkRemovedListener {
public:
    /// Ends the link to the previous entity first.
    void Link(Entity& entity, AContext& context) final;
    /// Ends the link. The view and the entity live on.
    void Unlink();
    /// Null while the view shows no entity.
    GameEntity* LinkedEntity() const;
    /// Lets a pool take the view back, instead of destroying its scene object.
    void SetDespawn(std::function<void()> despawn) { despawn_ = std::move(despawn); }

    Transform* LinkTransform() const override { return IsDestroyed() ? nullptr : &GetTransform(); }
    int64_t Hash() const override { return GetTransform().InstanceId(); }
    const std::vector<Ref<CachedComponent>>& CachedComponents() const override { return cachedComponents_; }

    DERIVED_FIELDS(LinkableView, Component, (cachedComponents_, Near()))

protected:
    virtual void OnLink(GameEntity& /*entity*/) {}
    /// Called whenever a link has ended. The entity may already be destroyed, without any components.
    virtual void OnUnlink(GameEntity& /*entity*/) {}
    /// Called when the entity is gone and the view is no longer needed.
    virtual void DestroyObject();

    void OnLinkRemoved(GameEntity& entity) final;
    void OnDestroyed() override { Unlink(); }

private:
    std::vector<Ref<CachedComponent>> cachedComponents_;
    Held<Entity> entity_;
    Subscription listening_, destroyed_;
    std::function<void()> despawn_;
};

/// Stays where its entity is. Views that move by themselves write their position to the entity with `WritePosition`,
/// which raises no events.
class ObjectView : public LinkableView,
                   public IGamePositionListener,
                   public ILocalPositionListener,
                   public IRotationListener,
                   public IParentTransformListener,
                   public IParentTransformRemovedListener,
                   public IVelocityListener {
public:
    void OnPosition(GameEntity& entity, Vector3 value) override;
    void OnLocalPosition(GameEntity& entity, Vector3 value) final;
    void OnRotation(GameEntity& entity, Quaternion value) override;
    /// Keeps the view's position in the world when the parent changes.
    void OnParentTransform(GameEntity& entity, const Ref<Transform>& value) override;
    void OnParentTransformRemoved(GameEntity& entity) final;
    /// Moves by the whole velocity, whatever the length of the frame.
    void OnVelocity(GameEntity& entity, Vector3 value) override;

protected:
    /// Moves the view to where its saved entity was. If the entity has both positions, the local one counts.
    void OnLink(GameEntity& entity) override;
    void WritePosition(GameEntity& entity) const;
    void WriteLocalPosition(GameEntity& entity) const;
};

/// Put this on a part of an object that can be hit, such as a separate collider. `root_` is the object with the view.
class ObjectHashBehaviour final : public Component, public IObjectHash {
public:
    int64_t Hash() const override { return root_->InstanceId(); }
    DERIVED_FIELDS(ObjectHashBehaviour, Component, (root_, Required()))

private:
    Ref<Transform> root_;
};
