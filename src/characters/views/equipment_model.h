// What the player wears, on the player's body.
#pragma once

#include "engine/scene/scene_object.h"
#include "persistence/tables/keys.h"

/// One piece; shown while it is worn.
class EquipmentModel final : public Component {
public:
    EObjectType objectType{};
    DERIVED_FIELDS(EquipmentModel, Component, objectType)
};
