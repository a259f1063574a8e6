#pragma once

#include "inventory/items/blockage_vo.h"
#include "inventory/items/drop_container_settings.h"

/// What the tutorial puts in the player's way.
class ITutorialBase {
public:
    virtual ~ITutorialBase() = default;
    virtual const SimpleDropContainerVo& EmptyPileOfGarbage() const = 0;
    virtual const ::BlockageVo& BlockageVo() const = 0;
    virtual EObjectType RestorableStation() const = 0;
    virtual EStationType UpgradableStation() const = 0;
};
