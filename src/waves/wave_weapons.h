// The player's weapons in the wave mode.
#pragma once

#include "items/container_service.h"

#include <span>

/// There is no inventory, so new weapons replace the old ones. Nothing can repair them, so they never break.
class WaveWeapons {
public:
    /// Gives the player these weapons, and takes away all others.
    void Equip(std::span<const ItemVo> weapons);

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerService& containers_ = Need();
};
