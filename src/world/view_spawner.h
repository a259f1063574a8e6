// Gives an entity the view that its kind or its template name asks for.
#pragma once

#include "engine/container/service.h"
#include "world/spawn_service.h"

class Container;
class GameEntity;
class IAiRepository;
class IItemRepository;
class ILinkable;
class IObjectBase;
class IPrefabPoolService;
class IPrefabsBase;

/// From a pool if there is one.
class SpawnService final : public Implements<ISpawnService<GameEntity, ILinkable>> {
public:
    SpawnService(Container& container, IItemRepository& items, IAiRepository& enemies, IPrefabPoolService& prefabPools,
                 IObjectBase& objects, IPrefabsBase& prefabs)
        : container_(container), items_(items), enemies_(enemies), prefabPools_(prefabPools), objects_(objects),
          prefabs_(prefabs) {}
    ILinkable* Spawn(GameEntity& entity) override;

private:
    Container& container_;
    IItemRepository& items_;
    IAiRepository& enemies_;
    IPrefabPoolService& prefabPools_;
    IObjectBase& objects_;
    IPrefabsBase& prefabs_;
};
