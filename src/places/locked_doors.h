// What it takes to open a locked door.
#pragma once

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

class ILockedDoorBase {
public:
    virtual ~ILockedDoorBase() = default;
    /// Throws if the type has no row.
    virtual const LockedDoorVo& GetByDoorType(EDoorType doorType) const = 0;
    virtual bool HasSettings(EDoorType doorType) const = 0;
};
