// How stacks are restored from a save, and what is destroyed together.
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
#include "model/systems/location_initialize_system.h"
#include "world/game_extensions.h"

namespace {

/// Saves contain only what has changed in a stack; the rest follows from its type. Stacks are flagged as loaded until
/// `InitializeQualitySystem` has restored their weapons too.
struct InitializeLoadedItemSystem final : ILocationInitializeSystem {
    void Initialize() override {
        for (ContainerItemEntity* item : loaded_.GetEntities()) {
            Uid holder = item->inContainer().Uid;
            if (craftStation_.GetEntityWithUid(holder) || restorable_.GetEntityWithUid(holder))
                continue; // slots, which are set up with their station or broken object
            try {
                items_.InitializeEntity(*item, objects_.GetObject(item->objectType()));
            } catch (const std::exception& fault) { // goes on, as only one type of item is affected
                Log::Exception(fault);
            }
        }
    }

    ContainerItemContext& containerItem_ = Need();
    Group<ContainerItemEntity> loaded_ = containerItem_.GetGroup(
        ContainerItemMatcher::AllOf(ContainerItemMatcher::ObjectType(), ContainerItemMatcher::InContainer(),
                                    ContainerItemMatcher::Loaded())
            .NoneOf(ContainerItemMatcher::Destroyed()));
    CraftStationContext& craftStation_ = Need();
    RestorableContext& restorable_ = Need();
    IContainerItemFactory& items_ = Need();
    IObjectsSettingBase& objects_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeLoadedItemSystem)

// --- empty loot containers ---

template <auto* Command>
class ADestroyEmptyDropContainersSystem : public ACommandSystem<Command> {
protected:
    explicit ADestroyEmptyDropContainersSystem(bool onlyOfEnemies) : onlyOfEnemies_(onlyOfEnemies) {}

    void CarryOut(ContainerActionEntity&) final {
        for (ContainerEntity* container : dropContainers_.GetEntities()) {
            if (containerItem_.GetEntitiesWithInContainer(container->uid()).Count() > 0) continue;
            GameEntity* enemy = OwnerOf(game_, *container);
            bool isOfEnemy = enemy && enemy->hasEnemyType();
            if (onlyOfEnemies_ && !isOfEnemy) continue;
            if (isOfEnemy) enemy->isInteracting(false);
            container->isDestroyed(true);
        }
    }

private:
    ContainerContext& container_ = Need();
    Group<ContainerEntity> dropContainers_ = container_.GetGroup(ContainerMatcher::DropContainer());
    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    bool onlyOfEnemies_;
};

struct DestroyAllEmptyDropContainersSystem final
    : ADestroyEmptyDropContainersSystem<ContainerActionMatcher::DestroyAllEmptyDropContainers> {
    DestroyAllEmptyDropContainersSystem() : ADestroyEmptyDropContainersSystem(false) {}
};
REGISTER_GAME_SYSTEM(DestroyAllEmptyDropContainersSystem)

struct DestroyAllEnemyEmptyDropContainersSystem final
    : ADestroyEmptyDropContainersSystem<ContainerActionMatcher::DestroyAllEnemyEmptyDropContainer> {
    DestroyAllEnemyEmptyDropContainersSystem() : ADestroyEmptyDropContainersSystem(true) {}
};
REGISTER_GAME_SYSTEM(DestroyAllEnemyEmptyDropContainersSystem)

// --- what is destroyed together; these systems run in the order of this file ---

struct DestroyCraftStationWithGameEntitySystem final
    : ADestroyEntityWithMainEntitySystem<CraftStationContext, GameContext> {};
REGISTER_GAME_SYSTEM(DestroyCraftStationWithGameEntitySystem)

struct DestroyContainerWithGameEntitySystem final : ADestroyEntityWithMainEntitySystem<ContainerContext, GameContext> {
};
REGISTER_GAME_SYSTEM(DestroyContainerWithGameEntitySystem)

struct DestroyRestorableWithGameEntitySystem final
    : ADestroyEntityWithMainEntitySystem<RestorableContext, GameContext> {};
REGISTER_GAME_SYSTEM(DestroyRestorableWithGameEntitySystem)

struct DestroyContainerWithOwnerSystem final : AOwnerDestroyedSystem<ContainerContext> {};
REGISTER_GAME_SYSTEM(DestroyContainerWithOwnerSystem)

/// Destroys everything in a destroyed container, even the items' own containers: the modules of a weapon, the inside of
/// a backpack.
struct DestroyItemWithContainerSystem final : ICleanupSystem {
    void Cleanup() override {
        RemoveItemsInContainer(containers_);
        RemoveItemsInContainer(stations_);
    }

    void RemoveItemsInContainer(const auto& destroyed) {
        for (auto* entity : destroyed.GetEntities())
            if (entity->hasUid()) RemoveItemsIn(entity->uid());
    }
    void RemoveItemsIn(Uid holder) {
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(holder).GetEntities()) {
            if (item->isDestroyed()) continue;
            item->isDestroyed(true);
            if (!item->hasUid()) continue;
            if (ContainerEntity* own = container_.GetEntityWithUid(item->uid())) own->isDestroyed(true);
            RemoveItemsIn(item->uid());
        }
    }

    ContainerItemContext& containerItem_ = Need();
    ContainerContext& container_ = Need();
    Group<ContainerEntity> containers_ = container_.GetGroup(ContainerMatcher::Destroyed());
    CraftStationContext& craftStation_ = Need();
    Group<CraftStationEntity> stations_ = craftStation_.GetGroup(CraftStationMatcher::Destroyed());
};
REGISTER_GAME_SYSTEM(DestroyItemWithContainerSystem)

/// A player who carries a lot is heard from further away. How much is a lot also depends on the size of the inventory,
/// so it changes with bought slots and with clothes that have pockets.
struct PlayerOverloadedSystem final : IExecuteSystem {
    void Execute() override {
        const ContainerEntity* inventory = container_.inventoryEntity();
        GameEntity* player = game_.playerEntity();
        if (!inventory || !player) return;
        int stacks = containerItem_.GetEntitiesWithInContainer(inventory->uid()).Count();
        player->isOverloaded(stacks > inventory->capacity() / 2);
    }

    ContainerItemContext& containerItem_ = Need();
    ContainerContext& container_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerOverloadedSystem)

} // namespace
