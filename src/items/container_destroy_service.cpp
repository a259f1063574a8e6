#include "items/container_destroy_service.h"

#include "engine/container/named_services.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"

void ContainerDestroyService::DestroyContainer(GameEntity& container) {
    Uid uid = container.uid();
    for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(uid).GetEntities()) {
        item->RemoveInContainer();
        item->isDestroyed(true);
    }
    container.isDestroyed(true);
    if (ContainerEntity* entity = container_.GetEntityWithUid(uid)) entity->isDestroyed(true);
}

REGISTER_SERVICE(ContainerDestroyService)
