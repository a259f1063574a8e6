/*
 * Links the enum type to its name and member list.
 */
#include "model/records/container_id.h"

EnumSource EnumSourceOf(EContainerID) { return {"EContainerID", MembersOfEContainerID}; }
