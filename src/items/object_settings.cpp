/*
 * Holds the tables of object data and answers lookups by object type. Such lookups go through
 * FindRow: where a method returns a reference, a missing row throws, and elsewhere it gives null
 * or false. The Check methods report bad rows to TableCheck, and several of them walk the list in
 * IObjectsSettingBase to compare their own table with it. Rows are handed out by reference or
 * pointer, so the lists must not change while a caller holds one.
 */
#include "items/object_settings.h"

#include "model/tables/chance.h"
#include "model/tables/tables.h"
#include "world/presentation.h"

namespace {

struct ObjectsSettingBase final : IObjectsSettingBase {
    std::vector<ObjectSettingVo> objectSettings;

    const std::vector<ObjectSettingVo>& AllObjects() const override { return objectSettings; }

    const ObjectSettingVo& GetObject(EObjectType type) const override {
        return OrThrow(FindRow(objectSettings, &ObjectSettingVo::type, type),
                       "[ObjectsSettingBase] No settings for object: {0}", type);
    }

    std::vector<const ObjectSettingVo*>
    GetObjectsByPredicate(const std::function<bool(const ObjectSettingVo&)>& predicate) const override {
        // Collects pointers to the rows in objectSettings, not copies. They stay valid only as
        // long as that list is not changed.
        std::vector<const ObjectSettingVo*> found;
        for (const ObjectSettingVo& row : objectSettings)
            if (predicate(row)) found.push_back(&row);
        return found;
    }

    // A limit of 0 would leave no slot able to hold even one piece. A row that sets no limit has
    // the default of 1 and passes.
    void Check(TableCheck& check) const {
        for (const ObjectSettingVo& row : objectSettings)
            check.Expect(row.maxItemCountInSlot > 0, "{0} fits into no slot", row.type);
    }

    FIELDS(ObjectsSettingBase, objectSettings)
};

// Shared by the tables that give a type one or more templates. The interface is the parameter, so
// that each table can be asked for separately.
template <class I>
class AObjectBase : public I {
protected:
    std::vector<ObjectData> objects;

private:
    Chance chance_;

public:
    const std::vector<ObjectData>& Objects() const override { return objects; }
    bool Contains(EObjectType type) const override { return FindRow(objects, &ObjectData::type, type); }
    // Draws one of the row's templates by chance, so two calls for the same type may give
    // different ones.
    const Template& Get(EObjectType type) const override {
        return chance_.OneOf(
            OrThrow(FindRow(objects, &ObjectData::type, type), "[ObjectBase] No object in base: {0}", type).Prefabs);
    }

    // Get draws from this list, so an empty one would leave it nothing to return.
    void Check(TableCheck& check) const {
        for (const ObjectData& row : objects) check.Expect(!row.Prefabs.empty(), "{0} has no template", row.type);
    }
};

class ObjectBase final : public AObjectBase<IObjectBase> {
public:
    void Check(TableCheck& check) const {
        // Check is not virtual and this one hides the inherited one. Without the explicit call,
        // rows with no templates would go unreported.
        AObjectBase::Check(check);
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect(Contains(object.type), "{0} has no row here, so nothing shows it", object.type);
    }

    FIELDS(ObjectBase, objects)
};

struct LootReplacementBase final : AObjectBase<ILootReplacementBase> {
    void Check(TableCheck& check) const {
        AObjectBase::Check(check);
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects()) {
            // Only weapons and tools must have a row. The test below runs in one direction: a tool
            // without a row fails, while a row for any other object is allowed.
            bool isHeld = object.equipmentType == EEquipmentType::Weapon || object.objectGroup == ObjectGroupType::Tool;
            check.Expect(!isHeld || Contains(object.type), "{0} needs a row here, as it is made for the hands",
                         object.type);
        }
    }

    FIELDS(LootReplacementBase, objects)
};

struct ConsumableObjectsBase final : IConsumableObjectsBase {
    std::vector<ConsumableObjectVo> consumableSettings;

    const ConsumableObjectVo* GetConsumableNullable(EObjectType type) const override {
        return FindRow(consumableSettings, &ConsumableObjectVo::type, type);
    }

    void Check(TableCheck& check) const {
        // Comparing the two truth values tests both directions at once. A Consumable without a row
        // fails, and so does a row whose object belongs to another group.
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect((object.objectGroup == ObjectGroupType::Consumable) == !!GetConsumableNullable(object.type),
                         "{0} needs a row here if its group is Consumable, and only then", object.type);
        // Walks the rows instead of the objects, as the sound belongs to the row.
        for (const ConsumableObjectVo& gives : consumableSettings)
            check.Expect(bool(gives.sound), "{0} makes no sound", gives.type);
    }

    FIELDS(ConsumableObjectsBase, consumableSettings)
};

struct ObjectsLocalizationBase final : IObjectsLocalizationBase {
    std::vector<ObjectLocalization> values;

    const std::vector<ObjectLocalization>& GetValues() const override { return values; }

    // Asks only for a row per object, not for particular languages in it. ObjectLocalizer deals
    // with a missing language when the text is looked up.
    void Check(TableCheck& check) const {
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect(FindRow(values, &ObjectLocalization::id, object.type), "{0} has no name", object.type);
    }

    FIELDS(ObjectsLocalizationBase, values)
};

struct DefaultItemsBase final : IDefaultItemsBase {
    std::vector<ItemVo> items, fromLessons;

    const std::vector<ItemVo>& Items() const override { return items; }
    const std::vector<ItemVo>& FromLessons() const override { return fromLessons; }

    FIELDS(DefaultItemsBase, items, fromLessons)
};

struct StationsSettingBase final : IStationsSettingBase {
    std::vector<StationSettingVo> stationSettings;

    const StationSettingVo& GetStationSetting(EObjectType stationType) const override {
        return OrThrow(FindRow(stationSettings, &StationSettingVo::type, stationType),
                       "[StationsSettingBase] No settings for station: {0}", stationType);
    }

    // The same two-way test as for consumables. If it passes, GetStationSetting throws for a
    // listed object exactly when its group is not Station.
    void Check(TableCheck& check) const {
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect((object.objectGroup == ObjectGroupType::Station) ==
                             !!FindRow(stationSettings, &StationSettingVo::type, object.type),
                         "{0} needs a row here if its group is Station, and only then", object.type);
    }

    FIELDS(StationsSettingBase, stationSettings)
};

} // namespace

// The classes are local to this file, so other code reaches them only through the interface named
// first in each line.
REGISTER_TABLE(IObjectsSettingBase, ObjectsSettingBase)
REGISTER_TABLE(IObjectBase, ObjectBase, BoundBy::Installer)
REGISTER_TABLE(ILootReplacementBase, LootReplacementBase)
REGISTER_TABLE(IConsumableObjectsBase, ConsumableObjectsBase)
REGISTER_TABLE(IObjectsLocalizationBase, ObjectsLocalizationBase)
REGISTER_TABLE(IDefaultItemsBase, DefaultItemsBase, BoundBy::Installer)
REGISTER_TABLE(IStationsSettingBase, StationsSettingBase)
