#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/records/blockage_vo.h"
#include "model/tables/tables.h"
#include "places/locked_doors.h"

namespace {

class ImprovementBase final : public IImprovementBase {
    std::vector<::ImprovementSettings> improvementSettings;

public:
    const std::vector<::ImprovementSettings>& ImprovementSettings() const override { return improvementSettings; }
    bool HasImprovementSettings(EObjectType objectType) const override { return TryGetImprovementSettings(objectType); }
    const ::ImprovementSettings* TryGetImprovementSettings(EObjectType objectType) const override {
        return FindRow(improvementSettings, &::ImprovementSettings::objectType, objectType);
    }

    FIELDS(ImprovementBase, improvementSettings)
};

class RepairBase final : public IRepairBase {
    std::vector<::RepairSettings> repairSettings;

public:
    const std::vector<::RepairSettings>& RepairSettings() const override { return repairSettings; }

    void Check(TableCheck& check) const {
        auto& objects = check.Table<IObjectsSettingBase>();
        for (const ::RepairSettings& row : repairSettings)
            check.Expect(objects.GetObject(row.objectType).durability > 0, "{0} does not wear", row.objectType);
    }

    FIELDS(RepairBase, repairSettings)
};

class RestorableBase final : public IRestorableBase {
    std::vector<RestorableSettings> settings;

public:
    const RestorableSettings* GetNullable(EObjectType type) const override {
        return FindRow(settings, &RestorableSettings::type, type);
    }

    FIELDS(RestorableBase, settings)
};

class LockedDoorBase final : public ILockedDoorBase {
    std::vector<LockedDoorVo> lockedDoors;

public:
    const LockedDoorVo& GetByDoorType(EDoorType doorType) const override {
        return OrThrow(FindRow(lockedDoors, &LockedDoorVo::doorType, doorType), "No settings for {0}", doorType);
    }
    bool HasSettings(EDoorType doorType) const override {
        return FindRow(lockedDoors, &LockedDoorVo::doorType, doorType);
    }

    FIELDS(LockedDoorBase, lockedDoors)
};

class BlockagesBase final : public IBlockagesBase {
    std::vector<BlockageVo> vos;

public:
    const BlockageVo* GetByType(EBlockageType type) const override {
        return OrLog(FindRow(vos, &BlockageVo::type, type), "[{0}] No blockage of type {1}", "BlockagesBase", type);
    }

    FIELDS(BlockagesBase, vos)
};

} // namespace

REGISTER_TABLE(IImprovementBase, ImprovementBase)
REGISTER_TABLE(IRepairBase, RepairBase)
REGISTER_TABLE(IRestorableBase, RestorableBase)
REGISTER_TABLE(ILockedDoorBase, LockedDoorBase)
REGISTER_TABLE(IBlockagesBase, BlockagesBase)
