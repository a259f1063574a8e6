// Loose things in the world, and what blocks the way.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "inventory/items/blockage_vo.h"

class BlockageView;
class GameEntity;
struct LootChanceVo;

/// Chooses by weight what lies about.
class IObjectService {
public:
    virtual ~IObjectService() = default;
    /// `None` if there is nothing to choose from.
    virtual EObjectType GetLootByChance(const std::vector<LootChanceVo>& lootChances) = 0;
    virtual EObjectType GetLootByChance() = 0;
    // Names of templates; empty if there is nothing to choose from.
    virtual std::string GetEnvironmentByChance() = 0;
    virtual std::string GetInterestPointByChance() = 0;
    /// Turned at random. Null for `None`.
    virtual GameEntity* SpawnLoot(EObjectType lootType, const Vector3& spawnPosition) = 0;
    /// None if there is no such location.
    virtual std::optional<std::string> GetTutorialOasis() = 0;
};

class IBlockageFactory {
public:
    virtual ~IBlockageFactory() = default;
    virtual GameEntity& Create(const BlockageVo& blockageVo, BlockageView& view) = 0;
    /// For one that came from a save.
    virtual void InitExisting(GameEntity& entity, const BlockageVo& blockageVo, BlockageView& view) = 0;
};

/// Shows a thing that was just taken, while it fades.
class IObjectPreviewService {
public:
    virtual ~IObjectPreviewService() = default;
    virtual void Show(EObjectType type, const Vector3& position, const Quaternion& rotation) = 0;
};

struct DoorLockObjectsVo {
    EObjectType ObjectType{};
    int Amount = 0;
};

/// What the lock of a door asks for.
class IDoorLockModel {
public:
    virtual ~IDoorLockModel() = default;
    virtual const std::vector<DoorLockObjectsVo>& LockObjects() const = 0;
};
