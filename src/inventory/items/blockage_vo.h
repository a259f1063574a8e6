#pragma once

#include "persistence/tables/items.h"

ENUM(EBlockageType, BrokenCar, FallenTree, FuelTank)

/// A blockage on the way, and what it takes to clear it.
struct BlockageVo {
    EBlockageType type{};
    std::string name, description;
    std::vector<ItemVo> requiredItems;

    FIELDS(BlockageVo, type, name, description, requiredItems)
};
