#pragma once

#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/rows.h"

ENUM(EBlockageType, BrokenCar, FallenTree, FuelTank, RustedLock)

/// A blockage on the way, and the cost of clearing it.
struct BlockageVo {
    EBlockageType type{};
    std::string name, description;
    std::vector<ItemVo> requiredItems;

    FIELDS(BlockageVo, (type, Key()), name, description, requiredItems)
};

struct IBlockagesBase : Interface {
    /// Returns null and logs an error if there is no such blockage.
    virtual const BlockageVo* GetByType(EBlockageType type) const = 0;
};
