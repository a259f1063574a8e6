/*
 * Loads the table that lists the buffs of each object type, and converts buffs to and from JSON. A
 * buff is written as one entry whose key names its class, and `Kinds` maps that key to functions
 * that read or write the concrete type. Loading goes through `Read`, and `TryGet` then hands out
 * the finished rows.
 */
#include "vitals/equipment_buff_settings.h"

#include "model/tables/tables.h"

namespace {

struct BuffKind {
    std::string name;
    std::shared_ptr<const AEquipmentBuff> (*read)(const Json& json, JsonReader& reader);
    Json (*write)(const AEquipmentBuff& buff); // null if the buff is of another type
};

template <class T>
BuffKind Kind() {
    return {NameOf(IdOf<T>),
            [](const Json& json, JsonReader& reader) -> std::shared_ptr<const AEquipmentBuff> {
                auto buff = std::make_shared<T>();
                // Filled through the concrete type, as the buff is const once it is returned.
                reader.Read(json, *buff);
                return buff;
            },
            [](const AEquipmentBuff& buff) {
                auto* own = dynamic_cast<const T*>(&buff);
                return own ? ToJson(*own) : Json();
            }};
}

const std::vector<BuffKind>& Kinds() {
    // A new type of buff must be added here. Otherwise `Read` rejects its name, and `Write` gives
    // null.
    static const std::vector<BuffKind> kinds{Kind<DamageProtectionEquipmentBuff>(), Kind<StealthEquipmentBuff>(),
                                             Kind<StaminaRegEquipmentBuff>(), Kind<IncreaseCapacityEquipmentBuff>(),
                                             Kind<NoJacketEquipmentBuff>()};
    return kinds;
}

struct EquipmentBuffVo {
    EObjectType objectType{};
    EquipmentBuffs buffs;
    FIELDS(EquipmentBuffVo, (objectType, Key()), buffs)
};

struct EquipmentBuffsSettingsBase final : IEquipmentBuffsSettingsBase {
    std::vector<EquipmentBuffVo> settings;

    // Gives null for an object without a row. The result points into `settings`, so it is valid
    // only while the rows stay in place.
    const EquipmentBuffs* TryGet(EObjectType objectType) const override {
        auto* row = FindRow(settings, &EquipmentBuffVo::objectType, objectType);
        return row ? &row->buffs : nullptr;
    }

    void Check(TableCheck& check) const {
        // One set for all rows, because a player can have only one buff of each name, even if the
        // buffs come from different items.
        std::set<std::string> names;
        for (const EquipmentBuffVo& row : settings)
            for (auto& buff : row.buffs)
                check.Expect(names.insert(buff->name).second, "of two buffs called \"{0}\" only one would work",
                             buff->name);
    }

    FIELDS(EquipmentBuffsSettingsBase, settings)
};

} // namespace

void CustomField<std::shared_ptr<const AEquipmentBuff>>::Read(const Json& json,
                                                              std::shared_ptr<const AEquipmentBuff>& buff,
                                                              JsonReader& reader) {
    // Both checks rely on `Fail` not returning, as the lines after them use the entry and the kind
    // that was found.
    if (json.Entries().size() != 1) reader.Fail(json, "a buff is written { \"Class\": { its fields } }");
    auto& [name, fields] = json.Entries().front();
    auto* kind = FindRow(Kinds(), &BuffKind::name, name);
    if (!kind) reader.Fail(json, Format("there is no buff \"{0}\"", name));
    buff = kind->read(fields, reader);
}

Json CustomField<std::shared_ptr<const AEquipmentBuff>>::Write(const std::shared_ptr<const AEquipmentBuff>& buff) {
    // Null means "not this type", so the search goes on to the next kind. A null buff matches none
    // and ends in the empty result below.
    for (const BuffKind& kind : Kinds())
        if (Json fields = buff ? kind.write(*buff) : Json(); !fields.IsNull())
            return Json::Object({{std::string(kind.name), fields}});
    return {};
}

REGISTER_TABLE(IEquipmentBuffsSettingsBase, EquipmentBuffsSettingsBase)
