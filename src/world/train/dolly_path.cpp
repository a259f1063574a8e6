/*
 * Registers the components for a track and for places on it.
 */
#include "world/train/dolly_path.h"

REGISTER_COMPONENT(DollyPath)
REGISTER_COMPONENT(DollyCartPoint)
