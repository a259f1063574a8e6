// What the player fights with in the wave mode.
#pragma once

#include "items/container_service.h"

#include <span>

/// There is no bag, so what comes takes the place of what was there; and nothing is there to mend it with, so it never
/// breaks.
class WaveWeapons {
public:
    /// From now on he has these and nothing else.
    void Equip(std::span<const ItemVo> weapons);

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerService& containers_ = Need();
};
