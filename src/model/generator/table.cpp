/*
 * Turns the text tables into lists of contexts, types, components and systems, and stops with a
 * `TableError` at the first mistake. `Statements` joins indented lines to the line above them and
 * drops comments; a `Reader` then walks through one statement, while the `Read…` functions decide
 * which part must come next. Contexts and abstract components must be known before a component
 * refers to them, so the order of reading matters. `Check` runs last, on the complete lists, and
 * tests what a single statement cannot show.
 */
#include "model/generator/table.h"

#include "engine/data/text.h"

#include <fstream>
#include <sstream>

namespace Generator {
namespace {

/// A line that starts at the left edge, with the indented lines below it, without comments.
struct Statement {
    std::string text;
    // Has the same length as `text`, so that an error in a continued line is reported with that
    // line's own number.
    std::vector<int> lines; // line number of each character
};

/// Reads a statement piece by piece.
class Reader {
public:
    // Keeps a reference to the statement and a view of its text, so the statement must outlive the
    // reader.
    Reader(std::string file, const Statement& statement)
        : file_(std::move(file)), statement_(statement), text_(statement.text) {
        Skip();
    }

    [[noreturn]] void Fail(std::string_view reason) const { throw TableError(Format("{0}: {1}", Place(), reason)); }
    std::string Place() const {
        // `start_` equals the length of the text if a part was expected after the end; the limit
        // then picks the line of the last character. A statement is never empty, so the
        // subtraction cannot wrap around.
        return Format("{0}:{1}", file_, statement_.lines[std::min(start_, statement_.lines.size() - 1)]);
    }

    bool AtEnd() const { return at_ == text_.size(); }
    // Changes nothing if another character comes next, so callers can use it to test for an
    // optional part.
    bool Take(char c) {
        if (AtEnd() || text_[at_] != c) return false;
        start_ = at_++;
        Skip();
        return true;
    }
    void Expect(char c) {
        if (Take(c)) return;
        // After a failed `Take`, `start_` still marks the previous part, which may be on an
        // earlier line; the error should name the place where reading stopped.
        start_ = at_;
        Fail(AtEnd() ? Format("\"{0}\" is missing at the end", c)
                     : Format("\"{0}\" expected before \"{1}\"", c, text_.substr(at_, 20)));
    }
    /// Reads letters, digits, `_` and the characters in `more`.
    std::string Word(std::string_view what, std::string_view more = "") {
        start_ = at_;
        while (!AtEnd() && (std::isalnum(static_cast<unsigned char>(text_[at_])) || text_[at_] == '_' ||
                            more.find(text_[at_]) != more.npos))
            at_++;
        if (at_ == start_)
            Fail(Format("{0} expected{1}", what, AtEnd() ? "" : Format(" before \"{0}\"", text_.substr(at_, 20))));
        std::string word(text_.substr(start_, at_ - start_));
        Skip();
        return word;
    }
    // `Expect` also skips the spaces after the opening quote, so the position is set back to keep
    // them: `" hp"` gives ` hp` with its space. There are no escapes; the next quote ends the
    // text.
    std::string Quoted() {
        Expect('"');
        at_ = start_ + 1; // spaces after the quote belong to the text
        size_t end = text_.find('"', at_);
        if (end == text_.npos) Fail("the closing quote is missing");
        std::string text(text_.substr(at_, end - at_));
        at_ = end + 1;
        Skip();
        return text;
    }
    /// Reads up to the first of these characters outside brackets.
    std::string Until(std::string_view ends) {
        start_ = at_;
        // With the ends `,)`, the text `Map<int, Uid> Items, float Max)` gives `Map<int, Uid>
        // Items`: the first comma is at depth 1 and is passed over. The end character is tested
        // before the depth changes and is not consumed, so the caller still has to take it. If
        // none is found, the rest of the statement is returned.
        for (int depth = 0; !AtEnd(); at_++) {
            char c = text_[at_];
            if (!depth && ends.find(c) != ends.npos) break;
            if (c == '(' || c == '<') depth++;
            if (c == ')' || c == '>') depth--;
        }
        std::string taken(Trim(text_.substr(start_, at_ - start_)));
        Skip();
        return taken;
    }

private:
    void Skip() {
        while (!AtEnd() && std::isspace(static_cast<unsigned char>(text_[at_]))) at_++;
    }

    std::string file_;
    const Statement& statement_;
    std::string_view text_;
    size_t at_ = 0, start_ = 0; // `start_`: beginning of the last part, for errors
};

std::vector<Statement> Statements(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw TableError(Format("{0}: cannot be read", path.string()));
    std::vector<Statement> statements;
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
        // Quotes are tracked per line, so a `#` between quotes stays in the text, but a quote left
        // open does not affect the next line.
        bool quoted = false;
        for (size_t i = 0; i < line.size(); i++) {
            if (line[i] == '"') quoted = !quoted;
            if (line[i] == '#' && !quoted) line.resize(i);
        }
        // Empty lines and pure comment lines do not end a statement; an indented line after them
        // still continues it.
        if (Trim(line).empty()) continue;
        bool goesOn = std::isspace(static_cast<unsigned char>(line[0]));
        if (!goesOn) statements.emplace_back();
        if (statements.empty())
            throw TableError(Format("{0}:{1}: the first line is indented", path.filename().string(), number));
        Statement& statement = statements.back();
        if (goesOn) line.insert(0, " ");
        statement.text += line;
        statement.lines.resize(statement.text.size(), number);
    }
    return statements;
}

// Expects the opening bracket to be taken already, and takes the closing one itself. Empty
// brackets are an error, because the first field is always read.
std::vector<ComponentField> ReadFields(Reader& reader) {
    std::vector<ComponentField> fields;
    do {
        std::string field = reader.Until(",)");
        // The name is what follows the last space, `*`, `&` or `>`, and that character stays with
        // the type: `Item *target` gives `Item *` and `target`. A lone `int` has no such
        // character, and `List<int>` has nothing after it, so both are refused.
        size_t end = field.find_last_of(" *&>");
        if (end == field.npos || end + 1 == field.size())
            reader.Fail(Format("\"{0}\" is no field: a type and a name are needed", field));
        fields.push_back({std::string(Trim(field.substr(0, end + 1))), field.substr(end + 1)});
    } while (reader.Take(','));
    reader.Expect(')');
    return fields;
}

} // namespace

std::vector<SystemRow> ReadSystems(const std::filesystem::path& file) {
    std::vector<SystemRow> rows;
    // Maps a system to the place where it was first listed. It covers all phases, so a system
    // cannot appear again under another phase.
    std::map<std::string, std::string> seen;
    std::string phase;
    for (auto& statement : Statements(file)) {
        Reader reader(file.filename().string(), statement);
        std::string name = reader.Word("a system");
        if (name == "phase") {
            phase = reader.Word("a phase");
        } else {
            if (phase.empty()) reader.Fail("a line \"phase …\" is missing above the first system");
            auto [other, isNew] = seen.insert({name, reader.Place()});
            if (!isNew) reader.Fail(Format("{0} is already in the list, see {1}", name, other->second));
            std::string mark = reader.AtEnd() ? "" : reader.Word("a mark");
            if (!mark.empty() && mark != "regular" && mark != "waves" && mark != "debug")
                reader.Fail(Format("\"{0}\" is no mark; use regular, waves or debug", mark));
            rows.push_back({phase, name, mark});
        }
        if (!reader.AtEnd()) reader.Fail("there is too much in this line");
    }
    return rows;
}

std::vector<ComponentField> Component::Fields() const {
    auto all = inherited;
    all.insert(all.end(), own.begin(), own.end());
    return all;
}

// Contexts come first because `ReadComponents` looks them up. Types may be read at any point
// before `Check`, which is the first to need them.
Table::Table(const std::filesystem::path& folder) {
    ReadContexts(folder / "contexts.list");
    ReadTypes(folder / "types.list");
    std::vector<std::filesystem::path> files;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.path().extension() == ".table") files.push_back(entry.path());
    // A directory is listed in no particular order. Sorting makes the result repeatable and also
    // decides which abstract components are visible: a file can use those from files that sort
    // before it.
    std::sort(files.begin(), files.end());
    for (auto& file : files) ReadComponents(file);
    Check();
}

void Table::ReadContexts(const std::filesystem::path& file) {
    for (auto& statement : Statements(file)) {
        Reader reader(file.filename().string(), statement);
        ContextEntry context{reader.Word("a context")};
        if (!reader.AtEnd()) {
            std::string mark = reader.Word("a mark");
            if (mark != "silent" || !reader.AtEnd()) reader.Fail("only \"silent\" may follow a context");
            context.silent = true;
        }
        contexts.push_back(context);
    }
}

void Table::ReadTypes(const std::filesystem::path& file) {
    static const std::map<std::string, FieldType::Kind, std::less<>> kinds = {
        {"light", FieldType::Light}, {"enum", FieldType::Enum},       {"struct", FieldType::Held},
        {"class", FieldType::Held},  {"struct*", FieldType::Pointed}, {"class*", FieldType::Pointed}};
    for (auto& statement : Statements(file)) {
        Reader reader(file.filename().string(), statement);
        // The `*` is part of the word, so `struct*` is read as one kind and must be written
        // without a space.
        std::string word = reader.Word("a kind", "*");
        auto kind = kinds.find(word);
        if (kind == kinds.end())
            reader.Fail(Format("\"{0}\" is no kind of type; use light, enum, struct, class, struct* or class*", word));
        // Types that are only pointed to have no header in the line, so their names follow the
        // kind directly. Otherwise the one header applies to all the types named after it.
        std::string header = kind->second == FieldType::Pointed ? "" : reader.Word("a header", "/.<>");
        do types.push_back({reader.Word("a type"), header, kind->second, word.starts_with("class")});
        while (!reader.AtEnd());
    }
}

void Table::ReadComponents(const std::filesystem::path& file) {
    // These are views of the names in `contexts`, which must not change while the components are
    // read.
    std::vector<std::string_view> known;
    for (auto& context : contexts) known.push_back(context.name);
    // Both start empty for each file, so a namespace does not carry over from one table to the
    // next. Abstract components do, because they are kept in `bases`.
    std::string space, spaceContext;

    for (auto& statement : Statements(file)) {
        Reader reader(file.filename().string(), statement);
        auto readContext = [&](const std::string& name) {
            if (std::find(known.begin(), known.end(), name) == known.end())
                reader.Fail(Format("no context is called \"{0}\"{1}", name, DidYouMean(name, known)));
            return name;
        };

        std::string name = reader.Word("a component", ".");
        if (name == "namespace") {
            space = reader.Word("a namespace", ".");
            // Without this, a namespace line with no `in` would keep the context of the namespace
            // above it.
            spaceContext = "";
            if (!reader.AtEnd()) {
                if (reader.Word("\"in\"") != "in") reader.Fail("\"in\" and a context expected");
                spaceContext = readContext(reader.Word("a context"));
            }
            if (!reader.AtEnd()) reader.Fail("there is too much in this line");
            continue;
        }
        // An abstract component needs no namespace and gets no entry in `components`; it only
        // supplies fields to the components that name it after `:`.
        if (name == "abstract") {
            ComponentBase base;
            base.name = reader.Word("a component");
            if (reader.Take('<')) {
                base.parameter = reader.Word("a parameter");
                reader.Expect('>');
            }
            reader.Expect('(');
            base.fields = ReadFields(reader);
            bases.push_back(std::move(base));
            continue;
        }

        if (space.empty()) reader.Fail("a line \"namespace …\" is missing above the first component");
        Component component;
        component.place = reader.Place();
        component.space = space;
        // Everything before the last dot extends the namespace: in `Ecs.Attribute`, the name
        // `Health.Max` gives the space `Ecs.Attribute.Health` and the name `Max`.
        if (size_t dot = name.rfind('.'); dot != name.npos) {
            component.space += "." + name.substr(0, dot);
            name.erase(0, dot + 1);
        }
        component.name = name;
        // This is the default; the mark `class(…)` replaces it below.
        component.className = name + "Component";
        if (!spaceContext.empty()) component.contexts = {spaceContext};
        if (reader.Take('(')) component.own = ReadFields(reader);
        if (reader.Take(':')) {
            std::string base = reader.Word("a base");
            auto found = std::find_if(bases.begin(), bases.end(), [&](auto& b) { return b.name == base; });
            if (found == bases.end()) reader.Fail(Format("no abstract component is called \"{0}\"", base));
            // The pointer stays valid while more bases are added, because a deque does not move
            // its elements when it grows at the end. A vector would.
            component.base = &*found;
            component.inherited = found->fields;
            if (!found->parameter.empty()) {
                reader.Expect('<');
                // Nested brackets are kept whole: from `List<int>>` this takes `List<int>` and
                // leaves the last `>` for `Expect`.
                component.baseArgument = reader.Until(">");
                reader.Expect('>');
                // Works on the component's own copy, so the base keeps its parameter for the next
                // component. A field is changed only if its whole type is the parameter: with
                // `int` for `T`, `T` becomes `int`, but `List<T>` stays as it is.
                for (auto& field : component.inherited)
                    if (field.type == found->parameter) field.type = component.baseArgument;
            }
        }

        while (!reader.AtEnd()) {
            std::string mark = reader.Word("a mark");
            if (mark == "unique") {
                component.unique = true;
            } else if (mark == "saved") {
                component.saved = true;
            } else if (mark == "text") {
                reader.Expect('(');
                component.text = reader.Quoted();
                reader.Expect(')');
            } else if (mark == "class") {
                reader.Expect('(');
                component.className = reader.Word("a class");
                reader.Expect(')');
            } else if (mark == "key") {
                reader.Expect('(');
                std::string holders = reader.Word("\"one\" or \"many\"");
                if (holders != "one" && holders != "many")
                    reader.Fail("a key needs \"one\" or \"many\": how many entities can share its value");
                component.key = holders == "one" ? Component::One : Component::Many;
                reader.Expect(')');
            } else if (mark == "event" || mark == "broadcast") {
                // `event` and `broadcast` fill the same list and share one flag, so a component
                // can have just one of the two marks, once.
                if (!component.events.empty()) reader.Fail("the component already has events");
                component.broadcast = mark == "broadcast";
                reader.Expect('(');
                do {
                    std::string when = reader.Word("\"added\" or \"removed\"");
                    if (when != "added" && when != "removed")
                        reader.Fail("an event is either \"added\" or \"removed\"");
                    Event event{when == "removed"};
                    // The priority is optional: `added 5, removed` gives 5 to the first event and
                    // leaves 0 for the second. `Until` is used because `Word` would stop at a
                    // minus sign.
                    if (std::string priority = reader.Until(",)"); !priority.empty()) {
                        auto number = ParseInt(priority);
                        if (!number) reader.Fail(Format("\"{0}\" is no priority", priority));
                        event.priority = static_cast<int>(*number);
                    }
                    component.events.push_back(event);
                } while (reader.Take(','));
                reader.Expect(')');
            } else if (mark == "in") {
                if (!component.contexts.empty()) reader.Fail("its namespace already names the context");
                reader.Expect('(');
                std::vector<std::string> named;
                bool all = false;
                do {
                    std::string word = reader.Word("a context");
                    // `all` has its special meaning only as the first word, where `but` must
                    // follow it.
                    if (word == "all" && !all && named.empty()) {
                        if (reader.Word("\"but\"") != "but") reader.Fail("\"but\" expected after \"all\"");
                        all = true;
                        word = reader.Word("a context");
                    }
                    named.push_back(readContext(word));
                } while (reader.Take(','));
                reader.Expect(')');
                // Takes the named contexts, or with `all but` the others. With the contexts A, B
                // and C, `in(all but B)` gives A and C. Going through `contexts` keeps their order
                // and drops names written twice, which `Check` would otherwise report as a
                // duplicate component.
                for (auto& context : contexts)
                    if ((std::find(named.begin(), named.end(), context.name) != named.end()) != all)
                        component.contexts.push_back(context.name);
            } else {
                static constexpr std::string_view marks[] = {"unique", "saved", "text",      "class",
                                                             "key",    "event", "broadcast", "in"};
                reader.Fail(Format("\"{0}\" is no mark{1}", mark, DidYouMean(mark, marks)));
            }
        }
        // Also catches an `all but` that excludes every context.
        if (component.contexts.empty()) reader.Fail(Format("{0} is in no context", component.name));
        components.push_back(std::move(component));
    }
}

// Compares the whole text, so `Item` is found but `Item*` is not; `NamesIn` takes such types apart
// first. The pointer leads into `types`.
const FieldType* Table::FindType(std::string_view name) const {
    auto found = std::find_if(types.begin(), types.end(), [&](auto& type) { return type.name == name; });
    return found == types.end() ? nullptr : &*found;
}

/// Returns the names in a C++ type, except those of the language and its library.
static std::vector<std::string> NamesIn(std::string_view type) {
    // Names directly after `std::` are left out as well, so `std::vector<Item*>` gives just
    // `Item`.
    static const std::set<std::string, std::less<>> basic = {"bool", "int", "int64_t", "float", "void", "const", "std"};
    std::vector<std::string> names;
    for (size_t i = 0; i < type.size();) {
        size_t end = i;
        while (end < type.size() && (std::isalnum(static_cast<unsigned char>(type[end])) || type[end] == '_')) end++;
        if (end == i) {
            i++;
            continue;
        }
        std::string_view name = type.substr(i, end - i);
        bool standard = type.substr(0, i).ends_with("std::");
        if (!basic.contains(name) && !standard) names.emplace_back(name);
        i = end;
    }
    return names;
}

// Names without an entry are passed over here; `Check` is what reports them. A type that appears
// twice is also returned twice.
std::vector<const FieldType*> Table::TypesIn(std::string_view type) const {
    std::vector<const FieldType*> found;
    for (auto& name : NamesIn(type))
        if (auto* known = FindType(name)) found.push_back(known);
    return found;
}

// Covers inherited fields too, and lists each type once, in the order of its first appearance.
std::vector<const FieldType*> Table::HeldBy(const Component& component) const {
    std::vector<const FieldType*> held;
    for (auto& field : component.Fields())
        for (auto* type : TypesIn(field.type))
            if (type->kind == FieldType::Held && std::find(held.begin(), held.end(), type) == held.end())
                held.push_back(type);
    return held;
}

void Table::Check() const {
    std::vector<std::string_view> knownTypes;
    for (auto& type : types) knownTypes.push_back(type.name);
    // The key is context and short name without the namespace, so two components called `Health`
    // clash in one context even if their namespaces differ.
    std::map<std::pair<std::string, std::string>, const Component*> seen;
    for (auto& component : components) {
        auto fail = [&](std::string_view reason) {
            throw TableError(Format("{0}: {1}: {2}", component.place, component.name, reason));
        };
        for (auto& context : component.contexts) {
            auto [other, isNew] = seen.insert({{context, component.name}, &component});
            if (!isNew)
                fail(Format("{0} already has a component with this name, see {1}", context, other->second->place));
        }
        for (auto& field : component.Fields()) {
            // The whole type is looked up here, so a pointed-to type fails as a plain `Item` but
            // passes as `Item*`, which has no entry under that text.
            if (auto* type = FindType(field.type); type && type->kind == FieldType::Pointed)
                fail(Format("{0} can only be pointed to", type->name));
            for (auto& name : NamesIn(field.type))
                if (!FindType(name))
                    fail(Format("types.list has no type \"{0}\"{1}", name, DidYouMean(name, knownTypes)));
        }
        // Inherited fields count as well. A flag has no value to look up, so it cannot have a key
        // either, though it can be saved.
        if (component.key && component.Fields().size() != 1) fail("a component with a key can have no other field");
        if (component.saved && component.Fields().size() > 1)
            fail("only a flag or a component of one field can be saved");
    }
}

} // namespace Generator
