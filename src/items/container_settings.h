// How much the player's containers hold.
#pragma once

#include "model/records/drop_containers.h"
#include "model/records/items.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

class IContainerSettingsBase {
public:
    virtual ~IContainerSettingsBase() = default;
    virtual const ::ContainerSettings& ContainerSettings() const = 0;
};
class IInventorySettingsBase : public IContainerSettingsBase, public IPatcher {};

struct BackpackVo {
    EObjectType objectType{};
    int capacity = 0; // slots
    FIELDS(BackpackVo, (objectType, Key()), capacity)
};

class IBackpackBase {
public:
    virtual ~IBackpackBase() = default;
    /// Throws if the type is not a backpack.
    virtual const BackpackVo& Get(EObjectType type) const = 0;
};

class IChestsBase {
public:
    virtual ~IChestsBase() = default;
    /// Throws if the type is not a chest.
    virtual const ContainerSettings& GetSettingsByType(EObjectType objectType) const = 0;
};
