// Views in the world: a scene object that shows one entity, follows it, and goes with it.
#pragma once

#include "engine/ecs/entity.h"
#include "model/events/game.h"
#include "world/linkable.h"

class GameEntity;

/// The link itself. While it lasts the view hears of every change of its entity that it has a listener interface for:
///
///     class SunView final : public ObjectView, public IRadiusListener {
///         void OnLink(GameEntity& entity) override;              // the state that it finds, after the base class
///         void OnRadius(GameEntity&, float value) override;      // what changes later
///
/// A link ends when the entity is destroyed or loses its `Link`, which takes the scene object away too, or when the
/// scene object is destroyed, which the entity survives. The entity then knows nothing of the scene any more; where
/// it was, it still knows.
class LinkableView : public Component, public ILinkable, public IGameLinkRemovedListener {
public:
    /// Lets go of the entity that it showed before.
    void Link(Entity& entity, AContext& context) final;
    /// Lets go of it; both live on.
    void Unlink();
    /// Null while it shows none.
    GameEntity* LinkedEntity() const;
    /// A pool takes it back instead of letting its scene object go.
    void SetDespawn(std::function<void()> despawn) { despawn_ = std::move(despawn); }

    Transform* LinkTransform() const override { return IsDestroyed() ? nullptr : &GetTransform(); }
    int64_t Hash() const override { return GetTransform().InstanceId(); }
    const std::vector<Ref<CachedComponent>>& CachedComponents() const override { return cachedComponents_; }

    DERIVED_FIELDS(LinkableView, Component, (cachedComponents_, Near()))

protected:
    virtual void OnLink(GameEntity& /*entity*/) {}
    /// Whatever ended the link. The entity may be destroyed already, and empty.
    virtual void OnUnlink(GameEntity& /*entity*/) {}
    /// Its entity went, and it is not needed any more.
    virtual void DestroyObject();

    void OnLinkRemoved(GameEntity& entity) final;
    void OnDestroyed() override { Unlink(); }

private:
    std::vector<Ref<CachedComponent>> cachedComponents_;
    Held<Entity> entity_;
    Subscription listening_, destroyed_;
    std::function<void()> despawn_;
};

/// Stands where its entity is. When something else moves it, it says so to the entity without telling anybody.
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
    /// Stays where it is in the world.
    void OnParentTransform(GameEntity& entity, const Ref<Transform>& value) override;
    void OnParentTransformRemoved(GameEntity& entity) final;
    /// One step, whatever the time.
    void OnVelocity(GameEntity& entity, Vector3 value) override;

protected:
    /// A saved entity puts its view where it was. Its place below its parent counts more than that in the world.
    void OnLink(GameEntity& entity) override;
    void WritePosition(GameEntity& entity) const;
    void WriteLocalPosition(GameEntity& entity) const;
};

/// On a part of an object that can be hit, such as a collider of its own: names the view that it belongs to.
class ObjectHashBehaviour final : public Component, public IObjectHash {
public:
    int64_t Hash() const override { return root_->InstanceId(); }
    DERIVED_FIELDS(ObjectHashBehaviour, Component, (root_, Required()))

private:
    Ref<Transform> root_;
};
