/*
 * Keeps a registry of table classes and turns JSON resources into instances of them. Load and
 * FromJson find the class by its contract, let Read fill a new instance, and hand it out as that
 * contract. Check works over whole folders: it first reads every file, then gathers what the
 * shipped tables define, and only then looks for repeated keys and for names without a row.
 * Lookups see just the classes registered so far, so registration has to come first.
 */
#include "persistence/tables/tables.h"

namespace {

std::vector<const TableClass*>& Classes() {
    // A local static is built on first use, so Register also works during static initialisation,
    // whatever the order of the source files.
    static std::vector<const TableClass*> classes;
    return classes;
}

const TableClass* Named(std::string_view name) {
    for (const TableClass* table : Classes())
        if (table->Name() == name) return table;
    return nullptr;
}

/// A file that is not called like its class says it: { "table": "DefaultItemsBase", … }.
constexpr std::string_view ClassMember = "table";

// The result is a view into the JSON or into the path, so both must outlive it.
// "tables/DefaultItemsBase" gives "DefaultItemsBase"; without a slash, npos + 1 wraps to 0 and the
// whole path is the name.
std::string_view ClassNameOf(const Json& json, std::string_view path) {
    const Json* named = json.Find(ClassMember);
    return named ? std::string_view(named->AsText()) : path.substr(path.rfind('/') + 1);
}

std::string ShippedPath(const TableClass& table) { return "tables/" + std::string(table.Name()); }

/// Visits all that a value holds, with the path to it.
struct Walk {
    std::function<void(const Field& field, const void* value, const std::string& path)> field;
    std::function<void(const TypeInfo& list, const void* value, const std::string& path)> list;
    std::function<void(const EnumInfo& members, int value, const std::string& path)> member;

    // Goes depth first and calls back for a field or a list before going into it. Paths grow on
    // the way down, as in "vos[2].type" for a field of the third row.
    void Go(const void* value, const TypeInfo& type, const std::string& path) const {
        switch (type.kind) {
        case TypeKind::Record:
            for (const Field& f : type.fields().fields) {
                std::string below = path.empty() ? std::string(f.name) : path + "." + std::string(f.name);
                field(f, f.In(value), below);
                Go(f.In(value), f.type(), below);
            }
            break;
        case TypeKind::List:
            list(type, value, path);
            // A list is also walked element by element. Optionals and pointers share that loop but
            // add no index to the path.
            [[fallthrough]];
        case TypeKind::Optional:
        case TypeKind::Pointer:
            for (size_t i = 0; i < type.count(value); i++)
                Go(type.at(value, i), type.element(), type.kind == TypeKind::List ? Format("{0}[{1}]", path, i) : path);
            break;
        // Reads the enum's memory as an int, so enums in tables need int as their underlying type.
        case TypeKind::Enum: member(type.enumeration(), *static_cast<const int*>(value), path); break;
        default: break;
        }
    }
};

// Keys come in the order of declaration. An element that is not a record has none, and its list is
// then not checked for repeats.
std::vector<const Field*> KeysOf(const TypeInfo& row) {
    std::vector<const Field*> keys;
    if (row.kind == TypeKind::Record)
        for (const Field& field : row.fields().fields)
            if (field.marks & KeyMark) keys.push_back(&field);
    return keys;
}

std::string KeyText(const void* row, const std::vector<const Field*>& keys) {
    std::vector<std::string> parts;
    for (const Field* key : keys) {
        Json json = ToJson(key->In(row), key->type());
        // Text goes in without quotes, anything else as JSON. Keys A and 2 give "A, 2", which
        // serves both for comparison and for the message.
        parts.push_back(json.IsText() ? json.AsText() : json.Dump());
    }
    return Join(parts, ", ");
}

std::shared_ptr<void> Read(const TableClass& table, const Json& json, std::string_view file) {
    auto instance = table.type().make();
    JsonReader reader(file);
    if (!json.Find(ClassMember)) {
        reader.Read(json, instance.get(), table.type());
        return instance;
    }
    // Works on a copy without the class member, which names the class and is no field of it. The
    // caller's JSON stays as it was.
    Json::Members rows = json.Entries();
    std::erase_if(rows, [](auto& member) { return member.first == ClassMember; });
    reader.Read(Json::Object(std::move(rows)), instance.get(), table.type());
    return instance;
}

} // namespace

bool Tables::Register(const TableClass& table) {
    // Only the address is kept, so the table class must live as long as anything looks it up.
    Classes().push_back(&table);
    return true;
}

const std::vector<const TableClass*>& Tables::All() { return Classes(); }

const TableClass& Tables::ClassOf(TypeId contract) {
    for (const TableClass* table : Classes())
        if (table->contract == contract) return *table;
    // A logic_error and not a DataError: Check collects the latter as faults in files, while this
    // one is a mistake in the program.
    throw std::logic_error("No table is registered for " + NameOf(contract));
}

std::shared_ptr<void> Tables::Load(TypeId contract, Resources& resources, std::string_view path) {
    const TableClass& table = ClassOf(contract);
    std::string file = path.empty() ? ShippedPath(table) : std::string(path);
    auto json = resources.Find(file);
    // Null means that there is no such file. A file of the wrong class throws instead, before any
    // of it is read into this type.
    if (!json) return nullptr;
    if (std::string_view name = ClassNameOf(*json, file); name != table.Name())
        throw DataError(Format("{0} holds a {1}, not a {2}", Resources::FileOf(file), name, table.Name()));
    return table.asContract(Read(table, *json, Resources::FileOf(file)));
}

std::shared_ptr<void> Tables::FromJson(TypeId contract, const Json& json) {
    const TableClass& table = ClassOf(contract);
    // There is no file here, so the name of the class takes its place in the reader's messages.
    // The class that the JSON may name is not compared.
    return table.asContract(Read(table, json, table.Name()));
}

std::vector<std::string> Tables::Check(Resources& resources) {
    struct File {
        std::string path;
        const TableClass* table;
        std::shared_ptr<void> instance;
    };
    std::vector<std::string> faults;
    std::vector<File> files;
    for (std::string_view folder : {"tables", "BaseGameLoop"}) {
        for (const std::string& path : resources.List(folder)) {
            // Caught file by file, so a broken one adds its fault and the rest are still read. It
            // does not get into files, and the later passes skip it.
            try {
                auto json = resources.Load(path);
                std::string_view name = ClassNameOf(*json, path);
                if (const TableClass* table = Named(name)) files.push_back({path, table, Read(*table, *json, Resources::FileOf(path))});
                else faults.push_back(Format("{0}: there is no table class {1}", Resources::FileOf(path), name));
            } catch (const DataError& error) {
                faults.push_back(error.what());
            }
        }
    }
    for (const TableClass* table : Classes())
        if (!resources.Has(ShippedPath(*table))) faults.push_back(Resources::FileOf(ShippedPath(*table)) + " is missing");

    // What the rows of the shipped tables define.
    std::map<const EnumInfo*, std::pair<std::string_view, std::set<int>>> defined;
    auto nothing = [](auto&&...) {};
    for (const File& file : files) {
        // Only shipped tables define rows; a scenario's table is checked against them but adds
        // nothing. This pass must be complete before the next, since a table may name rows of one
        // that comes later in the list.
        if (file.path != ShippedPath(*file.table)) continue;
        Walk{[&](const Field& field, const void* value, const std::string&) {
                 if (!(field.marks & DefinesMark)) return;
                 auto& [table, values] = defined[&field.type().enumeration()];
                 table = file.table->Name();
                 values.insert(*static_cast<const int*>(value));
             },
             nothing, nothing}
            .Go(file.instance.get(), file.table->type(), "");
    }

    for (const File& file : files) {
        auto fault = [&](const std::string& path, const std::string& reason) {
            faults.push_back(Format("{0}: {1}: {2}", Resources::FileOf(file.path), path, reason));
        };
        auto keysAreSingle = [&](const TypeInfo& list, const void* value, const std::string& path) {
            auto keys = KeysOf(list.element());
            if (keys.empty()) return;
            std::set<std::string> seen;
            for (size_t i = 0; i < list.count(value); i++) {
                std::string key = KeyText(list.at(value, i), keys);
                if (!seen.insert(key).second) fault(path, "a second row for " + key);
            }
        };
        auto namesARow = [&](const EnumInfo& members, int value, const std::string& path) {
            auto found = defined.find(&members);
            // An enum that no shipped table defines has nothing to be compared with, and None
            // stands for no row at all.
            if (found == defined.end() || members.NameOf(value) == "None") return;
            auto& [table, values] = found->second;
            if (!values.contains(value)) fault(path, Format("{0} has no row for {1}", table, NameOf(members, value)));
        };
        Walk{nothing, keysAreSingle, namesARow}.Go(file.instance.get(), file.table->type(), "");
        // The class's own check gets the same list of faults, after the general checks.
        TableCheck check(resources, Resources::FileOf(file.path), faults);
        if (file.table->check) file.table->check(file.instance.get(), check);
    }
    return faults;
}
