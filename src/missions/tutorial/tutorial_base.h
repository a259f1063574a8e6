#pragma once

#include "items/loot_settings.h"
#include "model/records/blockage_vo.h"

/// What the tutorial puts in the player's way.
class ITutorialBase {
public:
    virtual ~ITutorialBase() = default;
    virtual const SimpleDropContainerVo& EmptyPileOfGarbage() const = 0;
    virtual const ::BlockageVo& BlockageVo() const = 0;
    virtual EObjectType RestorableStation() const = 0;
    virtual EStationType UpgradableStation() const = 0;
};
