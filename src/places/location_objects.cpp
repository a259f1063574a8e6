/*
 * Hands the data of scene objects to the game's entities: when a view is linked, its override runs
 * the base class's `OnLink` and then writes its bounds, water or spawn points into the entity.
 */
#include "places/location_objects.h"

#include "model/components/spawn_point_vo.h"
#include "model/game.h"

REGISTER_COMPONENT(LadderView)
REGISTER_COMPONENT(WaterView)
REGISTER_COMPONENT(MapGroundView)
REGISTER_COMPONENT(ConstructionContainerView)
REGISTER_COMPONENT(EnvironmentCompositeView)

void LadderView::OnLink(GameEntity& entity) {
    InteractableView::OnLink(entity);
    bounds_->IsTrigger(true);
    GetObject().Layer(Layers::ByName("Interactable"));
    entity.ReplaceBounds(bounds_->Bounds());
}

void WaterView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    // Works on a copy, so `bounds` stays relative. With the object at height 10 and a box reaching
    // 1 above it, the stored water ends at 10.15.
    Bounds water = bounds;
    water.center += GetTransform().Position() - Vector3{0, HEIGHT_OFFSET, 0};
    entity.ReplaceWater(water);
}

void ConstructionContainerView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    entity.ReplaceBounds(bounds);
}

void EnvironmentCompositeView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    std::vector<SpawnPointVo> points;
    for (auto& point : spawnPoints_)
        points.push_back({point->Position(), point->Rotation(), {{point->ObjectType(), 1}}});
    entity.ReplaceSpawnPoints(std::move(points));
}
