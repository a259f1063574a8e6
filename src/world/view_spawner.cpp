// Gives an entity the view for its type or template name.
#include "engine/container/container.h"
#include "engine/container/named_services.h"
#include "engine/container/service.h"
#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "model/game.h"
#include "world/interactable_view.h"
#include "world/presentation.h"
#include "world/spawn_service.h"
#include "world/view_pools.h"

namespace {

/// Takes the view from a pool if there is one. A worn or built object may look different from one on the ground.
class SpawnService final : public Implements<ISpawnService<GameEntity, ILinkable>> {
public:
    // Returns a view or throws; the result is never null.
    ILinkable* Spawn(GameEntity& entity) override;

private:
    Container& container_ = Need();
    IItemRepository& items_ = Need();
    IAiRepository& enemies_ = Need();
    IPrefabPoolService& prefabPools_ = Need();
    IObjectBase& objects_ = Need();
    ILootReplacementBase& replacements_ = Need();
    IPrefabsBase& prefabs_ = Need();
};
REGISTER_MATCH_SERVICE(SpawnService)

} // namespace

// Tries the sources in a fixed order: the item pool, the enemy pool, the pool of the named
// template, and last a new instance. An object type takes precedence over a template name, which
// is only looked at when there is no object type.
ILinkable* SpawnService::Spawn(GameEntity& entity) {
    Vector3 position = entity.hasPosition() ? entity.position() : Vector3();
    // Pooled views come from elsewhere in the world, so position and rotation are both set; an
    // entity without them gets the origin and no rotation.
    auto placed = [&](ObjectView& view) {
        view.GetTransform().Place(position, entity.hasRotation() ? entity.rotation() : Quaternion());
        return &view;
    };
    // Equipped objects, and placed ones whose type has a replacement, skip the item pool and are
    // normally instantiated from the object's template.
    bool isInUse = entity.isEquipped() || (entity.hasPlace() && replacements_.Contains(entity.objectType()));
    if (entity.hasObjectType() && !isInUse && items_.HasItem(entity.objectType()))
        return placed(items_.GetItem(entity.objectType()));
    // An enemy type without a pool is no error yet: the entity can still get its view from an
    // object type or a template name.
    if (entity.hasEnemyType() && enemies_.HasItem(entity.enemyType()))
        return placed(enemies_.GetItem(entity.enemyType()));

    if (!entity.hasObjectType()) {
        if (!entity.hasPrefab())
            throw std::logic_error(Format("[SpawnService] Can't instantiate entity with uid: {0}", entity));
        // Null only means that this template has no pool, so the code goes on to create an
        // instance.
        if (ILinkable* pooled = prefabPools_.Spawn(entity.prefab(), position, {})) return pooled;
    }
    const Template& prefab = entity.hasObjectType() ? objects_.Get(entity.objectType()) : prefabs_.Get(entity.prefab());
    SceneObject& object = container_.InstantiateTemplate(prefab.name, {.position = position, .rotation = Quaternion()});
    // The template must carry a linkable view on the instantiated object, otherwise the entity
    // cannot be shown.
    if (auto view = object.Get<ILinkable>()) return view;
    throw std::logic_error(Format("[SpawnService] The template \"{0}\" has no view for {1}", prefab.name, entity));
}
