// How much the player's containers hold.
#pragma once

#include "engine/interface.h"
#include "model/records/drop_containers.h"
#include "model/records/items.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct IContainerSettingsBase : Interface {
    virtual const ::ContainerSettings& ContainerSettings() const = 0;
};
class IInventorySettingsBase : public IContainerSettingsBase, public IPatcher {};

struct BackpackVo {
    EObjectType objectType{};
    int capacity = 0; // slots
    FIELDS(BackpackVo, (objectType, Key()), capacity)
};

struct IBackpackBase : Interface {
    /// Throws if the type is not a backpack.
    virtual const BackpackVo& Get(EObjectType type) const = 0;
};

struct IChestsBase : Interface {
    /// Throws if the type is not a chest.
    virtual const ContainerSettings& GetSettingsByType(EObjectType objectType) const = 0;
};
