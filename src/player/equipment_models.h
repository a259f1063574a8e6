// What the player's body shows of the things that are worn.
#pragma once

#include "engine/scene/scene_object.h"
#include "model/records/keys.h"

/// Stands on a model of the player's rig that is shown while the thing is worn.
class EquipmentModel final : public Component {
public:
    EObjectType objectType{};
    DERIVED_FIELDS(EquipmentModel, Component, objectType)
};

class IEquipmentHandler {
public:
    virtual ~IEquipmentHandler() = default;
    /// Hides all of them.
    virtual void SetModels(std::vector<Ref<EquipmentModel>> models) = 0;
    /// The first of that kind; nothing happens if there is none.
    virtual void EnableModel(EObjectType objectType) = 0;
    virtual void DisableModel(EObjectType objectType) = 0;
};
