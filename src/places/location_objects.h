// Simple objects of a location: ladders, water, the ground, building grids.
#pragma once

#include "engine/physics/collider.h"
#include "model/records/spawn_point_vo.h"
#include "world/interactable_view.h"

/// Players inside its box can climb.
class LadderView final : public InteractableView {
public:
    DERIVED_FIELDS(LadderView, InteractableView, (bounds_, Near()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<BoxCollider> bounds_;
};

/// A lake or another stretch of water. `bounds` is relative to the position of this object.
class WaterView final : public ObjectView {
public:
    /// The player counts as being in the water from this depth.
    static constexpr float HEIGHT_OFFSET = 0.85f;
    Bounds bounds;
    DERIVED_FIELDS(WaterView, ObjectView, bounds)

protected:
    void OnLink(GameEntity& entity) override;
};

class MapGroundView final : public ObjectView {};

/// An object with a building grid.
class ConstructionContainerView final : public ObjectView {
public:
    Bounds bounds;
    DERIVED_FIELDS(ConstructionContainerView, ObjectView, bounds)

protected:
    void OnLink(GameEntity& entity) override;
};

/// Scenery with points for objects of certain types.
class EnvironmentCompositeView final : public ObjectView {
public:
    DERIVED_FIELDS(EnvironmentCompositeView, ObjectView, (spawnPoints_, Near()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    std::vector<Ref<ObjectPoint>> spawnPoints_;
};
