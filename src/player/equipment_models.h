// The models of worn items on the player's body.
#pragma once

#include "engine/interface.h"
#include "engine/scene/scene_object.h"
#include "model/records/keys.h"

/// Part of the player's rig that is visible while the item is worn.
class EquipmentModel final : public Component {
public:
    EObjectType objectType{};
    DERIVED_FIELDS(EquipmentModel, Component, objectType)
};

struct IEquipmentHandler : Interface {
    /// Sets the models, and hides them all.
    virtual void SetModels(std::vector<Ref<EquipmentModel>> models) = 0;
    /// Shows the first model of that type. Does nothing if there is none.
    virtual void EnableModel(EObjectType objectType) = 0;
    virtual void DisableModel(EObjectType objectType) = 0;
};
