/*
 * Marks a container in the world, its items and its container entity as destroyed, all found
 * through the one uid that they share.
 */
#include "items/container_destroy_service.h"

#include "engine/container/named_services.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"

namespace {

struct ContainerDestroyService final : Implements<IContainerDestroyService> {
    void DestroyContainer(GameEntity& container) override {
        Uid uid = container.uid();
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(uid).GetEntities()) {
            // Without this link, a lookup by container no longer returns the item while it is
            // still waiting to be removed.
            item->RemoveInContainer();
            item->isDestroyed(true);
        }
        container.isDestroyed(true);
        // The world object may have no container entity of its own.
        if (ContainerEntity* entity = container_.GetEntityWithUid(uid)) entity->isDestroyed(true);
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_MATCH_SERVICE(ContainerDestroyService)

} // namespace
