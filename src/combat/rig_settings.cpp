/*
 * Finds the row that tells how a weapon is held, and checks the loaded tables so that each ranged
 * weapon among the objects has such a row.
 */
#include "combat/rig_settings.h"

#include "items/object_settings.h"
#include "model/records/weapon_vo.h"
#include "model/tables/tables.h"

namespace {

struct RigSettingsBase final : IRigSettingsBase {
    std::vector<RigVo> settings;

    const RigVo* GetNullable(EObjectType weaponType) const override {
        return FindRowWith(settings, &RigVo::objectTypes, weaponType);
    }

    void Check(TableCheck& check) const {
        auto& weapons = check.Table<IWeaponBase>();
        // An object passes if it has a row, is no weapon or isn't ranged. `Has` comes before
        // `Get`, so the weapon table is only read for types that it contains.
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect(GetNullable(object.type) || !weapons.Has(object.type) ||
                             weapons.Get(object.type).attackType != EWeaponAttackType::Range,
                         "{0} is carried like a club: guns need a row here", object.type);
    }

    FIELDS(RigSettingsBase, settings)
};

} // namespace

REGISTER_TABLE(IRigSettingsBase, RigSettingsBase)
