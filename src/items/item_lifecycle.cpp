// How stacks come back from a save, and what goes together with what.
#include "engine/log/log.h"
#include "items/container_item_factory.h"
#include "items/object_settings.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/restorable.h"
#include "model/systems/command_system.h"
#include "model/systems/destroy_together.h"

namespace {

/// Saves hold what became of a stack; the rest follows from its kind.
class InitializeLoadedItemSystem final : public IInitializeSystem {
public:
    InitializeLoadedItemSystem(ContainerItemContext& containerItem, CraftStationContext& craftStation,
                               RestorableContext& restorable, IContainerItemFactory& items,
                               IObjectsSettingBase& objects)
        : loaded_(containerItem.GetGroup(ContainerItemMatcher::AllOf(ContainerItemMatcher::ObjectType(),
                                                                     ContainerItemMatcher::InContainer(),
                                                                     ContainerItemMatcher::Loaded())
                                             .NoneOf(ContainerItemMatcher::Destroyed()))),
          craftStation_(craftStation), restorable_(restorable), items_(items), objects_(objects) {}

    void Initialize() override {
        for (ContainerItemEntity* item : loaded_.GetEntities()) {
            Uid holder = item->inContainer().Uid;
            if (craftStation_.GetEntityWithUid(holder) || restorable_.GetEntityWithUid(holder))
                continue; // slots, which are set up with them
            try {
                items_.InitializeEntity(*item, objects_.GetObject(item->objectType().Value));
            } catch (const std::exception& fault) { // of one kind; the others are still good
                Log::Exception(fault);
            }
        }
    }

private:
    Group<ContainerItemEntity> loaded_;
    CraftStationContext& craftStation_;
    RestorableContext& restorable_;
    IContainerItemFactory& items_;
    IObjectsSettingBase& objects_;
};

// --- loot containers that were emptied ---

template <auto* Command>
class ADestroyEmptyDropContainersSystem : public ACommandSystem<Command> {
protected:
    ADestroyEmptyDropContainersSystem(ContainerActionContext& containerAction, ContainerContext& container,
                                      ContainerItemContext& containerItem, GameContext& game, bool onlyOfEnemies)
        : ACommandSystem<Command>(containerAction),
          dropContainers_(container.GetGroup(ContainerMatcher::DropContainer())), containerItem_(containerItem),
          game_(game), onlyOfEnemies_(onlyOfEnemies) {}

    void CarryOut(ContainerActionEntity&) final {
        for (ContainerEntity* container : dropContainers_.GetEntities()) {
            if (containerItem_.GetEntitiesWithInContainer(container->uid().Value).Count() > 0) continue;
            GameEntity* enemy = container->hasOwner() ? game_.GetEntityWithUid(container->owner().Uid) : nullptr;
            bool isOfEnemy = enemy && enemy->hasEnemyType();
            if (onlyOfEnemies_ && !isOfEnemy) continue;
            if (isOfEnemy) enemy->isInteracting(false);
            container->isDestroyed(true);
        }
    }

private:
    Group<ContainerEntity> dropContainers_;
    ContainerItemContext& containerItem_;
    GameContext& game_;
    bool onlyOfEnemies_;
};

class DestroyAllEmptyDropContainersSystem final
    : public ADestroyEmptyDropContainersSystem<ContainerActionMatcher::DestroyAllEmptyDropContainers> {
public:
    DestroyAllEmptyDropContainersSystem(ContainerActionContext& containerAction, ContainerContext& container,
                                        ContainerItemContext& containerItem, GameContext& game)
        : ADestroyEmptyDropContainersSystem(containerAction, container, containerItem, game, false) {}
};

class DestroyAllEnemyEmptyDropContainersSystem final
    : public ADestroyEmptyDropContainersSystem<ContainerActionMatcher::DestroyAllEnemyEmptyDropContainer> {
public:
    DestroyAllEnemyEmptyDropContainersSystem(ContainerActionContext& containerAction, ContainerContext& container,
                                             ContainerItemContext& containerItem, GameContext& game)
        : ADestroyEmptyDropContainersSystem(containerAction, container, containerItem, game, true) {}
};

// --- what goes with what: these run in the order in which they stand here ---

class DestroyCraftStationWithGameEntitySystem final
    : public ADestroyEntityWithMainEntitySystem<CraftStationContext, GameContext> {
public:
    DestroyCraftStationWithGameEntitySystem(CraftStationContext& craftStation, GameContext& game)
        : ADestroyEntityWithMainEntitySystem(craftStation, game) {}

protected:
    bool Filter(const GameEntity& main) const override { return main.hasStation(); }
};

class DestroyContainerWithGameEntitySystem final
    : public ADestroyEntityWithMainEntitySystem<ContainerContext, GameContext> {
public:
    DestroyContainerWithGameEntitySystem(ContainerContext& container, GameContext& game)
        : ADestroyEntityWithMainEntitySystem(container, game) {}
};

class DestroyRestorableWithGameEntitySystem final
    : public ADestroyEntityWithMainEntitySystem<RestorableContext, GameContext> {
public:
    DestroyRestorableWithGameEntitySystem(RestorableContext& restorable, GameContext& game)
        : ADestroyEntityWithMainEntitySystem(restorable, game) {}

protected:
    bool Filter(const GameEntity& main) const override { return main.hasStation(); }
};

class DestroyContainerWithOwnerSystem final : public AOwnerDestroyedSystem<ContainerContext> {
public:
    explicit DestroyContainerWithOwnerSystem(ContainerContext& container) : AOwnerDestroyedSystem(container) {}
};

/// Also what these items hold themselves: the modules of a weapon, the inside of a backpack.
class DestroyItemWithContainerSystem final : public ICleanupSystem {
public:
    DestroyItemWithContainerSystem(ContainerItemContext& containerItem, ContainerContext& container,
                                   CraftStationContext& craftStation)
        : containerItem_(containerItem), container_(container),
          containers_(container.GetGroup(ContainerMatcher::Destroyed())),
          stations_(craftStation.GetGroup(CraftStationMatcher::Destroyed())) {}

    void Cleanup() override {
        RemoveItemsInContainer(containers_);
        RemoveItemsInContainer(stations_);
    }

private:
    void RemoveItemsInContainer(const auto& destroyed) {
        for (auto* entity : destroyed.GetEntities())
            if (entity->hasUid()) RemoveItemsIn(entity->uid().Value);
    }
    void RemoveItemsIn(Uid holder) {
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(holder).GetEntities()) {
            if (item->isDestroyed()) continue;
            item->isDestroyed(true);
            if (!item->hasUid()) continue;
            if (ContainerEntity* own = container_.GetEntityWithUid(item->uid().Value)) own->isDestroyed(true);
            RemoveItemsIn(item->uid().Value);
        }
    }

    ContainerItemContext& containerItem_;
    ContainerContext& container_;
    Group<ContainerEntity> containers_;
    Group<CraftStationEntity> stations_;
};

/// Who carries a lot is heard from afar.
class PlayerOverloadedSystem final : public AReactiveSystemWithPool<ContainerItemEntity> {
public:
    PlayerOverloadedSystem(ContainerItemContext& containerItem, ContainerContext& container, GameContext& game)
        : AReactiveSystemWithPool(containerItem), containerItem_(containerItem), container_(container), game_(game) {}

protected:
    Trigger GetTrigger() const override { return ContainerItemMatcher::InContainer().AddedOrRemoved(); }
    bool Filter(const ContainerItemEntity&) const override { return true; } // also what was used up
    void Execute(std::span<ContainerItemEntity* const>) override {
        const ContainerEntity* inventory = container_.inventoryEntity();
        GameEntity* player = game_.playerEntity();
        if (!inventory || !player) return;
        int stacks = containerItem_.GetEntitiesWithInContainer(inventory->uid().Value).Count();
        player->isOverloaded(stacks > inventory->capacity().Value / 2);
    }

private:
    ContainerItemContext& containerItem_;
    ContainerContext& container_;
    GameContext& game_;
};

} // namespace

REGISTER_GAME_SYSTEM(InitializeLoadedItemSystem)
REGISTER_GAME_SYSTEM(DestroyAllEmptyDropContainersSystem)
REGISTER_GAME_SYSTEM(DestroyAllEnemyEmptyDropContainersSystem)
REGISTER_GAME_SYSTEM(DestroyCraftStationWithGameEntitySystem)
REGISTER_GAME_SYSTEM(DestroyContainerWithGameEntitySystem)
REGISTER_GAME_SYSTEM(DestroyRestorableWithGameEntitySystem)
REGISTER_GAME_SYSTEM(DestroyContainerWithOwnerSystem)
REGISTER_GAME_SYSTEM(DestroyItemWithContainerSystem)
REGISTER_GAME_SYSTEM(PlayerOverloadedSystem)
