/*
 * Makes an entity for each chest view of the train and gives that entity a container. `InitChests`
 * creates and links the entities; `CreateOrInit` then looks for a container by `Uid`, next by
 * owner and index, and creates one if both fail.
 */
#include "train/carriage_chests.h"

#include "building/furniture_view.h"
#include "engine/container/named_services.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "model/components/items.h"
#include "model/container.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

void GameChestInitService::InitChests(const std::vector<Ref<ChestView>>& views, Uid ownerUid) {
    for (const Ref<ChestView>& view : views) {
        // Linked views are skipped, so the command can be repeated without making a second chest
        // for the same view.
        if (!view || linkedEntities_.HasItem(view->Hash())) continue;
        GameEntity& chest = GameExtensions::CreateChest(game_, view->objectType);
        // Index and owner must be set before `CreateOrInit` sees the chest, or its saved container
        // is not found.
        chest.AddIndex(view->index);
        chest.AddOwner(ownerUid);
        chest.isFurniture(true);
        LinkSceneView(*view, chest, game_, linkedEntities_);
    }
}

void ChestContainerInitService::CreateOrInit(GameEntity& gameChest) {
    EObjectType type = gameChest.objectType();
    const ContainerSettings& settings = chests_.GetSettingsByType(type);
    std::optional<Uid> owner;
    if (gameChest.hasOwner()) owner = gameChest.owner().Uid;

    ContainerEntity* container = container_.GetEntityWithUid(gameChest.uid());
    if (!container && owner && gameChest.hasIndex())
        for (ContainerEntity* saved : container_.GetEntitiesWithOwner(*owner))
            if (saved->isChest() && !saved->isDestroyed() && saved->hasIndex() && saved->index() == gameChest.index())
                container = saved;
    if (!container) {
        container = &ContainerExtensions::CreateChest(container_, gameChest.uid(), type, owner);
        // Only a new container gets the starting capacity; a saved one keeps its own, although its
        // settings are replaced below.
        container->AddCapacity(settings.startCapacity);
        if (gameChest.hasIndex()) container->AddIndex(gameChest.index());
    }
    container->ReplaceContainerSettings(settings);
    // The chest adopts the container's `Uid`, not the reverse. If chest 12 matches saved container
    // 7, it becomes 7, and the next lookup by `Uid` succeeds directly.
    if (container->uid() != gameChest.uid()) gameChest.ReplaceUid(container->uid());
}

REGISTER_MATCH_SERVICE(ChestContainerInitService)
REGISTER_MATCH_SERVICE(GameChestInitService)
