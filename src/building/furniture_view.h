// The views of things on a building grid.
#pragma once

#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "model/records/constructions_map.h"
#include "world/door_leaf.h"
#include "world/interactable_view.h"

class ActionContext;
class GameContext;
class IConstructionDestroyEffectViewPool;
struct IConstructionsBase;
struct ISoundFxHelper;

/// The trigger of a preview, which finds the objects in the way. It is off until `Initialize`.
class BuildingTriggerView final : public Component, public ITriggerListener {
public:
    /// Starts to record the objects that overlap it.
    void Initialize();
    void Dispose();
    /// Returns something that is in the way, or null. Railings, zones and other triggers are never in the way. If
    /// `isUnderFeet` is set, neither are the player, furniture and loot.
    const Collider* InTheWay() const;
    /// Whether the player is in the way. This is reported before other obstacles, because the player can step aside at
    /// once.
    bool HasPlayer() const;
    bool IsOnRails() const;

    Ref<Collider> buildingTrigger;
    bool isUnderFeet = false; // can be placed below the player, furniture and loot
    DERIVED_FIELDS(BuildingTriggerView, Component, (buildingTrigger, Near()), isUnderFeet)

    void OnTriggerEnter(Collider& other) override { inside_.insert(&other); }
    void OnTriggerExit(Collider& other) override { inside_.erase(&other); }

private:
    std::set<const Collider*> inside_;
    Subscription listening_;
};

/// A construction in its cell. Trembles when it is hit, and collapses when it has lost its support.
class FurnitureView : public ObjectView,
                      public IPlaceListener,
                      public IHiddenListener,
                      public IHiddenRemovedListener,
                      public IGameEditingPlacementListener,
                      public IGameEditingPlacementRemovedListener,
                      public IInteractedListener,
                      public IGameDestroyedListener {
public:
    Model* Renderer() const { return renderer_.Get(); }

    DERIVED_FIELDS(FurnitureView, ObjectView, (renderer_, Near()), (objCollider_, Near()), pivot_)

    void OnPlace(GameEntity& entity, const ConstructionPlace& place) override;
    void OnRotation(GameEntity& entity, Quaternion value) override;
    void OnParentTransform(GameEntity& entity, const Ref<Transform>& value) override;
    void OnHidden(GameEntity& entity) override;
    void OnHiddenRemoved(GameEntity& entity) override;
    void OnEditingPlacement(GameEntity& entity) override;
    void OnEditingPlacementRemoved(GameEntity& entity) override;
    void OnInteracted(GameEntity& entity) override;
    void OnDestroyed(GameEntity& entity) override;

protected:
    using ObjectView::OnDestroyed;
    void OnLink(GameEntity& entity) override;

private:
    void Show(bool show);
    void IsMoved(GameEntity& entity);
    /// Updates the paths of enemies.
    void Rebake();

    Ref<Model> renderer_;
    Ref<Collider> objCollider_;
    Ref<Transform> pivot_; // where the health is shown; by default the view's own position
    Needed<IConstructionsBase> constructions_{this};
    Needed<IConstructionDestroyEffectViewPool> destroyEffects_{this};
    Needed<ActionContext> action_{this};
};

class DoorwayView final : public FurnitureView,
                          public IDoorway,
                          public IFrameHook,
                          public IOpenedListener,
                          public IOpenedRemovedListener {
public:
    DERIVED_FIELDS(DoorwayView, FurnitureView, leaf_, (audioSource_, Near()))

    void Frame() override;
    const DoorLeaf& Leaf() const override { return door_; }
    void OnOpened(GameEntity&) override { door_.Open(); }
    void OnOpenedRemoved(GameEntity&) override { door_.Close(); }

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<Transform> leaf_; // the part of the door that turns
    Ref<AudioSource> audioSource_;
    DoorLeaf door_{this};
};

class ChestView final : public FurnitureView {
public:
    int index = 0; // its index among the chests of its owner
    EObjectType objectType{};
    DERIVED_FIELDS(ChestView, FurnitureView, index, objectType)
};

/// Attracts enemies while it makes a noise: a radio, a television, a car. Blinks while the player is near.
class NoiseSourceView final : public FurnitureView,
                              public BlinksWhenNear,
                              public IUsedInItsOwnWay,
                              public IEmitsNoiseListener,
                              public IEmitsNoiseRemovedListener {
public:
    ENoiseType noiseType{};
    std::string wheel; // the name of a wheel that the player turns; empty for a device
    DERIVED_FIELDS(NoiseSourceView, FurnitureView, (noiseType, Required()), wheel, (audioSource_, Near()), lit_)

    std::string Name() const override;
    std::string Deed() const override;
    void OnInteracted(GameEntity&) override {} // does not tremble, as using it is not a blow
    void OnEmitsNoise(GameEntity& entity) override;
    void OnEmitsNoiseRemoved(GameEntity& entity) override;

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;

private:
    Ref<AudioSource> audioSource_;
    Ref<SceneObject> lit_; // shown while it is on: a screen, a lamp
    Needed<IObjectHighlightService> highlights_{this};
    Needed<ISoundFxHelper> sound_{this};
};
