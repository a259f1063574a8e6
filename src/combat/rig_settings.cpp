#include "combat/rig_settings.h"

#include "model/tables/tables.h"

namespace {

struct RigSettingsBase final : IRigSettingsBase {
    std::vector<RigVo> settings;

    const RigVo* GetNullable(EObjectType weaponType) const override {
        return FindRowWith(settings, &RigVo::objectTypes, weaponType);
    }

    FIELDS(RigSettingsBase, settings)
};

} // namespace

REGISTER_TABLE(IRigSettingsBase, RigSettingsBase)
