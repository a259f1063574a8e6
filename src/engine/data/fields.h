// Structs that describe their fields once. Tables, scenes, saves, JSON and analytics all read that description.
//
//     struct LockedDoorVo {
//         EDoorType doorType{};
//         std::vector<ItemVo> resources;
//         FIELDS(LockedDoorVo, (doorType, Required()), resources)
//     };
//
// DERIVED_FIELDS(Door, Thing, …) adds to the fields of a base class. A class that adds none needs nothing.
// FIELDS_OF(Type, …), at namespace scope, describes a type that is not ours.
#pragma once

#include "engine/data/enums.h"
#include "engine/data/json.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <unordered_map>
#include <utility>

struct TypeInfo;
struct FieldTable;
class JsonReader;

enum class TypeKind { Bool, Int, Float, Text, Enum, Record, List, Map, Optional, Pointer, Custom };

/// Reads and writes values of one type by their address. Comments such as "List, Map" name the kinds that set a member.
struct TypeInfo {
    TypeKind kind{};
    std::string_view name;
    size_t size = 0;
    bool isSigned = true;                       // Int
    const EnumInfo& (*enumeration)() = nullptr; // Enum
    const FieldTable& (*fields)() = nullptr;    // Record
    const TypeInfo& (*element)() = nullptr;     // List, Map (its values), Optional, Pointer
    const TypeInfo& (*key)() = nullptr;         // Map

    size_t (*count)(const void* value) = nullptr;                // List, Map; Optional and Pointer: 0 or 1
    const void* (*at)(const void* list, size_t index) = nullptr; // List; Optional and Pointer: index 0
    /// List, Optional, Pointer: resizes it to that many default elements. False if the count is fixed and different.
    bool (*resize)(void* value, size_t count) = nullptr;
    /// Map: finds or adds the value of a key, and visits all values.
    void* (*insert)(void* map, const void* key) = nullptr;
    void (*each)(const void* map, const std::function<void(const void* key, const void* value)>& visit) = nullptr;

    void (*read)(const Json& json, void* value, JsonReader& reader) = nullptr; // Custom
    Json (*write)(const void* value) = nullptr;
    const void* extra = nullptr;               // Custom: `CustomField<T>::Extra()`, if it exists
    std::shared_ptr<void> (*make)() = nullptr; // makes a default value; null if the type has no default constructor
};

/// A property of a field, such as `Required()`. The game's own marks start at `FirstOwnMark`.
struct Mark {
    uint32_t bits = 0;
    const char* text = nullptr;
};
constexpr uint32_t RequiredMark = 1; // files must contain the field
constexpr uint32_t FirstOwnMark = 1 << 8;
constexpr Mark Required() { return {RequiredMark}; }
/// The name of the field in files, if it differs from the member's name.
constexpr Mark Named(const char* name) { return {0, name}; }

struct Field {
    std::string_view name;
    size_t offset;
    const TypeInfo& (*type)();
    uint32_t marks;
    std::string_view member; // name of the member in the struct

    const void* In(const void* record) const { return static_cast<const char*>(record) + offset; }
    void* In(void* record) const { return static_cast<char*>(record) + offset; }
};

struct FieldTable {
    std::string_view name;
    /// The fields of base classes come first.
    std::vector<Field> fields;
    bool positional = false; // files write the values as a list, without the names of the fields

    const Field* Find(std::string_view field) const;
    FieldTable After(const FieldTable& base, size_t baseOffset) &&; // puts the fields of a base class first
};

template <class T>
const TypeInfo& TypeOf();

/// Specialise for a type that reads and writes itself: `static void Read(const Json&, T&, JsonReader&)`,
/// `static Json Write(const T&)`, `static constexpr std::string_view Name`.
template <class T>
struct CustomField;

/// In files a member `speed_` is called "speed".
Field FieldEntry(const TypeInfo& (*type)(), std::string_view member, size_t offset,
                 std::initializer_list<Mark> marks = {});

#define FIELDS_PARENS ()
#define FIELDS_AGAIN1(...) FIELDS_AGAIN2(FIELDS_AGAIN2(FIELDS_AGAIN2(FIELDS_AGAIN2(__VA_ARGS__))))
#define FIELDS_AGAIN2(...) FIELDS_AGAIN3(FIELDS_AGAIN3(FIELDS_AGAIN3(FIELDS_AGAIN3(__VA_ARGS__))))
#define FIELDS_AGAIN3(...) FIELDS_AGAIN4(FIELDS_AGAIN4(FIELDS_AGAIN4(FIELDS_AGAIN4(__VA_ARGS__))))
#define FIELDS_AGAIN4(...) __VA_ARGS__
#define FIELDS_EACH(...) __VA_OPT__(FIELDS_AGAIN1(FIELDS_STEP(__VA_ARGS__)))
#define FIELDS_STEP(field, ...) FIELDS_ENTRY(field) __VA_OPT__(FIELDS_NEXT FIELDS_PARENS(__VA_ARGS__))
#define FIELDS_NEXT() FIELDS_STEP
#define FIELDS_SECOND(a, b, ...) b
#define FIELDS_PROBE(...) ~, FIELDS_MARKED
#define FIELDS_PICK(...) FIELDS_SECOND(__VA_ARGS__)
#define FIELDS_ENTRY(field) FIELDS_PICK(FIELDS_PROBE field, FIELDS_PLAIN, ~)(field)
#define FIELDS_PLAIN(field) FieldEntry(&TypeOf<decltype(Self::field)>, #field, offsetof(Self, field)),
#define FIELDS_MARKED(field) FIELDS_WITH field
#define FIELDS_WITH(field, ...)                                                                                        \
    FieldEntry(&TypeOf<decltype(Self::field)>, #field, offsetof(Self, field), {__VA_ARGS__}),

#define FIELDS(Type, ...)                                                                                              \
    template <class Self = Type>                                                                                       \
    static const FieldTable& Fields() {                                                                                \
        static const FieldTable table{#Type, {FIELDS_EACH(__VA_ARGS__)}};                                              \
        return table;                                                                                                  \
    }

#define DERIVED_FIELDS(Type, Base, ...)                                                                                \
    template <class Self = Type>                                                                                       \
    static const FieldTable& Fields() {                                                                                \
        static const FieldTable table =                                                                                \
            FieldTable{#Type, {FIELDS_EACH(__VA_ARGS__)}}.After(Base::Fields(), BaseOffset<Self, Base>());             \
        return table;                                                                                                  \
    }

template <class T>
struct OutsideFields;

#define FIELDS_OF(Type, ...)                                                                                           \
    template <>                                                                                                        \
    struct OutsideFields<Type> {                                                                                       \
        template <class Self = Type>                                                                                   \
        static const FieldTable& Fields() {                                                                            \
            static const FieldTable table{#Type, {FIELDS_EACH(__VA_ARGS__)}, true};                                    \
            return table;                                                                                              \
        }                                                                                                              \
    };

template <class T, class Base>
size_t BaseOffset() {
    alignas(T) char room[sizeof(T)]; // for an object that is never made, as only its address is needed
    Base* base = reinterpret_cast<T*>(room);
    return reinterpret_cast<char*>(base) - room;
}

template <class T>
concept Described = requires {
    T::Fields();
}
|| requires { OutsideFields<T>::Fields(); };

// --- JSON ---

/// Replaces the way in which values of one type are read and written. Pass it to a `JsonReader` or a `JsonStyle`.
struct JsonConverter {
    const TypeInfo& (*type)();
    void (*read)(const Json& json, void* value, JsonReader& reader);
    Json (*write)(const void* value);
};

/// Reads content strictly: an unknown name, a wrong type or a missing required field throws a `DataError` with file,
/// line, path and reason. Without `strict`, for data from outside or from an older version, unknown names and nulls are
/// skipped.
class JsonReader {
public:
    explicit JsonReader(std::string_view file, bool strict = true) : file_(file), strict_(strict) {}

    void Read(const Json& json, void* value, const TypeInfo& type);
    template <class T>
    void Read(const Json& json, T& value) {
        Read(json, &value, TypeOf<T>());
    }
    /// Reads a single member into a record.
    void ReadMember(std::string_view name, const Json& json, void* record, const FieldTable& fields);

    [[noreturn]] void Fail(const Json& at, std::string_view reason) const;

    /// An object that custom types need while they are read, such as the scene that is being built.
    void* context = nullptr;
    /// Colours that files may give by name. If null, files must write "#RRGGBB".
    const Json* palette = nullptr;

    /// Names the place for error messages while this object lives: a member, or an element of a list or map. The name
    /// is not copied.
    class Place {
    public:
        Place(JsonReader& reader, std::string_view name, bool isKey = false)
            : reader_(reader), outer_(std::exchange(reader.place_, this)), name_(name), isKey_(isKey) {}
        Place(JsonReader& reader, size_t index) : Place(reader, std::string_view()) { index_ = index; }
        Place(JsonReader&, std::string&&) = delete;
        ~Place() { reader_.place_ = outer_; }
        Place(const Place&) = delete;

    private:
        friend class JsonReader;
        std::string Path() const;

        JsonReader& reader_;
        const Place* outer_;
        std::string_view name_;
        bool isKey_;
        std::optional<size_t> index_;
    };

    std::span<const JsonConverter> converters;

private:
    void Expect(bool fits, const Json& json, const TypeInfo& type) const;
    void ReadEnum(const Json& json, void* value, const TypeInfo& type) const;
    void ReadRecord(const Json& json, void* value, const FieldTable& fields);
    void ReadList(const Json& json, void* value, const TypeInfo& type);
    void ReadMap(const Json& json, void* value, const TypeInfo& type);

    std::string_view file_;
    bool strict_;
    const Place* place_ = nullptr; // the innermost one
};

struct JsonStyle {
    bool skipDefaults = false; // leaves out fields with their default value
    std::span<const JsonConverter> converters = {};
};

Json ToJson(const void* value, const TypeInfo& type, JsonStyle style = {});
template <class T>
Json ToJson(const T& value, JsonStyle style = {}) {
    return ToJson(&value, TypeOf<T>(), style);
}

template <class T>
T FromJson(const Json& json, std::string_view file = "json", bool strict = true) {
    T value{};
    JsonReader(file, strict).Read(json, value);
    return value;
}

/// Whether two values of a described type are equal.
bool SameFields(const void* a, const void* b, const TypeInfo& type);
template <class T>
bool SameFields(const T& a, const T& b) {
    return SameFields(&a, &b, TypeOf<T>());
}

// --- descriptions of C++ types ---

namespace fields_detail {

/// Returns a pointer that deletes the object with `destroy`. `std::make_shared` would create a class for each type.
std::shared_ptr<void> Owned(void* made, void (*destroy)(void*));

/// The common part of all descriptions. `constexpr`, so that hundreds of them need no code when the program starts.
template <class T>
constexpr TypeInfo Basic(TypeKind kind, std::string_view name) {
    TypeInfo info;
    info.kind = kind;
    info.name = name;
    info.size = sizeof(T);
    if constexpr (std::is_default_constructible_v<T> && std::is_destructible_v<T>)
        info.make = [] { return Owned(new T(), [](void* made) { delete static_cast<T*>(made); }); };
    return info;
}

template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {};
template <class T>
struct IsList<std::deque<T>> : std::true_type {};
template <class T, size_t N>
struct IsList<std::array<T, N>> : std::true_type {};
template <class T>
struct IsMap : std::false_type {};
template <class K, class V, class C>
struct IsMap<std::map<K, V, C>> : std::true_type {};
template <class K, class V, class H>
struct IsMap<std::unordered_map<K, V, H>> : std::true_type {};
template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};
template <class T>
struct IsShared : std::false_type {};
template <class T>
struct IsShared<std::shared_ptr<T>> : std::true_type {};

template <class T>
constexpr TypeInfo Describe() {
    if constexpr (requires { CustomField<T>::Name; }) {
        TypeInfo info = Basic<T>(TypeKind::Custom, CustomField<T>::Name);
        info.read = [](const Json& json, void* value, JsonReader& reader) {
            CustomField<T>::Read(json, *static_cast<T*>(value), reader);
        };
        info.write = [](const void* value) { return CustomField<T>::Write(*static_cast<const T*>(value)); };
        if constexpr (requires { CustomField<T>::Extra(); }) info.extra = CustomField<T>::Extra();
        return info;
    } else if constexpr (std::is_same_v<T, bool>) {
        return Basic<T>(TypeKind::Bool, "true or false");
    } else if constexpr (std::is_integral_v<T>) {
        TypeInfo info = Basic<T>(TypeKind::Int, "whole number");
        info.isSigned = std::is_signed_v<T>;
        return info;
    } else if constexpr (std::is_floating_point_v<T>) {
        return Basic<T>(TypeKind::Float, "number");
    } else if constexpr (std::is_same_v<T, std::string>) {
        return Basic<T>(TypeKind::Text, "text");
    } else if constexpr (std::is_enum_v<T>) {
        static_assert(DescribedEnum<T>, "declare the enumeration with ENUM");
        TypeInfo info = Basic<T>(TypeKind::Enum, EnumSourceOf(T{}).name);
        info.enumeration = &EnumOf<T>;
        return info;
    } else if constexpr (IsList<T>::value) {
        TypeInfo info = Basic<T>(TypeKind::List, "list");
        info.element = &TypeOf<typename T::value_type>;
        info.count = [](const void* list) { return static_cast<const T*>(list)->size(); };
        info.at = [](const void* list, size_t i) -> const void* { return &(*static_cast<const T*>(list))[i]; };
        info.resize = [](void* list, size_t count) {
            if constexpr (requires(T & t) { t.resize(1); }) static_cast<T*>(list)->resize(count);
            return static_cast<T*>(list)->size() == count;
        };
        return info;
    } else if constexpr (IsMap<T>::value) {
        TypeInfo info = Basic<T>(TypeKind::Map, "object");
        info.key = &TypeOf<typename T::key_type>;
        info.element = &TypeOf<typename T::mapped_type>;
        info.count = [](const void* map) { return static_cast<const T*>(map)->size(); };
        info.insert = [](void* map, const void* key) -> void* {
            return &(*static_cast<T*>(map))[*static_cast<const typename T::key_type*>(key)];
        };
        info.each = [](const void* map, const std::function<void(const void*, const void*)>& visit) {
            for (auto& [key, value] : *static_cast<const T*>(map)) visit(&key, &value);
        };
        return info;
    } else if constexpr (IsOptional<T>::value || IsShared<T>::value) {
        TypeInfo info = Basic<T>(IsOptional<T>::value ? TypeKind::Optional : TypeKind::Pointer, "value or null");
        using Element = std::remove_const_t<std::remove_reference_t<decltype(*std::declval<T&>())>>;
        info.element = &TypeOf<Element>;
        info.count = [](const void* value) -> size_t { return *static_cast<const T*>(value) ? 1 : 0; };
        info.at = [](const void* value, size_t) -> const void* { return &**static_cast<const T*>(value); };
        info.resize = [](void* value, size_t count) {
            T& holder = *static_cast<T*>(value);
            if (!count) holder = T{};
            else if constexpr (IsOptional<T>::value) holder.emplace();
            else holder = std::make_shared<Element>();
            return true;
        };
        return info;
    } else if constexpr (requires { T::Fields(); }) {
        TypeInfo info = Basic<T>(TypeKind::Record, "record");
        info.fields = []() -> const FieldTable& { return T::template Fields<T>(); };
        return info;
    } else {
        TypeInfo info = Basic<T>(TypeKind::Record, "record");
        info.fields = []() -> const FieldTable& { return OutsideFields<T>::Fields(); };
        return info;
    }
}

} // namespace fields_detail

template <class T>
const TypeInfo& TypeOf() {
    static const TypeInfo info = fields_detail::Describe<T>();
    return info;
}
// Compiled once, because nearly every file describes these types.
extern template const TypeInfo& TypeOf<bool>();
extern template const TypeInfo& TypeOf<int>();
extern template const TypeInfo& TypeOf<float>();
extern template const TypeInfo& TypeOf<std::string>();
