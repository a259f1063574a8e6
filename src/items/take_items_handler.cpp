/*
 * Counts the slots for two sets of stacks: free space in the main stacks absorbs inner items of
 * the same type, and each inner stack with a remainder costs one more slot.
 */
#include "items/take_items_handler.h"

#include "engine/container/named_services.h"
#include "model/container_item.h"

int TakeItemsHandler::GetTotalItemsCount(const std::vector<ContainerItemEntity*>& itemSet,
                                         const std::vector<ContainerItemEntity*>& innerItemsSet) const {
    struct Room {
        EObjectType type;
        int left;
    };
    std::vector<Room> rooms;
    for (const ContainerItemEntity* item : itemSet)
        if (item->hasObjectType() && item->hasCapacity())
            rooms.push_back({item->objectType(), std::max(item->capacity() - item->count(), 0)});

    int slots = static_cast<int>(itemSet.size());
    for (const ContainerItemEntity* item : innerItemsSet) {
        int left = item->count();
        for (Room& room : rooms) {
            if (!item->hasObjectType() || room.type != item->objectType()) continue;
            // With 7 of 10 in a main stack, two inner stacks of 2 move 2 and 1; the second keeps 1
            // and adds a slot.
            int moved = std::min(left, room.left);
            left -= moved;
            room.left -= moved;
        }
        slots += left > 0;
    }
    return slots;
}

REGISTER_MATCH_SERVICE(TakeItemsHandler)
