/*
 * Supplies the mission enum's name and members, which `mission_types.h` leaves out.
 */
#include "model/records/mission_id.h"

EnumSource EnumSourceOf(EMissionId) { return {"EMissionId", MembersOfEMissionId}; }
