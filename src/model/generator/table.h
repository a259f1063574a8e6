// Reads the component tables in `src/model/components/` and the ordered list of systems.
#pragma once

namespace Generator {

/// The message contains file, line and reason.
struct TableError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct FieldType {
    enum Kind {
        Light,  // its header is cheap and included with every component
        Enum,   // forward-declared
        Held,   // a struct or class; a component that holds one by value gets a header of its own
        Pointed // only pointed to, so forward-declared
    };
    std::string name, header; // `header` is empty if the type is only pointed to
    Kind kind{};
    bool isClass = false; // declared as `class`, not `struct`
};

struct ComponentField {
    std::string type, name;
};

struct ComponentBase {
    std::string name, parameter; // `parameter` is the `T` of a template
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
    enum { None, One, Many } key = None; // how many entities may share a value
    std::vector<Event> events;
    bool broadcast = false; // notifies the listeners on all entities
    std::string text;       // pattern for logs

    std::string FullName() const { return space + "." + className; }
    bool IsFlag() const { return inherited.empty() && own.empty(); }
    bool IsValue() const { return inherited.empty() && own.size() == 1 && own[0].name == "Value"; }
    /// Inherited fields first.
    std::vector<ComponentField> Fields() const;
};

struct ContextEntry {
    std::string name;
    bool silent = false; // its events are never sent
};

struct SystemRow {
    std::string phase, name, mark; // "regular", "waves", "debug" or none
};

std::vector<SystemRow> ReadSystems(const std::filesystem::path& file);

class Table {
public:
    explicit Table(const std::filesystem::path& folder);

    /// In the order in which their events are sent.
    std::vector<ContextEntry> contexts;
    std::deque<FieldType> types;
    std::deque<ComponentBase> bases;
    std::deque<Component> components;

    const FieldType* FindType(std::string_view name) const;
    /// The types of the table that appear in a C++ type.
    std::vector<const FieldType*> TypesIn(std::string_view type) const;
    /// The types that a component holds by value.
    std::vector<const FieldType*> HeldBy(const Component& component) const;

private:
    void ReadContexts(const std::filesystem::path& file);
    void ReadTypes(const std::filesystem::path& file);
    void ReadComponents(const std::filesystem::path& file);
    void Check() const;
};

} // namespace Generator
