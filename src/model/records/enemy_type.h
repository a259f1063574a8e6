// All types of enemies. Saves and tables contain the numbers, so never change a member's number.
#pragma once

#include "model/records/keys.h"

ENUM_MEMBERS(EEnemyType, T1_Zombie_simple, T1_Zombie_simple2, T1_Zombie_simple3, T1_Zombe_crawler, T1_Zombie_fast,
             T1_Zombie_enduring, T1_Zombie_armored, T1_Zombie_armored2, T1_Zombie_armored3, T1_Zombie_hulk,
             T1_Zombie_tank, T1_Zombie_screamer, T1_Inf_Zombe_crawler, T1_Inf_Zombie_fast, T1_Inf_Zombie_hulk,
             T1_Inf_Zombie_tank, T1_Zombie_bear)
