// Views of what the player can look at and use.
#pragma once

#include "engine/physics/collider.h"
#include "engine/render/model.h"
#include "model/records/keys.h"
#include "world/linkable_view.h"
#include "world/object_highlight_service.h"

class IFxRepository;

/// Blinks while the player is near.
class BlinksWhenNear : public INearbyPlayerListener,
                       public INearbyPlayerRemovedListener,
                       public IInteractingRemovedListener {
public:
    void OnNearbyPlayer(GameEntity& entity) override;
    void OnNearbyPlayerRemoved(GameEntity& entity) override;
    void OnInteractingRemoved(GameEntity& entity) override;

protected:
    ~BlinksWhenNear() { EndBlinking(); }
    void Blink(std::shared_ptr<IObjectHighlightHandler> handler) { handler_ = std::move(handler); }
    void EndBlinking();

private:
    std::shared_ptr<IObjectHighlightHandler> handler_;
};

/// Shows where it is hit, and can be hidden. What is hidden and of no use any more is not in the way either.
class InteractableView : public ObjectView,
                         public BlinksWhenNear,
                         public IInteractedListener,
                         public IInvisibleListener,
                         public IInvisibleRemovedListener {
public:
    FxType hitEffect = FxType::None;
    DERIVED_FIELDS(InteractableView, ObjectView, hitEffect, (renderers_, Near()), (colliders_, Near()))

    void OnInteracted(GameEntity& entity) override { ShowFxHit(entity); }
    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    /// Keeps its place below the parent, whichever that is.
    void OnParentTransform(GameEntity& entity, const Ref<Transform>& value) override;

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;
    /// At the last place where it was touched.
    void ShowFxHit(const GameEntity& entity);
    void ShowRenderers(bool show);
    void SetColliders(bool enable);

private:
    std::vector<Ref<Model>> renderers_;
    std::vector<Ref<Collider>> colliders_;
    bool isSolid_ = true; // as its template made it
    Needed<IFxRepository> effects_{this};
    Needed<IObjectHighlightService> highlights_{this};
};

/// The view of a thing that has its own name, and its own word for what the player does with it.
class IUsedInItsOwnWay {
public:
    virtual ~IUsedInItsOwnWay() = default;
    virtual std::string Name() const = 0;
    virtual std::string Deed() const = 0;
};

/// The view of a thing that is of use from one side only. From the others nothing is offered.
class IUsedFromOneSide {
public:
    virtual ~IUsedFromOneSide() = default;
    virtual bool IsTurnedTo(const Vector3& eyes) const = 0;
};

/// A place where the scene wants an object of that kind.
class ObjectPoint final : public Component {
public:
    EObjectType ObjectType() const { return objectType_; }
    /// Below its parent; the rotation is that in the world.
    Vector3 Position() const { return GetTransform().LocalPosition(); }
    Quaternion Rotation() const { return GetTransform().Rotation(); }
    DERIVED_FIELDS(ObjectPoint, Component, (objectType_, Required()))

private:
    EObjectType objectType_{};
};
