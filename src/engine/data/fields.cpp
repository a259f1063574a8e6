/*
 * Walks values by address, guided by their TypeInfo: JsonReader fills them from Json, ToJson
 * writes them and SameFields compares them. The walks switch on the kind and descend into fields,
 * elements and map values through offsets and the function pointers of TypeInfo, so one set of
 * functions serves all described types. While reading, Place objects on the stack form a chain
 * from the innermost place outwards, from which Fail builds the path in its message.
 */
#include "engine/data/fields.h"

#include "engine/data/text.h"
#include "engine/log/printable.h"

template const TypeInfo& TypeOf<bool>();
template const TypeInfo& TypeOf<int>();
template const TypeInfo& TypeOf<float>();
template const TypeInfo& TypeOf<std::string>();

std::shared_ptr<void> fields_detail::Owned(void* made, void (*destroy)(void*)) { return {made, destroy}; }

Field FieldEntry(const TypeInfo& (*type)(), std::string_view member, size_t offset, std::initializer_list<Mark> marks) {
    // The bool counts as 1 and cuts one trailing underscore. Field keeps views, not copies, so the
    // texts must live as long as the table; the macros pass literals.
    std::string_view name = member.substr(0, member.size() - member.ends_with('_'));
    Field field{name, offset, type, 0, member};
    for (const Mark& mark : marks) {
        field.marks |= mark.bits;
        if (mark.text) field.name = mark.text;
    }
    return field;
}

// Searches from the front, where the fields of base classes stand, so a base field hides a derived
// one of the same name.
const Field* FieldTable::Find(std::string_view field) const {
    for (const Field& f : fields)
        if (f.name == field) return &f;
    return nullptr;
}

FieldTable FieldTable::After(const FieldTable& base, size_t baseOffset) && {
    std::vector<Field> all = base.fields;
    // Offsets in the base table count from the start of the base: with the base at 16 in the
    // derived object, a field at 4 moves to 20.
    for (Field& field : all) field.offset += baseOffset;
    all.insert(all.end(), fields.begin(), fields.end());
    return {name, std::move(all), positional};
}

namespace {

// Unsigned types are written through signed ones of the same size, which keeps the bits: in one
// byte, 200 is stored as -56 and ReadInt gives 200 again.
void WriteInt(void* value, size_t size, int64_t number) {
    switch (size) { // instead of `memcpy`, which works only on little-endian machines
    case 1: *static_cast<int8_t*>(value) = static_cast<int8_t>(number); break;
    case 2: *static_cast<int16_t*>(value) = static_cast<int16_t>(number); break;
    case 4: *static_cast<int32_t*>(value) = static_cast<int32_t>(number); break;
    default: *static_cast<int64_t*>(value) = number;
    }
}

int64_t ReadInt(const void* value, const TypeInfo& type) {
    switch (type.size) {
    case 1: return type.isSigned ? *static_cast<const int8_t*>(value) : *static_cast<const uint8_t*>(value);
    case 2: return type.isSigned ? *static_cast<const int16_t*>(value) : *static_cast<const uint16_t*>(value);
    // Without the widening to int64_t, the two branches would share the type uint32_t and -1 would
    // come out as 4294967295.
    case 4: return type.isSigned ? int64_t{*static_cast<const int32_t*>(value)} : *static_cast<const uint32_t*>(value);
    default: return *static_cast<const int64_t*>(value);
    }
}

bool Fits(int64_t number, const TypeInfo& type) {
    // Eight bytes hold any int64_t, except a negative one in an unsigned type. The shifts below
    // would go too far at this size.
    if (type.size == 8) return type.isSigned || number >= 0;
    int bits = static_cast<int>(type.size) * 8;
    return type.isSigned ? number >= -(int64_t(1) << (bits - 1)) && number < (int64_t(1) << (bits - 1))
                         : number >= 0 && number < (int64_t(1) << bits);
}

std::string Shown(const Json& json) {
    std::string text = json.Dump();
    return text.size() > 40 ? text.substr(0, 40) + "…" : text;
}

} // namespace

std::string JsonReader::Place::Path() const {
    // The outer places come first. Member doors, index 2 and member color give doors[2].color;
    // only a member after something else gets a dot.
    std::string path = outer_ ? outer_->Path() : "";
    if (index_) return path + Format("[{0}]", *index_);
    if (isKey_) return path + Format("[\"{0}\"]", Excerpt(name_));
    return path + (path.empty() ? "" : ".") + std::string(name_);
}

void JsonReader::Fail(const Json& at, std::string_view reason) const {
    std::string path = place_ ? place_->Path() : "";
    throw DataError(Format("{0}:{1}: {2}{3}{4}", file_, at.Line(), path, path.empty() ? "" : ": ", reason));
}

void JsonReader::ReadMember(std::string_view name, const Json& json, void* record, const FieldTable& fields) {
    const Field* field = fields.Find(name);
    if (!field) {
        if (!strict_) return;
        std::vector<std::string_view> names;
        for (const Field& f : fields.fields) names.push_back(f.name);
        Fail(json, Format("{0} has no field \"{1}\"", fields.name, name) + DidYouMean(name, names));
    }
    // Set only after the lookup, so that an unknown name is reported at the record that lacks it.
    Place place(*this, name);
    Read(json, field->In(record), field->type());
}

void JsonReader::Expect(bool fits, const Json& json, const TypeInfo& type) const {
    if (!fits) Fail(json, Format("{0} is no {1}", Shown(json), type.name));
}

void JsonReader::Read(const Json& json, void* value, const TypeInfo& type) {
    // Null is refused when strict and otherwise leaves the value as it is. Optional, Pointer and
    // Custom types go on, as null can mean something to them. This comes first, so converters for
    // other kinds never see null.
    if (json.IsNull() && type.kind != TypeKind::Optional && type.kind != TypeKind::Pointer &&
        type.kind != TypeKind::Custom)
        return Expect(!strict_, json, type);
    // TypeOf keeps one static object per type, so equal addresses mean equal types.
    for (const JsonConverter& converter : converters)
        if (&converter.type() == &type) return converter.read(json, value, *this);
    switch (type.kind) {
    case TypeKind::Bool:
        Expect(json.Kind() == Json::Type::Bool, json, type);
        *static_cast<bool*>(value) = json.AsBool();
        break;
    case TypeKind::Int:
        // No integer equals 2.5, so a fraction fails the comparison. 300 passes it, but does not
        // fit a type of one byte.
        Expect(json.IsNumber() && json.AsDouble() == static_cast<double>(json.AsInt()) && Fits(json.AsInt(), type),
               json, type);
        WriteInt(value, type.size, json.AsInt());
        break;
    case TypeKind::Float:
        Expect(json.IsNumber(), json, type);
        if (type.size == sizeof(float)) *static_cast<float*>(value) = static_cast<float>(json.AsDouble());
        else *static_cast<double*>(value) = json.AsDouble();
        break;
    case TypeKind::Text:
        Expect(json.IsText(), json, type);
        *static_cast<std::string*>(value) = json.AsText();
        break;
    case TypeKind::Enum: ReadEnum(json, value, type); break;
    case TypeKind::Record: ReadRecord(json, value, type.fields()); break;
    case TypeKind::List: ReadList(json, value, type); break;
    case TypeKind::Map: ReadMap(json, value, type); break;
    case TypeKind::Optional:
    case TypeKind::Pointer:
        // Makes a fresh default value even if one was there. For a Pointer, others that share the
        // old object keep it unchanged.
        type.resize(value, json.IsNull() ? 0 : 1);
        if (!json.IsNull()) Read(json, const_cast<void*>(type.at(value, 0)), type.element());
        break;
    case TypeKind::Custom: type.read(json, value, *this); break;
    }
}

/// Our own files name the member. Other files may contain its number.
void JsonReader::ReadEnum(const Json& json, void* value, const TypeInfo& type) const {
    if (json.Kind() == Json::Type::Int && !strict_) return WriteInt(value, type.size, json.AsInt());
    const EnumInfo& members = type.enumeration();
    auto member = json.IsText() ? members.Parse(json.AsText()) : std::nullopt;
    if (!member) Fail(json, Format("{0} is no {1}", Shown(json), type.name) + DidYouMean(json.AsText(), members.names));
    WriteInt(value, type.size, *member);
}

/// Reads an object, or a list of the fields in order.
void JsonReader::ReadRecord(const Json& json, void* value, const FieldTable& fields) {
    if (json.IsList()) {
        if (json.Items().size() > fields.fields.size())
            Fail(json, Format("{0} has only {1} fields", fields.name, fields.fields.size()));
        for (size_t i = 0; i < json.Items().size(); i++) {
            const Field& field = fields.fields[i];
            Place place(*this, field.name);
            Read(json.Items()[i], field.In(value), field.type());
        }
    } else {
        if (!json.IsObject()) Fail(json, Format("{0} is no {1}", Shown(json), fields.name));
        for (auto& [name, member] : json.Entries()) ReadMember(name, member, value, fields);
    }
    // A list has filled the first fields by position, so the search for missing ones starts behind
    // them: at index 2 after two items.
    for (size_t i = json.Items().size(); i < fields.fields.size(); i++)
        if (fields.fields[i].marks & RequiredMark && !json.Find(fields.fields[i].name))
            Fail(json, Format("{0} needs \"{1}\"", fields.name, fields.fields[i].name));
}

void JsonReader::ReadList(const Json& json, void* value, const TypeInfo& type) {
    Expect(json.IsList(), json, type);
    auto& items = json.Items();
    type.resize(value, 0); // cleared first, so that all elements start with default values
    // A std::array cannot change its size, so one of 3 elements refuses 2 items. Other lists get
    // all their elements here, before any address is taken, so none moves during the loop.
    if (!type.resize(value, items.size()))
        Fail(json, Format("needs {0} elements, not {1}", type.count(value), items.size()));
    for (size_t i = 0; i < items.size(); i++) {
        Place place(*this, i);
        Read(items[i], const_cast<void*>(type.at(value, i)), type.element());
    }
}

void JsonReader::ReadMap(const Json& json, void* value, const TypeInfo& type) {
    Expect(json.IsObject(), json, type);
    const TypeInfo& keyType = type.key();
    for (auto& [name, member] : json.Entries()) {
        Place place(*this, name, true);
        // Keys go through Read, so enumeration names and number ranges are checked as for other
        // values. The key type needs a default constructor, as make is null without one.
        auto key = keyType.make();
        // Keys in Json are texts, so for whole-number keys "12" becomes 12. Text that does not
        // parse stays text and fails as no whole number.
        auto number = keyType.kind == TypeKind::Int ? ParseInt(name) : std::nullopt;
        Read(number ? Json(*number) : Json(name), key.get(), keyType);
        // The map is not cleared: new keys join the old entries, and a known key is read into its
        // existing value.
        Read(member, type.insert(value, key.get()), type.element());
    }
}

Json ToJson(const void* value, const TypeInfo& type, JsonStyle style) {
    for (const JsonConverter& converter : style.converters)
        if (&converter.type() == &type) return converter.write(value);
    switch (type.kind) {
    case TypeKind::Bool: return *static_cast<const bool*>(value);
    case TypeKind::Int: return ReadInt(value, type);
    case TypeKind::Float:
        return type.size == sizeof(float) ? Json(*static_cast<const float*>(value))
                                          : Json(*static_cast<const double*>(value));
    case TypeKind::Text: return *static_cast<const std::string*>(value);
    case TypeKind::Enum: return NameOf(type.enumeration(), static_cast<int>(ReadInt(value, type)));
    case TypeKind::Record: {
        const FieldTable& fields = type.fields();
        Json json = fields.positional ? Json(Json::List()) : Json::Object();
        // A default object to compare with. Positional records write every value, as a gap would
        // shift the later ones. Without a default constructor there is nothing to compare, so all
        // fields are written.
        std::shared_ptr<void> plain = style.skipDefaults && !fields.positional && type.make ? type.make() : nullptr;
        for (const Field& field : fields.fields) {
            if (plain && SameFields(field.In(value), field.In(plain.get()), field.type())) continue;
            Json member = ToJson(field.In(value), field.type(), style);
            if (fields.positional) json.Add(std::move(member));
            else json.Set(field.name, std::move(member));
        }
        return json;
    }
    case TypeKind::List: {
        Json::List items;
        for (size_t i = 0; i < type.count(value); i++)
            items.push_back(ToJson(type.at(value, i), type.element(), style));
        return items;
    }
    case TypeKind::Map: {
        Json json = Json::Object();
        type.each(value, [&](const void* key, const void* element) {
            Json name = ToJson(key, type.key());
            // A whole-number key 12 is written as "12", which ReadMap turns back into a number.
            json.Set(name.IsText() ? name.AsText() : name.Dump(), ToJson(element, type.element(), style));
        });
        return json;
    }
    case TypeKind::Optional:
    case TypeKind::Pointer: return type.count(value) ? ToJson(type.at(value, 0), type.element(), style) : Json();
    case TypeKind::Custom: return type.write(value);
    }
    return {};
}

bool SameFields(const void* a, const void* b, const TypeInfo& type) {
    switch (type.kind) {
    case TypeKind::Record: {
        auto& fields = type.fields().fields;
        return std::ranges::all_of(
            fields, [&](const Field& field) { return SameFields(field.In(a), field.In(b), field.type()); });
    }
    case TypeKind::List:
    case TypeKind::Optional:
    case TypeKind::Pointer:
        // The count is 0 or 1 for Optional and Pointer, so two empty ones are equal. Pointers
        // compare by what they hold, not by address.
        if (type.count(a) != type.count(b)) return false;
        for (size_t i = 0; i < type.count(a); i++)
            if (!SameFields(type.at(a, i), type.at(b, i), type.element())) return false;
        return true;
    case TypeKind::Text: return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case TypeKind::Float:
        return type.size == sizeof(float) ? *static_cast<const float*>(a) == *static_cast<const float*>(b)
                                          : *static_cast<const double*>(a) == *static_cast<const double*>(b);
    // Custom types can only read and write, so two values are equal if they are written alike.
    case TypeKind::Map:
    case TypeKind::Custom: return ToJson(a, type) == ToJson(b, type);
    default: return ReadInt(a, type) == ReadInt(b, type);
    }
}
