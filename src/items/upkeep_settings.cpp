/*
 * Holds the tables of improvement and repair costs, looks up improvement rows by object type, and
 * checks that the repair rows fit the table of objects.
 */
#include "items/upkeep_settings.h"

#include "items/object_settings.h"
#include "model/tables/tables.h"

namespace {

struct ImprovementBase final : IImprovementBase {
    std::vector<::ImprovementSettings> improvementSettings;

    // The type needs its leading `::` because inside the class this method's name hides it.
    const std::vector<::ImprovementSettings>& ImprovementSettings() const override { return improvementSettings; }
    bool HasImprovementSettings(EObjectType objectType) const override { return TryGetImprovementSettings(objectType); }
    const ::ImprovementSettings* TryGetImprovementSettings(EObjectType objectType) const override {
        return FindRow(improvementSettings, &::ImprovementSettings::objectType, objectType);
    }

    FIELDS(ImprovementBase, improvementSettings)
};

struct RepairBase final : IRepairBase {
    std::vector<::RepairSettings> repairSettings;

    const std::vector<::RepairSettings>& RepairSettings() const override { return repairSettings; }

    // The first check holds for every table: a row for an object whose durability is 0 would never
    // be used.
    void Check(TableCheck& check) const {
        auto& objects = check.Table<IObjectsSettingBase>();
        for (const ::RepairSettings& row : repairSettings)
            check.Expect(objects.GetObject(row.objectType).durability > 0, "{0} never wears out", row.objectType);
        // Only shipped tables must be complete, so others may leave weapons out.
        if (!check.IsShipped()) return;
        // A weapon with a durability of 2 or more needs a row, while one with 1 passes without it.
        for (const ObjectSettingVo& object : objects.AllObjects()) // thrown weapons are used once, and need no row
            check.Expect(object.equipmentType != EEquipmentType::Weapon || object.durability <= 1 ||
                             FindRow(repairSettings, &::RepairSettings::objectType, object.type),
                         "{0} cannot be repaired", object.type);
    }

    FIELDS(RepairBase, repairSettings)
};

} // namespace

REGISTER_TABLE(IImprovementBase, ImprovementBase)
REGISTER_TABLE(IRepairBase, RepairBase)
