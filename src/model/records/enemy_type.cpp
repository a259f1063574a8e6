/*
 * Supplies the enum's name and members, which `keys.h` leaves out.
 */
#include "model/records/enemy_type.h"

EnumSource EnumSourceOf(EEnemyType) { return {"EEnemyType", MembersOfEEnemyType}; }
