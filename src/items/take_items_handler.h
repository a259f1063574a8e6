#pragma once

#include "engine/container/service.h"

class ContainerItemEntity;

struct ITakeItemsHandler : Interface {
    /// Returns how many slots the two parts need together once the inner items have been merged into the main ones.
    virtual int GetTotalItemsCount(const std::vector<ContainerItemEntity*>& itemSet,
                                   const std::vector<ContainerItemEntity*>& innerItemsSet) const = 0;
};

class TakeItemsHandler final : public Implements<ITakeItemsHandler> {
public:
    int GetTotalItemsCount(const std::vector<ContainerItemEntity*>& itemSet,
                           const std::vector<ContainerItemEntity*>& innerItemsSet) const override;
};
