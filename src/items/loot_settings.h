// What the containers of a location hold, and what it takes to open them.
#pragma once

#include "engine/interface.h"
#include "model/records/container_id.h"
#include "model/tables/rows.h"

/// One of the things that a slot can hold. `None` leaves the slot empty.
struct ResourceInDropContainer {
    EObjectType objectType{};
    float chanceToFind = 0; // relative to the other resources
    int minCount = 0, maxCount = 0;

    float Weight() const { return chanceToFind; }
    FIELDS(ResourceInDropContainer, objectType, chanceToFind, minCount, maxCount)
};

struct ADropContainerVo {
    EContainerID containerId = EContainerID::None;
    std::string name;
    float inspectionTimeS = 0;
    int capacity = 0; // slots, with one random choice for each
    std::vector<ResourceInDropContainer> resources;
    FIELDS(ADropContainerVo, (containerId, Key()), name, inspectionTimeS, capacity, resources)
};

struct SimpleDropContainerVo : ADropContainerVo {};

struct LockedDropContainerVo : ADropContainerVo {
    int unlockCoinsPrice = 0, unlockKeysAmount = 0;
    DERIVED_FIELDS(LockedDropContainerVo, ADropContainerVo, unlockCoinsPrice, unlockKeysAmount)
};

/// A container with an open part and a locked part.
struct ComplexDropContainerVo : ADropContainerVo {
    std::vector<ResourceInDropContainer> lockedResources;
    int unlockCoinsPrice = 0, lockedCapacity = 0;
    DERIVED_FIELDS(ComplexDropContainerVo, ADropContainerVo, lockedResources, unlockCoinsPrice, lockedCapacity)
};

template <class T>
struct IDropContainersBase : Interface {
    virtual const std::vector<T>& DropContainers() const = 0;
    virtual const T* TryGetByID(EContainerID id) const = 0;
};
class ISimpleDropContainersBase : public IDropContainersBase<SimpleDropContainerVo> {};
class ILockedDropContainersBase : public IDropContainersBase<LockedDropContainerVo> {};
class IComplexDropContainersBase : public IDropContainersBase<ComplexDropContainerVo> {};

/// The number of slots in the containers themselves, however many are filled.
struct IGlobalContainerSettingsBase : Interface {
    virtual int ContainerCapacity() const = 0;
    virtual int InnerContainerCapacity() const = 0;
};

/// How many pieces of furniture in a house contain something, and how often they contain the main type of loot.
struct HouseContainerSettings {
    EContainerID mainContainerID = EContainerID::None;
    int minContainersCount = 0, maxContainersCount = 0;
    float chanceOfMainContainerID = 0; // percent
    FIELDS(HouseContainerSettings, (mainContainerID, Key()), minContainersCount, maxContainersCount,
           chanceOfMainContainerID)
};

struct IHouseSettingsBase : Interface {
    virtual const std::vector<HouseContainerSettings>& AllSettings() const = 0;
    /// Logs an error and returns null if there is none.
    virtual const HouseContainerSettings* GetSettingsNullable(EContainerID containerID) const = 0;
};
