// The types of containers that are placed in locations. Saves and tables contain the numbers, so never change a
// member's number.
#pragma once

#include "model/records/drop_containers.h"

ENUM_MEMBERS(EContainerID, None = -1, Car01, Trash_can01, Box01, Shelves_and_cabinets01, Resource_Source_01,
             Food_Source_01, Medicine_Source_01, Weapon_Source_01, Weapon_Resource_01, Pile_of_garbage01, Well01,
             Stop01, Wardrobe01, Vegetables01, Greenhouse01, FruitTree01, Clothesline01, Seeds01, Firewood01, Stones01)
