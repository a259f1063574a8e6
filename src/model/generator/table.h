// The component table as the generator reads it: `src/model/components/`, and the ordered list of systems.
#pragma once

namespace Generator {

/// Says file, line and reason.
struct TableError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct FieldType {
    enum Kind {
        Light,  // its header is cheap and included with every component
        Enum,   // declared
        Held,   // a struct or class: a component that holds one by value has a header of its own
        Pointed // only pointed to: declared
    };
    std::string name, header; // none if it is only pointed to
    Kind kind{};
    bool isClass = false; // declared as `class`, not `struct`
};

struct ComponentField {
    std::string type, name;
};

struct ComponentBase {
    std::string name, parameter; // `T` of a template
    std::vector<ComponentField> fields;
};

struct Event {
    bool removed = false;
    int priority = 0;
};

struct Component {
    std::string name;      // "Health"
    std::string className; // "HealthComponent"
    std::string space;     // "Ecs.Attribute.Components.Health"
    std::string place;     // "characters.table:12"

    const ComponentBase* base = nullptr;
    std::string baseArgument;
    std::vector<ComponentField> inherited, own;
    std::vector<std::string> contexts;

    bool unique = false, saved = false;
    enum { None, One, Many } key = None; // holders of a value of its field
    std::vector<Event> events;
    bool broadcast = false; // tells the listeners on every entity
    std::string text;       // how it reads in logs

    std::string FullName() const { return space + "." + className; }
    bool IsFlag() const { return inherited.empty() && own.empty(); }
    bool IsValue() const { return inherited.empty() && own.size() == 1 && own[0].name == "Value"; }
    /// Inherited first.
    std::vector<ComponentField> Fields() const;
};

struct ContextEntry {
    std::string name;
    bool silent = false; // its events are never told
};

struct SystemRow {
    std::string phase, name, mark; // "regular", "waves", "debug" or none
};

std::vector<SystemRow> ReadSystems(const std::filesystem::path& file);

class Table {
public:
    explicit Table(const std::filesystem::path& folder);

    /// In the order in which their events are told.
    std::vector<ContextEntry> contexts;
    std::deque<FieldType> types;
    std::deque<ComponentBase> bases;
    std::deque<Component> components;

    const FieldType* FindType(std::string_view name) const;
    /// The own types that a C++ type names.
    std::vector<const FieldType*> TypesIn(std::string_view type) const;
    /// Those that a component must know whole.
    std::vector<const FieldType*> HeldBy(const Component& component) const;

private:
    void ReadContexts(const std::filesystem::path& file);
    void ReadTypes(const std::filesystem::path& file);
    void ReadComponents(const std::filesystem::path& file);
    void Check() const;
};

} // namespace Generator
