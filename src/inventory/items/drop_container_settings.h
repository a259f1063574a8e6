// What lies in the containers of a location, and what it takes to get at it.
#pragma once

#include "inventory/items/drop_containers.h"
#include "persistence/tables/rows.h"

/// One of the things that a slot can hold; `None` leaves it empty.
struct ResourceInDropContainer {
    EObjectType objectType{};
    float chanceToFind = 0; // as a weight among the others
    int minCount = 0, maxCount = 0;
    FIELDS(ResourceInDropContainer, objectType, chanceToFind, minCount, maxCount)
};

struct ADropContainerVo {
    EContainerID containerId = EContainerID::None;
    std::string name;
    float inspectionTimeS = 0;
    int capacity = 0; // slots, each of which is drawn by itself
    std::vector<ResourceInDropContainer> resources;
    FIELDS(ADropContainerVo, (containerId, Key()), name, inspectionTimeS, capacity, resources)
};

struct SimpleDropContainerVo : ADropContainerVo {
    DERIVED_FIELDS(SimpleDropContainerVo, ADropContainerVo)
};

struct LockedDropContainerVo : ADropContainerVo {
    int unlockCoinsPrice = 0, unlockKeysAmount = 0;
    DERIVED_FIELDS(LockedDropContainerVo, ADropContainerVo, unlockCoinsPrice, unlockKeysAmount)
};

/// Has an open part and a locked inner one.
struct ComplexDropContainerVo : ADropContainerVo {
    std::vector<ResourceInDropContainer> lockedResources;
    int unlockCoinsPrice = 0, lockedCapacity = 0;
    DERIVED_FIELDS(ComplexDropContainerVo, ADropContainerVo, lockedResources, unlockCoinsPrice, lockedCapacity)
};
