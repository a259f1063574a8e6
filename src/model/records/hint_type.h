/*
 * Names the situations for which a hint can be given.
 */
#pragma once

#include "engine/data/enums.h"

ENUM(EHintType, InventoryExpand, AddRequiredTool, EquipWeapon, RestoreThirst, RestoreHunger, TakeFromInbox)
