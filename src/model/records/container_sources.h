// Why items enter and leave containers.
#pragma once

#include "engine/data/enums.h"

// Two separate lists of reasons, one for each direction; `Craft` and `DiaryReward` appear in both,
// as members of different types.
ENUM(ItemToContainerSource, Default, Loot, Harvest, Craft, OtherContainer, DropContainer, InnerContainer, Enemy,
     GenerateContent, Hint, Iap, DiaryReward, Mission, ModuleUninstall, Subscription)
ENUM(ItemFromContainerSource, DiaryReward, Placement, Drop, Use, FrictionlessCraft, Craft, DestroyByDurability, Repair,
     Improvement)
