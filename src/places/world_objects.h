// Loose objects in the world, and the locks of doors.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "items/game_object_factory.h"

class Container;
struct IEnvironmentSettings;
struct IObjectBase;
struct LootChanceVo;

/// Chooses random objects by their weights.
struct IObjectService : Interface {
    /// Returns `None` if there is nothing to choose from.
    virtual EObjectType GetLootByChance(const std::vector<LootChanceVo>& lootChances) = 0;
    virtual EObjectType GetLootByChance() = 0;
    // These return names of templates, empty if there is nothing to choose from.
    virtual std::string GetEnvironmentByChance() = 0;
    virtual std::string GetInterestPointByChance() = 0;
    /// Creates the loot with a random rotation. Null for `None`.
    virtual GameEntity* SpawnLoot(EObjectType lootType, const Vector3& spawnPosition) = 0;
    virtual std::optional<std::string> GetTutorialOasis() = 0;
};

/// Shows an item that was just picked up while it fades.
struct IObjectPreviewService : Interface {
    virtual void Show(EObjectType type, const Vector3& position, const Quaternion& rotation) = 0;
};

class ObjectPreviewService final : public Implements<IObjectPreviewService> {
public:
    void Show(EObjectType type, const Vector3& position, const Quaternion& rotation) override;

private:
    Container& container_ = Need();
    IEnvironmentSettings& settings_ = Need();
    IObjectBase& objects_ = Need();
};

struct DoorLockObjectsVo {
    EObjectType ObjectType{};
    int Amount = 0;
};

/// What the player needs to open a locked door.
struct IDoorLockModel : Interface {
    virtual const std::vector<DoorLockObjectsVo>& LockObjects() const = 0;
};

class DoorLockModel final : public IDoorLockModel {
public:
    explicit DoorLockModel(std::vector<DoorLockObjectsVo> lockObjects) : lockObjects_(std::move(lockObjects)) {}
    const std::vector<DoorLockObjectsVo>& LockObjects() const override { return lockObjects_; }

private:
    std::vector<DoorLockObjectsVo> lockObjects_;
};
