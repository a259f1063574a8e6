/*
 * Reads JSON text into a tree of Json values, gives access to that tree and writes it out again.
 * The parser goes through the text once from front to back, with one function per kind of value,
 * and all of them move the same position and line number. Faults in the text end in a DataError
 * that names file and line. The accessors do not throw for a value of another type but return a
 * fallback or something empty, so callers can look up optional data without checks.
 */
#include "engine/data/json.h"

#include "engine/data/text.h"
#include "engine/log/printable.h"

#include <fstream>

class JsonParser {
public:
    JsonParser(std::string_view text, std::string_view file) : text_(text), file_(file) {}

    // Meant to be called once per parser, since it starts wherever the position stands. Only space
    // and comments may follow the value.
    Json Document() {
        Json value = Value(0);
        Skip();
        if (at_ < text_.size()) Fail("there is more text after the end");
        return value;
    }

private:
    // Value calls itself for each level, so this bounds the use of the stack. The outermost value
    // has depth 0, so 257 lists can be nested if the innermost is empty.
    static constexpr int DeepestNesting = 256;

    [[noreturn]] void Fail(std::string_view reason) const {
        throw DataError(Format("{0}:{1}: {2}", file_, line_, Excerpt(reason))); // short, as it may quote the file
    }

    // Gives '\0' at the end, so that callers can compare the result without checking the position
    // first.
    char Peek() const { return at_ < text_.size() ? text_[at_] : '\0'; }

    // This is the one place that counts lines, which works because a text in quotes must not
    // contain a line break. A // comment ends before its '\n', so that the next round counts it.
    void Skip() {
        while (at_ < text_.size()) {
            char c = text_[at_];
            if (c == '\n') {
                line_++;
                at_++;
            } else if (c == ' ' || c == '\t' || c == '\r') at_++;
            else if (text_.substr(at_, 2) == "//") at_ = std::min(text_.find('\n', at_), text_.size());
            else if (text_.substr(at_, 2) == "/*") {
                size_t end = text_.find("*/", at_ + 2);
                if (end == std::string_view::npos) Fail("a comment does not end");
                line_ += std::count(text_.begin() + at_, text_.begin() + end, '\n');
                at_ = end + 2;
            } else return;
        }
    }

    // Skips space and comments even when the character is not there, but then leaves the position
    // at whatever comes instead.
    bool Take(char c) {
        Skip();
        if (Peek() != c) return false;
        at_++;
        return true;
    }

    Json Value(int depth) {
        if (depth > DeepestNesting) Fail("nested too deeply");
        Skip();
        // Remembered now, because line_ moves on while the members or items are read. The value
        // keeps the line on which it begins.
        int line = line_;
        Json value;
        char c = Peek();
        if (c == '{') {
            at_++;
            Json::Members members;
            // Testing for the end at the top allows both {} and a comma after the last member.
            // After a member without a comma, the bracket has to follow.
            while (!Take('}')) {
                Skip();
                if (Peek() != '"') Fail("a name in quotes is missing");
                std::string name = Text();
                if (!Take(':')) Fail(Format("a colon is missing after \"{0}\"", name));
                members.emplace_back(std::move(name), Value(depth + 1));
                if (!Take(',')) {
                    if (!Take('}')) Fail("a comma or } is missing");
                    break;
                }
            }
            // Sorting puts equal names side by side, which avoids comparing each with each. The
            // views point into members, so this must happen before members is moved. As the object
            // is already closed, the error names the line of its end.
            std::vector<std::string_view> names;
            for (auto& member : members) names.push_back(member.first);
            std::ranges::sort(names);
            if (auto twice = std::adjacent_find(names.begin(), names.end()); twice != names.end())
                Fail(Format("there are two members \"{0}\"", *twice));
            value = Json::Object(std::move(members));
        } else if (c == '[') {
            at_++;
            Json::List items;
            while (!Take(']')) {
                items.push_back(Value(depth + 1));
                if (!Take(',')) {
                    if (!Take(']')) Fail("a comma or ] is missing");
                    break;
                }
            }
            value = std::move(items);
        } else if (c == '"') {
            value = Text();
        } else {
            value = Word();
        }
        // Comes last because the assignments above replace the whole value together with its line.
        value.line_ = line;
        return value;
    }

    Json Word() {
        auto belongs = [](char c) {
            // The cast is needed because isalnum is undefined for negative values, which char can
            // have for bytes above 127.
            return std::isalnum(static_cast<unsigned char>(c)) || c == '+' || c == '-' || c == '.';
        };
        size_t end = at_;
        while (end < text_.size() && belongs(text_[end])) end++;
        std::string_view word = text_.substr(at_, end - at_);
        at_ = end;
        if (word == "true") return true;
        if (word == "false") return false;
        if (word == "null") return {};
        // Happens at the end of the text and at characters that cannot begin a value, such as the
        // comma in [,].
        if (word.empty()) Fail("a value is missing");
        // Tried before the floating-point number, so that 2 stays an integer while 2.0 becomes a
        // float, and both are written back as they were.
        if (auto integer = ParseInt(word)) return *integer;
        auto number = ParseDouble(word);
        // The check for finite numbers keeps infinities and NaN out, which JSON cannot express.
        if (!number || !std::isfinite(*number)) Fail(Format("\"{0}\" is no value", word));
        return *number;
    }

    int Hex4() {
        int value = 0;
        for (int i = 0; i < 4; i++) {
            char c = Peek();
            // Setting bit 32 turns 'A' to 'F' into small letters. The '\0' at the end of the text
            // is no digit either, so a sequence that is cut short fails here.
            int digit = c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
            if (digit < 0) Fail("\\u needs four digits");
            value = value * 16 + digit;
            at_++;
        }
        return value;
    }

    // Expects the position on the opening quote and leaves it behind the closing one.
    std::string Text() {
        std::string text;
        at_++;
        for (;;) {
            if (at_ >= text_.size() || text_[at_] == '\n') Fail("a text does not end");
            char c = text_[at_++];
            if (c == '"') return text;
            if (c != '\\') {
                text += c;
                continue;
            }
            c = Peek();
            at_++;
            switch (c) {
            case 'n': text += '\n'; break;
            case 't': text += '\t'; break;
            case 'r': text += '\r'; break;
            case 'b': text += '\b'; break;
            case 'f': text += '\f'; break;
            case '"':
            case '\\':
            case '/': text += c; break;
            case 'u': {
                uint32_t code = Hex4();
                if (code >= 0xD800 && code < 0xDC00 && text_.substr(at_, 2) == "\\u") {
                    at_ += 2;
                    code = 0x10000 + ((code - 0xD800) << 10) + ((Hex4() - 0xDC00) & 0x3FF);
                }
                if (code < 0x80) text += static_cast<char>(code);
                else {
                    // Encodes the character as UTF-8, where more is the number of bytes after the
                    // first. 0xE4 needs one: the first byte is 0xC0 | 3 = 0xC3, the second 0x80 |
                    // 0x24 = 0xA4.
                    int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
                    constexpr int lead[] = {0xC0, 0xE0, 0xF0};
                    text += static_cast<char>(lead[more - 1] | (code >> (6 * more)));
                    while (more--) text += static_cast<char>(0x80 | ((code >> (6 * more)) & 0x3F));
                }
                break;
            }
            default: Fail("unknown escape sequence in a text");
            }
        }
    }

    // Both views refer to memory of the caller, which must outlive the parser. The finished tree
    // holds its own copies of the texts.
    std::string_view text_, file_;
    size_t at_ = 0;
    int line_ = 1;
};

// Not in the header, because nearly every file includes it, and copying and comparing the tree takes long to compile.
Json::Json() = default;
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;
// The line is not compared, so equal data from different places is equal. An integer 1 and a float
// 1.0 differ, as they are held as different types.
bool Json::operator==(const Json& o) const { return value_ == o.value_; }

Json::Json(bool v) : value_(v) {}
Json::Json(Whole v) : value_(v.value) {}
Json::Json(double v) : value_(v) {}
Json::Json(std::string v) : value_(std::move(v)) {}
Json::Json(List v) : value_(std::move(v)) {}
// Goes through text because widening 0.1f directly would give 0.10000000149011612, and that is
// what would be written. Infinities and NaN become 0.
Json::Json(float v) : value_(*ParseDouble(std::isfinite(v) ? ToText(v) : "0")) {}

// Repeated names are not looked for here. Find would return the first of them.
Json Json::Object(Members members) {
    Json json;
    json.value_ = std::move(members);
    return json;
}

Json Json::Parse(std::string_view text, std::string_view file) { return JsonParser(text, file).Document(); }

Json Json::Load(const std::filesystem::path& file) {
    // Binary mode leaves the bytes as they are, and the parser skips '\r' itself.
    std::ifstream in(file, std::ios::binary);
    if (!in) throw DataError(Format("{0}: no such file", file.string()));
    std::string text{std::istreambuf_iterator<char>(in), {}};
    return Parse(text, file.filename().string());
}

bool Json::AsBool(bool fallback) const { return Kind() == Type::Bool ? std::get<bool>(value_) : fallback; }

int64_t Json::AsInt(int64_t fallback) const {
    if (Kind() == Type::Int) return std::get<int64_t>(value_);
    // The limit lies a little below 2^63, about 9.22e18, since casting a double that does not fit
    // is undefined. Smaller numbers are cut towards zero: 2.9 gives 2 and -2.9 gives -2.
    if (Kind() != Type::Float || std::abs(std::get<double>(value_)) > 9e18) return fallback;
    return static_cast<int64_t>(std::get<double>(value_));
}

double Json::AsDouble(double fallback) const {
    return Kind() == Type::Int     ? static_cast<double>(std::get<int64_t>(value_))
           : Kind() == Type::Float ? std::get<double>(value_)
                                   : fallback;
}

const std::string& Json::AsText() const {
    // Lives as long as the program, so the returned reference is valid even if this value is no
    // text. Items and Entries do the same.
    static const std::string none;
    return IsText() ? std::get<std::string>(value_) : none;
}

const Json::List& Json::Items() const {
    static const List none;
    return IsList() ? std::get<List>(value_) : none;
}

const Json::Members& Json::Entries() const {
    static const Members none;
    return IsObject() ? std::get<Members>(value_) : none;
}

// Looks at the members one after the other, so the time grows with their number. A value that is
// no object has no entries and gives nullptr.
const Json* Json::Find(std::string_view name) const {
    for (auto& [key, value] : Entries())
        if (key == name) return &value;
    return nullptr;
}

// A missing name gives a null value, so lookups can be chained without checks. To tell a missing
// member from one that is null, use Find.
const Json& Json::operator[](std::string_view name) const {
    static const Json null;
    const Json* found = Find(name);
    return found ? *found : null;
}

// Whatever was here before is dropped if it was no object. An existing member is replaced where it
// stands, so the order of the members is kept; a new one goes to the end.
Json& Json::Set(std::string_view name, Json value) {
    if (!IsObject()) value_ = Members();
    for (auto& member : std::get<Members>(value_))
        if (member.first == name) return member.second = std::move(value);
    return std::get<Members>(value_).emplace_back(name, std::move(value)).second;
}

// Like Set, drops any content that is not a list, so a new Json turns into a list with its first
// element.
Json& Json::Add(Json element) {
    if (!IsList()) value_ = List();
    return std::get<List>(value_).emplace_back(std::move(element));
}

namespace {

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    for (char c : text) {
        switch (c) {
        case '"': out += "\\\""; break;
        case '\\': out += "\\\\"; break;
        case '\n': out += "\\n"; break;
        case '\r': out += "\\r"; break;
        case '\t': out += "\\t"; break;
        default:
            // Without the cast, the bytes of letters such as ä would be negative where char is
            // signed and would be escaped as control characters.
            if (static_cast<unsigned char>(c) < 0x20) out += "\\u" + Format("{0:x4}", static_cast<int>(c));
            else out += c;
        }
    }
    out += '"';
}

} // namespace

// Appends to out. The depth is the level of this value: its children stand one level deeper, and
// its closing bracket returns to depth. An indent of 0 puts everything on one line without spaces.
void Json::Write(std::string& out, int indent, int depth) const {
    auto newLine = [&](int level) {
        if (indent) {
            out += '\n';
            out.append(static_cast<size_t>(indent) * level, ' ');
        }
    };
    switch (Kind()) {
    case Type::Null: out += "null"; break;
    case Type::Bool: out += std::get<bool>(value_) ? "true" : "false"; break;
    case Type::Int: out += std::to_string(std::get<int64_t>(value_)); break;
    case Type::Float: {
        double value = std::get<double>(value_);
        out += std::isfinite(value) ? ToText(value) : "null";
        // Without this, 1.0 would come back as an integer. Huge numbers such as 1e+300 already
        // have an exponent, and the "null" written for an infinity or NaN gets no ending, as one
        // of the two conditions fails.
        if (value == std::trunc(value) && std::abs(value) < 1e15) out += ".0"; // so that it is read as a float again
        break;
    }
    case Type::Text: WriteText(out, std::get<std::string>(value_)); break;
    case Type::List: {
        auto& items = std::get<List>(value_);
        // Lists of plain values go on one line, whatever the layout of the rest.
        bool plain = std::ranges::none_of(items, [](const Json& i) { return i.IsList() || i.IsObject(); });
        out += '[';
        for (size_t i = 0; i < items.size(); i++) {
            if (i) out += indent && plain ? ", " : ",";
            if (!plain) newLine(depth + 1);
            items[i].Write(out, indent, depth + 1);
        }
        // An empty list counts as plain and stays [] on one line.
        if (!plain) newLine(depth);
        out += ']';
        break;
    }
    case Type::Object: {
        auto& members = std::get<Members>(value_);
        out += '{';
        for (size_t i = 0; i < members.size(); i++) {
            if (i) out += ',';
            newLine(depth + 1);
            WriteText(out, members[i].first);
            out += indent ? ": " : ":";
            members[i].second.Write(out, indent, depth + 1);
        }
        // An empty object has to be tested for separately, or its braces would be torn apart by a
        // line break.
        if (!members.empty()) newLine(depth);
        out += '}';
        break;
    }
    }
}

// With an indent of 2, an object with one member takes three lines, the member being set in by two
// spaces.
std::string Json::Dump(int indent) const {
    std::string out;
    Write(out, indent, 0);
    return out;
}
