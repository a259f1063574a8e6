/*
 * Registers the component for worn pieces, whose fields the header declares.
 */
#include "characters/views/equipment_model.h"

REGISTER_COMPONENT(EquipmentModel)
