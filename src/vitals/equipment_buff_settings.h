// What worn things do for who wears them.
#pragma once

#include "model/tables/rows.h"

/// Of each name there is one at a time.
struct AEquipmentBuff {
    std::string name;
    virtual ~AEquipmentBuff() = default;
    FIELDS(AEquipmentBuff, name)
};
struct DamageProtectionEquipmentBuff final : AEquipmentBuff {
    float armorDelta = 0; // taken off each blow
    DERIVED_FIELDS(DamageProtectionEquipmentBuff, AEquipmentBuff, armorDelta)
};
struct StealthEquipmentBuff final : AEquipmentBuff {
    float delta = 0;
    DERIVED_FIELDS(StealthEquipmentBuff, AEquipmentBuff, delta)
};
struct StaminaRegEquipmentBuff final : AEquipmentBuff {
    float delta = 0; // by which share stamina comes back faster
    DERIVED_FIELDS(StaminaRegEquipmentBuff, AEquipmentBuff, delta)
};
struct IncreaseCapacityEquipmentBuff final : AEquipmentBuff {
    int additionalSlots = 0; // of the inventory
    DERIVED_FIELDS(IncreaseCapacityEquipmentBuff, AEquipmentBuff, additionalSlots)
};
struct NoJacketEquipmentBuff final : AEquipmentBuff {};

using EquipmentBuffs = std::vector<std::shared_ptr<const AEquipmentBuff>>;

/// { "StealthEquipmentBuff": { "name": "Soft soles", "delta": 10 } }
template <>
struct CustomField<std::shared_ptr<const AEquipmentBuff>> {
    static constexpr std::string_view Name = "equipment buff";
    static void Read(const Json& json, std::shared_ptr<const AEquipmentBuff>& buff, JsonReader& reader);
    static Json Write(const std::shared_ptr<const AEquipmentBuff>& buff);
};

class IEquipmentBuffsSettingsBase {
public:
    virtual ~IEquipmentBuffsSettingsBase() = default;
    /// Null for what does nothing.
    virtual const EquipmentBuffs* TryGet(EObjectType objectType) const = 0;
};
