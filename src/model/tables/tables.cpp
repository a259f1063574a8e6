/*
 * Keeps a registry of table classes, reads tables from JSON with the help of their type
 * descriptions, and checks all table files for broken references. Loading picks a class by
 * contract and name, fills a new instance and returns it as its contract. The check reads the
 * files first, then collects the rows and icons that values may refer to, and only then walks
 * through the values, since a table may refer to one that is read after it. Faults are collected
 * as text, so that one run can report many.
 */
#include "model/tables/tables.h"

#include "engine/audio/audio.h"
#include "engine/canvas/graphics.h"
#include "engine/display/mesh.h"
#include "engine/scene/scene_object.h"

namespace {

// A static inside a function exists from the first call on, so `Register` can be called even while
// global variables are being initialised.
std::vector<const TableClass*>& Classes() {
    static std::vector<const TableClass*> classes;
    return classes;
}

const TableClass* Named(std::string_view name) {
    for (const TableClass* table : Classes())
        if (table->Name() == name) return table;
    return nullptr;
}

/// Names the table class if the file has another name: { "table": "DefaultItemsBase", … }.
constexpr std::string_view ClassMember = "table";

// The part after the last slash is the name: "tables/NoiseSettingsBase" gives "NoiseSettingsBase".
// Without a slash, `rfind` returns npos, npos + 1 is 0, and the whole path is the name. The result
// is a view, so `json` and `path` must stay alive while it is used.
std::string_view ClassNameOf(const Json& json, std::string_view path) {
    const Json* named = json.Find(ClassMember);
    return named ? std::string_view(named->AsText()) : path.substr(path.rfind('/') + 1);
}

std::string ShippedPath(const TableClass& table) { return "tables/" + std::string(table.Name()); }

/// Visits a value and everything inside it, with the path to it and its field.
using Visitor =
    std::function<void(const void* value, const TypeInfo& type, const std::string& path, const Field* field)>;
// Visits a value before its parts and builds paths such as "rewards[2].amount". Elements of lists
// and maps get no field, so a mark on a list does not count for its elements. The content of an
// optional or a pointer keeps the path and the field of its holder.
void Walk(const void* value, const TypeInfo& type, const std::string& path, const Field* field, const Visitor& visit) {
    visit(value, type, path, field);
    switch (type.kind) {
    case TypeKind::Record:
        for (const Field& f : type.fields().fields)
            Walk(f.In(value), f.type(), (path.empty() ? "" : path + ".") + std::string(f.name), &f, visit);
        break;
    case TypeKind::List:
        for (size_t i = 0; i < type.count(value); i++)
            Walk(type.at(value, i), type.element(), Format("{0}[{1}]", path, i), nullptr, visit);
        break;
    case TypeKind::Map:
        type.each(value, [&](const void* key, const void* element) {
            // The key is written as JSON, so text appears in quotes. Key and element share this
            // path, and a fault in either is reported under it.
            std::string below = Format("{0}[{1}]", path, ToJson(key, type.key()).Dump());
            Walk(key, type.key(), below, nullptr, visit);
            Walk(element, type.element(), below, nullptr, visit);
        });
        break;
    case TypeKind::Optional:
    case TypeKind::Pointer:
        // An empty optional or a null pointer has been visited itself, but there is nothing below
        // it.
        if (type.count(value)) Walk(type.at(value, 0), type.element(), path, field, visit);
        break;
    default: break;
    }
}

// Empty if the elements are not records or have no marked field. `SecondRow` then skips the list.
std::vector<const Field*> KeysOf(const TypeInfo& row) {
    std::vector<const Field*> keys;
    if (row.kind == TypeKind::Record)
        for (const Field& field : row.fields().fields)
            if (field.marks & KeyMark) keys.push_back(&field);
    return keys;
}

// Text loses its JSON quotes here, so a log shows Coins and not "Coins".
std::string ValueText(const void* record, const Field& field) {
    Json json = ToJson(field.In(record), field.type());
    return json.IsText() ? json.AsText() : json.Dump();
}

// Joins all key fields, so two rows are equal only if the whole combination is.
std::string KeyText(const void* row, const std::vector<const Field*>& keys) {
    std::vector<std::string> parts;
    for (const Field* key : keys) parts.push_back(ValueText(row, *key));
    return Join(parts, ", ");
}

/// Does not check whether templates exist. `Tables::Check` does that.
constexpr JsonConverter PlainTemplates[] = {
    {&TypeOf<Template>,
     [](const Json& json, void* value, JsonReader& reader) { reader.Read(json, static_cast<Template*>(value)->name); },
     nullptr}};

// `resources` is null for a table that does not come from a file. It then has no palette, and
// `ResourcesOf` throws if a field asks for files.
std::shared_ptr<void> Read(const TableClass& table, const Json& json, std::string_view file, Resources* resources) {
    auto instance = table.type().make();
    JsonReader reader(file);
    reader.context = resources;
    reader.converters = PlainTemplates;
    // Keeps the palette alive while reading, as the reader gets only a plain pointer to it.
    auto palette = resources ? resources->Find("palette") : nullptr;
    reader.palette = palette.get();
    if (!json.Find(ClassMember)) {
        reader.Read(json, instance.get(), table.type());
        return instance;
    }
    // The `table` member selects the class and is not data of the table, so the reader gets a copy
    // of the members without it.
    Json::Members rows = json.Entries();
    std::erase_if(rows, [](auto& member) { return member.first == ClassMember; });
    reader.Read(Json::Object(std::move(rows)), instance.get(), table.type());
    return instance;
}

} // namespace

std::string FieldsText(const void* record, const FieldTable& fields) {
    std::vector<std::string> parts;
    for (const Field& field : fields.fields) parts.push_back(std::string(field.name) + ": " + ValueText(record, field));
    return Join(parts, ", ");
}

// Stores only the address, so `table` must live as long as the registry is used. The result is
// always true and lets the call initialise a variable.
bool Tables::Register(const TableClass& table) {
    Classes().push_back(&table);
    return true;
}

void Tables::BindAll(Container& container) {
    for (const TableClass* table : Classes())
        if (table->boundBy == BoundBy::Program) table->bind(container);
}

// Without a name, the first class registered for the contract is taken. With a name, both must
// match, so a file cannot bring in a class of another contract.
const TableClass& Tables::ClassOf(TypeId contract, std::string_view name) {
    for (const TableClass* table : Classes())
        if (table->contract == contract && (name.empty() || table->Name() == name)) return *table;
    throw DataError(Format("There is no table class {0} for {1}", name, NameOf(contract)));
}

// Returns null if the file is missing, but throws if no class fits. Without a path, the first
// class of the contract only decides which file is read; the `table` member in that file can still
// select another class of the contract.
std::shared_ptr<void> Tables::Load(TypeId contract, Resources& resources, std::string_view path) {
    std::string file = path.empty() ? ShippedPath(ClassOf(contract)) : std::string(path);
    auto json = resources.Find(file);
    if (!json) return nullptr;
    const TableClass& table = ClassOf(contract, ClassNameOf(*json, file));
    return table.asContract(Read(table, *json, Resources::FileOf(file), &resources));
}

Resources& Tables::ResourcesOf(const JsonReader& reader) {
    if (!reader.context) throw DataError("A table from a server cannot name files");
    return *static_cast<Resources*>(reader.context);
}

// There is no path that could give a class name, so the name comes from the `table` member alone.
std::shared_ptr<void> Tables::FromJson(TypeId contract, const Json& json) {
    const TableClass& table = ClassOf(contract, json[ClassMember].AsText());
    return table.asContract(Read(table, json, table.Name(), nullptr));
}

namespace {

struct TableFile {
    std::string path;
    const TableClass* table;
    std::shared_ptr<void> instance;

    // False for a variant, which is a file under another name that selects its class with the
    // `table` member.
    bool IsShipped() const { return path == ShippedPath(*table); }
};

// A file that cannot be read adds a fault and is left out of the result, so the others are still
// checked.
std::vector<TableFile> ReadAll(Resources& resources, std::vector<std::string>& faults) {
    std::vector<TableFile> files;
    for (std::string_view folder : {"tables", "BaseGameLoop"}) {
        for (const std::string& path : resources.List(folder)) {
            try {
                auto json = resources.Load(path);
                std::string_view name = ClassNameOf(*json, path);
                const TableClass* table = Named(name);
                // In "tables", every file must belong to a class. In the other folder, an unknown
                // name is a fault only if a `table` member shows that the file is meant as a
                // table.
                if (!table && folder != "tables" && !json->Find(ClassMember))
                    continue; // another kind of file, for scenarios
                if (!table) throw DataError(Format("{0}: there is no table class {1}", Resources::FileOf(path), name));
                files.push_back({path, table, Read(*table, *json, Resources::FileOf(path), &resources)});
            } catch (const DataError& error) {
                faults.push_back(error.what());
            }
        }
    }
    // Asks whether the file exists and not whether it was read, so a damaged file is not reported
    // as missing too.
    for (const TableClass* table : Classes())
        if (!resources.Has(ShippedPath(*table)))
            faults.push_back(Resources::FileOf(ShippedPath(*table)) + " is missing");
    return files;
}

/// Everything that tables can refer to, with the table that defines it.
struct Known {
    struct Rows {
        std::string_view table;
        std::set<int> values;
    };
    const Resources& resources;
    // The key is the address of the description, so each enumeration must have exactly one.
    std::map<const EnumInfo*, Rows> rows;
    std::set<std::string, std::less<>> icons;

    Known(const std::vector<TableFile>& files, Resources& resources) : resources(resources) {
        for (const TableFile& file : files) {
            // Variants define nothing. Otherwise a row that exists only in a variant would hide a
            // gap in the shipped table.
            if (!file.IsShipped()) continue;
            auto note = [&](const void* value, const TypeInfo& type, const std::string&, const Field* field) {
                if (!field || !(field->marks & DefinesMark)) return;
                Rows& defined = rows[&type.enumeration()];
                defined.table = file.table->Name();
                // Reads the value as an int, so enumerations with this mark must be stored as one.
                defined.values.insert(*static_cast<const int*>(value));
            };
            Walk(file.instance.get(), file.table->type(), "", nullptr, note);
        }
        for (const std::string& path : resources.List("icons"))
            for (auto& [name, icon] : resources.Load(path)->Entries()) icons.insert(name);
    }

    /// Describes what is wrong with a value. Empty if nothing is.
    std::string FaultOf(const void* value, const TypeInfo& type) const {
        if (type.kind == TypeKind::Enum) {
            const EnumInfo& members = type.enumeration();
            int number = *static_cast<const int*>(value);
            auto found = rows.find(&members);
            // If no shipped table defines the enumeration, any value is accepted. `None` is
            // accepted without a row.
            if (found == rows.end() || found->second.values.contains(number) || members.NameOf(number) == "None")
                return "";
            return Format("{0} has no row for {1}", found->second.table, NameOf(members, number));
        }
        // Types are compared by address, which relies on `TypeOf` returning the same object for a
        // type each time.
        if (&type == &TypeOf<std::shared_ptr<const Sprite>>()) {
            auto& sprite = *static_cast<const std::shared_ptr<const Sprite>*>(value);
            return !sprite || icons.contains(sprite->Name()) ? "" : Format("there is no icon {0}", sprite->Name());
        }
        if (&type == &TypeOf<Template>())
            return FaultOfFile("template", "templates/", static_cast<const Template*>(value)->name);
        if (&type == &TypeOf<AudioClip>()) {
            auto& name = static_cast<const AudioClip*>(value)->name;
            // Only the part before a colon names the file: "step:2" looks for "sounds/step".
            // Without a colon, `find` returns npos and the whole name is used.
            return FaultOfFile("sound", "sounds/", name.substr(0, name.find(':')));
        }
        if (type.kind == TypeKind::List) return SecondRow(value, type);
        return "";
    }

    std::string FaultOfFile(std::string_view kind, std::string folder, const std::string& name) const {
        // An empty name refers to nothing and is no fault.
        return name.empty() || resources.Has(folder + name) ? "" : Format("there is no {0} {1}", kind, name);
    }

    // Stops at the first repetition: the keys 1, 2, 1, 2 give only "a second row for 1".
    static std::string SecondRow(const void* list, const TypeInfo& type) {
        auto keys = KeysOf(type.element());
        std::set<std::string> seen;
        for (size_t i = 0; !keys.empty() && i < type.count(list); i++) {
            std::string key = KeyText(type.at(list, i), keys);
            if (!seen.insert(key).second) return "a second row for " + key;
        }
        return "";
    }
};

/// Checks that all meshes in scenes and templates exist.
void CheckMeshes(Resources& resources, std::vector<std::string>& faults) {
    // Created when the first mesh name turns up and then used for all files.
    std::optional<Meshes> meshes;
    // `look` takes the file for its messages from here, so this must be set before each search.
    std::string path;
    std::function<void(const Json&)> look = [&](const Json& value) {
        if (value.IsList())
            for (const Json& element : value.Items()) look(element);
        if (!value.IsObject()) return;
        for (auto& [name, member] : value.Entries()) {
            // Searches below every member, whatever its name, so meshes are found at any depth.
            look(member);
            if (name != "mesh" || member.AsText().empty()) continue;
            if (!meshes) meshes.emplace(resources, Palette(resources));
            if (!meshes->Find(member.AsText()))
                faults.push_back(
                    Format("{0}:{1}: there is no mesh {2}", Resources::FileOf(path), member.Line(), member.AsText()));
        }
    };
    for (std::string_view folder : {"templates", "scenes"})
        for (const std::string& file : resources.List(folder)) {
            path = file;
            look(*resources.Load(file));
        }
}

} // namespace

std::vector<std::string> Tables::Check(Resources& resources) {
    std::vector<std::string> faults;
    const std::vector<TableFile> files = ReadAll(resources, faults);
    const Known known(files, resources);
    // Refers to `known` on the stack, so a `TableCheck` must not keep it after this function
    // returns.
    const TableCheck::Follower follow = [&](const void* record, const TypeInfo& type, const std::string& path,
                                            TableCheck& check) {
        // Starts from the given path, so that faults inside a nested record still show where it is
        // in the table.
        Walk(record, type, path, nullptr, [&](auto* value, const TypeInfo& type, const std::string& path, auto*) {
            std::string fault = known.FaultOf(value, type);
            check.Expect(fault.empty(), "{0}: {1}", path, fault);
        });
    };
    for (const TableFile& file : files) {
        TableCheck check(resources, Resources::FileOf(file.path), file.IsShipped(), follow, faults);
        follow(file.instance.get(), file.table->type(), "", check);
        // If the check of one table throws, that becomes a fault of its file, and the loop goes on
        // with the next.
        try {
            if (file.table->check) file.table->check(file.instance.get(), check);
        } catch (const std::exception& error) {
            check.Expect(false, "{0}", error.what());
        }
    }
    CheckMeshes(resources, faults);
    return faults;
}
