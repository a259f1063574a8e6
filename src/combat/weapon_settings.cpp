/*
 * Holds the tables of weapons, throwables, grenades and weapon modules, and finds their rows by
 * type. A missing row is handled in one of three ways: the plain questions answer no, lookups with
 * a usable fallback log and return an empty or null result, and lookups that return a reference to
 * a settings row throw. The Check methods compare rows with other tables, so that mistakes in the
 * data are reported there and not met in play. Each table is registered under its interface at the
 * end.
 */
#include "combat/weapon_settings.h"
#include "combat/weapon_attachments.h"
#include "engine/scene/scene_builder.h"
#include "items/object_settings.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/tables/tables.h"
#include "world/presentation.h"

namespace {

struct WeaponBase final : IWeaponBase {
    std::vector<WeaponVo> weapons;

    // FindRow gives a pointer that is null when there is no row, and it turns into the bool here.
    // Nothing is logged, so this suits types that may not be weapons.
    bool Has(EObjectType type) const override { return FindRow(weapons, &WeaponVo::type, type); }
    // Returns a copy, so callers such as Recalculate can change it without touching the table. A
    // missing type is logged and gives a default WeaponVo, which a caller can't tell from a real
    // row; ask Has first if that matters.
    WeaponVo Get(EObjectType type) const override {
        auto* row = OrLog(FindRow(weapons, &WeaponVo::type, type), "[{0}] No weapon {1}", "WeaponBase", type);
        return row ? *row : WeaponVo{};
    }

    void Check(TableCheck& check) const {
        auto& objects = check.Table<IObjectsSettingBase>();
        // Runs from objects to rows, the opposite way to the loop below: each object equipped as a
        // weapon needs a row. This is only asked when IsShipped is true.
        if (check.IsShipped())
            for (const ObjectSettingVo& object : objects.AllObjects())
                check.Expect(object.equipmentType != EEquipmentType::Weapon || Has(object.type),
                             "{0} strikes nobody: it has no row here", object.type);
        for (const WeaponVo& weapon : weapons) {
            auto& object = objects.GetObject(weapon.type);
            check.Expect(
                object.equipmentType == EEquipmentType::Weapon && object.objectGroup != ObjectGroupType::Tool,
                "{0} must be equipment of the type Weapon, and not a tool: tools that can attack never harvest",
                weapon.type);
            // Equal values are allowed: 5 to 5 is a fixed damage and passes, while 6 to 5 is
            // reported.
            check.Expect(weapon.damage.min <= weapon.damage.max, "{0}: the lowest damage is above the highest",
                         weapon.type);
            check.Expect(weapon.reloadTimeSec > 0, "{0} has no reload time", weapon.type);
            // Only ranged weapons need a count above 0; for other attack types a count of 0
            // passes.
            check.Expect(weapon.attackType != EWeaponAttackType::Range || weapon.count > 0,
                         "{0} fires no bullets: its count is 0", weapon.type);
        }
    }

    FIELDS(WeaponBase, weapons)
};

struct ThrowableSettingsBase final : IThrowableSettingsBase {
    std::vector<ThrowableSettingsVo> throwableSettings;

    // The result is a reference, so there is no empty value to fall back on and a missing type
    // throws. Ask IsThrowable first when the type may be something else.
    const ThrowableSettingsVo& Get(EObjectType type) const override {
        return OrThrow(FindRow(throwableSettings, &ThrowableSettingsVo::type, type),
                       "[{0}] Cannot find throwable settings with type: {1}", "ThrowableSettingsBase", type);
    }
    bool IsThrowable(EObjectType type) const override {
        return FindRow(throwableSettings, &ThrowableSettingsVo::type, type);
    }

    void Check(TableCheck& check) const {
        auto& prefabs = check.Table<IPrefabsBase>();
        // The result is not used; the call is made for the lookup of the prefab name.
        for (const ThrowableSettingsVo& row : throwableSettings) prefabs.Get(row.prefabNameToSpawn);
    }

    FIELDS(ThrowableSettingsBase, throwableSettings)
};

struct GrenadeSettingsBase final : IGrenadeSettingsBase {
    std::vector<FragGrenadeVo> fragGrenades;
    std::vector<IncendiaryGrenadeVo> incendiaryGrenades;

    // Shared by both lists, which works because each row type has a field named type. The lists
    // are searched apart, so a type that is only in one of them throws when asked of the other.
    template <class Row>
    static const Row& Find(const std::vector<Row>& rows, EObjectType type) {
        return OrThrow(FindRow(rows, &Row::type, type), "[{0}] Cannot find settings with type: {1}",
                       "GrenadeSettingsBase", type);
    }

    const FragGrenadeVo& GetFragGrenadeByType(EObjectType type) const override { return Find(fragGrenades, type); }
    const IncendiaryGrenadeVo& GetIncendiaryGrenadeByType(EObjectType type) const override {
        return Find(incendiaryGrenades, type);
    }

    FIELDS(GrenadeSettingsBase, fragGrenades, incendiaryGrenades)
};

struct WeaponModuleBase final : IWeaponModuleBase {
    std::vector<WeaponModuleVo> modules;

    // An object that is no module is a normal answer here, so nothing is logged and the result is
    // empty.
    std::optional<EWeaponModuleType> GetModuleType(EObjectType objectType) const override {
        auto* row = FindRow(modules, &WeaponModuleVo::objectType, objectType);
        return row ? std::optional(row->moduleType) : std::nullopt;
    }
    // Points into the modules list, so the caller does not own it and must not keep it beyond a
    // change of the list. A missing type is logged and gives null, which callers have to test.
    const WeaponModuleVo* Get(EWeaponModuleType moduleType) const override {
        return OrLog(FindRow(modules, &WeaponModuleVo::moduleType, moduleType), "[{0}] No settings for module {1}",
                     "WeaponModuleBase", moduleType);
    }

    FIELDS(WeaponModuleBase, modules)
};

struct WeaponModuleReceiptBase final : IWeaponModuleReceiptBase {
    std::vector<WeaponModuleReceipt> receipts;

    // Null after a logged error means that the module has no receipt; CraftAndInstall and
    // BuyAndInstall then do nothing.
    const WeaponModuleReceipt* GetReceipt(EWeaponModuleType moduleType) const override {
        return OrLog(FindRow(receipts, &WeaponModuleReceipt::moduleType, moduleType), "[{0}] No receipt for {1}",
                     "WeaponModuleReceiptBase", moduleType);
    }

    FIELDS(WeaponModuleReceiptBase, receipts)
};

struct WeaponModulePlacementIcon {
    EWeaponModuleType moduleType{};
    std::shared_ptr<const Sprite> sprite;
    // Marks moduleType as the key, the same field that Get searches by.
    FIELDS(WeaponModulePlacementIcon, (moduleType, Key()), sprite)
};

struct WeaponModulePlacementIconBase final : IWeaponModulePlacementIconBase {
    std::vector<WeaponModulePlacementIcon> values;

    std::shared_ptr<const Sprite> Get(EWeaponModuleType moduleType) const override {
        auto* row = OrLog(FindRow(values, &WeaponModulePlacementIcon::moduleType, moduleType), "[{0}] No icon for {1}",
                          "WeaponModulePlacementIconBase", moduleType);
        // Null can mean a missing row or a row without a sprite; only the missing row is logged.
        return row ? row->sprite : nullptr;
    }

    FIELDS(WeaponModulePlacementIconBase, values)
};

struct WeaponAvailableModules {
    EObjectType objectType{};
    std::vector<EWeaponModuleType> availableModules;
    FIELDS(WeaponAvailableModules, (objectType, Key()), availableModules)
};

struct WeaponAvailableModuleBase final : IWeaponAvailableModuleBase {
    std::vector<WeaponAvailableModules> values;

    bool Has(EObjectType objectType) const override {
        return FindRow(values, &WeaponAvailableModules::objectType, objectType);
    }
    const std::vector<EWeaponModuleType>& Get(EObjectType objectType) const override {
        // The method returns a reference, so the empty list has to outlive the call; a local one
        // would leave the caller with a dangling reference.
        static const std::vector<EWeaponModuleType> none;
        auto* row = OrLog(FindRow(values, &WeaponAvailableModules::objectType, objectType),
                          "[{0}] No available modules {1}", "WeaponAvailableModuleBase", objectType);
        return row ? row->availableModules : none;
    }

    void Check(TableCheck& check) const {
        auto& weapons = check.Table<IWeaponBase>();
        auto& receipts = check.Table<IWeaponModuleReceiptBase>();
        auto& objects = check.Table<IObjectBase>();
        for (const WeaponAvailableModules& row : values) {
            check.Expect(weapons.Has(row.objectType), "{0} has modules, but is no weapon", row.objectType);
            // This looks into the object's files and is only asked when IsShipped is true; the
            // other two tests run each time.
            if (check.IsShipped())
                check.Expect(Carries<WeaponAttachmentBehaviour>(check.Files(), objects.Get(row.objectType).name),
                             "{0} has no WeaponAttachmentBehaviour, which shows it on the weapons bench",
                             row.objectType);
            // CraftAndInstall and BuyAndInstall both need a receipt, so a module listed here
            // without one could not be got through either.
            for (EWeaponModuleType module : row.availableModules)
                check.Expect(receipts.GetReceipt(module), "module {0} has no receipt", module);
        }
    }

    FIELDS(WeaponAvailableModuleBase, values)
};

} // namespace

// The structs are in an unnamed namespace, so code elsewhere reaches them only through the
// interface named first.
REGISTER_TABLE(IWeaponBase, WeaponBase)
REGISTER_TABLE(IThrowableSettingsBase, ThrowableSettingsBase)
REGISTER_TABLE(IGrenadeSettingsBase, GrenadeSettingsBase)
REGISTER_TABLE(IWeaponModuleBase, WeaponModuleBase)
REGISTER_TABLE(IWeaponModuleReceiptBase, WeaponModuleReceiptBase)
REGISTER_TABLE(IWeaponModulePlacementIconBase, WeaponModulePlacementIconBase, BoundBy::Installer)
REGISTER_TABLE(IWeaponAvailableModuleBase, WeaponAvailableModuleBase)
