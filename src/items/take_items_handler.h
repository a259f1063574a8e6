#pragma once

#include "engine/container/service.h"

class ContainerItemEntity;

class ITakeItemsHandler {
public:
    virtual ~ITakeItemsHandler() = default;
    /// How many slots both need together once the inner items were poured into the main ones.
    virtual int GetTotalItemsCount(const std::vector<ContainerItemEntity*>& itemSet,
                                   const std::vector<ContainerItemEntity*>& innerItemsSet) const = 0;
};

class TakeItemsHandler final : public Implements<ITakeItemsHandler> {
public:
    int GetTotalItemsCount(const std::vector<ContainerItemEntity*>& itemSet,
                           const std::vector<ContainerItemEntity*>& innerItemsSet) const override;
};
