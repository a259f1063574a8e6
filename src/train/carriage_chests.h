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
    /// If a container of the same owner and index was saved, it keeps its contents and the chest takes over its `Uid`.
    virtual void CreateOrInit(GameEntity& gameChest) = 0;
};

class ChestContainerInitService final : public Implements<IChestContainerInitService> {
public:
    void CreateOrInit(GameEntity& gameChest) override;

private:
    ContainerContext& container_ = Need();
    IChestsBase& chests_ = Need();
};
