/*
 * Registers the light components, which hold only their fields.
 */
#include "engine/render/room_lamp.h"

REGISTER_COMPONENT(RoomLamp)
REGISTER_COMPONENT(Lantern)
REGISTER_COMPONENT(Torch)
