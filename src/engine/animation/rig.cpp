#include "engine/animation/rig.h"

REGISTER_COMPONENT(Rig)
REGISTER_COMPONENT(MultiParentConstraint)
REGISTER_COMPONENT(TwoBoneConstraint)
