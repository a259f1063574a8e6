// The chests of the train.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "model/uid.h"

class ChestView;
class ContainerContext;
class GameContext;
class GameEntity;
struct IChestsBase;
struct ILinkedEntityRepository;

struct IGameChestInitService : Interface {
    /// Skips views that are linked already.
    virtual void InitChests(const std::vector<Ref<ChestView>>& views, Uid ownerUid) = 0;
};

class GameChestInitService final : public Implements<IGameChestInitService> {
public:
    void InitChests(const std::vector<Ref<ChestView>>& views, Uid ownerUid) override;

private:
    GameContext& game_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
};

struct IChestContainerInitService : Interface {
    /// If there is a saved container with the chest's owner and index, the chest takes over its `Uid` and contents.
    virtual void CreateOrInit(GameEntity& gameChest) = 0;
};

class ChestContainerInitService final : public Implements<IChestContainerInitService> {
public:
    void CreateOrInit(GameEntity& gameChest) override;

private:
    ContainerContext& container_ = Need();
    IChestsBase& chests_ = Need();
};
