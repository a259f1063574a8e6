/*
 * Compares the types in the player's equipment container with the wanted weapons. If it is empty
 * or holds another type, it is emptied and filled anew.
 */
#include "waves/wave_weapons.h"

#include "model/container.h"
#include "model/container_item.h"

void WaveWeapons::Equip(std::span<const ItemVo> weapons) {
    Uid equipment = container_.equipmentEntity()->uid();
    auto worn = containerItem_.GetEntitiesWithInContainer(equipment).GetEntities();
    bool hasOthers = std::ranges::any_of(worn, [&](const ContainerItemEntity* item) {
        return std::ranges::find(weapons, item->objectType(), &ItemVo::Type) == weapons.end();
    });
    if (!worn.empty() && !hasOthers) return;
    for (ContainerItemEntity* item : worn) {
        // Unlinked here, so that the last loop finds just the new weapons.
        item->RemoveInContainer();
        item->isDestroyed(true);
    }
    for (const ItemVo& weapon : weapons) containers_.AddItem(weapon.Type, weapon.Count, weapon.Count, equipment);
    for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(equipment)) item->isNonDestroyable(true);
}
