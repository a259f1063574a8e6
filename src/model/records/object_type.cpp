/*
 * Supplies the object enum's name and members, which `keys.h` leaves out.
 */
#include "model/records/object_type.h"

EnumSource EnumSourceOf(EObjectType) { return {"EObjectType", MembersOfEObjectType}; }
