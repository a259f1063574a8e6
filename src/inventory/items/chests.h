// The chests of the train.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "model/uid.h"

class ChestView;
class GameEntity;

class IGameChestInitService {
public:
    virtual ~IGameChestInitService() = default;
    /// Views that are linked already are passed over.
    virtual void InitChests(const std::vector<Ref<ChestView>>& views, Uid ownerUid) = 0;
};

class IChestContainerInitService {
public:
    virtual ~IChestContainerInitService() = default;
    /// A saved container of the same owner and index comes back with its contents, and the chest takes over its `Uid`.
    virtual void CreateOrInit(GameEntity& gameChest) = 0;
};
