// Views of things that the player can look at and use.
#pragma once

#include "engine/interface.h"
#include "engine/physics/collider.h"
#include "engine/render/model.h"
#include "model/records/keys.h"
#include "world/linkable_view.h"
#include "world/object_highlight_service.h"

struct IFxRepository;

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

/// Shows an effect where it is hit, and can be hidden. If it is hidden and cannot be used, its colliders are off too.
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
    /// Keeps its local position, whatever the new parent is.
    void OnParentTransform(GameEntity& entity, const Ref<Transform>& value) override;

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;
    /// Shows the effect where the object was touched last.
    void ShowFxHit(const GameEntity& entity);
    void ShowRenderers(bool show);
    void SetColliders(bool enable);

private:
    std::vector<Ref<Model>> renderers_;
    std::vector<Ref<Collider>> colliders_;
    bool isSolid_ = true; // whether the colliders are on, as in the template
    Needed<IFxRepository> effects_{this};
    Needed<IObjectHighlightService> highlights_{this};
};

/// A view with its own name and its own verb for the use button, such as "Lever" and "Pull".
struct IUsedInItsOwnWay : Interface {
    virtual std::string Name() const = 0;
    virtual std::string Deed() const = 0;
};

/// The view of a thing that can be used from one side only. From the other sides the game offers no button.
struct IUsedFromOneSide : Interface {
    virtual bool IsTurnedTo(const Vector3& eyes) const = 0;
};

/// A point where the scene needs an object of type `objectType_`.
class ObjectPoint final : public Component {
public:
    EObjectType ObjectType() const { return objectType_; }
    /// The position is relative to the parent; the rotation is in world space.
    Vector3 Position() const { return GetTransform().LocalPosition(); }
    Quaternion Rotation() const { return GetTransform().Rotation(); }
    DERIVED_FIELDS(ObjectPoint, Component, (objectType_, Required()))

private:
    EObjectType objectType_{};
};
