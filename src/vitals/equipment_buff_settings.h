#pragma once

#include "engine/interface.h"
#include "model/tables/rows.h"

/// A player can have only one buff of each name at a time.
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
    float delta = 0; // the share by which stamina recovers faster
    DERIVED_FIELDS(StaminaRegEquipmentBuff, AEquipmentBuff, delta)
};
struct IncreaseCapacityEquipmentBuff final : AEquipmentBuff {
    int additionalSlots = 0; // in the inventory
    DERIVED_FIELDS(IncreaseCapacityEquipmentBuff, AEquipmentBuff, additionalSlots)
};
struct NoJacketEquipmentBuff final : AEquipmentBuff {};

using EquipmentBuffs = std::vector<std::shared_ptr<const AEquipmentBuff>>;

/// In tables: { "StealthEquipmentBuff": { "name": "Soft soles", "delta": 10 } }
template <>
struct CustomField<std::shared_ptr<const AEquipmentBuff>> {
    static constexpr std::string_view Name = "equipment buff";
    static void Read(const Json& json, std::shared_ptr<const AEquipmentBuff>& buff, JsonReader& reader);
    static Json Write(const std::shared_ptr<const AEquipmentBuff>& buff);
};

struct IEquipmentBuffsSettingsBase : Interface {
    virtual const EquipmentBuffs* TryGet(EObjectType objectType) const = 0;
};
