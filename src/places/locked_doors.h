// What it takes to open a locked door.
#pragma once

#include "engine/interface.h"
#include "model/records/items.h"
#include "model/records/player_attribute_vo.h"
#include "model/tables/rows.h"

struct LockedDoorVo {
    EDoorType doorType{};
    std::string name, description;
    std::vector<ItemVo> resources;
    std::vector<PlayerAttributeVo> attributesConsumption;
    FIELDS(LockedDoorVo, (doorType, Key()), name, description, resources, attributesConsumption)
};

struct ILockedDoorBase : Interface {
    /// Throws if the type has no row.
    virtual const LockedDoorVo& GetByDoorType(EDoorType doorType) const = 0;
    virtual bool HasSettings(EDoorType doorType) const = 0;
};
