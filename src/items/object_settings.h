#pragma once

#include "engine/audio/audio.h"
#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/rows.h"

struct ObjectSettingVo {
    EObjectType type{};
    ObjectGroupType objectGroup = ObjectGroupType::Item;
    EEquipmentType equipmentType{};
    int coinsEquivalentPerOne = 0;
    int maxItemCountInSlot = 1;
    int durability = 0;                   // 0: never wears out
    std::vector<ELocationType> locations; // where the object is found

    FIELDS(ObjectSettingVo, (type, Defines()), objectGroup, equipmentType, coinsEquivalentPerOne, maxItemCountInSlot,
           durability, locations)
};

struct IObjectsSettingBase : Interface {
    virtual const std::vector<ObjectSettingVo>& AllObjects() const = 0;
    /// Throws if the type has no row.
    virtual const ObjectSettingVo& GetObject(EObjectType type) const = 0;
    virtual std::vector<const ObjectSettingVo*>
    GetObjectsByPredicate(const std::function<bool(const ObjectSettingVo&)>& predicate) const = 0;
};

/// What the player gains by eating, drinking or taking one piece.
struct ConsumableObjectVo {
    EObjectType type{};
    float health = 0, hunger = 0, thirst = 0, stamina = 0;
    AudioClip sound;
    FIELDS(ConsumableObjectVo, (type, Key()), health, hunger, thirst, stamina, sound)
};

struct IConsumableObjectsBase : Interface {
    virtual const ConsumableObjectVo* GetConsumableNullable(EObjectType type) const = 0;
};

/// What the window of a station calls its work.
struct StationWords {
    std::string craft = "Craft", start = "Start", underWay = "Craft in process", done = "Craft completed",
                finishOne = "Finish one", finishAll = "Finish all", take = "Take";
    FIELDS(StationWords, craft, start, underWay, done, finishOne, finishAll, take)
};

struct ObjectLocalizationValue {
    std::string lang, title, description;
    StationWords work;

    static ObjectLocalizationValue Null() { return {"[no locale]", "[no title]", "[no description]"}; }
    FIELDS(ObjectLocalizationValue, (lang, Key()), title, description, work)
};

struct ObjectLocalization {
    EObjectType id{};
    std::vector<ObjectLocalizationValue> values;
    FIELDS(ObjectLocalization, (id, Key()), values)
};

struct IObjectsLocalizationBase : Interface {
    virtual const std::vector<ObjectLocalization>& GetValues() const = 0;
};

/// The items of a new player.
struct IDefaultItemsBase : Interface {
    virtual const std::vector<ItemVo>& Items() const = 0;
    /// More items for players who skip the tutorial, where they would have found them.
    virtual const std::vector<ItemVo>& FromLessons() const = 0;
};

struct StationSettingVo {
    EObjectType type{};
    EStationType stationType{};
    FIELDS(StationSettingVo, (type, Key()), stationType)
};

struct IStationsSettingBase : Interface {
    /// Throws if the type is not a station.
    virtual const StationSettingVo& GetStationSetting(EObjectType stationType) const = 0;
};
