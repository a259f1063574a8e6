/*
 * Turns the component tables and the list of systems into C++ files and a readable summary, as a
 * map from file name to text. The constructor of `Writer` first derives slots and events for each
 * context; `Run` then calls one method for each group of files. `Components` has to come before
 * `ContextHeader`, because it leaves the definitions there that belong to a single context. The
 * order of the slots ties the files together: it numbers the generated enumeration in the header
 * and orders the rows of the slot table in the source.
 */
#include "model/generator/code.h"

#include "engine/data/text.h"

namespace Generator {
namespace {

/// Replaces `$Names$` with values.
std::string Fill(std::string_view text, std::initializer_list<std::pair<std::string_view, std::string_view>> values) {
    // Copies text up to a `$`, then the value for the name up to the next `$`. "I$Name$" with the
    // name "Horn" gives "IHorn". Values are appended and not searched again, so a value may itself
    // contain a `$`.
    std::string filled;
    while (true) {
        // Without a further `$`, `from` is `npos`, `from + 1` wraps to 0 and the second search
        // finds nothing either. `substr` then takes the whole rest, and the function returns.
        size_t from = text.find('$'), to = text.find('$', from + 1);
        filled += text.substr(0, from);
        if (from == text.npos) return filled;
        std::string_view name = text.substr(from + 1, to - from - 1);
        auto value = std::find_if(values.begin(), values.end(), [&](auto& v) { return v.first == name; });
        if (value == values.end()) throw std::logic_error(Format("no value for ${0}$", name));
        filled += value->second;
        text.remove_prefix(to + 1);
    }
}

// Changes just the first letter: "GameCoins" becomes "gameCoins", the form that accessors and
// members have in the generated classes.
std::string Lower(std::string name) {
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}
std::string Upper(std::string name) {
    name[0] = static_cast<char>(std::toupper(name[0]));
    return name;
}
/// "ContainerItem" → "container_item"
std::string FileName(std::string_view name) {
    std::string file;
    for (char c : name) {
        // Each capital after the first character gets an underscore, even in a row of capitals:
        // "UIState" becomes "u_i_state".
        if (std::isupper(c) && !file.empty()) file += '_';
        file += static_cast<char>(std::tolower(c));
    }
    return file;
}
// The parameter is a vector, so callers can pass a pair of iterators in braces and join a set
// without a loop.
std::string JoinAll(const std::vector<std::string>& parts, std::string_view separator = ", ") {
    return Join(parts, separator);
}

/// An event in one context.
struct EventOf {
    std::string name;   // "GameCoins", "AttributeCountdownRemoved"
    std::string method; // "OnCoins", "OnCountdownRemoved"
    // Points into the table, which must outlive the event.
    const Component* component;
    Event event;

    std::string Listener() const { return name + "Listener"; }
};

/// A slot of a context: a component, or the listeners of an event.
struct Slot {
    // A slot has either `component` or `event`, and the other one is null. The writers tell the
    // two kinds apart by this.
    std::string name, fullName;
    const Component* component = nullptr;
    const EventOf* event = nullptr;
};

// The slots point into `events`, so once they are made, that container must not be sorted or
// changed.
struct ContextOf {
    std::string name;
    // The event systems of a silent context are generated, but `EachEventSystems` leaves them out.
    bool silent;
    std::deque<EventOf> events; // in the order in which they are sent
    std::vector<Slot> slots;

    std::string Header() const { return FileName(name); }
};

// Keeps references to the table and the list of systems, so both must outlive it. An instance
// serves for one `Run`, which moves the finished files out.
class Writer {
public:
    Writer(const Table& table, const std::vector<SystemRow>& systems) : table_(table), systems_(systems) {
        // `Space` looks up these counts: a class name that occurs more than once needs a
        // namespace.
        for (auto& component : table.components) classNames_[component.className]++;
        for (auto& entry : table.contexts) Arrange(entry);
    }

    // `Components` runs first because it fills `ownOf_`, which `ContextHeader` copies into the
    // headers. There must be at least one context, as the result of the search for the largest is
    // dereferenced.
    GeneratedFiles Run() {
        Components();
        for (auto& context : contexts_) {
            ContextHeader(context);
            Listeners(context);
        }
        // The largest context is compiled separately, all others together.
        auto largest = std::max_element(contexts_.begin(), contexts_.end(),
                                        [](auto& a, auto& b) { return a.slots.size() < b.slots.size(); });
        // The pointers stay valid because no context is added after the constructor. With a single
        // context, `small` is empty and the second files contain nothing but includes.
        std::vector<const ContextOf*> big = {&*largest}, small;
        for (auto& context : contexts_)
            if (&context != &*largest) small.push_back(&context);
        Bodies("entities_1.cpp", big);
        Bodies("entities_2.cpp", small);
        EventTables("events_1.cpp", big);
        EventTables("events_2.cpp", small);
        Contexts();
        EventSystems();
        Interfaces();
        PropertyAccesses();
        Systems();
        Summary();
        return std::move(files_);
    }

private:
    // --- derived from the table ---

    void Arrange(const ContextEntry& entry) {
        // A deque does not move its elements when it grows, so this reference and the pointers to
        // earlier contexts' events hold.
        ContextOf& context = contexts_.emplace_back(ContextOf{entry.name, entry.silent, {}, {}});
        for (auto& component : table_.components) {
            if (std::find(component.contexts.begin(), component.contexts.end(), entry.name) == component.contexts.end())
                continue;
            context.slots.push_back({component.name, component.FullName(), &component});
            for (auto& event : component.events) {
                std::string ending = component.name + (event.removed ? "Removed" : "");
                // The context is part of the name only if several contexts share the component.
                // `Coins` in `Game` and one other context gives the event "GameCoins" with the
                // method "OnCoins"; in `Game` alone the event is just "Coins".
                context.events.push_back(
                    {(component.contexts.size() > 1 ? entry.name : "") + ending, "On" + ending, &component, event});
            }
        }
        // Lower priorities are sent first, then names in alphabetical order without regard to
        // case. For the same component, "added" comes before "removed", because false is less than
        // true. Full ties keep the order of the table.
        std::stable_sort(context.events.begin(), context.events.end(), [](auto& a, auto& b) {
            return std::tuple(a.event.priority, ToLower(a.component->name), a.event.removed) <
                   std::tuple(b.event.priority, ToLower(b.component->name), b.event.removed);
        });
        // Must follow the sorting above: the slots take the addresses of the events, and sorting
        // later would put other events at these addresses.
        for (auto& event : context.events)
            context.slots.push_back({event.Listener(), event.Listener() + "Component", nullptr, &event});
        // This order becomes the number of each slot. `ContextHeader` writes it as an enumeration
        // and `Bodies` as an array, and both rely on the same sequence.
        std::sort(context.slots.begin(), context.slots.end(),
                  [](auto& a, auto& b) { return ToLower(a.fullName) < ToLower(b.fullName); });
    }

    /// Classes with the same name get a namespace for their group: `Ecs::Input::RotationComponent`.
    std::string Space(const Component& component) const {
        // A name that occurs once stays outside any namespace. Otherwise the second part of the
        // dotted space is used, so "Game.Input" gives `Ecs::Input`, and a space without a dot
        // would have no such part.
        if (classNames_.at(component.className) == 1) return "";
        return Format("Ecs::{0}", Split(component.space, '.')[1]);
    }
    // The name as other generated code must write it, with the namespace that `Definition` puts
    // around the class.
    std::string ClassOf(const Component& component) const {
        std::string space = Space(component);
        return (space.empty() ? "" : space + "::") + component.className;
    }

    /// Whether values are cheap to copy and the type needs no further include.
    bool IsPlain(const std::string& type) const {
        // A type that the table does not know, such as `std::string` or a list, is not plain. Such
        // values are moved into components and reach listeners as const references.
        static const std::set<std::string> basic = {"bool", "int", "int64_t", "float"};
        auto* known = table_.FindType(type);
        return basic.contains(type) || type.ends_with("*") ||
               (known && (known->kind == FieldType::Enum || known->kind == FieldType::Light));
    }
    /// Returns the result type of an accessor. If the only field of a component is `Value`, the accessor returns this
    /// field, which has the address of the component.
    std::string ReadAs(const Component& component) const {
        return component.IsValue() ? component.own[0].type : ClassOf(component);
    }
    // A field `Value` or `value` gives the parameter "newValue". The prefix keeps it apart from
    // the field.
    static std::string Parameter(const ComponentField& field) { return "new" + Upper(field.name); }
    std::string Passed(const ComponentField& field) const {
        return IsPlain(field.type) ? Parameter(field) : Format("std::move({0})", Parameter(field));
    }
    /// Returns the component's own fields first, as accessors take them. Listeners get the inherited fields first.
    static std::vector<ComponentField> OwnFirst(const Component& component) {
        // `Parameters` and `Arguments` both use this order. If just one of them changed, generated
        // calls would pass values to the wrong parameters.
        auto fields = component.own;
        fields.insert(fields.end(), component.inherited.begin(), component.inherited.end());
        return fields;
    }
    static std::string Parameters(const Component& component) {
        std::vector<std::string> parameters;
        for (auto& field : OwnFirst(component)) parameters.push_back(field.type + " " + Parameter(field));
        return JoinAll(parameters);
    }
    std::string Arguments(const Component& component) const {
        std::vector<std::string> arguments;
        for (auto& field : OwnFirst(component)) arguments.push_back(Passed(field));
        return JoinAll(arguments);
    }
    // Aggregate initialization wants the base before the own fields, so the inherited values come
    // first, in their own braces. With the plain fields `Id` in the base and `Value` in the
    // component this gives "{newId}, newValue". The parameters are listed in the other order,
    // which is harmless because values are matched by name.
    std::string Initializers(const Component& component) const {
        std::vector<std::string> inherited, values;
        for (auto& field : component.inherited) inherited.push_back(Passed(field));
        if (component.base) values.push_back("{" + JoinAll(inherited) + "}");
        for (auto& field : component.own) values.push_back(Passed(field));
        return JoinAll(values);
    }

    /// Returns the generated header that defines the component, if its fields need expensive includes. Components with
    /// records from the same file share a header, and so do components with lists, functions and the like.
    std::string OwnHeader(const Component& component) const {
        // Held records go before standard types: a component that has both lands in the header of
        // its first record. An empty result means that the definition can stand directly in
        // `components.h` or in the header of its context.
        if (auto held = table_.HeldBy(component); !held.empty()) return HeaderOf(*held[0]);
        for (auto& field : component.Fields())
            if (field.type.starts_with("std::") && field.type != "std::string") return "components/standard.h";
        return "";
    }
    // Keeps only the file name: "model/records/payment.h" becomes "components/payment.h".
    static std::string HeaderOf(const FieldType& record) {
        return "components/" + std::filesystem::path(record.header).filename().string();
    }
    std::string Definition(const Component& component) const {
        std::string fields;
        for (auto& field : component.own) {
            // Works on a copy, since the qualified form is needed only inside the struct. A field
            // `Color` of the type `Color` is written as "::Color Color".
            std::string type = field.type;
            // A field with the same name as a type hides the type.
            for (auto& other : component.own)
                if (table_.FindType(other.name))
                    for (size_t at = 0; (at = type.find(other.name, at)) != type.npos; at += other.name.size() + 2) {
                        // Guards against a match inside a longer word: `DoorType` within
                        // `EDoorType` has a letter before it and stays as it is. At the end of the
                        // text the index equals the size, where a string yields a null character,
                        // so the test holds there too.
                        bool inWord = (at && (std::isalnum(type[at - 1]) || type[at - 1] == '_')) ||
                                      std::isalnum(type[at + other.name.size()]);
                        if (!inWord) type.insert(at, "::");
                    }
            fields += Format("    {0} {1};\n", type, field.name);
        }
        std::string base;
        if (component.base)
            base = " : " + component.base->name + "Component" +
                   (component.baseArgument.empty() ? "" : "<" + component.baseArgument + ">");
        // The base name gets the same suffix as in `Components`, where the bases are written. The
        // base "Timer" with the argument "float" gives " : TimerComponent<float>".
        std::string text = Fill("struct $Class$$Base$ {\n$Fields$};\n",
                                {{"Class", component.className}, {"Base", base}, {"Fields", fields}});
        std::string space = Space(component);
        return space.empty() ? text : Fill("namespace $Space$ {\n$Text$}\n", {{"Space", space}, {"Text", text}});
    }

    // For headers only, because it contains the include guard. The generated source files start
    // with their includes instead.
    static std::string Top(std::string_view summary) {
        return Format("// Generated from the component tables: {0}\n#pragma once\n\n", summary);
    }
    // A header that already has angle brackets is copied as it is, and any other gets quotes.
    static std::string Include(std::string_view header) {
        return Format(header.starts_with('<') ? "#include {0}\n" : "#include \"{0}\"\n", header);
    }
    // An enumeration with a fixed underlying type can be declared without its members and still be
    // stored by value. That spares `components.h` the headers of the enumerations. The declaration
    // must agree with the real one, which therefore has to use `int`.
    static std::string Declaration(const FieldType& type) {
        if (type.kind == FieldType::Enum) return Format("enum class {0} : int; // {1}\n", type.name, type.header);
        return Format("{0} {1};{2}\n", type.isClass ? "class" : "struct", type.name,
                      type.header.empty() ? "" : " // " + type.header);
    }

    // --- the files ---

    std::map<std::string, std::string> ownOf_; // components that belong to one context, by its name

    // Sorts each component with data into one of three places: the header of its only context,
    // `components.h` if several contexts share it, or a header of its own kind if its fields need
    // more includes. In the last case the first two places get just a forward declaration.
    void Components() {
        std::set<std::string> light;
        std::string declared, bases, defined;
        std::map<std::string, std::pair<std::set<std::string>, std::string>> own; // by header: includes and definitions
        for (auto& type : table_.types)
            if (type.kind == FieldType::Light) light.insert(Include(type.header));
            else declared += Declaration(type);
        // Merely naming the key creates an empty entry, so the loop at the end writes a file even
        // if no component ends up in it.
        for (auto& type : table_.types)
            if (type.kind == FieldType::Held) own[HeaderOf(type)]; // the build expects a file for each
        for (auto& base : table_.bases) {
            std::string fields;
            for (auto& field : base.fields) fields += Format("    {0} {1};\n", field.type, field.name);
            bases += Fill("$Template$struct $Class$Component {\n$Fields$};\n",
                          {{"Template", base.parameter.empty() ? "" : Format("template <class {0}>\n", base.parameter)},
                           {"Class", base.name},
                           {"Fields", fields}});
        }
        for (auto& component : table_.components) {
            // A flag has no data and therefore no struct; its presence in the slot is the whole
            // value.
            if (component.IsFlag()) continue;
            std::string header = OwnHeader(component);
            // A reference, so that the lines below add to the right text. The entry for a context
            // is created on first use.
            std::string& place = component.contexts.size() == 1 ? ownOf_[component.contexts[0]] : defined;
            if (header.empty()) {
                place += Definition(component);
                continue;
            }
            // The forward declaration below stands outside any namespace, whereas `Definition`
            // would put a repeated class name inside one. The two would then be different types,
            // so such a component is refused.
            if (!Space(component).empty())
                throw TableError(
                    Format("{0}: {1}: another component has this name, so both can contain only simple types",
                           component.place, component.name));
            place += Format("struct {0}; // model/{1}\n", component.className, header);
            auto& [includes, definitions] = own[header];
            // The header is named after the first held record, but the component may hold records
            // from several files, so the includes of all of them are collected.
            for (auto* type : table_.HeldBy(component)) includes.insert(Include(type->header));
            definitions += Definition(component);
        }
        // Each part may use the ones before it: includes, then declared types, then bases, then
        // the components that derive from them.
        files_["components.h"] = Top("components that several contexts share, and types that components contain.") +
                                 JoinAll({light.begin(), light.end()}, "") + "\n" + declared + "\n" + bases + defined;
        for (auto& [header, parts] : own)
            files_[header] = Top("components whose fields need more headers.") + Include("model/components.h") +
                             JoinAll({parts.first.begin(), parts.first.end()}, "") + "\n" + parts.second;
    }

    // Goes through the slots once and collects the pieces of the header in separate strings, which
    // are put together at the end. The names keep the order of the slots, because they become the
    // numbers of the enumeration.
    void ContextHeader(const ContextOf& context) {
        std::vector<std::string> names;
        std::string listeners, accessors, matchers, unique, indices;
        for (auto& slot : context.slots) {
            names.push_back(slot.name);
            matchers += Fill("    static Matcher<$C$Entity> $Name$() { return One(Slot::$Name$); }\n",
                             {{"C", context.name}, {"Name", slot.name}});
            // Listener slots share the type `ListenerComponent`, so their accessors can be
            // complete here and need no body in the source file.
            if (slot.event) {
                listeners += Format("struct I{0};\n", slot.name);
                accessors += Fill(R"(
    bool has$Name$() const { return Has(Slot::$Name$); }
    const ListenerComponent& $name$() const { return *static_cast<const ListenerComponent*>(Get(Slot::$Name$)); }
    void Add$Name$(I$Name$& value) { AddListener(Slot::$Name$, &value); }
    void Remove$Name$(I$Name$& value, bool removeComponentWhenEmpty = true) { RemoveListener(Slot::$Name$, &value, removeComponentWhenEmpty); }
)",
                                  {{"Name", slot.name}, {"name", Lower(slot.name)}});
                continue;
            }
            const Component& component = *slot.component;
            std::string type = ReadAs(component), parameters = Parameters(component);
            // A flag is read and written through the slot alone. If it is unique, the context gets
            // accessors of the same name, which work on the single entity that has it.
            if (component.IsFlag()) {
                accessors += Fill(R"(
    bool is$Name$() const { return Has(Slot::$Name$); }
    void is$Name$(bool value) { Flag(Slot::$Name$, value); }
)",
                                  {{"Name", slot.name}});
                if (component.unique)
                    unique += Fill(R"(
    $C$Entity* $name$Entity() const { return Single(Slot::$Name$); }
    bool is$Name$() const { return $name$Entity(); }
    void is$Name$(bool value) { UniqueFlag(Slot::$Name$, value); }
)",
                                   {{"C", context.name}, {"Name", slot.name}, {"name", Lower(slot.name)}});
                continue;
            }
            // `Add` and `Replace` are only declared here, because the component may be an
            // incomplete type in this header. `Bodies` defines them where the full types are
            // included.
            accessors +=
                Fill(R"(
    bool has$Name$() const { return Has(Slot::$Name$); }
    $Type$ const& $name$() const { return *static_cast<$Type$ const*>(Get(Slot::$Name$)); }
    void Add$Name$($Parameters$);
    void Replace$Name$($Parameters$);
    void Remove$Name$() { Remove(Slot::$Name$); }
)",
                     {{"Name", slot.name}, {"name", Lower(slot.name)}, {"Type", type}, {"Parameters", parameters}});
            // The context's own accessors for a component that one entity holds. `Set` and
            // `Replace` get their bodies in `Bodies`, for the same reason as above.
            if (component.unique)
                unique += Fill(R"(
    $C$Entity* $name$Entity() const { return Single(Slot::$Name$); }
    bool has$Name$() const { return $name$Entity(); }
    $Type$ const& $name$() const { return Holder(Slot::$Name$).$name$(); }
    $C$Entity& Set$Name$($Parameters$);
    void Replace$Name$($Parameters$);
    void Remove$Name$() { Holder(Slot::$Name$).Destroy(); }
)",
                               {{"C", context.name},
                                {"Name", slot.name},
                                {"name", Lower(slot.name)},
                                {"Type", type},
                                {"Parameters", parameters}});
            // The first own field is the key, so an indexed component needs at least one. Indices
            // work with `int64_t`: a `Uid` gives its `value`, other types are cast. `Bodies`
            // converts the stored field in the same way, and if the two differed, lookups would
            // miss.
            if (component.key) {
                std::string keyType = component.own[0].type,
                            key = keyType == "Uid" ? "key.value" : "static_cast<int64_t>(key)";
                bool one = component.key == Component::One;
                indices += Fill(
                    one ? "    $C$Entity* GetEntityWith$Name$($Key$ key) const { return $name$Index_.Find($key$); }\n"
                        : "    Entities<$C$Entity> GetEntitiesWith$Name$($Key$ key) const { return "
                          "$name$Index_.Find($key$); }\n",
                    {{"C", context.name},
                     {"Name", slot.name},
                     {"name", Lower(slot.name)},
                     {"Key", keyType},
                     {"key", key}});
            }
        }
        // Comes last, so its number is the count of the slots: three slots are 0, 1 and 2, and
        // `TotalComponents` is 3.
        names.push_back("TotalComponents");
        std::string members;
        // `Bodies` initializes the indices by going through the same `Keys`, so declarations and
        // initializers have the same order.
        for (auto* component : Keys(context))
            members += Fill("    $Kind$<$C$Entity> $name$Index_;\n",
                            {{"Kind", component->key == Component::One ? "PrimaryEntityIndex" : "EntityIndex"},
                             {"C", context.name},
                             {"name", Lower(component->name)}});
        // Without an index there is no private section, and below no include for indices either.
        if (!members.empty()) members = "\nprivate:\n" + members;
        if (!indices.empty()) indices = "\n" + indices;

        // The components of this context come before the classes that mention them. They were
        // collected by `Components`; if that had not run yet, `operator[]` would silently give an
        // empty text.
        files_[context.Header() + ".h"] =
            Top(Format("the entities of the {0} context.", context.name)) + Include("engine/ecs/context.h") +
            (members.empty() ? "" : Include("engine/ecs/entity_index.h")) + Include("model/components.h") + "\n" +
            ownOf_[context.name] + "\nstruct ListenerComponent;\n" + listeners +
            Fill(R"(
struct $C$ComponentsLookup {
    enum : int { $Names$ };
};

class $C$Entity final : public Entity {
    using Slot = $C$ComponentsLookup;

public:
    using Entity::Entity;
$Listen$$Accessors$};

struct $C$Matcher : Matchers<$C$Entity> {
    using Slot = $C$ComponentsLookup;
$Matchers$};

class $C$Context final : public Context<$C$Entity> {
    using Slot = $C$ComponentsLookup;

public:
    using Matcher = $C$Matcher;
    $C$Context();
$Unique$$Indices$$Members$};
)",
                 {{"C", context.name},
                  {"Names", JoinAll(names)},
                  {"Listen",
                   context.events.empty()
                       ? ""
                       : "\n    /// Calls every listener interface of the object until the subscription ends.\n"
                         "    Subscription Listen(Object& listener);\n"},
                  {"Accessors", accessors},
                  {"Matchers", matchers},
                  {"Unique", unique},
                  {"Indices", indices},
                  {"Members", members}});
    }

    // In the order of the slots. Listener slots have no component and are passed over.
    static std::vector<const Component*> Keys(const ContextOf& context) {
        std::vector<const Component*> keys;
        for (auto& slot : context.slots)
            if (slot.component && slot.component->key) keys.push_back(slot.component);
        return keys;
    }

    // Writes one interface for each event. A `Coins` component with one `int` field `Value` in
    // `Game` gives `OnCoins(GameEntity& entity, int value)`. The destructor is protected and not
    // virtual, so nobody can delete a listener through its interface.
    void Listeners(const ContextOf& context) {
        std::string interfaces;
        for (auto& event : context.events) {
            std::string values;
            // A removal passes just the entity. `EventTables` leaves the values out under the same
            // condition, and both must go through `Fields()` for the call to fit the method.
            if (!event.event.removed)
                for (auto& field : event.component->Fields())
                    values += IsPlain(field.type) ? Format(", {0} {1}", field.type, Lower(field.name))
                                                  : Format(", const {0}& {1}", field.type, Lower(field.name));
            interfaces += Fill(
                R"(struct I$Listener$ {
    virtual void $Method$($C$Entity& entity$Values$) = 0;

protected:
    ~I$Listener$() = default;
};
)",
                {{"Listener", event.Listener()}, {"Method", event.method}, {"C", context.name}, {"Values", values}});
        }
        files_["events/" + context.Header() + ".h"] =
            Top(Format("listeners for changes in the {0} context.", context.name)) + Include("model/components.h") +
            Format("\nclass {0}Entity;\n\n", context.name) + interfaces;
    }

    /// Returns the `#include` lines for generated code that needs the full definitions of components.
    std::string AllOf(const std::vector<const ContextOf*>& contexts, std::string_view folder) const {
        // A set, because contexts share components and components share headers. It also gives the
        // includes a fixed order, so the output does not depend on the order of the slots.
        std::set<std::string> headers;
        for (auto* context : contexts) {
            headers.insert(Include(Format("model/{0}{1}.h", folder, context->Header())));
            headers.insert(Include(Format("model/{0}.h", context->Header())));
            for (auto& slot : context->slots) {
                if (!slot.component) continue;
                if (std::string own = OwnHeader(*slot.component); !own.empty()) headers.insert(Include("model/" + own));
                // `components.h` merely declares the enumerations, without their members. Their
                // headers are added for components with a text, whose fields get formatted.
                if (slot.component->text.empty()) continue;
                for (auto& field : slot.component->Fields())
                    for (auto* type : table_.TypesIn(field.type))
                        if (type->kind == FieldType::Enum) headers.insert(Include(type->header));
            }
        }
        return JoinAll({headers.begin(), headers.end()}, "");
    }

    // Writes the table of slots, the constructor of the context and the accessor bodies. The rows
    // follow `context->slots`, just as the enumeration in the header does, so a row's index is the
    // number of its slot.
    void Bodies(const std::string& file, const std::vector<const ContextOf*>& contexts) {
        std::string text = AllOf(contexts, "") + Include("engine/ecs/events.h") + Include("model/component_text.h");
        for (auto* context : contexts) {
            std::string types, bodies, indices;
            for (auto& slot : context->slots) {
                // Three cases: a listener slot uses `ListenerComponent`, a flag has no class, and
                // other components use their own. The empty text then selects the row without a
                // type.
                std::string component = "ListenerComponent";
                if (slot.component && slot.component->IsFlag()) component = "";
                else if (slot.component) component = ClassOf(*slot.component);
                types += Fill(component.empty() ? "    {.name = \"$Name$\", .className = \"$FullName$\"$Text$},\n"
                                                : "    SlotType::Of<$Class$>(\"$Name$\", \"$FullName$\"$Text$),\n",
                              {{"Class", component},
                               {"Name", slot.name},
                               {"FullName", slot.fullName},
                               {"Text", slot.component ? TextOf(*slot.component) : ""}});
                // Flags and listeners got complete accessors in the header, so nothing is left to
                // define for them.
                if (component.empty() || slot.event) continue;
                // Both calls differ only in their name. A `Coins` component with a plain field
                // `Value` in `Game` gives `void GameEntity::AddCoins(int newValue) {
                // Add(Slot::Coins, CoinsComponent{newValue}); }` if its class is `CoinsComponent`.
                for (std::string_view call : {"Add", "Replace"})
                    bodies += Fill(
                        "void $C$Entity::$Call$$Name$($Parameters$) { $Call$(Slot::$Name$, $Class${$Values$}); }\n",
                        {{"C", context->name},
                         {"Call", call},
                         {"Name", slot.name},
                         {"Parameters", Parameters(*slot.component)},
                         {"Class", component},
                         {"Values", Initializers(*slot.component)}});
                // `Replace` falls back to `Set` if no entity has the component yet. The arguments
                // may contain `std::move` and appear in both branches, but only one branch runs,
                // so each value is moved once.
                if (slot.component->unique)
                    bodies += Fill(R"($C$Entity& $C$Context::Set$Name$($Parameters$) {
    $C$Entity& entity = NewHolder(Slot::$Name$);
    entity.Add$Name$($Arguments$);
    return entity;
}
void $C$Context::Replace$Name$($Parameters$) {
    if ($C$Entity* entity = $name$Entity())
        entity->Replace$Name$($Arguments$);
    else
        Set$Name$($Arguments$);
}
)",
                                   {{"C", context->name},
                                    {"Name", slot.name},
                                    {"name", Lower(slot.name)},
                                    {"Parameters", Parameters(*slot.component)},
                                    {"Arguments", Arguments(*slot.component)}});
            }
            // Each piece starts with a comma because it continues the initializer list after
            // `Context(…)`. The generated function reads the key from the stored component, and
            // with no indices the text stays empty.
            for (auto* component : Keys(*context))
                indices +=
                    Fill(",\n      $name$Index_(*this, Slot::$Name$, [](const void* c) { return "
                         "static_cast<int64_t>(static_cast<const $Class$*>(c)->$Field$); })",
                         {{"name", Lower(component->name)},
                          {"Name", component->name},
                          {"Class", ClassOf(*component)},
                          {"Field", component->own[0].name + (component->own[0].type == "Uid" ? ".value" : "")}});
            // C++ has no arrays of length 0, so a context without slots passes `{}` and gets no
            // table.
            std::string list = context->slots.empty() ? "{}" : context->name + "Components";
            if (!context->slots.empty())
                text += Fill("\nstatic const SlotType $List$[] = {\n$Types$};\n", {{"List", list}, {"Types", types}});
            text += Fill("$C$Context::$C$Context()\n    : Context(\"$C$\", $List$)$Indices$ {}\n$Bodies$",
                         {{"C", context->name}, {"List", list}, {"Indices", indices}, {"Bodies", bodies}});
        }
        files_[file] = text;
    }

    /// Turns `text("Door: {Value}")` into a function that returns the text.
    std::string TextOf(const Component& component) const {
        // Returns the last argument of a row in the slot table, with its leading comma, or nothing
        // for a component without a text.
        if (component.text.empty()) return "";
        std::string format, values;
        for (size_t i = 0; i < component.text.size(); i++) {
            // A brace that is never closed is copied like any other character. Otherwise "{Value}"
            // becomes "{}" in the format and ", c.Value" in the arguments, so "Door: {Value}"
            // turns into "Door: {}".
            size_t end = component.text[i] == '{' ? component.text.find('}', i) : component.text.npos;
            if (end == component.text.npos) {
                format += component.text[i];
                continue;
            }
            format += "{}";
            values += ", c." + component.text.substr(i + 1, end - i - 1);
            // Stands on the closing brace, which the loop's own step then passes.
            i = end;
        }
        // Without placeholders the text is constant and the component is not looked at. A flag's
        // row uses designated initializers, which cannot be mixed with positional ones, hence the
        // ".text = ".
        if (values.empty())
            return Format(", {0}[](const void*) {{ return std::string(\"{1}\"); }}",
                          component.IsFlag() ? ".text = " : "", format);
        return Fill(", [](const void* component) { auto& c = *static_cast<const $Class$*>(component); return "
                    "Format(\"$Format$\"$Values$); }",
                    {{"Class", ClassOf(component)}, {"Format", format}, {"Values", values}});
    }

    // Writes one row for each event, in the order in which they are sent, and the two functions
    // that use the rows: the constructor of the event systems and `Listen` of the entity.
    void EventTables(const std::string& file, const std::vector<const ContextOf*>& contexts) {
        std::string text = AllOf(contexts, "events/") + Include("engine/scene/ref.h") + Include("model/contexts.h") +
                           Include("model/event_systems.h");
        for (auto* context : contexts) {
            // `ContextHeader` declares `Listen`, and `EventSystems` the class, under the same
            // condition, so nothing is defined here without a declaration.
            if (context->events.empty()) continue;
            std::string rows;
            for (auto& event : context->events) {
                std::string values, component;
                // A removal and a flag have no values to pass. The parameter then stays unnamed in
                // the generated function, as nothing would use it.
                if (!event.event.removed && !event.component->IsFlag()) {
                    component = " component";
                    for (auto& field : event.component->Fields())
                        values +=
                            Format(", static_cast<const {0}*>(component)->{1}", ClassOf(*event.component), field.name);
                }
                // The second function finds the listener interface of an object or returns null.
                // It yields the address of that interface as `void*`, and the first function casts
                // it back to the same interface. Both must name the same type, since an object
                // with several bases has a different address for each of them.
                rows += Fill(R"(    {Slot$C$::$Name$, Slot$C$::$Listener$, EGroupEvent::$Event$, EEventScope::$Scope$,
     [](void* listener, Entity& entity, const void*$Component$) { static_cast<I$Listener$*>(listener)->$Method$(static_cast<$C$Entity&>(entity)$Values$); },
     [](Object& object) -> void* { return dynamic_cast<I$Listener$*>(&object); }},
)",
                             {{"C", context->name},
                              {"Name", event.component->name},
                              {"Listener", event.Listener()},
                              {"Event", event.event.removed ? "Removed" : "Added"},
                              {"Scope", event.component->broadcast ? "Context" : "Entity"},
                              {"Component", component},
                              {"Method", event.method},
                              {"Values", values}});
            }
            text += Fill(R"(
using Slot$C$ = $C$ComponentsLookup;
static constexpr EventType $C$Events[] = {
$Rows$};
$C$EventSystems::$C$EventSystems(Contexts& contexts) : EventSystems(contexts.$c$(), $C$Events) {}
Subscription $C$Entity::Listen(Object& listener) { return Entity::Listen($C$Events, listener); }
)",
                         {{"C", context->name}, {"c", Lower(context->name)}, {"Rows", rows}});
        }
        files_[file] = text;
    }

    // Writes the class that holds the contexts. `contexts.h` only declares them and keeps
    // references, so including it does not pull in their headers; `contexts.cpp` defines the
    // struct that owns them. There `all_` is declared before the references, so it exists when
    // they are bound to its members.
    void Contexts() {
        std::vector<std::string> names;
        for (auto& context : contexts_) names.push_back(context.name);
        // By name without regard to case. This order applies to the members and to `allContexts`.
        std::sort(names.begin(), names.end(), [](auto& a, auto& b) { return ToLower(a) < ToLower(b); });
        std::string declared, getters, made, members, held, includes, each;
        std::vector<std::string> all;
        for (auto& name : names) {
            declared += Format("class {0}Context;\n", name);
            getters += Fill("    $C$Context& $c$() const { return $c$_; }\n", {{"C", name}, {"c", Lower(name)}});
            members += Fill("    $C$Context& $c$_;\n", {{"C", name}, {"c", Lower(name)}});
            held += Fill("    $C$Context $c$;\n", {{"C", name}, {"c", Lower(name)}});
            made += Fill(",\n      $c$_(all_->$c$)", {{"c", Lower(name)}});
            includes += Include(Format("model/{0}.h", FileName(name)));
            all.push_back(Format("&{0}_", Lower(name)));
        }
        // Uses the order of the table and not the sorted names, since `EachContext` promises the
        // order in which events are sent.
        for (auto& context : contexts_) each += Format("    visit(contexts.{0}());\n", Lower(context.name));
        files_["contexts.h"] = Top("all contexts.") + "class AContext;\n" + declared +
                               Fill(R"(
/// The whole state of the game. All matches use the same instance, `sharedInstance`.
class Contexts {
public:
    Contexts();
    ~Contexts();
    static Contexts& sharedInstance();

$Getters$
    /// In alphabetical order.
    std::vector<AContext*> allContexts() const;
    /// Empties all contexts, and counts their entities from 0 again.
    void Reset();

private:
    struct All;
    std::unique_ptr<All> all_;
$Members$};
)",
                                    {{"Getters", getters}, {"Members", members}});
        files_["contexts.cpp"] = Include("model/contexts.h") + "\n" + includes +
                                 Fill(R"(
struct Contexts::All {
$Held$};

Contexts::Contexts()
    : all_(std::make_unique<All>())$Made$ {}
Contexts::~Contexts() = default;

Contexts& Contexts::sharedInstance() {
    static Contexts contexts;
    return contexts;
}

std::vector<AContext*> Contexts::allContexts() const { return {$All$}; }

void Contexts::Reset() {
    for (AContext* context : allContexts()) context->Reset();
}
)",
                                      {{"Held", held}, {"Made", made}, {"All", JoinAll(all)}});
        files_["all_contexts.h"] = Top("all contexts with their classes, for installers and tests. Slow to include.") +
                                   Include("model/contexts.h") + includes +
                                   Fill(R"(
/// Calls `visit` with each context, in the order in which their events are sent.
template <class Visit>
void EachContext(Contexts& contexts, Visit&& visit) {
$Each$}
)",
                                        {{"Each", each}});
    }

    // Writes a class for each context with events and a function that visits them in the order of
    // the table.
    void EventSystems() {
        std::string classes, each;
        for (auto& context : contexts_) {
            if (context.events.empty()) continue;
            classes +=
                Fill("struct $C$EventSystems final : EventSystems { explicit $C$EventSystems(Contexts& contexts); };\n",
                     {{"C", context.name}});
            // A silent context still gets its class, so code can use it by name, but the visit
            // skips it.
            if (!context.silent) each += Format("    visit.template operator()<{0}EventSystems>();\n", context.name);
        }
        files_["event_systems.h"] = Top("the systems that call the listeners, one group for each context.") +
                                    Include("engine/ecs/events.h") + "\nclass Contexts;\n\n" + classes +
                                    Fill(R"(
/// Calls `visit` for each class whose events are sent, in their order: `EachEventSystems([&]<class T>() { … });`
template <class Visit>
void EachEventSystems(Visit&& visit) {
$Each$}
)",
                                         {{"Each", each}});
    }

    // Writes a concept for each component that several contexts share. `Health` in the contexts
    // `A` and `B` gives `IHealthEntity`, which accepts `AEntity` and `BEntity`. `OneOf` removes
    // `const` first, so a constant entity fits as well.
    void Interfaces() {
        std::set<std::string> entities;
        std::string concepts;
        std::vector<const Component*> shared;
        for (auto& component : table_.components)
            if (component.contexts.size() > 1) shared.push_back(&component);
        std::sort(shared.begin(), shared.end(), [](auto a, auto b) { return ToLower(a->name) < ToLower(b->name); });
        for (auto* component : shared) {
            std::vector<std::string> classes;
            for (auto& context : component->contexts) {
                classes.push_back(context + "Entity");
                // A set, because a context that has several shared components would otherwise be
                // declared repeatedly.
                entities.insert(Format("class {0}Entity;\n", context));
            }
            concepts += Fill("template <class T>\nconcept I$Name$Entity = OneOf<T, $Classes$>;\n",
                             {{"Name", component->name}, {"Classes", JoinAll(classes)}});
        }
        files_["entity_interfaces.h"] =
            Top("concepts such as `IHealthEntity`: any entity that can have this component.") +
            JoinAll({entities.begin(), entities.end()}, "") +
            "\ntemplate <class T, class... Classes>\nconcept OneOf = (std::same_as<std::remove_const_t<T>, Classes> || "
            "...);\n\n" +
            concepts;
    }

    // Writes a struct of three copy functions for each saved component. Flags need other code than
    // data: a flag is a plain `bool` in the record, whereas a value may be absent.
    void PropertyAccesses() {
        std::vector<std::string> accesses;
        for (auto& component : table_.components) {
            if (!component.saved) continue;
            std::string_view text = component.IsFlag() ? R"(struct $Name$PropertyAccess {
    static void SetObjectValue(auto& entity, const auto& record) { entity.is$Name$(record.$Name$); }
    static void SetPropertyValue(const auto& entity, auto& record) { record.$Name$ = entity.is$Name$(); }
    static void Reset(auto& record) { record.$Name$ = false; }
};
)"
                                                       : R"(struct $Name$PropertyAccess {
    static void SetObjectValue(auto& entity, const auto& record) { if (record.$Name$) entity.Add$Name$(*record.$Name$); }
    static void SetPropertyValue(const auto& entity, auto& record) { if (entity.has$Name$()) record.$Name$ = entity.$name$()$Field$; }
    static void Reset(auto& record) { record.$Name$.reset(); }
};
)";
            // The accessor of a component with the single field `Value` already returns the value.
            // Other components add the name of their first own field, and that field alone goes
            // into the record.
            accesses.push_back(
                Fill(text, {{"Name", component.name},
                            {"name", Lower(component.name)},
                            {"Field", component.IsFlag() || component.IsValue() ? "" : "." + component.own[0].name}}));
        }
        // The texts all start with "struct " and the name, so sorting them sorts by component.
        std::sort(accesses.begin(), accesses.end());
        files_["property_access.h"] =
            Top("copiers of saved components between entities and records.") +
            R"(// A record has a field with the name of each component: a `bool` for a flag, otherwise a `std::optional` of the value.
// The `std::optional` is empty if the entity does not have the component. `SetObjectValue` fills a new entity,
// `SetPropertyValue` fills an empty record, and `Reset` empties a record.

)" + JoinAll(accesses, "");
    }

    // The rows keep the order of the list, which is the order in which the systems are bound. An
    // empty mark becomes `All`, and "debug" becomes `Debug`, so a mark must match a member of
    // `ESystemMark` apart from its first letter.
    void Systems() {
        std::string rows;
        for (auto& system : systems_)
            rows += Fill("    {\"$Name$\", ESystemMark::$Mark$},\n",
                         {{"Name", system.name}, {"Mark", system.mark.empty() ? "All" : Upper(system.mark)}});
        files_["game_system_rows.inc"] = rows;
    }

    /// A readable list, so that a change of the tables can be reviewed as a diff.
    void Summary() {
        // "name:type" for each field, separated by semicolons, because tabs already separate the
        // columns.
        auto list = [](const std::vector<ComponentField>& fields) {
            std::vector<std::string> parts;
            for (auto& field : fields) parts.push_back(field.name + ":" + field.type);
            return JoinAll(parts, ";");
        };
        std::string text = "context\tslot\tname\tclass\tkind\tfields\tunique\tindex\n";
        std::vector<const ContextOf*> sorted;
        for (auto& context : contexts_) sorted.push_back(&context);
        // Sorted by name, so that moving a context within the table does not move its slots in the
        // list.
        std::sort(sorted.begin(), sorted.end(), [](auto a, auto b) { return ToLower(a->name) < ToLower(b->name); });
        for (auto* context : sorted)
            for (size_t i = 0; i < context->slots.size(); i++) {
                // `i` is also the slot's number in the generated enumeration, so a diff shows
                // which numbers shift when a component is added.
                const Slot& slot = context->slots[i];
                auto* c = slot.component;
                text += JoinAll({context->name, std::to_string(i), slot.name, slot.fullName,
                                 !c            ? "listener"
                                 : c->IsFlag() ? "flag"
                                               : "data",
                                 c ? list(OwnFirst(*c)) : "value:list", c && c->unique ? "1" : "0",
                                 !c || !c->key              ? "none"
                                 : c->key == Component::One ? "one"
                                                            : "many"},
                                "\t") +
                        "\n";
            }
        text += "\nposition\tcontext\tevent\tcomponent\tscope\ttrigger\tpriority\tmethod\tparameters\n";
        int position = 0;
        // Two passes over the contexts: those whose events are sent come first, then the silent
        // ones. The position starts at 1 and runs on through both passes.
        for (bool silent : {false, true})
            for (auto& context : contexts_)
                for (auto& event : context.events)
                    if (context.silent == silent)
                        text +=
                            JoinAll({std::to_string(++position), context.name, event.name, event.component->name,
                                     event.component->broadcast ? "context" : "entity",
                                     event.event.removed ? "removed" : "added", std::to_string(event.event.priority),
                                     event.method, event.event.removed ? "" : list(event.component->Fields())},
                                    "\t") +
                            "\n";
        files_["model.tsv"] = text;
    }

    const Table& table_;
    const std::vector<SystemRow>& systems_;
    std::map<std::string, int> classNames_;
    // A deque keeps its elements in place while it grows, which matters because the slots point to
    // events inside these contexts.
    std::deque<ContextOf> contexts_;
    GeneratedFiles files_;
};

} // namespace

// The temporary `Writer` lives until the end of this statement, and the files have been moved out
// of it by then.
GeneratedFiles Generate(const Table& table, const std::vector<SystemRow>& systems) {
    return Writer(table, systems).Run();
}

} // namespace Generator
