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
    ILinkable* Spawn(GameEntity& entity) override;

private:
    Container& container_ = Need();
    IItemRepository& items_ = Need();
    IAiRepository& enemies_ = Need();
    IPrefabPoolService& prefabPools_ = Need();
    IObjectBase& objects_ = Need();
    IPrefabsBase& prefabs_ = Need();
};
